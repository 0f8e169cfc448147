/*
 * Reduces a list of configurations to one for each pair of main channel counts. Usable
 * configurations get a key from GetMainChannelCounts, and GetRank settles which of those with the
 * same key stays. The results are indices into the vector passed in, so they hold only while it is
 * unchanged.
 */
#include "audio/plugin/DistinctConfigurations.h"

#include <map>
#include <utility>

namespace Brisk::Audio::Plugin {

namespace {

using IBuses = Containers::IConstVector<DSP::IBusInfo>;

bool AreUsable(const IBuses& buses) {
    for (int32_t i = 0; i < buses.GetCount(); ++i)
        if (buses.GetAt(i).GetChannelCount() < 1 || buses.GetAt(i).GetChannelCount() > 9) return false;
    return true;
}

// With buses on either side only the buses count, each by itself: two of 6 channels pass, though
// they make 12 together. The limit of 8 is for configurations without any.
bool IsUsable(const DSP::IIOConfiguration& configuration) {
    if (configuration.GetInputBuses().GetCount() + configuration.GetOutputBuses().GetCount() > 0)
        return AreUsable(configuration.GetInputBuses()) && AreUsable(configuration.GetOutputBuses());
    return configuration.GetInputs().GetCount() <= 8 && configuration.GetOutputs().GetCount() <= 8;
}

// Pairs compare by their first part first, so {true, 1} beats {false, 3}.
std::pair<bool, int32_t> GetRank(const DSP::IIOConfiguration& configuration) {
    return {HasSideChainInput(configuration), configuration.GetOutputBuses().GetCount()};
}

} // namespace

void GetMainChannelCounts(const DSP::IIOConfiguration& configuration, int32_t& inputs, int32_t& outputs) {
    const auto count = [](const IBuses& buses, const auto& channels) {
        return buses.GetCount() > 0 ? static_cast<int32_t>(buses.GetAt(0).GetChannelCount())
                                    : channels.GetCount();
    };
    inputs = count(configuration.GetInputBuses(), configuration.GetInputs());
    outputs = count(configuration.GetOutputBuses(), configuration.GetOutputs());
}

bool HasSideChainInput(const DSP::IIOConfiguration& configuration) {
    return configuration.GetInputBuses().GetCount() > 1;
}

bool AnyConfigurationHasSideChain(const DSP::IProcessInfo& info) {
    const IIOConfigurations& configurations = info.GetIOConfigurations();
    if (configurations.GetCount() == 0) return HasSideChainInput(info);
    for (int32_t i = 0; i < configurations.GetCount(); ++i)
        if (HasSideChainInput(configurations.GetAt(i))) return true;
    return false;
}

std::vector<int32_t> ListDistinctConfigurations(const IIOConfigurations& configurations) {
    // By the counts of outputs and inputs.
    std::map<std::pair<int32_t, int32_t>, int32_t> chosen;
    for (int32_t i = 0; i < configurations.GetCount(); ++i) {
        const DSP::IIOConfiguration& configuration = configurations.GetAt(i);
        if (!IsUsable(configuration)) continue;
        int32_t inputs = 0;
        int32_t outputs = 0;
        GetMainChannelCounts(configuration, inputs, outputs);
        // A new key starts with i, a known one keeps its index. The reference leads into the map,
        // so that the next line can replace the choice.
        int32_t& index = chosen.try_emplace({outputs, inputs}, i).first->second;
        // Strictly greater, so the earliest of equals stays, and a new entry, compared with
        // itself, is left alone.
        if (GetRank(configuration) > GetRank(configurations.GetAt(index))) index = i;
    }
    std::vector<int32_t> indices;
    for (const auto& entry : chosen)
        indices.push_back(entry.second);
    return indices;
}

} // namespace Brisk::Audio::Plugin
