#pragma once

#include "core/Geometry.h"
#include "gui/core/NativeHandle.h"
#include "gui/graphics/RGBColor.h"

// What needs the window system, on its own handles. Where a framework object stands behind a handle, that
// object does the work, so that its state and listeners stay in step. GUI thread only.
namespace Brisk::GUI {

class ICursor;

struct CMessageBoxDescription {
    enum class EKind { None, Information, Error, Warning };
    static constexpr int MaxButtons = 4;

    // May be null.
    NativeHandle owner = nullptr;
    const char* text = "";
    const char* title = "";
    EKind kind = EKind::None;
    const char* buttons[MaxButtons] = {};
    int buttonCount = 0;
    // Counts from 1; 0 leaves it to the system.
    int defaultButton = 0;
    // In seconds, after which the box closes by itself; 0 for never. Only on macOS.
    int timeout = 0;
};

namespace GUIUtils {

// Points of a widget and of the screen.
Core::C2DPoint ClientToScreen(NativeHandle widget, Core::C2DPoint point);
Core::C2DPoint ScreenToClient(NativeHandle widget, Core::C2DPoint point);

void SetWidgetParent(NativeHandle widget, NativeHandle parent);
Core::C2DSize GetWidgetSize(NativeHandle widget);
void SetWindowAlpha(NativeHandle window, float alpha);
bool IsWindowOpaque(NativeHandle window);
// Where to put a window of this place and size so that it can be reached.
Core::C2DPoint ConstrainWindowPosition(const Core::C2DRectangle& window);
// The largest window that can be seen as a whole on the main screen.
Core::C2DSize GetLargestWindowSize();
NativeHandle GetNativeHandle(const ICursor& cursor);

// Modal; the parent may be null. Messages are served meanwhile.
void ShowInfoMessage(NativeHandle parent, const char* text, const char* title);
void ShowWarningMessage(NativeHandle parent, const char* text, const char* title);
void ShowErrorMessage(NativeHandle parent, const char* text, const char* title);
// Returns the index of the chosen button; -1 when the box closed without one.
int ShowMessageBox(const CMessageBoxDescription& description);

// What the mouse shows; stays the system's.
NativeHandle GetCurrentCursor();
void SetCurrentCursor(NativeHandle cursor);
// On the screen.
Core::C2DPoint GetMousePosition();

// These two return a cursor that the caller owns; CCursor takes it over. Null when there is none. The kinds:
// 0 arrow, 1 hand, 2 cross, 3 wait, 4 up, 5 all directions, 6 horizontal, 7 vertical, 8 and 9 diagonal, 10
// no, 11 busy, 12 text, 13 open hand. A system may have fewer and show its arrow instead.
NativeHandle LoadCursorFromFile(const char* path);
NativeHandle GetSystemCursor(int kind);

// 0 the text, 1 and 2 the background of text; black for any other.
Graphics::CRGBColor GetSystemColor(int kind);

} // namespace GUIUtils

} // namespace Brisk::GUI
