#pragma once

#include <cstdint>

// Pixels: x grows to the right, y downwards.
namespace Brisk::Core {

struct C2DPoint {
    int32_t x = 0;
    int32_t y = 0;
};

struct C2DSize {
    int32_t width = 0;
    int32_t height = 0;
};

// The far edges lie outside.
struct C2DRectangle {
    C2DPoint origin;
    C2DSize size;
};

inline bool operator==(C2DSize a, C2DSize b) { return a.width == b.width && a.height == b.height; }
inline bool operator!=(C2DSize a, C2DSize b) { return !(a == b); }

} // namespace Brisk::Core
