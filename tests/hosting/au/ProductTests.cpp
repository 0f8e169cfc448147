#include "core/system/DynamicLibrary.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/hosting/au/TestUnit.h"
#include "tests/support/UserFolders.h"

#include <gmock/gmock.h>

#include <cmath>

namespace Brisk::Audio::AUHost {
namespace {

// The product hosts itself.
TEST(HostedUnit, WorksAsInAnyHost) {
    const CUserFolders user;
    const std::unique_ptr<void, decltype(&System::FreeDynamicLibrary)> module(
        System::LoadDynamicLibrary(AU_MODULE), &System::FreeDynamicLibrary);
    const auto entry =
        reinterpret_cast<ComponentRoutine>(System::GetDynamicLibrarySymbol(module.get(), "CAUPlugEntry"));
    ASSERT_TRUE(entry);
    ComponentDescription description = {FourCC("aumf"), FourCC("QUL3"), FourCC("ORB!"), 0, 0};
    const Component component = RegisterComponent(&description, entry, 0, nullptr, nullptr, nullptr);
    std::unique_ptr<CAUPluginAdapter> plugin =
        CAUPluginAdapter::Create({FourCC("aumf"), FourCC("QUL3"), FourCC("ORB!")});
    UnregisterComponent(component);
    ASSERT_TRUE(plugin);

    Plugin::IAudioProcessor& processor = plugin->GetProcessor();
    std::vector<std::string> names;
    for (int32_t i = 0; i < processor.GetParameters().GetCount(); ++i)
        names.push_back(processor.GetParameters().GetAt(i).GetInfo().GetName());
    EXPECT_THAT(names, testing::ElementsAre("Bypass", "Mode", "Gain", "Pan"));
    EXPECT_TRUE(plugin->GetEditor());

    // Bypassed it changes no sample.
    std::vector<float> song(512);
    for (size_t i = 0; i < song.size(); ++i)
        song[i] = std::sin(static_cast<float>(i) * 0.05f);
    std::vector<float> output[2] = {song, song};
    DSP::CAudioStream streams[] = {DSP::CAudioStream(output[0].data(), 512),
                                   DSP::CAudioStream(output[1].data(), 512)};
    DSP::CAudioStreams both(2, streams);
    DSP::CProcessContext context;
    context.inputs = context.outputs = &both;
    context.frames = 512;
    Plugin::CProcessorInitInfo info;
    info.maxBlockSize = 512;
    processor.Init(info, 44100);
    processor.SetBypass(true);
    processor.Process(context);
    EXPECT_EQ(output[0], song);
    EXPECT_EQ(output[1], song);

    // The whole state travels with the slot.
    processor.GetParameters().GetAt(2).SetValue(0.25);
    Serialization::CXmlDataObject stored("Slot", 0);
    ASSERT_TRUE(plugin->Serialize(stored));
    processor.GetParameters().GetAt(2).SetValue(0.75);
    ASSERT_TRUE(plugin->DeSerialize(stored));
    EXPECT_FLOAT_EQ(static_cast<float>(processor.GetParameters().GetAt(2).GetValue()), 0.25f);
    // Before its module.
    plugin.reset();
}

} // namespace
} // namespace Brisk::Audio::AUHost
