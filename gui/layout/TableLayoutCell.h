#pragma once

#include "gui/layout/GroupLayoutCell.h"

#include <memory>

namespace Brisk::Layout {

class ITableLayoutRow {
public:
    virtual ~ITableLayoutRow() = default;
    // Takes the row out of its table and destroys it.
    virtual void Remove() = 0;
};

struct CTableRowOptions {
    // A share of the room inside the table's margins; negative for none.
    float heightFraction = -1;
    // Negative: as high as its highest cell.
    int32_t height = -1;
    // The row's weight when free height is shared out.
    float flex = 0;
    // The row takes no place, nor spacing, while it has no cells.
    bool collapsesWhenEmpty = false;
};

// Arranges its children in rows and columns. A column is as wide as its widest cell; cells that are not
// displayed take no column. Cells are inserted into the current row: the row before the row insertion point.
// The flex of a cell shares out free width. Fixed places of the options do not count here.
class CTableLayoutCell : public CBaseGroupLayoutCell {
public:
    // The size is the preferred one, which counts when the size does not follow the content.
    CTableLayoutCell(int32_t width, int32_t height, int32_t hMargin, int32_t vMargin, int32_t hSpacing,
                     int32_t vSpacing);
    ~CTableLayoutCell() override;

    // The new row is current.
    void AddRow(const CTableRowOptions& options);
    virtual void RemoveRow(ITableLayoutRow* row);
    // Null for the beginning, where no row is current.
    virtual void SetRowInsertAfter(ITableLayoutRow* row);
    virtual ITableLayoutRow* GetRowInsertAfter() const;

    // Null without a current row.
    ILayoutOptions* InsertCell(ILayoutCell* cell, const CLayoutOptions& options, int ownershipMode) override;
    void RemoveCell(ILayoutCell* cell, bool destroy) override;
    void SetInsertAfter(ILayoutCell* cell) override;
    ILayoutCell* GetInsertAfter() const override;
    // With the rows.
    void RemoveAllCells() override;

    void Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) override;
    void SetLayoutActive(bool active) override;
    bool SetNotifyEvents(bool notify) override;

protected:
    void ComputeContentSize(bool recurse) override;

private:
    class CRow;
    using CRows = std::vector<std::unique_ptr<CRow>>;

    CRow* GetCurrentRow() const { return currentRow_ > 0 ? rows_[currentRow_ - 1].get() : nullptr; }
    // Rows count from 1; 0 is the place before them.
    void SetCurrentRow(size_t row);
    size_t FindRow(const ITableLayoutRow* row) const;
    void UpdateColumnCount();

    // Columns as wide as their cells are now; rows as high as they were made.
    void MeasureColumns();
    void UpdateContentSize();
    bool ResizeByFractions();
    bool ResizeRowsByFlex();
    bool ResizeCellsByFlex();
    void PlaceCells(Core::C2DPoint origin);

    Core::C2DSize spacing_;
    size_t columnCount_ = 0;
    std::vector<int32_t> columnWidths_;
    std::vector<int32_t> rowHeights_;
    CRows rows_;
    size_t currentRow_ = 0;
};

} // namespace Brisk::Layout
