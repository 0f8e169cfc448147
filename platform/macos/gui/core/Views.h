#pragma once

#include "gui/core/NativeHandle.h"
#include "platform/macos/gui/core/ObjectiveC.h"

// What the framework's views tell one another, also between modules, and how handles become objects.
namespace Brisk::GUI::Private {

// Null for a handle of another kind, and always in a host without an interface library: what it calls a view
// is then something else.
id AsView(NativeHandle handle);
id AsWindow(NativeHandle handle);

// Views lie at the bottom of their parent when that grows, unless they are moved. The framework moves its
// own.
constexpr char ShouldNotMoveSelector[] = "plvExtShouldNotMoveWhileResize";
constexpr char SetShouldNotMoveSelector[] = "plvExtSetShouldNotMoveWhileResize:";

// The window that a window closes with.
constexpr char OwningWindowSelector[] = "CWindowBase_GetOwningWindow";

// The top left corner stays.
void ResizeWindow(id window, double width, double height);

// Keeps the children of a view, whose height changed, at the same distance from its top.
void MoveChildrenWithTop(id view, double oldHeight, double newHeight);

} // namespace Brisk::GUI::Private
