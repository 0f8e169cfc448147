#pragma once

#include "core/Geometry.h"
#include "platform/win32/WindowsApi.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// Between the rectangles of the framework and those of Windows.
namespace Brisk::Graphics {

inline RECT ToRect(const Core::C2DRectangle& r) {
    const auto limit = [](int64_t edge) { return static_cast<LONG>(std::min<int64_t>(edge, INT32_MAX)); };
    return {r.origin.x, r.origin.y, limit(r.GetRight()), limit(r.GetBottom())};
}

inline Core::C2DRectangle ToRectangle(const RECT& r) {
    return {static_cast<int32_t>(r.left), static_cast<int32_t>(r.top), static_cast<int32_t>(r.right - r.left),
            static_cast<int32_t>(r.bottom - r.top)};
}

// What a region is made of.
std::vector<Core::C2DRectangle> GetRectangles(HRGN region);

} // namespace Brisk::Graphics
