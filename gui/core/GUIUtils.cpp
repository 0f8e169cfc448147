#include "gui/core/GUIUtils.h"

#include "core/system/FilePath.h"
#include "gui/core/Cursor.h"
#include "gui/core/Native.h"
#include "gui/core/WidgetBase.h"
#include "gui/core/Window.h"

namespace Brisk::GUI::GUIUtils {

Core::C2DPoint ClientToScreen(NativeHandle widget, Core::C2DPoint point) {
    return Private::NativeWidgetPointToScreen(widget, point);
}

Core::C2DPoint ScreenToClient(NativeHandle widget, Core::C2DPoint point) {
    return Private::NativeScreenToWidget(widget, point);
}

void SetWidgetParent(NativeHandle widget, NativeHandle parent) {
    IWidget* const child = Private::GetWidgetBaseFromView(widget);
    IWidget* const newParent = Private::GetWidgetBaseFromView(parent);
    if (child && newParent)
        child->SetParent(*newParent);
    else
        Private::SetNativeWidgetParent(widget, parent);
}

Core::C2DSize GetWidgetSize(NativeHandle widget) {
    const IWidget* const wrapper = Private::GetWidgetBaseFromView(widget);
    return wrapper ? wrapper->GetSize() : Private::GetNativeWidgetSize(widget);
}

void SetWindowAlpha(NativeHandle window, float alpha) {
    if (IWindow* const wrapper = Private::GetWindowBaseFromNative(window))
        wrapper->SetAlpha(alpha);
    else
        Private::SetNativeWindowAlpha(window, alpha);
}

bool IsWindowOpaque(NativeHandle window) {
    const IWindow* const wrapper = Private::GetWindowBaseFromNative(window);
    return wrapper ? !wrapper->IsTransparent() : Private::IsNativeWindowOpaque(window);
}

Core::C2DPoint ConstrainWindowPosition(const Core::C2DRectangle& window) {
    return Private::FitRectInVirtualScreen(window);
}
Core::C2DSize GetLargestWindowSize() { return Private::GetRoomOnScreen(); }

NativeHandle GetNativeHandle(const ICursor& cursor) { return cursor.GetNativeHandle(); }

void ShowInfoMessage(NativeHandle parent, const char* text, const char* title) {
    Private::ShowNativeInformationMessage(parent, text, title);
}

void ShowWarningMessage(NativeHandle parent, const char* text, const char* title) {
    Private::ShowNativeWarningMessage(parent, text, title);
}

void ShowErrorMessage(NativeHandle parent, const char* text, const char* title) {
    Private::ShowNativeErrorMessage(parent, text, title);
}

int ShowMessageBox(const CMessageBoxDescription& description) {
    return Private::ShowNativeMessageBox(description);
}

NativeHandle GetCurrentCursor() { return Private::GetNativeCursor(); }
void SetCurrentCursor(NativeHandle cursor) { Private::SetNativeCursor(cursor); }
Core::C2DPoint GetMousePosition() { return Private::GetNativeMousePosition(); }
NativeHandle LoadCursorFromFile(const char* path) {
    return System::CFilePath::IsFile(path) ? Private::LoadNativeCursorFromFile(path) : nullptr;
}
NativeHandle GetSystemCursor(int kind) { return Private::GetNativeStandardCursor(kind); }
Graphics::CRGBColor GetSystemColor(int kind) { return Private::GetSystemColor(kind); }

} // namespace Brisk::GUI::GUIUtils
