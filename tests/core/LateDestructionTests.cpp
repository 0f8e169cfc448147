#include "core/LateDestruction.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <thread>

namespace Brisk::Core {
namespace {

struct CNoted {
    ~CNoted() { onEnd(); }
    std::function<void()> onEnd;
};

TEST(LateDestruction, WaitsForTheOutermostCall) {
    std::string ends;
    const auto end = [&](char name) {
        DestroyLater(std::unique_ptr<CNoted>(new CNoted{[&ends, name] { ends += name; }}));
    };
    end('a');
    EXPECT_EQ(ends, "a");
    {
        const CCallFromOutside outer;
        {
            const CCallFromOutside inner;
            end('b');
        }
        // What an object owned goes with it, whatever calls that takes.
        const TLateOwner<CNoted> owner(new CNoted{[&] {
            const CCallFromOutside call;
            end('c');
            EXPECT_EQ(ends, "ab");
        }});
        // Each thread has calls of its own.
        std::thread([&] { end('t'); }).join();
        EXPECT_EQ(std::exchange(ends, "a"), "at");
    }
    EXPECT_EQ(ends, "abc");
}

// For what one thread lets go of while another one may be at work with it.
TEST(LateDestructionThreads, TheCallOfAnotherThreadTakesAnObject) {
    std::thread::id end;
    CAnyOwned object = HoldAny(new CNoted{[&] { end = std::this_thread::get_id(); }});
    const uintptr_t thread = CCallFromOutside::GetThread();
    const auto handOver = [&] { return CCallFromOutside::Add(object, thread); };
    EXPECT_FALSE(handOver());
    {
        const CCallFromOutside call;
        std::thread([&] { EXPECT_TRUE(handOver()); }).join();
        EXPECT_EQ(end, std::thread::id());
    }
    EXPECT_EQ(end, std::this_thread::get_id());
}

} // namespace
} // namespace Brisk::Core
