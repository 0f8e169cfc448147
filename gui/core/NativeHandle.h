#pragma once

namespace Brisk::GUI {

// A view, window, cursor or menu of the system: NSView, NSWindow, NSCursor, NSMenu on macOS; HWND, HCURSOR,
// HMENU on Windows. Null where there is none.
using NativeHandle = void*;

} // namespace Brisk::GUI
