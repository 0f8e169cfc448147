#include "datamodel/links/LinkSwitch.h"

#include "core/Command.h"
#include "core/LateDestruction.h"

#include <utility>

namespace Brisk::DataModel {
namespace {

// More than a collection has items, each of which may change a sum.
constexpr int MaxTurns = 5000;
// Of all links, since new items may bring new links for ever.
constexpr int MaxTurnsOfAll = 250000;

thread_local unsigned lastChange = 0;

} // namespace

thread_local CLinkSwitch::CChange CLinkSwitch::current_;

CLinkSwitch::CTurn::CTurn(CLinkSwitch& link) : outer_(current_) {
    const unsigned action = Core::CCallFromOutside::GetNumber();
    isOutermost_ = current_.number == 0 || current_.action != action;
    if (isOutermost_) current_ = {++lastChange, action, 0};
    if (link.change_ != current_.number) link.turns_ = 0;
    link.change_ = current_.number;
    ++link.turns_;
    ++current_.turns;
    if ((link.turns_ <= MaxTurns && current_.turns <= MaxTurnsOfAll) || link.isRestless_) return;
    link.isRestless_ = true;
    if (link.restlessCommand_) link.restlessCommand_->Execute();
}

CLinkSwitch::CTurn::~CTurn() {
    if (isOutermost_) current_ = outer_;
}

} // namespace Brisk::DataModel
