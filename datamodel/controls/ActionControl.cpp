/*
 * Moves a button's control from one action to another and keeps its listeners informed.
 */
#include "datamodel/controls/ActionControl.h"

namespace Brisk::DataModel::Controls {

CActionControl::CActionControl(Objects::IConstAction& action) { CActionControl::Connect(action); }

void CActionControl::Connect(Objects::IConstAction& action) {
    // Before the first action the control counts as enabled, so a disabled one notifies.
    const bool wasEnabled = !action_ || action_->IsEnabled();
    action_ = &action;
    enableListener_.Follow(action_->GetEnableChangedEvent());
    changedEvent_.Notify();
    if (action_->IsEnabled() != wasEnabled) enableChangedEvent_.Notify();
}

} // namespace Brisk::DataModel::Controls
