/*
 * Runs commands on a macOS run loop in two ways: handed to COSXThreadInvoker from its own or
 * another thread, and repeated by COSXTimerProvider. The commands write letters into the fixture's
 * log, so one compare checks order, number of runs and deletions. Queued and timed work proceeds
 * while the test thread spins the loop through CGui, and timers also need SetRunLoop first. A true
 * beside a command hands over its ownership, while false leaves it with the test.
 */
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/ThreadInvoker.h"
#include "platform/macos/gui/core/TimerProvider.h"
#include "tests/core/system/Fakes.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>
#include <string>
#include <thread>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::GUI::Private;
using System::CCall;

// Adds a letter when it runs, and another one when it dies.
class Command : public Core::ICommand {
public:
    Command(std::string& log, char run, char die = 0) : log_(log), run_(run), die_(die) {}
    ~Command() override {
        if (die_) log_ += die_;
    }
    void Execute() override { log_ += run_; }

private:
    std::string& log_;
    char run_, die_;
};

class OSXThreadInvokerThreads : public testing::Test {
protected:
    OSXThreadInvokerThreads() { invoker->SetThread(SendClass("NSThread", "currentThread")); }

    CGui gui;
    std::optional<COSXThreadInvoker> invoker{std::in_place};
    std::string log;
};

TEST_F(OSXThreadInvokerThreads, RunsCommandsOfAllThreadsInOrder) {
    EXPECT_TRUE(invoker->IsInvokerThread());
    Command kept(log, 'k');
    EXPECT_TRUE(invoker->Invoke(&kept, false));
    EXPECT_EQ(log, "k");
    log.clear();

    std::atomic<bool> done{false};
    std::thread other([&] {
        EXPECT_FALSE(invoker->IsInvokerThread());
        EXPECT_TRUE(invoker->Post(new Command(log, 'a', 'b'), true));
        EXPECT_TRUE(invoker->Post(&kept, false));
        // Invoke returns only after its command has run and been deleted, so cd is complete at the
        // compare; a and k were queued before it and come first.
        EXPECT_TRUE(invoker->Invoke(new Command(log, 'c', 'd'), true));
        EXPECT_EQ(log, "abkcd");
        done = true;
    });
    // Joining at once would hang, for the other thread waits in Invoke until this one runs its
    // command.
    EXPECT_TRUE(gui.RunUntil([&] { return done.load(); }));
    other.join();
}

TEST_F(OSXThreadInvokerThreads, DropsWhatItCannotDeliver) {
    EXPECT_TRUE(invoker->Post(new Command(log, 'a', 'b'), true));
    invoker->ClearPending();
    EXPECT_EQ(log, "b");

    // Whoever waits for a command learns that it never ran.
    std::atomic<bool> waits{false};
    std::thread other([&] {
        waits = true;
        EXPECT_FALSE(invoker->Invoke(new Command(log, 'c', 'd'), true));
    });
    // The flag is set before the command is queued, so a single ClearPending might come too early.
    // The d shows that the command has been dropped.
    while (!waits || log != "bd") {
        std::this_thread::yield();
        invoker->ClearPending();
    }
    other.join();

    // The thread of a host may end before what it opened.
    std::thread([&] { invoker->SetThread(SendClass("NSThread", "currentThread")); }).join();
    EXPECT_FALSE(invoker->Post(new Command(log, 'x'), true));

    invoker->SetThread(nullptr);
    EXPECT_FALSE(invoker->IsInvokerThread());
    // A refused command is still deleted when it was handed over, hence f and h in the log without
    // e and g.
    EXPECT_FALSE(invoker->Post(new Command(log, 'e', 'f'), true));
    EXPECT_FALSE(invoker->Invoke(new Command(log, 'g', 'h'), true));
    gui.Run();
    EXPECT_EQ(log, "bdfh");
}

TEST_F(OSXThreadInvokerThreads, MayDieInItsOwnCommand) {
    // The invoker dies inside the first command, so the second is deleted unrun: b without a.
    invoker->Post(new CCall([&] { invoker.reset(); }), true);
    invoker->Post(new Command(log, 'a', 'b'), true);
    gui.Run();
    EXPECT_EQ(log, "b");
}

class OSXTimerProvider : public testing::Test {
protected:
    static id GetRunLoop() { return SendClass("NSRunLoop", "currentRunLoop"); }
    bool RunFor(size_t ticks) {
        // Counts the letters since the log was last emptied, not new ones: RunFor(10) after
        // RunFor(5) waits only for the rest.
        return gui.RunUntil([&] { return log.size() >= ticks; });
    }

    CGui gui;
    COSXTimerProvider timers;
    std::string log;
};

TEST_F(OSXTimerProvider, KeepsOneTimerForEachCommand) {
    Command a(log, 'a');
    EXPECT_FALSE(timers.StartTimer(1, nullptr));
    // Waits for a run loop.
    EXPECT_TRUE(timers.StartTimer(1, &a));
    gui.Run();
    EXPECT_EQ(log, "");
    timers.SetRunLoop(GetRunLoop());
    EXPECT_TRUE(RunFor(3));

    // Starting again replaces the period. Had the first timer lived on, an a would turn up among
    // the b's.
    EXPECT_TRUE(timers.StartTimer(1000000, &a));
    log.clear();
    Command b(log, 'b');
    timers.StartTimer(1, &b);
    EXPECT_TRUE(RunFor(5));
    EXPECT_EQ(log.find('a'), std::string::npos);
}

TEST_F(OSXTimerProvider, RunsOnceWithoutAPeriod) {
    timers.SetRunLoop(GetRunLoop());
    Command once(log, 'o');
    Command clock(log, '.');
    timers.StartTimer(0, &once);
    timers.StartTimer(1, &clock);
    EXPECT_TRUE(RunFor(5));
    // Nor does it run again on another run loop.
    timers.SetRunLoop(nullptr);
    timers.SetRunLoop(GetRunLoop());
    EXPECT_TRUE(RunFor(10));
    EXPECT_EQ(std::count(log.begin(), log.end(), 'o'), 1);
}

TEST_F(OSXTimerProvider, ACommandMayEndItsTimerAndItself) {
    timers.SetRunLoop(GetRunLoop());
    Core::ICommand* command = nullptr;
    command = new CCall([&] {
        log += 'x';
        // This deletes the CCall whose function is running, so nothing may touch the captures
        // after it.
        timers.StopTimer(command, true);
    });
    Command clock(log, '.');
    timers.StartTimer(1, command);
    timers.StartTimer(1, &clock);
    EXPECT_TRUE(RunFor(5));
    EXPECT_EQ(std::count(log.begin(), log.end(), 'x'), 1);
    timers.StopTimer(new Command(log, 'y', 'z'), true);
    EXPECT_EQ(log.back(), 'z');
}

// A timer that opens a dialog ticks on only when the dialog has gone; all others do meanwhile.
TEST_F(OSXTimerProvider, DoesNotEnterACommandTwice) {
    timers.SetRunLoop(GetRunLoop());
    Command clock(log, '.');
    int depth = 0;
    CCall nested([&] {
        ++depth;
        EXPECT_EQ(depth, 1);
        const size_t ticks = log.size();
        // Only the clock can add these letters while nested waits here; depth would reach 2 if the
        // timer entered nested again.
        EXPECT_TRUE(RunFor(ticks + 5));
        --depth;
    });
    timers.StartTimer(1, &clock);
    timers.StartTimer(1, &nested);
    EXPECT_TRUE(RunFor(12));
}

} // namespace
