#pragma once

#include "platform/win32/WindowsApi.h"

namespace Brisk::GUI::Private {

// Runs the choice from a menu of the framework that a WM_MENUCOMMAND tells of. False for any other message,
// which is then dispatched as usual.
bool HandleMenuCommand(const MSG& message);

} // namespace Brisk::GUI::Private
