#include "tests/support/Gui.h"
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <thread>

namespace {

// Some hosts let their user go on meanwhile, others wait for it on the thread of the editor.
TEST(VSTModuleEditorThreads, AnotherThreadMayEndThePlugIn) {
    const CUserFolders user;
    CGui gui;
    // A copy with its skin, for it stays loaded.
    std::filesystem::path original = VST_MODULE;
    std::filesystem::copy_file(original, user.path / "quell.module");
    original.replace_extension();
    std::filesystem::copy(original.concat(" data"), user.path / "quell data",
                          std::filesystem::copy_options::recursive);
    const VstModule module((user.path / "quell.module").string());
    for (const bool isHostWaiting : {false, true}) {
        SCOPED_TRACE(isHostWaiting);
        auto host = std::make_unique<VstHost>(module.FindEntryPoint());
        ASSERT_TRUE(host->Send(effEditOpen, 0, 0, gui.GetHostView()));
        gui.Run();
        std::atomic<bool> isOver{false};
        std::thread other([&] {
            host.reset();
            isOver = true;
        });
        if (!isHostWaiting) {
            EXPECT_TRUE(gui.RunUntil([&] { return isOver.load(); }));
        }
        other.join();
        gui.Run();
    }
}

} // namespace
