#pragma once

#include "core/MessageLog.h"
#include "core/runtime/DynamicObject.h"
#include "core/system/ThreadInvoker.h"
#include "datamodel/Action.h"

#include <memory>

// Actions that the application supplies in code and a skin names by type. The interfaces live here because
// the application implements them without knowing the skin engine.
namespace Brisk::AppEngine {

// What an action sees of the skin's model while it links.
class IAppModelConnect {
public:
    virtual ~IAppModelConnect() = default;
    // The model's object of that identifier, or null.
    virtual Runtime::IDynamicObject* GetObject(const char* id) = 0;
    virtual System::IThreadInvoker& GetThreadInvoker() = 0;
    virtual System::ITimerProvider& GetTimerProvider() = 0;
};

class ICustomAction {
public:
    virtual ~ICustomAction() = default;
    // Where the action reports link errors; may be null. Returns the previous log.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    // Looks up the model objects that the action works on; true when it found all it needs.
    virtual bool Link(IAppModelConnect& model) = 0;
    // Lets go of what Link found.
    virtual void Unlink() = 0;
    virtual void Execute() = 0;
};

// A custom action as an action of the data model. Disconnect unlinks the custom action but keeps it.
class CCustomActionWrapper : public DataModel::Objects::CAction {
public:
    // Takes over the action.
    explicit CCustomActionWrapper(ICustomAction* action) : CAction(nullptr, false), action_(action) {
        if (action_) SetCommand(&command_, false);
    }

    void Disconnect() override {
        if (action_) action_->Unlink();
    }

private:
    std::unique_ptr<ICustomAction> action_;
    Core::TCommand<ICustomAction> command_{action_.get(), &ICustomAction::Execute};
};

} // namespace Brisk::AppEngine
