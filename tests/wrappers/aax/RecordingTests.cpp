/*
 * Checks that a recording plug-in in the AAX wrapper keeps the last song, in a process of its own.
 * The wrapper is built directly from the creation info, so the check can reach the GUI while the
 * host plays.
 */
#include "tests/separation/vocal/HostWithPauses.h"
#include "tests/support/UserFolders.h"
#include "tests/support/aaxhost/AaxHost.h"
#include "wrappers/aax/AAXDescription.h"
#include "wrappers/aax/AAXPluginParameters.h"

namespace BriskExt::AAXPlugin {
namespace {

bool EndsWithoutABlock() {
    const CUserFolders user;
    const auto info = Morra::MakeRecordingPlugin();
    AaxEffect description;
    DescribeEffect(info.filter->GetProcessInfo(), info.filter->GetProductInfo(), CFormatOptions(info.options),
                   description);
    AaxHost::Time time;
    time.playing = true;
    AaxHost host(AaxObject<AAX_IEffectParameters>(new CAAXPluginParameters(info)),
                 *description.FindComponent(2, 2), &time);
    const auto play = [&](const AaxHost::Audio& song) {
        // Each song starts at zero on the timeline that the host reads through its pointer.
        time.sample = 0;
        host.Render(song, 441);
    };
    return Morra::RecordsTheLastSong(*info.gui, play);
}

TEST(AAXRecordingDeathTest, EndsWithoutABlock) { Morra::ExpectInNewProcess(&EndsWithoutABlock); }

} // namespace
} // namespace BriskExt::AAXPlugin
