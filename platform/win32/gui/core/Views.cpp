#include "gui/core/Native.h"
#include "platform/win32/gui/core/NativeWindow.h"
#include "platform/win32/gui/core/WindowHook.h"
#include "platform/win32/gui/graphics/Geometry.h"

// Views. The content of a window is either a child that fills it, or the window itself: then its size is that
// of the window's inside.
namespace Brisk::GUI::Private {
namespace {

constexpr UINT KeepPlace = SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOOWNERZORDER;

RECT GetOuterRect(HWND window) {
    RECT outer{};
    GetWindowRect(window, &outer);
    return outer;
}

// The window that a view fills, or null.
HWND GetFilledWindow(HWND view) {
    const HWND parent = IsChildWindow(view) ? GetAncestor(view, GA_PARENT) : view;
    return parent == view || CNativeWindow::GetContent(parent) == view ? parent : nullptr;
}

} // namespace

Core::C2DSize GetNativeWidgetSize(NativeHandle widget) {
    const HWND window = ToWindow(widget);
    return IsChildWindow(window) ? Graphics::ToRectangle(GetOuterRect(window)).size
                                 : GetNativeWidgetClientSize(widget);
}

void SetNativeWidgetSize(NativeHandle widget, Core::C2DSize size) {
    const HWND window = ToWindow(widget);
    if (!IsChildWindow(window)) return SetNativeWindowClientSize(window, size);
    SetWindowPos(window, nullptr, 0, 0, size.width, size.height,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
}

Core::C2DSize GetNativeWidgetClientSize(NativeHandle widget) {
    RECT client{};
    GetClientRect(ToWindow(widget), &client);
    return Graphics::ToRectangle(client).size;
}

Core::C2DRectangle GetNativeWidgetClientRect(NativeHandle widget) {
    return {{}, GetNativeWidgetClientSize(widget)};
}

Core::C2DPoint GetNativeWidgetPosition(NativeHandle widget) {
    const HWND window = ToWindow(widget);
    if (!IsChildWindow(window)) return {};
    RECT outer = GetOuterRect(window);
    MapWindowPoints(nullptr, GetAncestor(window, GA_PARENT), reinterpret_cast<POINT*>(&outer), 2);
    return Graphics::ToRectangle(outer).origin;
}

void SetNativeWidgetPosition(NativeHandle widget, Core::C2DPoint position) {
    const HWND window = ToWindow(widget);
    if (!window || GetFilledWindow(window)) return;
    SetWindowPos(window, nullptr, position.x, position.y, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
}

void OffsetNativeWidget(NativeHandle widget, Core::C2DVector offset) {
    if (offset != Core::C2DVector())
        SetNativeWidgetPosition(widget, GetNativeWidgetPosition(widget) + offset);
}

Core::C2DPoint GetNativeWidgetScreenPosition(NativeHandle widget) {
    const HWND window = ToWindow(widget);
    return IsChildWindow(window) ? Graphics::ToRectangle(GetOuterRect(window)).origin
                                 : NativeWidgetPointToScreen(widget, {});
}

Core::C2DPoint NativeWidgetPointToScreen(NativeHandle widget, Core::C2DPoint point) {
    POINT native = {point.x, point.y};
    ClientToScreen(ToWindow(widget), &native);
    return {static_cast<int32_t>(native.x), static_cast<int32_t>(native.y)};
}

Core::C2DPoint NativeScreenToWidget(NativeHandle widget, Core::C2DPoint point) {
    POINT native = {point.x, point.y};
    ScreenToClient(ToWindow(widget), &native);
    return {static_cast<int32_t>(native.x), static_cast<int32_t>(native.y)};
}

void SetNativeWidgetVisible(NativeHandle widget, bool visible) {
    if (widget) ShowWindow(ToWindow(widget), visible ? SW_SHOWNA : SW_HIDE);
}

bool IsNativeWidgetShown(NativeHandle widget) { return !widget || IsWindowVisible(ToWindow(widget)); }

void SetNativeWidgetEnabled(NativeHandle widget, bool enabled) {
    if (!widget) return;
    EnableWindow(ToWindow(widget), enabled);
    InvalidateRect(ToWindow(widget), nullptr, true);
}

bool IsNativeWidgetOpaque(NativeHandle widget) { return widget; }

void SetNativeWidgetFocus(NativeHandle widget, bool focus) {
    const HWND window = ToWindow(widget);
    if (!window) return;
    if (focus) {
        SetFocus(window);
    } else if (NativeWidgetHasFocus(widget)) {
        // The window gets the keys, as the host's does when no view of ours wants them.
        const HWND topLevel = GetAncestor(window, GA_ROOT);
        SetFocus(topLevel == window ? nullptr : topLevel);
    }
}

bool NativeWidgetHasFocus(NativeHandle widget) { return widget && GetFocus() == widget; }

void BringNativeWidgetToFront(NativeHandle widget) {
    if (widget) SetWindowPos(ToWindow(widget), HWND_TOP, 0, 0, 0, 0, KeepPlace);
}

void PlaceNativeWidgetAbove(NativeHandle widget, NativeHandle sibling) {
    if (!widget || !sibling || widget == sibling) return;
    HWND above = GetWindow(ToWindow(sibling), GW_HWNDPREV);
    if (above == widget) return;
    SetWindowPos(ToWindow(widget), above ? above : HWND_TOP, 0, 0, 0, 0, KeepPlace);
}

bool NativeWidgetHitTest(NativeHandle widget, Core::C2DPoint point) {
    if (!widget) return false;
    const Core::C2DPoint onScreen = NativeWidgetPointToScreen(widget, point);
    const LRESULT hit = SendMessageA(ToWindow(widget), WM_NCHITTEST, 0, MAKELPARAM(onScreen.x, onScreen.y));
    return hit != HTTRANSPARENT && hit != HTNOWHERE && hit != HTERROR;
}

NativeHandle GetNativeParentView(NativeHandle widget) {
    const HWND window = ToWindow(widget);
    return window && !GetFilledWindow(window) ? GetAncestor(window, GA_PARENT) : nullptr;
}

NativeHandle GetNativeWidgetWindow(NativeHandle widget) { return GetAncestor(ToWindow(widget), GA_ROOT); }

void SetNativeWidgetParent(NativeHandle widget, NativeHandle parent) {
    const HWND window = ToWindow(widget);
    if (!parent || !IsChildWindow(window) || GetAncestor(window, GA_PARENT) == parent) return;
    const Core::C2DPoint position = GetNativeWidgetPosition(widget);
    SetParent(window, ToWindow(parent));
    SetNativeWidgetPosition(widget, position);
    BringNativeWidgetToFront(widget);
}

int GetNativeChildrenCount(NativeHandle widget) {
    int count = 0;
    for (HWND child = GetWindow(ToWindow(widget), GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        ++count;
    return count;
}

NativeHandle GetNativeChild(NativeHandle widget, int index) {
    const HWND first = GetWindow(ToWindow(widget), GW_CHILD);
    HWND child = index < 0 || !first ? nullptr : GetWindow(first, GW_HWNDLAST);
    for (; child && index > 0; --index)
        child = GetWindow(child, GW_HWNDPREV);
    return child;
}

void DestroyNativeWidget(NativeHandle widget) {
    if (widget) DestroyWindow(ToWindow(widget));
}

} // namespace Brisk::GUI::Private
