#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/PixelFormat.h"

namespace Brisk::Graphics {

template <class Format>
class TDIBPixelAccess : public virtual IRGBPixelAccess {
public:
    explicit TDIBPixelAccess(const TPixels<Format>& pixels) : pixels_(pixels) {}

    CRGBColor GetPixel(Core::C2DPoint p) const override { return Format::ToColor(pixels_.At(p.x, p.y)); }
    void SetPixel(Core::C2DPoint p, CRGBColor color) override {
        pixels_.At(p.x, p.y) = Format::FromColor(color);
    }

private:
    TPixels<Format> pixels_;
};

} // namespace Brisk::Graphics
