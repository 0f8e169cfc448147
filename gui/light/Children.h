#pragma once

#include "gui/core/LightWidget.h"

#include <memory>

namespace Brisk::GUI {

// Calls `visit` with each child, from the bottom up, until it returns true, and tells whether it did.
template <class Visit>
bool AnyChild(const ILightWidget& widget, Visit visit) {
    const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> child(widget.GetChildren());
    for (child->First(); !child->IsDone(); child->Next())
        if (visit(child->Current())) return true;
    return false;
}

} // namespace Brisk::GUI
