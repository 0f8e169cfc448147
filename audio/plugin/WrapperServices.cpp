/*
 * Converts between normalized and plain parameter values and settles which channel layout a
 * wrapper works with. Both value conversions build an SRange, which turns the setting's limits
 * into positions, and pass through it in opposite directions: one bends, scales and shifts, the
 * other shifts, scales, clamps and unbends.
 */
#include "audio/plugin/WrapperServices.h"

#include "math/Function.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {

namespace {

using DataModel::Objects::IConstParamInfo;

// The part of the parameter that a setting covers, and how it is bent.
struct SRange {
    SRange(const IConstParamInfo& info, const IMIDICCSetting& setting)
        : min(info.GetPositionMapper().ValueToPosition(setting.GetMin())),
          length(info.GetPositionMapper().ValueToPosition(setting.GetMax()) - min) {
        DataModel::Objects::GetParamValueCurveFunctions(setting.GetCurve(), toValue, toPosition);
    }

    // Must stay declared before length, whose initializer subtracts it.
    double min;
    double length;
    const Math::IFunction* toValue = nullptr;
    const Math::IFunction* toPosition = nullptr;
};

} // namespace

// The order matters: 0 and 1 become 1 and 1, 2 and 0 become 2 and 2. Outputs can still be 0 at the
// last test only if both were.
void ApplyDefaultChannelCounts(int32_t& inputs, int32_t& outputs) {
    if (inputs == 0) inputs = outputs;
    if (outputs == 0) outputs = inputs;
    if (outputs == 0) inputs = outputs = 2;
}

void GetIOConfigurationChannels(const DSP::IIOConfiguration& configuration, int32_t& inputs,
                                int32_t& outputs) {
    inputs = configuration.GetInputs().GetCount();
    outputs = configuration.GetOutputs().GetCount();
    ApplyDefaultChannelCounts(inputs, outputs);
}

const DSP::IIOConfiguration& GetDefaultIOConfiguration(const DSP::IProcessInfo& info) {
    const int32_t index = info.GetDefaultIOConfiguration();
    // Index 0 and one past the end also give info itself, so GetAt gets only indices within the
    // list.
    if (index < 1 || index >= info.GetIOConfigurations().GetCount()) return info;
    return info.GetIOConfigurations().GetAt(index);
}

// With min 0.25, length 0.5 and a curve that yields 0.5, the position is 0.25 + 0.5 * 0.5 = 0.5.
double NormalizedToPlainValue(double normalized, const IConstParamInfo& info, const IMIDICCSetting& setting) {
    const SRange range(info, setting);
    return info.GetPositionMapper().PositionToValue(range.min +
                                                    range.length * range.toValue->Evaluate(normalized));
}

double PlainToNormalizedValue(double plain, const IConstParamInfo& info, const IMIDICCSetting& setting) {
    const SRange range(info, setting);
    double position = info.GetPositionMapper().ValueToPosition(plain) - range.min;
    // A setting whose limits share one position has length 0, and dividing by it would give an
    // infinity or a NaN. A negative length works: from 0.8 to 0.2, position 0.2 gives -0.6 / -0.6
    // = 1.
    if (range.length != 0) position /= range.length;
    // A NaN becomes 1.
    const double clamped = position < 1 ? std::max(position, 0.0) : 1.0;
    return range.toPosition->Evaluate(clamped);
}

} // namespace Brisk::Audio::Plugin
