/*
 * Lets a press beside the thumb jump there and go on as a knob's drag. The bar sets the scale:
 * when its size changes, UpdatePixelRange makes its course the new range for mouse and keys.
 */
#include "gui/widgets/LinearSlider.h"

namespace Brisk::DataModel::GUIWidgets {

void CParamSliderMouseTarget::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    const Core::C2DPoint point = event.GetPosition();
    const bool jump = !graphics_.IsThumbAt(point) && !IsResetClick(event);
    RunSteps(
        lifetime_,
        [&] {
            if (jump) GetControl().BeginCapture();
        },
        [&] {
            // Comes before the base handler, whose BeginDrag takes the new position as the start
            // of the drag.
            if (jump) GetControl().SetPosition(GetPosition(point));
        },
        [&] { CParamKnobMouseControl::OnLeftButtonDown(event); });
}

double CParamSliderMouseTarget::GetPosition(Core::C2DPoint point) {
    const CMultiBitmapLinearDrawer& bar = graphics_.GetBar();
    const auto course = static_cast<double>(bar.GetCourse());
    if (course <= 0) return 0;
    // A horizontal bar at x 5 with a margin of 10 and a course of 80, pressed at x 55, gives (50 -
    // 10) / 80 = 0.5.
    const Core::C2DVector onBar = point - graphics_.GetBarOrigin();
    return bar.IsHorizontal() ? (static_cast<double>(onBar.dx) - bar.GetMarginBefore()) / course
                              : 1 - (static_cast<double>(onBar.dy) - bar.GetMarginAfter()) / course;
}

CSkinLinearParamSlider::CSkinLinearParamSlider(Objects::ICaptureParam& param) : control_(param) {
    SetFocusOnMouseOver(true);
    ConnectGraphics();
    barSizeListener_.Follow(graphics_.GetBar().GetSizeChangedEvent());
}

void CSkinLinearParamSlider::SetHorizontal(bool horizontal) {
    graphics_.GetBar().SetHorizontal(horizontal);
    mouseControl_.SetHorizontalDrag(horizontal);
}

void CSkinLinearParamSlider::SetPixelRange(int pixels) {
    mouseControl_.SetPixelRange(pixels);
    keyboardControl_.SetPixelRange(pixels);
}

void CSkinLinearParamSlider::UpdatePixelRange() {
    SetPixelRange(static_cast<int>(graphics_.GetBar().GetCourse()));
}

} // namespace Brisk::DataModel::GUIWidgets
