/*
 * Counts the turns that links take within one change on a thread, so that a ring which never
 * settles comes to rest. The outermost CTurn opens a numbered change, and nested ones add to it.
 */
#include "datamodel/links/LinkSwitch.h"

#include "core/Command.h"
#include "core/LateDestruction.h"

#include <utility>

namespace Brisk::DataModel {
namespace {

thread_local unsigned lastChange = 0;

} // namespace

thread_local CLinkSwitch::CChange CLinkSwitch::current_;

CLinkSwitch::CTurn::CTurn(CLinkSwitch& link) : outer_(current_) {
    const unsigned action = Core::CCallFromOutside::GetNumber();
    // A different action number means a nested message loop, whose changes are counted apart until
    // the destructor restores the outer one.
    isOutermost_ = current_.number == 0 || current_.action != action;
    if (isOutermost_) current_ = {++lastChange, action, 0};
    if (link.change_ != current_.number) link.turns_ = 0;
    link.change_ = current_.number;
    ++link.turns_;
    ++current_.turns;
    if (!link.IsResting()) return;
    // Taken out before it runs, so that it executes once and not again on later turns.
    if (Core::ICommand* const command = std::exchange(link.restlessCommand_, nullptr)) command->Execute();
}

CLinkSwitch::CTurn::~CTurn() {
    if (isOutermost_) current_ = outer_;
}

} // namespace Brisk::DataModel
