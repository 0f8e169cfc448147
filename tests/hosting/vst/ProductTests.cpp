/*
 * Loads the built VST module into a slot value, checks its names and hands the plug-in to the
 * shared product check.
 */
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "tests/hosting/HostedProduct.h"
#include "tests/support/UserFolders.h"

namespace Brisk::Audio::VSTHost {
namespace {

// The product hosts itself.
TEST(HostedProduct, WorksAsInAnyHost) {
    // Declared first and so destroyed last, after the slot value and its plug-in are gone.
    const CUserFolders user;
    CVSTPluginPropertyValue value;
    DSP::CAudioInitConfig config;
    config.sampleRate = 44100;
    config.maxBlockSize = 512;
    value.SetAudioInitConfig(config);
    ASSERT_TRUE(value.LoadPlugin(VST_MODULE, 0));
    EXPECT_STREQ(value.GetPluginName(), "Orbit Quell 3");
    Plugin::IAudioPlugin& plugin = *value.GetPlugin()->Get();
    EXPECT_STREQ(plugin.GetProductInfo().GetManufacturer(), "Stellwerk");
    ExpectProductWorks(plugin);
}

} // namespace
} // namespace Brisk::Audio::VSTHost
