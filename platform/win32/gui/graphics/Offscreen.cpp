#include "platform/win32/gui/graphics/Offscreen.h"

#include "gui/graphics/SystemGraphics.h"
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
        if (GetContext()) SelectObject(GetContext(), former_);
    }

private:
    const HGDIOBJ former_;
};

} // namespace

CDDBOffscreen::CDDBOffscreen(Core::C2DSize size, const IDrawSurface* reference) {
    if (size.width <= 0 || size.height <= 0) return;
    const HDC context = GetReferenceContext(reference);
    const HDC screen = context ? nullptr : GetDC(nullptr);
    bitmap_ = CreateCompatibleBitmap(context ? context : screen, size.width, size.height);
    if (screen) ReleaseDC(nullptr, screen);
}

CDDBOffscreen::~CDDBOffscreen() { SystemBitmap::Release(bitmap_); }
Core::C2DSize CDDBOffscreen::GetSize() const { return SystemBitmap::GetSize(bitmap_); }

IDrawSurface* CDDBOffscreen::CreateDrawSurface(IDrawSurface* reference) const {
    const HDC context = bitmap_ ? CreateCompatibleDC(GetReferenceContext(reference)) : nullptr;
    return context ? new COffscreenSurface(context, bitmap_) : nullptr;
}

} // namespace Brisk::Graphics
