/*
 * Loads the module, renders a song, gives an instance its own state back and unloads again, all
 * within the lambda, so that ExpectNothingLeftBehind can judge what remains.
 */
#include "tests/support/ModuleUnload.h"
#include "tests/support/aaxhost/AaxHost.h"

namespace {

TEST(AAXModuleThreads, LeavesNothingBehind) {
    const CUserFolders user;
    const AaxHost::Audio song = {std::vector<float>(1000, 0.5f), std::vector<float>(1000, -0.5f)};
    ExpectNothingLeftBehind(AAX_MODULE, [&] {
        const AaxModule module(AAX_MODULE);
        const AaxEffect& effect = module.GetEffect();
        AaxHost host(effect.Create<AAX_IEffectParameters>(AAX_CreateParameters), *effect.FindComponent(2, 2));
        host.Render(song, 100);
        host.SetChunk(host.GetChunk(AAX_FourCC("ORB!")));
    });
}

} // namespace
