/*
 * Implements the native widget functions on NSView: geometry, coordinates, focus, stacking and
 * parents. AsView turns a handle into a view, and CSpace converts between the framework's
 * coordinates and those of a view or the screen. The content view of a window is a special case
 * throughout: its position is always zero, it can't be moved, it has no parent, and giving it a
 * size resizes the window. Changing focus can run code that destroys views, so functions that do
 * so retain what they still need.
 */
#include "platform/macos/gui/core/Views.h"

#include "gui/core/Native.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/RuntimeClasses.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace Brisk::GUI::Private {
namespace {

bool IsContentView(id view) { return view && Send<id>(Send<id>(view, "window"), "contentView") == view; }

CSpace GetParentSpace(id view) { return CSpace::Of(Send<id>(view, "superview")); }

void Redraw(id view) { Send(view, "setNeedsDisplay:", true); }

// A view with the selector decides for itself. Any other view is moved only if a widget of the
// framework is known for it.
bool ShouldNotMove(id view) {
    return Send<bool>(view, "respondsToSelector:", sel_registerName(ShouldNotMoveSelector))
               ? Send<bool>(view, ShouldNotMoveSelector)
               : !GetWidgetBaseFromView(view);
}

// The system does the same in the middle of the removal. Who hears of it may destroy all these views.
void TakeFocusFromInside(id view) {
    const id window = Send<id>(view, "window");
    const CRetained focused = CRetained::Share(Send<id>(window, "firstResponder"));
    // The first responder may be the window itself, which is no view and does not know
    // isDescendantOf:, hence the question first. A view counts as its own descendant, so focus on
    // the view itself is taken away as well.
    if (Send<bool>(focused.Get(), "respondsToSelector:", sel_registerName("isDescendantOf:")) &&
        Send<bool>(focused.Get(), "isDescendantOf:", view))
        Send<bool>(window, "makeFirstResponder:", nullptr);
}

// Above the sibling, or above all. Sorting, because a view that is added once more stays where it is.
void Raise(id view, id sibling) {
    const id parent = Send<id>(view, "superview");
    const id children = Send<id>(parent, "subviews");
    const long count = Send<long>(children, "count");
    // The index after which the view belongs. Without a sibling that is the last but one: of 5
    // children, index 3, so the view should be at 4. A sibling that isn't among the children gives
    // NSNotFound, which is too large for the next check and leads to the sorting.
    const long below = sibling ? Send<long>(children, "indexOfObjectIdenticalTo:", sibling) : count - 2;
    // A skin places each of its views, and there may be thousands.
    if (below >= 0 && below < count - 1 && Send<id>(children, "objectAtIndex:", below + 1) == view) return;
    // The wanted rank of each child. With A, V, B, C and V to go above B, the loop skips V at
    // first and gives A 0, B 1, V 2, C 3. A later emplace of V changes nothing, as it already has
    // a rank.
    std::unordered_map<id, size_t> places;
    for (long i = 0; i < count; ++i) {
        const id child = Send<id>(children, "objectAtIndex:", i);
        if (child != view) places.emplace(child, places.size());
        if (child == sibling) places.emplace(view, places.size());
    }
    // Last without that sibling.
    places.emplace(view, places.size());
    // The plus turns the lambda into the plain function pointer that the sort takes. It can't
    // capture, so the ranks travel through the context; they are used only during the call.
    const auto compare = +[](id a, id b, void* context) -> long {
        const auto& places = *static_cast<const std::unordered_map<id, size_t>*>(context);
        const size_t first = places.at(a);
        const size_t second = places.at(b);
        return first < second ? -1 : first > second;
    };
    Send(parent, "sortSubviewsUsingFunction:context:", compare, &places);
    Redraw(parent);
}

} // namespace

id AsView(NativeHandle handle) {
    return handle && GetApplication() ? CastToClass(static_cast<id>(handle), "NSView") : nullptr;
}

// In a view that isn't flipped, y counts from the bottom, so children would drift from the top
// when the height changes. From 100 to 130 the growth is 30, and a child at y 20 goes to 50. A
// flipped view needs none of this.
void MoveChildrenWithTop(id view, double oldHeight, double newHeight) {
    // Heights below 1 count as 1 and fractions are cut: 0 to 20 gives 19, and 10 to 10.6 gives 0
    // and moves nothing.
    const double growth = std::trunc(std::max(newHeight - 1, 0.0) - std::max(oldHeight - 1, 0.0));
    if (growth == 0 || Send<bool>(view, "isFlipped")) return;
    const id children = Send<id>(view, "subviews");
    for (long i = 0; i < Send<long>(children, "count"); ++i) {
        const id child = Send<id>(children, "objectAtIndex:", i);
        if (ShouldNotMove(child)) continue;
        const auto frame = Send<NSRect>(child, "frame");
        Send(child, "setFrameOrigin:", NSPoint{frame.x, frame.y + growth});
        Redraw(child);
    }
}

Core::C2DSize GetNativeWidgetSize(NativeHandle widget) {
    return RoundSize(Send<NSRect>(AsView(widget), "frame"));
}

void SetNativeWidgetSize(NativeHandle widget, Core::C2DSize size) {
    const id view = AsView(widget);
    if (!view) return;
    const auto oldFrame = Send<NSRect>(view, "frame");
    // Built from the old position, so that the upper left corner stays. In a parent that isn't
    // flipped this changes the native y too, which is why the whole frame is set below and not
    // just the size.
    const NSRect frame =
        GetParentSpace(view).ToNative(Core::C2DRectangle(GetNativeWidgetPosition(widget), size));
    const bool isContent = IsContentView(view);
    // These keep their native origin.
    if (isContent || ShouldNotMove(view))
        Send(view, "setFrameSize:", NSSize{frame.width, frame.height});
    else
        Send(view, "setFrame:", frame);
    // A view of the framework, in any module, does the same when it hears of its new frame.
    if (!Send<bool>(view, "respondsToSelector:", sel_registerName(ShouldNotMoveSelector)))
        MoveChildrenWithTop(view, oldFrame.height, frame.height);
    if (isContent) {
        const id window = Send<id>(view, "window");
        // It may have followed its content already.
        const Core::C2DSize windowSize = GetNativeWindowSize(window);
        const Core::C2DSize clientSize = GetNativeWindowClientSize(window);
        // The window gets what its client area lacks. With a window of 300 x 222, a client area of
        // 300 x 200 and a wanted 400 x 250, it becomes 400 x 272; if the client area already has
        // the size, nothing is added.
        ResizeWindow(window, windowSize.width + size.width - clientSize.width,
                     windowSize.height + size.height - clientSize.height);
    }
    Redraw(view);
}

Core::C2DSize GetNativeWidgetClientSize(NativeHandle widget) { return GetNativeWidgetSize(widget); }
Core::C2DRectangle GetNativeWidgetClientRect(NativeHandle widget) {
    return {{}, GetNativeWidgetSize(widget)};
}

Core::C2DPoint GetNativeWidgetPosition(NativeHandle widget) {
    const id view = AsView(widget);
    if (!view || IsContentView(view)) return {};
    return GetParentSpace(view).FromNative(Send<NSRect>(view, "frame")).origin;
}

void SetNativeWidgetPosition(NativeHandle widget, Core::C2DPoint position) {
    const id view = AsView(widget);
    if (!view || IsContentView(view)) return;
    Send(view, "setFrame:",
         GetParentSpace(view).ToNative(Core::C2DRectangle(position, GetNativeWidgetSize(widget))));
    Redraw(view);
}

void OffsetNativeWidget(NativeHandle widget, Core::C2DVector offset) {
    if (offset != Core::C2DVector())
        SetNativeWidgetPosition(widget, GetNativeWidgetPosition(widget) + offset);
}

Core::C2DPoint GetNativeWidgetScreenPosition(NativeHandle widget) {
    return NativeWidgetPointToScreen(widget, {});
}

// Both convert the pixel, for a point lies on the upper edge of its pixel in some views and on the lower one
// in others.

Core::C2DPoint NativeWidgetPointToScreen(NativeHandle widget, Core::C2DPoint point) {
    const id view = AsView(widget);
    const id window = Send<id>(view, "window");
    // Outside a window there is no way to the screen, and the point comes back unchanged.
    if (!window) return point;
    const NSRect pixel = CSpace::Of(view).ToNative(Core::C2DRectangle(point, {1, 1}));
    const auto inWindow = Send<NSRect>(view, "convertRect:toView:", pixel, nullptr);
    // This message converts only a point, so the native origin of the pixel is carried over and
    // its size of 1 x 1 is put back afterwards.
    const auto onScreen = Send<NSPoint>(window, "convertBaseToScreen:", NSPoint{inWindow.x, inWindow.y});
    return CSpace::OfScreen().FromNative(NSRect{onScreen.x, onScreen.y, 1, 1}).origin;
}

Core::C2DPoint NativeScreenToWidget(NativeHandle widget, Core::C2DPoint point) {
    const id view = AsView(widget);
    const id window = Send<id>(view, "window");
    if (!window) return point;
    // The same steps as in NativeWidgetPointToScreen, in reverse: screen, window, view, framework.
    const NSRect onScreen = CSpace::OfScreen().ToNative(Core::C2DRectangle(point, {1, 1}));
    const auto inWindow = Send<NSPoint>(window, "convertScreenToBase:", NSPoint{onScreen.x, onScreen.y});
    const NSRect pixel = {inWindow.x, inWindow.y, 1, 1};
    return CSpace::Of(view).FromNative(Send<NSRect>(view, "convertRect:fromView:", pixel, nullptr)).origin;
}

void SetNativeWidgetVisible(NativeHandle widget, bool visible) {
    Send(AsView(widget), "setHidden:", !visible);
}

bool IsNativeWidgetShown(NativeHandle widget) {
    return !Send<bool>(AsView(widget), "isHiddenOrHasHiddenAncestor");
}

void SetNativeWidgetEnabled(NativeHandle widget, bool enabled) {
    const id view = AsView(widget);
    // A plain NSView has no enabled state, only controls and the like do; others are left as they
    // are.
    if (Send<bool>(view, "respondsToSelector:", sel_registerName("setEnabled:")))
        Send(view, "setEnabled:", enabled);
}

bool IsNativeWidgetOpaque(NativeHandle widget) { return Send<bool>(AsView(widget), "isOpaque"); }

void SetNativeWidgetFocus(NativeHandle widget, bool focus) {
    const id view = AsView(widget);
    const id window = Send<id>(view, "window");
    // Who loses the focus may destroy them.
    const CRetained aliveView = CRetained::Share(view);
    const CRetained aliveWindow = CRetained::Share(window);
    if (focus) {
        Send<bool>(window, "makeFirstResponder:", view);
        Send(window, "makeKeyWindow");
    } else if (NativeWidgetHasFocus(widget)) {
        // Reached only if this widget has the focus, so it isn't taken from another one.
        Send<bool>(window, "makeFirstResponder:", nullptr);
    }
}

bool NativeWidgetHasFocus(NativeHandle widget) {
    const id view = AsView(widget);
    const id window = Send<id>(view, "window");
    const id focus = Send<id>(window, "firstResponder");
    // Each window has a first responder of its own, but only that of the key window gets the
    // typing.
    if (!focus || !Send<bool>(window, "isKeyWindow")) return false;
    // A text field leaves the typing to an editor that all fields share.
    const bool hasEditor = Send<bool>(view, "respondsToSelector:", sel_registerName("currentEditor"));
    // A field that isn't being edited has a null editor, which can't match because a null focus
    // has already returned.
    return focus == view || (hasEditor && Send<id>(view, "currentEditor") == focus);
}

void BringNativeWidgetToFront(NativeHandle widget) { Raise(AsView(widget), nullptr); }

void PlaceNativeWidgetAbove(NativeHandle widget, NativeHandle sibling) {
    Raise(AsView(widget), AsView(sibling));
}

bool NativeWidgetHitTest(NativeHandle widget, Core::C2DPoint point) {
    const id view = AsView(widget);
    // hitTest: expects the point in the coordinates of the superview. It answers with the deepest
    // view there, so a hit on a child counts for the widget too.
    const auto inParent = Send<NSPoint>(view, "convertPoint:toView:", CSpace::Of(view).ToMouse(point),
                                        Send<id>(view, "superview"));
    return Send<id>(view, "hitTest:", inParent);
}

NativeHandle GetNativeParentView(NativeHandle widget) {
    const id view = AsView(widget);
    // Above the content view there is only the window's own frame view, which callers don't get to
    // see.
    return IsContentView(view) ? nullptr : Send<id>(view, "superview");
}

NativeHandle GetNativeWidgetWindow(NativeHandle widget) { return Send<id>(AsView(widget), "window"); }

void SetNativeWidgetParent(NativeHandle widget, NativeHandle parent) {
    const id view = AsView(widget);
    const id newParent = AsView(parent);
    if (!view || !newParent || Send<id>(view, "superview") == newParent) return;
    // Read before the move, because it is relative to the parent. The same numbers are then
    // applied in the new parent, so the widget may land elsewhere on the screen.
    const Core::C2DPoint position = GetNativeWidgetPosition(widget);
    // The old parent may hold the last reference, and removal would then destroy the view before
    // it is added again.
    const CRetained alive = CRetained::Share(view);
    Send(view, "removeFromSuperview");
    Send(newParent, "addSubview:", view);
    SetNativeWidgetPosition(widget, position);
    Redraw(newParent);
}

int GetNativeChildrenCount(NativeHandle widget) {
    return Send<int>(Send<id>(AsView(widget), "subviews"), "count");
}

NativeHandle GetNativeChild(NativeHandle widget, int index) {
    const id children = Send<id>(AsView(widget), "subviews");
    // The range is checked here because objectAtIndex: raises an exception outside it.
    return index >= 0 && index < Send<int>(children, "count") ? Send<id>(children, "objectAtIndex:", index)
                                                              : nullptr;
}

void DestroyNativeWidget(NativeHandle widget) {
    const CAutoreleasePool pool;
    const id view = AsView(widget);
    const CRetained alive = CRetained::Share(view);
    // Has to come while the view is still in its window, through which the focus is found.
    TakeFocusFromInside(view);
    // Asked only after the focus is gone, since whoever hears of that may have changed the parent.
    const id parent = Send<id>(view, "superview");
    // A scroll view must not be left with what it shows.
    if (Send<bool>(parent, "respondsToSelector:", sel_registerName("setDocumentView:")))
        Send(parent, "setDocumentView:", nullptr);
    else
        Send(view, "removeFromSuperview");
}

} // namespace Brisk::GUI::Private
