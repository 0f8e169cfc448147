/*
 * Draws the values of an axis as a row or column of texts. One parameter, its text viewer and one
 * text drawer serve for all labels: a new value changes the text, which is then painted with the
 * surface's origin moved to its place. Draw starts at the origin of the steps and walks up and
 * down from there, so the drawer holds the last label afterwards. The curve rulers differ in the
 * axis that they take from their viewer.
 */
#include "gui/graphs/Ruler.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphs/AxisSteps.h"
#include "gui/graphs/GraphPoints.h"

namespace Brisk::DataModel::GUIWidgets {

CGUIRulerGraphics::CGUIRulerGraphics(const Controls::IParamViewerConfig& axis) : axis_(axis) {
    labelDrawer_.SetTransparentBackground(true);
}

void CGUIRulerGraphics::SetTextColor(Graphics::CRGBColor color) {
    if (color == labelDrawer_.GetTextColor()) return;
    labelDrawer_.SetTextColor(color);
    Invalidate();
}

void CGUIRulerGraphics::SetFont(const Graphics::IFont& font) {
    labelDrawer_.SetFont(font);
    Invalidate();
}

void CGUIRulerGraphics::FitHeightToText() {
    labelDrawer_.UpdateAutoSize();
    const int height = labelDrawer_.GetSize().height;
    // A text without height leaves the ruler as high as it was.
    if (height != 0) SetSize({GetSize().width, height});
}

void CGUIRulerGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    surface.SetTransparentTextBackground(true);
    const Core::C2DSize size = GetSize();
    const bool horizontal = orientation_ == Horizontal;
    const int length = horizontal ? size.width : size.height;
    CAxisSteps steps(axis_, size.width, length);
    if (length <= 1 || steps.GetCount() <= 1) return;
    // With a length of 101 and a margin of 5 the span is 90: position 0 lies at pixel 5 and
    // position 1 at pixel 95.
    const double span = length - 1 - 2.0 * margin_;
    CVisiblePixels pixels(surface, length, horizontal);
    // Pixels count from the top but positions from the bottom, so the visible part is turned round
    // before it becomes positions.
    if (!horizontal) pixels = pixels.Reverse(length);
    if (pixels.isPart && span > 0)
        steps.ShowOnly((pixels.first - margin_) / span, (pixels.last - margin_) / span);

    label_.GetInfo().CopyFrom(axis_.GetParamInfo());
    SetLabel(steps.GetOrigin());
    // The value may be the old one while its unit or format is not.
    labelText_.Update();
    // Vertical labels are all centred by the height of the first, so a text of another height does
    // not shift against the rest.
    const int firstHeight = labelDrawer_.GetSize().height;

    const auto drawLabel = [&](double position) {
        const double distance = Round(span * position);
        const int width = labelDrawer_.GetSize().width;
        const auto getCorner = [](double x, double y) {
            return Core::C2DVector(static_cast<int>(LimitPixel(x)), static_cast<int>(LimitPixel(y)));
        };
        const Core::C2DVector corner =
            horizontal ? getCorner(distance + margin_ - (centered_ ? width / 2 : 0), 0)
                       : getCorner(size.width - 1 - width,
                                   size.height - distance - margin_ - (centered_ ? firstHeight / 2 : 0));
        surface.OffsetOrigin(corner);
        labelDrawer_.Draw(surface, nullptr);
        surface.OffsetOrigin(-corner);
    };
    // Labels up to half a step beyond the ends are drawn too, as part of their text may reach into
    // the ruler. With a step of 0.25 they run from -0.125 to 1.125.
    const double halfStep = steps.GetStep() / 2;
    const auto visit = [&](double position) {
        SetLabel(position);
        drawLabel(position);
        return true;
    };
    drawLabel(steps.GetOrigin());
    steps.VisitAbove([&](double position) { return position <= 1 + halfStep && visit(position); });
    steps.VisitBelow([&](double position) { return position >= -halfStep && visit(position); });
}

CGUIXCurveRuler::CGUIXCurveRuler(const Objects::IConstCaptureCurve& curve)
    : TViewerWidget(
          curve, [](auto& viewer) -> auto& { return viewer.GetXAxisConfig(); }) {}

CGUIYCurveRuler::CGUIYCurveRuler(const Objects::IConstCaptureCurve& curve)
    : TViewerWidget(
          curve, [](auto& viewer) -> auto& { return viewer.GetYAxisConfig(); }) {
    GetGraphics().SetOrientation(CGUIRulerGraphics::Vertical);
}

} // namespace Brisk::DataModel::GUIWidgets
