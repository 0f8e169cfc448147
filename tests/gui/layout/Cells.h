#pragma once

#include "gui/layout/GroupLayoutCell.h"
#include "tests/gui/Geometry.h"

namespace Brisk::Layout {

// A cell without children that knows where it was put, in the coordinates of the layout.
class CBox : public CGroupLayoutCell {
public:
    explicit CBox(Core::C2DSize size) : CGroupLayoutCell(size, 0, 0, 0, ELayoutType::Vertical) {
        SetAutoSize(false);
    }

    Core::C2DRectangle GetPlace() const { return {layoutPosition_, GetSize()}; }
};

} // namespace Brisk::Layout
