/*
 * Places and draws a thumb for two parameters and keeps the input controls in step with it. A
 * change of position, size or margins invalidates the old and new places of the thumb, and Draw
 * computes the place afresh. The widget listens to the size and margin events of its graphics and
 * passes the length of the thumb's course to the mouse and keyboard controls.
 */
#include "gui/widgets/ImageParamJoystick.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Region.h"
#include "gui/widgets/ParamGesture.h"

#include <algorithm>

namespace Brisk::DataModel::GUIWidgets {

void CImageJoystickGraphics::SetMargin(int& margin, int value) {
    // A skin may ask for any; the thumb stays where one can calculate with its place.
    constexpr int farthest = 1 << 24;
    value = std::clamp(value, -farthest, farthest);
    if (margin == value) return;
    margin = value;
    // Listeners hear of the margins first and can read the new value already. An unchanged value
    // notifies nobody.
    marginsChangedEvent_.Notify();
    OnPositionChanged();
    Invalidate();
}

Core::C2DSize CImageJoystickGraphics::GetThumbSize() const {
    return images_.GetImageSize(static_cast<int>(PushableWidget::EStateValue::Normal));
}

Core::C2DPoint CImageJoystickGraphics::ComputeThumbPosition() const {
    const Core::C2DSize size = GetSize();
    const Core::C2DSize thumb = GetThumbSize();
    // The centre runs over the length without both margins. With length 100, margin 10, position
    // 0.25 and a thumb of 20, it lies 20 into the course, at pixel 30, and the corner at 20.
    const auto place = [](int length, int margin, double position, int thumbLength) {
        const double center = Round((length - 2.0 * margin) * position);
        return Truncate(center - thumbLength / 2 + margin);
    };
    return {place(size.width, hMargin_, x_.GetPosition(), thumb.width),
            place(size.height, vMargin_, 1 - y_.GetPosition(), thumb.height)};
}

// The parameters have already changed here, so the old place is known only from the stored
// position. Without its invalidation the thumb would leave a trace.
void CImageJoystickGraphics::OnPositionChanged() {
    const Core::C2DPoint position = ComputeThumbPosition();
    invalidateEvent_.Notify({thumbPosition_, GetThumbSize()});
    invalidateEvent_.Notify({position, GetThumbSize()});
    thumbPosition_ = position;
}

void CImageJoystickGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) {
    const Core::C2DPoint position = ComputeThumbPosition();
    const Core::C2DRectangle thumb(position, GetThumbSize());
    const Core::C2DRectangle drawn = region ? region->GetIntersectionBounds(thumb) : thumb;
    if (drawn.IsEmpty()) return;
    // The part of the image to copy, counted from the thumb's corner: for a thumb at x 30 and an
    // area from x 35 it starts at 5.
    const Core::C2DPoint source = drawn.origin + (Core::C2DPoint() - position);
    images_.DrawImage(GetImageIndex(), surface, {source, drawn.size}, drawn.origin);
}

bool CImageJoystickGraphics::HitTest(Core::C2DPoint point) const {
    return images_.HitTest(GetImageIndex(), point, ComputeThumbPosition(), Graphics::MouseMaskThreshold);
}

CGUIImageParamJoystick::CGUIImageParamJoystick(Objects::ICaptureParam& x, Objects::ICaptureParam& y,
                                               Objects::ICaptureParam& z)
    : x_(x), y_(y), z_(z) {
    ConnectGraphics();
    sizeListener_.Follow(graphics_.GetSizeChangedEvent());
    marginsListener_.Follow(graphics_.GetMarginsChangedEvent());
    // Lets the keys work as soon as the mouse is over the joystick, without a click.
    SetFocusOnMouseOver(true);
}

void CGUIImageParamJoystick::SetZEnabled(bool enabled) {
    mouseControl_.SetZEnabled(enabled);
    keyboardControl_.SetZEnabled(enabled);
}

// The ranges are the same course that ComputeThumbPosition multiplies by the position, so both
// must change together. A width of 100 with margins of 10 gives 80.
void CGUIImageParamJoystick::OnGraphicsChanged() {
    const Core::C2DSize size = graphics_.GetSize();
    const int width = Truncate(size.width - 2.0 * graphics_.GetHMargin());
    const int height = Truncate(size.height - 2.0 * graphics_.GetVMargin());
    mouseControl_.SetXPixelRange(width);
    mouseControl_.SetYPixelRange(height);
    keyboardControl_.SetXPixelRange(width);
    keyboardControl_.SetYPixelRange(height);
}

} // namespace Brisk::DataModel::GUIWidgets
