#pragma once

#include "audio/IOConfiguration.h"

#include <vector>

// For hosts that know a plug-in's layouts by their main buses alone.
namespace Brisk::Audio::Plugin {

using IIOConfigurations = Containers::IConstVector<DSP::IIOConfiguration>;

// Those of the first buses, or of all channels where there are none. See ApplyDefaultChannelCounts.
void GetMainChannelCounts(const DSP::IIOConfiguration& configuration, int32_t& inputs, int32_t& outputs);

// The second input bus is the side-chain.
bool HasSideChainInput(const DSP::IIOConfiguration& configuration);
// The main layout counts when there are no others.
bool AnyConfigurationHasSideChain(const DSP::IProcessInfo& info);

// One configuration for each pair of main channel counts, as indices: those with fewer outputs first, then
// those with fewer inputs. Of several, one with a side-chain is taken, then the one with the most output
// buses. Those with more than 8 channels on a side are left out, and those with more than 9 on a bus.
std::vector<int32_t> ListDistinctConfigurations(const IIOConfigurations& configurations);

} // namespace Brisk::Audio::Plugin
