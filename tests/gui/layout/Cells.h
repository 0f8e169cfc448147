#pragma once

#include "gui/layout/GroupLayoutCell.h"

#include <ostream>
#include <vector>

namespace Brisk::Core {

inline void PrintTo(const C2DSize& size, std::ostream* stream) {
    *stream << size.width << "x" << size.height;
}
inline void PrintTo(const C2DPoint& point, std::ostream* stream) {
    *stream << "(" << point.x << ", " << point.y << ")";
}
inline void PrintTo(const C2DRectangle& r, std::ostream* stream) {
    *stream << "(" << r.origin.x << ", " << r.origin.y << ", " << r.size.width << ", " << r.size.height
            << ")";
}

} // namespace Brisk::Core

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
