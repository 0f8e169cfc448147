#include "tests/support/Gui.h"
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

namespace {

// While the thread of the editor waits for the host. What the plug-in does there afterwards calls no host.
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
    for (const bool isClosedBefore : {false, true}) {
        SCOPED_TRACE(isClosedBefore);
        auto host = std::make_unique<VstHost>(module.FindEntryPoint());
        ASSERT_TRUE(host->Send(effEditOpen, 0, 0, gui.GetHostView()));
        gui.Run();
        std::thread([&] {
            if (isClosedBefore) host->Send(effEditClose);
            host.reset();
        }).join();
        gui.Run();
    }
}

} // namespace
