#pragma once

#include "gui/graphics/DrawSurface.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::Graphics {

// A drawing area in the form that suits a device best: fast to draw on and to copy there. One surface at a
// time.
class CDDBOffscreen : public virtual IOffscreen {
public:
    // Suits the reference, or the screen. An empty size has no bitmap.
    explicit CDDBOffscreen(Core::C2DSize size, const IDrawSurface* reference = nullptr);
    ~CDDBOffscreen() override;
    CDDBOffscreen(const CDDBOffscreen&) = delete;
    CDDBOffscreen& operator=(const CDDBOffscreen&) = delete;

    NativeHandle GetSystemBitmap() const override { return bitmap_; }
    Core::C2DSize GetSize() const override;
    IDrawSurface* CreateDrawSurface(IDrawSurface* reference = nullptr) const override;

private:
    HBITMAP bitmap_ = nullptr;
};

} // namespace Brisk::Graphics
