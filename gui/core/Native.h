#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Object.h"

#include <memory>

// Where the portable half of the interface meets the system's half, which lies in platform/<system>/gui/core.
// There are three seams:
//
// 1. Free functions on handles, below. CWidgetRoot, CWindowRoot, GUIUtils, the iterator and the dialogs call
//    them. A null handle is a missing object: no effect, and 0, false or null as the answer.
//
// 2. Opaque halves. The classes with a view or window of the system are declared once, in the headers
//    here; the members that are not defined in this folder are defined by the system's half. What only one
//    system needs (its class of views, its message processing, its buffers) lives behind one pointer:
//
//      CWidgetBase, CWidget and all native controls   half_, a Private::CNativeWidget
//      CWindowBase, CWindow                           half_, a Private::CNativeWindow
//      CTooltipBase                                   half_, a Private::CNativeTooltip
//
//    Every system defines these classes for itself. It derives from CNativeWidget for each kind of view and
//    hands the new half to the constructor: CButton::CButton() : CWidget(std::make_shared<CNativeButton>()).
//    The constructor of CWidgetBase tells the half its widget; null stands for the plain half. Whatever a
//    control keeps (its click event, its text) lies in its half. CNativeWidget and CNativeWindow are friends
//    of the classes they serve: they keep the state of the root in step with the view and raise its events.
//
//    The half is shared so that it can outlive its widget: a handler may destroy the widget or window whose
//    message is being processed. Message processing keeps the half, and the half knows whether its widget
//    still lives.
//
// 3. INativeMenu, what a menu of the system can do. CMenuBase does the rest.
//
// The neutral classes call back through the virtual operations of CWidget and CWindow: GetGraphics,
// IsPointInside and the heads of the three chains (GetEventsTarget, GetMouseTarget, GetKeyboardTarget), asked
// for at every event. Events that reach CNativeWidgetEventsHandler run the default processing once more: give
// them no native event when it is done already or ends the view.
//
// All of it on the GUI thread.
namespace Brisk::GUI {

class CMenuBase;
class CWidgetBase;
class CWindowBase;

namespace Private {

// Views. Positions and sizes are of the whole view; SetNativeWidgetPosition takes what
// GetNativeWidgetPosition gives. The view that is the content of a window lies at (0, 0), cannot be moved,
// and sizes its window.

Core::C2DSize GetNativeWidgetSize(NativeHandle widget);
// The top left corner stays.
void SetNativeWidgetSize(NativeHandle widget, Core::C2DSize size);
Core::C2DSize GetNativeWidgetClientSize(NativeHandle widget);
Core::C2DRectangle GetNativeWidgetClientRect(NativeHandle widget);
Core::C2DPoint GetNativeWidgetPosition(NativeHandle widget);
void SetNativeWidgetPosition(NativeHandle widget, Core::C2DPoint position);
void OffsetNativeWidget(NativeHandle widget, Core::C2DVector offset);
Core::C2DPoint GetNativeWidgetScreenPosition(NativeHandle widget);
// Unchanged without a view.
Core::C2DPoint NativeWidgetPointToScreen(NativeHandle widget, Core::C2DPoint point);
Core::C2DPoint NativeScreenToWidget(NativeHandle widget, Core::C2DPoint point);

void SetNativeWidgetVisible(NativeHandle widget, bool visible);
// True without a view.
bool IsNativeWidgetShown(NativeHandle widget);
void SetNativeWidgetEnabled(NativeHandle widget, bool enabled);
bool IsNativeWidgetOpaque(NativeHandle widget);
// False takes the focus from the view, if it has it, and gives it to none.
void SetNativeWidgetFocus(NativeHandle widget, bool focus);
bool NativeWidgetHasFocus(NativeHandle widget);
void BringNativeWidgetToFront(NativeHandle widget);
void PlaceNativeWidgetAbove(NativeHandle widget, NativeHandle sibling);
bool NativeWidgetHitTest(NativeHandle widget, Core::C2DPoint point);

// Null for the content of a window.
NativeHandle GetNativeParentView(NativeHandle widget);
NativeHandle GetNativeWidgetWindow(NativeHandle widget);
// Keeps the position.
void SetNativeWidgetParent(NativeHandle widget, NativeHandle parent);
int GetNativeChildrenCount(NativeHandle widget);
// From the bottom up; null for an index without a child.
NativeHandle GetNativeChild(NativeHandle widget, int index);
void DestroyNativeWidget(NativeHandle widget);

// The framework's widget of a view, or null.
CWidgetBase* GetWidgetBaseFromView(NativeHandle view);
// The same, but a view without one gets a CWidgetAdapter. Null for no view, and for one that the
// system does not let us adopt.
IWidget* GetOrCreateWidgetFor(NativeHandle view);

// Windows, on the screen.

Core::C2DSize GetNativeWindowSize(NativeHandle window);
// The top left corner stays.
void SetNativeWindowSize(NativeHandle window, Core::C2DSize size);
Core::C2DSize GetNativeWindowClientSize(NativeHandle window);
Core::C2DRectangle GetNativeWindowClientRect(NativeHandle window);
Core::C2DPoint GetNativeWindowPosition(NativeHandle window);
void SetNativeWindowPosition(NativeHandle window, Core::C2DPoint position);
void OffsetNativeWindow(NativeHandle window, Core::C2DVector offset);

void ShowNativeWindow(NativeHandle window, bool visible);
bool IsNativeWindowVisible(NativeHandle window);
void SetNativeWindowEnabled(NativeHandle window, bool enabled);
// To the front and active.
void ActivateNativeWindow(NativeHandle window);
void ShowNativeWindowOnTop(NativeHandle window);
// False ends the window's being active, if it is.
void SetNativeWindowFocus(NativeHandle window, bool focus);
bool IsNativeWindowActive(NativeHandle window);
void SetNativeWindowTitle(NativeHandle window, const char* title);
void GetNativeWindowText(NativeHandle window, Core::CCharString& title);
void SetNativeWindowAlpha(NativeHandle window, float alpha);
bool IsNativeWindowOpaque(NativeHandle window);
NativeHandle GetNativeWindowOwner(NativeHandle window);
void CloseNativeWindow(NativeHandle window);

// The widget of the view that fills the window; one is made when there is none.
IWidget* GetNativeWindowContent(NativeHandle window);
// Fills the window with the view, whose size the client area takes. Null empties the window.
void SetNativeWindowContent(NativeHandle window, NativeHandle widget);
CWindowBase* GetWindowBaseFromNative(NativeHandle window);

// What GUIUtils offers.

void ShowNativeInformationMessage(NativeHandle parent, const char* text, const char* title);
void ShowNativeWarningMessage(NativeHandle parent, const char* text, const char* title);
void ShowNativeErrorMessage(NativeHandle parent, const char* text, const char* title);
int ShowNativeMessageBox(const CMessageBoxDescription& description);
NativeHandle GetNativeCursor();
void SetNativeCursor(NativeHandle cursor);
// Of a cursor that the next two gave.
void ReleaseNativeCursor(NativeHandle cursor);
NativeHandle LoadNativeCursorFromFile(const char* path);
NativeHandle GetNativeStandardCursor(int kind);
Core::C2DPoint GetNativeMousePosition();
Graphics::CRGBColor GetSystemColor(int kind);
Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle);
// What the system leaves to windows on the main screen.
Core::C2DSize GetRoomOnScreen();

// Whether the widget's window is the one that the user works in.
bool IsInNativeActiveWindow(const IWidget& widget);
inline Core::C2DPoint WidgetPointToScreen(const IWidget& widget, Core::C2DPoint point) {
    return NativeWidgetPointToScreen(widget.GetNativeHandle(), point);
}

// True when the user has chosen a folder. Files: CFileOpenDialog and CFileSaveDialog.
bool RunNativeFolderDialog(const Dialogs::CFileDialogOptions& options, NativeHandle owner,
                           Core::CCharString& path);

// A menu of the system. Every choice is told to CMenuBase::OnItemSelected with the index of the item.
class INativeMenu {
public:
    virtual ~INativeMenu() = default;
    virtual NativeHandle GetHandle() const = 0;
    // The index of the new item, or -1. The command is what the shortcut runs; null without one.
    virtual int AddItem(const char* title, const char* shortcut, Core::ICommand* command) = 0;
    virtual int AddSeparator() = 0;
    virtual int AddSubMenu(const char* title, NativeHandle menu) = 0;
    virtual void RemoveAllItems() = 0;
    virtual void CheckItem(int index, bool checked) = 0;
    virtual void EnableItem(int index, bool enabled) = 0;
    // Shows a popup menu until the user has chosen or dismissed it. The CMenuBase may die meanwhile; this
    // object does not. The choice is told to the menu that has the item, when all have gone: its action may
    // do anything. Returns the item's index there, or -1.
    virtual int Track(NativeHandle widget, Core::C2DPoint screenPoint) = 0;
    // The CMenuBase is gone: tell it nothing more.
    virtual void Detach() = 0;
};

std::shared_ptr<INativeMenu> CreateNativeMenu(CMenuBase& menu, const char* title, bool popup);
// Ends the popup menu that is shown over this widget, if any: the widget goes, and whoever shows the menu is
// still waiting for it.
void EndNativeMenuOver(NativeHandle widget);

} // namespace Private

} // namespace Brisk::GUI
