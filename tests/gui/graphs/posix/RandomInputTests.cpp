/*
 * Plays random but repeatable user input on parameter controls and checks that a disabled or
 * hidden control leaves its data alone and holds on to no gesture. A table pairs each kind of
 * control with a function that builds it on a fresh Model, and both tests walk that table. Input
 * goes through CUser to the widget, the widget changes the Model, and the tests look at the Model
 * alone. The Model is created before the widget and so outlives it.
 */
#include "gui/graphs/MouseCoordinates.h"
#include "gui/graphs/XYZoomSelector.h"
#include "gui/widgets/Buttons.h"
#include "gui/widgets/ImageParamJoystick.h"
#include "gui/widgets/ImageParamKnob.h"
#include "gui/widgets/LinearSlider.h"
#include "gui/widgets/ParamText.h"
#include "gui/widgets/StringViewers.h"
#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

#include <array>
#include <random>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;

// Hit all over, also without pictures.
template <class Widget>
struct TSolid : Widget {
    using Widget::Widget;
    bool HitTest(Core::C2DPoint point) const override {
        return Core::C2DRectangle(0, 0, 40, 40).Contains(point);
    }
};

// What a control can change.
struct Model {
    // Joins all that a control can change into one string, so that one comparison notices a change
    // in any of it.
    std::string GetState() {
        std::string state = std::string(text.GetValue()) + std::to_string(runs);
        for (const CWatchedParam& param : params)
            state += " " + std::to_string(param.GetValue());
        return state;
    }
    bool IsCaptured() const {
        return text.IsCaptured() ||
               std::any_of(params.begin(), params.end(), [](auto& param) { return param.IsCaptured(); });
    }

    std::array<CWatchedParam, 6> params;
    DataModel::Objects::CCaptureString text;
    int runs = 0;
    // The call holds the address of this Model, so the Model has to stay where it was made.
    DataModel::Objects::CAction action{new System::CCall([this] { ++runs; }), true};
};

using Controls = std::vector<std::pair<const char*, std::unique_ptr<ILightWidget> (*)(Model&)>>;

// Each instantiation has the same signature, so it fits the plain function pointer in Controls.
// Kinds whose constructors take other arguments use a lambda without captures, which converts to
// the same pointer.
template <class Widget>
std::unique_ptr<ILightWidget> OnOne(Model& model) {
    return std::make_unique<TSolid<Widget>>(model.params[0]);
}
template <class Widget>
std::unique_ptr<ILightWidget> OnThree(Model& model) {
    return std::make_unique<TSolid<Widget>>(model.params[0], model.params[1], model.params[2]);
}

const Controls Kinds = {
    {"knob", OnOne<CGUIImageParamKnob>},
    {"slider", OnOne<CSkinLinearParamSlider>},
    {"button", OnOne<CGUIInvisibleParamButton>},
    {"switch", OnOne<CGUIInvisibleParamToggleSwitch>},
    {"menu button", OnOne<CGUIInvisibleParamDropDownList>},
    {"pad", OnThree<CParamScratchPad>},
    {"joystick", OnThree<CGUIImageParamJoystick>},
    {"text",
     [](Model& model) -> std::unique_ptr<ILightWidget> {
         return std::make_unique<TSolid<CGUIParamTextControl>>(model.params[0], true);
     }},
    {"text field",
     [](Model& model) -> std::unique_ptr<ILightWidget> {
         return std::make_unique<TSolid<CGUIStringEditableViewer>>(model.text, true);
     }},
    {"action button",
     [](Model& model) -> std::unique_ptr<ILightWidget> {
         return std::make_unique<TSolid<CGUIInvisibleActionButton>>(model.action);
     }},
    {"coordinates",
     [](Model& model) -> std::unique_ptr<ILightWidget> {
         return std::make_unique<TSolid<CGUIParamMouseCoordinates>>(model.params[0], model.params[1]);
     }},
    {"zoom pad",
     [](Model& model) -> std::unique_ptr<ILightWidget> {
         auto& p = model.params;
         return std::make_unique<TSolid<CGUIXYZoomSelector>>(p[0], p[1], p[2], p[3], p[4], p[5]);
     }},
};

// Does something that a user can do, in any order: releases may be missing. Dialogs to type a value in have
// no window to open over here; Windows would open them all the same, and they have gestures of their own.
void ActAtRandom(CUser& user, std::mt19937& random) {
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    // Both coordinates run from 0 to 59 while the widget is 40 wide and high, so more than half of
    // the points miss it and gestures can also begin or end outside.
    const Core::C2DPoint point(pick(60), pick(60));
    constexpr EKeyCode keys[] = {EKeyCode::Up, EKeyCode::Left, EKeyCode::PageDown, EKeyCode::Return,
                                 EKeyCode::Shift};
    const EKeyCode key = keys[pick(5)];
    const char character = "+-dD"[pick(4)];
    user.modifiers.clear();
    if (pick(4) == 0) user.modifiers.push_back(pick(2) ? EModifier::Shift : EModifier::Alt);
    // Point, key and character are drawn before the action is chosen, so they use up random
    // numbers even when the action ignores them. A turn goes from -2 to 2, zero included.
    const std::function<void()> actions[] = {
        [&] { user.Move(point); },          [&] { user.Press(point); },
        [&] { user.Drag(point); },          [&] { user.Release(point); },
        [&] { user.DoubleClick(point); },   [&] { user.PressRight(); },
        [&] { user.ReleaseRight(); },       [&] { user.Turn(pick(5) - 2); },
        [&] { user.PressKey(key); },        [&] { user.ReleaseKey(key); },
        [&] { user.PressKey(character); },  [&] { user.ReleaseKey(character); },
        [&] { user.SetFocus(pick(3) > 0); }};
    actions[pick(std::size(actions))]();
}

TEST(EveryControl, ChangesNothingWhileDisabledOrHiddenAndEndsItsGestures) {
    for (const auto& [name, create] : Kinds) {
        SCOPED_TRACE(name);
        // The fixed seed makes a failure come back under the same story number. Each kind starts
        // its own sequence, so a new entry in the table does not change the stories of the others.
        std::mt19937 random(1);
        // Keeps the test from passing on a control that does not react at all: at least one action
        // in its 200 stories must change the model.
        bool works = false;
        for (int story = 0; story < 200; ++story) {
            Model model;
            model.text.SetValue("text");
            const std::string start = model.GetState();
            const std::unique_ptr<ILightWidget> widget = create(model);
            widget->SetSize({40, 40});
            CUser user(*widget);
            const auto act = [&] {
                for (unsigned count = random() % 8; count > 0; --count) {
                    ActAtRandom(user, random);
                    works |= model.GetState() != start;
                }
            };
            act();
            const bool isDisabled = random() % 2;
            isDisabled ? widget->Enable(false) : widget->SetVisible(false);
            // Taken only after the control was disabled or hidden, so a change made by ending the
            // gesture itself is allowed. Only what later input does is compared.
            const std::string state = model.GetState();
            ASSERT_FALSE(model.IsCaptured()) << story << (isDisabled ? ", disabled" : ", hidden");
            act();
            ASSERT_EQ(model.GetState(), state) << story << (isDisabled ? ", disabled" : ", hidden");
            ASSERT_FALSE(model.IsCaptured()) << story;

            isDisabled ? widget->Enable(true) : widget->SetVisible(true);
            act();
            // Whatever was pressed: the mouse comes back without a button, and goes on to something else.
            user.Move({1, 1});
            user.SetFocus(false);
            ASSERT_FALSE(model.IsCaptured()) << story;
        }
        EXPECT_TRUE(works);
    }
}

// A listener may disable the widget with the very press that begins a gesture on several parameters.
TEST(EveryControl, EndsTheGestureOfThePressThatDisablesIt) {
    for (const auto& [name, create] : Kinds) {
        Model model;
        const std::unique_ptr<ILightWidget> widget = create(model);
        widget->SetSize({40, 40});
        CUser user(*widget);
        // Controls on the text or the action get no parameter, so this does not run for them and
        // they are checked after a plain press.
        System::CCall disable([&] { widget->Enable(false); });
        for (CWatchedParam& param : model.params)
            param.GetBeginCaptureEvent().Connect(disable);
        user.Press({5, 5});
        EXPECT_FALSE(model.IsCaptured()) << name;
        // The listener is declared last and destroyed first, while the parameters live on, so it
        // is taken off their events here.
        for (CWatchedParam& param : model.params)
            param.GetBeginCaptureEvent().DisconnectAll(&disable);
    }
}

} // namespace
