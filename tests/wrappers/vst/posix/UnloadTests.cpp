#include "tests/support/Gui.h"
#include "tests/support/ModuleUnload.h"
#include "tests/support/vsthost/VstHost.h"

namespace {

TEST(VSTModuleThreads, LeavesNothingBehind) {
    const CUserFolders user;
    const VstHost::Audio song = {std::vector<float>(1000, 0.5f), std::vector<float>(1000, -0.5f)};
    ExpectNothingLeftBehind(VST_MODULE, [&] {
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

} // namespace
