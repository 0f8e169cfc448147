#pragma once

#include "core/Capture.h"
#include "core/EventListener.h"
#include "datamodel/Action.h"

namespace Brisk::DataModel::Controls {

// The side of an action that a button works with: the action's enabled state, behind an event that stays when
// the control moves to another action, and the pressed state of the button. The action outlives the control
// or is replaced first.
class CActionControl : public Core::CCapture,
                       public virtual Core::TIConnect<Objects::IConstAction>,
                       public virtual Core::IConstEnable {
public:
    explicit CActionControl(Objects::IConstAction& action);

    bool IsEnabled() const override { return action_->IsEnabled(); }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    void Connect(Objects::IConstAction& action) override;

    Objects::IConstAction& GetAction() const { return *action_; }
    Core::IEventProvider& GetActionChangedEvent() const { return changedEvent_; }

private:
    void OnEnableChanged() { enableChangedEvent_.Notify(); }

    Objects::IConstAction* action_ = nullptr;
    mutable Core::CEventProvider enableChangedEvent_;
    Core::TEventListener<CActionControl> enableListener_{this, &CActionControl::OnEnableChanged};
};

} // namespace Brisk::DataModel::Controls
