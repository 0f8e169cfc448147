/*
 * Answers a window's paint message, either straight onto the window or through a kept picture.
 * Paint collects the region to refresh, Update makes sure the picture fits the client area, and
 * Render redraws just the part of it that is also in dirty_, before the picture is copied out.
 * Invalidate grows dirty_ and Render shrinks it.
 */
#include "platform/win32/gui/core/PaintBuffer.h"

#include "platform/win32/gui/graphics/Geometry.h"

namespace Brisk::GUI::Private {

namespace {

HRGN ToRegion(const Graphics::CSimple2DRegion& region) { return static_cast<HRGN>(region.GetSystemRegion()); }

} // namespace

void ClipSurfaceToRegion(Graphics::IDrawSurface& surface, const Graphics::CSimple2DRegion& region) {
    // The system clips in pixels of the device.
    Graphics::CSimple2DRegion clip{Core::C2DRectangle()};
    // Works on a copy, since the offset must not reach the caller's region. With an origin of (10,
    // 20), a region starting at (0, 0) clips from (10, 20).
    CombineRgn(ToRegion(clip), ToRegion(region), nullptr, RGN_COPY);
    const Core::C2DPoint origin = surface.GetOrigin();
    clip.Offset({origin.x, origin.y});
    ExtSelectClipRgn(static_cast<HDC>(surface.GetSystemContext()), ToRegion(clip), RGN_AND);
}

void CPaintBuffer::SetMode(int mode) {
    mode_ = mode;
    if (mode == Direct) Clear();
}

void CPaintBuffer::Clear() {
    offscreen_.reset();
    bitmap_.reset();
    dirty_.Intersect({});
}

void CPaintBuffer::Invalidate(const Core::C2DRectangle& area) {
    if (mode_ != Direct && !area.IsEmpty()) dirty_.UnionRectangle(area);
}

void CPaintBuffer::Update(Core::C2DSize size, const Graphics::IDrawSurface& reference) {
    if (size != size_ || mode_ != Offscreen) offscreen_.reset();
    if (size != size_ || mode_ != Bitmap) bitmap_.reset();
    size_ = size;
    // A picture that survived both checks has the right size and kind, so its content and dirty_
    // stay valid.
    if (offscreen_ || bitmap_) return;
    if (mode_ == Offscreen) offscreen_ = std::make_unique<Graphics::CDDBOffscreen>(size, &reference);
    if (mode_ == Bitmap) bitmap_ = std::make_unique<Graphics::CDIBBitmap>(size, 32);
    // A new one shows nothing yet.
    Invalidate({{}, size});
}

void CPaintBuffer::Render(const Graphics::CSimple2DRegion& region, Graphics::IDrawSurface& reference,
                          const CDrawing& draw) {
    Graphics::CSimple2DRegion stale{Core::C2DRectangle()};
    const int kind = CombineRgn(ToRegion(stale), ToRegion(region), ToRegion(dirty_), RGN_AND);
    const std::unique_ptr<Graphics::IDrawSurface> surface(
        offscreen_ ? offscreen_->CreateDrawSurface(&reference) : bitmap_->CreateDrawSurface());
    // NULLREGION and the lower ERROR both end here. Without a surface dirty_ is untouched, so the
    // next paint tries again.
    if (kind <= NULLREGION || !surface) return;
    // Taken off before drawing, so that an Invalidate made by draw itself is not lost.
    CombineRgn(ToRegion(dirty_), ToRegion(dirty_), ToRegion(region), RGN_DIFF);
    ClipSurfaceToRegion(*surface, stale);
    // Where nobody draws, the last picture must not show through the next one.
    surface->FillRect(stale.GetBounds());
    draw(*surface, stale);
}

void CPaintBuffer::Paint(HWND window, const CDrawing& draw) {
    const Graphics::CSimple2DRegion region{Core::C2DRectangle()};
    // Must come before BeginPaint, which empties the update region.
    GetUpdateRgn(window, ToRegion(region), false);
    PAINTSTRUCT paint;
    BeginPaint(window, &paint);
    if (const CContextSurface surface(paint.hdc); surface && !IsRectEmpty(&paint.rcPaint)) {
        RECT client{};
        GetClientRect(window, &client);
        Update(Graphics::ToRectangle(client).size, *surface);
        if (mode_ == Direct) {
            surface->SaveState();
            ClipSurfaceToRegion(*surface, region);
            draw(*surface, region);
            surface->RestoreState();
        } else if (offscreen_ || bitmap_) {
            Render(region, *surface, draw);
            // Copies just the rectangles of the update region.
            for (const Core::C2DRectangle& part : Graphics::GetRectangles(ToRegion(region))) {
                if (bitmap_) surface->DrawBitmapPart(*bitmap_, part.origin, part.origin, part.size);
            }
            if (offscreen_) surface->DrawOffscreen(*offscreen_, {0, 0});
        }
    }
    // The surface has let go of the context by now, as its scope ended above.
    EndPaint(window, &paint);
}

} // namespace Brisk::GUI::Private
