/*
 * Appends the parameters of a multi-band processor to a table. AddMultiBandParamsInfo enlarges the
 * table once by GetMultiBandParamsCount and then fills it entry by entry, so the count and the
 * sequence of add calls must agree exactly. Code that computes indexes, such as GetBandValue in
 * the spectral gain filter, relies on the same order. AddPerBandParamsInfo appends the band copies
 * of the templates alone, named in the same way.
 */
#include "extensions/dsp/MultiBandParams.h"

#include "datamodel/EnumToText.h"

#include <cmath>
#include <string>

namespace Brisk::Audio::DSP {

using namespace DataModel::Objects;

namespace {

constexpr const char* WholeNumber = "%.0f";
constexpr const char* ValueOnly = "{value}";

std::string GetPrefix(int32_t band) { return "B" + std::to_string(band) + " "; }

CParamInfo MakeSwitch(const std::string& name) {
    return CParamInfo(EParamType::Boolean, name.c_str(), "", "", new CEnumToText("Off;On"), nullptr, 0, 1, 0);
}

// Gives names such as "B2 Gain"; a pattern without a name leaves just the prefix.
CParamInfo MakeBandParam(const IConstParamInfo& pattern, int32_t band) {
    CParamInfo info(pattern);
    const char* const name = pattern.GetName();
    info.SetName((GetPrefix(band) + (name ? name : "")).c_str());
    return info;
}

// The lower half of the crossovers is spread over the whole range, the upper half over what then remains.
double GetDefaultFrequency(const MultiBandParamsSettings& settings, int32_t crossover, int32_t bandCount) {
    constexpr double Lowest = 80;
    constexpr double Highest = 22000;
    // On the way from one frequency to another, where equal ratios take equal distances.
    const auto between = [](double from, double to, double position) {
        // Halfway between 80 and 22000 Hz this gives their geometric mean, about 1327 Hz.
        return std::pow(from, 1 - position) * std::pow(to, position);
    };
    const int32_t half = bandCount / 2;
    const auto getPosition = [=](int32_t step) { return 2.0 * step / bandCount; };
    // Crossovers count from 0. With three bands and a maxFrequency of 22000, half is 1: crossover
    // 0 is at position 0, which is 80 Hz, and crossover 1 is two thirds of the way from 80 to
    // 22000 Hz, about 3383 Hz. Two significant digits make that 3400.
    const double frequency = crossover < half
                                 ? between(Lowest, Highest, getPosition(crossover))
                                 : between(between(Lowest, settings.maxFrequency, getPosition(half - 1)),
                                           settings.maxFrequency, getPosition(crossover - half + 1));
    return settings.defaultDigits > 0 ? RoundToSignificantDigits(settings.defaultDigits, frequency)
                                      : frequency;
}

// A count of 3 gives "6 dB/oct;12 dB/oct;18 dB/oct", one item for each value of the slope
// parameter from 1 on.
std::string GetSlopeItems(int32_t count) {
    std::string items;
    for (int32_t slope = 1; slope <= count; ++slope)
        items += (slope > 1 ? ";" : "") + std::to_string(6 * slope) + " dB/oct";
    return items;
}

} // namespace

int32_t GetMultiBandParamsCount(const MultiBandParamsSettings& settings, const IParamTemplates& templates,
                                int32_t bandCount) {
    const int32_t switches = settings.bypassSwitch + settings.muteSwitch + settings.soloSwitch;
    // The 2 stands for frequency and slope of a crossover. The last band has none, which takes off
    // 2, and "Bands" adds 1. One template, three switches and three bands give 6 * 3 - 1 = 17.
    return (templates.GetCount() + switches + 2) * bandCount - 1;
}

void AddMultiBandParamsInfo(const MultiBandParamsSettings& settings, CParamInfos& table,
                            const IParamTemplates& templates, int32_t bandCount) {
    // New entries start at the old size, so those already in the table keep their indexes.
    int32_t next = table.GetSize();
    table.SetSize(next + GetMultiBandParamsCount(settings, templates, bandCount), false);
    const auto add = [&](const CParamInfo& info) { table[next++] = info; };
    const struct {
        bool isWanted;
        const char* name;
    } switches[] = {
        {settings.bypassSwitch, "Bypass"}, {settings.muteSwitch, "Mute"}, {settings.soloSwitch, "Solo"}};
    const std::string slopes = GetSlopeItems(settings.slopeCount);

    // The default is half of the possible bands, rounded up: 2 out of 3.
    add(CParamInfo(EParamType::Integer, "Bands", "", "", new CParamValueToText(WholeNumber, false, ValueOnly),
                   nullptr, 1, bandCount, (bandCount + 1) / 2));
    for (int32_t band = 1; band <= bandCount; ++band) {
        for (const auto& entry : switches)
            if (entry.isWanted) add(MakeSwitch(GetPrefix(band) + entry.name));
        for (int32_t i = 0; i < templates.GetCount(); ++i)
            add(MakeBandParam(templates.GetAt(i), band));
        // No band follows to cross over to. The count relies on this, too.
        if (band == bandCount) break;

        const std::string pair = std::to_string(band) + "-" + std::to_string(band + 1);
        add(CParamInfo(EParamType::Real, ("Freq " + pair).c_str(), "Hz", "",
                       new CParamValueToText(WholeNumber, false, ValueOnly),
                       new CLogPositionMapper(EParamType::Real, settings.minFrequency, settings.maxFrequency),
                       settings.minFrequency, settings.maxFrequency,
                       GetDefaultFrequency(settings, band - 1, bandCount)));
        add(CParamInfo(EParamType::Integer, ("Slope " + pair).c_str(), "", "",
                       new CEnumToText(slopes.c_str(), 1), nullptr, 1, settings.slopeCount,
                       settings.defaultSlope));
    }
}

void AddPerBandParamsInfo(const MultiBandParamsSettings&, CParamInfos& table,
                          const IParamTemplates& templates, int32_t bandCount) {
    // Template i of a band lands (band - 1) * count + i behind the old end. With two templates,
    // the second one of band 2 is at offset 3.
    int32_t next = table.GetSize();
    table.SetSize(next + templates.GetCount() * bandCount, false);
    for (int32_t band = 1; band <= bandCount; ++band)
        for (int32_t i = 0; i < templates.GetCount(); ++i)
            table[next++] = MakeBandParam(templates.GetAt(i), band);
}

} // namespace Brisk::Audio::DSP
