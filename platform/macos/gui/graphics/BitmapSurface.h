#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/LineDrawing.h"
#include "platform/macos/gui/graphics/DrawSurface.h"

namespace Brisk::Graphics {

// Draws on a bitmap context that is ready to draw (BitmapContext.h).
class CBitmapSurface : public CDrawSurface {
public:
    explicit CBitmapSurface(CGContextRef context);

    Core::C2DPoint GetOrigin() const override;
    IBitmap* GetBitmap() const override { return &bitmap_; }
    NativeHandle ReleaseSystemContext() override;

protected:
    // What DIBSurface.h asks for.
    struct CPenArea {
        Core::C2DPoint origin;
        CPixelBounds bounds;
        static constexpr bool IsVisible(int, int) { return true; }
    };
    static constexpr bool HasSolidPen() { return true; }
    CPenArea GetPenArea() const;

private:
    mutable CBitmapAdapter bitmap_;
};

// Takes over one reference to the context. Lines and points are written into the pixels by our own code. Null
// for a context that is no bitmap.
IAdaptedDrawSurface* CreateBitmapSurface(CGContextRef context);

} // namespace Brisk::Graphics
