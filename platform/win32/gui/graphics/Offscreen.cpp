/*
 * Makes bitmaps that suit a device and the surfaces that draw on them. For a bitmap with shareable
 * pixels the shared pointer is passed on; any other is selected into a new memory context, and
 * Windows allows that in one context at a time. Such a surface holds the bare handle, so the
 * off-screen must outlive it and must not change its size meanwhile.
 */
#include "platform/win32/gui/graphics/Offscreen.h"

#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/gui/graphics/Bitmaps.h"
#include "platform/win32/gui/graphics/DrawSurface.h"

namespace Brisk::Graphics {

namespace {

HDC GetReferenceContext(const IDrawSurface* reference) {
    return reference ? static_cast<HDC>(reference->GetSystemContext()) : nullptr;
}

// Leaves the bitmap to the off-screen.
class COffscreenSurface : public CDrawSurface {
public:
    COffscreenSurface(HDC context, HBITMAP bitmap)
        : CDrawSurface(context), former_(SelectObject(context, bitmap)) {}
    ~COffscreenSurface() override {
        // Puts the first bitmap back before the base destructor runs, which frees ours for another
        // context.
        if (GetContext()) SelectObject(GetContext(), former_);
    }

private:
    const HGDIOBJ former_;
};

HBITMAP CreateBitmapFor(const IDrawSurface* reference, Core::C2DSize size) {
    if (size.width <= 0 || size.height <= 0) return nullptr;
    const HDC context = GetReferenceContext(reference);
    // The screen's context is borrowed only when there is no reference, and only then has to be
    // released.
    const HDC screen = context ? nullptr : GetDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(context ? context : screen, size.width, size.height);
    if (screen) ReleaseDC(nullptr, screen);
    return bitmap;
}

} // namespace

COffscreen::COffscreen(HBITMAP bitmap) : bitmap_(bitmap, SystemBitmap::Release) {}
Core::C2DSize COffscreen::GetSize() const { return SystemBitmap::GetSize(bitmap_.get()); }

IDrawSurface* COffscreen::CreateDrawSurface(IDrawSurface* reference) const {
    const HBITMAP bitmap = ToBitmap(bitmap_.get());
    if (HasShareablePixels(bitmap)) return SystemBitmap::CreateDrawSurface(bitmap_);
    const HDC context = bitmap ? CreateCompatibleDC(GetReferenceContext(reference)) : nullptr;
    return context ? new COffscreenSurface(context, bitmap) : nullptr;
}

CDDBOffscreen::CDDBOffscreen(Core::C2DSize size, const IDrawSurface* reference)
    : COffscreen(CreateBitmapFor(reference, size)) {}

void CDDBOffscreen::Resize(Core::C2DSize size, const IDrawSurface* reference) {
    // Anyone who shares the old bitmap keeps it; only this off-screen moves on to the new one.
    if (size != GetSize()) bitmap_.reset(CreateBitmapFor(reference, size), SystemBitmap::Release);
}

} // namespace Brisk::Graphics
