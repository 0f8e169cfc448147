#pragma once

#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <malloc.h>
#include <thread>
#include <vector>

#ifdef __SANITIZE_ADDRESS__
extern "C" size_t __sanitizer_get_current_allocated_bytes();
inline size_t GetUsedMemory() { return __sanitizer_get_current_allocated_bytes(); }
// The list of what to run at a module's exit.
constexpr std::ptrdiff_t SanitizerNoise = 9000;
#else
// 0 with ThreadSanitizer.
inline size_t GetUsedMemory() {
    const struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}
constexpr std::ptrdiff_t SanitizerNoise = 0;
#endif

inline std::ptrdiff_t CountThreads() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
}

// Loads the module, uses it and unloads it in each call of `use`, many times: memory, threads and the module
// itself must be gone, but for some noise.
template <class Use>
void ExpectNothingLeftBehind(const char* module, Use use, std::ptrdiff_t noise = 100) {
    // With the first thread ThreadSanitizer starts one of its own, which stays.
    std::thread([] {}).join();
    const std::ptrdiff_t threads = CountThreads();
    // Most of the rounds tell what each one loses: in a few the system fills its caches or the module finds
    // another place.
    std::vector<std::ptrdiff_t> losses(GetUsedMemory() > 0 ? 25 : 2);
    for (std::ptrdiff_t& loss : losses) {
        const size_t before = GetUsedMemory();
        use();
        loss = static_cast<std::ptrdiff_t>(GetUsedMemory() - before);
    }
    std::sort(losses.begin(), losses.end());
    EXPECT_LE(losses[losses.size() / 2], noise + SanitizerNoise);
    EXPECT_EQ(CUserFolders::Read("/proc/self/maps").find(module), std::string::npos);
    // The system lists a thread for a moment after its end.
    while (CountThreads() > threads)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}
