/*
 * Paints a colour scale along an axis, horizontally or vertically. The setters only change the
 * gradient and invalidate; the colours are worked out anew in each Draw. That fills a strip one
 * pixel thick, with one cell for each visible position or, on a continuous axis, for each pixel of
 * length, and stretches the used part over the area.
 */
#include "gui/widgets/ColorScale.h"

#include "gui/graphics/DrawSurface.h"
#include "math/ScalarFunctions.h"

namespace Brisk::DataModel::GUIWidgets {

CColorScaleGraphics::CColorScaleGraphics(const Controls::IParamViewerConfig& axis) : axis_(axis) {
    axis_.GetConfigChangedEvent().Connect(configCommand_);
}

CColorScaleGraphics::~CColorScaleGraphics() {
    axis_.GetConfigChangedEvent().DisconnectAll(&configCommand_);
}

void CColorScaleGraphics::SetLowColor(Graphics::CRGBColor color) {
    gradient_.SetStartColor(color);
    Invalidate();
}

void CColorScaleGraphics::SetHighColor(Graphics::CRGBColor color) {
    gradient_.SetEndColor(color);
    Invalidate();
}

void CColorScaleGraphics::FillStrip(int count) {
    const bool horizontal = orientation_ == Horizontal;
    const Core::C2DSize size = strip_.GetSize();
    // The strip only grows; a smaller count uses its beginning. After a change of orientation the
    // side tested here is 1, so the strip is made anew.
    if ((horizontal ? size.width : size.height) < count)
        ResizeBitmap(strip_, horizontal ? Core::C2DSize(count, 1) : Core::C2DSize(1, count));
    const CColorCells cells = GetColorCells(strip_);
    if (!cells) return;
    const Objects::IConstParamInfo& info = axis_.GetParamInfo();
    // The first and last cells stand for the two ends, so count must be at least 2, which Draw
    // checks. With 5 cells the step is 0.25.
    const double step = 1.0 / (count - 1);
    for (int i = 0; i < count; ++i) {
        // Rows count downwards, so a vertical scale starts at position 1 on top.
        const double value = axis_.PositionToValue(horizontal ? i * step : 1 - i * step);
        // The colour depends on where the value lies in the whole range of the parameter, not on
        // its position along the axis.
        const double part = Math::FunctionsLibrary::Normalize(value, info.GetMin(), info.GetMax());
        cells.At(horizontal ? i : 0, horizontal ? 0 : i) = GetCellColor(gradient_, part);
    }
}

void CColorScaleGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const bool horizontal = orientation_ == Horizontal;
    surface.ClipToRect(GetArea());
    const int count = GetCellCount(axis_, horizontal ? GetSize().width : GetSize().height);
    if (count >= 2) FillStrip(count);
    surface.DrawBitmapScaled(strip_, {0, 0, horizontal ? count : 1, horizontal ? 1 : count}, GetArea());
}

} // namespace Brisk::DataModel::GUIWidgets
