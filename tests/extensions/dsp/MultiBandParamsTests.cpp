/*
 * Checks the functions that build the parameter table of a multi-band effect from settings and
 * per-band templates. Entries go behind those already in the table: the band count, then the
 * switches and templates of each band, with a crossover frequency and slope between neighbours.
 * The separate count function has to agree with what is added.
 */
#include "core/containers/InterfaceVector.h"
#include "extensions/dsp/MultiBandParams.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::DSP {
namespace {

using namespace DataModel::Objects;

struct CTemplates : CoreUtilities::TCollection<CParamInfo, IConstParamInfo> {
    explicit CTemplates(std::initializer_list<const char*> names) {
        for (const char* name : names)
            Emplace(EParamType::Real, name, "dB", "", nullptr, nullptr, -60, 60, 0);
    }
};

std::vector<std::string> GetNames(const CParamInfos& table) {
    std::vector<std::string> names;
    for (const CParamInfo& info : table)
        names.push_back(info.GetName());
    return names;
}

TEST(MultiBandParams, DescribesEachBand) {
    MultiBandParamsSettings settings;
    settings.bypassSwitch = settings.muteSwitch = settings.soloSwitch = true;
    settings.slopeCount = 10;
    settings.defaultSlope = 4;
    // One entry is there beforehand, so the added ones start at index 1.
    CParamInfos table(1);
    const CTemplates gain{"Gain"};
    AddMultiBandParamsInfo(settings, table, gain, 2);
    EXPECT_THAT(GetNames(table),
                testing::ElementsAre("", "Bands", "B1 Bypass", "B1 Mute", "B1 Solo", "B1 Gain", "Freq 1-2",
                                     "Slope 1-2", "B2 Bypass", "B2 Mute", "B2 Solo", "B2 Gain"));
    // The band count, two bands of 3 + 1 and one crossover pair make 1 + 8 + 2 = 11, or 12 with
    // the first entry.
    EXPECT_EQ(table.GetSize(), 1 + GetMultiBandParamsCount(settings, gain, 2));
    const struct {
        int32_t index;
        double value;
        const char* text;
    } texts[] = {{1, 2, "2"},       {2, 1, "On"},       {5, 3, "3.00"},
                 {6, 440.4, "440"}, {7, 1, "6 dB/oct"}, {7, 10, "60 dB/oct"}};
    for (const auto& c : texts)
        EXPECT_STREQ(GetValueText(table[c.index].GetValueToText(), c.value), c.text)
            << table[c.index].GetName();
    EXPECT_EQ(table[1].GetMax(), 2);
    EXPECT_EQ(table[1].GetDefault(), 1);
    EXPECT_EQ(table[5].GetMin(), -60);
    EXPECT_EQ(table[7].GetDefault(), 4);
    // The middle of a logarithmic scale from 20 to 22000 is their geometric mean, about 663.
    EXPECT_NEAR(table[6].GetPositionMapper().PositionToValue(0.5), std::sqrt(20.0 * 22000), 1e-6);
}

TEST(MultiBandParams, SpreadsTheCrossovers) {
    MultiBandParamsSettings settings;
    settings.defaultDigits = 2;
    // There is one crossover fewer than there are bands, so a single band has none. With two
    // digits the defaults have two significant figures, such as 760 and 11000.
    const struct {
        int32_t bands;
        std::vector<double> frequencies;
    } cases[] = {{1, {}}, {3, {80, 3400}}, {4, {80, 1300, 5400}}, {5, {80, 760, 2900, 11000}}};
    for (const auto& c : cases) {
        CParamInfos table;
        AddMultiBandParamsInfo(settings, table, CTemplates{}, c.bands);
        std::vector<double> frequencies;
        for (const CParamInfo& info : table)
            if (std::string(info.GetName()).substr(0, 4) == "Freq") frequencies.push_back(info.GetDefault());
        EXPECT_THAT(frequencies, testing::Pointwise(testing::DoubleEq(), c.frequencies)) << c.bands;
    }
}

TEST(MultiBandParams, RepeatsTheTemplates) {
    CParamInfos table;
    // Adds the templates alone, the whole set for one band before the next.
    AddPerBandParamsInfo({}, table, CTemplates{"Gain", "Pan"}, 2);
    EXPECT_THAT(GetNames(table), testing::ElementsAre("B1 Gain", "B1 Pan", "B2 Gain", "B2 Pan"));
}

} // namespace
} // namespace Brisk::Audio::DSP
