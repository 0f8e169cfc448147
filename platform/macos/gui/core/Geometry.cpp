/*
 * Converts points, rectangles and sizes between the framework's rows, counted from the top, and
 * the system's, counted from the bottom. A space is reduced to one height, which is negative when
 * nothing has to be turned. Pixels are turned row by row, the mouse by edges.
 */
#include "platform/macos/gui/core/Geometry.h"

#include <algorithm>
#include <cmath>

namespace Brisk::GUI::Private {

CSpace CSpace::Of(id view) {
    // The height is copied, so a space must be made anew once the view has changed its size.
    return CSpace(!view || Send<bool>(view, "isFlipped") ? -1 : Send<NSRect>(view, "frame").height);
}

CSpace CSpace::OfScreen() {
    const id screens = SendClass("NSScreen", "screens");
    return CSpace(Send<long>(screens, "count")
                      ? Send<NSRect>(Send<id>(screens, "objectAtIndex:", 0), "frame").height
                      : 0);
}

// The lowest row is row 0, and the other way round.
double CSpace::Flip(double y) const { return height_ < 0 ? y : std::trunc(std::max(height_ - 1, 0.0) - y); }

// With a height of 100, row 10 goes to 89, and row 89 comes back as 10.
NSPoint CSpace::ToNative(Core::C2DPoint point) const { return {static_cast<double>(point.x), Flip(point.y)}; }

Core::C2DPoint CSpace::FromNative(NSPoint point) const {
    return {static_cast<int32_t>(point.x), static_cast<int32_t>(Flip(point.y))};
}

// With a height of 100, 10 goes to 90 here and not to 89 as a row does.
NSPoint CSpace::ToMouse(Core::C2DPoint point) const {
    return {static_cast<double>(point.x), height_ < 0 ? point.y : height_ - point.y};
}

Core::C2DPoint CSpace::FromMouse(NSPoint point) const {
    // Rounds down, so that a point just outside stays outside: -0.5 gives -1, where a cast alone
    // would give 0.
    return {static_cast<int32_t>(std::floor(point.x)),
            static_cast<int32_t>(std::floor(height_ < 0 ? point.y : height_ - point.y))};
}

// The origin of a rectangle of the system is its lowest row.
NSRect CSpace::ToNative(const Core::C2DRectangle& rectangle) const {
    const auto width = static_cast<double>(rectangle.size.width);
    const auto height = static_cast<double>(rectangle.size.height);
    const NSPoint origin = ToNative(rectangle.origin);
    // In a space of height 100, a rectangle at row 10 with height 20 has its top row at 89 and its
    // origin at 89 - 19 = 70. FromNative adds the 19 again.
    return {origin.x, origin.y - (height_ < 0 ? 0 : std::max(height - 1, 0.0)), width, height};
}

Core::C2DRectangle CSpace::FromNative(const NSRect& rectangle) const {
    const double top = rectangle.y + (height_ < 0 ? 0 : std::max(rectangle.height - 1, 0.0));
    return {FromNative(NSPoint{rectangle.x, top}), RoundSize(rectangle)};
}

Core::C2DSize RoundSize(const NSRect& rectangle) {
    return {static_cast<int32_t>(rectangle.width + 0.5), static_cast<int32_t>(rectangle.height + 0.5)};
}

} // namespace Brisk::GUI::Private
