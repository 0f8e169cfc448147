/*
 * Lays out plain boxes in a table cell and compares their places and the size of the table with
 * fixed figures. The first test runs a list of cases through one loop, which adds the rows, puts
 * cells into the row added last and lays out twice. The others work on the table directly: where
 * new rows and cells go, numbers at the limits of int, and marks that hold a place in a row.
 */
#include "gui/layout/TableLayoutCell.h"

#include "tests/gui/layout/Cells.h"

#include <gtest/gtest.h>

#include <climits>
#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::Layout;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::Align::EHAlign;
using Core::Align::EVAlign;

struct Cell {
    C2DSize size;
    // Cells of one column share its width by flex: where the greatest flex is 2 and the column is
    // 50 wide, a cell with flex 1 gets 50 * 1 / 2 = 25.
    float flex = 0;
    float width = -1;
    // A share of the height of the row, not of the table: 0.5 of a row 30 high gives 15. The
    // content height of such a cell does not count for its row.
    float height = -1;
    bool display = true;
};

struct Row {
    CTableRowOptions options;
    std::vector<Cell> cells;
    std::vector<C2DRectangle> expected;
};

struct Table {
    // Negative follows the content.
    C2DSize size;
    C2DSize margins;
    C2DSize spacing;
    // Used for both directions. With 2 the content goes to the right and the bottom: a box of 10
    // in a width of 50 with a margin of 2 starts at 50 - 2 - 10 = 38.
    int internalAlign = 0;
};

struct Case {
    const char* name;
    Table table;
    std::vector<Row> rows;
    C2DSize expectedSize;
};

// A box smaller than its place is centred and halves are cut off: 5 high in a row of 10 starts at
// (10 - 5) / 2 = 2. In "rows share free height" 30 - 5 - 10 - 5 = 10 is left, so the two rows with
// flex get 5 more each. In "too narrow" the cells with flex shrink to 5, but the plain box below
// keeps the first column at 10.
const Case Cases[] = {
    {"columns and rows",
     {{-1, -1}, {0, 0}, {2, 2}},
     {{{}, {{{10, 5}}, {{30, 5}}}, {{5, 0, 10, 5}, {22, 0, 30, 5}}}, {{}, {{{20, 8}}}, {{0, 7, 20, 8}}}},
     {52, 15}},
    {"hidden cells take no column",
     {{-1, -1}, {1, 1}, {0, 0}},
     {{{}, {{{10, 5}, 0, -1, -1, false}, {{20, 5}}}, {{0, 0, 0, 0}, {1, 1, 20, 5}}},
      {{}, {{{20, 5}}, {{7, 5}}}, {{1, 6, 20, 5}, {21, 6, 7, 5}}}},
     {29, 12}},
    {"fractions",
     {{100, 100}, {10, 10}, {0, 0}},
     {{{0.5f}, {{{5, 5}, 0, 0.25f, 0.5f}}, {{10, 20, 20, 20}}},
      {{-1, 30}, {{{5, 5}, 0, -1, 0.5f}}, {{17, 57, 5, 15}}}},
     {100, 100}},
    {"rows share free height",
     {{10, 30}, {0, 0}, {0, 0}},
     {{{-1, -1, 1}, {{{10, 5}}}, {{0, 2, 10, 5}}},
      {{-1, -1, 0}, {{{10, 10}}}, {{0, 10, 10, 10}}},
      {{-1, 5, 1}, {{{10, 4}, 0, -1, 1}}, {{0, 20, 10, 10}}}},
     {10, 30}},
    {"a fraction of a row that shares free height",
     {{20, 15}, {0, 0}, {0, 0}},
     {{{-1, -1, 1}, {{{10, 5}, 1}}, {{0, 2, 20, 5}}},
      {{-1, -1, 1}, {{{10, 5}, 0, -1, 0.5f}}, {{5, 11, 10, 2}}}},
     {20, 15}},
    {"cells share free width",
     {{60, 5}, {0, 0}, {0, 0}},
     {{{}, {{{20, 5}, 2}, {{10, 5}}}, {{0, 0, 50, 5}, {50, 0, 10, 5}}},
      {{}, {{{20, 5}, 1}}, {{12, 5, 25, 5}}}},
     {60, 5}},
    {"too narrow",
     {{10, 10}, {0, 0}, {0, 0}},
     {{{}, {{{20, 5}, 1}, {{20, 5}, 1}}, {{2, 0, 5, 5}, {10, 0, 5, 5}}}, {{}, {{{10, 5}}}, {{0, 5, 10, 5}}}},
     {10, 10}},
    {"internal end", {{50, 30}, {2, 2}, {0, 0}, 2}, {{{}, {{{10, 10}}}, {{38, 18, 10, 10}}}}, {50, 30}},
};

TEST(TableLayoutCell, PlacesItsCells) {
    for (const Case& test : Cases) {
        SCOPED_TRACE(test.name);
        CTableLayoutCell table(test.table.size.width, test.table.size.height, test.table.margins.width,
                               test.table.margins.height, test.table.spacing.width,
                               test.table.spacing.height);
        table.SetAutoWidth(test.table.size.width < 0);
        table.SetAutoHeight(test.table.size.height < 0);
        table.SetInternalAlignment(
            {static_cast<EHAlign>(test.table.internalAlign), static_cast<EVAlign>(test.table.internalAlign)});
        std::vector<std::pair<CBox*, C2DRectangle>> boxes;
        for (const Row& row : test.rows) {
            table.AddRow(row.options);
            for (size_t i = 0; i < row.cells.size(); ++i) {
                const Cell& cell = row.cells[i];
                CLayoutOptions options;
                options.SetFlex(cell.flex);
                options.SetWidthFraction(cell.width);
                options.SetHeightFraction(cell.height);
                // The table takes ownership through the 1 given to InsertCell, so the plain
                // pointers in boxes are good for as long as it lives.
                auto* const box = new CBox(cell.size);
                box->SetDisplay(cell.display);
                table.InsertCell(box, options, 1);
                boxes.emplace_back(box, row.expected[i]);
            }
        }
        // Laying out again moves nothing.
        for (int pass = 0; pass < 2; ++pass) {
            table.LayoutAt({});
            EXPECT_EQ(table.GetSize(), test.expectedSize);
            for (size_t i = 0; i < boxes.size(); ++i)
                EXPECT_EQ(boxes[i].first->GetPlace(), boxes[i].second) << "cell " << i << ", pass " << pass;
        }
    }
}

TEST(TableLayoutCell, RowsComeAndGo) {
    CTableLayoutCell table(0, 0, 0, 0, 0, 0);
    CBox a({10, 10}), b({10, 10}), c({10, 10}), d({10, 10});
    EXPECT_EQ(table.InsertCell(&a, {}, 0), nullptr) << "no row";
    // From here on the size follows insertions and removals at once, so GetSize is right without a
    // call of LayoutAt.
    table.SetLayoutActive(true);
    table.AddRow({});
    ITableLayoutRow* const first = table.GetRowInsertAfter();
    table.InsertCell(&a, {}, 0);
    table.InsertCell(&b, {}, 0);
    table.AddRow({});
    ITableLayoutRow* const last = table.GetRowInsertAfter();
    table.InsertCell(&c, {}, 0);
    EXPECT_EQ(table.GetSize(), C2DSize(20, 20));

    table.SetRowInsertAfter(nullptr);
    EXPECT_EQ(table.GetRowInsertAfter(), nullptr);
    EXPECT_EQ(table.InsertCell(&d, {}, 0), nullptr);
    // Choosing a cell chooses its row as well. The next cell goes right after it, which moves b
    // from 10 to 20.
    table.SetInsertAfter(&a);
    EXPECT_EQ(table.GetRowInsertAfter(), first);
    table.InsertCell(&d, {}, 0);
    EXPECT_EQ(table.GetSize(), C2DSize(30, 20));
    table.LayoutAt({});
    EXPECT_EQ(d.GetPlace(), C2DRectangle(10, 0, 10, 10));
    EXPECT_EQ(b.GetPlace(), C2DRectangle(20, 0, 10, 10));

    // The boxes were inserted with 0, so they outlive their row, and a may then grow without an
    // effect on the table.
    first->Remove();
    EXPECT_FALSE(a.HasParent());
    a.SetMinSize({12, 12});
    EXPECT_EQ(table.GetSize(), C2DSize(10, 10));
    EXPECT_EQ(table.GetRowInsertAfter(), last);
    EXPECT_EQ(table.GetInsertAfter(), &c);

    table.RemoveCell(&c, true);
    EXPECT_FALSE(c.HasParent());
    EXPECT_EQ(table.GetSize(), C2DSize(10, 10)) << "without cells it keeps its size";
    table.InsertCell(&c, {}, 0);
    table.RemoveAllCells();
    EXPECT_FALSE(c.HasParent());
    EXPECT_EQ(table.GetRowInsertAfter(), nullptr);
}

TEST(TableLayoutCell, SurvivesExtremeNumbers) {
    for (const int value : {INT_MIN, INT_MAX}) {
        CTableLayoutCell table(value, value, value, value, value, value);
        table.SetInternalAlignment({EHAlign::Right, EVAlign::Center});
        std::vector<std::unique_ptr<CBox>> boxes;
        for (int i = 0; i < 300; ++i) {
            // Makes 15 rows of 20 cells. Every third row has a huge height fraction and every
            // second one an extreme fixed height, so both meet in every sixth.
            if (i % 20 == 0) table.AddRow({i % 60 == 0 ? 1e30f : -1, i % 40 == 0 ? value : -1, 1});
            CLayoutOptions options;
            options.SetFlex(static_cast<float>(i % 3));
            boxes.push_back(std::make_unique<CBox>(C2DSize(value, value)));
            table.InsertCell(boxes.back().get(), options, 0);
        }
        table.SetOffset({value, value});
        for (const bool automatic : {true, false}) {
            table.SetAutoSize(automatic);
            table.LayoutAt({});
            for (int pass = 0; pass < 200; ++pass)
                table.Layout({value, value}, {});
        }
        // A sum that wrapped around at INT_MAX would turn the width negative.
        EXPECT_EQ(table.GetSize().width < 0, value < 0);
    }
}

TEST(TableLayoutCell, MarksKeepAPlaceWithoutAColumn) {
    CTableLayoutCell table(0, 0, 0, 0, 5, 0);
    CBox a({10, 10}), b({10, 10}), c({10, 10});
    CPlaceMark early, late;
    table.AddRow({});
    for (ILayoutCell* const cell : std::initializer_list<ILayoutCell*>{&a, &early, &late})
        table.InsertCell(cell, {}, 0);
    // The row becomes a, early, b, late, c, although c is inserted before b: each goes after its
    // own mark and not to the end. The marks add neither width nor spacing, so the columns start
    // at 0, 10 + 5 = 15 and 30.
    for (const auto& [mark, cell] : {std::pair(&late, &c), std::pair(&early, &b)}) {
        table.SetInsertAfter(mark);
        table.InsertCell(cell, {}, 0);
    }
    table.LayoutAt({});
    EXPECT_EQ(table.GetSize(), C2DSize(40, 10));
    EXPECT_EQ(b.GetPlace().origin.x, 15);
    EXPECT_EQ(c.GetPlace().origin.x, 30);
}

} // namespace
