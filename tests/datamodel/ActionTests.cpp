#include "datamodel/ActionWrapper.h"
#include "datamodel/CustomAction.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <string>

namespace Brisk::DataModel::Objects {
namespace {

class CCounted : public virtual Core::ICommand {
public:
    explicit CCounted(std::string& log) : log_(log) {}
    ~CCounted() override { log_ += 'd'; }
    void Execute() override { log_ += 'x'; }

private:
    std::string& log_;
};

TEST(Action, RunsItsCommandWhileEnabled) {
    std::string log;
    {
        auto* const command = new CCounted(log);
        CAction action(command, true);
        CEventLog events;
        events.Watch(action.GetEnableChangedEvent(), 'e');
        action.Execute();
        action.Enable(false);
        action.Enable(false);
        EXPECT_EQ(events.Take(), "e");
        action.Execute();
        action.Enable(true);
        action.SetCommand(command, true);
        EXPECT_EQ(log, "x");
        action.Disconnect();
        action.Execute();
        EXPECT_EQ(log, "xd");
    }
    EXPECT_EQ(log, "xd");
}

struct COwner {
    void Run() { ++runs; }
    bool IsReady() const { return ready; }
    void SetReady(bool value) {
        ready = value;
        readyChanged.Notify();
    }

    int runs = 0;
    bool ready = true;
    Core::CEventProvider readyChanged;
};

TEST(ActionWrapper, RunsTheMemberAtOnce) {
    COwner owner;
    TActionWrapper<COwner> plain(&owner, &COwner::Run);
    TActionWrapper<COwner> bound(&owner, &COwner::Run, &COwner::IsReady, &COwner::SetReady,
                                 &owner.readyChanged);
    CEventLog log;
    log.Watch(plain.GetEnableChangedEvent(), 'p');
    log.Watch(bound.GetEnableChangedEvent(), 'b');
    plain.Execute();
    plain.Enable(false);
    plain.Execute();
    EXPECT_EQ(owner.runs, 1);
    bound.Enable(false);
    EXPECT_FALSE(owner.ready);
    EXPECT_EQ(log.Take(), "pb");
    owner.SetReady(true);
    EXPECT_TRUE(bound.IsEnabled());
    EXPECT_EQ(log.Take(), "b");
}

TEST(ActionWrapper, PostsTheMember) {
    COwner owner;
    System::CManualInvoker invoker;
    TConstAsyncActionWrapper<COwner> action(&owner, &COwner::Run, &invoker, &COwner::IsReady,
                                            &owner.readyChanged);
    CEventLog log;
    log.Watch(action.GetEnableChangedEvent(), 'e');
    action.Execute();
    EXPECT_EQ(owner.runs, 0);
    invoker.RunAll();
    EXPECT_EQ(owner.runs, 1);
    owner.SetReady(false);
    EXPECT_FALSE(action.IsEnabled());
    EXPECT_EQ(log.Take(), "e");
}

class CCustom : public AppEngine::ICustomAction {
public:
    explicit CCustom(std::string& log) : log_(log) {}
    ~CCustom() override { log_ += 'd'; }
    Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
    bool Link(AppEngine::IAppModelConnect&) override { return true; }
    void Unlink() override { log_ += 'u'; }
    void Execute() override { log_ += 'x'; }

private:
    std::string& log_;
};

TEST(CustomActionWrapper, KeepsTheActionWhenDisconnected) {
    std::string log;
    {
        AppEngine::CCustomActionWrapper action(new CCustom(log));
        action.Execute();
        action.Disconnect();
        action.Execute();
    }
    EXPECT_EQ(log, "xuxd");
}

} // namespace
} // namespace Brisk::DataModel::Objects
