#pragma once

#include "gui/graphics/Bitmap.h"
#include "platform/macos/graphics/DrawSurface.h"

namespace Brisk::Graphics {

// Draws on a bitmap context that is ready to draw (BitmapContext.h).
class CBitmapSurface : public CDrawSurface {
public:
    explicit CBitmapSurface(CGContextRef context);

    Core::C2DPoint GetOrigin() const override;
    IBitmap* GetBitmap() const override { return &bitmap_; }
    NativeHandle ReleaseSystemContext() override;

private:
    mutable CBitmapAdapter bitmap_;
};

// Takes over one reference to the context. Lines and points are written into the pixels by our own code. Null
// for a context that is no bitmap.
IAdaptedDrawSurface* CreateBitmapSurface(CGContextRef context);

} // namespace Brisk::Graphics
