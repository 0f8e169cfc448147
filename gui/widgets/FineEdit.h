#pragma once

#include "gui/core/LightWidget.h"
#include "gui/core/Window.h"
#include "gui/widgets/Steps.h"

#include <memory>

namespace Brisk::DataModel::GUIWidgets {

// The small dialog that a widget opens to have an exact value typed in. It closes by itself; the object stays
// until the next one replaces it.
class CFineEdit {
public:
    // A dialog made from the source, with its top left corner at a point of the widget.
    template <class Dialog, class Source>
    void Open(GUI::ILightWidget& widget, Core::C2DPoint point, Source& source) {
        // What was typed into the old one must be in the source before the new one reads it.
        RunSteps(
            lifetime_, [&] { dialog_.reset(); }, [&] { dialog_ = std::make_unique<Dialog>(source); },
            [&] { Show(widget, point); });
    }

private:
    void Show(GUI::ILightWidget& widget, Core::C2DPoint point);

    std::unique_ptr<GUI::CWindow> dialog_;
    // A text taken over, or a focus lost, may end the widget.
    Core::CLifetime lifetime_;
};

} // namespace Brisk::DataModel::GUIWidgets
