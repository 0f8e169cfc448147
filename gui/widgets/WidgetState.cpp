#include "gui/widgets/WidgetState.h"

namespace Brisk::DataModel::GUIWidgets {

CPushableWidgetState::CPushableWidgetState(GUI::ILightWidget& widget) : widget_(widget) {
    CPushableWidgetState::Update();
}

void CPushableWidgetState::Update() {
    using PushableWidget::EStateValue;
    SetValue(!widget_.IsEnabled()    ? EStateValue::Disabled
             : pushed_               ? EStateValue::Pushed
             : widget_.IsMouseOver() ? EStateValue::MouseOver
             : widget_.HasFocus()    ? EStateValue::Focused
                                     : EStateValue::Normal);
}

void CPushableWidgetState::SetPushed(bool pushed) {
    if (pushed_ == pushed) return;
    pushed_ = pushed;
    Update();
    pushedChangedEvent_.Notify();
}

CInactiveWidgetState::CInactiveWidgetState(GUI::ILightWidget& widget) : widget_(widget) {
    CInactiveWidgetState::Update();
}

void CInactiveWidgetState::Update() {
    using InactiveWidget::EStateValue;
    SetValue(widget_.IsEnabled() ? EStateValue::Normal : EStateValue::Disabled);
}

} // namespace Brisk::DataModel::GUIWidgets
