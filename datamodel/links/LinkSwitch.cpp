#include "datamodel/links/LinkSwitch.h"

#include "core/Command.h"

namespace Brisk::DataModel {
namespace {

// More than a collection has items, each of which may change a sum.
constexpr int MaxTurns = 5000;
// Of all links, since new items may bring new links for ever.
constexpr int MaxTurnsOfAll = 250000;

// Those inside each other, on this thread.
thread_local int currentTurns = 0;
thread_local unsigned currentChange = 0;
thread_local int turnsOfAll = 0;

} // namespace

CLinkSwitch::CTurn::CTurn(CLinkSwitch& link) {
    if (currentTurns++ == 0) {
        ++currentChange;
        turnsOfAll = 0;
    }
    if (link.change_ != currentChange) link.turns_ = 0;
    link.change_ = currentChange;
    ++link.turns_;
    ++turnsOfAll;
    if ((link.turns_ <= MaxTurns && turnsOfAll <= MaxTurnsOfAll) || link.isRestless_) return;
    link.isRestless_ = true;
    if (link.restlessCommand_) link.restlessCommand_->Execute();
}

CLinkSwitch::CTurn::~CTurn() { --currentTurns; }

} // namespace Brisk::DataModel
