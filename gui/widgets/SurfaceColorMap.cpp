/*
 * Draws a surface as a grid of coloured cells. Draw chooses the number of cells for each axis,
 * FillCells evaluates the surface once per cell and writes one pixel for each, and the bitmap is
 * then scaled up or down to the widget's area.
 */
#include "gui/widgets/SurfaceColorMap.h"

#include "gui/graphics/DrawSurface.h"

#include <vector>

namespace Brisk::DataModel::GUIWidgets {

namespace {

// Of cells from the low to the high end of an axis.
std::vector<double> GetValues(const Controls::IParamViewerConfig& axis, int count) {
    // Needs a count of at least 2, because the step divides by count - 1. A count of 5 gives the
    // positions 0, 0.25, 0.5, 0.75 and 1.
    std::vector<double> values(static_cast<size_t>(count));
    const double step = 1.0 / (count - 1);
    double position = 0;
    for (double& value : values) {
        value = axis.PositionToValue(position);
        position += step;
    }
    return values;
}

} // namespace

CGUISurfaceColorMapDrawer::CGUISurfaceColorMapDrawer(const Controls::ISurfaceViewer& viewer)
    : CColorMapGraphics(viewer.GetXAxisConfig(), viewer.GetYAxisConfig(), {&viewer.GetUpdateEvent()},
                        {&viewer.GetZoomChangedEvent()}),
      viewer_(viewer) {}

void CGUISurfaceColorMapDrawer::FillCells(int columns, int rows) {
    const Core::C2DSize size = bitmap_.GetSize();
    // The bitmap only grows here, so it may be larger than the grid; the cells then fill just its
    // first columns and rows.
    if (size.width < columns || size.height < rows)
        ResizeBitmap(bitmap_, {std::max(size.width, columns), std::max(size.height, rows)});
    const CColorCells cells = GetColorCells(bitmap_);
    if (!cells) return;

    const bool horizontal = orientation_ == Horizontal;
    const Math::IBinaryFunction& function = viewer_.GetSurface().GetValue();
    const Controls::IParamViewerConfig& zAxis = viewer_.GetZAxisConfig();
    // As the viewer's own GetSurfacePosition, without doing the same for each cell of a column.
    const std::vector<double> xs = GetValues(viewer_.GetXAxisConfig(), horizontal ? columns : rows);
    const std::vector<double> ys = GetValues(viewer_.GetYAxisConfig(), horizontal ? rows : columns);
    for (int row = 0; row < rows; ++row) {
        CColorCells::Pixel* const pixels = cells.GetRow(rows - 1 - row);
        for (int column = 0; column < columns; ++column) {
            const double x = xs[static_cast<size_t>(horizontal ? column : row)];
            const double y = ys[static_cast<size_t>(horizontal ? row : column)];
            pixels[column] =
                GetCellColor(GetGradient(), zAxis.ValueToPosition(function.Evaluate(x, y), true));
        }
    }
}

void CGUISurfaceColorMapDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    int columns = GetCellCount(viewer_.GetXAxisConfig(), GetSampleCount(size.width));
    int rows = GetCellCount(viewer_.GetYAxisConfig(), GetSampleCount(size.height));
    // From here on columns counts the cells of the y axis and rows those of the x axis, as
    // FillCells expects when the orientation is not horizontal.
    if (orientation_ != Horizontal) std::swap(columns, rows);
    if (columns >= 2 && rows >= 2) FillCells(columns, rows);
    surface.DrawBitmapScaled(bitmap_, {0, 0, columns, rows}, GetArea());
}

} // namespace Brisk::DataModel::GUIWidgets
