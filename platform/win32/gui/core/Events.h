#pragma once

#include "gui/core/Events.h"
#include "gui/core/InputTargets.h"
#include "platform/win32/WindowsApi.h"

// Messages of Windows as events of the framework. The typed events read the message when they are asked; none
// outlives its processing.
namespace Brisk::GUI {

// One message on its way through the window it was sent to.
class CWin32NativeEvent : public virtual INativeEvent, public virtual IEvent {
public:
    CWin32NativeEvent(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
        : window(window), message(message), wParam(wParam), lParam(lParam) {}
    // Starts without a result.
    CWin32NativeEvent(const CWin32NativeEvent& source)
        : CWin32NativeEvent(source.window, source.message, source.wParam, source.lParam) {}

    INativeEvent* GetNativeEvent() const override { return const_cast<CWin32NativeEvent*>(this); }

    const HWND window;
    const UINT message;
    const WPARAM wParam;
    const LPARAM lParam;
    // What the sender gets.
    LRESULT result = 0;
    // The window did with it what it does without us.
    bool isProcessed = false;
};

namespace Private {

// Of a framework modifier and back; VK_CONTROL is a key like any other.
int ModifierToVirtualKey(EModifier modifier);
EKeyCode VirtualKeyToKeyCode(WPARAM virtualKey);
bool IsModifierKeyDown(EModifier modifier);

class CWin32Event : public virtual IEvent {
public:
    explicit CWin32Event(CWin32NativeEvent& event) : event_(event) {}
    INativeEvent* GetNativeEvent() const override { return &event_; }

protected:
    // Signed: a captured mouse goes anywhere.
    Core::C2DPoint GetPoint() const {
        return {static_cast<int16_t>(LOWORD(event_.lParam)), static_cast<int16_t>(HIWORD(event_.lParam))};
    }

    CWin32NativeEvent& event_;
};

class CWin32PositionEvent : public CWin32Event, public virtual IPositionEvent {
public:
    using CWin32Event::CWin32Event;
    Core::C2DPoint GetPosition() const override { return GetPoint(); }
};

class CWin32MouseEvent : public CWin32PositionEvent, public virtual IMouseEvent {
public:
    using CWin32PositionEvent::CWin32PositionEvent;
    bool IsModifierDown(EModifier modifier) const override { return IsModifierKeyDown(modifier); }
    bool IsButtonDown(EMouseButton button) const override;
    bool IsAnyButtonDown() const override;
};

class CWin32MouseWheelEvent : public CWin32Event, public virtual IMouseWheelEvent {
public:
    using CWin32Event::CWin32Event;
    int32_t GetDelta() const override { return GET_WHEEL_DELTA_WPARAM(event_.wParam) / WHEEL_DELTA; }
    bool IsModifierDown(EModifier modifier) const override { return IsModifierKeyDown(modifier); }
};

// A key with its character, which the message loop has put into the queue when the key is pressed. Whoever
// uses the key drops the character; otherwise it comes as an event of its own.
class CWin32KeyEvent : public CWin32Event, public virtual IKeyEvent {
public:
    explicit CWin32KeyEvent(CWin32NativeEvent& event);

    EKeyCode GetKeyCode() const override { return code_; }
    int32_t GetCharacter() const override { return character_; }
    bool IsModifierDown(EModifier modifier) const override { return IsModifierKeyDown(modifier); }
    int32_t GetRepeatCount() const override { return LOWORD(event_.lParam); }

    void DropCharacter() const;
    CWin32NativeEvent& GetNativeMessage() const { return event_; }

private:
    int32_t character_ = -1;
    EKeyCode code_;
};

// To the target that wants the key; without one to the next window, where the message loop makes the
// character anew.
void HandOnKey(const CWin32KeyEvent& event, IKeyboardTarget* target, HWND next);

class CWin32HotKeyEvent : public CWin32Event, public virtual IKeyEvent {
public:
    using CWin32Event::CWin32Event;
    EKeyCode GetKeyCode() const override { return VirtualKeyToKeyCode(HIWORD(event_.lParam)); }
    int32_t GetCharacter() const override { return -1; }
    bool IsModifierDown(EModifier modifier) const override;
    int32_t GetRepeatCount() const override { return 1; }
};

class CWin32SizeEvent : public CWin32Event, public virtual ISizeEvent {
public:
    using CWin32Event::CWin32Event;
    Core::C2DSize GetSize() const override { return {GetPoint().x, GetPoint().y}; }
};

class CWin32EnableEvent : public CWin32Event, public virtual IEnableEvent {
public:
    using CWin32Event::CWin32Event;
    bool IsEnabled() const override { return event_.wParam == 1; }
};

class CWin32OpenEvent : public CEvent, public virtual IWindowCreateEvent {
public:
    explicit CWin32OpenEvent(const Core::C2DRectangle& rectangle) : CEvent(nullptr), rectangle_(rectangle) {}
    Core::C2DRectangle GetRect() const override { return rectangle_; }

private:
    Core::C2DRectangle rectangle_;
};

} // namespace Private

} // namespace Brisk::GUI
