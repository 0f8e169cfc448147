/*
 * Switches actions, with the new state in place before listeners are notified, and runs their
 * commands.
 */
#include "datamodel/Action.h"

namespace Brisk::DataModel::Objects {

void CActionBase::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    enableChangedEvent_.Notify();
}

void CAction::Execute() {
    if (enabled_ && command_.Get()) command_.Get()->Execute();
}

} // namespace Brisk::DataModel::Objects
