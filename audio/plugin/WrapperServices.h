#pragma once

#include "audio/IOConfiguration.h"
#include "audio/midi/MIDICCSetting.h"
#include "datamodel/ParamInfo.h"

// What the format wrappers share.
namespace Brisk::Audio::Plugin {

// A count of 0 takes over the other one; without any there are 2 of each.
void ApplyDefaultChannelCounts(int32_t& inputs, int32_t& outputs);
// The configuration's channels, completed as above.
void GetIOConfigurationChannels(const DSP::IIOConfiguration& configuration, int32_t& inputs,
                                int32_t& outputs);
// The layout to offer first. With a default index below 1 that is the main one.
const DSP::IIOConfiguration& GetDefaultIOConfiguration(const DSP::IProcessInfo& info);

// Between a parameter's value and the host's or controller's range 0..1. The setting's minimum and maximum
// say which part of the parameter that range covers, and its curve bends the range. Audio thread.
double NormalizedToPlainValue(double normalized, const DataModel::Objects::IConstParamInfo& info,
                              const IMIDICCSetting& setting);
// Always within 0..1.
double PlainToNormalizedValue(double plain, const DataModel::Objects::IConstParamInfo& info,
                              const IMIDICCSetting& setting);

} // namespace Brisk::Audio::Plugin
