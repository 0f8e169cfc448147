#include "datamodel/controls/ActionControl.h"

namespace Brisk::DataModel::Controls {

CActionControl::CActionControl(Objects::IConstAction& action) { CActionControl::Connect(action); }

CActionControl::~CActionControl() { action_->GetEnableChangedEvent().DisconnectAll(&enableListener_); }

void CActionControl::Connect(Objects::IConstAction& action) {
    const bool wasEnabled = !action_ || action_->IsEnabled();
    if (action_) action_->GetEnableChangedEvent().DisconnectAll(&enableListener_);
    action_ = &action;
    action_->GetEnableChangedEvent().Connect(enableListener_);
    changedEvent_.Notify();
    if (action_->IsEnabled() != wasEnabled) enableChangedEvent_.Notify();
}

} // namespace Brisk::DataModel::Controls
