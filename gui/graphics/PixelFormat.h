#pragma once

#include "gui/graphics/RGBColor.h"

#include <cstddef>
#include <cstdint>

// How pixels lie in a bitmap's memory. Every format offers the same: what a pixel is, both ways between it
// and a colour, and the blending of a colour into it with a coverage from 0 to 255.
namespace Brisk::Graphics {

// Rows start at multiples of four bytes, on every system and in every format.
constexpr int64_t GetRowBytes(int64_t width, int bitsPerPixel) {
    return (width * bitsPerPixel + 31) / 32 * 4;
}

// Of all rows. 0 for a size that is empty, and for one of 2 GB or more, which only a damaged file asks for.
constexpr int64_t GetPixelBytes(int64_t width, int64_t height, int bitsPerPixel) {
    if (width <= 0 || height <= 0) return 0;
    const int64_t rowBytes = GetRowBytes(width, bitsPerPixel);
    return rowBytes > INT32_MAX / height ? 0 : rowBytes * height;
}

// The share of the way from one channel value to another; rounds down, also on the way to darker values.
constexpr int BlendChannel(int from, int to, int coverage) { return from + (coverage * (to - from) >> 8); }

constexpr uint8_t GetGreyLevel(CRGBColor color) {
    return static_cast<uint8_t>((color.red + 2 * color.green + color.blue) >> 2);
}

struct CDIB8MonoIterator {
    static constexpr int BitsPerPixel = 8;
    using Pixel = uint8_t;

    static constexpr Pixel FromColor(CRGBColor color) { return GetGreyLevel(color); }
    static constexpr CRGBColor ToColor(Pixel p) { return {p, p, p}; }
    static constexpr Pixel Blend(Pixel from, Pixel to, int coverage) {
        return static_cast<Pixel>(BlendChannel(from, to, coverage));
    }
};

// Five bits a channel, the highest bit unused.
struct CDIB16BGRIterator {
    static constexpr int BitsPerPixel = 16;
    using Pixel = uint16_t;

    static constexpr Pixel FromColor(CRGBColor c) { return Pack(c.red >> 3, c.green >> 3, c.blue >> 3); }
    static constexpr CRGBColor ToColor(Pixel p) {
        return CRGBColor(static_cast<uint8_t>(GetChannel(p, 10) << 3),
                         static_cast<uint8_t>(GetChannel(p, 5) << 3),
                         static_cast<uint8_t>(GetChannel(p, 0) << 3));
    }
    static constexpr Pixel Blend(Pixel from, Pixel to, int coverage) {
        const auto blend = [=](int shift) {
            return BlendChannel(GetChannel(from, shift), GetChannel(to, shift), coverage);
        };
        return Pack(blend(10), blend(5), blend(0));
    }

private:
    static constexpr int GetChannel(Pixel p, int shift) { return p >> shift & 31; }
    static constexpr Pixel Pack(int red, int green, int blue) {
        return static_cast<Pixel>(red << 10 | green << 5 | blue);
    }
};

struct CDIB24BGRIterator {
    static constexpr int BitsPerPixel = 24;
    struct Pixel {
        uint8_t blue, green, red;
    };

    static constexpr Pixel FromColor(CRGBColor c) { return {c.blue, c.green, c.red}; }
    static constexpr CRGBColor ToColor(Pixel p) { return {p.red, p.green, p.blue}; }
    static constexpr Pixel Blend(Pixel from, Pixel to, int coverage) {
        return {static_cast<uint8_t>(BlendChannel(from.blue, to.blue, coverage)),
                static_cast<uint8_t>(BlendChannel(from.green, to.green, coverage)),
                static_cast<uint8_t>(BlendChannel(from.red, to.red, coverage))};
    }
};

// Alpha in the highest byte, then red, green and blue, which are multiplied by it.
struct CDIB32BGRIterator {
    static constexpr int BitsPerPixel = 32;
    using Pixel = uint32_t;

    static constexpr Pixel FromColor(CRGBColor c) { return Pack(255, c.red, c.green, c.blue); }
    static constexpr CRGBColor ToColor(Pixel p) {
        return CRGBColor(static_cast<uint8_t>(p >> 16), static_cast<uint8_t>(p >> 8),
                         static_cast<uint8_t>(p));
    }
    // The colour blended in is opaque.
    static constexpr Pixel Blend(Pixel from, Pixel to, int coverage) {
        const auto blend = [=](int shift) {
            return BlendChannel(from >> shift & 255, to >> shift & 255, coverage);
        };
        const int alpha = coverage + ((255 - coverage) * static_cast<int>(from >> 24) >> 8);
        return Pack(alpha, blend(16), blend(8), blend(0));
    }

    static constexpr Pixel Pack(int alpha, int red, int green, int blue) {
        return static_cast<Pixel>(alpha) << 24 | static_cast<Pixel>(red << 16 | green << 8 | blue);
    }
};

// Calls the function with the format of that many bits per pixel; false when there is none.
template <class Function>
bool WithPixelFormat(int bitsPerPixel, Function function) {
    switch (bitsPerPixel) {
    case 8:
        function(CDIB8MonoIterator());
        return true;
    case 16:
        function(CDIB16BGRIterator());
        return true;
    case 24:
        function(CDIB24BGRIterator());
        return true;
    case 32:
        function(CDIB32BGRIterator());
        return true;
    default:
        return false;
    }
}

// The pixels of a bitmap, which somebody else keeps alive. Positions are not checked.
template <class Format>
class TPixels {
public:
    using Pixel = typename Format::Pixel;

    TPixels() = default;
    TPixels(void* bits, int width, int height)
        : bits_(static_cast<std::byte*>(bits)),
          rowBytes_(static_cast<ptrdiff_t>(GetRowBytes(width, Format::BitsPerPixel))),
          width_(width),
          height_(height) {}

    explicit operator bool() const { return bits_ != nullptr; }
    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    Pixel* GetRow(int y) const { return reinterpret_cast<Pixel*>(bits_ + y * rowBytes_); }
    Pixel& At(int x, int y) const { return GetRow(y)[x]; }

private:
    std::byte* bits_ = nullptr;
    ptrdiff_t rowBytes_ = 0;
    int width_ = 0;
    int height_ = 0;
};

} // namespace Brisk::Graphics
