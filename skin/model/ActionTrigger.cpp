#include "skin/model/ActionTrigger.h"

#include "core/LateDestruction.h"

#include <cmath>
#include <utility>

namespace Brisk::AppEngine {

void CActionTrigger::SetOuterModel(Core::IConstEnable& model) {
    outerModel_ = &model;
    model.GetEnableChangedEvent().Connect(outerModelListener_);
}

void CActionTrigger::SetEvent(Core::IEventProvider* event) {
    if (event_) event_->DisconnectAll(this);
    event_ = event;
    if (event_) event_->Connect(this);
}

void CActionTrigger::Execute() {
    if (IsPaused())
        isPending_ = true;
    else if (posted_)
        posted_->Post([turns = Core::CCallFromOutside::GetUserTurns() - 1](CActionTrigger& trigger) {
            const Core::CCallFromOutside call(turns, Core::CCallFromOutside::GetSteps());
            trigger.Fire();
        });
    else
        Fire();
}

void CActionTrigger::Fire() {
    if (IsPaused()) {
        isPending_ = true;
        return;
    }
    if (!action_) return;
    const double condition = condition_ ? condition_->GetValue() : 1;
    if (condition != 0 && !std::isnan(condition)) action_->Execute();
}

void CActionTrigger::Pause(bool pause) {
    isPaused_ = pause;
    Resume();
}

void CActionTrigger::Resume() {
    if (!IsPaused() && std::exchange(isPending_, false)) Execute();
}

void CActionTrigger::Disconnect() {
    SetEvent(nullptr);
    if (outerModel_)
        std::exchange(outerModel_, nullptr)->GetEnableChangedEvent().DisconnectAll(&outerModelListener_);
    action_ = nullptr;
    isPending_ = false;
    if (condition_) condition_->Disconnect();
}

} // namespace Brisk::AppEngine
