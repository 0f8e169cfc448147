#pragma once

#include "core/EventListener.h"
#include "gui/core/LightWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Calls a control of a widget when the widget loses the focus or is disabled: what a press began must end
// then. The focus also goes when the widget is hidden, and for a moment when something else takes the
// release.
template <class Control>
class TInterruption {
public:
    TInterruption(GUI::ILightWidget& widget, Control* control, void (Control::*handler)())
        : widget_(widget), control_(control), handler_(handler) {}

private:
    void OnWidgetChanged() {
        if (!widget_.HasFocus() || !widget_.IsEnabled()) (control_->*handler_)();
    }

    GUI::ILightWidget& widget_;
    Control* control_;
    void (Control::*handler_)();
    Core::TEventListener<TInterruption> focusListener_{this, &TInterruption::OnWidgetChanged,
                                                       &widget_.GetFocusChangedEvent()};
    Core::TEventListener<TInterruption> enableListener_{this, &TInterruption::OnWidgetChanged,
                                                        &widget_.GetEnableChangedEvent()};
};

} // namespace Brisk::DataModel::GUIWidgets
