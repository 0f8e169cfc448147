/*
 * Turns what an Audio Unit says of its channels into bus layouts in a process info.
 * DescribeConfigurations asks for the supported numbers of channels and, if it gets none, falls
 * back on the present stream formats. Either way CLayouts combines them with the unit's numbers of
 * buses and collects the results until its room runs out. Describe then writes each layout as
 * channel ranges, one for each bus.
 */
#include "hosting/au/AUConfigurations.h"

#include "hosting/au/AUProperties.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace Brisk::Audio::AUHost {

namespace {

// Some units claim that they can do with any number of channels or buses, and damaged ones say anything.
constexpr int32_t MaxBuses = 256;
// Used twice: as the most channels believed of one bus, and as the room for all layouts together.
// A side of 256 such buses has 33554432 channels, which int32_t still holds.
constexpr int32_t MaxChannels = 1 << 17;
// When all numbers are supported, these are offered.
constexpr int32_t OfferedChannels = 8;

// The channels of each bus.
using CSide = std::vector<int32_t>;

// A side without channels has no buses either, rather than empty ones: two buses of 2 give {2, 2},
// two of 0 give {}.
CSide MakeSide(int32_t buses, int32_t channels) {
    return CSide(channels > 0 ? static_cast<size_t>(buses) : 0, channels);
}

int32_t CountChannels(const CSide& side) { return std::accumulate(side.begin(), side.end(), 0); }

struct CLayout {
    CSide inputs;
    CSide outputs;
};

class CLayouts {
public:
    // The counts are read once. AddPresent reads just as many formats, so the prefixes it takes
    // stay within its lists.
    explicit CLayouts(AudioUnit unit)
        : inputBuses_(CountBuses(unit, kAudioUnitScope_Input)),
          outputBuses_(CountBuses(unit, kAudioUnitScope_Output)) {}

    // Beyond a sensible number further ones are left out.
    bool IsFull() const { return room_ == 0; }
    const std::vector<CLayout>& Get() const { return layouts_; }

    // With each number of buses on both sides.
    void Add(int32_t inputChannels, int32_t outputChannels) {
        ForBuses([=](int32_t inputs, int32_t outputs) {
            Add({MakeSide(inputs, inputChannels), MakeSide(outputs, outputChannels)});
        });
    }
    void AddSupported(const std::vector<AUChannelInfo>& infos);
    void AddPresent(AudioUnit unit);

private:
    template <class Function>
    void ForBuses(Function function) {
        // Starts at 0 only for a side without buses, whose loop then runs once. No input bus and
        // two output buses give (0, 1) and (0, 2).
        for (int32_t i = std::min(inputBuses_, 1); i <= inputBuses_ && !IsFull(); ++i)
            for (int32_t k = std::min(outputBuses_, 1); k <= outputBuses_ && !IsFull(); ++k)
                function(i, k);
    }
    void Add(CLayout layout) {
        // The 1 lets layouts without channels use up room too; stereo in and out costs 5. The
        // layout that would take the last of the room is left out, and the list stays full from
        // then on.
        const int32_t size = 1 + CountChannels(layout.inputs) + CountChannels(layout.outputs);
        room_ = size < room_ ? room_ - size : 0;
        if (!IsFull()) layouts_.push_back(std::move(layout));
    }

    const int32_t inputBuses_;
    const int32_t outputBuses_;
    std::vector<CLayout> layouts_;
    int32_t room_ = MaxChannels;
};

// Negative numbers are limits, or together stand for any number.
void CLayouts::AddSupported(const std::vector<AUChannelInfo>& infos) {
    int32_t minInputs = 0, minOutputs = 0;
    for (const AUChannelInfo& info : infos) {
        minInputs = std::min<int32_t>(minInputs, info.inChannels);
        minOutputs = std::min<int32_t>(minOutputs, info.outChannels);
    }
    // The minimums start at 0, so only negative numbers move them. -1 with -1 or with -2 means any
    // number; -2 with -2 makes -4, and those are limits.
    const bool supportsAll = minInputs < 0 && minOutputs < 0 && minInputs + minOutputs >= -3;
    if (supportsAll)
        ForBuses([this](int32_t inputs, int32_t outputs) {
            for (int32_t channels = 1; channels <= OfferedChannels; ++channels)
                Add({MakeSide(inputs, channels), MakeSide(outputs, channels)});
        });
    for (const auto& [inputs, outputs] : infos) {
        if (inputs >= 0 && outputs >= 0) {
            // With all numbers supported, {2, 2} was offered above and is not added again, while
            // {1, 2} and {16, 16} still are.
            const bool isOffered = supportsAll && inputs == outputs && inputs <= OfferedChannels;
            if (!isOffered) Add(inputs, outputs);
        } else if (!supportsAll && inputs <= 0 && outputs <= 0) {
            // {-2, -2} allows 0 to 2 channels on each side, so nine pairs, each with every
            // combination of buses.
            for (int32_t i = 0; i <= -inputs && !IsFull(); ++i)
                for (int32_t k = 0; k <= -outputs && !IsFull(); ++k)
                    Add(i, k);
        }
    }
}

void CLayouts::AddPresent(AudioUnit unit) {
    CLayout all;
    const auto read = [unit](AudioUnitScope scope, int32_t buses, CSide& side) {
        for (int32_t i = 0; i < buses; ++i) {
            AudioStreamBasicDescription format{};
            if (!GetUnitProperty(unit, kAudioUnitProperty_StreamFormat, format, scope,
                                 static_cast<AudioUnitElement>(i)))
                return false;
            side.push_back(static_cast<int32_t>(std::min<UInt32>(format.mChannelsPerFrame, MaxChannels)));
        }
        return true;
    };
    // One bus that does not tell its format is enough to add no layout at all.
    if (!read(kAudioUnitScope_Input, inputBuses_, all.inputs) ||
        !read(kAudioUnitScope_Output, outputBuses_, all.outputs))
        return;
    ForBuses([&](int32_t inputs, int32_t outputs) {
        Add({{all.inputs.begin(), all.inputs.begin() + inputs},
             {all.outputs.begin(), all.outputs.begin() + outputs}});
    });
}

std::vector<AUChannelInfo> ReadChannelInfos(AudioUnit unit) {
    std::vector<AUChannelInfo> infos(128);
    auto size = static_cast<UInt32>(infos.size() * sizeof(AUChannelInfo));
    // The size goes in as the room in bytes and comes back as what the unit filled.
    const bool read = unit && AudioUnitGetProperty(unit, kAudioUnitProperty_SupportedNumChannels,
                                                   kAudioUnitScope_Global, 0, infos.data(), &size) == noErr;
    infos.resize(read ? std::min(infos.size(), size / sizeof(AUChannelInfo)) : 0);
    return infos;
}

template <class Channels, class Buses>
void Describe(const CSide& side, Channels& channels, Buses& buses) {
    channels.SetSize(CountChannels(side));
    buses.SetSize(static_cast<int32_t>(side.size()));
    // Channels are numbered across the buses: buses of 2, 1 and 2 channels start at 0, 2 and 3.
    uint32_t first = 0;
    for (int32_t i = 0; i < buses.GetCount(); ++i) {
        const auto count = static_cast<uint32_t>(side[static_cast<size_t>(i)]);
        buses.GetAt(i).SetChannels(first, count);
        first += count;
    }
}

} // namespace

int32_t CountBuses(AudioUnit unit, AudioUnitScope scope) {
    UInt32 count = 0;
    if (!GetUnitProperty(unit, kAudioUnitProperty_ElementCount, count, scope)) return 1;
    // Limited before the cast, as a very large count would turn negative.
    return static_cast<int32_t>(std::min<UInt32>(count, MaxBuses));
}

void DescribeConfigurations(AudioUnit unit, DSP::CProcessInfo& info) {
    CLayouts layouts(unit);
    const std::vector<AUChannelInfo> infos = ReadChannelInfos(unit);
    if (infos.empty())
        layouts.AddPresent(unit);
    else
        layouts.AddSupported(infos);

    auto& configurations = info.GetIOConfigurations();
    configurations.SetSize(static_cast<int32_t>(layouts.Get().size()));
    for (int32_t i = 0; i < configurations.GetCount(); ++i) {
        const CLayout& layout = layouts.Get()[static_cast<size_t>(i)];
        DSP::CIOConfiguration& configuration = configurations.GetAt(i);
        Describe(layout.inputs, configuration.GetInputs(), configuration.GetInputBuses());
        Describe(layout.outputs, configuration.GetOutputs(), configuration.GetOutputBuses());
    }
    info.UpdateMainBuses();
    info.UpdateMainChannels();
}

} // namespace Brisk::Audio::AUHost
