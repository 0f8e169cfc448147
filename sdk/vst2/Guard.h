#pragma once

#include "sdk/vst2/Interface.h"

#include <algorithm>

// Runs a call between host and plug-in. Whatever it throws ends here, as the other side may be no C++.
template <class Call, class Result>
Result VstGuard(Call call, Result onFailure) noexcept {
    try {
        return call();
    } catch (...) {
        return onFailure;
    }
}

// The same for a block, which is silent when the call fails or answers false.
template <class Call>
void VstGuardBlock(int32_t outputCount, float** outputs, int32_t frames, Call call) noexcept {
    if (VstGuard(call, false)) return;
    std::for_each(outputs, outputs + outputCount, [=](float* output) { std::fill_n(output, frames, 0.0f); });
}
