/*
 * Paints the values of a surface as a picture of coloured cells, which is stretched over the
 * drawing. Draw divides both axes into cells, has FillCells evaluate the part of the picture that
 * shows, and scales the result. The bitmap is kept between drawings and never shrinks, so a
 * drawing uses its top left part, as large as the present pixel counts. The orientation decides
 * which surface axis supplies the columns and which the rows.
 */
#include "gui/graphs/SurfaceColorMap.h"

#include "gui/graphics/DrawSurface.h"

#include <vector>

namespace Brisk::DataModel::GUIWidgets {

namespace {

// For each pixel, from the low to the high end of an axis.
std::vector<double> GetValues(const Controls::IParamViewerConfig& axis, const CCellAxis& cells) {
    std::vector<double> values(static_cast<size_t>(cells.pixels));
    // Five cells give a step of 0.25, so cells 0 to 4 stand for the positions 0, 0.25, 0.5, 0.75
    // and 1. A single cell would divide by zero, which Draw rules out beforehand.
    const double step = 1.0 / (cells.cells - 1);
    for (int i = 0; i < cells.pixels; ++i)
        values[static_cast<size_t>(i)] = axis.PositionToValue(cells.GetCell(i) * step);
    return values;
}

struct CPixelRange {
    int begin, end;
};

// Those of a picture that is stretched over a length, where a part of the length is drawn. Systems mix the
// neighbours in.
CPixelRange GetPixelsBelow(int start, int extent, int length, int pixels) {
    // The product is taken in 64 bits, as position times pixels may exceed an int.
    const auto scale = [=](int64_t position) { return static_cast<int>(position * pixels / length); };
    // For 200 pixels over a length of 400, a part from 100 to 150 scales to 50 and 75 and gives
    // the range 49 to 77, its end not included. The extra pixels are the neighbours that scaling
    // may mix in.
    return {std::max(scale(start) - 1, 0), std::min(scale(int64_t{start} + extent) + 2, pixels)};
}

} // namespace

CGUISurfaceColorMapDrawer::CGUISurfaceColorMapDrawer(const Controls::ISurfaceViewer& viewer)
    : CColorMapGraphics(viewer.GetXAxisConfig(), viewer.GetYAxisConfig(), {&viewer.GetUpdateEvent()},
                        {&viewer.GetZoomChangedEvent()}),
      viewer_(viewer) {}

void CGUISurfaceColorMapDrawer::FillCells(const CCellAxis& columns, const CCellAxis& rows,
                                          const Core::C2DRectangle& area) {
    const Core::C2DSize size = bitmap_.GetSize();
    if (size.width < columns.pixels || size.height < rows.pixels)
        ResizeBitmap(bitmap_, {std::max(size.width, columns.pixels), std::max(size.height, rows.pixels)});
    const CColorCells colors = GetColorCells(bitmap_);
    if (!colors) return;

    const bool horizontal = orientation_ == Horizontal;
    const Math::IBinaryFunction& function = viewer_.GetSurface().GetValue();
    const Controls::IParamViewerConfig& zAxis = viewer_.GetZAxisConfig();
    // As the viewer's own GetSurfacePosition, without doing the same for each pixel of a column.
    const std::vector<double> across =
        GetValues(horizontal ? viewer_.GetXAxisConfig() : viewer_.GetYAxisConfig(), columns);
    const std::vector<double> upwards =
        GetValues(horizontal ? viewer_.GetYAxisConfig() : viewer_.GetXAxisConfig(), rows);
    const CPixelRange visible =
        GetPixelsBelow(area.origin.x, area.size.width, GetSize().width, columns.pixels);
    const CPixelRange down = GetPixelsBelow(area.origin.y, area.size.height, GetSize().height, rows.pixels);
    for (int y = down.begin; y < down.end; ++y) {
        // The bitmap runs from the top and the values from the bottom: of 100 rows, y = 0 takes
        // row 99.
        const int row = rows.pixels - 1 - y;
        CColorCells::Pixel* const pixels = colors.GetRow(y);
        // Row + 1 is the line just above in the bitmap. Within the same cell it has the same
        // colours, so they are copied instead of evaluated. The first line has to be computed,
        // since the one above it was not filled in this pass.
        if (y > down.begin && rows.GetCell(row) == rows.GetCell(row + 1)) {
            std::copy(colors.GetRow(y - 1) + visible.begin, colors.GetRow(y - 1) + visible.end,
                      pixels + visible.begin);
            continue;
        }
        const double up = upwards[static_cast<size_t>(row)];
        for (int x = visible.begin; x < visible.end; ++x) {
            const double value = across[static_cast<size_t>(x)];
            // The function takes the surface's X first, whichever way that axis runs on the
            // screen.
            const double z = horizontal ? function.Evaluate(value, up) : function.Evaluate(up, value);
            pixels[x] = GetCellColor(GetGradient(), zAxis.ValueToPosition(z, true));
        }
    }
}

void CGUISurfaceColorMapDrawer::Draw(Graphics::IDrawSurface& surface,
                                     const Graphics::ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawArea(region).Intersection(GetArea());
    if (area.IsEmpty()) return;
    const Core::C2DSize size = GetSize();
    const bool horizontal = orientation_ == Horizontal;
    const auto& [width, height] = size;
    const CCellAxis x(viewer_.GetXAxisConfig(), horizontal ? width : height, GetSampleCount(width));
    const CCellAxis y(viewer_.GetYAxisConfig(), horizontal ? height : width, GetSampleCount(height));
    const CCellAxis& columns = horizontal ? x : y;
    const CCellAxis& rows = horizontal ? y : x;
    if (columns.cells >= 2 && rows.cells >= 2) FillCells(columns, rows, area);
    surface.SaveState();
    // The whole picture is scaled, but FillCells renews little more than what lies under the area.
    // Clipping keeps older pixels of the bitmap off the surface.
    surface.ClipToRect(area);
    surface.DrawBitmapScaled(bitmap_, {0, 0, columns.pixels, rows.pixels}, GetArea());
    surface.RestoreState();
}

} // namespace Brisk::DataModel::GUIWidgets
