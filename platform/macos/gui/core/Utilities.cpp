/*
 * Implements message boxes, cursors, the mouse position and system colours with AppKit classes.
 * Message boxes are NSAlert panels that run modally while a CModalHeartbeat lives beside them, and
 * a box with a timeout is ended by a command that stops the modal loop. Apart from reading and
 * releasing a cursor, the functions that reach AppKit first check for an application and give up
 * without one.
 */
#include "gui/core/Native.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/ModalHeartbeat.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/Text.h"

#include <algorithm>
#include <iterator>

namespace Brisk::GUI::Private {
namespace {

// The order matters, since the values go to NSAlert as its style numbers: 0 warning, 1
// information, 2 critical.
enum EAlertStyle { WarningAlert, InformationAlert, ErrorAlert };

CRetained MakeAlert(const char* text, const char* title, EAlertStyle style) {
    CRetained alert = Make("NSAlert", "init");
    // An alert shows its message text as the headline and the informative text below it, so the
    // title becomes the message.
    Send(alert.Get(), "setInformativeText:", MakeNSString(text).Get());
    Send(alert.Get(), "setMessageText:", MakeNSString(title).Get());
    Send(alert.Get(), "setAlertStyle:", style);
    return alert;
}

void ShowAlert(const char* text, const char* title, EAlertStyle style) {
    if (!GetApplication()) return;
    const CAutoreleasePool pool;
    const CModalHeartbeat heartbeat;
    Send<long>(MakeAlert(text, title, style).Get(), "runModal");
}

// The code must stay below 1000, where the buttons begin: -1 gives the index -1001, which
// ShowNativeMessageBox turns into -1.
struct CStopModal : Core::ICommand {
    void Execute() override { Send(GetApplication(), "stopModalWithCode:", -1); }
};

EAlertStyle GetStyle(CMessageBoxDescription::EKind kind) {
    switch (kind) {
    case CMessageBoxDescription::EKind::Warning:
        return WarningAlert;
    case CMessageBoxDescription::EKind::Error:
        return ErrorAlert;
    default:
        return InformationAlert;
    }
}

// By kind; the system has no others.
constexpr const char* CursorNames[] = {
    nullptr,
    "pointingHandCursor",
    "crosshairCursor",
    nullptr,
    "resizeUpCursor",
    "resizeLeftRightCursor",
    "resizeLeftRightCursor",
    "resizeUpDownCursor",
    nullptr,
    nullptr,
    "operationNotAllowedCursor",
    nullptr,
    "IBeamCursor",
    "openHandCursor",
};

constexpr const char* ColorNames[] = {"textColor", "textBackgroundColor", "textBackgroundColor"};

} // namespace

void ShowNativeInformationMessage(NativeHandle, const char* text, const char* title) {
    ShowAlert(text, title, InformationAlert);
}

void ShowNativeWarningMessage(NativeHandle, const char* text, const char* title) {
    ShowAlert(text, title, WarningAlert);
}

void ShowNativeErrorMessage(NativeHandle, const char* text, const char* title) {
    ShowAlert(text, title, ErrorAlert);
}

// Returns the index of the pressed button, counted from 0, or -1 after a timeout, without an
// application or for an answer that matches no button.
int ShowNativeMessageBox(const CMessageBoxDescription& description) {
    if (!GetApplication()) return -1;
    const CAutoreleasePool pool;
    const CRetained alert = MakeAlert(description.text, description.title, GetStyle(description.kind));
    const int buttonCount = std::min(description.buttonCount, CMessageBoxDescription::MaxButtons);
    for (int i = 0; i < buttonCount; ++i) {
        const id button =
            Send<id>(alert.Get(), "addButtonWithTitle:", MakeNSString(description.buttons[i]).Get());
        // An alert gives Return to its first button by itself, so a chosen default has to set the
        // key of each button, with an empty one for the others. defaultButton counts from 1: a 2
        // means buttons[1], and 0 leaves the keys to the system.
        if (description.defaultButton > 0)
            Send(button,
                 "setKeyEquivalent:", MakeNSString(i + 1 == description.defaultButton ? "\r" : "").Get());
    }

    CStopModal timeout;
    // Declared after the timeout command, so it is destroyed before the command it may still point
    // to.
    CModalHeartbeat heartbeat;
    if (description.timeout > 0) heartbeat.SetTimeout(description.timeout * 1000, &timeout);
    const long answer = Send<long>(alert.Get(), "runModal");

    constexpr long firstButton = 1000;
    // An alert without added buttons shows one of its own. Whether that answers 0 or 1000, the
    // result is 0; with buttons, 1002 gives 2.
    if (buttonCount == 0 && answer == 0) return 0;
    const long index = answer - firstButton;
    return index >= 0 && index < CMessageBoxDescription::MaxButtons ? static_cast<int>(index) : -1;
}

NativeHandle GetNativeCursor() { return SendClass("NSCursor", "currentCursor"); }

void SetNativeCursor(NativeHandle cursor) {
    if (!GetApplication()) return;
    const id object =
        cursor ? CastToClass(static_cast<id>(cursor), "NSCursor") : SendClass("NSCursor", "arrowCursor");
    // A cursor that is already current is not set again.
    if (object != GetNativeCursor()) Send(object, "set");
}

// Gives back the reference that GetNativeStandardCursor hands to its caller. The cursor from
// GetNativeCursor comes without one, so it must not end up here unless it was retained.
void ReleaseNativeCursor(NativeHandle cursor) { Send(static_cast<id>(cursor), "release"); }

// The system has no files of cursors.
NativeHandle LoadNativeCursorFromFile(const char*) { return nullptr; }

NativeHandle GetNativeStandardCursor(int kind) {
    if (!GetApplication()) return nullptr;
    // A kind outside the table, or one with a null name such as 3, gets the arrow.
    const bool isKnown = kind >= 0 && kind < static_cast<int>(std::size(CursorNames)) && CursorNames[kind];
    return CRetained::Share(SendClass("NSCursor", isKnown ? CursorNames[kind] : "arrowCursor")).Release();
}

Core::C2DPoint GetNativeMousePosition() {
    return GetApplication() ? CSpace::OfScreen().FromMouse(SendClass<NSPoint>("NSEvent", "mouseLocation"))
                            : Core::C2DPoint();
}

Graphics::CRGBColor GetSystemColor(int kind) {
    if (!GetApplication() || kind < 0 || kind >= static_cast<int>(std::size(ColorNames))) return {};
    const CAutoreleasePool pool;
    const id color = SendClass("NSColor", ColorNames[kind]);
    // Named system colours have no components to read until they are converted to an RGB space.
    // The second space is tried only if the first conversion gives null.
    for (const char* const space : {"NSCalibratedRGBColorSpace", "NSDeviceRGBColorSpace"}) {
        const id rgb = Send<id>(color, "colorUsingColorSpaceName:", GetSystemText(space));
        if (!rgb) continue;
        const auto component = [&](const char* name) {
            // Components run from 0 to 1 and the fraction is cut, so 0.5 becomes 127.
            return static_cast<uint8_t>(Send<double>(rgb, name) * 255);
        };
        return {component("redComponent"), component("greenComponent"), component("blueComponent")};
    }
    return {};
}

} // namespace Brisk::GUI::Private
