/*
 * Keeps a view's position in step with its parameter; new values and new mappings both end in
 * UpdatePosition.
 */
#include "datamodel/controls/ParamViewer.h"

namespace Brisk::DataModel::Controls {

CBaseParamViewer::CBaseParamViewer(const Objects::IConstCaptureParam& param)
    : CParamViewerConfig(param.GetInfo()),
      param_(param, this, &CBaseParamViewer::Update, &CBaseParamViewer::OnBeginCapture,
             &CBaseParamViewer::OnEndCapture) {
    CBaseParamViewer::UpdatePosition();
}

void CBaseParamViewer::Connect(const Objects::IConstCaptureParam& param) {
    // Comes before SetParamInfo, whose notification already computes a position from param_.
    param_.Set(param);
    SetParamInfo(param.GetInfo());
    UpdatePosition();
}

void CBaseParamViewer::UpdatePosition() {
    const double position = ValueToPosition(param_->GetValue(), true);
    // Values that fall on the same position cause no event.
    if (position == position_) return;
    position_ = position;
    positionChangedEvent_.Notify();
}

} // namespace Brisk::DataModel::Controls
