/*
 * Checks that executing a TAsyncCommand only posts it to its invoker, and that the target's method
 * runs later, when the posted command is executed.
 */
#include "core/system/AsyncCommand.h"

#include <gtest/gtest.h>
#include <vector>

namespace {

using namespace Brisk;

TEST(AsyncCommand, RunsWhenTheInvokerGetsToIt) {
    struct : System::IThreadInvoker {
        bool Invoke(Core::ICommand*, bool) override { return false; }
        bool Post(Core::ICommand* command, bool destroyAfter) override {
            // The command lives on the test's stack, so the invoker must not be told to delete it.
            EXPECT_FALSE(destroyAfter);
            posted.push_back(command);
            return true;
        }
        bool IsInvokerThread() const override { return false; }
        std::vector<Core::ICommand*> posted;
    } invoker;
    struct Target {
        void Run() { ++runs; }
        int runs = 0;
    } target;
    System::TAsyncCommand<Target> command(&invoker, &target, &Target::Run);
    command.Execute();
    EXPECT_EQ(target.runs, 0);
    ASSERT_EQ(invoker.posted.size(), 1u);
    invoker.posted[0]->Execute();
    EXPECT_EQ(target.runs, 1);
}

} // namespace
