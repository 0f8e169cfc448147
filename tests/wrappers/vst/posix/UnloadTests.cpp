#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <malloc.h>
#include <thread>

namespace {

// 0 with a sanitizer.
size_t GetUsedMemory() {
    const struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

std::ptrdiff_t CountThreads() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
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
    };
    // With the first thread ThreadSanitizer starts one of its own, which stays.
    std::thread([] {}).join();
    const std::ptrdiff_t threads = CountThreads();
    // A sanitizer loads slowly, but sees by itself what a single round has lost.
    const bool counts = GetUsedMemory() > 0;
    // The first rounds load libraries of the system, which stay, and fill the allocator's caches.
    use(counts ? 20 : 1);
    const size_t before = GetUsedMemory();
    use(counts ? 80 : 1);
    constexpr size_t NoisePerRound = 100;
    EXPECT_LE(GetUsedMemory(), before + 80 * NoisePerRound);
    EXPECT_EQ(CUserFolders::Read("/proc/self/maps").find(VST_MODULE), std::string::npos);
    // The system lists a thread for a moment after its end.
    while (CountThreads() > threads)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

} // namespace
