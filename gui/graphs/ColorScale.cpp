/*
 * Draws a colour bar by filling a bitmap one pixel thick and stretching it over the whole area.
 * Draw cuts the axis into cells for the current size and FillStrip gives each pixel the colour of
 * its cell. The strip is resized only when it is too short, so Draw stretches just the part in
 * use.
 */
#include "gui/graphs/ColorScale.h"

#include "gui/graphics/DrawSurface.h"
#include "math/ScalarFunctions.h"

namespace Brisk::DataModel::GUIWidgets {

void CColorScaleGraphics::SetLowColor(Graphics::CRGBColor color) {
    gradient_.SetStartColor(color);
    Invalidate();
}

void CColorScaleGraphics::SetHighColor(Graphics::CRGBColor color) {
    gradient_.SetEndColor(color);
    Invalidate();
}

void CColorScaleGraphics::FillStrip(const CCellAxis& cells) {
    const bool horizontal = orientation_ == Horizontal;
    const Core::C2DSize size = strip_.GetSize();
    if ((horizontal ? size.width : size.height) < cells.pixels)
        ResizeBitmap(strip_, horizontal ? Core::C2DSize(cells.pixels, 1) : Core::C2DSize(1, cells.pixels));
    const CColorCells colors = GetColorCells(strip_);
    if (!colors) return;
    const Objects::IConstParamInfo& info = axis_.GetParamInfo();
    // The first cell is at position 0 and the last at 1, so five cells are 0.25 apart. Draw makes
    // sure that there are at least two.
    const double step = 1.0 / (cells.cells - 1);
    for (int i = 0; i < cells.pixels; ++i) {
        const double position = cells.GetCell(i) * step;
        // Row 0 is the top, while the low end belongs at the bottom.
        const double value = axis_.PositionToValue(horizontal ? position : 1 - position);
        const double part = Math::FunctionsLibrary::Normalize(value, info.GetMin(), info.GetMax());
        colors.At(horizontal ? i : 0, horizontal ? 0 : i) = GetCellColor(gradient_, part);
    }
}

void CColorScaleGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const bool horizontal = orientation_ == Horizontal;
    surface.ClipToRect(GetArea());
    const int length = horizontal ? GetSize().width : GetSize().height;
    const CCellAxis cells(axis_, length, length);
    if (cells.cells >= 2) FillStrip(cells);
    const Core::C2DSize used = horizontal ? Core::C2DSize(cells.pixels, 1) : Core::C2DSize(1, cells.pixels);
    surface.DrawBitmapScaled(strip_, {{0, 0}, used}, GetArea());
}

} // namespace Brisk::DataModel::GUIWidgets
