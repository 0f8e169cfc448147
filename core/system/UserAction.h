#pragma once

namespace Brisk::System {

// Exists while something runs that the user asked for just now: with a mouse button, a key, or a choice in
// a menu or dialog. Skins may do some things only then, such as opening pages and programs.
//
// Whoever hands on an event of the user makes one. Timers and posted commands begin without: they also run
// while a dialog is open. What is posted as a part of the action takes it along, for a few turns of the
// message loop, so that nobody can keep a click for ever:
//
//   posted.Post([turns = CUserAction::GetTurns() - 1] {
//       const CUserAction action(turns);
//       ...
//   });
//
// Each thread has its own.
class CUserAction {
public:
    static constexpr int MaxTurns = 4;

    // Without turns: nothing that the user asked for.
    explicit CUserAction(int turns = MaxTurns);
    CUserAction(const CUserAction&) = delete;
    CUserAction& operator=(const CUserAction&) = delete;
    ~CUserAction();

    static int GetTurns();
    static bool IsRunning() { return GetTurns() > 0; }
    // Another number for each, also without turns: tells what a dialog's message loop runs from the change
    // in which the dialog was opened. 0 outside of all.
    static unsigned GetNumber();

private:
    int previous_;
    unsigned previousNumber_;
};

} // namespace Brisk::System
