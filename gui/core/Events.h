#pragma once

#include "core/Geometry.h"

#include <cstdint>

// What the system tells a widget or window. Events are made for one dispatch; receivers never keep them. All
// positions are in the receiver's coordinates. GUI thread only.
namespace Brisk::GUI {

enum class EModifier : int32_t {
    // The Option key on macOS.
    Alt,
    Shift,
    Control
};

enum class EMouseButton : int32_t { Left, Right, Middle, Extra };

enum class EKeyCode : int32_t {
    // IKeyEvent::GetCharacter tells which.
    Character,
    Return,
    Space,
    Tab,
    Escape,
    // These two stand for a change of the modifier.
    Shift,
    Alt,
    Up,
    Down,
    Left,
    Right,
    PageUp,
    PageDown,
    // Forward delete.
    Delete,
    Backspace,
    Other
};

// The system's message behind an event. Each system derives its own; see IWindowProc.
class INativeEvent {
public:
    virtual ~INativeEvent() = default;
};

class IEvent {
public:
    virtual ~IEvent() = default;
    // Null when no message of the system stands behind the event.
    virtual INativeEvent* GetNativeEvent() const = 0;
};

class IPositionEvent : public virtual IEvent {
public:
    virtual Core::C2DPoint GetPosition() const = 0;
};

class IMouseEvent : public virtual IPositionEvent {
public:
    virtual bool IsModifierDown(EModifier modifier) const = 0;
    virtual bool IsButtonDown(EMouseButton button) const = 0;
    virtual bool IsAnyButtonDown() const = 0;
};

class IMouseWheelEvent : public virtual IEvent {
public:
    // Notches, positive when turned away from the user.
    virtual int32_t GetDelta() const = 0;
    virtual bool IsModifierDown(EModifier modifier) const = 0;
};

class IKeyEvent : public virtual IEvent {
public:
    virtual EKeyCode GetKeyCode() const = 0;
    // The low eight bits of the character, signed; -1 when the key made none or several.
    virtual int32_t GetCharacter() const = 0;
    virtual bool IsModifierDown(EModifier modifier) const = 0;
    virtual int32_t GetRepeatCount() const = 0;
};

class ISizeEvent : public virtual IEvent {
public:
    virtual Core::C2DSize GetSize() const = 0;
};

class IEnableEvent : public virtual IEvent {
public:
    virtual bool IsEnabled() const = 0;
};

// The system's view or window was just made.
class IWindowCreateEvent : public virtual IEvent {
public:
    virtual Core::C2DRectangle GetRect() const = 0;
};

namespace Private {

// Carries a message of the system and nothing else.
class CEvent : public virtual IEvent {
public:
    explicit CEvent(INativeEvent* event) : event_(event) {}
    INativeEvent* GetNativeEvent() const override { return event_; }

private:
    INativeEvent* event_;
};

// For what the framework itself has to tell, such as a change of focus.
class CDummyEvent : public CEvent {
public:
    CDummyEvent() : CEvent(nullptr) {}
};

// A mouse event as a child sees it.
class CTranslatedMouseEvent : public virtual IMouseEvent {
public:
    // The offset is the child's negated position.
    explicit CTranslatedMouseEvent(const IMouseEvent& event, Core::C2DVector offset = {})
        : offset_(offset), event_(event) {}

    INativeEvent* GetNativeEvent() const override { return event_.GetNativeEvent(); }
    Core::C2DPoint GetPosition() const override { return event_.GetPosition() + offset_; }
    bool IsModifierDown(EModifier modifier) const override { return event_.IsModifierDown(modifier); }
    bool IsButtonDown(EMouseButton button) const override { return event_.IsButtonDown(button); }
    bool IsAnyButtonDown() const override { return event_.IsAnyButtonDown(); }

private:
    Core::C2DVector offset_;
    const IMouseEvent& event_;
};

} // namespace Private

} // namespace Brisk::GUI
