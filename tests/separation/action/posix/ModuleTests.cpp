#include "core/system/DynamicLibrary.h"
#include "tests/separation/action/posix/module/Skin.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <atomic>
#include <chrono>
#include <string>
#include <thread>

namespace {

// Looked up until the test lets go of it.
constexpr char SlowHost[] = "slow.test";
std::atomic<int> lookupsBegun{0};
std::atomic<int> lookupsEnded{0};
std::atomic<bool> isAnswered{false};

void Sleep() { std::this_thread::sleep_for(std::chrono::milliseconds(1)); }

} // namespace

// Stands in front of the system's.
extern "C" __attribute__((visibility("default"))) int getaddrinfo(const char* name, const char* service,
                                                                  const addrinfo* hints, addrinfo** result) {
    if (!name || name != std::string(SlowHost)) {
        static const auto next = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
        return next(name, service, hints, result);
    }
    ++lookupsBegun;
    while (!isAnswered)
        Sleep();
    ++lookupsEnded;
    return EAI_AGAIN;
}

namespace Brisk::System {
namespace {

// A thread of its own may still take leave of the service, and keeps the module until then.
void WaitUntilUnloaded() {
    while (void* const module = dlopen(SKIN_MODULE, RTLD_LAZY | RTLD_NOLOAD)) {
        FreeDynamicLibrary(module);
        Sleep();
    }
}

TEST(SeparationModuleThreads, IsUnloadedDuringAnUpload) {
    const CUserFolders user;
    const PracticeService service("--polls 1");
    user.SetSetting("stellwerk", "quell", "ServerURL", service.getAddress());
    service.setTroubles(R"([{"request": "POST audiofile file", "delay": -1}])");
    for (int load = 1; load <= 2; ++load) {
        void* const module = LoadDynamicLibrary(SKIN_MODULE);
        ASSERT_NE(module, nullptr) << GetLastErrorText();
        const auto entry = reinterpret_cast<SkinEntryPoint>(GetDynamicLibrarySymbol(module, SkinEntry));
        void* const skin = entry().open();
        while (service.countRequests("POST audiofile file") < load)
            Sleep();
        entry().close(skin);
        FreeDynamicLibrary(module);
        WaitUntilUnloaded();
    }
}

TEST(SeparationModuleThreads, IsUnloadedDuringALookup) {
    setenv("no_proxy", SlowHost, 1);
    const CUserFolders user;
    user.SetSetting("stellwerk", "quell", "ServerURL", std::string("http://") + SlowHost + "/api/v1/");
    void* const module = LoadDynamicLibrary(SKIN_MODULE);
    ASSERT_NE(module, nullptr) << GetLastErrorText();
    const auto entry = reinterpret_cast<SkinEntryPoint>(GetDynamicLibrarySymbol(module, SkinEntry));
    void* const skin = entry().open();
    while (lookupsBegun == 0)
        Sleep();
    entry().close(skin);
    FreeDynamicLibrary(module);
    EXPECT_EQ(lookupsEnded, 0);
    isAnswered = true;
    WaitUntilUnloaded();
    EXPECT_EQ(lookupsEnded, lookupsBegun);
}

} // namespace
} // namespace Brisk::System
