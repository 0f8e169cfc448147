#pragma once

#include "core/Command.h"
#include "gui/layout/LayoutCell.h"

#include <list>
#include <vector>

namespace Brisk::Layout {

// The children of a group, or of one row of a table, with their options and the point where the next one is
// inserted: at first, and after each removal, the end. A child that leaves is told that it has no parent.
class CCellList {
public:
    struct CEntry {
        CEntry(ILayoutCell* cell, const CLayoutOptions& options, int ownershipMode)
            : cell(cell),
              options(options),
              owned(ownershipMode == 1),
              isMark(dynamic_cast<const CPlaceMark*>(cell)) {}

        ILayoutCell* const cell;
        CLayoutOptions options;
        const bool owned;
        const bool isMark;
    };

    // The command runs after each change of a child's options. It is not owned.
    explicit CCellList(Core::ICommand& optionsChanged) : optionsChanged_(&optionsChanged) {}
    CCellList(const CCellList&) = delete;
    CCellList& operator=(const CCellList&) = delete;
    ~CCellList() { Clear(); }

    CEntry& Insert(ILayoutCell& cell, const CLayoutOptions& options, int ownershipMode,
                   IGroupLayoutCell& parent);
    // False when the cell is not here.
    bool Remove(ILayoutCell* cell, bool destroy);
    // Destroys what it owns.
    void Clear() { Destroy(TakeAll()); }
    // The same, but every cell is emptied first.
    void ClearAll();

    // False when the cell is not here; null is the beginning.
    bool InsertAfter(const ILayoutCell* cell);
    void InsertAtEnd() { insertBefore_ = entries_.end(); }
    ILayoutCell* GetInsertAfter() const;

    void SetLayoutActive(bool active);
    void SetNotifyEvents(bool notify);

    // Without marks.
    size_t GetCount() const;
    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

private:
    // The call may change anything, also the list.
    template <class Call>
    void ForEachCell(Call call);
    std::list<CEntry> TakeAll();
    static void Destroy(const std::list<CEntry>& entries);

    std::list<CEntry> entries_;
    std::list<CEntry>::iterator insertBefore_ = entries_.end();
    Core::ICommand* optionsChanged_;
    unsigned removals_ = 0;
};

// Holds back the events of cells while they are placed.
class CEventsHold {
public:
    CEventsHold() = default;
    CEventsHold(const CEventsHold&) = delete;
    CEventsHold& operator=(const CEventsHold&) = delete;
    // Those that were on tell what changed.
    ~CEventsHold();

    void Add(const CCellList& cells);

private:
    std::vector<ILayoutCell*> cells_;
};

} // namespace Brisk::Layout
