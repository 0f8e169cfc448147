/*
 * Plays songs through VstHost to a recording plug-in and gives the shared scenario
 * RecordsTheLastSong the means to play and, in the second pass, to suspend, all of it by way of
 * ExpectInNewProcess.
 */
#include "tests/separation/vocal/HostWithPauses.h"
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"
#include "wrappers/vst/VSTPlug.h"

namespace BriskExt::VSTPlugin {
namespace {

Brisk::Audio::Plugin::IPluginGUI* gui = nullptr;

AEffect* Make(audioMasterCallback host) {
    const auto info = Morra::MakeRecordingPlugin();
    gui = info.gui;
    return CreateVSTPlugin(host, VstFourCC("Test"), info)->getAeffect();
}

bool EndsWithoutABlock() {
    const CUserFolders user;
    for (const bool suspends : {false, true}) {
        VstTimeInfo time = {};
        // The flag stays set throughout, so no song ends with a stopped transport: what shows is
        // the jump back to 0 and, in the second pass, the Stop and Start.
        time.flags = kVstTransportPlaying;
        VstHost::Settings settings;
        settings.time = &time;
        const VstHost host(&Make, settings);
        host.Start();
        const auto play = [&](const VstHost::Audio& song) {
            time.samplePos = 0;
            host.Render(song, 441);
        };
        const std::function<void()> suspend = [&] {
            host.Stop();
            host.Start();
        };
        if (!Morra::RecordsTheLastSong(*gui, play, suspends ? suspend : nullptr)) return false;
    }
    return true;
}

TEST(VSTRecordingDeathTest, EndsWithoutABlock) { Morra::ExpectInNewProcess(&EndsWithoutABlock); }

} // namespace
} // namespace BriskExt::VSTPlugin
