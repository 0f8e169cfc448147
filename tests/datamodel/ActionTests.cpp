/*
 * Tests when an action runs its command and when it deletes it. The commands write to a string
 * that outlives them, x for a run, u for an unlink and d for the deletion, so one comparison
 * checks both order and number.
 */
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
        // Setting the owned command again must not delete it, or a d would follow the x here.
        action.SetCommand(command, true);
        EXPECT_EQ(log, "x");
        // This deletes the command, so the next run does nothing and the destructor must not
        // delete it again.
        action.Disconnect();
        action.Execute();
        EXPECT_EQ(log, "xd");
    }
    EXPECT_EQ(log, "xd");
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
        // Unlinks the custom action but keeps it, so the second run still reaches it.
        action.Disconnect();
        action.Execute();
    }
    EXPECT_EQ(log, "xuxd");
}

} // namespace
} // namespace Brisk::DataModel::Objects
