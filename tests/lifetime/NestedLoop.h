#pragma once

// The message loop inside of a dialog or menu that keeps its caller waiting, or of a control of the system
// that follows the mouse until the button is up.
enum class ENestedLoop { None, Dialog, Menu, Control };

// The innermost one that is running on this thread.
ENestedLoop GetNestedLoop();
// What the user does to end it.
void EndDialog(bool confirm);
// Lets go of the button: in a menu this chooses what lies under the mouse, if anything.
void EndTracking();

// Calls it after that time unless it is set again, in the middle of what runs where the system can. 0 for
// never.
void SetAlarm(int seconds, void (*ring)());
