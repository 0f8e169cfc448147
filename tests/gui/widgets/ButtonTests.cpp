/*
 * Plays a user's mouse and keys against buttons that change a parameter or run an action, and
 * checks what arrives there. The parameter writes b when an edit begins, v for a new value and e
 * when it ends, and Take empties that log. Actions are counted instead. CUser carries focus,
 * modifiers and held buttons from one call to the next, so the order of the calls within a test is
 * part of what it tests.
 */
#include "gui/widgets/Buttons.h"

#include "tests/gui/Geometry.h"
#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;
using DataModel::Objects::CAction;

// The buttons are 20 by 20, except where a test sets another size.
constexpr Core::C2DPoint Inside(5, 5);
constexpr Core::C2DPoint Outside(50, 50);

template <class Button>
struct TOnParam {
    explicit TOnParam(double value = 0) : param(value) { button.SetSize({20, 20}); }

    // The order of these members matters: the button is built from the parameter and the user from
    // the button.
    CWatchedParam param;
    Button button{param};
    CUser user{button};
};

using ParamButton = TOnParam<CGUIInvisibleParamButton>;

TEST(ParamButton, StepsThroughThePositions) {
    struct Case {
        int positions;
        bool loop;
        double from;
        std::vector<double> clicks;
    };
    // Three positions are 0, 0.5 and 1, so 0.5 goes to 1, then round to 0 and to 0.5 again.
    // Without the loop a click at 1 stays there. From 0.3 one click leads to 1, not to 0.5. With 1
    // or -1 positions there is nowhere to step.
    const Case cases[] = {{2, true, 0, {1, 0, 1}}, {2, false, 0, {1, 1}}, {3, true, 0.5, {1, 0, 0.5}},
                          {3, true, 0.3, {1}},     {1, true, 0.5, {0.5}}, {-1, true, 0.5, {0.5}}};
    for (const Case& c : cases) {
        ParamButton on(c.from);
        on.button.GetParamControl().SetPositionsCount(c.positions);
        on.button.SetLoop(c.loop);
        for (const double expected : c.clicks) {
            on.param.Take();
            on.user.Click();
            EXPECT_DOUBLE_EQ(on.param.GetValue(), expected) << c.positions << " from " << c.from;
            const std::string log = on.param.Take();
            // A click that changes nothing still begins and ends an edit.
            EXPECT_TRUE(log == "bve" || log == "be") << log;
        }
    }
}

TEST(ParamButton, TakesTheNumberOfImagesAsPositions) {
    CWatchedParam param;
    CGUIImageParamButton button(param);
    button.GetGraphics().SetFrameCount(3);
    button.GetGraphics().SetStateImage(1, *Graphics::MakeImage({"rrgb"}), nullptr);
    button.SetSize({20, 20});
    CUser user(button);
    button.GetGraphics().SetStateImage(3, *Graphics::MakeImage({"r", "g", "b"}), nullptr);
    button.GetGraphics().UpdateSize();
    user.Click({0, 0});
    // Three frames give the positions 0, 0.5 and 1, so one click from 0 leads to the middle one,
    // which is drawn as the second frame, g.
    EXPECT_EQ(param.GetValue(), 0.5);
    // The mouse is over it.
    EXPECT_EQ(Graphics::Draw({1, 1}, [&](auto& surface) { button.GetGraphics().Draw(surface, nullptr); }),
              Graphics::CRows({"g"}));
}

TEST(ParamButton, StepsWhenThePressIsCompleted) {
    using Story = std::function<void(ParamButton&)>;
    // Each story gets a new button with two positions and the value 0. A completed press logs
    // "bve" and one given up logs "be", and no story may leave the button pushed.
    const struct {
        const char* name;
        Story story;
        const char* log;
        double value;
    } cases[] = {
        {"released outside",
         [](auto& on) {
             on.user.Press(Inside);
             on.user.Drag(Outside);
             EXPECT_FALSE(on.button.GetPushableState().IsPushed());
             on.user.Release(Outside);
             on.user.Move(Inside);
         },
         "be", 0},
        {"out and back",
         [](auto& on) {
             // Dragging out ends the first edit without a value. Dragging back in begins another,
             // which the release completes.
             on.user.Press(Inside);
             on.user.Drag(Outside);
             on.user.Drag(Inside);
             EXPECT_TRUE(on.button.GetPushableState().IsPushed());
             on.user.Release(Inside);
         },
         "bebve", 1},
        {"double click", [](auto& on) { on.user.DoubleClick(); }, "bvebve", 0},
        {"disabled meanwhile",
         [](auto& on) {
             on.user.Press();
             // Disabling ends the edit at once, so the release that follows must add nothing.
             on.button.Enable(false);
             on.user.Release();
         },
         "be", 0},
        {"focus gone meanwhile",
         [](auto& on) {
             on.user.Press();
             on.user.SetFocus(false);
             on.user.Release();
         },
         "be", 0},
        {"release taken by something else",
         [](auto& on) {
             on.user.Press(Inside);
             on.user.Drag(Outside);
             // A move without a button after a drag shows that the release went elsewhere. Coming
             // back must not complete the old press.
             on.user.Move(Outside);
             on.user.Move(Inside);
         },
         "be", 0},
        {"keys while disabled",
         [](auto& on) {
             on.user.SetFocus(true);
             on.button.Enable(false);
             on.user.Type(EKeyCode::Return);
         },
         "", 0},
        {"removed meanwhile",
         [](auto& on) {
             on.user.Press();
             // Without a host no release can arrive any more, so the open edit has to end here.
             on.button.SetHost(nullptr, nullptr);
         },
         "be", 0},
        {"keys",
         [](auto& on) {
             on.user.Click(Outside);
             on.user.SetFocus(true);
             // The second press stands for the key repeating, and both make one step with the
             // release. With PageDown and Left that is three steps, from 0 to 1, 0 and 1. The
             // click outside before them does nothing.
             on.user.PressKey(EKeyCode::Return);
             on.user.PressKey(EKeyCode::Return);
             on.user.ReleaseKey(EKeyCode::Return);
             on.user.Type(EKeyCode::PageDown);
             on.user.Type(EKeyCode::Left);
             EXPECT_FALSE(on.user.PressKey(EKeyCode::Space));
             EXPECT_FALSE(on.user.PressKey('D'));
         },
         "bvebvebve", 1},
        {"key held while the mouse comes and goes",
         [](auto& on) {
             on.user.Move(Inside);
             on.user.SetFocus(true);
             on.user.PressKey(EKeyCode::Up);
             // Leaving with the mouse gives up the press of the key as well, so its release makes
             // no step.
             on.user.Move(Outside);
             on.user.ReleaseKey(EKeyCode::Up);
             on.user.Move(Inside);
         },
         "be", 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ParamButton on;
        on.button.GetParamControl().SetPositionsCount(2);
        c.story(on);
        EXPECT_EQ(on.param.Take(), c.log);
        EXPECT_EQ(on.param.GetValue(), c.value);
        EXPECT_FALSE(on.button.GetPushableState().IsPushed());
    }
}

TEST(ParamButton, ResetsToTheDefault) {
    ParamButton on(1);
    // The right button sets the default of 0.25 as soon as it goes down; only the end of the edit
    // waits for the release.
    on.user.PressRight();
    EXPECT_EQ(on.param.Take(), "bv");
    EXPECT_EQ(on.param.GetValue(), 0.25);
    on.user.ReleaseRight();
    EXPECT_EQ(on.param.Take(), "e");

    on.param.SetValue(1);
    on.param.Take();
    on.user.modifiers = {EModifier::Alt};
    on.user.Click();
    EXPECT_EQ(on.param.Take(), "bve");
    on.param.SetValue(1);
    on.param.Take();
    // Alt is still held in the next click but no longer resets, so no v is logged.
    on.button.SetResetModifierKey(EModifier::Control);
    on.user.Click();
    EXPECT_EQ(on.param.Take(), "be");
    on.user.modifiers = {};
    on.user.Type('d');
    EXPECT_EQ(on.param.GetValue(), 0.25);
}

TEST(ParamButton, TakesFinerStepsWithShift) {
    ParamButton on;
    on.button.GetParamControl().SetPositionsCount(2);
    on.user.modifiers = {EModifier::Shift};
    on.user.Click();
    // A step between two positions is 1, and Shift makes it a tenth of that. The next step without
    // Shift leads from 0.1 to 1 and not beyond.
    EXPECT_DOUBLE_EQ(on.param.GetValue(), 0.1);
    on.user.modifiers = {};
    on.user.Type(EKeyCode::Return);
    EXPECT_DOUBLE_EQ(on.param.GetValue(), 1);
    on.user.modifiers = {EModifier::Shift};
    on.user.Press();
    // Losing the focus in the middle of a press with Shift must also end the fine mode.
    on.user.SetFocus(false);
    EXPECT_FALSE(on.button.GetParamControl().IsFineMode());
}

TEST(ParamToggleSwitch, IsOnWhileItIsHeld) {
    TOnParam<CGUIInvisibleParamToggleSwitch> on;
    on.user.Press(Inside);
    EXPECT_EQ(on.param.Take(), "bv");
    EXPECT_EQ(on.param.GetValue(), 1);
    // The mouse already holds the switch, so the key adds nothing to the log. Dragging out then
    // switches off and ends the edit.
    on.user.PressKey(EKeyCode::Return);
    on.user.Drag(Outside);
    EXPECT_EQ(on.param.Take(), "ve");
    EXPECT_EQ(on.param.GetValue(), 0);
    on.user.Drag(Inside);
    on.user.Release(Inside);
    EXPECT_EQ(on.param.Take(), "bvve");

    on.user.PressKey(EKeyCode::Up);
    EXPECT_EQ(on.param.GetValue(), 1);
    // Losing the focus works like letting go of the key: the value returns to 0 and the edit ends.
    on.user.SetFocus(false);
    EXPECT_EQ(on.param.Take(), "bvve");
    on.user.DoubleClick();
    EXPECT_EQ(on.param.Take(), "bvvebvve");
    EXPECT_FALSE(on.button.GetPushableState().IsPushed());
}

struct ActionButton : testing::Test {
    // The action is declared before the button and the button before the user, as each refers to
    // the one before.
    ActionButton() { button->SetSize({20, 20}); }
    // Returns the number of runs since the last call and starts again from 0.
    int TakeRuns() { return std::exchange(runs, 0); }

    int runs = 0;
    CAction action{new System::CCall([this] { ++runs; }), true};
    std::unique_ptr<CGUIInvisibleActionButton> button = std::make_unique<CGUIInvisibleActionButton>(action);
    CUser user{*button};
};

TEST_F(ActionButton, RunsWhenThePressIsCompleted) {
    user.Press(Inside);
    EXPECT_EQ(TakeRuns(), 0);
    EXPECT_TRUE(button->GetPushableState().IsPushed());
    user.Drag(Outside);
    user.Drag(Inside);
    user.Release(Inside);
    EXPECT_EQ(TakeRuns(), 1);
    user.Press(Inside);
    user.Drag(Outside);
    user.Release(Outside);
    EXPECT_EQ(TakeRuns(), 0);
    user.Move(Inside);
    user.DoubleClick(Inside);
    EXPECT_EQ(TakeRuns(), 2);
    // Up is not taken here, though it does press a parameter button.
    EXPECT_FALSE(user.PressKey(EKeyCode::Up));
    user.Type(EKeyCode::Return);
    EXPECT_EQ(TakeRuns(), 1);

    user.Press(Inside);
    // Being disabled and enabled again in between does not give up the press: the release still
    // runs the action once.
    action.Enable(false);
    EXPECT_EQ(button->GetPushableState().GetValue(), PushableWidget::EStateValue::Disabled);
    action.Enable(true);
    user.Release(Inside);
    EXPECT_EQ(TakeRuns(), 1);
}

TEST_F(ActionButton, RunsWhenThePressBegins) {
    button->SetExecuteOnMouseDown(true);
    user.Press(Inside);
    EXPECT_EQ(TakeRuns(), 1);
    user.Release(Inside);
    EXPECT_EQ(TakeRuns(), 0);
    user.PressKey(EKeyCode::Return);
    // A repeated key does not run the action again before it was released.
    user.PressKey(EKeyCode::Return);
    EXPECT_EQ(TakeRuns(), 1);
    user.ReleaseKey(EKeyCode::Return);
    EXPECT_EQ(TakeRuns(), 0);
    // A menu that opened took the release.
    user.Press(Inside);
    // A move without a button shows that the press is over, so the button must not look pushed.
    user.Move(Inside);
    EXPECT_FALSE(button->GetPushableState().IsPushed());
    TakeRuns();

    // The key repeats, whatever the mouse does.
    user.PressKey(EKeyCode::Return);
    // A move inside the button must not count as letting go of the key. If it did, the repeat
    // would run the action a second time.
    user.Move({6, 6});
    user.PressKey(EKeyCode::Return);
    EXPECT_EQ(TakeRuns(), 1);
    user.ReleaseKey(EKeyCode::Return);
    action.Enable(false);
    user.SetFocus(true);
    user.Type(EKeyCode::Return);
    EXPECT_EQ(TakeRuns(), 0);
}

TEST_F(ActionButton, MayEndWithItsAction) {
    for (const bool onMouseDown : {false, true}) {
        auto doomed = std::make_unique<CGUIInvisibleActionButton>(action);
        doomed->SetSize({20, 20});
        doomed->SetExecuteOnMouseDown(onMouseDown);
        CUser other(*doomed);
        // The command destroys the button that is just running it. The button must not use its
        // members once the action has returned.
        action.SetCommand(new System::CCall([&] { doomed.reset(); }), true);
        other.Press(Inside);
        // When the action runs on mouse down, the button is already gone after Press and there is
        // nothing left to release.
        if (doomed) other.Release(Inside);
        EXPECT_FALSE(doomed);
    }
}

} // namespace
