/*
 * Checks where layout cells put their children, how changes travel between cells, and who destroys
 * whom. A table of cases holds the arithmetic; RunCase builds each group, lays it out as a row and
 * as a column and compares the places. The other tests build small trees of boxes by hand. An
 * inactive tree waits for an explicit LayoutAt, while after SetLayoutActive(true) a change places
 * the cells again at once. Cells are inserted with 1 when the parent is to destroy them and with 0
 * when the test keeps them.
 */
#include "gui/layout/TableLayoutCell.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/layout/Cells.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <functional>
#include <memory>
#include <utility>

namespace {

using namespace Brisk;
using namespace Brisk::Layout;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::Align::EHAlign;
using Core::Align::EVAlign;
using DataModel::CEventLog;

constexpr float NoFraction = -1;
constexpr int Free = -1000;

// Described for a row. Every case is also run as a column, with all axes exchanged.
struct Child {
    C2DSize size;
    // Share of the spare room that is added to the child's own size. With 50 pixels for children
    // of 10 and 20, flexes of 1 and 3 split the spare 20 into 5 and 15, giving 15 and 35. Missing
    // room is taken away by the same rule.
    float flex = 0;
    // 0, 1 and 2 mean start, middle and end. The number is used for both axes at once, so both
    // enumerations must keep that order.
    int align = 1;
    int x = Free;
    int y = Free;
    // Share of the group inside its margins: 0.5 of a group 100 wide with margins of 10 gives 0.5
    // * 80 = 40. It adds nothing to a group that follows its content.
    float width = NoFraction;
    float height = NoFraction;
    bool display = true;
};

struct Group {
    // Negative follows the content.
    C2DSize size;
    C2DSize margins;
    int spacing = 0;
    ELayoutType type = ELayoutType::Horizontal;
    // Places the children together in the room that is left over: two of 10 and 11 in a width of
    // 50 leave 29, and the middle starts at 29 / 2 = 14.
    int internalAlign = 0;
    // Begins a new line when the next child does not fit: with 60 less two margins of 5, two
    // children of 20 fill 40 of 50 and the third goes below. The lines are a margin apart, so the
    // second starts at 4 + 12 + 4 = 20.
    bool reflow = false;
};

struct Case {
    const char* name;
    Group group;
    std::vector<Child> children;
    C2DSize expectedSize;
    std::vector<C2DRectangle> expected;
};

// Three children that share 40 pixels end at 13.3, 26.7 and 40; rounding these ends gives widths
// of 13, 14 and 13, so no pixel is lost. In a stack each child has the whole room to itself, and
// its flex is measured against the greatest one: with 1 and 2, the first gets half of the spare
// room and the second all of it. A hidden child takes neither room nor spacing, hence 1 + 10 + 2 +
// 10 + 1 = 24.
const Case Cases[] = {
    {"content",
     {{-1, -1}, {5, 5}, 3},
     {{{10, 10}}, {{20, 20}}},
     {43, 30},
     {{5, 10, 10, 10}, {18, 5, 20, 20}}},
    {"margins differ",
     {{-1, -1}, {2, 7}},
     {{{10, 10}, 0, 0}, {{10, 4}, 0, 2}, {{10, 4}, 0, 0}},
     {34, 24},
     {{2, 7, 10, 10}, {12, 13, 10, 4}, {22, 7, 10, 4}}},
    {"empty", {{-1, -1}, {5, 6}, 3}, {}, {10, 0}, {}},
    {"flex",
     {{63, 30}, {5, 5}, 3},
     {{{10, 10}, 1}, {{20, 20}, 3}},
     {63, 30},
     {{5, 10, 15, 10}, {23, 5, 35, 20}}},
    {"flex shares every pixel",
     {{40, 10}, {0, 0}},
     {{{10, 10}, 1}, {{10, 10}, 1}, {{10, 10}, 1}},
     {40, 10},
     {{0, 0, 13, 10}, {13, 0, 14, 10}, {27, 0, 13, 10}}},
    {"flex shrinks",
     {{30, 10}, {0, 0}},
     {{{20, 10}, 1}, {{10, 10}}, {{20, 10}, 1}},
     {30, 10},
     {{0, 0, 10, 10}, {10, 0, 10, 10}, {20, 0, 10, 10}}},
    {"fractions",
     {{100, 50}, {10, 5}},
     {{{7, 7}, 0, 1, Free, Free, 0.5f}, {{7, 7}, 0, 1, Free, Free, NoFraction, 0.25f}},
     {100, 50},
     {{10, 21, 40, 7}, {50, 20, 7, 10}}},
    {"fractions count for nothing",
     {{-1, -1}, {0, 0}},
     {{{30, 30}, 0, 1, Free, Free, 1, 1}, {{20, 10}}},
     {20, 10},
     {{0, 0, 20, 10}, {20, 0, 20, 10}}},
    {"fixed places count from the edge",
     {{60, 40}, {5, 5}, 2},
     {{{10, 10}, 0, 0, 7}, {{10, 10}, 0, 0, Free, 3}},
     {60, 40},
     {{7, 5, 10, 10}, {19, 3, 10, 10}}},
    {"hidden",
     {{-1, -1}, {1, 1}, 2},
     {{{10, 10}}, {{50, 50}, 1, 1, Free, Free, NoFraction, NoFraction, false}, {{10, 10}}},
     {24, 12},
     {{1, 1, 10, 10}, {0, 0, 0, 0}, {13, 1, 10, 10}}},
    {"internal centre",
     {{50, 10}, {0, 0}, 0, ELayoutType::Horizontal, 1},
     {{{10, 10}}, {{11, 10}}},
     {50, 10},
     {{14, 0, 10, 10}, {24, 0, 11, 10}}},
    {"internal end",
     {{50, 10}, {3, 0}, 0, ELayoutType::Horizontal, 2},
     {{{10, 10}}},
     {50, 10},
     {{37, 0, 10, 10}}},
    {"reflow",
     {{60, -1}, {5, 4}, 0, ELayoutType::Horizontal, 0, true},
     {{{20, 10}, 0, 0}, {{20, 12}, 0, 0}, {{20, 10}, 0, 0}, {{20, 10}, 0, 0}},
     {60, 34},
     {{5, 4, 20, 10}, {25, 4, 20, 12}, {5, 20, 20, 10}, {25, 20, 20, 10}}},
    {"reflow shares out each line",
     {{60, 20}, {0, 0}, 10, ELayoutType::Horizontal, 0, true},
     {{{20, 10}, 1}, {{20, 10}}, {{5, 5}, 0, 1, Free, Free, NoFraction, NoFraction, false}, {{40, 10}, 1}},
     {60, 20},
     {{0, 0, 30, 10}, {40, 0, 20, 10}, {0, 0, 0, 0}, {0, 10, 60, 10}}},
    {"stack",
     {{-1, -1}, {5, 5}, 9, ELayoutType::Stack},
     {{{10, 10}, 0, 0}, {{31, 20}}, {{5, 5}, 0, 2}, {{30, 5}, 0, 0, 20, 1}},
     {55, 30},
     {{5, 5, 10, 10}, {12, 5, 31, 20}, {45, 20, 5, 5}, {20, 1, 30, 5}}},
    {"stack flex",
     {{50, 40}, {5, 5}, 0, ELayoutType::Stack},
     {{{20, 10}, 1}, {{10, 10}, 2}},
     {50, 40},
     {{10, 10, 30, 20}, {5, 5, 40, 30}}},
};

C2DSize Turn(C2DSize size) { return {size.height, size.width}; }

void RunCase(const Case& test, bool turned) {
    SCOPED_TRACE(test.name);
    SCOPED_TRACE(turned ? "column" : "row");
    const auto turn = [turned](C2DSize size) { return turned ? Turn(size) : size; };
    const C2DSize size = turn(test.group.size);
    const C2DSize margins = turn(test.group.margins);
    // A stack has no direction, so when turned it keeps its type and only its numbers change
    // places.
    const ELayoutType type =
        turned && test.group.type == ELayoutType::Horizontal ? ELayoutType::Vertical : test.group.type;

    CGroupLayoutCell group(size, margins.width, margins.height, test.group.spacing, type);
    group.SetAutoWidth(size.width < 0);
    group.SetAutoHeight(size.height < 0);
    group.SetReflow(test.group.reflow);
    group.SetInternalAlignment(
        {static_cast<EHAlign>(test.group.internalAlign), static_cast<EVAlign>(test.group.internalAlign)});
    std::vector<CBox*> boxes;
    for (const Child& child : test.children) {
        CLayoutOptions options;
        options.SetFlex(child.flex);
        options.SetHAlign(static_cast<EHAlign>(child.align));
        options.SetVAlign(static_cast<EVAlign>(child.align));
        const int x = turned ? child.y : child.x;
        const int y = turned ? child.x : child.y;
        if (x != Free) options.SetHPosition(x);
        if (y != Free) options.SetVPosition(y);
        options.SetWidthFraction(turned ? child.height : child.width);
        options.SetHeightFraction(turned ? child.width : child.height);
        boxes.push_back(new CBox(turn(child.size)));
        boxes.back()->SetDisplay(child.display);
        group.InsertCell(boxes.back(), options, 1);
    }

    // The place of the group moves all, but not the published positions.
    for (const C2DPoint at : {C2DPoint(0, 0), C2DPoint(100, 200)}) {
        group.LayoutAt(at);
        EXPECT_EQ(group.GetSize(), turn(test.expectedSize));
        for (size_t i = 0; i < boxes.size(); ++i) {
            SCOPED_TRACE(i);
            const C2DRectangle& row = test.expected[i];
            C2DRectangle expected = turned ? C2DRectangle({row.origin.y, row.origin.x}, Turn(row.size)) : row;
            // The published position leaves out the margins and the place of the group: as a row,
            // the first box of the first case is at (5, 10) and publishes (0, 5), also when the
            // group lies at (100, 200).
            const C2DPoint published(expected.origin.x - margins.width, expected.origin.y - margins.height);
            if (test.children[i].display) {
                expected.Offset({at.x, at.y});
                EXPECT_EQ(boxes[i]->GetPosition(), published);
            }
            EXPECT_EQ(boxes[i]->GetPlace().origin, expected.origin);
            EXPECT_EQ(boxes[i]->GetPlace().size, expected.size);
        }
    }
}

TEST(GroupLayoutCell, PlacesItsChildren) {
    for (const Case& test : Cases)
        for (const bool turned : {false, true})
            RunCase(test, turned);
}

TEST(GroupLayoutCell, InsertsAtTheInsertionPoint) {
    CGroupLayoutCell group(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CBox a({1, 1}), b({1, 1}), c({1, 1}), d({1, 1}), stranger({1, 1});
    EXPECT_EQ(group.GetInsertAfter(), nullptr);
    EXPECT_EQ(group.InsertCell(nullptr, {}, 0), nullptr);
    group.InsertCell(&a, {}, 0);
    // Null means the front, so b comes before a. Each insertion then moves the point to the new
    // cell, which puts c behind b: b, c, a.
    group.SetInsertAfter(nullptr);
    group.InsertCell(&b, {}, 0);
    group.InsertCell(&c, {}, 0);
    EXPECT_EQ(group.GetInsertAfter(), &c);
    // For a cell that is not in the group the last child is taken instead, here a.
    group.SetInsertAfter(&stranger);
    EXPECT_EQ(group.GetInsertAfter(), &a);
    group.SetInsertAfter(&b);
    // The stranger is not in the group, so nothing is destroyed, but the insertion point goes back
    // to the end: d is expected behind a and not behind b.
    group.RemoveCell(&stranger, true);
    group.InsertCell(&d, {}, 0);

    group.LayoutAt({});
    EXPECT_EQ(b.GetPosition().x, 0);
    EXPECT_EQ(c.GetPosition().x, 1);
    EXPECT_EQ(a.GetPosition().x, 2);
    EXPECT_EQ(d.GetPosition().x, 3);
}

std::string Sort(std::string text) {
    std::sort(text.begin(), text.end());
    return text;
}

TEST(GroupLayoutCell, ChangesClimbAsFarAsSizesChange) {
    CGroupLayoutCell root(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CGroupLayoutCell row(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CBox first({10, 10}), second({10, 10}), last({10, 10});
    row.InsertCell(&first, {}, 0);
    ILayoutOptions* const options = row.InsertCell(&second, {}, 0);
    root.InsertCell(&row, {}, 0);
    root.InsertCell(&last, {}, 0);
    EXPECT_EQ(last.GetPlace(), C2DRectangle(0, 0, 0, 0)) << "inactive cells wait";
    root.SetLayoutActive(true);
    EXPECT_EQ(last.GetPlace(), C2DRectangle(20, 0, 10, 10));

    CEventLog log;
    log.Watch(root.GetSizeChangedEvent(), 'R');
    log.Watch(row.GetSizeChangedEvent(), 'r');
    log.Watch(second.GetPositionChangedEvent(), 'p');
    log.Watch(last.GetPositionChangedEvent(), 'l');

    // The row grows from 20 to 25, so second moves from 10 to 15 and last from 20 to 25. The
    // height of -1 sets no limit.
    first.SetMinSize({15, -1});
    EXPECT_EQ(last.GetPlace().origin.x, 25);
    EXPECT_EQ(Sort(log.Take()), "Rlpr") << "each once";

    options->SetVPosition(0);
    EXPECT_EQ(log.Take(), "") << "where it is anyway";
    row.SetSpacing(2);
    EXPECT_EQ(Sort(log.Take()), "Rlpr");
    row.SetSpacing(2);
    first.SetMinSize({15, -1});
    first.SetOffset({});
    EXPECT_EQ(log.Take(), "");

    first.SetDisplay(false);
    EXPECT_EQ(second.GetPlace().origin.x, 0);
    EXPECT_EQ(last.GetPlace().origin.x, 10);
    row.SetDisplay(false);
    EXPECT_TRUE(second.GetDisplay());
    EXPECT_FALSE(second.IsDisplayed());
    EXPECT_EQ(root.GetSize(), C2DSize(10, 10));
}

TEST(GroupLayoutCell, SizesKeepFixedDimensionsAndLimits) {
    CBox box({0, 0});
    box.SetMaxSize({40, -1});
    // The minimum wins when the two contradict each other, hence 60 and not 40.
    box.SetMinSize({60, -1});
    box.SetSize({50, 50});
    EXPECT_EQ(box.GetSize(), C2DSize(60, 50));
    box.SetFixedWidth({5, 7});
    EXPECT_EQ(box.GetSize(), C2DSize(5, 50)) << "what is imposed has no limits";
    box.SetMinSize({-1, -1});
    box.SetSize({10, 20});
    EXPECT_EQ(box.GetSize(), C2DSize(5, 20));
    box.SetFixedSize({70, 8});
    // SetSize does not replace the imposed 70 by 10 but applies the maximum of 40 to it.
    box.SetSize({10, 20});
    EXPECT_EQ(box.GetSize(), C2DSize(40, 8));
}

TEST(GroupLayoutCell, ImposedSizesReachTheParent) {
    CGroupLayoutCell row(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CBox first({10, 10}), second({10, 10});
    row.InsertCell(&first, {}, 0);
    row.InsertCell(&second, {}, 0);
    row.SetLayoutActive(true);
    first.SetFixedWidth({30, 0});
    EXPECT_EQ(second.GetPlace().origin.x, 30);
    row.SetLayoutActive(false);
    // While the layout is inactive the change is kept, and second moves to 50 only when it is
    // activated again.
    first.SetFixedWidth({50, 0});
    EXPECT_EQ(second.GetPlace().origin.x, 30);
    row.SetLayoutActive(true);
    EXPECT_EQ(second.GetPlace().origin.x, 50);
}

// Counts its living instances.
class CMortal : public CGroupLayoutCell {
public:
    explicit CMortal(int& alive) : CGroupLayoutCell(5, 5, 0, 0, 0, ELayoutType::Vertical), alive_(alive) {
        ++alive_;
    }
    ~CMortal() override { --alive_; }

private:
    int& alive_;
};

TEST(GroupLayoutCell, DestroysWhatItOwnsAndLetsGoOfTheRest) {
    int alive = 0;
    CMortal survivor(alive);
    auto group = std::make_unique<CGroupLayoutCell>(0, 0, 0, 0, 0, ELayoutType::Vertical);
    // Makes eight living cells: three children with a child each, the survivor, and a child that
    // the survivor owns.
    const auto fill = [&] {
        for (int i = 0; i < 3; ++i) {
            auto* const child = new CMortal(alive);
            group->InsertCell(child, {}, 1);
            child->InsertCell(new CMortal(alive), {}, 1);
        }
        group->InsertCell(&survivor, {}, 0);
        survivor.InsertCell(new CMortal(alive), {}, 1);
        group->SetLayoutActive(true);
    };
    // The spacing has to differ from the old one, as setting the same value again changes nothing
    // and so would test nothing.
    const auto expectSurvivor = [&] {
        EXPECT_FALSE(survivor.HasParent());
        // Would read the options that are gone.
        survivor.SetSpacing(survivor.GetSpacing() + 1);
    };

    fill();
    EXPECT_EQ(alive, 8);
    group->RemoveAllCells();
    EXPECT_EQ(alive, 1) << "all are emptied";
    expectSurvivor();

    fill();
    // The flag asks for destruction, but the group does not own the survivor and only lets it go,
    // with its child still in place.
    group->RemoveCell(&survivor, true);
    expectSurvivor();
    auto* const owned = new CMortal(alive);
    group->InsertCell(owned, {}, 1);
    group->RemoveCell(owned, false);
    EXPECT_FALSE(owned->HasParent());
    group->InsertCell(owned, {}, 1);
    group->RemoveCell(owned, true);
    EXPECT_EQ(alive, 8);

    group->InsertCell(&survivor, {}, 0);
    // Destroying the group, unlike RemoveAllCells, leaves the survivor its child, so two are
    // alive.
    group.reset();
    EXPECT_EQ(alive, 2);
    expectSurvivor();
}

TEST(GroupLayoutCell, CellsLeaveTheirParentWhenTheyGo) {
    CGroupLayoutCell row(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CGroupLayoutCell other(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CBox last({10, 10});
    {
        // Lives in a scope of its own, so it is destroyed while the row is still active; last must
        // then move from 10 to 0.
        CBox first({10, 10});
        row.InsertCell(&first, {}, 0);
        row.InsertCell(&last, {}, 0);
        row.SetLayoutActive(true);
        EXPECT_EQ(last.GetPlace().origin.x, 10);
    }
    EXPECT_EQ(last.GetPlace().origin.x, 0);
    other.InsertCell(&last, {}, 0);
    EXPECT_EQ(row.GetInsertAfter(), nullptr);
    EXPECT_EQ(row.GetSize(), C2DSize(0, 0));
    last.DetachFromParent();
    EXPECT_EQ(other.GetInsertAfter(), nullptr);
}

// A skin may ask for anything. Nothing wraps around, and children keep their order.
TEST(GroupLayoutCell, SurvivesExtremeNumbers) {
    constexpr int Values[] = {INT_MIN, INT_MAX};
    // Nothing is expected inside the loops: they pass when 300 cells at the limits of int are laid
    // out without a crash.
    for (const int value : Values)
        for (const ELayoutType type : {ELayoutType::Horizontal, ELayoutType::Vertical, ELayoutType::Stack})
            for (const bool reflow : {false, true}) {
                CGroupLayoutCell group(value, value, value, value, value, type);
                group.SetReflow(reflow);
                group.SetInternalAlignment({EHAlign::Right, EVAlign::Center});
                std::vector<std::unique_ptr<CBox>> boxes;
                for (int i = 0; i < 300; ++i) {
                    CLayoutOptions options;
                    options.SetFlex(static_cast<float>(i % 3));
                    if (i % 4 == 0) options.SetHPosition(value);
                    if (i % 5 == 0) options.SetVPosition(value);
                    if (i % 7 == 0) options.SetWidthFraction(1e30f);
                    boxes.push_back(std::make_unique<CBox>(C2DSize(value, value)));
                    group.InsertCell(boxes.back().get(), options, 0);
                }
                group.SetOffset({value, value});
                for (const bool automatic : {true, false}) {
                    group.SetAutoSize(automatic);
                    group.LayoutAt({value, value});
                }
                group.SetFixedSize({value, value});
                group.LayoutAt({});
            }

    CGroupLayoutCell row(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CBox first({INT_MAX, 10}), second({INT_MAX, 10});
    row.InsertCell(&first, {}, 0);
    row.InsertCell(&second, {}, 0);
    row.LayoutAt({});
    // The limit itself is left open: the width has only to stay large, and second has to begin
    // just where first ends.
    EXPECT_GT(first.GetSize().width, 1000000);
    EXPECT_EQ(second.GetPlace().origin.x, first.GetSize().width);
    EXPECT_GE(row.GetSize().width, first.GetSize().width);
}

// As a widget does that loses the focus because it is hidden.
class CChangingBox : public CBox {
public:
    using CBox::CBox;
    void Layout(C2DPoint layoutPosition, C2DPoint position) override {
        CBox::Layout(layoutPosition, position);
        // The function is taken out before it is called, so a layout that it sets off cannot call
        // it a second time.
        if (const auto change = std::exchange(onceWhenPlaced, nullptr)) change();
    }

    std::function<void()> onceWhenPlaced;
};

TEST(GroupLayoutCell, ChildrenMayLeaveWhileTheyArePlaced) {
    CGroupLayoutCell row(0, 0, 0, 0, 0, ELayoutType::Horizontal);
    CGroupLayoutCell stack(0, 0, 0, 0, 0, ELayoutType::Stack);
    CGroupLayoutCell lines(200, 0, 0, 0, 0, ELayoutType::Horizontal);
    lines.SetReflow(true);
    lines.SetAutoSize(false);
    CTableLayoutCell table(0, 0, 0, 0, 0, 0);
    table.AddRow({});
    // Both rounds use the same groups. Once the three others are gone, last follows first directly
    // at 10, or lies at 0 in the stack.
    const struct {
        const char* name;
        IGroupLayoutCell& group;
        int lastX;
    } cases[] = {{"row", row, 10}, {"stack", stack, 0}, {"lines", lines, 10}, {"table", table, 10}};
    for (const auto& test : cases)
        for (const bool isShown : {true, false}) {
            SCOPED_TRACE(test.name);
            CChangingBox first({10, 10});
            CBox last({10, 10});
            std::vector<std::unique_ptr<CBox>> others;
            test.group.InsertCell(&first, {}, 0);
            for (int i = 0; i < 3; ++i) {
                others.push_back(std::make_unique<CBox>(C2DSize(20, 20)));
                test.group.InsertCell(others.back().get(), {}, 0);
            }
            test.group.InsertCell(&last, {}, 0);
            // A hidden first takes no room, but its Layout is still called; otherwise the others
            // would stay.
            first.SetDisplay(isShown);
            test.group.SetLayoutActive(true);
            // Set after the first layout, so the three cells right behind first are destroyed in
            // the middle of Relayout, while the group goes through its children.
            first.onceWhenPlaced = [&] { others.clear(); };
            test.group.Relayout();
            EXPECT_TRUE(others.empty());
            EXPECT_EQ(last.GetPlace(), C2DRectangle(isShown ? test.lastX : 0, 0, 10, 10));
            test.group.SetLayoutActive(false);
        }
}

} // namespace
