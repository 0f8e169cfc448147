#include "gui/core/Native.h"
#include "gui/core/Widget.h"
#include "gui/graphics/DrawSurface.h"
#include "platform/win32/gui/core/NativeWidget.h"
#include "platform/win32/gui/graphics/Geometry.h"

// How widgets are drawn. Each is a window of its own, and the system lets none show what lies below it:
// transparent ones draw that, too, and are drawn again whenever it changes.
namespace Brisk::GUI::Private {

namespace {

using Graphics::CSimple2DRegion;
using Graphics::IDrawSurface;

bool IsVisibleWindow(HWND window) { return HasStyle(window, WS_VISIBLE); }

Core::C2DVector ToVector(Core::C2DPoint point) { return point - Core::C2DPoint(); }

// What a region covers of an area, seen from another origin.
class CPart : public CSimple2DRegion {
public:
    CPart(const CSimple2DRegion& region, const Core::C2DRectangle& area, Core::C2DVector offset)
        : CSimple2DRegion(area) {
        const auto native = static_cast<HRGN>(GetSystemRegion());
        CombineRgn(native, native, static_cast<HRGN>(region.GetSystemRegion()), RGN_AND);
        Offset(offset);
    }
};

Core::C2DRectangle GetClientRectangle(HWND window) {
    RECT client{};
    GetClientRect(window, &client);
    return Graphics::ToRectangle(client);
}

} // namespace

bool CNativeWidget::IsTransparentChild() const {
    return owner_ && owner_->IsTransparent() && IsChildWindow(GetWindow());
}

// Nobody draws it, and there is no background.
bool CNativeWidget::IsEmpty() const {
    CWidget* const widget = GetWidget();
    return widget && from_ == EFrom::OurClass && !widget->GetGraphics();
}

void CNativeWidget::Draw(IDrawSurface& surface, const CSimple2DRegion& region) {
    CWidget* const widget = GetWidget();
    Graphics::I2DGraphics* const graphics = widget ? widget->GetGraphics() : nullptr;
    const int opacity = static_cast<int>(owner_->GetAlpha() * 255 + 0.5f);
    const auto draw = [&](IDrawSurface& target) {
        if (graphics) return graphics->Draw(target, &region);
        SendMessageA(GetWindow(), WM_PRINT, reinterpret_cast<WPARAM>(target.GetSystemContext()),
                     PRF_CHECKVISIBLE | PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND);
    };
    if (opacity == 255 || !IsChildWindow(GetWindow())) return draw(surface);
    const Core::C2DRectangle area = region.GetBounds();
    const Core::C2DVector offset = ToVector(area.origin);
    if (graphics) {
        const Graphics::CDIBBitmap picture(area.size);
        if (const std::unique_ptr<IDrawSurface> target(picture.CreateDrawSurface()); target) {
            target->OffsetOrigin(-offset);
            draw(*target);
        }
        surface.BlendBitmapPart(picture, {0, 0}, area.origin, area.size, opacity);
    } else {
        // The system draws without alpha.
        const Graphics::CDDBOffscreen picture(area.size);
        if (const std::unique_ptr<IDrawSurface> target(picture.CreateDrawSurface()); target) {
            target->OffsetOrigin(-offset);
            draw(*target);
        }
        surface.BlendOffscreen(picture, area.origin, opacity);
    }
}

void CNativeWidget::DrawWindow(HWND window, IDrawSurface& surface, const CSimple2DRegion& region) {
    surface.SaveState();
    surface.ClipToRect(region.GetBounds());
    if (const auto half = Find(window))
        half->Draw(surface, region);
    else
        SendMessageA(window, WM_PRINT, reinterpret_cast<WPARAM>(surface.GetSystemContext()),
                     PRF_CHECKVISIBLE | PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND);
    surface.RestoreState();
}

// A child with all below it, from the bottom up; the surface and the region are its parent's.
void CNativeWidget::DrawTree(HWND window, IDrawSurface& surface, const CSimple2DRegion& region) {
    const Core::C2DRectangle place(GetNativeWidgetPosition(window), GetNativeWidgetSize(window));
    const Core::C2DVector offset = ToVector(place.origin);
    const CPart part(region, place, -offset);
    if (!IsVisibleWindow(window) || part.IsEmpty()) return;
    surface.OffsetOrigin(offset);
    DrawWindow(window, surface, part);
    for (HWND child = ::GetWindow(::GetWindow(window, GW_CHILD), GW_HWNDLAST); child;
         child = ::GetWindow(child, GW_HWNDPREV))
        DrawTree(child, surface, part);
    surface.OffsetOrigin(-offset);
}

void CNativeWidget::DrawWithWhatLiesBelow(HWND window, IDrawSurface& surface, const CSimple2DRegion& region) {
    const auto half = Find(window);
    const HWND parent = IsChildWindow(window) ? GetAncestor(window, GA_PARENT) : nullptr;
    if (half && parent && (half->IsTransparentChild() || half->IsEmpty())) {
        const Core::C2DVector offset = ToVector(GetNativeWidgetPosition(window));
        const CPart inParent(region, region.GetBounds(), offset);
        surface.OffsetOrigin(-offset);
        DrawWithWhatLiesBelow(parent, surface, inParent);
        for (HWND sibling = ::GetWindow(window, GW_HWNDLAST); sibling && sibling != window;
             sibling = ::GetWindow(sibling, GW_HWNDPREV))
            DrawTree(sibling, surface, inParent);
        surface.OffsetOrigin(offset);
    }
    DrawWindow(window, surface, region);
}

void CNativeWidget::OnPaint(CWin32NativeEvent& event) {
    if (!GetWidget()->GetGraphics() && !IsTransparentChild()) return ProcessDefault(event);
    buffer_.Paint(event.window, [&](IDrawSurface& surface, const CSimple2DRegion& region) {
        DrawWithWhatLiesBelow(event.window, surface, region);
    });
}

// Always says that it is done: what is drawn covers everything.
bool CNativeWidget::OnEraseBackground(HDC context) {
    if (!std::exchange(drawsBackground, false)) return true;
    OnPrint(context);
    drawsBackground = true;
    return true;
}

bool CNativeWidget::OnPrint(HDC context) {
    Graphics::I2DGraphics* const graphics = GetWidget()->GetGraphics();
    const CContextSurface surface(context);
    if (!graphics || !surface) return false;
    const CSimple2DRegion region(GetClientRectangle(GetWindow()).Intersection(surface->GetClipRect()));
    if (!region.IsEmpty()) graphics->Draw(*surface, &region);
    return true;
}

void CNativeWidget::Invalidate(const Core::C2DRectangle* rectangle) {
    const HWND window = GetWindow();
    if (!window) return;
    const Core::C2DRectangle area = rectangle ? *rectangle : GetClientRectangle(window);
    // What is kept of a hidden window goes out of date, too.
    InvalidateArea(area);
    if (IsVisibleWindow(window)) InvalidateAround(area);
}

// Comes before the window is shown or hidden. What lies below a hidden one may have changed meanwhile.
void CNativeWidget::OnShow() {
    const Core::C2DRectangle area = GetClientRectangle(GetWindow());
    InvalidateArea(area);
    InvalidateAround(area);
}

// Whatever lies above, seen from the widget and from all that contain it.
void CNativeWidget::InvalidateAround(const Core::C2DRectangle& area) {
    RECT onScreen = Graphics::ToRect(area);
    MapWindowPoints(GetWindow(), nullptr, reinterpret_cast<POINT*>(&onScreen), 2);
    for (HWND level = GetWindow(); IsChildWindow(level) && Find(level); level = GetAncestor(level, GA_PARENT))
        InvalidateAbove(level, onScreen);
}

// The transparent siblings above a window.
void CNativeWidget::InvalidateAbove(HWND window, const RECT& screenArea) {
    for (HWND sibling = ::GetWindow(window, GW_HWNDPREV); sibling;
         sibling = ::GetWindow(sibling, GW_HWNDPREV)) {
        const auto half = Find(sibling);
        if (!half || !IsVisibleWindow(sibling) || !half->IsTransparentChild()) continue;
        RECT area = screenArea;
        MapWindowPoints(nullptr, sibling, reinterpret_cast<POINT*>(&area), 2);
        const Core::C2DRectangle part = Graphics::ToRectangle(area).Intersection(GetClientRectangle(sibling));
        if (!part.IsEmpty()) half->InvalidateArea(part);
    }
}

// With the transparent children.
void CNativeWidget::InvalidateArea(const Core::C2DRectangle& area) {
    const HWND window = GetWindow();
    const RECT r = Graphics::ToRect(area);
    RedrawWindow(window, &r, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_NOCHILDREN | RDW_FRAME);
    buffer_.Invalidate(area);
    if (postsRefresh && !refreshPending_) refreshPending_ = threadInvoker.Post(&refreshCommand_, false);
    for (HWND child = ::GetWindow(window, GW_CHILD); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
        const auto half = Find(child);
        if (!half || !IsVisibleWindow(child) || !half->IsTransparentChild()) continue;
        const Core::C2DRectangle place(GetNativeWidgetPosition(child), GetNativeWidgetSize(child));
        Core::C2DRectangle part = area.Intersection(place);
        part.Offset(-ToVector(place.origin));
        if (!part.IsEmpty()) half->InvalidateArea(part);
    }
}

void CNativeWidget::Refresh() {
    refreshPending_ = false;
    UpdateWindow(GetWindow());
}

} // namespace Brisk::GUI::Private
