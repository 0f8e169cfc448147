/*
 * Turns a widget's positions into writes to a parameter and brackets them as gestures. SetPosition
 * maps through the viewer's PositionToValue and does not touch the stored position itself. Fine
 * mode works by multiplying the view's count of positions, so whatever swaps the parameter or the
 * step count leaves fine mode first and enters it again afterwards.
 */
#include "datamodel/controls/ParamControl.h"

#include <algorithm>
#include <cmath>

namespace Brisk::DataModel::Controls {

CParamControl::CParamControl(Objects::ICaptureParam& param)
    : TEdited(param), CBaseParamViewer(param), CEnable(true) {}

// The count of positions is the old parameter's while fine mode has multiplied it.
void CParamControl::Connect(Objects::ICaptureParam& param) {
    // The gesture has to end before SetEdited, while the old parameter is still the edited one.
    EndCapture();
    const bool fine = fineMode_;
    SetFineMode(false);
    SetEdited(param);
    CBaseParamViewer::Connect(param);
    SetFineMode(fine);
}

void CParamControl::BeginCapture() {
    if (IsCaptured()) return;
    gesture_.BeginCapture();
    BeginGesture();
}

void CParamControl::EndCapture() {
    if (!IsCaptured()) return;
    gesture_.EndCapture();
    EndGesture();
}

void CParamControl::SetPosition(double position) {
    if (!IsEnabled() || std::isnan(position)) return;
    GetEdited().SetValue(PositionToValue(std::clamp(position, 0.0, 1.0)));
}

void CParamControl::ResetToDefault() {
    if (IsEnabled()) GetEdited().SetValue(GetEdited().GetInfo().GetDefault());
}

void CParamControl::SetFineMode(bool fine) {
    if (fineMode_ == fine) return;
    fineMode_ = fine;
    const int32_t count = GetPositionsCount();
    if (count == -1) return;
    if (!fine) return SetPositionsCountSilently((count - 1) / fineSteps_ + 1);
    // With 10 fine steps, 11 positions become 10 * 10 + 1 = 101, and (101 - 1) / 10 + 1 gives 11
    // again. The product needs 64 bits.
    const int64_t fineCount = int64_t{count - 1} * fineSteps_ + 1;
    SetPositionsCount(static_cast<int32_t>(std::min<int64_t>(fineCount, INT32_MAX)));
    // A count that was limited means refusal: an integer parameter from 0 to 10 stays at 11
    // positions, so the old count and mode return.
    if (GetPositionsCount() == fineCount) return;
    SetPositionsCount(count);
    fineMode_ = false;
}

void CParamControl::SetFineSteps(int32_t steps) {
    steps = std::max(steps, 1);
    if (steps == fineSteps_) return;
    const bool fine = fineMode_;
    SetFineMode(false);
    fineSteps_ = steps;
    SetFineMode(fine);
}

} // namespace Brisk::DataModel::Controls
