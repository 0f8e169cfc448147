#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/Region.h"
#include "platform/win32/WindowsApi.h"
#include "platform/win32/gui/graphics/Offscreen.h"

#include <functional>
#include <memory>

namespace Brisk::GUI::Private {

// A surface on a context that somebody else ends. Null when there is none.
class CContextSurface {
public:
    explicit CContextSurface(HDC context) : surface_(Graphics::CreateDrawSurfaceForContext(context)) {}
    ~CContextSurface() {
        if (surface_) surface_->ReleaseSystemContext();
    }
    CContextSurface(const CContextSurface&) = delete;
    CContextSurface& operator=(const CContextSurface&) = delete;

    explicit operator bool() const { return surface_ != nullptr; }
    Graphics::IDrawSurface& operator*() const { return *surface_; }
    Graphics::IDrawSurface* operator->() const { return surface_.get(); }

private:
    const std::unique_ptr<Graphics::IAdaptedDrawSurface> surface_;
};

// Answers WM_PAINT, and keeps what was drawn if it is told to: then only what was invalidated is drawn again.
class CPaintBuffer {
public:
    using CDrawing =
        std::function<void(Graphics::IDrawSurface& surface, const Graphics::CSimple2DRegion& region)>;

    // See IWidget::SetPaintBufferMode. Any other mode draws nothing.
    void SetMode(int mode);
    void Invalidate(const Core::C2DRectangle& area);
    // Draws into what the system wants to see again of the window.
    void Paint(HWND window, const CDrawing& draw);
    // Nothing is kept of a window that is gone.
    void Clear();

private:
    enum EMode { Direct, Offscreen, Bitmap };

    void Update(Core::C2DSize size, const Graphics::IDrawSurface& reference);
    void Render(const Graphics::CSimple2DRegion& region, Graphics::IDrawSurface& reference,
                const CDrawing& draw);

    int mode_ = Direct;
    Core::C2DSize size_;
    std::unique_ptr<Graphics::CDDBOffscreen> offscreen_;
    std::unique_ptr<Graphics::CDIBBitmap> bitmap_;
    // What no longer looks like the widget.
    Graphics::CSimple2DRegion dirty_{Core::C2DRectangle()};
};

// Nothing is drawn outside the region until the state of the surface is restored.
void ClipSurfaceToRegion(Graphics::IDrawSurface& surface, const Graphics::CSimple2DRegion& region);

} // namespace Brisk::GUI::Private
