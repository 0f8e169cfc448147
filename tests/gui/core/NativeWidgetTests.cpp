/*
 * Checks CWidget inside a native parent: mouse, keys, focus, geometry, destruction from within
 * handlers, and painting. A recording widget acts as its own event target and turns callbacks into
 * short words such as "down3,0L". A test provokes input through CGui and compares the words with
 * Take(), which also empties the log, so leftovers from creation must be taken before the part
 * under test. The handler hook runs inside the callback, which lets a test delete widgets at the
 * worst moment. The drawing test instead reads pixels back and uses clicks to see which widget is
 * hit.
 */
#include "gui/core/Widget.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Region.h"
#include "tests/core/system/Fakes.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <sstream>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using Graphics::CRGBColor;

constexpr CRGBColor Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255};

// Writes down what happens to it, with positions.
class Widget : public CWidget,
               protected CMouseTarget,
               protected CKeyboardTarget,
               protected CWidgetEventsTarget {
public:
    // CWidget is the first base, so it is constructed before the others ask it for its targets.
    // The qualified calls get CWidget's own targets; the overrides below would only hand this
    // object back to itself.
    Widget()
        : CMouseTarget(CWidget::GetMouseTarget()),
          CKeyboardTarget(CWidget::GetKeyboardTarget()),
          CWidgetEventsTarget(CWidget::GetEventsTarget()) {}

    bool Create(IWidget& parent) override { return CreateInParent(parent, true, true); }
    IMouseTarget& GetMouseTarget() override { return *this; }
    IKeyboardTarget& GetKeyboardTarget() override { return *this; }
    IWidgetEventsTarget& GetEventsTarget() override { return *this; }

    // Write puts a space before each event, so the first character is dropped. An empty log is
    // returned as it is, because substr(1) of an empty string throws.
    std::string Take() {
        std::string result = log.str();
        log.str("");
        return result.empty() ? result : result.substr(1);
    }

    std::ostringstream log;
    // Called with every line.
    std::function<void(const std::string&)> handler;
    // Characters that WantsKey accepts. Keys with a code other than Character don't depend on it.
    std::string wantedKeys = "abc";

private:
    void Write(const std::string& event) {
        log << " " << event;
        // The handler may delete this widget and the member function object with it. The local
        // copy keeps the closure alive until it returns, and nothing after the call may touch a
        // member.
        const auto call = handler;
        if (call) call(event);
    }
    // Gives event, position, then S, L and R in that order: a left press at 49,39 with Shift
    // becomes "down49,39SL". Write comes last because the widget may be gone afterwards.
    void WriteMouse(const char* event, const IMouseEvent& e) {
        std::ostringstream line;
        line << event << e.GetPosition().x << "," << e.GetPosition().y;
        if (e.IsModifierDown(EModifier::Shift)) line << "S";
        if (e.IsButtonDown(EMouseButton::Left)) line << "L";
        if (e.IsButtonDown(EMouseButton::Right)) line << "R";
        Write(line.str());
    }
    // Characters are written as themselves, as in "+a", other keys as the number of their code.
    // The cast to char is enough for the plain letters typed here.
    void WriteKey(const char* event, const IKeyEvent& e) {
        if (e.GetKeyCode() == EKeyCode::Character)
            Write(event + std::string(1, static_cast<char>(e.GetCharacter())));
        else
            Write(event + std::to_string(static_cast<int>(e.GetKeyCode())));
    }

    void OnLeftButtonDown(const IMouseEvent& e) override { WriteMouse("down", e); }
    void OnLeftButtonUp(const IMouseEvent& e) override { WriteMouse("up", e); }
    void OnLeftClick(const IMouseEvent& e) override { WriteMouse("click", e); }
    void OnLeftDoubleClick(const IMouseEvent& e) override { WriteMouse("double", e); }
    void OnRightButtonDown(const IMouseEvent& e) override { WriteMouse("rdown", e); }
    void OnRightButtonUp(const IMouseEvent& e) override { WriteMouse("rup", e); }
    void OnRightClick(const IMouseEvent& e) override { WriteMouse("rclick", e); }
    void OnRightDoubleClick(const IMouseEvent& e) override { WriteMouse("rdouble", e); }
    void OnMouseEnter(const IMouseEvent& e) override { WriteMouse("enter", e); }
    void OnMouseMove(const IMouseEvent& e) override { WriteMouse("move", e); }
    // This event carries no position, so the word stands alone.
    void OnMouseLeave(const IEvent&) override { Write("leave"); }
    void OnMouseDrag(const IMouseEvent& e) override { WriteMouse("drag", e); }
    void OnMouseWheel(const IMouseWheelEvent& e) override { Write("wheel" + std::to_string(e.GetDelta())); }

    // Refused characters leave neither a "+" nor a "-" in the log, which is how the tests see the
    // refusal.
    bool WantsKey(const IKeyEvent& e) override {
        return e.GetKeyCode() != EKeyCode::Character ||
               wantedKeys.find(static_cast<char>(e.GetCharacter())) != std::string::npos;
    }
    void OnKeyDown(const IKeyEvent& e) override { WriteKey("+", e); }
    void OnKeyUp(const IKeyEvent& e) override { WriteKey("-", e); }
    void OnFocusGained(const IEvent&) override { Write("focus"); }
    void OnFocusLost(const IEvent&) override { Write("blur"); }

    bool OnCreate(const IWindowCreateEvent&) override {
        Write("create");
        return true;
    }
    void OnDestroy(const IEvent&) override { Write("destroy"); }
    // Some systems tell both whenever one changes.
    void OnSize(const ISizeEvent& e) override {
        // Stores the new size and compares the old one with it, so a repeated report writes
        // nothing. A first size equal to the default value is dropped too.
        if (std::exchange(lastSize_, e.GetSize()) == e.GetSize()) return;
        Write("size" + std::to_string(e.GetSize().width) + "x" + std::to_string(e.GetSize().height));
    }
    void OnMove(const IPositionEvent& e) override {
        // Only the latest position is compared, so going back to an earlier place is written
        // again.
        if (std::exchange(lastPosition_, e.GetPosition()) == e.GetPosition()) return;
        Write("to" + std::to_string(e.GetPosition().x) + "," + std::to_string(e.GetPosition().y));
    }
    void OnEnable(const IEnableEvent& e) override { Write(e.IsEnabled() ? "on" : "off"); }

    Core::C2DSize lastSize_;
    Core::C2DPoint lastPosition_;
};

class NativeWidget : public testing::Test {
protected:
    // Position and size are set before creation. With 50x40, the last point inside is 49,39.
    NativeWidget() {
        widget->SetPosition({20, 30});
        widget->SetSize({50, 40});
    }
    // Focus is given here and its line thrown away, so that a later click doesn't begin with
    // "focus". A failed assertion leaves only this helper, not the test that called it.
    void Create() {
        ASSERT_TRUE(widget->Create(gui.GetParent()));
        widget->SetFocus(true);
        widget->Take();
    }

    // Declared before the widget and therefore destroyed after it: the parent must outlive its
    // child.
    CGui gui;
    std::unique_ptr<Widget> widget = std::make_unique<Widget>();
};

TEST_F(NativeWidget, ClicksAndDoubleClicks) {
    Create();
    gui.Click(*widget, {3, 0});
    EXPECT_EQ(widget->Take(), "down3,0L up3,0 click3,0");
    // The bottom right point, three times. The second press writes nothing itself, its release
    // brings "up" and "double", and the third press starts over as a single click.
    gui.Click(*widget, {49, 39}, CGui::Button::Left, 3, {EModifier::Shift});
    EXPECT_EQ(widget->Take(), "down49,39SL up49,39S click49,39S up49,39S double49,39S "
                              "down49,39SL up49,39S click49,39S");
    gui.Click(*widget, {1, 2}, CGui::Button::Right, 2);
    EXPECT_EQ(widget->Take(), "rdown1,2R rup1,2 rclick1,2 rup1,2 rdouble1,2");
    gui.Press(*widget, {1, 2});
    // Both coordinates are outside the 50x40 widget, yet the held button keeps the events coming
    // to it, relative to its own corner. Even the release out there counts as a click.
    gui.Drag(*widget, {-10, 100});
    gui.Release(*widget, {-10, 100});
    EXPECT_EQ(widget->Take(), "down1,2L drag-10,100L up-10,100 click-10,100");
    gui.Wheel(*widget, {1, 2}, 2);
    gui.Wheel(*widget, {1, 2}, -1);
    EXPECT_EQ(widget->Take(), "wheel2 wheel-1");
}

TEST_F(NativeWidget, KnowsWhenTheMouseIsOverIt) {
    Create();
    Widget above;
    // Covers the right part of the first widget: its left edge is at 40 - 20 = 20 there, and the
    // tops are level.
    above.SetPosition({40, 30});
    above.SetSize({50, 40});
    ASSERT_TRUE(above.Create(gui.GetParent()));
    above.Take();

    gui.MoveMouse(*widget, {5, 6});
    gui.MoveMouse(*widget, {6, 6});
    // The first move brings "enter" and "move" with the same position, later ones just "move".
    EXPECT_EQ(widget->Take(), "enter5,6 move5,6 move6,6");
    EXPECT_TRUE(widget->IsMouseOver());
    // Still over the first widget, but the second one covers it there.
    gui.MoveMouse(above, {1, 1});
    EXPECT_EQ(widget->Take(), "leave");
    EXPECT_EQ(above.Take(), "enter1,1 move1,1");
    gui.MoveMouse(gui.GetParent(), {1, 1});
    EXPECT_EQ(above.Take(), "leave");
    EXPECT_FALSE(above.IsMouseOver());

    // The click now falls through to the widget beneath: x is 40 + 1 - 20 = 21 and y is 30 + 1 -
    // 30 = 1. It has the focus already, so no "focus" comes first.
    above.SetMouseSensitive(false);
    gui.Click(above, {1, 1});
    EXPECT_EQ(above.Take(), "");
    EXPECT_EQ(widget->Take(), "down21,1L up21,1 click21,1");
}

TEST_F(NativeWidget, GetsTheKeysThatItWants) {
    DataModel::CEventLog events;
    events.Watch(widget->GetFocusChangedEvent(), 'f');
    // Created directly, since the fixture's Create would set the focus and discard the line that
    // is checked here.
    ASSERT_TRUE(widget->Create(gui.GetParent()));
    widget->Take();
    widget->SetFocus(true);
    EXPECT_TRUE(widget->HasFocus());
    EXPECT_EQ(widget->Take(), "focus");
    gui.Type("a");
    // Not among the wanted keys, so only the "a" shows up below.
    gui.Type("x");
    EXPECT_EQ(widget->Take(), "+a -a");

    constexpr EKeyCode keys[] = {EKeyCode::Return, EKeyCode::Space,    EKeyCode::Tab,    EKeyCode::Escape,
                                 EKeyCode::Up,     EKeyCode::Down,     EKeyCode::Left,   EKeyCode::Right,
                                 EKeyCode::PageUp, EKeyCode::PageDown, EKeyCode::Delete, EKeyCode::Backspace};
    for (const EKeyCode key : keys) {
        gui.PressKey(key);
        const std::string code = std::to_string(static_cast<int>(key));
        EXPECT_EQ(widget->Take(), "+" + code + " -" + code);
    }

    widget->SetFocus(false);
    EXPECT_FALSE(widget->HasFocus());
    EXPECT_EQ(widget->Take(), "blur");
    // One for the gain and one for the loss.
    EXPECT_EQ(events.Take(), "ff");
    // Losing the focus a second time is no change and writes nothing.
    widget->SetFocus(false);
    gui.Type("a");
    EXPECT_EQ(widget->Take(), "");
}

TEST_F(NativeWidget, TellsWhatHappensToItsView) {
    DataModel::CEventLog events;
    events.Watch(widget->GetVisibilityChangedEvent(), 'v');
    events.Watch(widget->GetEnableChangedEvent(), 'e');
    events.Watch(widget->GetWindowChangedEvent(), 'w');
    ASSERT_TRUE(widget->Create(gui.GetParent()));
    // Creation is told first; then come the size and place that were set beforehand.
    EXPECT_EQ(widget->Take(), "create size50x40 to20,30");
    EXPECT_EQ(events.Take(), "w");

    Widget child;
    child.SetPosition({5, 6});
    child.SetSize({10, 10});
    ASSERT_TRUE(child.Create(*widget));
    widget->SetSize({60, 80});
    // The child stays at the top, on every system.
    EXPECT_EQ(child.GetPosition(), Core::C2DPoint(5, 6));
    EXPECT_EQ(child.GetScreenPosition() - widget->GetScreenPosition(), Core::C2DVector(5, 6));
    widget->SetPosition({1, 2});
    EXPECT_EQ(widget->Take(), "size60x80 to1,2");

    widget->SetVisible(false);
    // A hidden parent hides the child from view, but the child's own setting stays as it was.
    EXPECT_FALSE(child.IsShown());
    EXPECT_TRUE(child.IsVisible());
    widget->SetVisible(true);
    widget->Enable(false);
    // Hiding and showing reach the watched events only, as this widget writes no line for them.
    EXPECT_EQ(widget->Take(), "off");
    EXPECT_EQ(events.Take(), "vve");
    widget->Destroy();
    EXPECT_EQ(widget->Take(), "destroy");
    // Without a native parent creation fails and says so by its result.
    EXPECT_FALSE(widget->CreateInNativeParent(nullptr));
}

TEST_F(NativeWidget, MayEndInAnyHandler) {
    // Each case names the start of the log line at which the widget is deleted, and the action
    // that leads to it. The lambdas hold the unique_ptr by reference, so they act on the widget
    // made for their round.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"down",
         [&] {
             gui.Click(*widget, {1, 1});
         }},
        {"up",
         [&] {
             gui.Click(*widget, {1, 1});
         }},
        {"click",
         [&] {
             gui.Click(*widget, {1, 1});
         }},
        {"enter",
         [&] {
             gui.MoveMouse(*widget, {1, 1});
         }},
        {"leave",
         [&] {
             // It has to be entered first, or there is nothing to leave.
             gui.MoveMouse(*widget, {1, 1});
             gui.MoveMouse(gui.GetParent(), {100, 100});
         }},
        {"+a", [&] { gui.Type("a"); }},
        {"blur", [&] { widget->SetFocus(false); }},
        {"focus",
         [&] {
             // Create has already given it the focus, so it must lose it before it can gain it.
             widget->SetFocus(false);
             widget->SetFocus(true);
         }},
        {"destroy", [&] { widget->Destroy(); }},
    };
    for (const auto& [event, act] : cases) {
        // The previous round deleted its widget. The new one lacks the fixture's geometry and
        // needs a size to be hit at 1,1.
        widget = std::make_unique<Widget>();
        widget->SetSize({50, 40});
        Create();
        // Set only after Create, which itself causes "focus": in that case the widget would be
        // gone before Create calls Take.
        widget->handler = [&, expected = std::string(event)](const std::string& line) {
            // Only the start is compared, because mouse lines go on with a position: "down"
            // matches "down1,1L".
            if (line.compare(0, expected.size(), expected) == 0) widget.reset();
        };
        act();
        // Gives anything still pending a chance to arrive after the widget has gone.
        gui.Run();
        EXPECT_EQ(widget, nullptr) << event;
    }

    // The one that loses the focus takes away the one that gets it.
    widget = std::make_unique<Widget>();
    Create();
    widget->SetFocus(true);
    auto next = std::make_unique<Widget>();
    ASSERT_TRUE(next->Create(gui.GetParent()));
    // The blur comes while next->SetFocus is still running, so that call has to survive the
    // deletion of its own object.
    widget->handler = [&](const std::string& event) {
        if (event == "blur") next.reset();
    };
    next->SetFocus(true);
    EXPECT_EQ(next, nullptr);
    gui.Run();
}

TEST_F(NativeWidget, MayEndWhenTheMouseLeavesItsNeighbour) {
    Create();
    auto above = std::make_unique<Widget>();
    above->SetPosition({40, 30});
    above->SetSize({50, 40});
    ASSERT_TRUE(above->Create(gui.GetParent()));
    gui.MoveMouse(*widget, {5, 6});
    // The leave is told while the move to the other widget is being handled, so the target of that
    // move vanishes before its turn.
    widget->handler = [&](const std::string& event) {
        if (event == "leave") above.reset();
    };
    gui.MoveMouse(*above, {1, 1});
    EXPECT_EQ(above, nullptr);
}

// A red area with a green corner; the colour of the rest can change.
class Picture : public Graphics::C2DGraphicsBase {
public:
    // Notes the bounds it was asked for but paints everything regardless, leaving the clipping to
    // the surface. The region is used at once, so there must be one.
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override {
        drawn = region->GetBounds();
        surface.SetFillColor(color);
        surface.FillRect({{}, {30, 20}});
        surface.SetFillColor(Green);
        // Painted over the red, at 0 to 9 across and 0 to 4 down.
        surface.FillRect({0, 0, 10, 5});
    }
    // Only x counts: 29 is a hit, 30 is not.
    bool HitTest(Core::C2DPoint point) const override { return point.x < 30; }
    bool IsTransparent() const override { return true; }

    CRGBColor color = Red;
    Core::C2DRectangle drawn;
};

class DrawnWidget : public Widget {
public:
    Graphics::I2DGraphics* GetGraphics() const override { return &picture; }
    // Mutable because GetGraphics is const but hands out a pointer through which the picture can
    // be changed.
    mutable Picture picture;
};

TEST(NativeWidgetDrawing, ShowsWhatItsGraphicsDraw) {
    // The expectations are the same for each buffer mode.
    for (const int mode : {0, 1, 2}) {
        CGui gui;
        Widget below;
        below.SetSize({100, 100});
        ASSERT_TRUE(below.Create(gui.GetParent()));
        // Read before the child exists, as the colour that must show through it later.
        const CRGBColor background = gui.GetPixel(below, {50, 50});

        DrawnWidget widget;
        widget.SetPaintBufferMode(mode);
        widget.SetPosition({5, 5});
        widget.SetSize({40, 30});
        ASSERT_TRUE(widget.Create(below));
        gui.Run();
        // These points lie on both sides of the green edge and at the last red pixel.
        EXPECT_EQ(gui.GetPixel(widget, {9, 4}), Green);
        EXPECT_EQ(gui.GetPixel(widget, {10, 4}), Red);
        EXPECT_EQ(gui.GetPixel(widget, {9, 5}), Red);
        EXPECT_EQ(gui.GetPixel(widget, {29, 19}), Red);
        // Transparent, for the eye and for the mouse.
        EXPECT_EQ(gui.GetPixel(widget, {30, 19}), background);
        below.Take();
        gui.Click(widget, {29, 1});
        EXPECT_EQ(below.Take(), "");
        // One pixel further right misses the picture, and the parent gets the click at 5 + 30 = 35
        // and 5 + 1 = 6. It had no focus yet, so that comes first.
        gui.Click(widget, {30, 1});
        EXPECT_EQ(below.Take(), "focus down35,6L up35,6 click35,6");

        widget.picture.color = Blue;
        // Covers 10 to 14 in both directions: 12,12 turns blue, while 15,15 just outside keeps the
        // old red.
        widget.Invalidate({10, 10, 5, 5});
        gui.Run();
        EXPECT_EQ(widget.picture.drawn, Core::C2DRectangle(10, 10, 5, 5));
        EXPECT_EQ(gui.GetPixel(widget, {12, 12}), Blue);
        EXPECT_EQ(gui.GetPixel(widget, {15, 15}), Red);
        widget.SetRefreshPosting(true);
        // Now the rest has to follow, with refresh posting switched on.
        widget.InvalidateAll();
        gui.Run();
        EXPECT_EQ(gui.GetPixel(widget, {15, 15}), Blue);
    }
}

} // namespace
