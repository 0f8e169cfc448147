/*
 * Puts a small test filter into a plug-in and checks what a host gets from it: parameters, sound,
 * state and bypass. The fixture sends blocks of 16 equal samples through the processor, once Init
 * has set that size. The later tests do without sound: they check where the GUI ends, which
 * plug-ins share their settings, and how file paths follow from the name and the package.
 */
#include "audio/BufferMIDITarget.h"
#include "core/serialization/MemDataObject.h"
#include "extensions/plugin/AudioPluginFromCore.h"
#include "extensions/plugin/SharedAudioPluginInternals.h"
#include "tests/audio/plugin/GUIThread.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/core/system/Fakes.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/UserFolders.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::Plugin {
namespace {

class AudioPluginFromCore : public testing::Test {
protected:
    AudioPluginFromCore() {
        CAudioPluginCreationInfo info;
        info.filter = filter_;
        info.gui = new CTestGUI;
        plugin_ = std::make_unique<CAudioPluginFromCore>("Test", info);
    }
    IAudioProcessor& GetProcessor() { return plugin_->GetProcessor(); }
    void Init() {
        CProcessorInitInfo info;
        info.maxBlockSize = 16;
        info.variationSlots = 2;
        GetProcessor().Init(info, 48000);
    }
    // Both channels hold the sample.
    std::vector<float> Run(float sample) {
        std::vector<float> samples[2] = {std::vector<float>(16, sample), std::vector<float>(16, sample)};
        DSP::CAudioStream streams[] = {DSP::CAudioStream(samples[0].data(), 16),
                                       DSP::CAudioStream(samples[1].data(), 16)};
        DSP::CAudioStreams both(2, streams);
        // The same buffers serve as input and output, so the processor writes over the samples.
        // context_ keeps pointers to these locals, which are good only until Run returns.
        context_.inputs = context_.outputs = &both;
        context_.frames = 16;
        GetProcessor().Process(context_);
        return samples[1];
    }

    // Declared before the plug-in, so that it is there when the plug-in is made and outlives it.
    CUserFolders user_;
    // Owned by the plug-in.
    DSP::CMeterFilter* filter_ = new DSP::CMeterFilter;
    std::unique_ptr<CAudioPluginFromCore> plugin_;
    DSP::CProcessContext context_;
};

TEST_F(AudioPluginFromCore, IsAPlugin) {
    Init();
    EXPECT_STREQ(plugin_->GetProductInfo().GetName(), "Delay");
    EXPECT_TRUE(plugin_->GetEditor());
    auto& parameters = GetProcessor().GetParameters();
    ASSERT_EQ(parameters.GetCount(), 3) << "bypass, gain and level";
    EXPECT_EQ(&GetProcessor().GetConstParameters().GetAt(2), &parameters.GetAt(2));

    GetProcessor().SetParameter(1, 0.5);
    // The three parameters end at index 2. This call is one past them and has to pass without
    // effect.
    GetProcessor().SetParameter(3, 0.5);
    Run(1);
    EXPECT_THAT(Run(1), testing::Each(0.5f));
    Serialization::CMemDataObject state;
    EXPECT_TRUE(plugin_->Serialize(state));
    // Moves the gain away from the saved 0.5, so that only the state can bring it back.
    GetProcessor().SetParameter(1, 0.25);
    EXPECT_TRUE(plugin_->DeSerialize(state));
    EXPECT_EQ(parameters.GetAt(1).GetValue(), 0.5);
}

TEST_F(AudioPluginFromCore, BypassLeavesAGestureUnderWay) {
    DataModel::Objects::ICaptureParam& bypass = GetProcessor().GetParameters().GetAt(0);
    GetProcessor().SetBypass(true);
    EXPECT_TRUE(GetProcessor().IsBypassed());
    // SetBypass must leave no capture behind when there was none, and further down it must not end
    // one that was begun before the call.
    EXPECT_FALSE(bypass.IsCaptured());
    bypass.BeginCapture();
    GetProcessor().SetBypass(false);
    EXPECT_TRUE(bypass.IsCaptured());
}

TEST_F(AudioPluginFromCore, KnowsSilence) {
    Init();
    const int before = filter_->runs;
    Run(1e-10f);
    EXPECT_EQ(filter_->runs, before) << "nothing to ring out";
    // The limit lies between 1e-10, which is -200 dB, and 2e-10, about -194 dB. At the first the
    // filter does not run at all; at the second it runs once.
    Run(2e-10f);
    EXPECT_EQ(filter_->runs, before + 1);
}

TEST_F(AudioPluginFromCore, PublishesOutputs) {
    Init();
    filter_->level.SetValue(0, 0.75);
    // Until they are due.
    for (int i = 0; i < 100; ++i)
        Run(1);
    // The level may reach the parameter some blocks late. The 100 blocks are 1600 samples, or
    // about 33 ms at 48000.
    EXPECT_EQ(GetProcessor().GetParameters().GetAt(2).GetValue(), 0.75);
}

TEST_F(AudioPluginFromCore, AllocatesNothingWhileItProcesses) {
    Init();
    Run(1);
    // Run makes vectors of its own, which would be counted. These buffers are made before the
    // watch begins and used again for each block.
    std::vector<float> samples(16, 1);
    DSP::CAudioStream streams[] = {DSP::CAudioStream(samples.data(), 16),
                                   DSP::CAudioStream(samples.data(), 16)};
    DSP::CAudioStreams both(2, streams);
    context_.inputs = context_.outputs = &both;
    const AudioThreadWatch watch;
    for (int i = 0; i < 100; ++i) {
        GetProcessor().SetParameter(1, i * 0.01);
        GetProcessor().Process(context_);
    }
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
}

TEST(AudioPluginFromCoreThreads, TheGUIEndsWhereItIsOpen) {
    const CUserFolders user;
    CGUIThread guiThread;
    CAudioPluginCreationInfo info;
    info.filter = new DSP::CMeterFilter;
    info.gui = guiThread.MakeGUI();
    auto plugin = std::make_unique<CAudioPluginFromCore>("Test", info);
    guiThread.BeginWork();
    // The plug-in is destroyed on the thread of the test, while its GUI was made by guiThread and
    // has to end there.
    plugin.reset();
    EXPECT_EQ(guiThread.FinishWork(), CGUIThread::EndsThere);
}

TEST(AudioPluginConfigHolder, SharesSettingsByName) {
    const CUserFolders user;
    const CPackageInfo package("Maker", "Product", "2");
    const CAudioPluginConfigHolder first("One", nullptr), same("One", nullptr), other("one", nullptr),
        packaged("One", &package);
    EXPECT_EQ(&first.GetConfig(), &same.GetConfig());
    EXPECT_NE(&first.GetConfig(), &other.GetConfig());
    EXPECT_NE(&first.GetConfig(), &packaged.GetConfig());

    int changes = 0;
    System::CCall usersChanged([&] { ++changes; });
    // Connected after the four holders are made, so only later users count. The holder another has
    // the name One and counts once as it comes and once as it goes; stranger, called Two, counts
    // for nothing.
    first.GetUsersChangedEvent().Connect(usersChanged);
    {
        const CAudioPluginConfigHolder another("One", nullptr), stranger("Two", nullptr);
        EXPECT_EQ(changes, 1);
    }
    EXPECT_EQ(changes, 2);
    // usersChanged is destroyed before the holders, so it must be off the event by then.
    first.GetUsersChangedEvent().DisconnectAll(&usersChanged);
}

TEST(AudioPluginDummyFilePaths, FollowsNameAndPackage) {
    const CUserFolders user;
    const CPackageInfo package("Maker", "Product", "2");
    const CAudioPluginDummyFilePaths alone("One", nullptr), packaged("One", &package);
    // Compares endings only, as the folders in front differ between machines. The sizes come
    // first, because their difference is unsigned and would wrap for a path shorter than the
    // ending.
    const auto endsWith = [](std::string path, const std::string& end) {
        std::replace(path.begin(), path.end(), '\\', '/');
        return path.size() >= end.size() && path.compare(path.size() - end.size(), end.size(), end) == 0;
    };
    // With a package the models and presets go by its product name, but the manual still by the
    // name of the plug-in. The global settings join name and version: One and 2 give One2.
    const struct {
        const char* path;
        const char* end;
    } cases[] = {
        {alone.GetModelFilePath(), "/Plugins/Models/One/model.model"},
        {packaged.GetModelFilePath(), "/Plugins/Models/Product/model.model"},
        {packaged.GetManualFilePath(), "/Plugins/Doc/One/manual.pdf"},
        {alone.GetAboutFilePath(), "/Plugins/Skins/Generic/About/about.xml"},
        {alone.GetSkinsFolderPath(), "/Plugins/Skins/One/"},
        {alone.GetDefaultSkinFilePath(), "/Plugins/Skins/One/default.xml"},
        {packaged.GetPresetsFolderPath(), "/Plugins/Presets/Product/"},
        {alone.GetLegalFolderPath(), "/Plugins/Install/CommonFiles/ThirdPartyLicenses/"},
        {alone.GetPrefsFolderPath(), "/Plover Audio/extensions_plugin_tests/One-global-data/"},
        {packaged.GetGlobalPrefsFilePath(), "/Maker/extensions_plugin_tests/One2-globalSettings.xml"},
        {alone.GetUserDataFolderPath(), "/Plover Audio/extensions_plugin_tests/One/"},
        {packaged.GetUserPresetsFolderPath(), "/Maker/extensions_plugin_tests/Product/2/Presets/"}};
    for (const auto& c : cases)
        EXPECT_TRUE(endsWith(c.path, c.end)) << c.path << " for " << c.end;
    // The folder for the user's skins has to be there once its path is asked for, while asking for
    // the preferences folder makes nothing.
    EXPECT_TRUE(std::filesystem::is_directory(packaged.GetUserSkinsFolderPath()));
    EXPECT_FALSE(std::filesystem::exists(alone.GetPrefsFolderPath()));
}

} // namespace
} // namespace Brisk::Audio::Plugin
