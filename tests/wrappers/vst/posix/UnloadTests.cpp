#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <malloc.h>

namespace {

struct Usage {
    // Always 0 with a sanitizer, which finds lost memory by itself.
    size_t memory;
    std::ptrdiff_t threads;
};

Usage GetUsage() {
    const struct mallinfo2 info = mallinfo2();
    return {info.uordblks + info.hblkhd,
            std::distance(std::filesystem::directory_iterator("/proc/self/task"), {})};
}

TEST(VSTModuleThreads, LeavesNothingBehind) {
    const CUserFolders user;
    const VstHost::Audio song = {std::vector<float>(1000, 0.5f), std::vector<float>(1000, -0.5f)};
    const auto use = [&](int times) {
        for (int i = 0; i < times; ++i) {
            const VstModule module(VST_MODULE);
            const VstHost host(module.FindEntryPoint());
            host.Start();
            host.Render(song, 100);
            host.SetChunk(host.GetChunk());
            host.Stop();
        }
        return GetUsage();
    };
    // The first rounds load libraries of the system, which stay, and fill the allocator's caches.
    const Usage before = use(20);
    const Usage after = use(80);
    constexpr size_t NoisePerRound = 100;
    EXPECT_LT(after.memory, before.memory + 80 * NoisePerRound);
    EXPECT_EQ(after.threads, before.threads);
    EXPECT_EQ(CUserFolders::Read("/proc/self/maps").find(VST_MODULE), std::string::npos);
}

} // namespace
