/*
 * Runs widgets in a real window, where menus and dialogs open and messages are processed while a
 * click is still being handled. Each test puts a widget into a CLightWidgetAdapter, creates that
 * in the parent window and acts through CGui. The parameter logs what it is told: b for the begin
 * of a capture, v for a value and e for the end; Take returns the log and empties it. Some tests
 * destroy the host or the editor from a listener, in the middle of such a call.
 */
#include "gui/widgets/Buttons.h"
#include "gui/widgets/FineEdit.h"
#include "gui/widgets/FineEditDialogs.h"
#include "gui/widgets/ImageParamKnob.h"
#include "tests/gui/widgets/User.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;

struct MenuButton : testing::Test {
    MenuButton() {
        param.GetInfo().SetUnit("dB");
        button->SetSize({40, 20});
        button->GetParamControl().SetPositionsCount(3);
        EXPECT_TRUE(host->Create(gui.GetParent()));
        gui.Run();
    }
    // The answer has to be ready before the click, since the click opens the menu and returns
    // after the menu has closed. An index of -1 chooses nothing.
    void Choose(int index) {
        gui.ChooseFromMenu(index);
        gui.Click(*host, {20, 10});
    }

    // Members end in reverse order, so the host goes first, while the parameter and the window it
    // uses still exist.
    CGui gui;
    CWatchedParam param;
    CGUIInvisibleParamDropDownList* button = new CGUIInvisibleParamDropDownList(param);
    std::unique_ptr<CLightWidgetAdapter> host = std::make_unique<CLightWidgetAdapter>(button, 1);
};

TEST_F(MenuButton, SetsTheChosenPosition) {
    Choose(1);
    // Three positions lie 1 / (3 - 1) apart, so index 1 means 0.5.
    EXPECT_EQ(param.GetValue(), 0.5);
    EXPECT_EQ(param.Take(), "bve");
    EXPECT_STREQ(button->GetTextViewer().GetValue(), "1.00 dB") << "the last entry";
    Choose(2);
    EXPECT_EQ(param.GetValue(), 1);
    param.Take();
    // Leaving the menu without a choice still closes the capture, but no value is sent in between.
    Choose(-1);
    EXPECT_EQ(param.Take(), "be");
    EXPECT_FALSE(button->GetPushableState().IsPushed());

    // A right click opens no menu but resets to the default of 0.25, as the key D does below.
    gui.Click(*host, {20, 10}, EMouseButton::Right);
    EXPECT_EQ(param.GetValue(), 0.25);
    EXPECT_EQ(param.Take(), "bve");
    param.SetValue(1);
    gui.Type("D");
    EXPECT_EQ(param.GetValue(), 0.25);

    param.Take();
    button->GetParamControl().SetPositionsCount(-1);
    gui.Click(*host, {20, 10});
    EXPECT_EQ(param.Take(), "") << "no positions, no menu";
    param.SetValue(1);
    // A single position stands for 0, so choosing it moves the value down from 1.
    button->GetParamControl().SetPositionsCount(1);
    Choose(0);
    EXPECT_EQ(param.GetValue(), 0);
}

TEST_F(MenuButton, MayEndWhileItsMenuIsOpen) {
    // The listener runs inside the click and destroys the host with its button. The log must still
    // get its e.
    System::CCall close([&] { host.reset(); });
    param.GetBeginCaptureEvent().Connect(close);
    gui.Click(*host, {20, 10});
    EXPECT_FALSE(host);
    // The parameter is a member and outlives this local call object, so the link has to be cut
    // here.
    param.GetBeginCaptureEvent().DisconnectAll(&close);
    EXPECT_EQ(param.Take(), "be");
}

TEST(ParamButtonInAWindow, StepsWithEachClickOfADoubleClick) {
    CGui gui;
    CWatchedParam param;
    auto* const button = new CGUIInvisibleParamButton(param);
    button->SetSize({40, 20});
    button->GetParamControl().SetPositionsCount(3);
    CLightWidgetAdapter host(button, 1);
    ASSERT_TRUE(host.Create(gui.GetParent()));
    gui.Click(host, {20, 10}, EMouseButton::Left, 2);
    EXPECT_EQ(param.Take(), "bvebve");
    gui.Press(host, {20, 10});
    // The button is 20 high, so y = 100 is outside. Leaving and returning with the mouse held
    // makes two captures but one step.
    gui.Drag(host, {20, 100});
    gui.Drag(host, {20, 10});
    gui.Release(host, {20, 10});
    EXPECT_EQ(param.Take(), "bebve");
}

TEST(KnobInAWindow, OpensADialogToTypeAValueIn) {
    CGui gui;
    CWatchedParam param;
    auto* const knob = new CGUIImageParamKnob(param);
    for (int state = 0; state < PushableWidget::StateCount; ++state)
        knob->GetGraphics().SetStateImage(state, *Graphics::MakeImage({"rr", "rr", "rr", "rr"}), nullptr);
    knob->GetGraphics().UpdateSize();
    knob->GetParamControl().SetPositionsCount(-1);
    CLightWidgetAdapter host(knob, 1);
    ASSERT_TRUE(host.Create(gui.GetParent()));

    gui.Click(host, {1, 1}, EMouseButton::Left, 2);
    gui.Type("0.4");
    gui.PressKey(EKeyCode::Return);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.4);
    // One click and the key e open the dialog as the double click did above.
    gui.Click(host, {1, 1});
    gui.Type("e");
    gui.Type("0.7");
    gui.PressKey(EKeyCode::Return);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.7);
    EXPECT_FALSE(knob->GetParamControl().IsCaptured());
}

// A listener closes the editor when the second dialog makes the first one give its text.
TEST(KnobInAWindow, MayEndWithWhatWasTypedIntoTheOldDialog) {
    CGui gui;
    CWatchedParam param;
    auto* const knob = new CGUIImageParamKnob(param);
    auto host = std::make_unique<CLightWidgetAdapter>(knob, 1);
    ASSERT_TRUE(host->Create(gui.GetParent()));
    auto owner = std::make_unique<CFineEdit>();
    // After the second Open this reference dangles, because the editor is destroyed during that
    // call. Only owner may be looked at then.
    CFineEdit& fineEdit = *owner;
    fineEdit.Open<CGUISysParamFineEditDialog>(*knob, {}, knob->GetParamControl());
    gui.Run();
    gui.Type("0.4");
    System::CCall close([&] { owner.reset(); });
    param.GetValueChangedEvent().Connect(close);
    // Return was never pressed, so 0.4 reaches the parameter through this call alone.
    fineEdit.Open<CGUISysParamFineEditDialog>(*knob, {}, knob->GetParamControl());
    param.GetValueChangedEvent().DisconnectAll(&close);
    EXPECT_FALSE(owner);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.4);
}

} // namespace
