#include "gui/core/Native.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/NativeWindow.h"
#include "platform/win32/gui/graphics/Geometry.h"

#include <algorithm>

namespace Brisk::GUI::Private {

namespace {

constexpr UINT KeepOrder = SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER;

Core::C2DRectangle GetPlace(NativeHandle window) {
    RECT outer{};
    GetWindowRect(ToWindow(window), &outer);
    return Graphics::ToRectangle(outer);
}

} // namespace

Core::C2DSize GetNativeWindowSize(NativeHandle window) { return GetPlace(window).size; }

void SetNativeWindowSize(NativeHandle window, Core::C2DSize size) {
    SetWindowPos(ToWindow(window), nullptr, 0, 0, size.width, size.height, SWP_NOMOVE | KeepOrder);
}

Core::C2DSize GetNativeWindowClientSize(NativeHandle window) {
    return GetNativeWindowClientRect(window).size;
}

void SetNativeWindowClientSize(NativeHandle window, Core::C2DSize size) {
    const Core::C2DSize outer = GetNativeWindowSize(window);
    const Core::C2DSize inner = GetNativeWindowClientSize(window);
    SetNativeWindowSize(window,
                        {outer.width + size.width - inner.width, outer.height + size.height - inner.height});
}

Core::C2DRectangle GetNativeWindowClientRect(NativeHandle window) {
    RECT client{};
    if (!GetClientRect(ToWindow(window), &client)) return {};
    return {NativeWidgetPointToScreen(window, {}), Graphics::ToRectangle(client).size};
}

Core::C2DPoint GetNativeWindowPosition(NativeHandle window) { return GetPlace(window).origin; }

void SetNativeWindowPosition(NativeHandle window, Core::C2DPoint position) {
    SetWindowPos(ToWindow(window), nullptr, position.x, position.y, 0, 0, SWP_NOSIZE | KeepOrder);
}

void OffsetNativeWindow(NativeHandle window, Core::C2DVector offset) {
    if (offset != Core::C2DVector())
        SetNativeWindowPosition(window, GetNativeWindowPosition(window) + offset);
}

void ShowNativeWindow(NativeHandle window, bool visible) {
    if (window) ShowWindow(ToWindow(window), visible ? SW_SHOWNORMAL : SW_HIDE);
}

bool IsNativeWindowVisible(NativeHandle window) { return IsWindowVisible(ToWindow(window)); }

void SetNativeWindowEnabled(NativeHandle window, bool enabled) {
    if (window) EnableWindow(ToWindow(window), enabled);
}

void ActivateNativeWindow(NativeHandle window) {
    if (!window) return;
    ShowWindow(ToWindow(window), SW_SHOW);
    SetForegroundWindow(ToWindow(window));
}

void ShowNativeWindowOnTop(NativeHandle window) {
    SetWindowPos(ToWindow(window), HWND_TOPMOST, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOOWNERZORDER);
    ActivateNativeWindow(window);
}

void SetNativeWindowFocus(NativeHandle window, bool focus) {
    if (!focus) {
        if (IsNativeWindowActive(window)) SetActiveWindow(GetWindow(ToWindow(window), GW_OWNER));
    } else if (!IsChild(ToWindow(window), GetFocus())) {
        // Whoever has the keyboard inside of it keeps that.
        SetFocus(ToWindow(window));
    }
}

bool IsNativeWindowActive(NativeHandle window) { return window && GetActiveWindow() == window; }

void SetNativeWindowTitle(NativeHandle window, const char* title) {
    if (window) SetWindowTextW(ToWindow(window), System::GetWideText(title).c_str());
}

void GetNativeWindowText(NativeHandle window, Core::CCharString& title) {
    std::wstring text(static_cast<size_t>(GetWindowTextLengthW(ToWindow(window))) + 1, L'\0');
    text.resize(
        static_cast<size_t>(GetWindowTextW(ToWindow(window), text.data(), static_cast<int>(text.size()))));
    title = System::GetNarrowText(text).c_str();
}

void SetNativeWindowAlpha(NativeHandle window, float alpha) {
    const HWND native = ToWindow(window);
    if (!native) return;
    const int opacity = static_cast<int>(std::clamp(alpha, 0.0f, 1.0f) * 255);
    const LONG style = GetWindowLongA(native, GWL_EXSTYLE);
    SetWindowLongA(native, GWL_EXSTYLE, opacity < 255 ? style | WS_EX_LAYERED : style & ~WS_EX_LAYERED);
    if (opacity < 255) SetLayeredWindowAttributes(native, 0, static_cast<BYTE>(opacity), LWA_ALPHA);
}

bool IsNativeWindowOpaque(NativeHandle window) {
    return !(GetWindowLongA(ToWindow(window), GWL_EXSTYLE) & WS_EX_LAYERED);
}

NativeHandle GetNativeWindowOwner(NativeHandle window) { return GetWindow(ToWindow(window), GW_OWNER); }

void CloseNativeWindow(NativeHandle window) {
    if (window) DestroyWindow(ToWindow(window));
}

IWidget* GetNativeWindowContent(NativeHandle window) {
    const HWND content = CNativeWindow::GetContent(ToWindow(window));
    return GetOrCreateWidgetFor(content ? content : window);
}

void SetNativeWindowContent(NativeHandle window, NativeHandle widget) {
    const HWND native = ToWindow(window);
    const HWND content = ToWindow(widget);
    const auto half = CNativeWindow::Find(native);
    if (!half || content == native) return;
    const HWND old = CNativeWindow::GetContent(native);
    half->SetContent(nullptr);
    if (content) {
        const Core::C2DSize size = GetNativeWidgetSize(content);
        SetParent(content, native);
        SetNativeWidgetPosition(content, {0, 0});
        SetNativeWindowClientSize(native, size);
        half->SetContent(content);
        // The system may not make the window as small.
        SetNativeWidgetSize(content, GetNativeWindowClientSize(native));
    }
    // A view without a window waits out of sight.
    if (old && old != content && IsWindow(old)) SetParent(old, HWND_MESSAGE);
}

CWindowBase* GetWindowBaseFromNative(NativeHandle window) {
    const auto half = CNativeWindow::Find(ToWindow(window));
    return half ? half->GetOwner() : nullptr;
}

bool IsInNativeActiveWindow(const IWidget& widget) { return IsNativeWindowActive(widget.GetNativeWindow()); }

Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle) {
    // At least half of it stays on the screens.
    const auto fit = [](int position, int extent, int screenStart, int screenExtent) {
        const int half = std::min(extent, screenExtent) / 2;
        return std::min(std::max(position, screenStart - half), screenStart + screenExtent - half);
    };
    return {fit(rectangle.origin.x, rectangle.size.width, GetSystemMetrics(SM_XVIRTUALSCREEN),
                GetSystemMetrics(SM_CXVIRTUALSCREEN)),
            fit(rectangle.origin.y, rectangle.size.height, GetSystemMetrics(SM_YVIRTUALSCREEN),
                GetSystemMetrics(SM_CYVIRTUALSCREEN))};
}

Core::C2DSize GetRoomOnScreen() {
    RECT room{};
    SystemParametersInfoA(SPI_GETWORKAREA, 0, &room, 0);
    return Graphics::ToRectangle(room).size;
}

} // namespace Brisk::GUI::Private
