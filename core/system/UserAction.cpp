/*
 * Thread-local variables describe the innermost action; each object restores its predecessor's
 * values, so objects must end in reverse order.
 */
#include "core/system/UserAction.h"

#include <utility>

namespace Brisk::System {

namespace {

thread_local int currentTurns = 0;
thread_local unsigned currentNumber = 0;
// Not restored at the end, so the next action gets a fresh number.
thread_local unsigned lastNumber = 0;

} // namespace

CUserAction::CUserAction(int turns)
    : previous_(std::exchange(currentTurns, turns)),
      previousNumber_(std::exchange(currentNumber, ++lastNumber)) {}
CUserAction::~CUserAction() {
    currentTurns = previous_;
    currentNumber = previousNumber_;
}
int CUserAction::GetTurns() { return currentTurns; }
unsigned CUserAction::GetNumber() { return currentNumber; }

} // namespace Brisk::System
