#pragma once

#include "gui/core/Window.h"
#include "platform/macos/gui/core/Events.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/ThreadInvoker.h"
#include "platform/macos/gui/core/TimerProvider.h"

#include <memory>
#include <vector>

namespace Brisk::GUI::Private {

// The half of a window that deals with the system's window. Works as CNativeWidget does. A window of the
// system belongs to itself until it is closed.
class CNativeWindow : public std::enable_shared_from_this<CNativeWindow> {
public:
    CNativeWindow();
    ~CNativeWindow();
    CNativeWindow(const CNativeWindow&) = delete;
    CNativeWindow& operator=(const CNativeWindow&) = delete;

    // The half of a window, or null.
    static std::shared_ptr<CNativeWindow> Find(id window);

    void SetOwner(CWindowBase& owner) { owner_ = &owner; }
    // The framework's window dies. The system's closes, without events.
    void ForgetOwner();
    // Null once the framework's window is gone.
    CWindowBase* GetOwner() const { return owner_; }
    // Null before creation.
    id GetWindow() const;

    // The style is a mask of the system. False when there is no window afterwards.
    bool Create(id parent, const char* windowClass, long style);
    void Destroy();
    // This window closes with its parent and never lies below it.
    void SetParent(id parent);
    id GetParent() const;
    // Returns when the window has closed.
    void RunModal();

    COSXTimerProvider timerProvider;
    COSXThreadInvoker threadInvoker;

private:
    // The methods of the window's class.
    struct CMethods;

    // Notifications of a window of the system, for as long as it lives.
    struct CObserver;

    CWindow* GetCreatable() const;
    Class GetWindowClass(const char* superclass) const;
    std::unique_ptr<CObserver> Observe(const char* notification, id window, void (CNativeWindow::*handler)());
    void Unlink();

    void OnKey(CNativeMessage& message);
    void OnActivation();
    void OnResized();
    void OnMoved();
    void OnClosing();
    void OnClosed();
    void NotifyInput(INativeEvent* event);

    CWindowBase* owner_ = nullptr;
    std::vector<std::unique_ptr<CObserver>> observers_;
    std::unique_ptr<CObserver> parentObserver_;
    bool closeRequested_ = false;
    bool isForwardingKey_ = false;
};

} // namespace Brisk::GUI::Private
