#pragma once

#include "platform/macos/gui/core/ObjectiveC.h"

// The host's interface library. In a host that runs without one, or without a screen, there is no parent for
// the views of a plug-in either, and everything here answers that there is nothing.
namespace Brisk::GUI::Private {

// The host's NSApplication, or null.
id GetApplication();

// A text that the system keeps under a name, such as NSDefaultRunLoopMode; null while there is no
// application.
id GetSystemText(const char* name);

// The modes in which timers and posted commands must run: also while a dialog is open, a menu is tracked or a
// window is resized.
id GetRunLoopModes();

} // namespace Brisk::GUI::Private
