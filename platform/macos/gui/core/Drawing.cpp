#include "platform/macos/gui/core/Drawing.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/PixelFormat.h"
#include "gui/graphics/Region.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Geometry.h"

#include <vector>

namespace Brisk::GUI::Private {
namespace {

std::vector<Core::C2DRectangle> GetRectanglesToDraw(id view, const NSRect& rectangle) {
    const CSpace space = CSpace::Of(view);
    const Core::C2DRectangle all({}, RoundSize(Send<NSRect>(view, "bounds")));
    const NSRect* rectangles = nullptr;
    long count = 0;
    Send(view, "getRectsBeingDrawn:count:", &rectangles, &count);
    if (count == 0) {
        rectangles = &rectangle;
        count = 1;
    }
    std::vector<Core::C2DRectangle> result;
    for (long i = 0; i < count; ++i) {
        const Core::C2DRectangle part = space.FromNative(rectangles[i]).Intersection(all);
        if (!part.IsEmpty()) result.push_back(part);
    }
    return result;
}

// The bitmap shows the view from `origin` on.
void CopyToView(id view, Graphics::CDIBBitmap& bitmap, Core::C2DPoint origin,
                const Core::C2DRectangle& part) {
    const Graphics::TPixels<Graphics::CDIB32BGRIterator> pixels(bitmap.GetBits(), bitmap.GetSize().width,
                                                                bitmap.GetSize().height);
    const int width = part.size.width;
    const int height = part.size.height;
    const CRetained image =
        Make("NSBitmapImageRep",
             "initWithBitmapDataPlanes:pixelsWide:pixelsHigh:bitsPerSample:samplesPerPixel:hasAlpha:isPlanar:"
             "colorSpaceName:bytesPerRow:bitsPerPixel:",
             static_cast<unsigned char**>(nullptr), width, height, 8, 4, true, false,
             GetSystemText("NSDeviceRGBColorSpace"), width * 4, 32);
    auto* target = Send<unsigned char*>(image.Get(), "bitmapData");
    if (!target) return;
    for (int y = 0; y < height; ++y) {
        const uint32_t* const row = &pixels.At(part.origin.x - origin.x, part.origin.y - origin.y + y);
        for (int x = 0; x < width; ++x)
            for (const int shift : {16, 8, 0, 24})
                *target++ = static_cast<unsigned char>(row[x] >> shift);
    }
    constexpr int sourceOver = 2;
    const NSRect whole = {0, 0, static_cast<double>(width), static_cast<double>(height)};
    Send<bool>(image.Get(), "drawInRect:fromRect:operation:fraction:respectFlipped:hints:",
               CSpace::Of(view).ToNative(part), whole, sourceOver, 1.0, true, nullptr);
}

} // namespace

void DrawOnView(id view, Graphics::I2DGraphics& graphics, const NSRect& rectangle, bool isTransparent,
                std::unique_ptr<Graphics::CDIBBitmap>* buffer) {
    const std::vector<Core::C2DRectangle> parts = GetRectanglesToDraw(view, rectangle);
    if (parts.empty()) return;
    Graphics::CSimple2DRegion region(parts.front());
    for (const Core::C2DRectangle& part : parts)
        region.UnionRectangle(part);

    std::unique_ptr<Graphics::CDIBBitmap> temporary;
    const Core::C2DRectangle area =
        buffer ? Core::C2DRectangle({}, RoundSize(Send<NSRect>(view, "bounds"))) : region.GetBounds();
    std::unique_ptr<Graphics::CDIBBitmap>& bitmap = buffer ? *buffer : temporary;
    if (!bitmap || bitmap->GetSize() != area.size)
        bitmap = std::make_unique<Graphics::CDIBBitmap>(area.size, 32);
    else if (isTransparent)
        bitmap->Clear();
    const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap->CreateDrawSurface());
    if (!surface) return;
    surface->OffsetOrigin({-area.origin.x, -area.origin.y});
    graphics.Draw(*surface, &region);
    for (const Core::C2DRectangle& part : parts)
        CopyToView(view, *bitmap, area.origin, part);
}

} // namespace Brisk::GUI::Private
