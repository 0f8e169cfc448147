#pragma once

#include "gui/core/Window.h"
#include "platform/win32/gui/core/WindowHook.h"

#include <memory>

namespace Brisk::GUI::Private {

// The half of a top-level window that deals with the window of the system. Works as CNativeWidget does.
class CNativeWindow : public CWindowHook {
public:
    CNativeWindow() : CWindowHook(EKind::Window) {}

    // The half of a window, or null.
    static std::shared_ptr<CNativeWindow> Find(HWND window);
    // The child that fills a window, or null.
    static HWND GetContent(HWND window);

    void SetOwner(CWindowBase& owner) { owner_ = &owner; }
    // The framework's window dies. The system's goes, without events.
    void ForgetOwner();
    // Null once the framework's window is gone.
    CWindowBase* GetOwner() const { return owner_; }

    // How a window looks to the system.
    struct CKind {
        const char* classSuffix;
        // Of the background.
        int color;
        DWORD extendedStyle;
    };
    // False when there is no window afterwards.
    bool Create(HWND parent, const CKind& kind);
    void SetContent(HWND content) { content_ = content; }
    // Returns when the window has closed.
    void RunModal();

private:
    static LRESULT CALLBACK ClassProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    CWindow* GetCreatable() const;
    void Unlink() override;

    void ProcessEvent(CWin32NativeEvent& event) override;
    void HandleEvent(CWin32NativeEvent& event);
    void NotifyEvent(CWin32NativeEvent& event);
    void OnCreate(CWin32NativeEvent& event);
    void OnKey(CWin32NativeEvent& event);
    void MoveFocus() const;

    CWindowBase* owner_ = nullptr;
    HWND content_ = nullptr;
    // The user asked for it.
    bool isClosing_ = false;
};

// Changes the size around it.
void SetNativeWindowClientSize(NativeHandle window, Core::C2DSize size);

} // namespace Brisk::GUI::Private
