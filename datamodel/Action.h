#pragma once

#include "core/Connect.h"
#include "core/Enable.h"
#include "core/Ownership.h"
#include "datamodel/ActionInfo.h"

// Actions stand behind everything that does something rather than changes a value. They run on the thread of
// their skin model.
namespace Brisk::DataModel::Objects {

class IConstAction : public virtual Core::IConstEnable, public virtual Core::ICommand {
public:
    static constexpr const char* InterfaceId = "{4C631B07-8FDD-4987-9124-736B79C0F3E0}";

    virtual const IConstActionInfo& GetInfo() const = 0;
};

class IAction : public virtual IConstAction, public virtual Core::IEnable {};

// An action that can be cut from what it drives.
class IConstActionWrapper : public virtual IAction, public virtual Core::IDisconnect {};

// What all actions share: the info, which the creator fills, and the enabled state.
class CActionBase : public virtual IAction {
public:
    const IConstActionInfo& GetInfo() const override { return info_; }
    CActionInfo& GetInfo() { return info_; }
    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    void Enable(bool enable) override;

protected:
    mutable Core::CEventProvider enableChangedEvent_;
    mutable bool enabled_ = true;

private:
    CActionInfo info_;
};

// Runs a command while enabled.
class CAction : public CActionBase, public virtual IConstActionWrapper {
public:
    // The command may be null.
    CAction(Core::ICommand* command, bool owned) : command_(command, owned) {}

    void SetCommand(Core::ICommand* command, bool owned) { command_.Set(command, owned); }
    // On the caller's thread; nothing while disabled or without a command.
    void Execute() override;
    // Lets go of the command, which dies if owned.
    void Disconnect() override { command_.Set(nullptr, 0); }

private:
    Core::TOwnership<Core::ICommand> command_;
};

} // namespace Brisk::DataModel::Objects
