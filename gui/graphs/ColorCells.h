#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/HSVGradient.h"
#include "gui/graphics/PixelFormat.h"
#include "gui/widgets/ParamGesture.h"

#include <algorithm>

// Pictures with one pixel for each value, which are then stretched over a drawing.
namespace Brisk::DataModel::GUIWidgets {

using CColorCells = Graphics::TPixels<Graphics::CDIB32BGRIterator>;

// Without pixels when there was no memory for them.
inline CColorCells GetColorCells(Graphics::CDIBBitmap& bitmap) {
    const Core::C2DSize size = bitmap.GetSize();
    return {bitmap.GetBits(), size.width, size.height};
}

inline CColorCells::Pixel GetCellColor(const Graphics::CHSVGradient& gradient, double position) {
    Graphics::CRGBColor color;
    gradient.GetColor(color, position);
    return Graphics::CDIB32BGRIterator::FromColor(color);
}

// No screen shows more of them side by side, nor on so many pixels, and a parameter may have as many
// positions as there are integers.
inline int LimitCellCount(int count, int pixels) {
    return std::clamp(count, 0, 4 * std::clamp(pixels, 64, 1024));
}

// An axis cut into cells of equal size, and the pixels of the picture along it. Systems scale pictures
// smoothly; discrete positions must have sharp edges and get all the pixels that they cover.
struct CCellAxis {
    CCellAxis() = default;
    // An axis without positions has `continuousCount` cells.
    CCellAxis(const Controls::IParamViewerConfig& axis, int length, int continuousCount) {
        const double positions = axis.GetVisiblePositionsCount();
        cells = LimitCellCount(positions == -1 ? continuousCount : Round(positions), length);
        pixels = positions == -1 ? cells : std::max(cells, LimitCellCount(length, length));
    }

    int GetCell(int pixel) const { return pixel * cells / pixels; }

    int cells = 0;
    int pixels = 0;
};

} // namespace Brisk::DataModel::GUIWidgets
