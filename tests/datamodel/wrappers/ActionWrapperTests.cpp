/*
 * Checks the wrappers that turn a member function of an owner into an action that can be executed
 * and enabled. One calls the member directly, the other posts the call to an invoker. When given
 * the owner's own state and event, a wrapper relies on those instead of keeping its own.
 */
#include "datamodel/wrappers/ActionWrapper.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Objects {
namespace {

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
    // A disabled action ignores the call, so the count stays at 1.
    plain.Execute();
    EXPECT_EQ(owner.runs, 1);
    // Goes through the owner's setter, whose event is passed on once; the wrapper adds none of its
    // own.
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
    // The posted call runs here, not in Execute.
    invoker.RunAll();
    EXPECT_EQ(owner.runs, 1);
    owner.SetReady(false);
    EXPECT_FALSE(action.IsEnabled());
    EXPECT_EQ(log.Take(), "e");
}

} // namespace
} // namespace Brisk::DataModel::Objects
