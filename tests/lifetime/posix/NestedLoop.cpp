/*
 * Recognises and ends the nested run loop of a dialog, menu or tracked control on macOS. The mode
 * of the current run loop tells which kind is running, and the loop is ended by a command or input
 * events sent through the application. The alarm works apart from this, through a signal.
 */
#include "tests/lifetime/NestedLoop.h"

#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Events.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/RuntimeClasses.h"

#include <csignal>

#include <unistd.h>

using namespace Brisk::GUI::Private;

namespace {

void Post(id event) { Send(GetApplication(), "postEvent:atStart:", event, false); }

bool IsEqual(id text, const char* name) { return Send<bool>(text, "isEqual:", GetSystemText(name)); }

// Both menus and dragged controls run in the event tracking mode, so a visible window whose
// content view has an NSMenuView as its last subview tells a menu from a control.
bool IsMenuOpen() {
    const id windows = Send<id>(GetApplication(), "windows");
    for (long i = 0; i < Send<long>(windows, "count"); ++i) {
        const id window = Send<id>(windows, "objectAtIndex:", i);
        const id views = Send<id>(Send<id>(window, "contentView"), "subviews");
        const id view = Send<long>(views, "count") ? Send<id>(views, "lastObject") : nullptr;
        if (Send<bool>(window, "isVisible") && CastToClass(view, "NSMenuView")) return true;
    }
    return false;
}

} // namespace

ENestedLoop GetNestedLoop() {
    const id mode = Send<id>(SendClass("NSRunLoop", "currentRunLoop"), "currentMode");
    if (IsEqual(mode, "NSModalPanelRunLoopMode")) return ENestedLoop::Dialog;
    if (IsEqual(mode, "NSEventTrackingRunLoopMode"))
        return IsMenuOpen() ? ENestedLoop::Menu : ENestedLoop::Control;
    return ENestedLoop::None;
}

void EndDialog(bool confirm) {
    const CAutoreleasePool pool;
    const id window = Send<id>(GetApplication(), "modalWindow");
    // A file dialog only listens to keys while it is the active window.
    const char* const command = confirm ? "ok:" : "cancel:";
    // A window that answers the command gets it directly; for others, Return (13) or Escape (27)
    // is queued as a key press and release.
    if (Send<bool>(window, "respondsToSelector:", sel_registerName(command)))
        return Send(window, command, nullptr);
    const unsigned short character = confirm ? 13 : 27;
    const id text = SendClass("NSString", "stringWithCharacters:length:", &character, 1);
    for (const EEventType type : {EEventType::KeyDown, EEventType::KeyUp})
        Post(SendClass("NSEvent",
                       "keyEventWithType:location:modifierFlags:timestamp:windowNumber:context:characters:"
                       "charactersIgnoringModifiers:isARepeat:keyCode:",
                       type, NSPoint{0, 0}, 0, 0.0, Send<long>(window, "windowNumber"), nullptr, text, text,
                       false, 0));
}

void EndTracking() {
    const CAutoreleasePool pool;
    Post(SendClass(
        "NSEvent",
        "mouseEventWithType:location:modifierFlags:timestamp:windowNumber:context:eventNumber:clickCount:"
        "pressure:",
        EEventType::LeftMouseUp, NSPoint{0, 0}, 0, 0.0, 0, nullptr, 0, 1, 0.0f));
}

void SetAlarm(int seconds, void (*ring)()) {
    static void (*function)();
    // The handler must be a plain function without captures, so the callback travels through a
    // static, set before the handler can run.
    function = ring;
    std::signal(SIGALRM, [](int) { function(); });
    // A new call replaces the pending alarm, and zero seconds cancels it.
    alarm(static_cast<unsigned>(seconds));
}
