#pragma once

#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <malloc.h>
#include <thread>

// 0 with a sanitizer.
inline size_t GetUsedMemory() {
    const struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

inline std::ptrdiff_t CountThreads() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
}

// Loads the module, uses it and unloads it in each call of `use`, many times: memory, threads and the module
// itself must be gone, but for some noise.
template <class Use>
void ExpectNothingLeftBehind(const char* module, Use use, size_t noisePerRound = 100) {
    const auto repeat = [&](int times) {
        for (int i = 0; i < times; ++i)
            use();
    };
    // With the first thread ThreadSanitizer starts one of its own, which stays.
    std::thread([] {}).join();
    const std::ptrdiff_t threads = CountThreads();
    // A sanitizer loads slowly, but sees by itself what a single round has lost.
    const bool counts = GetUsedMemory() > 0;
    // The first rounds load libraries of the system, which stay, and fill the allocator's caches.
    repeat(counts ? 20 : 1);
    const size_t before = GetUsedMemory();
    repeat(counts ? 80 : 1);
    EXPECT_LE(GetUsedMemory(), before + 80 * noisePerRound);
    EXPECT_EQ(CUserFolders::Read("/proc/self/maps").find(module), std::string::npos);
    // The system lists a thread for a moment after its end.
    while (CountThreads() > threads)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}
