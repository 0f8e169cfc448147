#pragma once

#include <cstdint>

namespace Brisk::Graphics {

// A colour without alpha. Where a drawing can be translucent, its opacity is a value of its own.
struct CRGBColor {
    constexpr CRGBColor() = default;
    constexpr CRGBColor(uint8_t r, uint8_t g, uint8_t b) : red(r), green(g), blue(b) {}

    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
};

constexpr bool operator==(CRGBColor a, CRGBColor b) {
    return a.red == b.red && a.green == b.green && a.blue == b.blue;
}
constexpr bool operator!=(CRGBColor a, CRGBColor b) { return !(a == b); }

} // namespace Brisk::Graphics
