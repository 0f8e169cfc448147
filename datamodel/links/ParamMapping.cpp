/*
 * Turns one parameter's value into another's under the reverse, normalised and relative options. A
 * setter stores a changed option first and then has derived classes apply it through
 * OnMappingChanged. GetNewValue builds on MapValue, and SetMappedValue does the writing.
 */
#include "datamodel/links/ParamMapping.h"

#include "datamodel/ParamInfo.h"
#include "math/ScalarFunctions.h"

#include <algorithm>
#include <cmath>

namespace Brisk::DataModel::Objects {

using Math::FunctionsLibrary::Denormalize;
using Math::FunctionsLibrary::Normalize;

void CParamMapping::SetReverse(bool reverse) {
    if (reverse_ == reverse || isReversing_) return;
    reverse_ = reverse;
    isReversing_ = true;
    OnMappingChanged();
    isReversing_ = false;
    // Comes after the guard is down, so a listener that sets the option again is heard.
    reverseChangedEvent_.Notify();
}

void CParamMapping::SetNormalized(bool normalized) {
    if (normalized_ == normalized) return;
    normalized_ = normalized;
    OnMappingChanged();
}

void CParamMapping::SetMappedValue(ICaptureParam& target, double value) const {
    constexpr double Rounding = 1e-12;
    const double old = target.GetValue();
    double size = std::max(std::abs(old), std::abs(value));
    // Mapping computes with the bounds, so their size sets the error even for values near 0: a
    // range of -100 to 100 adds 200, and differences up to 2e-10 pass as rounding.
    if (normalized_ || reverse_)
        size += std::abs(target.GetInfo().GetMin()) + std::abs(target.GetInfo().GetMax());
    // An infinite old value would make the tolerance infinite and keep out each finite one, hence
    // the isfinite test. An equal value is still written.
    const bool isRounding = value != old && std::isfinite(size) && std::abs(value - old) <= size * Rounding;
    if (!isRounding) target.SetValue(value);
}

void CParamTransfer::SetRelative(bool relative) {
    if (relative_ == relative) return;
    relative_ = relative;
    if (!relative) OnMappingChanged();
}

double CParamTransfer::MapValue(const IConstCaptureParam& source, const IConstCaptureParam& target,
                                const Math::IFunction& function, double value) const {
    const IConstParamInfo& from = source.GetInfo();
    const IConstParamInfo& to = target.GetInfo();
    if (!IsNormalized()) {
        const double result = function.Evaluate(value);
        // Mirrors the result within the target's range: in 0 to 10, 3 becomes 7.
        return IsReverse() ? to.GetMax() - result + to.GetMin() : result;
    }
    const double result = function.Evaluate(Normalize(value, from.GetMin(), from.GetMax()));
    return Denormalize(IsReverse() ? 1 - result : result, to.GetMin(), to.GetMax());
}

double CParamTransfer::GetNewValue(const IConstCaptureParam& source, const IConstCaptureParam& target,
                                   const Math::IFunction& function, double from, double to) const {
    // Relative, a target at 10 goes to 12 when the mapped value goes from 3 to 5.
    const double mapped = MapValue(source, target, function, to);
    // The difference first: without a change the target stays exactly where it is.
    return relative_ ? target.GetValue() + (mapped - MapValue(source, target, function, from)) : mapped;
}

} // namespace Brisk::DataModel::Objects
