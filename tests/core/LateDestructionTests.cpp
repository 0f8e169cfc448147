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

} // namespace
} // namespace Brisk::Core
