/*
 * Checks light widgets without sending them input: how a tree is drawn and invalidated, which
 * events a change raises, and who owns the children. Drawing tests render into a bitmap of 6 by 4
 * pixels and compare it as rows of letters, one for each pixel. Invalidation tests read the
 * rectangles collected by a test host, and event tests read a string with one letter for each
 * event. Both are emptied before the part that counts. Ownership shows in the order in which
 * widgets report their destruction.
 */
#include "gui/light/LightWidgetBase.h"

#include "gui/graphics/Region.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/gui/light/Tree.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using DataModel::CEventLog;
using Graphics::CRows;
using Rectangles = std::vector<C2DRectangle>;

// A picture of the tree, over a background of '.'.
class LightWidgetDrawing : public testing::Test {
protected:
    LightWidgetDrawing() {
        root.AddChild(&low, 0);
        root.AddChild(&high, 0);
        low.AddChild(&inner, 0);
    }

    CRows Draw(const C2DRectangle* region = nullptr) {
        Graphics::CDIBBitmap bitmap({6, 4});
        const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap.CreateDrawSurface());
        const std::unique_ptr<Graphics::ISimple2DRegion> drawn(region ? new Graphics::CSimple2DRegion(*region)
                                                                      : nullptr);
        root.GetRecursiveGraphics().Draw(*surface, drawn.get());
        return Graphics::ToRows(bitmap);
    }

    // Children are declared after their parents and the host comes last, so destruction runs from
    // the host to the root. Ownership is 0 throughout, as these are members.
    std::string log;
    CTestWidget root{'w', {0, 0, 6, 4}, log};
    CTestWidget low{'r', {1, 1, 3, 2}, log};
    CTestWidget high{'g', {3, 0, 2, 2}, log};
    CTestWidget inner{'b', {1, 1, 9, 9}, log};
    CTestHost host{&root, 0};
};

TEST_F(LightWidgetDrawing, DrawsFromTheBottomUp) {
    // The child b starts at (2, 2) and would reach far beyond r, but is cut off at its edge: two
    // pixels in the third row. At (3, 1) r and g overlap and g, added later, wins.
    const CRows all = {"wwwggw", "wrrggw", "wrbbww", "wwwwww"};
    EXPECT_EQ(Draw(), all);
    const C2DRectangle part(0, 0, 3, 3);
    high.tile.draws = 0;
    EXPECT_EQ(Draw(&part), CRows({"www...", "wrr...", "wrb...", "......"}));
    // The region ends at column 2 and g starts at column 3, so it must not be asked to draw at
    // all.
    EXPECT_EQ(high.tile.draws, 0) << "outside the region";

    high.SetVisible(false);
    inner.SetAlpha(0);
    // With an alpha of 0 the child lets its parent through, as if it were hidden.
    EXPECT_EQ(Draw(), CRows({"wwwwww", "wrrrww", "wrrrww", "wwwwww"}));
    low.BringToFront();
    high.SetVisible(true);
    EXPECT_EQ(Draw(), CRows({"wwwggw", "wrrrgw", "wrrrww", "wwwwww"}));
}

TEST_F(LightWidgetDrawing, BlendsASubtreeAsOne) {
    // The alpha applies to the finished picture of the subtree. If r and b were blended one after
    // the other, a pure red under the blue would leave about 63 of green and 191 of blue instead
    // of 127 and 255.
    low.SetAlpha(0.5f);
    Graphics::CDIBBitmap bitmap({6, 4});
    const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap.CreateDrawSurface());
    root.GetRecursiveGraphics().Draw(*surface, nullptr);
    // The blue child hides the red parent, and white shines through both.
    const Graphics::CRGBColor color = Graphics::GetBitmapPixel(bitmap, {2, 2});
    EXPECT_NEAR(color.red, 127, 1);
    EXPECT_NEAR(color.green, 127, 1);
    EXPECT_GE(color.blue, 254);
}

TEST_F(LightWidgetDrawing, LayersAreDrawnAnewAfterChangesOnly) {
    low.SetAlpha(0.5f);
    const C2DRectangle part(0, 0, 2, 2);
    // Draws a corner of the subtree alone. What is kept of such a partial picture must not turn up
    // in the full one below.
    Draw(&part);
    low.SetAlpha(1);
    low.SetLayered(true);
    const CRows all = Draw();
    EXPECT_EQ(all, CRows({"wwwggw", "wrrggw", "wrbbww", "wwwwww"}));
    inner.tile.draws = 0;
    EXPECT_EQ(Draw(), all);
    // The picture came from the layer, without a call to the child.
    EXPECT_EQ(inner.tile.draws, 0);

    inner.tile.SetLetter('y');
    EXPECT_EQ(Draw()[2], "wryyww");
    // Nothing is invalidated on the screen while the host is hidden.
    host.shown = false;
    host.invalidated.clear();
    inner.tile.SetLetter('b');
    // The layer still has to learn of the change: it holds the y by now, and the next picture must
    // show b again.
    EXPECT_EQ(host.invalidated, Rectangles());
    host.shown = true;
    EXPECT_EQ(Draw(), all);
    low.SetSize({2, 2});
    EXPECT_EQ(Draw()[2], "wrbwww");
}

TEST_F(LightWidgetDrawing, HitsTheWholeSubtree) {
    // Hits are not cut off at the parent, unlike the drawing: low is 3 by 2, yet a child of 9 by 9
    // at its origin is hit up to (8, 8).
    inner.SetPosition({0, 0});
    Graphics::I2DGraphics& graphics = low.GetRecursiveGraphics();
    EXPECT_TRUE(graphics.HitTest({1, 1}));
    EXPECT_TRUE(graphics.HitTest({8, 8}));
    EXPECT_FALSE(graphics.HitTest({9, 8}));
}

struct Cover {
    const char* name;
    // Lies above the widget and hides part of it. What is left is invalidated if it is a
    // rectangle: a band down to 15 leaves (10, 15, 20, 15). A covered corner leaves an angle, so
    // the whole widget is invalidated.
    C2DRectangle sibling;
    // A transparent sibling hides nothing itself, but its opaque child does, within the bounds of
    // the sibling. In "opaque inside" the child covers 5 to 20 from the top, which leaves the
    // lower 10 rows.
    bool transparent;
    // Inside the sibling.
    C2DRectangle nephew;
    Rectangles expected;
    // Below 1 the sibling and what is in it no longer hide anything.
    float alpha = 1;
};

TEST(LightWidget, InvalidatesWhatCanBeSeen) {
    // The widget covers (10, 10, 20, 20) of its parent.
    const Cover covers[] = {
        {"apart", {50, 50, 10, 10}, false, {}, {{10, 10, 20, 20}}},
        {"all", {0, 0, 90, 90}, false, {}, {}},
        {"band", {0, 0, 90, 15}, false, {}, {{10, 15, 20, 15}}},
        {"side", {25, 5, 90, 50}, false, {}, {{10, 10, 15, 20}}},
        {"corner", {0, 0, 20, 20}, false, {}, {{10, 10, 20, 20}}},
        {"transparent", {0, 0, 90, 90}, true, {}, {{10, 10, 20, 20}}},
        {"opaque inside", {5, 5, 90, 90}, true, {0, 0, 90, 15}, {{10, 20, 20, 10}}},
        {"opaque inside, cut off", {0, 0, 90, 20}, true, {0, 0, 90, 90}, {{10, 20, 20, 10}}},
        {"opaque inside, faint", {0, 0, 90, 90}, true, {0, 0, 90, 90}, {{10, 10, 20, 20}}, 0.5f},
    };
    for (const Cover& cover : covers) {
        SCOPED_TRACE(cover.name);
        std::string log;
        CTestWidget root('w', {0, 0, 100, 100}, log), widget('r', {10, 10, 20, 20}, log),
            sibling('g', cover.sibling, log), nephew('b', cover.nephew, log);
        CTestHost host(&root, 0);
        root.AddChild(&widget, 0);
        root.AddChild(&sibling, 0);
        sibling.AddChild(&nephew, 0);
        sibling.tile.transparent = cover.transparent;
        sibling.SetAlpha(cover.alpha);
        CEventLog events;
        events.Watch(widget.GetInvalidatedEvent(), 'i');

        host.invalidated.clear();
        widget.InvalidateAll();
        EXPECT_EQ(host.invalidated, cover.expected);
        // The widget reports the change even where it is fully covered and the host hears nothing.
        EXPECT_EQ(events.Take(), "i");
    }
}

TEST(LightWidget, NotifiesAndInvalidatesChangesOnly) {
    std::string log;
    CTestWidget root('w', {0, 0, 100, 100}, log), widget('r', {10, 10, 20, 20}, log);
    CTestHost host(&root, 0);
    root.AddChild(&widget, 0);
    CEventLog events;
    events.Watch(widget.GetEnableChangedEvent(), 'e');
    events.Watch(widget.GetVisibilityChangedEvent(), 'v');
    events.Watch(widget.GetAlphaChangedEvent(), 'a');
    events.Watch(widget.GetHostPositionChangedEvent(), 'p');
    events.Watch(widget.GetSizeChangedEvent(), 's');
    events.Watch(widget.GetStateValue().GetValueChangedEvent(), 'x');

    // Adding the widget may already have invalidated something. The calls up to the next check set
    // what is set already or give an empty rectangle, and must have no effect.
    host.invalidated.clear();
    widget.Enable(true);
    widget.SetVisible(true);
    widget.SetAlpha(1);
    widget.SetPosition({10, 10});
    widget.Offset({});
    widget.SetSize({20, 20});
    widget.Invalidate({5, 5, 0, 9});
    EXPECT_EQ(events.Take(), "");
    EXPECT_EQ(host.invalidated, Rectangles());

    const auto take = [&] { return std::exchange(host.invalidated, {}); };
    widget.Offset({1, 2});
    // Both the old place and the new one have to be drawn again.
    EXPECT_EQ(take(), Rectangles({{10, 10, 20, 20}, {11, 12, 20, 20}}));
    widget.SetSize({30, 5});
    EXPECT_EQ(take(), Rectangles({{11, 12, 20, 20}, {11, 12, 30, 5}}));
    widget.SetVisible(false);
    EXPECT_EQ(take(), Rectangles({{11, 12, 30, 5}}));
    widget.SetAlpha(0.5f);
    widget.SetPosition({10, 10});
    // A hidden widget changes without drawing, though its events are still raised.
    EXPECT_EQ(take(), Rectangles());
    widget.SetVisible(true);
    EXPECT_EQ(take(), Rectangles({{10, 10, 30, 5}}));
    widget.Enable(false);
    EXPECT_EQ(take(), Rectangles());
    EXPECT_EQ(widget.GetStateValue().GetValue(), IWidgetBase::EWidgetState::Disabled);
    // The last two letters come from one call: Enable changes the state value before it raises its
    // own event.
    EXPECT_EQ(events.Take(), "psvapvxe");
    root.NotifyHostPositionChanged();
    // A move of the host is passed down from the root to its descendants, whose own positions stay
    // as they are.
    EXPECT_EQ(events.Take(), "p");
}

TEST(LightWidget, KnowsWhatItsAncestorsLeaveVisible) {
    std::string log;
    CTestWidget root('w', {2, 3, 50, 50}, log), parent('r', {10, 10, 20, 20}, log),
        widget('g', {15, -5, 10, 10}, log);
    root.AddChild(&parent, 0);
    parent.AddChild(&widget, 0);
    // In the host the parent covers 12 to 32 across and 13 to 33 down, and the widget 27 to 37 and
    // 8 to 18. They share 5 by 5 pixels at (27, 13). The position itself is not cut off.
    EXPECT_EQ(GetVisibleRectangle(widget), C2DRectangle(27, 13, 5, 5));
    EXPECT_EQ(widget.GetPositionInHost(), C2DPoint(27, 8));
    widget.SetPosition({20, 0});
    EXPECT_TRUE(GetVisibleRectangle(widget).IsEmpty());
}

// Tells when it goes.
class CMortal : public CTestWidget {
public:
    CMortal(char name, std::string& log) : CTestWidget(name, {0, 0, 5, 5}, log), log_(log) {}
    ~CMortal() override {
        DisconnectGraphics();
        log_ += name;
    }

private:
    std::string& log_;
};

std::string GetOrder(const ILightWidget& widget) {
    std::string order;
    const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> child(widget.GetChildren());
    // A new iterator stands at no child, so First has to come before the loop.
    EXPECT_TRUE(child->IsDone());
    for (child->First(); !child->IsDone(); child->Next())
        order += dynamic_cast<CTestWidget&>(child->Current()).name;
    return order;
}

TEST(LightWidget, ParentsOwnWhatTheyWereGiven) {
    std::string log;
    auto parent = std::make_unique<CMortal>('p', log);
    auto* const a = new CMortal('a', log);
    auto* const b = new CMortal('b', log);
    const auto c = std::make_unique<CMortal>('c', log);
    parent->AddChild(a, 1);
    b->SetParent(parent.get(), 1);
    parent->AddChild(c.get(), 1);
    // Adding a child again keeps its place in the order but replaces the ownership. Without the 0
    // both the parent and the unique_ptr would delete c.
    parent->AddChild(c.get(), 0);
    EXPECT_EQ(GetOrder(*parent), "abc");
    a->BringToFront();
    a->BringToFront();
    EXPECT_EQ(GetOrder(*parent), "bca");

    // Returns whether the parent owned the child. That ownership is now with the caller, who
    // passes it on to c below.
    EXPECT_EQ(parent->RemoveChild(a), 1);
    EXPECT_EQ(parent->RemoveChild(a), 0);
    EXPECT_EQ(a->GetParent(), nullptr);
    c->AddChild(a, 1);
    b->SetParent(c.get(), 1);
    EXPECT_EQ(GetOrder(*parent), "c");
    EXPECT_EQ(GetOrder(*c), "ab");
    EXPECT_EQ(log, "");
    delete a;
    EXPECT_EQ(GetOrder(*c), "b");
    // The parent takes only itself along: a is gone, b belongs to c, and c is not owned. It must
    // still clear the parent pointer of c.
    parent.reset();
    EXPECT_EQ(log, "ap");
    EXPECT_EQ(c->GetParent(), nullptr);
    c->RemoveAllChildren();
    EXPECT_EQ(log, "apb");
}

TEST(LightWidgets, ShowWhatTheyWereGiven) {
    int drawers = 0;
    struct CDrawer : CTile {
        explicit CDrawer(int& count) : CTile('r', {3, 4}), count(count) { ++count; }
        ~CDrawer() override { --count; }
        int& count;
    };
    const auto kept = std::make_unique<CDrawer>(drawers);
    {
        const LightWidgets::CGraphicsLightWidget borrowing(kept.get(), 0), owning(new CDrawer(drawers), 1);
        EXPECT_EQ(drawers, 2);
        EXPECT_EQ(owning.GetSize(), C2DSize(3, 4));
    }
    // The owning widget has deleted its drawer, while the borrowed one lives on in kept.
    EXPECT_EQ(drawers, 1);

    LightWidgets::CTextLightWidget text(true);
    EXPECT_TRUE(text.IsTransparent());
    CTestHost host(&text, 0);
    text.GetText().SetValue("long enough to need room");
    EXPECT_GT(text.GetSize().width, 20);
    // The host follows the text as it grows, without being given a size.
    EXPECT_EQ(host.GetSize(), text.GetSize());
    EXPECT_FALSE(host.invalidated.empty());
    EXPECT_EQ(LightWidgets::CBitmapLightWidget().GetSize(), C2DSize());
}

} // namespace
