#pragma once

#include "gui/core/Events.h"
#include "platform/macos/gui/core/ObjectiveC.h"

#include <functional>
#include <utility>

// The system's messages to views and windows, and the framework's events made from them. They live for one
// call.
namespace Brisk::GUI::Private {

class CNativeMessage : public INativeEvent {
public:
    // The default is what the superclass does with the message. The event is an NSEvent, or null.
    CNativeMessage(id receiver, id event, std::function<void()> callDefault)
        : receiver_(receiver), event_(event), callDefault_(std::move(callDefault)) {}

    id GetReceiver() const { return receiver_; }
    id GetNSEvent() const { return event_; }
    // Only the first call counts: one message may reach the end of several chains.
    void CallDefault() {
        if (callDefault_) std::exchange(callDefault_, nullptr)();
    }

private:
    id receiver_;
    id event_;
    std::function<void()> callDefault_;
};

// The types of NSEvent.
enum class EEventType : long {
    LeftMouseDown = 1,
    LeftMouseUp = 2,
    RightMouseDown = 3,
    RightMouseUp = 4,
    MouseMoved = 5,
    LeftMouseDragged = 6,
    RightMouseDragged = 7,
    MouseExited = 9,
    KeyDown = 10,
    KeyUp = 11,
    FlagsChanged = 12,
    ScrollWheel = 22,
    OtherMouseDragged = 27
};

inline EEventType GetType(id event) { return Send<EEventType>(event, "type"); }

// Bits of modifierFlags.
constexpr long ShiftFlag = 0x20000;
constexpr long ControlFlag = 0x40000;
constexpr long OptionFlag = 0x80000;
constexpr long CommandFlag = 0x100000;
constexpr long FunctionKeyFlag = 0x800000;

bool IsModifierDown(id event, EModifier modifier);
EKeyCode TranslateKeyCode(id event);

// The buttons that a view has seen go down.
struct CButtonStates {
    bool left = false;
    bool right = false;
    bool middle = false;
};

class COSXMouseEvent : public virtual IMouseEvent {
public:
    COSXMouseEvent(CNativeMessage& message, CButtonStates buttons) : message_(message), buttons_(buttons) {}

    INativeEvent* GetNativeEvent() const override { return &message_; }
    Core::C2DPoint GetPosition() const override;
    bool IsModifierDown(EModifier modifier) const override {
        return Private::IsModifierDown(message_.GetNSEvent(), modifier);
    }
    bool IsButtonDown(EMouseButton button) const override;
    bool IsAnyButtonDown() const override { return buttons_.left || buttons_.right || buttons_.middle; }

private:
    CNativeMessage& message_;
    CButtonStates buttons_;
};

class COSXMouseWheelEvent : public virtual IMouseWheelEvent {
public:
    explicit COSXMouseWheelEvent(CNativeMessage& message) : message_(message) {}

    INativeEvent* GetNativeEvent() const override { return &message_; }
    int32_t GetDelta() const override {
        return static_cast<int32_t>(Send<double>(message_.GetNSEvent(), "deltaY"));
    }
    bool IsModifierDown(EModifier modifier) const override {
        return Private::IsModifierDown(message_.GetNSEvent(), modifier);
    }

private:
    CNativeMessage& message_;
};

class COSXKeyEvent : public virtual IKeyEvent {
public:
    explicit COSXKeyEvent(CNativeMessage& message) : message_(message) {}

    INativeEvent* GetNativeEvent() const override { return &message_; }
    EKeyCode GetKeyCode() const override { return TranslateKeyCode(message_.GetNSEvent()); }
    int32_t GetCharacter() const override;
    bool IsModifierDown(EModifier modifier) const override {
        return Private::IsModifierDown(message_.GetNSEvent(), modifier);
    }
    int32_t GetRepeatCount() const override { return 1; }

protected:
    CNativeMessage& message_;
};

// A modifier key alone. The system's own processing of the message is not for one of them.
class COSXModifierKeyEvent : public COSXKeyEvent {
public:
    COSXModifierKeyEvent(CNativeMessage& message, EKeyCode code) : COSXKeyEvent(message), code_(code) {}

    INativeEvent* GetNativeEvent() const override { return nullptr; }
    EKeyCode GetKeyCode() const override { return code_; }
    int32_t GetCharacter() const override { return -1; }

private:
    EKeyCode code_;
};

class COSXSizeEvent : public virtual ISizeEvent {
public:
    explicit COSXSizeEvent(Core::C2DSize size) : size_(size) {}
    INativeEvent* GetNativeEvent() const override { return nullptr; }
    Core::C2DSize GetSize() const override { return size_; }

private:
    Core::C2DSize size_;
};

class COSXPositionEvent : public virtual IPositionEvent {
public:
    explicit COSXPositionEvent(Core::C2DPoint position) : position_(position) {}
    INativeEvent* GetNativeEvent() const override { return nullptr; }
    Core::C2DPoint GetPosition() const override { return position_; }

private:
    Core::C2DPoint position_;
};

class COSXOpenEvent : public virtual IWindowCreateEvent {
public:
    explicit COSXOpenEvent(const Core::C2DRectangle& rectangle) : rectangle_(rectangle) {}
    INativeEvent* GetNativeEvent() const override { return nullptr; }
    Core::C2DRectangle GetRect() const override { return rectangle_; }

private:
    Core::C2DRectangle rectangle_;
};

class COSXEnableEvent : public virtual IEnableEvent {
public:
    explicit COSXEnableEvent(bool enabled) : enabled_(enabled) {}
    INativeEvent* GetNativeEvent() const override { return nullptr; }
    bool IsEnabled() const override { return enabled_; }

private:
    bool enabled_;
};

} // namespace Brisk::GUI::Private
