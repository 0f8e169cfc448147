/*
 * Gives alpha to what GDI draws on a 32-bit bitmap by writing to the bitmap's memory beside the
 * GDI calls. Fills, and copies from sources without alpha, go to the base class first and are then
 * made opaque. Work that comes through DrawInColor is drawn white on a black scratch bitmap, whose
 * levels then blend the colour in. Both ways go through GetVisibleParts, because direct writes
 * bypass the clip of the context. At other depths the base class works alone.
 */
#include "platform/win32/gui/graphics/BitmapSurface.h"

#include "gui/graphics/DIBSurface.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/gui/graphics/Bitmaps.h"
#include "platform/win32/gui/graphics/Geometry.h"

#include <algorithm>

namespace Brisk::Graphics {

namespace {

using CAlphaFormat = CDIB32BGRIterator;

TPixels<CAlphaFormat> GetAlphaPixels(NativeHandle bitmap) {
    const Core::C2DSize size = SystemBitmap::GetSize(bitmap);
    return {SystemBitmap::GetPixels(bitmap), size.width, size.height};
}

// Smooth letters on a flat screen have a level of their own for each channel.
uint32_t BlendLevels(uint32_t pixel, CRGBColor color, uint32_t levels) {
    // Each channel moves by its own level: from 100 to 200 at level 128 gives 100 + 100 * 128 /
    // 255 = 150.
    const CRGBColor level = CAlphaFormat::ToColor(levels);
    const CRGBColor old = CAlphaFormat::ToColor(pixel);
    const auto blend = [](int from, int to, int level) { return from + (to - from) * level / 255; };
    const int red = blend(old.red, color.red, level.red);
    const int green = blend(old.green, color.green, level.green);
    const int blue = blend(old.blue, color.blue, level.blue);
    const int alpha = blend(static_cast<int>(pixel >> 24), 255, GetGreyLevel(level));
    // Colours are premultiplied, so none may exceed alpha. The grey of the three levels can be
    // lower than one of them, and max makes up for that.
    return CAlphaFormat::Pack(std::max({alpha, red, green, blue}), red, green, blue);
}

} // namespace

CBitmapSurface::CBitmapSurface(HDC context)
    : CDrawSurface(context),
      bitmap_(GetCurrentObject(context, OBJ_BITMAP)),
      hasAlpha_(bitmap_.GetBitsPerPixel() == CAlphaFormat::BitsPerPixel) {}

NativeHandle CBitmapSurface::ReleaseSystemContext() {
    bitmap_.Detach();
    return CDrawSurface::ReleaseSystemContext();
}

// Null tells CDrawSurface that there is no alpha to look after when it copies or scales pictures.
HBITMAP CBitmapSurface::GetAlphaBitmap() const {
    return hasAlpha_ ? ToBitmap(bitmap_.GetSystemBitmap()) : nullptr;
}

CBitmapSurface::CPenArea CBitmapSurface::GetPenArea() const {
    RECT clip{};
    const bool isComplex = GetContext() && GetClipBox(GetContext(), &clip) == COMPLEXREGION;
    // What was drawn last may still be on its way to the pixels.
    GdiFlush();
    const Core::C2DPoint origin = GetOrigin();
    return {origin, GetPenBounds(ToRectangle(clip), origin, bitmap_.GetSize()),
            isComplex ? GetContext() : nullptr};
}

std::vector<Core::C2DRectangle> CBitmapSurface::GetVisibleParts(Core::C2DRectangle area) const {
    const Core::C2DPoint origin = GetOrigin();
    // From logical coordinates to pixels: with the origin at (10, 5), an area at (0, 0) starts at
    // pixel (10, 5). Cutting it to the bitmap keeps direct writes inside its memory.
    area.Offset({origin.x, origin.y});
    area = area.Intersection({{0, 0}, bitmap_.GetSize()});
    if (area.IsEmpty()) return {};
    const RECT all = ToRect(area);
    const HRGN region = CreateRectRgnIndirect(&all);
    // GetClipRgn fills a region that must already exist, hence the empty one. It returns 1 only
    // when a clip is set; otherwise the area stays whole.
    const HRGN clip = CreateRectRgn(0, 0, 0, 0);
    if (GetClipRgn(GetContext(), clip) == 1) CombineRgn(region, region, clip, RGN_AND);
    DeleteObject(clip);
    std::vector<Core::C2DRectangle> parts = GetRectangles(region);
    DeleteObject(region);
    return parts;
}

void CBitmapSurface::FillRect(const Core::C2DRectangle& rectangle) {
    // GDI leaves zero in the alpha byte of what it fills, so the pixels are made opaque
    // afterwards.
    CDrawSurface::FillRect(rectangle);
    MakeOpaque(rectangle);
}

void CBitmapSurface::CopySurface(const IDrawSurface& surface, Core::C2DPoint source,
                                 Core::C2DPoint destination, Core::C2DSize size) {
    CDrawSurface::CopySurface(surface, source, destination, size);
    const IBitmap* const bitmap = surface.GetBitmap();
    // A 32-bit source brings its alpha along in the copy. A source without a context copied
    // nothing, so the alpha here must stay as it was.
    const bool hasAlpha = bitmap && bitmap->GetBitsPerPixel() == CAlphaFormat::BitsPerPixel;
    if (!hasAlpha && surface.GetSystemContext()) MakeOpaque({destination, size});
}

void CBitmapSurface::MakeOpaque(const Core::C2DRectangle& area) const {
    if (!hasAlpha_ || !GetContext()) return;
    const TPixels<CAlphaFormat> pixels = GetAlphaPixels(bitmap_.GetSystemBitmap());
    for (const Core::C2DRectangle& part : GetVisibleParts(area))
        for (int y = part.origin.y; y < part.GetBottom(); ++y)
            std::for_each_n(&pixels.At(part.origin.x, y), part.size.width,
                            [](uint32_t& pixel) { pixel |= 0xFF000000; });
}

void CBitmapSurface::DrawInColor(const Core::C2DRectangle& area, const CDrawing& draw) {
    if (!hasAlpha_) return CDrawSurface::DrawInColor(area, draw);
    if (!GetContext()) return;
    const std::vector<Core::C2DRectangle> parts = GetVisibleParts(area.Intersection(GetClipRect()));
    if (parts.empty()) return;
    RECT bounds = ToRect(parts.front());
    for (const Core::C2DRectangle& part : parts) {
        const RECT more = ToRect(part);
        UnionRect(&bounds, &bounds, &more);
    }
    const Core::C2DRectangle box = ToRectangle(bounds);

    const std::unique_ptr<void, void (*)(NativeHandle)> scratch(CreateScratchBitmap(box.size),
                                                                SystemBitmap::Release);
    {
        const CBitmapContext context(ToBitmap(scratch.get()));
        if (!context) return;
        const Core::C2DPoint origin = GetOrigin();
        // Places box at the corner of the scratch bitmap: with the origin at 10 and box at 30, x =
        // 25 is pixel 35 of the surface and pixel 5 of the scratch.
        SetViewportOrgEx(context.Get(), origin.x - box.origin.x, origin.y - box.origin.y, nullptr);
        draw(context.Get(), RGB(255, 255, 255));
    }
    const TPixels<CAlphaFormat> levels = GetAlphaPixels(scratch.get());
    const TPixels<CAlphaFormat> pixels = GetAlphaPixels(bitmap_.GetSystemBitmap());
    const CRGBColor color = GetColor();
    // The scratch context had no clip, so only the visible parts are blended. Where the three
    // levels are zero nothing was drawn, and the pixel keeps its colour and alpha.
    for (const Core::C2DRectangle& part : parts)
        for (int y = part.origin.y; y < part.GetBottom(); ++y)
            for (int x = part.origin.x; x < part.GetRight(); ++x)
                if (const uint32_t level = levels.At(x - box.origin.x, y - box.origin.y) & 0xFFFFFF)
                    pixels.At(x, y) = BlendLevels(pixels.At(x, y), color, level);
}

IAdaptedDrawSurface* CreateBitmapSurface(HDC context) {
    const HBITMAP bitmap = ToBitmap(GetCurrentObject(context, OBJ_BITMAP));
    // On null the context still belongs to the caller, who may use it otherwise or delete it.
    if (GetObjectType(context) != OBJ_MEMDC || !HasShareablePixels(bitmap)) return nullptr;
    const Core::C2DSize size = SystemBitmap::GetSize(bitmap);
    IAdaptedDrawSurface* surface = nullptr;
    WithPixelFormat(SystemBitmap::GetBitsPerPixel(bitmap), [&](auto format) {
        using Format = decltype(format);
        surface = new TDIBSurface<Format, CBitmapSurface>(
            context, TPixels<Format>(SystemBitmap::GetPixels(bitmap), size.width, size.height));
    });
    return surface;
}

} // namespace Brisk::Graphics
