#pragma once

#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"
#include "gui/core/Object.h"
#include "gui/core/TabWidget.h"
#include "gui/core/TextEditBox.h"

#include <memory>
#include <string>
#include <vector>

namespace Brisk::GUI {

// The controls of a kind inside a widget, in the order in which they were made. Of the pages behind tabs only
// the one that is shown.
template <class Control>
std::vector<Control*> FindControls(const IWidget& parent) {
    std::vector<Control*> found;
    const std::unique_ptr<Containers::IIterator<IWidget>> child(parent.GetChildren());
    for (child->First(); !child->IsEnd(); child->Next()) {
        IWidget& widget = child->GetCurrent();
        if (!widget.IsVisible()) continue;
        if (auto* const control = dynamic_cast<Control*>(&widget)) found.push_back(control);
        const auto inside = FindControls<Control>(widget);
        found.insert(found.end(), inside.begin(), inside.end());
    }
    return found;
}

// The first with that text, or null.
template <class Control>
Control* FindControl(const IWidget& parent, const std::string& text) {
    for (Control* const control : FindControls<Control>(parent))
        if (control->GetText() == text) return control;
    return nullptr;
}

} // namespace Brisk::GUI
