#pragma once

#include "datamodel/Action.h"
#include "datamodel/links/LinkSwitch.h"
#include "datamodel/wrappers/ParametrizedCaptureObject.h"
#include "datamodel/wrappers/PostedCalls.h"

#include <memory>
#include <optional>

namespace Brisk::AppEngine {

// Runs an action whenever an event fires, unless a condition is 0 at that moment. Events that come while it
// is paused make up for one run, when it resumes. In an item of a collection it also waits for the model
// around that: no dialog comes up while a skin is being read.
//
// Event and action belong to others and outlive the connection. The action runs on the thread of the event;
// with an invoker it is posted to that one's thread, on which the trigger then lives. It may destroy the
// trigger.
class CActionTrigger : public virtual DataModel::IDisconnectAndPause, public virtual Core::ICommand {
public:
    // Null for actions that run at once.
    explicit CActionTrigger(System::IThreadInvoker* invoker) {
        if (invoker) posted_.emplace(invoker, this);
    }
    CActionTrigger(const CActionTrigger&) = delete;
    CActionTrigger& operator=(const CActionTrigger&) = delete;
    ~CActionTrigger() override { CActionTrigger::Disconnect(); }

    // Outlives the connection.
    void SetOuterModel(Core::IConstEnable& model);
    // Leaves the previous event. Both may be null.
    void SetEvent(Core::IEventProvider* event);
    void SetAction(DataModel::Objects::IConstAction* action) { action_ = action; }
    void SetCondition(std::unique_ptr<DataModel::Objects::CFormulaParam> condition) {
        condition_ = std::move(condition);
    }

    // The event fired.
    void Execute() override;
    void Pause(bool pause) override;
    // What was posted before does nothing any more.
    void Disconnect() override;

private:
    void Fire();
    void Resume();
    bool IsPaused() const { return isPaused_ || (outerModel_ && !outerModel_->IsEnabled()); }

    Core::IEventProvider* event_ = nullptr;
    DataModel::Objects::IConstAction* action_ = nullptr;
    std::unique_ptr<DataModel::Objects::CFormulaParam> condition_;
    Core::IConstEnable* outerModel_ = nullptr;
    Core::TCommand<CActionTrigger> outerModelListener_{this, &CActionTrigger::Resume};
    bool isPaused_ = false;
    bool isPending_ = false;
    std::optional<DataModel::TPostedCalls<CActionTrigger>> posted_;
};

} // namespace Brisk::AppEngine
