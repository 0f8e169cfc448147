/*
 * Runs a recording plug-in in the Audio Unit wrapper and checks that the last song is recorded,
 * first without and then with a stop and restart of the host. The steps sit in a plain function
 * that returns false at the first failure, because the death test hands it to a new process.
 */
#include "sdk/au/ComponentEntryPoint.h"
#include "tests/separation/vocal/HostWithPauses.h"
#include "tests/support/UserFolders.h"
#include "tests/support/auhost/AuHost.h"
#include "wrappers/au/AUPlug.h"

namespace BriskExt::AUPlugin {
namespace {

class CPlug : public CAUPlug {
public:
    explicit CPlug(AudioUnit instance) : CAUPlug(instance, &Morra::MakeRecordingPlugin) {}
};

bool EndsWithoutABlock() {
    const CUserFolders user;
    for (const bool suspends : {false, true}) {
        AuHost host(&DispatchComponentRequest<CPlug>);
        Brisk::Audio::Plugin::IPluginGUI* gui = nullptr;
        if (host.Start() != noErr || host.GetProperty(CAUPlug::GUIProperty, gui) != noErr) return false;
        host.time.playing = true;
        const auto play = [&](const AuHost::Audio& song) {
            // Each song begins at sample 0 again, however often the check plays one.
            host.time.sample = 0;
            host.Render(song, 441);
        };
        const std::function<void()> suspend = [&] {
            host.Stop();
            host.Start();
        };
        // The first turn passes an empty function, so there is no suspending in it.
        if (!Morra::RecordsTheLastSong(*gui, play, suspends ? suspend : nullptr)) return false;
    }
    return true;
}

TEST(AURecordingDeathTest, EndsWithoutABlock) { Morra::ExpectInNewProcess(&EndsWithoutABlock); }

} // namespace
} // namespace BriskExt::AUPlugin
