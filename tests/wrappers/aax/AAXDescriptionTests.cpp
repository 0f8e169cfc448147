/*
 * Checks what DescribeEffect tells a host about a product: the components made from the filter's
 * layouts, their side chains and further outputs, their IDs and the product's names. Buses and
 * Channels build layouts, and CDescribed runs DescribeEffect on them and keeps the effect and the
 * result for the expectations.
 */
#include "wrappers/aax/AAXDescription.h"

#include "tests/support/aaxhost/AaxHost.h"

#include <gmock/gmock.h>

namespace BriskExt::AAXPlugin {
namespace {

using namespace Brisk::Audio;
using testing::ElementsAre;
using testing::IsEmpty;

// A layout with one bus for each number of channels, or with channels and no buses.
DSP::CIOConfiguration Buses(const std::vector<uint32_t>& inputs, const std::vector<uint32_t>& outputs) {
    DSP::CIOConfiguration configuration;
    // Buses lie one after the other without gaps: counts of {2, 1} give a bus of two channels from
    // 0, a bus of one from 2, and three channels in all.
    const auto fill = [](auto& buses, auto& channels, const std::vector<uint32_t>& counts) {
        uint32_t total = 0;
        for (const uint32_t count : counts) {
            buses.SetSize(buses.GetCount() + 1);
            buses.GetAt(buses.GetCount() - 1).SetChannels(total, count);
            total += count;
        }
        channels.SetSize(static_cast<int32_t>(total));
    };
    fill(configuration.GetInputBuses(), configuration.GetInputs(), inputs);
    fill(configuration.GetOutputBuses(), configuration.GetOutputs(), outputs);
    return configuration;
}
DSP::CIOConfiguration Channels(uint32_t inputs, uint32_t outputs) {
    DSP::CIOConfiguration configuration = Buses({inputs}, {outputs});
    // Only the buses go; the channels that they covered stay.
    configuration.GetInputBuses().SetSize(0);
    configuration.GetOutputBuses().SetSize(0);
    return configuration;
}

struct CDescribed {
    explicit CDescribed(const std::vector<DSP::CIOConfiguration>& configurations,
                        const Plugin::CAudioPluginOptions& options = {}) {
        const DSP::CProcessInfo process(static_cast<int32_t>(configurations.size()), configurations.data(),
                                        -1);
        const DSP::CFilterProductInfo product("Maker", "Name", "1", "", "", 2, "");
        result = DescribeEffect(process, product, CFormatOptions(options), effect);
    }
    // Number, inputs and outputs of each component.
    std::vector<std::vector<int32_t>> GetComponents() const {
        std::vector<std::vector<int32_t>> list;
        for (const AaxComponent* component : effect.components)
            list.push_back({component->properties.at(AAX_NativeID),
                            component->properties.at(AAX_InputStemFormat),
                            component->properties.at(AAX_OutputStemFormat)});
        return list;
    }

    AaxEffect effect;
    AAX_Result result;
};

using Components = std::vector<std::vector<int32_t>>;

TEST(AAXDescription, HasAComponentForEachLayoutThatTheHostKnows) {
    Plugin::CAudioPluginOptions raw;
    raw.formatOptions[2] = true;
    // The low half of a format is its number of channels. Seven channels fit three formats, so one
    // layout gives three components, while a layout without inputs takes the format of its outputs
    // for both sides. Nine channels in buses fit none and leave an empty list, yet the result is
    // still AAX_Ok.
    const struct {
        std::vector<DSP::CIOConfiguration> configurations;
        Components expected;
    } cases[] = {
        // Fewer outputs first, and only one for the same channels.
        {{Buses({2}, {2}), Buses({1}, {2}), Buses({6}, {1}), Buses({2}, {2})},
         {{2, 0x00060006, 1}, {1, 1, 0x00010002}, {0, 0x00010002, 0x00010002}}},
        {{Channels(0, 2)}, {{0, 0x00010002, 0x00010002}}},
        {{Channels(5, 5)}, {{0, 0x00050005, 0x00050005}}},
        {{Channels(7, 7)},
         {{0, 0x00080007, 0x00080007}, {1, 0x00090007, 0x00090007}, {2, 0x000B0007, 0x000B0007}}},
        {{Channels(7, 2)}, {{0, 0x00080007, 0x00010002}}},
        {{Channels(4, 8)}, {{0, 0x00040004, 0x000A0008}, {1, 0x00030004, 0x000C0008}}},
        {{Buses({9}, {9})}, {}},
    };
    for (const auto& [configurations, expected] : cases) {
        const CDescribed described(configurations, raw);
        EXPECT_EQ(described.result, AAX_Ok);
        EXPECT_EQ(described.GetComponents(), expected);
    }
    // Without buses, nine inputs make the whole call fail instead of leaving an empty list.
    EXPECT_EQ(CDescribed({Channels(9, 2)}).result, AAX_Unsupported);
}

TEST(AAXDescription, PrefersSideChainsAndManyOutputs) {
    // The main buses are the same in all four layouts, so only one can become a component. It is
    // the third, the only one with a bus of six outputs.
    const CDescribed described(
        {Buses({2}, {2, 2}), Buses({2, 1}, {2}), Buses({2, 1}, {2, 2, 6}), Buses({2}, {2})});
    ASSERT_THAT(described.effect.components, testing::SizeIs(1));
    const AaxComponent& component = *described.effect.components[0];
    EXPECT_EQ(component.properties.at(AAX_NativeID), static_cast<int32_t>(AAX_FourCC("0020")));
    EXPECT_EQ(component.fields.at(7), AaxComponent::SideChain);
    ASSERT_THAT(component.auxOutputs, testing::SizeIs(2));
    // The main output is not among these, so the second one is the layout's third bus.
    EXPECT_EQ(component.auxOutputs[1].format, 0x00060006);
    EXPECT_THAT(component.nodes, ElementsAre("Name", "Name Out"));
    EXPECT_THAT(described.effect.properties, ElementsAre(std::pair(AAX_HasSideChain, 1)));
}

TEST(AAXDescription, FollowsTheProductsOptions) {
    Plugin::CAudioPluginOptions options;
    // Describes the product anew with the options as they are at the call. The properties are
    // returned by value because the effect that holds them is a temporary.
    const auto getProperties = [&] {
        return CDescribed({Buses({2}, {2})}, options).effect.components[0]->properties;
    };
    EXPECT_EQ(getProperties().count(AAX_AudioSuiteID), 0u);
    options.formatOptions[0] = true;
    EXPECT_EQ(getProperties().at(AAX_AudioSuiteID), static_cast<int32_t>(AAX_FourCC("1000")));
    EXPECT_EQ(getProperties().count(AAX_Switch110), 0u);
    options.formatOptions[1] = false;
    // This option works the other way round: the property appears when it is off.
    EXPECT_EQ(getProperties().at(AAX_Switch110), 1);
    options.formatOptions[2] = options.formatOptions[3] = true;
    EXPECT_EQ(getProperties().at(AAX_AudioSuiteID), 0x1000);
    EXPECT_EQ(CDescribed({Buses({2}, {2})}, options).effect.properties.at(AAX_Switch308), 1);
}

TEST(AAXDescription, NamesTheProductInSeveralLengths) {
    const auto getNames = [](const char* name, const char* fullName) {
        std::vector<std::string> names;
        for (const auto& built : BuildEffectNames(DSP::CFilterProductInfo("", name, "", "", "", 0, fullName)))
            names.emplace_back(built);
        return names;
    };
    // Without a full name all lengths come from the name. The brackets go, and "Mono" survives
    // only as an "M" in the first.
    EXPECT_THAT(getNames("Eq (Mono)", ""), ElementsAre("Eq M", "Eq", "Eq", "Eq", "Eq"));
    // The first still comes from the name, the others from the full name. "Eq Dual" has seven
    // characters, so the last one loses its space and vowels to become "EqDl".
    EXPECT_THAT(getNames("Eq(Stereo)", "Eq (Dual)"),
                ElementsAre("Eq", "Eq Dual", "Eq Dual", "Eq Dual", "EqDl"));
}

} // namespace
} // namespace BriskExt::AAXPlugin
