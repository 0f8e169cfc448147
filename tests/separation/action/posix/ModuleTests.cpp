#include "core/system/DynamicLibrary.h"
#include "tests/separation/action/posix/module/Skin.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace Brisk::System {
namespace {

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
        const auto countUploads = [&] {
            int count = 0;
            for (const std::string& line : service.getLog())
                count += line.rfind("POST audiofile file", 0) == 0;
            return count;
        };
        while (countUploads() < load)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        entry().close(skin);
        FreeDynamicLibrary(module);
        // Really gone, and nothing of it runs any more.
        EXPECT_EQ(dlopen(SKIN_MODULE, RTLD_LAZY | RTLD_NOLOAD), nullptr);
    }
}

} // namespace
} // namespace Brisk::System
