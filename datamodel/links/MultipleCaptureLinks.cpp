/*
 * Combines many sources into one result and writes it to a set of targets, for parameters, curves
 * and strings. Each Update computes the result completely before the first target is written, so
 * listeners that alter a source meanwhile do not make the targets differ. A null changedSource
 * means that no single source caused the update. New options are stored first and then brought to
 * the targets by Reapply.
 */
#include "datamodel/links/MultipleCaptureLinks.h"

#include "core/containers/StdIterator.h"
#include "datamodel/ParamInfo.h"

#include <algorithm>
#include <list>

namespace Brisk::DataModel::Objects {

using Math::FunctionsLibrary::Denormalize;

namespace {

// Lets the mux function read the sources in place, without copying their values.
struct CItemToValue {
    template <class Item>
    const Core::TIConstValue<double>& operator()(const Item& item) const {
        return item->GetSource();
    }
};

template <class Converter, class Container>
double Mux(MuxFunction function, const Container& values) {
    Containers::TStdConstIterator<Core::TIConstValue<double>, Container, Converter> iterator(values);
    return function(iterator);
}

} // namespace

void CMultipleCaptureParamLink::SetMuxFunction(MuxFunction function) {
    muxFunction_ = function;
    Reapply();
}

double CMultipleCaptureParamLink::GetPosition(const IConstCaptureParam& param) const {
    const IConstParamInfo& info = param.GetInfo();
    return Math::FunctionsLibrary::Normalize(param.GetValue(), info.GetMin(), info.GetMax());
}

bool CMultipleCaptureParamLink::IsInTriggerRange(const IConstCaptureParam& param) const {
    const double value = IsNormalized() ? GetPosition(param) : param.GetValue();
    // A bound that is switched off lets everything pass, and the bounds themselves belong to the
    // range. With only a minimum of 0.5, a value of 0.5 passes and 0.4 does not.
    return !(triggerMinEnabled_ && value < triggerMin_) && !(triggerMaxEnabled_ && value > triggerMax_);
}

double CMultipleCaptureParamLink::ComputeValue() const {
    double value;
    if (IsNormalized()) {
        // The iterator hands out value objects, so the computed positions need storage that lasts
        // until the function returns.
        std::list<Core::TValue<double>> positions;
        for (const auto& item : GetItems())
            positions.emplace_back(GetPosition(item->GetSource()));
        // Some functions leave the range: positions 0.7 and 0.6 add up to 1.3, which becomes 1.
        // Clamping before the reversal keeps the reversed position within 0 to 1 too.
        value = std::clamp(Mux<Core::TElement>(muxFunction_, positions), 0.0, 1.0);
    } else {
        value = Mux<CItemToValue>(muxFunction_, GetItems());
    }
    return IsReverse() ? 1 - value : value;
}

void CMultipleCaptureParamLink::Update(const IConstCaptureParam* changedSource) {
    if (GetItems().empty() || !muxFunction_) return;
    if (changedSource && !IsInTriggerRange(*changedSource)) return;
    const double value = ComputeValue();
    const bool hasRange = triggerMinEnabled_ || triggerMaxEnabled_;
    ForEachTarget([&](ICaptureParam& target) {
        // An object may be source and target at once; the one that has just changed keeps its new
        // value.
        if (&target == changedSource) return;
        // Without a changed source, targets inside the trigger range are left alone. With a
        // minimum of 0.5, one at 0.7 stays and one at 0.2 is written.
        if (!changedSource && hasRange && IsInTriggerRange(target)) return;
        const IConstParamInfo& info = target.GetInfo();
        SetMappedValue(target, IsNormalized() ? Denormalize(value, info.GetMin(), info.GetMax()) : value);
    });
}

CMultipleCaptureCurveLink::CMultipleCaptureCurveLink() {
    // Update and its clone rely on a combination being there, so one is set from the start.
    SetCombination(Math::TFunctionsOperation<&Math::FunctionsLibrary::Sum>());
}

void CMultipleCaptureCurveLink::SetCombination(const CCombination& prototype) {
    combination_.reset(prototype.Clone());
    // Emptied before ownership is turned on, which then concerns only the clones that Update puts
    // in.
    combination_->SetCount(0);
    combination_->SetOwnership(1);
    Reapply();
}

void CMultipleCaptureCurveLink::Update(const IConstCaptureCurve* changedSource) {
    // A copy, since the targets' listeners may set another combination.
    std::unique_ptr<CCombination> combination(combination_->Clone());
    combination->SetCount(static_cast<int32_t>(GetItems().size()));
    int32_t index = 0;
    // Clones keep the result independent of the source curves, which may change while targets are
    // being written.
    for (const auto& item : GetItems())
        combination->SetFunction(index++, GetInput(item->GetSource()).Clone());
    ForEachTarget([&](ICaptureCurve& target) {
        if (&target != changedSource) WriteResult(target, *combination);
    });
}

void CMultipleCaptureStringLink::SetSeparator(const char* separator) {
    if (separator_ == Core::CCharString(separator)) return;
    separator_ = separator;
    Reapply();
}

// The changed source is ignored here, so a string that is also a target is written even if it
// caused the update.
void CMultipleCaptureStringLink::Update(const IConstCaptureString*) {
    Core::CCharString text;
    bool isFirst = true;
    for (const auto& item : GetItems()) {
        // The separator goes before each text but the first: "a", "b" and "c" with "-" give
        // "a-b-c". Empty texts count as well, so "a" and "" give "a-".
        if (!std::exchange(isFirst, false)) text.Append(separator_);
        text.Append(GetInput(item->GetSource()));
    }
    ForEachTarget([&](ICaptureString& target) { WriteResult(target, text); });
}

} // namespace Brisk::DataModel::Objects
