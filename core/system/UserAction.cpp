#include "core/system/UserAction.h"

#include <utility>

namespace Brisk::System {

namespace {

thread_local int currentTurns = 0;

} // namespace

CUserAction::CUserAction(int turns) : previous_(std::exchange(currentTurns, turns)) {}
CUserAction::~CUserAction() { currentTurns = previous_; }
int CUserAction::GetTurns() { return currentTurns; }

} // namespace Brisk::System
