#pragma once

#include "gui/core/ChildCreate.h"
#include "gui/core/InputTargets.h"
#include "gui/core/WidgetEventsTarget.h"
#include "gui/core/WindowRoot.h"

#include <memory>

namespace Brisk::GUI {

namespace Private {
class CNativeWindow;
}

// A top-level window with its window of the system, or without one yet. Native.h tells how the two halves
// work together.
class CWindowBase : public CWindowRoot {
public:
    ~CWindowBase() override;

    void SetOwnerWindow(NativeHandle owner) override;
    void Destroy() override;
    System::ITimerProvider& GetTimerProvider() const override;
    System::IThreadInvoker& GetThreadInvoker() const override;

protected:
    friend class Private::CNativeWindow;

    CWindowBase();

    void ProcessDefault(INativeEvent* event) override;

    const std::shared_ptr<Private::CNativeWindow> half_;
};

// A window that makes its window of the system. Derived classes implement Create with one of the creation
// functions and build their content in OnCreate of their events target. Keys that nobody wants go to the
// owner: the host gets what is typed in a dialog of the plug-in.
class CWindow : public CWindowBase, public virtual ICreatableWindow {
public:
    bool CreateInWindow(IWindow& window) override { return Create(window.GetNativeHandle()); }
    bool CreateOnParent(IWidget& parent) override { return Create(parent.GetNativeWindow()); }
    bool CreateOnLightWidget(ILightWidget& parent) override;

    // With a title bar and a close box.
    bool CreateTitledWindow(NativeHandle owner);
    // The same with the background of a dialog, where the system has one.
    bool CreateDialogWindow(NativeHandle owner);
    // With a small title bar, without boxes to zoom and minimise.
    bool CreateUtilityDialog(NativeHandle owner);
    bool CreateUtilityDialogWithoutClose(NativeHandle owner);

    // Returns when the window has closed; the owner takes no input meanwhile. Timers and posted commands keep
    // running, so anything may have happened afterwards. Returns at once without a window of the system.
    void RunModal();
    void CenterOnScreen();

    virtual IWidgetEventsTarget& GetEventsTarget() { return eventsHandler_; }
    virtual IKeyboardTarget& GetKeyboardTarget() { return keyboardTarget_; }

protected:
    friend class Private::CNativeWindow;

    bool HasOwnKeyboardTarget() { return &GetKeyboardTarget() != &keyboardTarget_; }

private:
    CNativeWidgetEventsHandler eventsHandler_{*this};
    CNativeKeyboardTarget keyboardTarget_{*this};
};

class CFrameWindow : public CWindow {
public:
    bool Create(NativeHandle owner) override { return CreateTitledWindow(owner); }
};

} // namespace Brisk::GUI
