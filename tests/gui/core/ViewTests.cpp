/*
 * Exercises a widget and a frame window once both have native views: geometry, sibling order,
 * creation and end, and state set from another thread. The fixture makes a CGui, then a window,
 * then a root widget as the window's content; the tests put their own widgets below that root or
 * act on the window itself. The local widget class writes 'c' and 'd' when it is created and
 * destroyed. A CEventLog gathers one letter for each event it watches, and Take returns the
 * letters and empties the log.
 */
#include "gui/core/GUIUtils.h"
#include "gui/core/Widget.h"
#include "gui/core/Window.h"
#include "tests/datamodel/EventLog.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

// Widgets and windows with views of the system behind them. Needs a screen.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;

// Writes down what happens to its view.
class Widget : public CCustomWidget, private CWidgetEventsTarget {
public:
    // The qualified call asks for the inherited target, not for the override below that returns
    // this very object. The logging methods can so write first and then pass the event on.
    explicit Widget(Core::C2DRectangle place = {0, 0, 20, 10})
        : CCustomWidget(true), CWidgetEventsTarget(CCustomWidget::GetEventsTarget()) {
        SetPosition(place.origin);
        SetSize(place.size);
    }
    IWidgetEventsTarget& GetEventsTarget() override { return *this; }

    std::string log;
    bool accept = true;

private:
    bool OnCreate(const IWindowCreateEvent& event) override {
        log += 'c';
        // The inherited handler is asked first, so it sees the event even if accept is false. A
        // false result makes Create fail.
        return CWidgetEventsTarget::OnCreate(event) && accept;
    }
    void OnDestroy(const IEvent& event) override {
        log += 'd';
        CWidgetEventsTarget::OnDestroy(event);
    }
};

class View : public testing::Test {
protected:
    // The result is kept for SetUp, because a gtest ASSERT returns from its function and can't be
    // used in a constructor. If the window fails, the root isn't tried.
    View() {
        window_.SetSize({300, 200});
        created_ = window_.Create(nullptr) && root_.CreateInWindow(window_);
    }
    void SetUp() override { ASSERT_TRUE(created_); }

    // The iterator belongs to the caller. The order runs from back to front, so the last child is
    // the topmost.
    std::vector<IWidget*> GetChildren() {
        std::vector<IWidget*> children;
        const std::unique_ptr<Containers::IIterator<IWidget>> child(root_.GetChildren());
        for (child->First(); !child->IsEnd(); child->Next())
            children.push_back(&child->GetCurrent());
        return children;
    }

    // The order of declaration matters: gui_ is constructed first and destroyed last, and root_
    // goes before the window that shows it.
    CGui gui_;
    CFrameWindow window_;
    Widget root_{{0, 0, 200, 100}};
    bool created_;
};

TEST_F(View, FillsItsWindow) {
    EXPECT_EQ(window_.GetContentWidget(), &root_);
    EXPECT_EQ(root_.GetParent(), nullptr);
    EXPECT_EQ(root_.GetNativeWindow(), window_.GetNativeHandle());
    // The window asked for 300 by 200 but took on the 200 by 100 of its content. It follows the
    // content again when that is resized.
    EXPECT_EQ(window_.GetClientSize(), Core::C2DSize(200, 100));
    root_.SetSize({250, 120});
    EXPECT_EQ(root_.GetSize(), Core::C2DSize(250, 120));
    EXPECT_EQ(window_.GetClientSize(), Core::C2DSize(250, 120));
}

TEST_F(View, HasAPlaceAmongItsSiblings) {
    Widget a({10, 20, 30, 40}), b, c;
    for (Widget* child : {&a, &b, &c})
        ASSERT_TRUE(child->Create(root_));
    using Children = std::vector<IWidget*>;
    EXPECT_EQ(a.GetParent(), &root_);
    EXPECT_EQ(GetChildren(), (Children{&a, &b, &c}));
    // New children come in on top. From a, b, c this gives b, c, a, and moving a just above b then
    // gives b, a, c.
    a.BringToFront();
    EXPECT_EQ(GetChildren(), (Children{&b, &c, &a}));
    a.MoveAbove(b);
    EXPECT_EQ(GetChildren(), (Children{&b, &a, &c}));

    c.SetPosition({50, 60});
    // A new parent leaves the position within the parent as it was, so a now lies at (50, 60) +
    // (10, 20) = (60, 80) from the root.
    a.SetParent(c);
    EXPECT_EQ(GetChildren(), (Children{&b, &c}));
    EXPECT_EQ(a.GetPosition(), Core::C2DPoint(10, 20));
    EXPECT_EQ(a.GetScreenPosition() - root_.GetScreenPosition(), Core::C2DVector(60, 80));
    EXPECT_EQ(
        GUIUtils::ScreenToClient(a.GetNativeHandle(), GUIUtils::ClientToScreen(a.GetNativeHandle(), {3, 4})),
        Core::C2DPoint(3, 4));
}

TEST_F(View, TellsWhereItGoes) {
    Widget widget({10, 20, 30, 40});
    ASSERT_TRUE(widget.Create(root_));
    EXPECT_EQ(widget.GetPosition(), Core::C2DPoint(10, 20));
    EXPECT_EQ(widget.GetSize(), Core::C2DSize(30, 40));

    CEventLog log;
    log.Watch(widget.GetSizeChangedEvent(), 's');
    log.Watch(widget.GetHostPositionChangedEvent(), 'p');
    // Setting the values it already has must tell nobody.
    widget.SetPosition({10, 20});
    widget.SetSize({30, 40});
    EXPECT_EQ(log.Take(), "");
    // The top left corner stays.
    widget.SetSize({50, 60});
    EXPECT_EQ(log.Take(), "s");
    EXPECT_EQ(widget.GetPosition(), Core::C2DPoint(10, 20));
    // (10, 20) + (5, -5) = (15, 15). Only the place changes, so 's' must not come along.
    widget.Offset({5, -5});
    EXPECT_EQ(log.Take(), "p");
    EXPECT_EQ(widget.GetPosition(), Core::C2DPoint(15, 15));
}

TEST_F(View, ComesAndGoes) {
    Widget widget;
    CEventLog log;
    log.Watch(widget.GetDestroyedEvent(), 'x');
    // A refused creation must leave neither a view nor an entry among the children.
    widget.accept = false;
    EXPECT_FALSE(widget.Create(root_));
    EXPECT_FALSE(widget.IsCreated());
    EXPECT_TRUE(GetChildren().empty());

    widget.accept = true;
    // The refused attempt may have left letters in both logs. They are dropped so that the checks
    // below see the second creation alone.
    widget.log.clear();
    log.Take();
    ASSERT_TRUE(widget.Create(root_));
    EXPECT_TRUE(widget.IsInvokerThread());
    widget.SetSize({70, 80});
    widget.Destroy();
    EXPECT_EQ(widget.log, "cd");
    EXPECT_EQ(log.Take(), "x");
    EXPECT_TRUE(GetChildren().empty());

    // The same object can be created again, and the size it had before Destroy is used for the new
    // view.
    ASSERT_TRUE(widget.Create(root_));
    EXPECT_EQ(widget.GetSize(), Core::C2DSize(70, 80));
}

// The interface's thread is busy meanwhile. Only there may the system and the listeners hear of it.
TEST_F(View, IsShownAndEnabledFromAnyThread) {
    Widget widget;
    ASSERT_TRUE(widget.Create(root_));
    std::string log;
    const auto thread = std::this_thread::get_id();
    // Writes 'c' on the test's own thread and '?' on another, so one string shows both the number
    // of calls and where they came from.
    System::CCall changed([&] { log += std::this_thread::get_id() == thread ? 'c' : '?'; });
    for (IObject* const object : {static_cast<IObject*>(&widget), static_cast<IObject*>(&window_)}) {
        object->GetVisibilityChangedEvent().Connect(changed);
        object->GetEnableChangedEvent().Connect(changed);
        std::thread([&] {
            object->SetVisible(false);
            object->Enable(false);
        }).join();
        // The new state can be read at once, though join has kept this thread from handling
        // anything. The listeners hear of it only in Run.
        EXPECT_FALSE(object->IsVisible() || object->IsEnabled());
        EXPECT_EQ(log, "");
        gui_.Run();
        EXPECT_FALSE(object->IsShown());
        EXPECT_EQ(std::exchange(log, {}), "cc");
        // The listener is destroyed before the widget and the window, so it is taken off both
        // while all of them exist.
        object->GetVisibilityChangedEvent().DisconnectAll(&changed);
        object->GetEnableChangedEvent().DisconnectAll(&changed);
    }
}

TEST_F(View, EndsBeforeItWasShown) {
    auto widget = std::make_unique<Widget>();
    auto window = std::make_unique<CFrameWindow>();
    ASSERT_TRUE(widget->Create(root_) && window->Create(nullptr));
    bool isTold = false;
    System::CCall changed([&] { isTold = true; });
    for (IObject* const object : {static_cast<IObject*>(widget.get()), static_cast<IObject*>(window.get())}) {
        object->GetVisibilityChangedEvent().Connect(changed);
        object->GetEnableChangedEvent().Connect(changed);
        std::thread([=] {
            object->SetVisible(false);
            object->Enable(false);
        }).join();
    }
    // Both objects go while the notices from the other thread still wait. Run must then neither
    // call the listener nor reach for the deleted objects.
    widget.reset();
    window.reset();
    gui_.Run();
    EXPECT_FALSE(isTold);
}

TEST_F(View, IsReachedThroughItsHandle) {
    CEventLog log;
    log.Watch(window_.GetAlphaChangedEvent(), 'a');
    // Only the handle is passed, yet the change arrives at the window object behind it, which
    // tells its listeners.
    GUIUtils::SetWindowAlpha(window_.GetNativeHandle(), 0.5f);
    EXPECT_EQ(log.Take(), "a");
    EXPECT_FALSE(GUIUtils::IsWindowOpaque(window_.GetNativeHandle()));
    EXPECT_EQ(GUIUtils::GetWidgetSize(root_.GetNativeHandle()), root_.GetSize());
}

TEST_F(View, EndsWithItsWindow) {
    CEventLog log;
    log.Watch(window_.GetClosedByUserEvent(), 'u');
    log.Watch(window_.GetDestroyedEvent(), 'x');
    window_.Destroy();
    // No 'u' here: the program ended the window, not the user. The content loses its view too, and
    // the window can be created anew.
    EXPECT_EQ(log.Take(), "x");
    EXPECT_FALSE(window_.IsCreated());
    EXPECT_FALSE(root_.IsCreated());
    EXPECT_EQ(root_.log, "cd");
    EXPECT_TRUE(window_.Create(nullptr));
}

} // namespace
