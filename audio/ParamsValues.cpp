/*
 * Fills two kinds of value list, one sized at construction and one resized by its owner.
 */
#include "audio/ParamsValues.h"

#include <algorithm>

namespace Brisk::Audio::DSP {

CParamsValues::CParamsValues(int32_t count, const double* values) : values_(ToSize(std::max(count, 0))) {
    if (values) std::copy_n(values, values_.size(), values_.begin());
}

CParamsValues::CParamsValues(const IConstParamsValues& other) : CParamsValues(other.GetCount()) {
    for (int32_t i = 0; i < GetCount(); ++i)
        SetValue(i, other.GetValue(i));
}

void CDynamicParamsValues::SetCount(int32_t count) {
    const int32_t old = GetCount();
    values_.SetSize(count, false);
    // Growing from 2 to 5 clears indices 2 to 4, so values dropped by an earlier shrink do not
    // return.
    if (count > old) std::fill(values_.begin() + old, values_.end(), 0.0);
}

} // namespace Brisk::Audio::DSP
