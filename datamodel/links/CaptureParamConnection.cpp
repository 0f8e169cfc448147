/*
 * Copies values and gestures between two parameters, each side holding the function that leads to
 * the other. A listener calls Propagate with its side, and Write computes, writes and records both
 * values. The write makes the other side's listener call Propagate in turn; depth_ tells this
 * answer from a fresh change. Changes of a parameter go through off and on again, so that
 * listeners and forwarded gestures never outlast the pointer they belong to.
 */
#include "datamodel/links/CaptureParamConnection.h"

#include <utility>

namespace Brisk::DataModel::Objects {

CCaptureParamConnection::CCaptureParamConnection(ICaptureParam* param2, ICaptureParam* param1) {
    // The functions come first because Write dereferences them. A link starts disabled, so nothing
    // is written during construction.
    SetResponseCurve(EParamValueCurve::Linear);
    SetParam1(param1);
    SetParam2(param2);
}

void CCaptureParamConnection::SetParam(size_t side, ICaptureParam* param) {
    const bool wasEnabled = IsEnabled();
    // Switching off needs the old pointer still in place, to end a gesture that was passed on to
    // it.
    Enable(false);
    sides_[side].param = param;
    Enable(wasEnabled);
}

void CCaptureParamConnection::Disconnect() {
    // An enabled connection stays enabled without its parameters, and starts again once both are
    // set.
    SetParam1(nullptr);
    SetParam2(nullptr);
}

void CCaptureParamConnection::SetResponseCurve(EParamValueCurve curve) {
    GetParamValueCurveFunctions(curve, sides_[0].function, sides_[1].function);
    OnMappingChanged();
}

template <size_t Side>
void CCaptureParamConnection::Listen() {
    using This = CCaptureParamConnection;
    sides_[Side].listeners.emplace(*sides_[Side].param, this, &This::OnValueChanged<Side>,
                                   &This::OnBeginCapture<Side>, &This::OnEndCapture<Side>);
}

void CCaptureParamConnection::OnSwitched(bool on) {
    if (!on) {
        sides_[1].listeners.reset();
        sides_[0].listeners.reset();
        // Does nothing unless a gesture was forwarded, which takes two parameters, so null sides
        // are not touched.
        OnEndCapture<0>();
        OnEndCapture<1>();
        return;
    }
    if (!sides_[0].param || !sides_[1].param) return;
    // A gesture that is already under way would otherwise not reach the other parameter, since its
    // beginning was missed.
    if (sides_[0].param->IsCaptured())
        OnBeginCapture<0>();
    else if (sides_[1].param->IsCaptured())
        OnBeginCapture<1>();
    Listen<0>();
    Listen<1>();
    StoreLastValues();
    Propagate(0);
}

// Only a gesture that began here ends here: the other parameter's answer is no gesture of its own.
template <size_t Side>
void CCaptureParamConnection::OnBeginCapture() {
    ICaptureParam& other = *sides_[1 - Side].param;
    if (other.IsCaptured()) return;
    // Set before the call, so that the flag is there if a listener ends the gesture during
    // BeginCapture.
    sides_[Side].captureForwarded = true;
    other.BeginCapture();
}

template <size_t Side>
void CCaptureParamConnection::OnEndCapture() {
    if (std::exchange(sides_[Side].captureForwarded, false)) sides_[1 - Side].param->EndCapture();
}

void CCaptureParamConnection::Propagate(size_t from) {
    if (IsPaused()) return;
    ++depth_;
    // The write is answered at the second level. That answer goes back only to make the first parameter keep
    // to what the second one accepts.
    if (sides_[0].param && sides_[1].param && (depth_ < 2 || (constraint_ && !IsRelative()))) Write(from);
    --depth_;
}

void CCaptureParamConnection::Write(size_t from) {
    const SSide& side = sides_[from];
    ICaptureParam& target = *sides_[1 - from].param;
    const double value =
        GetNewValue(*side.param, target, *side.function, side.lastValue, side.param->GetValue());
    SetMappedValue(target, value);
    // Covers a target that refuses the value without sending an answer. If 12 is written and the
    // target stays at 10, 10 != 12 starts the way back at depth 2, where this test fails and is
    // not repeated.
    if (!IsRelative() && constraint_ && depth_ <= 1 && target.GetValue() != value) Propagate(1 - from);
    StoreLastValues();
}

void CCaptureParamConnection::StoreLastValues() {
    for (SSide& side : sides_)
        if (side.param) side.lastValue = side.param->GetValue();
}

} // namespace Brisk::DataModel::Objects
