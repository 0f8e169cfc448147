#pragma once

#include "core/Command.h"
#include "gui/core/WidgetBase.h"
#include "platform/win32/gui/core/PaintBuffer.h"
#include "platform/win32/gui/core/WindowHook.h"

#include <memory>

namespace Brisk::Graphics {
class CSimple2DRegion;
}

namespace Brisk::GUI {

class CWidget;

namespace Private {

// What a control tells its parent comes back to the control as the number of the message plus this one:
// WM_COMMAND, WM_NOTIFY, WM_CTLCOLOREDIT and WM_CTLCOLORSTATIC, with the same parameters.
constexpr UINT ReflectedMessage = 0xBC00;

// The half of a widget that deals with its window of the system: makes it, and hands what the system tells it
// to the widget. Controls of the system derive from it. What draws it lies in WidgetDrawing.cpp.
//
// A handler may destroy the widget: whoever calls one looks at GetOwner again before going on.
class CNativeWidget : public CWindowHook {
public:
    CNativeWidget() : CWindowHook(EKind::Widget) {}

    // The half of a window, or null.
    static std::shared_ptr<CNativeWidget> Find(HWND window);

    void SetOwner(CWidgetBase& owner) { owner_ = &owner; }
    // The widget dies. Its window goes, without events.
    void ForgetOwner();
    // Null once the widget is gone.
    CWidgetBase* GetOwner() const { return owner_; }

    // What a window of our own can do besides. OpenGL drivers want a device context that stays.
    enum class EClass { Plain, DoubleClicks, OwnDevice };

    // Both are false when there is no window afterwards: the parent is none, or the widget refused.
    bool Create(HWND parent, bool clipChildren, EClass kind = EClass::Plain);
    // A control of the system, with the font of its dialogs. What the widget shows and is comes from its
    // state.
    bool CreateControl(HWND parent, const wchar_t* className, DWORD style, DWORD extendedStyle = 0);
    // Takes over a window that somebody else made, until Unlink.
    void Adopt(HWND window);
    void Unlink() override;

    // The whole window without a rectangle. Whatever transparent lies above it is drawn again, too.
    void Invalidate(const Core::C2DRectangle* rectangle);
    void SetPaintBufferMode(int mode) { buffer_.SetMode(mode); }
    // Whether the Tab key stops here. Remembered until there is a window.
    bool IsTabStop() const;
    void SetTabStop(bool stop);

    bool hasFocus = false;
    bool postsRefresh = false;
    // Whether WM_ERASEBKGND draws the widget: a control that asks its parent for its background sets this
    // around its own drawing.
    bool drawsBackground = false;

protected:
    // Messages that a control does not handle itself go on to the one here.
    virtual void HandleEvent(CWin32NativeEvent& event);
    // The owner, if it makes its own window: adapters do not.
    CWidget* GetWidget() const;

private:
    enum class EFrom { OurClass, SystemClass, SomebodyElse };
    struct CMouseButton;

    static LRESULT CALLBACK ClassProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    static void DrawWithWhatLiesBelow(HWND window, Graphics::IDrawSurface& surface,
                                      const Graphics::CSimple2DRegion& region);
    static void DrawTree(HWND window, Graphics::IDrawSurface& surface,
                         const Graphics::CSimple2DRegion& region);
    static void DrawWindow(HWND window, Graphics::IDrawSurface& surface,
                           const Graphics::CSimple2DRegion& region);
    static void InvalidateAbove(HWND window, const RECT& screenArea);

    void Link(HWND window, EFrom from);
    void Unhook();
    DWORD GetStateStyle() const;
    bool IsTransparentChild() const;
    bool IsEmpty() const;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::CSimple2DRegion& region);
    void InvalidateArea(const Core::C2DRectangle& area);
    void InvalidateAround(const Core::C2DRectangle& area);
    void Refresh();

    void ProcessEvent(CWin32NativeEvent& event) override;
    // Whether the message is finished.
    bool PrepareEvent(CWin32NativeEvent& event);
    void NotifyEvent(CWin32NativeEvent& event);
    bool Reflect(CWin32NativeEvent& event, HWND control);
    void UpdateTopLevelWindow();

    void OnShow();
    void OnPlace(CWin32NativeEvent& event);
    void OnFocus(CWin32NativeEvent& event);
    void OnKey(CWin32NativeEvent& event);
    bool UsesKey(const CWin32NativeEvent& event) const;
    void OnMouseMove(CWin32NativeEvent& event);
    void OnMouseLeave();
    void OnButtonDown(CWin32NativeEvent& event, const CMouseButton& button);
    void OnSecondPress(CWin32NativeEvent& event, const CMouseButton& button);
    void OnButtonUp(CWin32NativeEvent& event, const CMouseButton& button);
    void TakeMouse();
    void OnPaint(CWin32NativeEvent& event);
    bool OnEraseBackground(HDC context);
    bool OnPrint(HDC context);

    CWidgetBase* owner_ = nullptr;
    EFrom from_ = EFrom::OurClass;
    HWND topLevelWindow_ = nullptr;
    Core::C2DRectangle lastPlace_;
    // As wParam of a mouse message has them; those of a second press apart.
    WPARAM pressedButtons_ = 0;
    WPARAM doubleClicks_ = 0;
    bool isTabStop_ = false;
    // Its owner does not want the window that is being made.
    bool isRefused_ = false;
    bool refreshPending_ = false;
    Core::TCommand<CNativeWidget> refreshCommand_{this, &CNativeWidget::Refresh};
    CPaintBuffer buffer_;
};

} // namespace Private

} // namespace Brisk::GUI
