/*
 * Drives checkboxes, drop-down lists, edit boxes, tooltips and fine-edit dialogs on a parent
 * window and checks how they share a parameter or a string. Values go both ways: a change of the
 * parameter has to show in the control, and a click, a menu choice or typed text has to reach the
 * parameter. The logged letters give the course of a gesture, so bve is one begin, one change and
 * one end. Two tests destroy a control from inside the change it has just made.
 */
#include "gui/widgets/FineEditDialogs.h"
#include "gui/widgets/SystemControls.h"
#include "gui/widgets/SystemTooltips.h"

#include "tests/gui/widgets/User.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;

struct SystemWidgets : testing::Test {
    CGui gui;
    CWatchedParam param;
};

TEST_F(SystemWidgets, CheckAParameter) {
    param.SetValue(1);
    CGUISysParamCheckBox box(param);
    ASSERT_TRUE(box.Create(gui.GetParent()));
    EXPECT_TRUE(box.IsChecked());
    param.SetValue(0.5);
    EXPECT_FALSE(box.IsChecked());
    param.SetValue(0.50001);
    EXPECT_TRUE(box.IsChecked());

    param.Take();
    // The box is still checked from 0.50001, so the first click gives 0 and the second 1.
    for (const double value : {0, 1}) {
        gui.Click(box, {9, 9});
        EXPECT_EQ(param.GetValue(), value);
        EXPECT_EQ(box.IsChecked(), value == 1);
        EXPECT_EQ(param.Take(), "bve");
    }
}

TEST_F(SystemWidgets, ListTheValuesOfAParameter) {
    CGUISysParamDropDownList list(param);
    ASSERT_TRUE(list.Create(gui.GetParent()));
    // Set while the list is empty, the value has to find its item once all three are there. They
    // stand at 0, 0.5 and 1, so 0.75 is midway between b and c and goes to c.
    param.SetValue(0.75);
    for (const char* item : {"a", "b", "c"})
        list.AddItem(item);
    EXPECT_EQ(list.GetSelectedIndex(), 2);
    param.SetValue(0.5);
    EXPECT_EQ(list.GetSelectedIndex(), 1);

    param.Take();
    // The list starts at index 1 and no index repeats the one before it, so each choice is a
    // change and logs a v.
    for (const int index : {2, 0, 1}) {
        gui.ChooseFromMenu(index);
        gui.Press(list, {9, 9});
        EXPECT_EQ(param.GetValue(), index / 2.0);
        EXPECT_EQ(param.Take(), "bve");
    }
    // A single item leaves no span to divide the index by, yet choosing it has to give 0. The loop
    // left 0.5, so the 0 can't be a leftover.
    list.RemoveAllItems();
    list.AddItem("only");
    gui.ChooseFromMenu(0);
    gui.Press(list, {9, 9});
    EXPECT_EQ(param.GetValue(), 0);
}

TEST_F(SystemWidgets, MayEndWithTheirParameter) {
    auto box = std::make_unique<CGUISysParamCheckBox>(param);
    ASSERT_TRUE(box->Create(gui.GetParent()));
    // Destroys the box while its own click is still being handled, after the change but before the
    // end of the gesture. The closing e has to be logged all the same.
    System::CCall close([&] { box.reset(); });
    param.GetValueChangedEvent().Connect(close);
    gui.Click(*box, {9, 9});
    EXPECT_FALSE(box);
    // The command is local but the parameter belongs to the fixture, so the two have to part
    // before the test returns.
    param.GetValueChangedEvent().DisconnectAll(&close);
    EXPECT_EQ(param.Take(), "bve");
}

TEST_F(SystemWidgets, TakeAParameterWhenEditingEnds) {
    CGUISysParamTextEditBox box(param);
    ASSERT_TRUE(box.Create(gui.GetParent()));
    box.SetFocus(true);
    box.SelectAll();
    gui.Type("0.8");
    EXPECT_EQ(param.GetValue(), 0);
    box.SetFocus(false);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.8);
    EXPECT_EQ(param.Take(), "bve");

    // What comes from outside stays as exact as it is, whether somebody was typing or not.
    for (const char* typed : {"", "0.1"}) {
        box.SetFocus(true);
        gui.Type(typed);
        // Comes after the typing, so the loss of focus must write back neither 0.1 nor a less
        // exact text form of 0.123.
        param.SetValue(0.123);
        box.SetFocus(false);
        EXPECT_EQ(param.GetValue(), 0.123);
        param.SetValue(0);
    }
}

TEST_F(SystemWidgets, TakeAStringWithEveryKey) {
    DataModel::Objects::CCaptureString string;
    DataModel::CEventLog log;
    log.WatchCapture(string);
    CGUISysStringEditBox box(string);
    ASSERT_TRUE(box.Create(gui.GetParent()));
    box.SetFocus(true);
    gui.Type("ab");
    EXPECT_STREQ(string.GetValue(), "ab");
    // One gesture spans both keys, with a v for each; its e waits for the loss of focus.
    EXPECT_EQ(log.Take(), "bvv");
    box.SetFocus(false);
    EXPECT_EQ(log.Take(), "e");
}

TEST_F(SystemWidgets, TellWhatIsThereNow) {
    CGUISysParamTooltip tooltip(param, false);
    tooltip.GetHeld().GetDataToText().SetTextTemplate("{value}");
    param.SetValue(0.5);
    EXPECT_STREQ(tooltip.GetHeld().GetValue(), "0.5");
    DataModel::Objects::CCaptureString string;
    CGUISysStringTooltip other(string, true);
    string.SetValue("text");
    EXPECT_STREQ(other.GetHeld().GetValue(), "text");
}

struct FineEditDialog : testing::Test {
    FineEditDialog() {
        param.GetInfo().SetName("Level");
        dialog.SetPosition({300, 300});
    }
    void Open() {
        ASSERT_TRUE(dialog.CreateOnParent(gui.GetParent()));
        dialog.BringToFront();
        gui.Run();
    }

    CGui gui;
    CWatchedParam param{0.5};
    DataModel::Controls::CParamControl control{param};
    CGUISysParamFineEditDialog dialog{control};
};

TEST_F(FineEditDialog, ClosesWhenTheUserIsDone) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"return", [this] { gui.PressKey(EKeyCode::Return); }},
        {"escape", [this] { gui.PressKey(EKeyCode::Escape); }},
        {"another window", [this] { gui.GetParent().SetFocus(true); }},
    };
    for (const auto& [name, close] : ways) {
        SCOPED_TRACE(name);
        // The same dialog serves each pass and the one before left 0.3, so without this the typed
        // 0.3 would be no change.
        param.SetValue(0.5);
        Open();
        EXPECT_STREQ(dialog.GetTitle(), "Level");
        param.Take();
        gui.Type("0.3");
        EXPECT_TRUE(dialog.IsCreated());
        close();
        gui.Run();
        EXPECT_FALSE(dialog.IsCreated());
        EXPECT_DOUBLE_EQ(param.GetValue(), 0.3);
        // The gesture begins with the focus or with the first key, as the system has it.
        const std::string events = param.Take();
        EXPECT_EQ(std::count(events.begin(), events.end(), 'v'), 1);
        EXPECT_FALSE(param.IsCaptured());
    }
}

TEST_F(FineEditDialog, FollowsItsControl) {
    CWatchedParam other(0.25);
    Open();
    control.Connect(other);
    gui.Type("0.75");
    gui.PressKey(EKeyCode::Return);
    EXPECT_EQ(param.GetValue(), 0.5);
    EXPECT_EQ(other.GetValue(), 0.75);
    // The other parameter ends with this test while the control lives on in the fixture, so the
    // control has to leave it first.
    control.Connect(param);
}

TEST_F(FineEditDialog, MayEndWithWhatWasTyped) {
    for (const EKeyCode key : {EKeyCode::Return, EKeyCode::Escape}) {
        auto other = std::make_unique<CGUISysParamFineEditDialog>(control);
        ASSERT_TRUE(other->CreateOnParent(gui.GetParent()));
        other->BringToFront();
        gui.Run();
        // The texts differ so that the second pass changes the value again, from 0.1 to 0.2, and
        // fires the event that destroys the dialog.
        gui.Type(key == EKeyCode::Return ? "0.1" : "0.2");
        System::CCall close([&] { other.reset(); });
        param.GetValueChangedEvent().Connect(close);
        gui.PressKey(key);
        param.GetValueChangedEvent().DisconnectAll(&close);
        EXPECT_FALSE(other);
        EXPECT_FALSE(param.IsCaptured());
    }
}

TEST_F(FineEditDialog, TakesWhatWasTypedWhenItGoes) {
    DataModel::Objects::CCaptureString string;
    auto dialog = std::make_unique<CGUISysStringFineEditDialog>(string);
    dialog->SetEditWidth(120);
    ASSERT_TRUE(dialog->CreateOnParent(gui.GetParent()));
    EXPECT_EQ(dialog->GetClientSize().width, 120);
    dialog->BringToFront();
    gui.Run();
    gui.Type("x");
    // No key or change of focus has ended the typing, so the destruction itself has to take the
    // text and close the gesture.
    dialog.reset();
    EXPECT_STREQ(string.GetValue(), "x");
    EXPECT_FALSE(string.IsCaptured());
}

} // namespace
