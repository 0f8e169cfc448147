#pragma once

#include "core/Command.h"
#include "gui/core/LightWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Calls a control of a widget when the widget loses the focus or is disabled: what a press began must end
// then. The focus also goes when the widget is hidden, and for a moment when something else takes the
// release.
template <class Control>
class TInterruption {
public:
    TInterruption(GUI::ILightWidget& widget, Control* control, void (Control::*handler)())
        : widget_(widget), control_(control), handler_(handler) {
        widget_.GetFocusChangedEvent().Connect(command_);
        widget_.GetEnableChangedEvent().Connect(command_);
    }
    TInterruption(const TInterruption&) = delete;
    TInterruption& operator=(const TInterruption&) = delete;
    ~TInterruption() {
        widget_.GetFocusChangedEvent().DisconnectAll(&command_);
        widget_.GetEnableChangedEvent().DisconnectAll(&command_);
    }

private:
    void OnWidgetChanged() {
        if (!widget_.HasFocus() || !widget_.IsEnabled()) (control_->*handler_)();
    }

    GUI::ILightWidget& widget_;
    Control* control_;
    void (Control::*handler_)();
    Core::TCommand<TInterruption> command_{this, &TInterruption::OnWidgetChanged};
};

} // namespace Brisk::DataModel::GUIWidgets
