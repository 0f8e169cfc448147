/*
 * Adds to the system's drawing what needs the pixels themselves. CreateBitmapSurface picks a
 * TDIBSurface for the pixel format, which writes through a view on the context's pixels, and falls
 * back to a plain CBitmapSurface for other depths.
 */
#include "platform/macos/gui/graphics/BitmapSurface.h"

#include "gui/graphics/DIBSurface.h"
#include "platform/macos/gui/graphics/BitmapContext.h"
#include "platform/macos/gui/graphics/Geometry.h"

namespace Brisk::Graphics {

CBitmapSurface::CBitmapSurface(CGContextRef context) : CDrawSurface(context), bitmap_(context) {}

// The context's own y counts from the bottom.
Core::C2DPoint CBitmapSurface::GetOrigin() const {
    // At a height of 100 an unmoved context has ty 100, which gives y 0. Moving the origin down by
    // 10 makes ty 90 and the result 10.
    const NativeHandle context = GetSystemContext();
    if (!context) return {};
    const CGAffineTransform transform = CGContextGetCTM(ToContext(context));
    return {Round(transform.tx), bitmap_.GetSize().height - Round(transform.ty)};
}

CBitmapSurface::CPenArea CBitmapSurface::GetPenArea() const {
    const Core::C2DPoint origin = GetOrigin();
    return {origin, GetPenBounds(GetClipRect(), origin, bitmap_.GetSize())};
}

NativeHandle CBitmapSurface::ReleaseSystemContext() {
    // The adapter lets go first, as the context belongs to the caller from here on.
    bitmap_.Detach();
    return CDrawSurface::ReleaseSystemContext();
}

IAdaptedDrawSurface* CreateBitmapSurface(CGContextRef context) {
    void* const bits = GetBitmapContextData(context);
    // The reference stays with the caller in this case; CreateDrawSurfaceForContext goes on to use
    // it.
    if (!bits) return nullptr;
    const Core::C2DSize size = GetBitmapContextSize(context);
    IAdaptedDrawSurface* surface = nullptr;
    const bool known = WithPixelFormat(GetBitmapContextBitsPerPixel(context), [&](auto format) {
        using Format = decltype(format);
        surface =
            new TDIBSurface<Format, CBitmapSurface>(context, TPixels<Format>(bits, size.width, size.height));
    });
    return known ? surface : new CBitmapSurface(context);
}

} // namespace Brisk::Graphics
