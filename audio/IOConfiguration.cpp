/*
 * Builds channel layouts and derives from a list of them the main layout, which a CProcessInfo
 * holds in its own inherited lists. Inputs and outputs are judged apart, so the main layout may
 * equal none of the configurations: 1 in with 6 out and 2 in with 2 out give 2 in with 6 out. The
 * main lists do not follow later changes to the configurations until both update methods are
 * called again.
 */
#include "audio/IOConfiguration.h"

#include <algorithm>
#include <utility>

namespace Brisk::Audio::DSP {

namespace {

template <class List, class Info>
void Describe(List& list, int32_t count, const Info* infos) {
    // A negative count gives an empty list. The array, when given, must hold at least count
    // entries, as the copy takes as many as the list has.
    list.SetSize(std::max(count, 0));
    if (infos) std::copy_n(infos, list.GetCount(), list.GetItems().begin());
}

template <class List>
void AddBus(List& buses, const char* name, int32_t channelCount) {
    // A side without channels gets no bus, so its size is (0, 0), which FindLargest counts as
    // nothing.
    if (channelCount < 1) return;
    buses.SetSize(1);
    buses.GetAt(0) = CBusInfo(name, 0, static_cast<uint32_t>(channelCount));
}

// By buses first, then by channels; of equals the first. Null when no configuration has either.
template <class Size>
CIOConfiguration* FindLargest(CIOConfiguration* begin, CIOConfiguration* end, Size size) {
    const auto isSmaller = [&](const auto& a, const auto& b) { return size(a) < size(b); };
    // Pairs compare their first numbers first: 2 buses with 2 channels, (2, 2), beat 1 bus with 8,
    // (1, 8).
    CIOConfiguration* const largest = std::max_element(begin, end, isSmaller);
    // An empty range yields end, which must be ruled out before it is dereferenced.
    return largest == end || size(*largest) == std::pair(0, 0) ? nullptr : largest;
}

} // namespace

void CBusInfo::Assign(const IBusInfo& other) {
    CObjectInfo::Assign(other);
    SetChannels(other.GetFirstChannel(), other.GetChannelCount());
}

void CBusInfo::SetChannels(uint32_t first, uint32_t count) {
    firstChannel_ = first;
    channelCount_ = count;
}

CIOConfiguration::CIOConfiguration(int32_t inputCount, int32_t outputCount, const char* name,
                                   const CInputInfo* inputs, const COutputInfo* outputs)
    : CObjectInfo(name) {
    Describe(inputs_, inputCount, inputs);
    Describe(outputs_, outputCount, outputs);
    AddBus(inputBuses_, "Input", inputCount);
    AddBus(outputBuses_, "Output", outputCount);
}

CProcessInfo::CProcessInfo(int32_t inputCount, int32_t outputCount, const CInputInfo* inputs,
                           const COutputInfo* outputs)
    : CIOConfiguration(inputCount, outputCount, "Main", inputs, outputs), defaultConfiguration_(0) {
    configurations_.SetSize(1);
    // Only the CIOConfiguration part is assigned, which the base constructor has already filled.
    configurations_.GetAt(0) = *this;
}

CProcessInfo::CProcessInfo(int32_t count, const CIOConfiguration* configurations,
                           int32_t defaultConfiguration)
    : CIOConfiguration(0, 0, "Main"), defaultConfiguration_(defaultConfiguration) {
    Describe(configurations_, count, configurations);
    UpdateMainChannels();
    UpdateMainBuses();
}

void CProcessInfo::UpdateMainBuses() {
    const auto inputs = [](const CIOConfiguration& configuration) {
        return std::pair(configuration.GetInputBuses().GetCount(), configuration.GetInputs().GetCount());
    };
    const auto outputs = [](const CIOConfiguration& configuration) {
        return std::pair(configuration.GetOutputBuses().GetCount(), configuration.GetOutputs().GetCount());
    };
    auto& items = configurations_.GetItems();
    // When no configuration has a bus or channel on this side, the main buses stay as they were,
    // whereas UpdateMainChannels sets the channels to 0.
    if (auto* largest = FindLargest(items.begin(), items.end(), outputs))
        GetOutputBuses() = largest->GetOutputBuses();
    if (auto* largest = FindLargest(items.begin(), items.end(), inputs))
        GetInputBuses() = largest->GetInputBuses();
}

void CProcessInfo::UpdateMainChannels() {
    int32_t inputs = 0;
    int32_t outputs = 0;
    for (const CIOConfiguration& configuration : configurations_.GetItems()) {
        inputs = std::max(inputs, configuration.GetInputs().GetCount());
        outputs = std::max(outputs, configuration.GetOutputs().GetCount());
    }
    GetInputs().SetSize(inputs);
    GetOutputs().SetSize(outputs);
}

} // namespace Brisk::Audio::DSP
