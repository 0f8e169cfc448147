#pragma once

#include "core/Align.h"

#include <cstdint>

namespace Brisk::Graphics {

// How a text lies in its rectangle.
struct CTextFormat {
    static constexpr uint8_t SingleLine = 1;
    // Breaks lines between words where they would leave the rectangle. Means nothing on a single line.
    static constexpr uint8_t WordBreak = 2;

    uint8_t flags = SingleLine;
    // Several lines always start at the top.
    Core::Align::EVAlign vAlign = Core::Align::EVAlign::Center;
    Core::Align::EHAlign hAlign = Core::Align::EHAlign::Center;
};

} // namespace Brisk::Graphics
