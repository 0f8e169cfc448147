#pragma once

// The message loop inside of a dialog or menu that keeps its caller waiting.
enum class ENestedLoop { None, Dialog, Menu };

// The innermost one that is running on this thread.
ENestedLoop GetNestedLoop();
// What the user does to end it.
void EndDialog(bool confirm);
// Chooses what lies under the mouse, if anything.
void EndMenu();
