/*
 * Sends mouse and focus events to a host widget and checks which light widgets of the tree inside
 * it hear of them, and in what order. Each test widget appends its letter and that of the event to
 * a shared log, so "rLgE" means that r was left and then g entered. The input manager of the tree
 * holds one focus and one capture, and the host passes mouse events on accordingly. The later
 * tests hide, remove or destroy widgets while they hold either, even from inside their own
 * handlers.
 */
#include "gui/light/LightWidgetAdapter.h"

#include "tests/gui/Geometry.h"
#include "tests/gui/light/Tree.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using Core::C2DPoint;
using Core::C2DSize;

// w holds r at (10, 10, 20, 20) and g above it at (20, 10, 30, 20); g holds b at (10, 5, 10, 10).
struct Tree {
    Tree() {
        root->AddChild(red, 1);
        root->AddChild(green, 1);
        green->AddChild(blue, 1);
    }

    // Empties the log as it returns it, so a result holds what was logged since the log was last
    // taken.
    std::string Send(char letter, C2DPoint point, bool buttonDown = false) {
        SendMouse(host->GetMouseTarget(), letter, point, buttonDown);
        return std::exchange(log, {});
    }

    // The widgets write to the log through a reference, so it is declared first and destroyed
    // last.
    std::string log;
    CTestWidget* root = new CTestWidget('w', {0, 0, 100, 100}, log);
    CTestWidget* red = new CTestWidget('r', {10, 10, 20, 20}, log);
    CTestWidget* green = new CTestWidget('g', {20, 10, 30, 20}, log);
    CTestWidget* blue = new CTestWidget('b', {10, 5, 10, 10}, log);
    // Takes over a widget that has left the tree and would otherwise have no owner.
    std::unique_ptr<ILightWidget> orphan;
    std::unique_ptr<CTestHost> host = std::make_unique<CTestHost>(root, 1);
};

TEST(LightWidgetAdapter, FindsTheWidgetUnderThePointer) {
    Tree tree;
    const auto find = [&](C2DPoint point) { return tree.Send('H', point); };
    EXPECT_EQ(find({11, 11}), "rH");
    // Widgets get points relative to themselves: (11, 11) less the origin (10, 10) of r.
    EXPECT_EQ(tree.red->lastPoint, C2DPoint(1, 1));
    EXPECT_EQ(find({10, 15}), "wH") << "the first column is the parent's";
    // The last column and row of g still belong to it, as 20 + 30 - 1 = 49 and 10 + 20 - 1 = 29.
    EXPECT_EQ(find({49, 29}), "gH");
    EXPECT_EQ(find({50, 29}), "wH");
    EXPECT_EQ(find({35, 20}), "bH");
    EXPECT_EQ(tree.blue->lastPoint, C2DPoint(5, 5));
    tree.blue->Enable(false);
    EXPECT_EQ(find({35, 20}), "gH");
    tree.green->SetMouseSensitive(false);
    // Both r and g cover this point. With g out of the way the search goes on to the sibling below
    // it before it falls back to the parent.
    EXPECT_EQ(find({25, 20}), "rH");
    tree.blue->Enable(true);
    EXPECT_EQ(find({35, 20}), "bH") << "children are searched all the same";
    tree.green->SetVisible(false);
    EXPECT_EQ(find({35, 20}), "wH");

    EXPECT_TRUE(tree.host->IsPointInside({35, 20}));
    tree.root->SetMouseSensitive(false);
    EXPECT_FALSE(tree.host->IsPointInside({35, 20}));
    // With the root insensitive and g hidden, r alone makes a point count as inside.
    EXPECT_TRUE(tree.host->IsPointInside({15, 20}));
    tree.host->shown = false;
    EXPECT_EQ(find({15, 20}), "");
}

struct Step {
    char event;
    C2DPoint point;
    // After the event.
    bool buttonDown;
    const char* expected;
};

TEST(LightWidgetAdapter, RoutesTheMouse) {
    // The red point lies left of g, which starts at 20, and the green one right of b, which ends
    // at 40, so neither is ambiguous.
    constexpr C2DPoint red(15, 15), green(45, 15), root(80, 80);
    // During a press the captured widget gets L and E as the pointer crosses its own bounds: r
    // gets "rGrL" at (80, 80) and "rErG" when it is back. The root gets plain "wG" over g, since
    // that point is inside the root too. A second button pressed over g hands the mouse and the
    // focus to g, and g keeps the mouse until both buttons are up, even over r. A move without a
    // button ends a press whose release was lost, so the G after it reaches nobody.
    const std::vector<Step> stories[] = {
        // Over and out.
        {{'E', root, false, "wE"},
         {'M', red, false, "wLrE"},
         {'M', red, false, "rM"},
         {'M', green, false, "rLgE"},
         {'L', {}, false, "gL"},
         {'L', {}, false, ""}},
        // A press takes the focus and the mouse, until the last button is up.
        {{'E', red, false, "rE"},
         {'D', red, true, "rDr+"},
         {'G', root, true, "rGrL"},
         {'G', root, true, "rG"},
         {'G', red, true, "rErG"},
         {'d', green, true, "rLgEgdr-g+"},
         {'u', red, true, "gugc"},
         {'U', red, false, "gUgC"},
         {'G', red, false, ""}},
        // Released outside.
        {{'D', red, true, "rErDr+"},
         {'U', root, false, "rUrC"},
         {'C', root, false, ""},
         {'M', root, false, "rLwE"}},
        // A press without a move: what was under the mouse before is left.
        {{'D', root, true, "wEwDw+"},
         {'G', green, true, "wG"},
         {'U', green, false, "wUwC"},
         {'D', green, true, "wLgEgDw-g+"},
         {'U', green, false, "gUgC"},
         {'M', root, false, "gLwE"}},
        // Something else took the release.
        {{'D', red, true, "rErDr+"}, {'M', red, false, "r-r+rM"}, {'G', red, true, ""}},
        // Double clicks go to what lies under the pointer; the wheel follows the focus.
        {{'W', red, false, ""},
         {'B', green, false, "gB"},
         {'b', green, false, "gb"},
         {'d', red, true, "rErdr+"},
         {'u', red, false, "rurc"},
         {'W', green, false, "rW"}},
    };
    for (const std::vector<Step>& story : stories) {
        // What is focused, captured or under the pointer carries over from step to step, so each
        // story needs a tree of its own.
        Tree tree;
        for (const Step& step : story)
            EXPECT_EQ(tree.Send(step.event, step.point, step.buttonDown), step.expected)
                << "step " << &step - story.data() << ", story " << &story - stories;
    }
}

TEST(LightWidgetAdapter, MovesReachACapturedWidgetEverywhere) {
    Tree tree;
    tree.Send('E', {15, 15});
    tree.root->GetInputManager()->SetCapture(tree.red);
    // Outside its bounds the captured widget hears of the leave first and then still gets the
    // move. Coming back, the first move is reported as an entry alone.
    EXPECT_EQ(tree.Send('M', {80, 80}), "rLrM");
    EXPECT_EQ(tree.Send('M', {81, 80}), "rM");
    EXPECT_EQ(tree.Send('M', {15, 15}), "rE");
    EXPECT_EQ(tree.Send('M', {15, 15}), "rM");
}

TEST(LightWidgetAdapter, KeepsOneFocus) {
    Tree tree;
    const auto take = [&] { return std::exchange(tree.log, {}); };
    EXPECT_FALSE(tree.red->HasFocus());
    tree.red->SetFocus(true);
    EXPECT_EQ(take(), "r+");
    EXPECT_EQ(tree.red->GetStateValue().GetValue(), IWidgetBase::EWidgetState::Focused);
    tree.red->SetFocus(true);
    // Setting the focus again on its owner is reported once more, without a loss in between.
    EXPECT_EQ(take(), "r+");
    tree.green->SetFocus(false);
    tree.blue->SetFocus(true);
    EXPECT_EQ(take(), "r-b+");
    tree.root->GetInputManager()->SetCapture(tree.red);
    // When the host loses the focus, the capture goes as well, though another widget holds it.
    tree.host->SetFocus(false);
    EXPECT_EQ(take(), "b-");
    EXPECT_EQ(tree.root->GetInputManager()->GetCapture(), nullptr);

    // A handler that moves the focus on has the last word.
    tree.red->SetFocus(true);
    // This runs while the focus is on its way from r to g. It passes on to b, so g hears that it
    // lost the focus but not that it got it, which gives "r-g-b+".
    tree.red->handler = [&](char event) {
        if (event == '-') tree.blue->SetFocus(true);
    };
    take();
    tree.green->SetFocus(true);
    EXPECT_EQ(take(), "r-g-b+");
    EXPECT_TRUE(tree.blue->HasFocus());
}

TEST(LightWidgetAdapter, HasTheSizeAndTheStateOfTheRoot) {
    Tree tree;
    EXPECT_EQ(tree.host->GetSize(), C2DSize(100, 100));
    // Size passes both ways: from the picture of the root up to the host, and from the host down
    // to the root.
    tree.root->tile.SetSize({30, 40});
    EXPECT_EQ(tree.host->GetSize(), C2DSize(30, 40));
    tree.host->SetSize({50, 60});
    EXPECT_EQ(tree.root->GetSize(), C2DSize(50, 60));
    tree.root->Enable(false);
    EXPECT_FALSE(tree.host->IsEnabled());
}

TEST(LightWidgetAdapter, LetsGoOfWidgetsThatAreHidden) {
    const struct {
        const char* name;
        std::function<void(Tree&)> change;
        bool isReleased;
    } cases[] = {
        {"hidden", [](Tree& tree) { tree.blue->SetVisible(false); }, true},
        {"hidden with its parent", [](Tree& tree) { tree.green->SetVisible(false); }, true},
        {"neighbour hidden", [](Tree& tree) { tree.red->SetVisible(false); }, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Tree tree;
        tree.Send('D', {35, 20}, true);
        c.change(tree);
        // The widget is told that the pointer left before it is told that the focus is gone.
        EXPECT_EQ(std::exchange(tree.log, {}), c.isReleased ? "bLb-" : "");
        EXPECT_EQ(tree.root->GetInputManager()->GetCapture() == tree.blue, !c.isReleased);
        tree.blue->SetFocus(true);
        EXPECT_EQ(tree.blue->HasFocus(), !c.isReleased) << "nor does it take the focus now";
        // Where b was not released, setting the focus again has logged another "b+".
        tree.log.clear();
        EXPECT_EQ(tree.Send('W', {35, 20}), c.isReleased ? "" : "bW");
    }
}

// It may be enabled again in the middle of a press.
TEST(LightWidgetAdapter, TellsDisabledWidgetsOnlyWhatEnds) {
    Tree tree;
    tree.Send('D', {35, 20}, true);
    tree.blue->Enable(false);
    EXPECT_EQ(tree.Send('G', {35, 20}, true) + tree.Send('W', {35, 20}), "");
    EXPECT_TRUE(tree.blue->HasFocus());
    EXPECT_EQ(tree.Send('U', {35, 20}), "bU") << "and no click";
}

// What leaves the tree has no part in its input any more, and hears of it while it still can.
TEST(LightWidgetAdapter, LetsGoOfWidgetsThatLeave) {
    // In the first two ways nobody owns g after it has left, so the orphan pointer takes it. In
    // the third it is deleted while its parent still lists it.
    const std::pair<const char*, std::function<void(Tree&)>> ways[] = {
        {"removed",
         [](Tree& tree) {
             tree.root->RemoveChild(tree.green);
             tree.orphan.reset(tree.green);
         }},
        {"made a root",
         [](Tree& tree) {
             tree.green->SetHost(nullptr, nullptr);
             tree.orphan.reset(tree.green);
         }},
        {"destroyed", [](Tree& tree) { delete tree.green; }},
        {"emptied", [](Tree& tree) { tree.root->RemoveAllChildren(); }},
        {"detached", [](Tree& tree) { tree.host->DetachLightWidget(); }},
    };
    for (const auto& [name, leave] : ways) {
        SCOPED_TRACE(name);
        Tree tree;
        tree.Send('E', {35, 20});
        tree.Send('D', {35, 20}, true);
        // Fetched beforehand, so that the checks after the change need not go through a tree that
        // may be gone.
        IInputManager& manager = *tree.root->GetInputManager();
        // Its place in the order is not its place in the tree.
        tree.green->BringToFront();
        EXPECT_TRUE(tree.blue->HasFocus());
        EXPECT_TRUE(manager.IsCaptured(tree.blue));
        EXPECT_EQ(tree.log, "");
        // The leaving child tries to give the focus to its parent, which is leaving too. The
        // manager must end up with no focus all the same.
        tree.blue->handler = [&](char event) {
            if (event == '-') tree.green->SetFocus(true);
        };

        leave(tree);
        EXPECT_THAT(tree.log, testing::StartsWith("bLb-"));
        EXPECT_EQ(manager.GetFocus(), nullptr);
        EXPECT_EQ(manager.GetCapture(), nullptr);
        EXPECT_FALSE(tree.host->HasFocus());
        tree.log.clear();
        EXPECT_EQ(tree.Send('G', {35, 20}, true) + tree.Send('U', {35, 20}), "wU");
    }
}

TEST(LightWidgetAdapter, RootsAndHostsGoInAnyOrder) {
    std::string log;
    auto root = std::make_unique<CTestWidget>('w', Core::C2DRectangle(0, 0, 10, 10), log);
    {
        CTestHost host(root.get(), 0);
        root->SetFocus(true);
    }
    EXPECT_EQ(log, "w+w-");
    EXPECT_EQ(root->GetHostWidget(), nullptr);
    EXPECT_FALSE(root->HasFocus());

    CTestHost first(root.get(), 1);
    // A root has one host at a time. The second host takes it from the first, which thereby loses
    // its ownership too; otherwise the reset of root below would delete it twice.
    CTestHost second(root.get(), 0);
    EXPECT_EQ(first.GetLightWidget(), nullptr);
    EXPECT_EQ(first.GetGraphics(), nullptr);
    SendMouse(first.GetMouseTarget(), 'M', {5, 5});
    root.reset();
    EXPECT_EQ(second.GetLightWidget(), nullptr);
    SendMouse(second.GetMouseTarget(), 'M', {5, 5});
    second.DetachLightWidget();
}

TEST(LightWidgetAdapter, WidgetsMayGoWithoutDisconnecting) {
    // The tile is a member of the derived class, so it is already destroyed when the destructor of
    // CLightWidget runs. That destructor must not ask for the graphics any more.
    struct CBare : CLightWidget {
        Graphics::I2DGraphics& GetGraphics() override { return tile; }
        CTile tile{'r', {10, 10}};
    };
    auto* const root = new CBare;
    auto* const child = new CBare;
    CTestHost host(root, 1);
    root->AddChild(child, 1);
    // The child goes first, since the root would take it along.
    for (CBare* const widget : {child, root}) {
        SendMouse(host.GetMouseTarget(), 'E', {5, 5});
        SendMouse(host.GetMouseTarget(), 'D', {5, 5}, true);
        EXPECT_TRUE(widget->HasFocus());
        host.invalidated.clear();
        delete widget;
        // A child leaves a gap that the host has to draw again, but the end of the root
        // invalidates nothing.
        EXPECT_EQ(host.invalidated.empty(), widget == root);
        SendMouse(host.GetMouseTarget(), 'U', {5, 5});
    }
    EXPECT_EQ(host.GetLightWidget(), nullptr);
}

// Any handler may take down the widget, its surroundings or everything.
TEST(LightWidgetAdapter, HandlersMayDestroyAnything) {
    const std::function<void(Tree&)> victims[] = {
        [](Tree& tree) { delete tree.blue; },
        [](Tree& tree) { delete tree.green; },
        [](Tree& tree) { tree.host->DetachLightWidget(); },
        [](Tree& tree) { tree.host.reset(); },
    };
    // Each letter is sent to b, so that every event of this run comes about.
    const std::pair<char, C2DPoint> events[] = {
        {'E', {35, 20}}, {'M', {36, 20}}, {'H', {36, 20}}, {'B', {36, 20}}, {'D', {36, 20}}, {'W', {36, 20}},
        {'G', {37, 20}}, {'G', {80, 80}}, {'G', {37, 20}}, {'U', {37, 20}}, {'d', {37, 20}}, {'u', {37, 20}},
        {'b', {37, 20}}, {'M', {15, 15}}, {'D', {15, 15}}, {'L', {15, 15}}};
    std::string fatal;
    for (const char deadly : std::string("EMHBDWGLUCducb+-"))
        for (const auto& destroy : victims) {
            Tree tree;
            // The handler is stored in the widget that it may destroy. The letter is therefore
            // recorded first, and nothing captured is used once destroy has been called.
            tree.blue->handler = [&](char event) {
                if (event != deadly) return;
                fatal += event;
                destroy(tree);
            };
            // The drag to (80, 80) and back brings L and E, and the press at (15, 15) gives the
            // focus to r, which brings the '-'.
            for (const auto& [letter, point] : events)
                if (tree.host) tree.Send(letter, point, letter != 'U' && letter != 'u');
        }
    // Each of the 16 letters meets each of the 4 victims exactly once, so a smaller number means
    // that some event did not reach b.
    EXPECT_EQ(fatal.size(), 16u * 4u) << fatal;
}

// A widget gives up the focus on its way, and who hears of it may destroy either end.
TEST(LightWidgetAdapter, WidgetsMayGoOnTheWayToAnotherParent) {
    for (const bool isParent : {false, true}) {
        Tree tree;
        auto* const parent = new CTestWidget('y', {0, 0, 9, 9}, tree.log);
        tree.blue->SetFocus(true);
        // AddChild takes b from its old parent, which costs it the focus, and the handler then
        // deletes b or the new parent in the middle of that call. Where b is the victim, the
        // parent is left and has to be deleted afterwards.
        tree.blue->handler = [victim = isParent ? parent : tree.blue](char event) {
            if (event == '-') delete victim;
        };
        parent->AddChild(tree.blue, 1);
        if (!isParent) delete parent;
    }
}

} // namespace
