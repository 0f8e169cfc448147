#pragma once

#include "core/MessageLog.h"
#include "core/containers/NamedAttributes.h"
#include "core/runtime/DynamicObject.h"
#include "core/system/ThreadInvoker.h"
#include "datamodel/Action.h"

#include <memory>
#include <utility>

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

// Makes the actions of one type.
class ICustomActionFactory {
public:
    virtual ~ICustomActionFactory() = default;
    // Where the factory reports faults of the attributes; may be null. Returns the previous log.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    // From the attributes of the skin's ACTION element. The caller's; null when they make no action.
    virtual ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const = 0;
    // Any thread. The application has ended, though its skin is still there: what the actions do on threads
    // of their own stops.
    virtual void CutOff() {}
};

// Keep the log. Actions and factories derive from them.
template <class Interface>
class TMessageLogKeeper : public virtual Interface {
public:
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(log_, log); }

protected:
    Core::IMessageLog* GetMessageLog() const { return log_; }

private:
    Core::IMessageLog* log_ = nullptr;
};
using CBaseCustomAction = TMessageLogKeeper<ICustomAction>;
using CBaseCustomActionFactory = TMessageLogKeeper<ICustomActionFactory>;

// Makes actions of a class that needs nothing but the attributes.
template <class Action>
class TCustomActionFactory : public CBaseCustomActionFactory {
public:
    static ICustomActionFactory* Create() { return new TCustomActionFactory(); }
    ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        return new Action(attributes);
    }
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
