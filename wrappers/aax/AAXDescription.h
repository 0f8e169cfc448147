#pragma once

#include "audio/FilterProductInfo.h"
#include "audio/IOConfiguration.h"
#include "audio/plugin/AudioPluginCreationInfo.h"
#include "core/CharString.h"
#include "sdk/aax/Interface.h"

#include <vector>

namespace BriskExt::AAXPlugin {

// What the wrapper makes of the product's format options.
struct CFormatOptions {
    explicit CFormatOptions(const Brisk::Audio::Plugin::CAudioPluginOptions& options)
        : isAudioSuite(options.formatOptions[0]),
          skipsSwitch110(options.formatOptions[1]),
          hasRawIDs(options.formatOptions[2]),
          setsSwitch308(options.formatOptions[3]) {}

    // The effect also works on files. Its outputs are then published while the host is silent.
    bool isAudioSuite;
    bool skipsSwitch110;
    // Components are known by numbers instead of by four digits.
    bool hasRawIDs;
    bool setsSwitch308;
};

// The names of the product by decreasing length: of at most 31, 16, 12, 8 and 4 characters.
std::vector<Brisk::Core::CCharString>
BuildEffectNames(const Brisk::Audio::DSP::IConstFilterProductInfo& product);

// Describes the effect with a component for each layout of the filter that the host knows.
AAX_Result DescribeEffect(const Brisk::Audio::DSP::IProcessInfo& process,
                          const Brisk::Audio::DSP::IConstFilterProductInfo& product,
                          const CFormatOptions& options, AAX_IEffectDescriptor& effect);

} // namespace BriskExt::AAXPlugin
