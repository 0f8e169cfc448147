#include "datamodel/CaptureValues.h"
#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"
#include "gui/core/ScrollablePane.h"
#include "gui/core/TabWidget.h"
#include "gui/core/TextEditBox.h"
#include "gui/core/Window.h"
#include "gui/graphics/Font.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <memory>

// The system's own controls, as a user meets them.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;

class NativeControl : public testing::Test {
protected:
    CGui gui;
};

TEST_F(NativeControl, ButtonIsPressedByMouseKeyAndCode) {
    Widgets::CButton first, second;
    first.SetText("First");
    second.SetPosition({100, 0});
    ASSERT_TRUE(first.Create(gui.GetParent()));
    ASSERT_TRUE(second.Create(gui.GetParent()));
    EXPECT_STREQ(first.GetText(), "First");
    CEventLog log;
    log.Watch(first.GetClickEvent(), '1');
    log.Watch(second.GetClickEvent(), '2');

    gui.Click(first, {10, 10});
    EXPECT_EQ(log.Take(), "1");
    second.Click();
    EXPECT_EQ(log.Take(), "2");

    second.SetDefault(true);
    first.SetDefault(false);
    gui.PressKey(EKeyCode::Return);
    EXPECT_EQ(log.Take(), "2");
    second.SetDefault(false);
    second.Enable(false);
    gui.Click(second, {10, 10});
    EXPECT_EQ(log.Take(), "");
}

TEST_F(NativeControl, ButtonMayEndWithItsOwnClick) {
    auto button = std::make_unique<Widgets::CButton>();
    ASSERT_TRUE(button->Create(gui.GetParent()));
    System::CCall end([&] { button.reset(); });
    button->GetClickEvent().Connect(end);
    gui.Click(*button, {10, 10});
    EXPECT_EQ(button, nullptr);
}

class CheckBox : public Widgets::CCheckBoxBase, private IButtonEventsHandler {
public:
    IButtonEventsHandler& GetEventsHandler() override { return *this; }
    std::string states;

private:
    void OnClick() override { states += IsChecked() ? '1' : '0'; }
};

TEST_F(NativeControl, CheckBoxTellsItsNewState) {
    CheckBox box;
    ASSERT_TRUE(box.Create(gui.GetParent()));
    CEventLog log;
    log.Watch(box.GetValueChangedEvent(), 'v');
    for (const bool push : {false, true}) {
        box.SetPushButtonStyle(push);
        gui.Click(box, {9, 9});
        gui.Click(box, {9, 9});
        EXPECT_EQ(std::exchange(box.states, {}), "10");
        EXPECT_EQ(log.Take(), "vv");
    }
    box.SetChecked(true);
    EXPECT_TRUE(box.IsChecked());
    EXPECT_EQ(log.Take() + box.states, "");
}

TEST_F(NativeControl, DropDownListTellsWhatTheUserChose) {
    Widgets::CDropDownList list;
    EXPECT_EQ(list.AddItem("Too early"), -1);
    EXPECT_EQ(list.GetSelectedIndex(), -1);
    ASSERT_TRUE(list.Create(gui.GetParent()));
    CEventLog log;
    log.Watch(list.GetEventProvider(), 's');
    int index = 0;
    for (const char* const text : {"One", "Two", "Two"})
        EXPECT_EQ(list.AddItem(text), index++);
    EXPECT_EQ(list.GetItemsCount(), 3);
    list.SetSelectedIndex(1);
    EXPECT_EQ(list.GetSelectedIndex(), 1);
    EXPECT_EQ(log.Take(), "");

    for (const int choice : {2, 0}) {
        gui.ChooseFromMenu(choice);
        gui.Press(list, {10, 10});
        EXPECT_EQ(list.GetSelectedIndex(), choice);
        EXPECT_EQ(log.Take(), "s");
    }
    gui.ChooseFromMenu(-1);
    gui.Press(list, {10, 10});
    EXPECT_EQ(log.Take(), "");
    list.RemoveAllItems();
    EXPECT_EQ(list.GetItemsCount(), 0);
}

class TextBox : public NativeControl {
protected:
    TextBox() {
        box->SetSize({100, 23});
        log.WatchCapture(value);
        EXPECT_TRUE(box->Create(gui.GetParent()));
    }

    DataModel::CCaptureText value{"abc"};
    std::unique_ptr<Widgets::CTextEditBoxBase> box = std::make_unique<Widgets::CTextEditBoxBase>(value);
    CEventLog log;
};

TEST_F(TextBox, MakesOneGestureOfAnEdit) {
    gui.Click(*box, {90, 10});
    EXPECT_TRUE(box->HasFocus());
    gui.Type("d");
    EXPECT_STREQ(value.GetValue(), "abcd");
    gui.Type("e");
    EXPECT_EQ(log.Take(), "bvv");
    box->SetFocus(false);
    EXPECT_FALSE(box->HasFocus());
    EXPECT_EQ(log.Take(), "ve");
    EXPECT_STREQ(value.GetValue(), "abcde");
}

TEST_F(TextBox, CanWaitForTheEndOfTheEdit) {
    box->SetLiveUpdate(false);
    CEventLog confirmed;
    confirmed.Watch(box->GetConfirmEvent(), 'R');
    box->SetFocus(true);
    box->SelectAll();
    gui.Type("xy");
    EXPECT_STREQ(value.GetValue(), "abc");
    EXPECT_EQ(log.Take(), "b");
    gui.PressKey(EKeyCode::Return);
    EXPECT_STREQ(value.GetValue(), "xy");
    EXPECT_EQ(log.Take().substr(0, 2), "ve");
    EXPECT_EQ(confirmed.Take(), "R");
    // Nothing was typed, though on Windows the focus is a gesture.
    box->SetFocus(false);
    EXPECT_EQ(log.Take().find('v'), std::string::npos);
    EXPECT_FALSE(value.IsCaptured());
}

TEST_F(TextBox, LeavesNoGestureOpenWhenItEnds) {
    box->SetFocus(true);
    gui.Type("x");
    log.Take();
    box.reset();
    EXPECT_EQ(log.Take().back(), 'e');
    value.SetValue("later");
}

TEST_F(NativeControl, TabsShowOnePageEach) {
    Widgets::CTabWidget tabs;
    ASSERT_TRUE(tabs.Create(gui.GetParent()));
    EXPECT_EQ(tabs.GetCurrentTab(), -1);
    CIsolationWidget pages[2];
    for (CIsolationWidget& page : pages) {
        page.SetSize({100, 100});
        tabs.AddTab(page, "Page");
    }
    EXPECT_EQ(tabs.GetCurrentTab(), 0);
    const auto isShown = [&](int i) { return pages[i].GetNativeWindow() != nullptr && pages[i].IsShown(); };
    EXPECT_TRUE(isShown(0));
    EXPECT_FALSE(isShown(1));
    tabs.SetCurrentTab(1);
    EXPECT_TRUE(isShown(1));
    tabs.RemoveAllTabs();
    EXPECT_EQ(tabs.GetCurrentTab(), 1);
    tabs.AddTab(pages[0], "Page");
    EXPECT_EQ(tabs.GetCurrentTab(), 0);
}

TEST_F(NativeControl, PaneShowsTheTopOfItsContent) {
    Widgets::CScrollablePane pane;
    pane.SetSize({100, 80});
    ASSERT_TRUE(pane.Create(gui.GetParent()));
    pane.SetHasVerticalScroller(true);
    pane.SetVerticalLineScroll(10);
    auto content = std::make_unique<CIsolationWidget>();
    content->SetSize({60, 300});
    ASSERT_TRUE(content->Create(pane));
    pane.SetContent(content.get(), 0);
    EXPECT_EQ(content->GetScreenPosition().y, pane.GetScreenPosition().y);
    gui.Wheel(*content, {10, 10}, -1);
    EXPECT_LT(content->GetScreenPosition().y, pane.GetScreenPosition().y);
    // Both ways of ending it.
    content.reset();
    auto* const owned = new CIsolationWidget;
    owned->SetSize({60, 300});
    ASSERT_TRUE(owned->Create(pane));
    pane.SetContent(owned, 1);
    pane.SetContent(owned, 1);
    EXPECT_TRUE(owned->IsCreated());
    gui.Run();
}

} // namespace
