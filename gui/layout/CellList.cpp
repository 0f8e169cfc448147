/*
 * Keeps the entries of a group's children in a std::list, whose nodes stay in place while others
 * come and go, so that the address of an entry's options can be handed out. Whatever takes entries
 * out moves them to a local list, resets the insertion point and cuts the links to the parent
 * before it deletes cells. CEventsHold switches the events of children off and, at the end of its
 * scope, on again.
 */
#include "gui/layout/CellList.h"

#include <algorithm>
#include <iterator>

namespace Brisk::Layout {

CCellList::CEntry& CCellList::Insert(ILayoutCell& cell, const CLayoutOptions& options, int ownershipMode,
                                     IGroupLayoutCell& parent) {
    // The insertion point stays behind the new entry, so cells inserted one after another keep
    // their order.
    CEntry& entry = *entries_.emplace(insertBefore_, &cell, options, ownershipMode);
    cell.SetParent(&parent, &entry.options);
    entry.options.GetChangedEvent().Connect(optionsChanged_);
    return entry;
}

bool CCellList::Remove(ILayoutCell* cell, bool destroy) {
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [cell](const CEntry& entry) { return entry.cell == cell; });
    if (found == entries_.end()) return false;
    std::list<CEntry> removed;
    // The entry lives on in the local list, with the options given to the cell, until the cell has
    // lost its parent.
    removed.splice(removed.end(), entries_, found);
    ++removals_;
    InsertAtEnd();
    cell->SetParent(nullptr, nullptr);
    if (destroy) Destroy(removed);
    return true;
}

void CCellList::ClearAll() {
    // All links first: a cell that is emptied tells its parent.
    const std::list<CEntry> entries = TakeAll();
    for (const CEntry& entry : entries) {
        if (entry.owned) entry.cell->SetLayoutActive(false);
        entry.cell->RemoveAllCells();
    }
    Destroy(entries);
}

bool CCellList::InsertAfter(const ILayoutCell* cell) {
    if (!cell) {
        insertBefore_ = entries_.begin();
        return true;
    }
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [cell](const CEntry& entry) { return entry.cell == cell; });
    if (found == entries_.end()) return false;
    insertBefore_ = std::next(found);
    return true;
}

ILayoutCell* CCellList::GetInsertAfter() const {
    const std::list<CEntry>::const_iterator insertBefore = insertBefore_;
    return insertBefore == entries_.begin() ? nullptr : std::prev(insertBefore)->cell;
}

size_t CCellList::GetCount() const {
    return static_cast<size_t>(
        std::count_if(entries_.begin(), entries_.end(), [](const CEntry& entry) { return !entry.isMark; }));
}

template <class Call>
void CCellList::ForEachCell(Call call) {
    std::vector<ILayoutCell*> cells;
    for (const CEntry& entry : entries_)
        cells.push_back(entry.cell);
    const unsigned removals = removals_;
    for (ILayoutCell* const cell : cells) {
        const auto isCell = [cell](const CEntry& entry) { return entry.cell == cell; };
        // Once something was removed, a cell from the copy may be destroyed and is called only if
        // the list still has it. Cells added during the calls are not visited.
        if (removals == removals_ || std::any_of(entries_.begin(), entries_.end(), isCell)) call(*cell);
    }
}

void CCellList::SetLayoutActive(bool active) {
    ForEachCell([=](ILayoutCell& cell) { cell.SetLayoutActive(active); });
}

void CCellList::SetNotifyEvents(bool notify) {
    ForEachCell([=](ILayoutCell& cell) { cell.SetNotifyEvents(notify); });
}

std::list<CCellList::CEntry> CCellList::TakeAll() {
    std::list<CEntry> entries;
    entries.swap(entries_);
    ++removals_;
    // Swapping lets an iterator follow its node, so the old insertion point could now lead into
    // the local list.
    InsertAtEnd();
    for (const CEntry& entry : entries)
        entry.cell->SetParent(nullptr, nullptr);
    return entries;
}

void CCellList::Destroy(const std::list<CEntry>& entries) {
    for (const CEntry& entry : entries)
        if (entry.owned) delete entry.cell;
}

CEventsHold::~CEventsHold() {
    for (ILayoutCell* cell : cells_)
        cell->SetNotifyEvents(true);
}

void CEventsHold::Add(const CCellList& cells) {
    // Remembers only cells whose events were on, so that the others stay off afterwards.
    for (const CCellList::CEntry& entry : cells)
        if (entry.cell->SetNotifyEvents(false)) cells_.push_back(entry.cell);
}

} // namespace Brisk::Layout
