#pragma once

#include "core/Command.h"
#include "gui/core/Object.h"

#include <atomic>

namespace Brisk::GUI {

// What native widgets and top-level windows have in common on all systems: their state and their events. Both
// can be set up before their object of the system exists. Queries are answered by that object when there is
// one, else from what was set.
class CObjectRoot : public virtual IObject, public virtual ISystemObject, protected virtual IWindowProc {
public:
    CObjectRoot(const CObjectRoot&) = delete;
    CObjectRoot& operator=(const CObjectRoot&) = delete;

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    // Any thread, as SetVisible.
    void Enable(bool enable) override;
    NativeHandle GetNativeWindow() const override { return calls_.getWindow(native_); }

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    bool IsShown() const override { return calls_.isShown(native_); }
    Core::IEventProvider& GetVisibilityChangedEvent() const override { return visibilityChangedEvent_; }
    void SetPosition(Core::C2DPoint position) override;
    void Offset(Core::C2DVector offset) override;
    Core::C2DPoint GetPosition() const override;
    void BringToFront() override { calls_.bringToFront(native_); }
    void SetFocus(bool focus) override { calls_.setFocus(native_, focus); }
    bool HasFocus() const override { return calls_.hasFocus(native_); }
    Core::IEventProvider& GetFocusChangedEvent() const override { return focusChangedEvent_; }
    void SetAlpha(float alpha) override;
    float GetAlpha() const override { return alpha_; }
    Core::IEventProvider& GetAlphaChangedEvent() const override { return alphaChangedEvent_; }
    Core::TIArgEventProvider<const IEvent&>& GetInputEvent() const override { return inputEvent_; }

    Core::IEventProvider& GetDestroyedEvent() const override { return destroyedEvent_; }
    bool IsCreated() const override { return native_; }
    void SetSize(Core::C2DSize size) override;
    Core::C2DSize GetSize() const override;
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    Core::IEventProvider& GetDeletedEvent() const override { return deletedEvent_; }

protected:
    // The functions of Native.h for this kind of object.
    struct CNativeCalls {
        NativeHandle (*getWindow)(NativeHandle);
        void (*enable)(NativeHandle, bool);
        void (*setVisible)(NativeHandle, bool);
        bool (*isShown)(NativeHandle);
        void (*bringToFront)(NativeHandle);
        void (*setFocus)(NativeHandle, bool);
        bool (*hasFocus)(NativeHandle);
        void (*setPosition)(NativeHandle, Core::C2DPoint);
        void (*offset)(NativeHandle, Core::C2DVector);
        Core::C2DPoint (*getPosition)(NativeHandle);
        void (*setSize)(NativeHandle, Core::C2DSize);
        Core::C2DSize (*getSize)(NativeHandle);
    };

    // The calls are kept by reference.
    explicit CObjectRoot(const CNativeCalls& calls) : calls_(calls) {}

    // Brings a new alpha to the screen.
    virtual void ShowAlpha() = 0;
    // The object of the system has been enabled or disabled, by whomever.
    void OnNativeEnabled(bool enabled);

    // The system's half keeps the state in step with its object and raises the events.
    NativeHandle native_ = nullptr;
    mutable Core::CEventProvider deletedEvent_;
    mutable Core::CEventProvider destroyedEvent_;
    mutable Core::CEventProvider sizeChangedEvent_;
    mutable Core::CEventProvider focusChangedEvent_;
    mutable Core::CEventProvider alphaChangedEvent_;
    mutable Core::CEventProvider enableChangedEvent_;
    mutable Core::CEventProvider visibilityChangedEvent_;
    mutable Core::TArgEventProvider<const IEvent&> inputEvent_;
    std::atomic<bool> enabled_{true};
    std::atomic<bool> visible_{true};
    float alpha_ = 1;
    // Set, or last read from the system. A size of (0, 0) leaves that of a new window to the system.
    mutable Core::C2DSize size_;
    mutable Core::C2DPoint position_;

private:
    void RunOnOwnThread(Core::ICommand& command);
    void OnEnabled();
    void OnShown();

    const CNativeCalls& calls_;
    Core::TCommand<CObjectRoot> enableCommand_{this, &CObjectRoot::OnEnabled};
    Core::TCommand<CObjectRoot> showCommand_{this, &CObjectRoot::OnShown};
};

} // namespace Brisk::GUI
