#include "core/serialization/MemDataObject.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/hosting/vst/TestModule.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::VSTHost {
namespace {

using DataModel::Objects::ICaptureParam;
using DataModel::Objects::IDynamicPropertyValue;
using PluginHost::IAudioPluginPropertyValue;

// In a folder of the test.
struct CPaths : Plugin::CAudioPluginFilePathsBase {
    explicit CPaths(const std::filesystem::path& folder) {
        globalPrefsFile_ = (folder / "global.pref").string();
    }
};

// A plug-in whose filter has a slot, and whose editor stays closed.
struct CSong {
    explicit CSong(Plugin::IStaticSettings& settings) : host(MakeInfo(), new DSP::CMeterFilter, settings) {}

    Plugin::CAudioPluginCreationInfo MakeInfo() const {
        Plugin::CAudioPluginCreationInfo info;
        info.gui = gui;
        info.options.guiThreadCustomProperties = true;
        return info;
    }
    auto& GetSlot() const { return gui->connections.GetInputCustomProperties()->GetAt(0); }

    // Owned by the plug-in.
    Plugin::CTestGUI* const gui = new Plugin::CTestGUI;
    Plugin::CTestWrapper host;
};

ICaptureParam& GetParam(const IAudioPluginPropertyValue& value) {
    return value.GetPlugin()->Get()->GetProcessor().GetParameters().GetAt(0);
}

TEST(Song, BringsThePluginsThatItsFiltersHost) {
    const TemporaryFolder folder;
    Plugin::TAudioPluginConfig<CPaths> settings(folder.path);
    const CTestModule module("Effect");
    Serialization::CMemDataObject state;
    {
        const CSong song(settings);
        CVSTPluginPropertyValue value;
        ASSERT_TRUE(value.LoadPlugin(module.GetPath(), 0));
        GetParam(value).SetValue(0.25);
        song.GetSlot().SetValue(value);
        EXPECT_TRUE(song.host.plugin.SaveState(state));
    }
    // It lies in no folder for plug-ins.
    for (const bool isChosen : {false, true}) {
        if (isChosen) System::CChosenFiles((folder.path / "chosen.files").string()).Add(module.GetPath());
        CSong song(settings);
        EXPECT_TRUE(song.host.plugin.LoadState(state));
        song.host.Initialize();
        const std::unique_ptr<IDynamicPropertyValue> value(song.GetSlot().CreateValue());
        const auto* const slot = Runtime::GetInterface<IAudioPluginPropertyValue>(*value);
        ASSERT_TRUE(slot);
        ASSERT_EQ(slot->GetPlugin() != nullptr, isChosen);
        if (isChosen) {
            EXPECT_EQ(GetParam(*slot).GetValue(), 0.25);
        }
    }
}

} // namespace
} // namespace Brisk::Audio::VSTHost
