/*
 * Measures rows and columns of cells, fits them to the size of the table and places them. Changes
 * to the rows or their cells first bring columnCount_ and the insertion point up to date and then
 * call Relayout. Layout starts from natural sizes, applies fractions, then the flex of rows, then
 * that of cells, and places the result. The steps share columnWidths_, rowHeights_ and
 * contentSize_, so each relies on the measurements left by the one before.
 */
#include "gui/layout/TableLayoutCell.h"

#include "gui/layout/LayoutMath.h"

#include <algorithm>
#include <numeric>

namespace Brisk::Layout {

// One row with its own list of cells and its own insertion point. The table owns it through rows_,
// and callers know it only as an ITableLayoutRow.
class CTableLayoutCell::CRow : public ITableLayoutRow {
public:
    CRow(CTableLayoutCell& table, const CTableRowOptions& options)
        : options(options), cells(table.relayout_), table_(table) {}

    // The table destroys this row during the call, so nothing here may use a member afterwards.
    void Remove() override { table_.RemoveRow(this); }

    bool IsCollapsed() const { return options.collapsesWhenEmpty && cells.GetCount() == 0; }

    // Calls `visit` with each displayed cell and its column.
    template <class Visit>
    void ForEachCell(Visit visit) const {
        // Counts displayed cells only: with the second of three cells hidden, the others get
        // columns 0 and 1. PlaceCells counts the same way, and the two must agree.
        size_t column = 0;
        for (const CCellList::CEntry& cell : cells)
            if (cell.cell->GetDisplay()) visit(cell, column++);
    }

    const CTableRowOptions options;
    CCellList cells;

private:
    CTableLayoutCell& table_;
};

CTableLayoutCell::CTableLayoutCell(int32_t width, int32_t height, int32_t hMargin, int32_t vMargin,
                                   int32_t hSpacing, int32_t vSpacing)
    : CBaseGroupLayoutCell({width, height}, {hMargin, vMargin}), spacing_(hSpacing, vSpacing) {}

// Runs while rows_ is still whole, so the flag reaches the cells before the members are destroyed.
// The destructor has to be defined here, where CRow is a complete type.
CTableLayoutCell::~CTableLayoutCell() { CTableLayoutCell::SetLayoutActive(false); }

void CTableLayoutCell::AddRow(const CTableRowOptions& options) {
    // As currentRow_ counts from 1, it is also the index just behind the current row. With 2 of 3
    // rows, the new one goes to index 2 and becomes row 3.
    const auto position = rows_.begin() + static_cast<std::ptrdiff_t>(currentRow_);
    rows_.insert(position, std::make_unique<CRow>(*this, options));
    ++currentRow_;
    Relayout();
}

void CTableLayoutCell::RemoveRow(ITableLayoutRow* row) {
    const size_t found = FindRow(row);
    // An unknown row removes nothing, but the insertion point still moves to the end of the last
    // row.
    if (found == 0) {
        SetCurrentRow(rows_.size());
        return;
    }
    const auto position = rows_.begin() + static_cast<std::ptrdiff_t>(found - 1);
    // The row is kept alive until it has left rows_ and the counters are right again, so its cells
    // are destroyed when the table no longer lists them.
    std::unique_ptr<CRow> removed = std::move(*position);
    rows_.erase(position);
    SetCurrentRow(rows_.size());
    UpdateColumnCount();
    removed.reset();
    Relayout();
}

void CTableLayoutCell::SetRowInsertAfter(ITableLayoutRow* row) {
    // Returning early keeps the insertion point among the row's cells, which SetCurrentRow would
    // move to the end.
    if (GetRowInsertAfter() == row) return;
    const size_t found = FindRow(row);
    SetCurrentRow(found > 0 || !row ? found : rows_.size());
}

ITableLayoutRow* CTableLayoutCell::GetRowInsertAfter() const { return GetCurrentRow(); }

ILayoutOptions* CTableLayoutCell::InsertCell(ILayoutCell* cell, const CLayoutOptions& options,
                                             int ownershipMode) {
    CRow* const row = GetCurrentRow();
    // Tested before the cell is detached, so a refused cell stays with its old parent.
    if (!cell || !row) return nullptr;
    cell->DetachFromParent();
    CCellList::CEntry& entry = row->cells.Insert(*cell, options, ownershipMode, *this);
    // Must come before Relayout, which uses the column of a cell as an index into arrays of
    // columnCount_ entries.
    UpdateColumnCount();
    Relayout();
    return &entry.options;
}

void CTableLayoutCell::RemoveCell(ILayoutCell* cell, bool destroy) {
    for (const std::unique_ptr<CRow>& row : rows_) {
        if (!row->cells.Remove(cell, destroy)) continue;
        UpdateColumnCount();
        Relayout();
        return;
    }
}

void CTableLayoutCell::SetInsertAfter(ILayoutCell* cell) {
    if (!cell) {
        if (CRow* const row = GetCurrentRow()) row->cells.InsertAfter(nullptr);
        return;
    }
    for (size_t i = 0; i < rows_.size(); ++i) {
        if (!rows_[i]->cells.InsertAfter(cell)) continue;
        // The row that holds the cell becomes current, so the next InsertCell goes there. An
        // unknown cell selects the end of the last row instead.
        currentRow_ = i + 1;
        return;
    }
    SetCurrentRow(rows_.size());
}

ILayoutCell* CTableLayoutCell::GetInsertAfter() const {
    const CRow* const row = GetCurrentRow();
    return row ? row->cells.GetInsertAfter() : nullptr;
}

void CTableLayoutCell::RemoveAllCells() {
    CRows removed;
    // Empties the table before the cells go, so the counters and arrays reset below never disagree
    // with rows_ while cells are being destroyed.
    removed.swap(rows_);
    currentRow_ = 0;
    columnCount_ = 0;
    columnWidths_.clear();
    rowHeights_.clear();
    removed.clear();
    Relayout();
}

void CTableLayoutCell::SetLayoutActive(bool active) {
    CBaseGroupLayoutCell::SetLayoutActive(active);
    for (const std::unique_ptr<CRow>& row : rows_)
        row->cells.SetLayoutActive(active);
}

// The cells get the flag even if the table had it already; the result is the earlier state of the
// table alone.
bool CTableLayoutCell::SetNotifyEvents(bool notify) {
    const bool before = CBaseGroupLayoutCell::SetNotifyEvents(notify);
    for (const std::unique_ptr<CRow>& row : rows_)
        row->cells.SetNotifyEvents(notify);
    return before;
}

// `row` may be at most rows_.size(); 0 leaves the table without a current row.
void CTableLayoutCell::SetCurrentRow(size_t row) {
    currentRow_ = row;
    if (row > 0) rows_[row - 1]->cells.InsertAtEnd();
}

// Gives the number counted from 1, or 0 for null and for a row of another table.
size_t CTableLayoutCell::FindRow(const ITableLayoutRow* row) const {
    const auto found =
        std::find_if(rows_.begin(), rows_.end(), [row](const auto& entry) { return entry.get() == row; });
    return found == rows_.end() ? 0 : static_cast<size_t>(found - rows_.begin()) + 1;
}

void CTableLayoutCell::UpdateColumnCount() {
    columnCount_ = 0;
    for (const std::unique_ptr<CRow>& row : rows_)
        columnCount_ = std::max(columnCount_, row->cells.GetCount());
}

// A table without cells keeps the size it had.
void CTableLayoutCell::ComputeContentSize(bool recurse) {
    if (columnCount_ == 0) return;
    columnWidths_.assign(columnCount_, 0);
    // Resized rather than cleared, because the pass without `recurse` must keep the heights that
    // ResizeByFractions gave to rows with a fraction. A fixed height goes before a fraction, and a
    // fraction before the highest cell.
    rowHeights_.resize(rows_.size());
    for (size_t i = 0; i < rows_.size(); ++i) {
        const CTableRowOptions& options = rows_[i]->options;
        int32_t highest = 0;
        rows_[i]->ForEachCell([&](const CCellList::CEntry& cell, size_t column) {
            const Core::C2DSize size = GetContentSize(cell, recurse);
            columnWidths_[column] = std::max(columnWidths_[column], size.width);
            highest = std::max(highest, size.height);
        });
        if (options.height >= 0)
            rowHeights_[i] = ToPixels(options.height);
        else if (options.heightFraction < 0)
            rowHeights_[i] = highest;
        else if (recurse)
            rowHeights_[i] = 0;
    }
    UpdateContentSize();
}

void CTableLayoutCell::MeasureColumns() {
    columnWidths_.assign(columnCount_, 0);
    for (const std::unique_ptr<CRow>& row : rows_)
        row->ForEachCell([&](const CCellList::CEntry& cell, size_t column) {
            columnWidths_[column] = std::max(columnWidths_[column], cell.cell->GetSize().width);
        });
    UpdateContentSize();
}

void CTableLayoutCell::UpdateContentSize() {
    const auto sum = [](const std::vector<int32_t>& extents, size_t count, int32_t spacing, int32_t margin) {
        // Widths 40 and 60 with spacing 5 and margin 10 give 5 + 20 + 100 = 125. The 64-bit start
        // value makes std::accumulate add in 64 bits, and ToSize clamps the sum.
        const int64_t gaps = static_cast<int64_t>(count) - 1;
        return std::accumulate(extents.begin(), extents.end(), gaps * spacing + int64_t{2} * margin);
    };
    const auto rowCount =
        std::count_if(rows_.begin(), rows_.end(), [](const auto& row) { return !row->IsCollapsed(); });
    contentSize_ = ToSize(sum(columnWidths_, columnWidths_.size(), spacing_.width, margins_.width),
                          sum(rowHeights_, static_cast<size_t>(rowCount), spacing_.height, margins_.height));
}

void CTableLayoutCell::Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) {
    layoutPosition_ = layoutPosition;
    SetLayoutPosition(position);

    placement_.Renew();
    CEventsHold hold;
    for (const std::unique_ptr<CRow>& row : rows_)
        hold.Add(row->cells);
    // Room is shared out from the natural sizes, however often the table is laid out.
    ComputeContentSize(true);
    // ComputeContentSize leaves the arrays alone when there are no columns, so they may not match
    // the rows, and the steps below would index past their end.
    if (columnWidths_.size() != columnCount_ || rowHeights_.size() != rows_.size()) return;

    // Measures again without `recurse`, which would set the rows with a fraction back to 0.
    if (ResizeByFractions()) ComputeContentSize(false);
    const bool rowsResized = ResizeRowsByFlex();
    // ResizeCellsByFlex stands first because it has to run even when the rows were resized. It
    // follows the rows since height fractions of cells refer to the final row height.
    if (ResizeCellsByFlex() || rowsResized) MeasureColumns();
    PlaceCells(Move(layoutPosition, GetOffset()));
}

bool CTableLayoutCell::ResizeByFractions() {
    const Core::C2DSize inner = GetInnerSize();
    bool resized = false;
    for (size_t i = 0; i < rows_.size(); ++i) {
        const CTableRowOptions& options = rows_[i]->options;
        if (options.height < 0 && options.heightFraction >= 0) {
            rowHeights_[i] = GetFraction(inner.height, options.heightFraction);
            resized = true;
        }
        rows_[i]->ForEachCell([&](const CCellList::CEntry& cell, size_t) {
            // The width refers to the whole table inside its margins, the height to this row,
            // which is why the row's own fraction is resolved first. `|=` visits each cell, where
            // `||` would stop at the first change.
            resized |= PrepareSize(cell, {inner.width, rowHeights_[i]});
        });
    }
    return resized;
}

bool CTableLayoutCell::ResizeRowsByFlex() {
    // Negative when the content is too high, and then the rows shrink by weight. With 30 to spare
    // and flex 1 and 2, they grow by 10 and 20.
    const int32_t room = GetSize().height - contentSize_.height;
    const float flexSum = std::accumulate(rows_.begin(), rows_.end(), 0.0f,
                                          [](float sum, const auto& row) { return sum + row->options.flex; });
    if (room == 0 || flexSum == 0) return false;
    CShares shares(room, flexSum);
    for (size_t i = 0; i < rows_.size(); ++i)
        rowHeights_[i] = ToPixels(int64_t{rowHeights_[i]} + shares.Take(rows_[i]->options.flex));
    return true;
}

// The greatest flex in a column counts for the column; a cell with less fills its share of it.
bool CTableLayoutCell::ResizeCellsByFlex() {
    std::vector<float> columnFlex(columnCount_, 0.0f);
    for (const std::unique_ptr<CRow>& row : rows_)
        row->ForEachCell([&](const CCellList::CEntry& cell, size_t column) {
            columnFlex[column] = std::max(columnFlex[column], cell.options.GetFlex());
        });
    const float flexSum = std::accumulate(columnFlex.begin(), columnFlex.end(), 0.0f);
    const int32_t room = GetSize().width - contentSize_.width;

    bool resized = false;
    for (size_t i = 0; i < rows_.size(); ++i) {
        // Made anew for each row, so that no rounding remainder passes from one row to the next.
        CShares shares(room, flexSum);
        rows_[i]->ForEachCell([&](const CCellList::CEntry& cell, size_t column) {
            Core::C2DSize size = cell.cell->GetSize();
            const float flex = cell.options.GetFlex();
            // A positive flex means columnFlex is positive too, so the division is defined. In a
            // column 60 wide with columnFlex 2, flexSum 3 and room 90, flex 2 gives 60 + 60 = 120
            // and flex 1 gives 30 + 30 = 60.
            if (flex > 0)
                size.width = Round(static_cast<float>(columnWidths_[column]) * flex / columnFlex[column]) +
                             shares.Take(flex);
            const float height = cell.options.GetHeightFraction();
            if (height >= 0) size.height = GetFraction(rowHeights_[i], height);
            resized |= Resize(*cell.cell, size);
        });
    }
    return resized;
}

void CTableLayoutCell::PlaceCells(Core::C2DPoint origin) {
    const int64_t left = int64_t{origin.x} + margins_.width;
    const int64_t top = int64_t{origin.y} + margins_.height;

    const Core::CLifetime::CWatch placement(placement_);
    // Both heights include the margins, so their difference is the free room alone.
    int64_t y = top + GetAlignedStart(internalAlignment_.second, GetSize().height - contentSize_.height);
    for (size_t i = 0; i < rows_.size(); ++i) {
        if (rows_[i]->IsCollapsed()) continue;
        int64_t x = left + GetAlignedStart(internalAlignment_.first, GetSize().width - contentSize_.width);
        size_t column = 0;
        for (const CCellList::CEntry& cell : rows_[i]->cells) {
            if (!cell.cell->GetDisplay()) {
                // A hidden cell is still laid out, at zero, but uses up no column and does not
                // move x.
                cell.cell->Layout({}, {});
                // The layout of a child may have led to a newer pass over this table; this loop
                // then stops and leaves the rest to it.
                if (placement.IsOver()) return;
                continue;
            }
            const Core::C2DSize size = cell.cell->GetSize();
            const int32_t width = columnWidths_[column++];
            const Core::C2DPoint point =
                ToPoint(x + GetAlignedStart(cell.options.GetHAlign(), width - size.width),
                        y + GetAlignedStart(cell.options.GetVAlign(), rowHeights_[i] - size.height));
            // The published position counts from the row.
            cell.cell->Layout(point, ToPoint(point.x - left, point.y - y));
            if (placement.IsOver()) return;
            // Advances by the width of the column, not of the cell, which keeps the columns of all
            // rows in line.
            x += int64_t{width} + spacing_.width;
        }
        y += int64_t{rowHeights_[i]} + spacing_.height;
    }
}

} // namespace Brisk::Layout
