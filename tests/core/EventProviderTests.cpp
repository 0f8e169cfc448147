/*
 * Checks in which order a provider calls its connected listeners, and what happens when a listener
 * connects, disconnects, notifies again or destroys something while a notification runs. The
 * fixture's listeners append their letters to one shared log, so a whole run can be compared as a
 * short string. The fixture owns its listeners in slots and passes the slots by reference, so that
 * a deletion leaves a null behind. Later tests cover scoped connections, commands with arguments
 * and capture events.
 */
#include "core/EventProvider.h"

#include "core/CallbackHelper.h"
#include "core/Capture.h"
#include "core/CharString.h"
#include "core/EventListener.h"

#include <functional>
#include <gtest/gtest.h>
#include <memory>
#include <string>

namespace {

using namespace Brisk::Core;

// Writes its letter and then does what the test asks of it.
class Listener : public virtual ICommand {
public:
    Listener(std::string& log, char letter, std::function<void()> action = {})
        : log_(log), letter_(letter), action_(std::move(action)) {}
    void Execute() override {
        log_ += letter_;
        // The action may destroy this listener.
        if (const auto action = action_) action();
    }

private:
    std::string& log_;
    char letter_;
    std::function<void()> action_;
};

class EventProvider : public testing::Test {
protected:
    // The returned reference is the slot itself, so it shows null once the listener is dropped.
    // The letter has to be 'a' to 'd' and its slot empty, because the old listener would be
    // overwritten without being deleted.
    ICommand*& Add(char letter, std::function<void()> action = {}) {
        ICommand*& listener = listeners_[letter - 'a'];
        listener = new Listener(log_, letter, std::move(action));
        provider_->Connect(listener);
        return listener;
    }
    // Clears the log first, so an action that notifies again has to call provider_->Notify()
    // directly, or the letters written so far would be lost. The log belongs to the fixture and
    // can be read even if the provider is gone.
    std::string Notify() {
        log_.clear();
        provider_->Notify();
        return log_;
    }
    ICommand*& Get(char letter) { return listeners_[letter - 'a']; }
    void Drop(char letter) { provider_->Disconnect(Get(letter), true); }

    ~EventProvider() override {
        for (ICommand* listener : listeners_)
            delete listener;
    }

    std::string log_;
    std::unique_ptr<CEventProvider> provider_ = std::make_unique<CEventProvider>();
    ICommand* listeners_[4] = {};
};

TEST_F(EventProvider, ListenersLeaveDuringANotification) {
    Add('a', [this] { Drop('b'); });
    Add('b');
    Add('c', [this] { Drop('c'); });
    Add('d');
    // a removes b before its turn comes, and c removes itself while it runs, yet d is still
    // reached.
    EXPECT_EQ(Notify(), "acd");
    EXPECT_EQ(Get('c'), nullptr);
    EXPECT_EQ(Notify(), "ad");
}

TEST_F(EventProvider, ANestedNotificationServesTheOthersAndEndsTheOuterOne) {
    int depth = 0;
    Add('a');
    Add('b', [&] {
        if (++depth == 1) provider_->Notify();
    });
    Add('c');
    // The outer call writes a and b, the nested one skips the busy b and writes a and c, and the
    // outer one then ends without calling c again.
    EXPECT_EQ(Notify(), "abac");
    // The busy marks are gone again.
    EXPECT_EQ(Notify(), "abc");
}

// The outer notification still runs a listener that the nested one takes away.
TEST_F(EventProvider, ANestedNotificationMayDestroyTheOuterListener) {
    bool nested = false;
    Add('a', [&] {
        if (!std::exchange(nested, true)) provider_->Notify();
    });
    Add('b', [this] { Drop('a'); });
    Add('c');
    EXPECT_EQ(Notify(), "abc");
    EXPECT_EQ(Notify(), "bc");
}

TEST_F(EventProvider, ANestedNotificationMayDestroyTheProvider) {
    Add('a', [this] { provider_->Notify(); });
    // Destroys the provider while two of its notifications are on the stack; neither may touch it
    // afterwards, so c is not called.
    Add('b', [this] { provider_.reset(); });
    Add('c');
    EXPECT_EQ(Notify(), "ab");
}

TEST_F(EventProvider, AListenerThatJoinsIsServedAtOnceUnlessTheLastOneBroughtIt) {
    Add('a', [this] {
        if (!Get('c'))
            Add('c', [this] {
                if (!Get('d')) Add('d');
            });
    });
    Add('b');
    // a connects c before the end of the list is reached, so c is served in the same run. c is the
    // last one when it connects d, so d waits for the next run.
    EXPECT_EQ(Notify(), "abc");
    EXPECT_EQ(Notify(), "abcd");
}

TEST_F(EventProvider, EachConnectionCounts) {
    ICommand* listener = Add('a');
    provider_->Connect(*listener);
    provider_->Connect(listener);
    EXPECT_EQ(Notify(), "aaa");
    provider_->Disconnect(listener, false);
    EXPECT_EQ(Notify(), "aa");
    provider_->DisconnectAll(listener);
    EXPECT_EQ(Notify(), "");
    {
        const Brisk::CoreUtilities::CCallbackHelper connection(provider_.get(), listener);
        EXPECT_EQ(Notify(), "a");
    }
    EXPECT_EQ(Notify(), "");
    // Deleted although it is not connected any more.
    provider_->Disconnect(Get('a'), true);
    EXPECT_EQ(Get('a'), nullptr);
    provider_->Disconnect(Get('a'), true);
}

TEST_F(EventProvider, ADisabledOneOnlyCounts) {
    Add('a');
    provider_->Enable(false);
    EXPECT_EQ(Notify() + Notify(), "");
    EXPECT_EQ(provider_->GetSuppressedCount(), 2);
    provider_->Enable(true);
    // Read directly, since Notify() would clear it: enabling again does not deliver the two
    // suppressed notifications late.
    EXPECT_EQ(log_, "");
    EXPECT_EQ(provider_->GetSuppressedCount(), 0);
    EXPECT_EQ(Notify(), "a");
}

TEST_F(EventProvider, AnEventListenerLeavesBeforeItDies) {
    struct Target {
        int calls = 0;
        void Count() { ++calls; }
    } target;
    CEventProvider other;
    const auto notifyBoth = [&] {
        // One provider is notified twice and the other once, so the sum tells who is followed: 2
        // for provider_, 1 for other, 3 for both, 0 for none.
        target.calls = 0;
        provider_->Notify();
        provider_->Notify();
        other.Notify();
        return target.calls;
    };
    {
        TEventListener<Target> listener(&target, &Target::Count, provider_.get());
        EXPECT_EQ(notifyBoth(), 2);
        listener.Follow(other);
        EXPECT_EQ(notifyBoth(), 1);
        listener.Stop();
        EXPECT_FALSE(listener.IsFollowing());
        EXPECT_EQ(notifyBoth(), 0);
        listener.Follow(*provider_);
        EXPECT_EQ(notifyBoth(), 2);
    }
    EXPECT_EQ(notifyBoth(), 0);
}

// Every listener has to hear of every argument, also when a notification is nested.
TEST(ArgEventProvider, DeliversEveryArgument) {
    struct Target {
        TArgEventProvider<int>* provider;
        std::string log;
        TIArgCommand<int>* second = nullptr;
        void First(int n) {
            log += "a" + std::to_string(n);
            if (n == 1) provider->Notify(2);
        }
        void Second(int n) {
            log += "b" + std::to_string(n);
            if (n == 1) provider->Disconnect(second, true);
        }
    };
    TArgEventProvider<int> provider;
    Target target{&provider, {}};
    TArgCommand<Target, int> first(&target, &Target::First);
    target.second = new TArgCommand<Target, int>(&target, &Target::Second);
    provider.Connect(first);
    provider.Connect(target.second);
    provider.Notify(1);
    // first gets 1 and sends 2, which reaches only second as first is busy; unlike in the plain
    // provider, the outer call then goes on and gives 1 to second.
    EXPECT_EQ(target.log, "a1b2b1");
    EXPECT_EQ(target.second, nullptr);
    provider.Notify(3);
    EXPECT_EQ(target.log, "a1b2b1a3");
}

TEST(Command, AWrapperKeepsAndEndsItsArgument) {
    struct Target {
        std::string log;
        void Take(const char* text) { log += text; }
        void Run(ICommand* command) { command->Execute(); }
    } target;
    bool ended = false;
    struct Inner : public virtual ICommand {
        explicit Inner(bool* flag) : ended(flag) {}
        ~Inner() override { *ended = true; }
        void Execute() override {}
        bool* ended;
    };
    {
        using TakeText = TArgCommand<Target, const char*>;
        // Mode 1 hands the detached text to the wrapper, which has to keep it over both calls.
        TArgCommandWrapper<TakeText> text(TakeText(&target, &Target::Take), CCharString("hi").Detach(), 1);
        text.Execute();
        text.Execute();
        using RunCommand = TArgCommand<Target, ICommand*>;
        TArgCommandWrapper<RunCommand> run(RunCommand(&target, &Target::Run), new Inner(&ended), 1);
        run.Execute();
        EXPECT_FALSE(ended);
    }
    EXPECT_EQ(target.log, "hihi");
    EXPECT_TRUE(ended);
}

TEST(Capture, NotifiesOnlyChanges) {
    std::string log;
    Listener begin(log, 'b'), end(log, 'e');
    CCapture capture;
    capture.GetBeginCaptureEvent().Connect(begin);
    capture.GetEndCaptureEvent().Connect(end);
    capture.EndCapture();
    capture.BeginCapture();
    capture.BeginCapture();
    EXPECT_TRUE(capture.IsCaptured());
    capture.EndCapture();
    capture.EndCapture();
    // Only the first BeginCapture and the first EndCapture after it change the state, so five
    // calls write two letters.
    EXPECT_EQ(log, "be");
}

} // namespace
