/*
 * Checks how a knob turns drags, wheel, keys and clicks into values, and that each capture it
 * begins also ends. The fixture makes the knob continuous, as it starts with two positions, and
 * gives the same image to each state. The user plays mouse and keyboard without a window, and the
 * parameter logs b, v and e for begin, value and end. Modifiers stay set on the user until a test
 * changes them, so they carry over from one action to the next.
 */
#include "gui/widgets/ImageParamKnob.h"

#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;

struct Knob : testing::Test {
    Knob() {
        const Graphics::CRows strip(20, "rrrrrrrrrr");
        for (int state = 0; state < PushableWidget::StateCount; ++state)
            knob.GetGraphics().SetStateImage(state, *Graphics::MakeImage(strip), nullptr);
        knob.GetGraphics().UpdateSize();
        SetContinuous();
    }
    void SetContinuous() { knob.GetParamControl().SetPositionsCount(-1); }
    // Drops the log of the change, so that the next Take shows what the user did and nothing else.
    void SetValue(double value) {
        param.SetValue(value);
        param.Take();
    }

    CWatchedParam param;
    CGUIImageParamKnob knob{param};
    CUser user{knob};
};

TEST_F(Knob, FollowsTheDrag) {
    EXPECT_EQ(CGUIImageParamKnob(param).GetParamControl().GetPositionsCount(), 2);
    user.Press({5, 5});
    EXPECT_TRUE(knob.GetPushableState().IsPushed());
    // Up raises the value: 30 of 60 pixels give 0.5. The 4 pixels to the right don't count.
    user.Drag({9, -25});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.5);
    user.modifiers = {EModifier::Shift};
    // The mouse hasn't moved since the last drag. Fine mode must count from here and not from the
    // press, or the value would leap.
    user.Drag({9, -25});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.5) << "no jump";
    // Fine mode is ten times slower, so 6 pixels give 6 / 600 = 0.01.
    user.Drag({9, -31});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.51);
    user.modifiers = {};
    // 36 pixels down would take 0.6 from 0.51, so the value stops at 0.
    user.Drag({9, 5});
    EXPECT_NEAR(param.GetValue(), 0, 1e-9) << "limited";
    user.Release({9, 5});
    EXPECT_FALSE(knob.GetPushableState().IsPushed());
    const std::string log = param.Take();
    EXPECT_EQ(log.front(), 'b');
    // The first e is also the last letter: switching modifiers in mid-drag doesn't end the
    // capture.
    EXPECT_EQ(log.find('e'), log.size() - 1);
    user.Drag({5, -100});
    EXPECT_EQ(param.Take(), "");

    knob.SetHorizontalDrag(true);
    knob.SetPixelRange(100);
    user.Press({5, 5});
    // Now 25 pixels to the right out of 100 count and the way up doesn't.
    user.Drag({30, -20});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.25);
    user.Release();
    // A range of 0 leaves nothing to divide by; the drag is then without effect and 0.25 stays.
    knob.SetPixelRange(0);
    user.Press({5, 5});
    user.Drag({30, -20});
    user.Release();
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.25);
}

TEST_F(Knob, EndsWhatItBeganWhenTheReleaseWillNotCome) {
    SetValue(0.5);
    const std::vector<std::function<void()>> ways = {[&] { user.SetFocus(false); },
                                                     [&] { knob.Enable(false); },
                                                     [&] {
                                                         // A move without a held button tells the knob that
                                                         // it missed the release.
                                                         user.Move({5, 9});
                                                     }};
    for (const auto& interrupt : ways) {
        user.Press({5, 5});
        interrupt();
        EXPECT_EQ(param.Take(), "be");
        EXPECT_FALSE(knob.GetPushableState().IsPushed());
        // What arrives after the interruption belongs to no capture and must leave the log empty.
        user.Drag({5, -20});
        user.Release({5, -20});
        EXPECT_EQ(param.Take(), "");
        // One of the ways disables the knob, and the next round needs it enabled.
        knob.Enable(true);
    }
    // The right press resets from 0.5 to 0.25 and its release never comes, so the lost focus has
    // to end the capture.
    user.PressRight();
    user.SetFocus(false);
    EXPECT_EQ(param.Take(), "bve");
    user.SetFocus(true);
    user.modifiers = {EModifier::Shift};
    user.PressKey(EKeyCode::Up);
    // The key is still down here. Losing the focus must end both its capture and the fine mode
    // that Shift switched on.
    user.SetFocus(false);
    EXPECT_EQ(param.Take(), "bve");
    EXPECT_FALSE(knob.GetParamControl().IsFineMode());
}

TEST_F(Knob, ResetsToTheDefault) {
    const std::vector<std::function<void()>> ways = {[&] { user.modifiers = {EModifier::Alt}, user.Click(); },
                                                     [&] { user.PressRight(), user.ReleaseRight(); },
                                                     [&] {
                                                         // Changes the reset key for good, so this way comes
                                                         // last, after the one that needs Alt.
                                                         knob.SetResetModifierKey(EModifier::Control),
                                                             user.modifiers = {EModifier::Control},
                                                             user.Click();
                                                     }};
    for (const auto& reset : ways) {
        SetValue(1);
        reset();
        EXPECT_EQ(param.GetValue(), 0.25);
        EXPECT_EQ(param.Take(), "bve");
    }
}

TEST_F(Knob, MovesByStepsOfTheWheel) {
    user.SetFocus(true);
    // Two notches are two steps. With 11 positions a step is 1 / 10, without positions 1 / 60, and
    // Shift takes a tenth of either. A single position has no step, so the capture holds no value.
    const struct {
        int positions;
        bool fine;
        double expected;
    } cases[] = {{11, false, 0.7},
                 {11, true, 0.52},
                 {-1, false, 0.5 + 2.0 / 60},
                 {-1, true, 0.5 + 0.2 / 60},
                 {1, false, 0.5}};
    for (const auto& c : cases) {
        SetContinuous();
        SetValue(0.5);
        knob.GetParamControl().SetPositionsCount(c.positions);
        user.modifiers = {};
        if (c.fine) user.modifiers = {EModifier::Shift};
        user.Turn(2);
        EXPECT_DOUBLE_EQ(param.GetValue(), c.expected) << c.positions << c.fine;
        EXPECT_EQ(param.Take(), c.positions == 1 ? "be" : "bve");
        EXPECT_FALSE(knob.GetParamControl().IsFineMode());
    }
}

TEST_F(Knob, MovesByKeys) {
    user.SetFocus(true);
    knob.GetParamControl().SetPositionsCount(21);
    using Key = EKeyCode;
    // With 21 positions an arrow moves by 1 / 20 = 0.05 and a page key by five such steps, 0.25.
    const std::pair<Key, double> keys[] = {{Key::Up, 0.55},   {Key::Right, 0.55},  {Key::Down, 0.45},
                                           {Key::Left, 0.45}, {Key::PageUp, 0.75}, {Key::PageDown, 0.25}};
    for (const auto& [key, expected] : keys) {
        SetValue(0.5);
        EXPECT_TRUE(user.PressKey(key));
        EXPECT_DOUBLE_EQ(param.GetValue(), expected);
        // The capture lasts as long as the key is held, so e comes with the release.
        EXPECT_EQ(param.Take(), "bv");
        user.ReleaseKey(key);
        EXPECT_EQ(param.Take(), "e");
    }
    SetValue(0.5);
    // Three repeats of one held key add up to 3 * 0.05.
    user.PressKey(Key::Up, 3);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.65);

    // The signs follow the value, the arrows the picture.
    knob.GetParamControl().SetReverse(true);
    SetValue(0.5);
    user.Type('+');
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.55);
    // Up turns the reversed knob towards lower values, back from 0.55 to 0.5, while plus raised
    // the value before.
    user.Type(Key::Up);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.5);
    user.Type('-');
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.45);
    user.Type('D');
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.25);
    // Keys without a meaning must be reported as unhandled, so that others can use them.
    EXPECT_FALSE(user.PressKey('x'));
    EXPECT_FALSE(user.PressKey(Key::Return));

    knob.GetParamControl().SetPositionsCount(1);
    user.Type(Key::Up);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.25) << "nowhere to go";
}

TEST_F(Knob, MayEndWithAChangeOfItsParameter) {
    auto doomed = std::make_unique<CGUIImageParamKnob>(param);
    doomed->GetParamControl().SetPositionsCount(-1);
    CUser other(*doomed);
    other.SetFocus(true);
    // Destroys the knob while it is still handling the wheel. The user keeps pointing at it, so
    // nothing may be done through it afterwards.
    System::CCall end([&] { doomed.reset(); });
    param.GetValueChangedEvent().Connect(end);
    other.Turn(1);
    EXPECT_FALSE(doomed);
    param.GetValueChangedEvent().DisconnectAll(&end);
    EXPECT_EQ(param.Take(), "bve") << "hosts wait for the end";
}

} // namespace
