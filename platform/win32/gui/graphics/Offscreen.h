#pragma once

#include "gui/graphics/DrawSurface.h"
#include "platform/win32/WindowsApi.h"

#include <memory>

namespace Brisk::Graphics {

// A drawing area on a bitmap of the system. One on device-independent pixels may have several surfaces at a
// time, any other has one.
class COffscreen : public virtual IOffscreen {
public:
    // Takes over the bitmap. Without one there are no surfaces.
    explicit COffscreen(HBITMAP bitmap);
    // The bitmap is released when nobody holds it any more.
    explicit COffscreen(std::shared_ptr<void> bitmap) : bitmap_(std::move(bitmap)) {}

    NativeHandle GetSystemBitmap() const override { return bitmap_.get(); }
    Core::C2DSize GetSize() const override;
    IDrawSurface* CreateDrawSurface(IDrawSurface* reference = nullptr) const override;

protected:
    std::shared_ptr<void> bitmap_;
};

// In the form that suits a device best: fast to draw on and to copy there.
class CDDBOffscreen : public COffscreen {
public:
    // Suits the reference, or the screen. An empty size has no bitmap.
    explicit CDDBOffscreen(Core::C2DSize size, const IDrawSurface* reference = nullptr);
    // What was drawn is gone, unless the size is the same.
    void Resize(Core::C2DSize size, const IDrawSurface* reference = nullptr);
};

} // namespace Brisk::Graphics
