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

// No screen shows more of them side by side, and a parameter may have as many positions as there are integers.
inline int LimitCellCount(int count) { return std::clamp(count, 0, 4096); }

// The positions of an axis, or as many cells as there are for an axis without.
inline int GetCellCount(const Controls::IParamViewerConfig& axis, int continuousCount) {
    const double positions = axis.GetVisiblePositionsCount();
    return LimitCellCount(positions == -1 ? continuousCount : Round(positions));
}

} // namespace Brisk::DataModel::GUIWidgets
