#pragma once

#include "audio/IOConfiguration.h"

#include <AudioUnit/AudioUnit.h>

namespace Brisk::Audio::AUHost {

// Of the scope for inputs or for outputs; 1 when the unit does not say.
int32_t CountBuses(AudioUnit unit, AudioUnitScope scope);

// Describes what the unit can do: by its list of supported numbers of channels, with every number of buses
// that it has, or by the present formats of its buses. There may be nothing.
void DescribeConfigurations(AudioUnit unit, DSP::CProcessInfo& info);

} // namespace Brisk::Audio::AUHost
