#pragma once

#include "core/CharString.h"
#include "core/Ownership.h"
#include "gui/core/DefaultButtonManager.h"
#include "gui/core/Object.h"

namespace Brisk::GUI {

namespace Private {
class CNativeWindow;
}

// The half of every top-level window that is the same on all systems. As with widgets, what is set before the
// window of the system exists is applied when it is made. Positions are on the screen.
class CWindowRoot : public virtual IWindow, protected virtual IWindowProc {
public:
    CWindowRoot() = default;
    CWindowRoot(const CWindowRoot&) = delete;
    CWindowRoot& operator=(const CWindowRoot&) = delete;
    ~CWindowRoot() override;

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    void Enable(bool enable) override;
    NativeHandle GetNativeWindow() const override;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    bool IsShown() const override;
    Core::IEventProvider& GetVisibilityChangedEvent() const override { return visibilityChangedEvent_; }
    void SetPosition(Core::C2DPoint position) override;
    void Offset(Core::C2DVector offset) override;
    Core::C2DPoint GetPosition() const override;
    void BringToFront() override;
    bool IsTransparent() const override;
    void SetFocus(bool focus) override;
    bool HasFocus() const override;
    Core::IEventProvider& GetFocusChangedEvent() const override { return focusChangedEvent_; }
    void SetAlpha(float alpha) override;
    float GetAlpha() const override { return alpha_; }
    Core::IEventProvider& GetAlphaChangedEvent() const override { return alphaChangedEvent_; }
    Core::TIArgEventProvider<const IEvent&>& GetInputEvent() const override { return inputEvent_; }

    NativeHandle GetNativeHandle() const override { return native_; }
    void ShowOnTop() override;
    Core::IEventProvider& GetClosedByUserEvent() const override { return closedByUserEvent_; }
    Core::IEventProvider& GetMovedEvent() const override { return movedEvent_; }
    void SetTitle(const char* title) override;
    const char* GetTitle() const override;
    IWidget* GetContentWidget() const override;
    void SetContentWidget(IWidget* widget, int ownershipMode) override;
    CDefaultButtonManager& GetDefaultButtonManager() override { return defaultButtons_; }
    void SetCloseOnEscape(bool close) override { closeOnEscape_ = close; }

    void SetSize(Core::C2DSize size) override;
    // (0, 0) while there is no window of the system; the same holds for the client area.
    Core::C2DSize GetSize() const override;
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    void Destroy() override;
    Core::IEventProvider& GetDestroyedEvent() const override { return destroyedEvent_; }
    bool IsCreated() const override { return native_; }
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientRect() const override;
    Core::IEventProvider& GetDeletedEvent() const override { return deletedEvent_; }

    // Makes the client area as large as the content.
    void FitToContent();

protected:
    // The system's half keeps the state in step with the window and raises the events.
    friend class Private::CNativeWindow;

    NativeHandle native_ = nullptr;
    mutable Core::CEventProvider deletedEvent_;
    mutable Core::CEventProvider destroyedEvent_;
    mutable Core::CEventProvider sizeChangedEvent_;
    mutable Core::CEventProvider focusChangedEvent_;
    mutable Core::CEventProvider alphaChangedEvent_;
    mutable Core::CEventProvider enableChangedEvent_;
    mutable Core::CEventProvider visibilityChangedEvent_;
    mutable Core::CEventProvider closedByUserEvent_;
    mutable Core::CEventProvider movedEvent_;
    mutable Core::TArgEventProvider<const IEvent&> inputEvent_;
    mutable Core::CCharString title_;
    bool enabled_ = true;
    // (0, 0) leaves the size of a new window to the system.
    mutable Core::C2DSize size_;
    bool visible_ = true;
    mutable Core::C2DPoint position_;
    float alpha_ = 1;
    bool closeOnEscape_ = false;

private:
    void ReleaseContent();
    void OnContentDeleted();

    Core::TOwnership<IWidget> content_;
    Core::TCommand<CWindowRoot> fitCommand_{this, &CWindowRoot::FitToContent};
    Core::TCommand<CWindowRoot> contentDeletedCommand_{this, &CWindowRoot::OnContentDeleted};
    CDefaultButtonManager defaultButtons_;
};

} // namespace Brisk::GUI
