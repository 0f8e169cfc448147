/*
 * Runs whole sessions with the built module and checks what remains of it afterwards. Two tests
 * hand a session to ExpectNothingLeftBehind, one that renders audio and one that opens the editor.
 * The third deletes host and module from inside a dialog that the plug-in itself has opened.
 */
#include "tests/support/Gui.h"
#include "tests/support/ModuleUnload.h"
#include "tests/support/vsthost/VstHost.h"

#include <filesystem>
#include <optional>

namespace {

TEST(VSTModuleThreads, LeavesNothingBehind) {
    const CUserFolders user;
    const VstHost::Audio song = {std::vector<float>(1000, 0.5f), std::vector<float>(1000, -0.5f)};
    ExpectNothingLeftBehind(VST_MODULE, [&] {
        // Declared before the host, so it is destroyed after it: the effect's code must still be
        // loaded when the host goes.
        const VstModule module(VST_MODULE);
        const VstHost host(module.FindEntryPoint());
        host.Start();
        host.Render(song, 100);
        host.SetChunk(host.GetChunk());
        host.Stop();
    });
}

TEST(VSTModuleWithItsEditor, LeavesNothingBehind) {
    const CUserFolders user;
    CGui gui;
    ExpectNothingLeftBehind(
        VST_MODULE,
        [&] {
            const VstModule module(VST_MODULE);
            const VstHost host(module.FindEntryPoint());
            ASSERT_TRUE(host.Send(effEditOpen, 0, 0, gui.GetHostView()));
            gui.Run();
            host.Send(effEditClose);
        },
        3000);
}

// The host deletes the plug-in and lets go of the module; then the user answers.
TEST(VSTModuleWithItsEditor, StaysWhileTheUserIsAsked) {
    const CUserFolders user;
    CGui gui;
    // A copy in the user's folder, so that the test's own skin can lie beside it.
    const std::filesystem::path file = user.path / "quell.module";
    std::filesystem::copy_file(VST_MODULE, file);
    TemporaryFolder::Write(user.path / "quell data/Skins/default.xml",
                           "<SKIN><INVISIBLE_ACTION_BUTTON action_id='ask' width='90' height='40'/>"
                           "<ACTION id='ask' type='DisplayMessageBox' message='?'/></SKIN>");
    // Optional, so that the callback can end both early, the host first.
    std::optional<VstModule> module(file.string());
    std::optional<VstHost> host(module->FindEntryPoint());
    ASSERT_TRUE(host->Send(effEditOpen, 0, 0, gui.GetHostView()));
    gui.WhenDialogOpens([&] {
        host.reset();
        module.reset();
        gui.PressKey(Brisk::GUI::EKeyCode::Return);
    });
    gui.Click(gui.GetParent(), {10, 10});
    gui.Run();
    // The module is reset nowhere but in the callback, so this also proves that the dialog did
    // open.
    EXPECT_FALSE(module);
}

} // namespace
