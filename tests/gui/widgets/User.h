/*
 * Stands in for a person at the mouse and keyboard, so that a widget can be tested without a
 * window. CUser wraps the widget in a host, builds an event for each action and hands it to the
 * host's mouse or keyboard target, as a view would. The modifiers are shared by all events of one
 * user. CWatchedParam is the other half: it records what such actions do to a parameter.
 */
#pragma once

#include "datamodel/CaptureParam.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/light/Tree.h"

#include <algorithm>
#include <string>
#include <vector>

namespace Brisk::GUI {

// Somebody who uses one widget, which is the root of a host without a view. Points are in the widget.
class CUser {
public:
    // The widget is held by address, so it has to outlive the user.
    explicit CUser(ILightWidget& widget) : host_(&widget, 0) {}

    // Held until set again.
    std::vector<EModifier> modifiers;

    void Move(Core::C2DPoint point) { Send(&IMouseTarget::OnMouseMove, point, false); }
    void Press(Core::C2DPoint point = {2, 2}) { Send(&IMouseTarget::OnLeftButtonDown, point, true); }
    void Drag(Core::C2DPoint point) { Send(&IMouseTarget::OnMouseDrag, point, true); }
    void Release(Core::C2DPoint point = {2, 2}) { Send(&IMouseTarget::OnLeftButtonUp, point, false); }
    void Click(Core::C2DPoint point = {2, 2}) {
        Press(point);
        Release(point);
    }
    // Sends down, up and then the double click, which reports no button as down and is followed by
    // no further up.
    void DoubleClick(Core::C2DPoint point = {2, 2}) {
        Click(point);
        Send(&IMouseTarget::OnLeftDoubleClick, point, false);
    }
    void PressRight() { Send(&IMouseTarget::OnRightButtonDown, {2, 2}, true); }
    void ReleaseRight() { Send(&IMouseTarget::OnRightButtonUp, {2, 2}, false); }
    void Turn(int notches) { host_.GetMouseTarget().OnMouseWheel(CWheelEvent(*this, notches)); }

    // Whether the widget wanted it.
    bool PressKey(EKeyCode key, int count = 1) {
        return SendKey(&IKeyboardTarget::OnKeyDown, {*this, key, 0, count});
    }
    bool PressKey(char key) {
        return SendKey(&IKeyboardTarget::OnKeyDown, {*this, EKeyCode::Character, key});
    }
    void ReleaseKey(EKeyCode key) { SendKey(&IKeyboardTarget::OnKeyUp, {*this, key}); }
    void ReleaseKey(char key) { SendKey(&IKeyboardTarget::OnKeyUp, {*this, EKeyCode::Character, key}); }
    template <class Key>
    void Type(Key key) {
        // The key may be a code or a character; the overloads sort that out. The release is sent
        // even when the press was not wanted.
        PressKey(key);
        ReleaseKey(key);
    }
    void SetFocus(bool focus) { host_.GetLightWidget()->SetFocus(focus); }

private:
    template <class Base>
    struct TEvent : Base {
        explicit TEvent(const CUser& user) : user(user) {}
        INativeEvent* GetNativeEvent() const override { return nullptr; }
        // Looked up when the widget asks, so the answer follows the user's current list.
        bool IsModifierDown(EModifier modifier) const override {
            return std::count(user.modifiers.begin(), user.modifiers.end(), modifier) > 0;
        }
        const CUser& user;
    };
    struct CMouseEvent : TEvent<IMouseEvent> {
        CMouseEvent(const CUser& user, Core::C2DPoint point, bool down)
            : TEvent(user), point(point), down(down) {}
        Core::C2DPoint GetPosition() const override { return point; }
        // Gives the same answer for whichever button is asked about, so left and right presses
        // differ just by the handler called.
        bool IsButtonDown(EMouseButton) const override { return down; }
        bool IsAnyButtonDown() const override { return down; }
        Core::C2DPoint point;
        bool down;
    };
    struct CWheelEvent : TEvent<IMouseWheelEvent> {
        CWheelEvent(const CUser& user, int notches) : TEvent(user), notches(notches) {}
        int32_t GetDelta() const override { return notches; }
        int notches;
    };
    struct CKeyEvent : TEvent<IKeyEvent> {
        CKeyEvent(const CUser& user, EKeyCode code, char character = 0, int count = 1)
            : TEvent(user), code(code), character(character), count(count) {}
        EKeyCode GetKeyCode() const override { return code; }
        int32_t GetCharacter() const override { return character; }
        int32_t GetRepeatCount() const override { return count; }
        EKeyCode code;
        char character;
        int count;
    };

    // The event is a temporary that ends with this call, so a handler must not keep a reference to
    // it.
    void Send(void (IMouseTarget::*handler)(const IMouseEvent&), Core::C2DPoint point, bool down) {
        (host_.GetMouseTarget().*handler)(CMouseEvent(*this, point, down));
    }
    bool SendKey(void (IKeyboardTarget::*handler)(const IKeyEvent&), const CKeyEvent& event) {
        IKeyboardTarget& target = host_.GetKeyboardTarget();
        // The target is asked first, as it may leave a key to others. An unwanted key reaches no
        // handler, and the caller gets false.
        if (!target.WantsKey(event)) return false;
        (target.*handler)(event);
        return true;
    }

    CTestHost host_;
};

// A parameter from 0 to 1 that writes down what happens to it: b and e for the gestures, v for each change.
class CWatchedParam : public DataModel::Objects::CCaptureParam {
public:
    explicit CWatchedParam(double value = 0, double defaultValue = 0.25) {
        GetInfo().SetMax(1);
        GetInfo().SetDefault(defaultValue);
        SetValue(value);
        // Watching starts after the range, default and first value are set, so a new parameter has
        // an empty log.
        log_.WatchCapture(*this);
    }
    std::string Take() { return log_.Take(); }

private:
    DataModel::CEventLog log_;
};

} // namespace Brisk::GUI
