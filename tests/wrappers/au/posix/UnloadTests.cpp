/*
 * Loads the Audio Unit module, renders, gives it back its own state and unloads it, all inside a
 * check that nothing stays behind.
 */
#include "tests/support/ModuleUnload.h"
#include "tests/support/auhost/AuHost.h"

namespace {

TEST(AUModuleThreads, LeavesNothingBehind) {
    const CUserFolders user;
    const AuHost::Audio song = {std::vector<float>(1000, 0.5f), std::vector<float>(1000, -0.5f)};
    ExpectNothingLeftBehind(AU_MODULE, [&] {
        // Local to the lambda, so host and then module are gone when it returns.
        const AuModule module(AU_MODULE);
        AuHost host(module.GetEntryPoint());
        host.Start();
        host.Render(song, 100);
        host.SetState(host.GetState());
        host.Stop();
    });
}

} // namespace
