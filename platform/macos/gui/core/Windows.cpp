/*
 * Implements the free functions on native windows by sending messages to the NSWindow behind a
 * handle. AsWindow turns the handle into an object first, and gives null for what is no window.
 * The system measures from the bottom left of the screen and the framework from the top left, so
 * positions and client rectangles pass through CSpace on their way in and out. Sizes are those of
 * the whole frame, title bar included, unless a name says client.
 */
#include "gui/core/Native.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/NativeWindow.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/core/Views.h"

namespace Brisk::GUI::Private {

// Without an application object the handle is not even looked at as an object.
id AsWindow(NativeHandle handle) {
    return handle && GetApplication() ? CastToClass(static_cast<id>(handle), "NSWindow") : nullptr;
}

Core::C2DSize GetNativeWindowSize(NativeHandle window) {
    return RoundSize(Send<NSRect>(AsWindow(window), "frame"));
}

void SetNativeWindowSize(NativeHandle window, Core::C2DSize size) {
    ResizeWindow(AsWindow(window), size.width, size.height);
}

void ResizeWindow(id window, double width, double height) {
    NSRect frame = Send<NSRect>(window, "frame");
    // The origin is the bottom left corner, so it moves by the change in height. With y 100 and
    // height 300, a new height of 200 gives y 200, and the top stays at 400.
    frame.y += frame.height - height;
    frame.width = width;
    frame.height = height;
    Send(window, "setFrame:display:", frame, true);
}

Core::C2DSize GetNativeWindowClientSize(NativeHandle window) {
    return GetNativeWindowClientRect(window).size;
}

Core::C2DRectangle GetNativeWindowClientRect(NativeHandle window) {
    const id object = AsWindow(window);
    if (!object) return {};
    const auto frame = Send<NSRect>(object, "frame");
    // The content rectangle is worked out in screen coordinates, like the frame, and converted
    // only then.
    return CSpace::OfScreen().FromNative(Send<NSRect>(object, "contentRectForFrameRect:", frame));
}

Core::C2DPoint GetNativeWindowPosition(NativeHandle window) {
    const id object = AsWindow(window);
    return object ? CSpace::OfScreen().FromNative(Send<NSRect>(object, "frame")).origin : Core::C2DPoint();
}

void SetNativeWindowPosition(NativeHandle window, Core::C2DPoint position) {
    const id object = AsWindow(window);
    // The position names the top left corner but the system wants the bottom left one, so the
    // conversion needs the height of the window too.
    const NSRect frame =
        CSpace::OfScreen().ToNative(Core::C2DRectangle(position, GetNativeWindowSize(window)));
    Send(object, "setFrameOrigin:", NSPoint{frame.x, frame.y});
}

void OffsetNativeWindow(NativeHandle window, Core::C2DVector offset) {
    SetNativeWindowPosition(window, GetNativeWindowPosition(window) + offset);
}

// Brings the window to the front without giving it the keyboard; hiding does not close it.
void ShowNativeWindow(NativeHandle window, bool visible) {
    Send(AsWindow(window), visible ? "orderFront:" : "orderOut:", nullptr);
}

bool IsNativeWindowVisible(NativeHandle window) { return Send<bool>(AsWindow(window), "isVisible"); }

// The system has no disabled windows.
void SetNativeWindowEnabled(NativeHandle, bool) {}

void ActivateNativeWindow(NativeHandle window) { Send(AsWindow(window), "makeKeyAndOrderFront:", nullptr); }

void ShowNativeWindowOnTop(NativeHandle window) {
    constexpr int screenSaverLevel = 1000;
    // The level stays raised after this call.
    Send(AsWindow(window), "setLevel:", screenSaverLevel);
    ActivateNativeWindow(window);
}

void SetNativeWindowFocus(NativeHandle window, bool focus) {
    if (focus)
        Send(AsWindow(window), "makeKeyWindow");
    else if (IsNativeWindowActive(window))
        Send(AsWindow(window), "resignKeyWindow");
}

bool IsNativeWindowActive(NativeHandle window) { return Send<bool>(AsWindow(window), "isKeyWindow"); }

void SetNativeWindowTitle(NativeHandle window, const char* title) {
    const CAutoreleasePool pool;
    if (const id object = AsWindow(window)) Send(object, "setTitle:", MakeNSString(title).Get());
}

void GetNativeWindowText(NativeHandle window, Core::CCharString& title) {
    title = GetText(Send<id>(AsWindow(window), "title")).c_str();
}

void SetNativeWindowAlpha(NativeHandle window, float alpha) {
    Send(AsWindow(window), "setAlphaValue:", alpha);
}

// Tells whether the window as a whole is faded; the system's own opaque flag is not asked.
bool IsNativeWindowOpaque(NativeHandle window) { return Send<double>(AsWindow(window), "alphaValue") == 1; }

NativeHandle GetNativeWindowOwner(NativeHandle window) {
    const id object = AsWindow(window);
    // Windows of the framework, also those of other modules, answer this selector. Other windows
    // only know the parent they are attached to.
    const bool isOurs = Send<bool>(object, "respondsToSelector:", sel_registerName(OwningWindowSelector));
    return Send<id>(object, isOurs ? OwningWindowSelector : "parentWindow");
}

void CloseNativeWindow(NativeHandle window) {
    const CAutoreleasePool pool;
    const id object = AsWindow(window);
    // A child window is attached to its parent, so it is taken off before it closes. Closing may
    // release the window, and therefore nothing is sent to it afterwards.
    Send(Send<id>(object, "parentWindow"), "removeChildWindow:", object);
    Send(object, "close");
}

IWidget* GetNativeWindowContent(NativeHandle window) {
    return GetOrCreateWidgetFor(Send<id>(AsWindow(window), "contentView"));
}

void SetNativeWindowContent(NativeHandle window, NativeHandle widget) {
    const id object = AsWindow(window);
    if (!object) return;
    const CAutoreleasePool pool;
    const id view = AsView(widget);
    // Without a view the window gets an empty one, which drops the former content.
    if (!view) return Send(object, "setContentView:", Make("NSView", "init").Get());
    // Leaving the old parent may give up the last reference to the view, so one is held until the
    // window has it.
    const CRetained alive = CRetained::Share(view);
    // Read before the move, because a window fits its content view to its own size. Afterwards the
    // window is sized to the view instead: a view of 300 by 200 gives a content area of 300 by
    // 200.
    const auto frame = Send<NSRect>(view, "frame");
    Send(view, "removeFromSuperview");
    Send(object, "setContentView:", view);
    Send(object, "setContentSize:", NSSize{frame.width, frame.height});
}

CWindowBase* GetWindowBaseFromNative(NativeHandle window) {
    // Null when no native half is found for the window.
    const auto half = CNativeWindow::Find(AsWindow(window));
    return half ? half->GetOwner() : nullptr;
}

bool IsInNativeActiveWindow(const IWidget& widget) { return IsNativeWindowActive(widget.GetNativeWindow()); }

// The system keeps windows within reach itself, whatever screens there are.
Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle) { return rectangle.origin; }

Core::C2DSize GetRoomOnScreen() {
    // The visible frame leaves out the menu bar and the Dock.
    return RoundSize(Send<NSRect>(SendClass("NSScreen", "mainScreen"), "visibleFrame"));
}

} // namespace Brisk::GUI::Private
