#pragma once

#include "core/DynamicVector.h"
#include "core/containers/Vector.h"
#include "datamodel/ParamInfo.h"

// The parameters of a processor with several frequency bands: the number of bands, then for each band its
// switches, a copy of each template, and frequency and slope of the crossover to the next band.
namespace Brisk::Audio::DSP {

struct MultiBandParamsSettings {
    // Whether each band has one.
    bool bypassSwitch = false;
    bool muteSwitch = false;
    bool soloSwitch = false;
    // Of the crossovers, in Hz.
    double minFrequency = 20;
    double maxFrequency = 22000;
    // Significant digits of the default frequencies; below 1 they are not rounded.
    int32_t defaultDigits = 0;
    // In steps of 6 dB per octave, from 1 on.
    int32_t slopeCount = 1;
    int32_t defaultSlope = 1;
};

// A filter's table of input parameters.
using CParamInfos = Core::TDynamicVector<DataModel::Objects::CParamInfo, Core::CStepGrowthStrategy,
                                         Core::TEqualOperatorCopier>;
using IParamTemplates = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

// There is at least one band.
void AddMultiBandParamsInfo(const MultiBandParamsSettings& settings, CParamInfos& table,
                            const IParamTemplates& templates, int32_t bandCount);
// How many parameters that adds.
int32_t GetMultiBandParamsCount(const MultiBandParamsSettings& settings, const IParamTemplates& templates,
                                int32_t bandCount);
// Only the templates, for each band.
void AddPerBandParamsInfo(const MultiBandParamsSettings& settings, CParamInfos& table,
                          const IParamTemplates& templates, int32_t bandCount);

} // namespace Brisk::Audio::DSP
