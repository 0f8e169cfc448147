/*
 * Translates between the values of a curve or surface and positions on its axes, and turns changes
 * into events for drawing. The axis configurations report to shared listeners, so a change on X, Y
 * or Z comes out of the same event. Connecting to another object renews the axes' descriptions as
 * well and ends with an update.
 */
#include "datamodel/controls/GraphViewer.h"

namespace Brisk::DataModel::Controls {

template <class Interface, class Object>
TGraphViewer<Interface, Object>::TGraphViewer(const Object& object)
    : TObjectViewer<Interface, Object>(object),
      xConfig_(object.GetInfo().GetXInfo()),
      yConfig_(object.GetInfo().GetYInfo()) {
    ListenTo(xConfig_);
    ListenTo(yConfig_);
}

template <class Interface, class Object>
void TGraphViewer<Interface, Object>::ListenTo(CParamViewerConfig& axis) {
    axis.GetConfigChangedEvent().Connect(axisConfigListener_);
    axis.GetZoomChangedEvent().Connect(axisZoomListener_);
}

template <class Interface, class Object>
void TGraphViewer<Interface, Object>::Connect(const Object& object) {
    this->SetObject(object);
    xConfig_.SetParamInfo(object.GetInfo().GetXInfo());
    yConfig_.SetParamInfo(object.GetInfo().GetYInfo());
    // Comes last, when object and axes match again, and also covers a new object whose axes are
    // described alike.
    updateEvent_.Notify();
}

template <class Interface, class Object>
void TGraphViewer<Interface, Object>::ResetPositionsCount() {
    xConfig_.ResetPositionsCount();
    yConfig_.ResetPositionsCount();
}

template <class Interface, class Object>
void TGraphViewer<Interface, Object>::OnAxisConfigChanged() {
    configChangedEvent_.Notify();
    updateEvent_.Notify();
}

// The members are defined in this file, so a viewer for another kind of object has to be
// instantiated here too.
template class TGraphViewer<ICurveViewer, Objects::IConstCaptureCurve>;
template class TGraphViewer<ISurfaceViewer, Objects::IConstCaptureSurface>;

void CCurveViewer::SetViewFlag(bool vertical) {
    if (vertical_ == vertical) return;
    vertical_ = vertical;
    OnAxisConfigChanged();
}

// Undoes the scale of the X axis, evaluates the curve on real values and applies the scale of the
// Y axis. Clamping concerns the result, not xPosition.
double CCurveViewer::GetCurvePosition(double xPosition, bool clamp) const {
    return yConfig_.ValueToPosition(GetCurve().GetValue().Evaluate(xConfig_.PositionToValue(xPosition)),
                                    clamp);
}

CSurfaceViewer::CSurfaceViewer(const Objects::IConstCaptureSurface& surface)
    : TGraphViewer(surface), zConfig_(surface.GetInfo().GetZInfo()) {
    ListenTo(zConfig_);
}

double CSurfaceViewer::GetSurfacePosition(double xPosition, double yPosition, bool clamp) const {
    const double x = xConfig_.PositionToValue(xPosition);
    const double y = yConfig_.PositionToValue(yPosition);
    return zConfig_.ValueToPosition(GetSurface().GetValue().Evaluate(x, y), clamp);
}

void CSurfaceViewer::ResetPositionsCount() {
    TGraphViewer::ResetPositionsCount();
    zConfig_.ResetPositionsCount();
}

// Z goes first because the base's Connect sends the update, which has to find all three axes
// renewed. That call is qualified because a plain Connect would come back here without end.
void CSurfaceViewer::ConnectSurface(const Objects::IConstCaptureSurface& surface) {
    zConfig_.SetParamInfo(surface.GetInfo().GetZInfo());
    TGraphViewer::Connect(surface);
}

} // namespace Brisk::DataModel::Controls
