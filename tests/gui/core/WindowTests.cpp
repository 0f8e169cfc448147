/*
 * Drives windows, the manager of default buttons and menus without creating a native window. A
 * window keeps what is set for later and deletes its content widget if it was told to own it. The
 * manager moves the default mark between buttons as they report a change of focus, and a menu
 * finds the action to run by the item's index. Logs, counters and a string shared by the buttons
 * show which calls came and in what order.
 */
#include "gui/core/Window.h"

#include "gui/core/Button.h"
#include "gui/core/Menu.h"
#include "tests/datamodel/EventLog.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;

TEST(Window, KeepsItsStateForTheWindowToCome) {
    CFrameWindow window;
    CEventLog log;
    log.Watch(window.GetAlphaChangedEvent(), 'a');
    window.SetTitle("Title");
    window.SetPosition({3, 4});
    window.Offset({1, 1});
    window.SetSize({50, 60});
    // 2 is cut to 1, the alpha it starts with, so nothing is told.
    window.SetAlpha(2);
    EXPECT_EQ(log.Take(), "");
    window.SetAlpha(0.5f);
    EXPECT_EQ(log.Take(), "a");

    EXPECT_STREQ(window.GetTitle(), "Title");
    EXPECT_EQ(window.GetPosition(), Core::C2DPoint(4, 5));
    // Unlike the position, (3, 4) + (1, 1) = (4, 5), the size set above isn't answered before
    // there is a window.
    EXPECT_EQ(window.GetSize(), Core::C2DSize());
    EXPECT_EQ(window.GetClientRect(), Core::C2DRectangle());
    EXPECT_TRUE(window.IsTransparent());
    EXPECT_EQ(window.GetContentWidget(), nullptr);
    // Without a window this must return at once; waiting for an end that can't come would hang the
    // test.
    window.RunModal();
}

TEST(Window, OwnsItsContentIfAskedTo) {
    int deleted = 0;
    System::CCall onDeleted([&] { ++deleted; });
    CFrameWindow window;
    auto* const first = new CIsolationWidget;
    first->GetDeletedEvent().Connect(onDeleted);
    window.SetContentWidget(first, 1);
    // Giving the owned widget once more must not delete it as the former content.
    window.SetContentWidget(first, 1);
    EXPECT_EQ(deleted, 0);
    {
        // Not owned, and gone before the window.
        CIsolationWidget second;
        window.SetContentWidget(&second, 0);
        EXPECT_EQ(deleted, 1);
    }
    // The second widget has ended while it was the content. Clearing must not touch or delete it.
    window.SetContentWidget(nullptr, 0);
}

// Writes the mark it is given, as in "+o", and can report a change of focus without having a view.
struct Button : Widgets::CButton {
    Button(std::string& log, char letter) : log(log), letter(letter) {}
    void SetDefault(bool isDefault) override { log += {isDefault ? '+' : '-', letter}; }
    void ChangeFocus() { focusChangedEvent_.Notify(); }

    std::string& log;
    char letter;
};

TEST(DefaultButtonManager, FollowsTheFocus) {
    std::string log;
    CFrameWindow window;
    CDefaultButtonManager& manager = window.GetDefaultButtonManager();
    const auto take = [&] { return std::exchange(log, {}); };

    Button ok(log, 'o');
    auto cancel = std::make_unique<Button>(log, 'c');
    manager.AddButton(&ok);
    // This button was never added, yet its focus is followed from here on, as "+c" shows further
    // down.
    manager.SetDefaultButton(cancel.get());
    EXPECT_EQ(take(), "+c");
    ok.ChangeFocus();
    // The former default loses its mark before the next one gets it. The same button again is no
    // exception and gives "-o+o".
    EXPECT_EQ(take(), "-c+o");
    ok.ChangeFocus();
    EXPECT_EQ(take(), "-o+o");
    // Null drops the default without a word to the button: no "-o" stands before the next "+c".
    manager.SetDefaultButton(nullptr);
    cancel->ChangeFocus();
    EXPECT_EQ(take(), "+c");

    // Buttons may go before the window.
    cancel.reset();
    EXPECT_EQ(manager.GetDefaultButton(), nullptr);
    ok.ChangeFocus();
    EXPECT_EQ(take(), "+o");
    // After this the manager follows no button, so a change of focus marks nothing.
    manager.Clear();
    ok.ChangeFocus();
    EXPECT_EQ(take(), "");
}

TEST(Menu, RunsTheActionOfTheChosenItem) {
    const CGui gui;
    int runs = 0;
    const auto makeAction = [&] {
        auto* const action = new DataModel::Objects::CAction(new System::CCall([&] { ++runs; }), true);
        action->GetInfo().SetName("Action");
        return action;
    };
    std::unique_ptr<DataModel::Objects::CAction> kept(makeAction());
    CMenu menu("Menu");
    EXPECT_STREQ(menu.GetTitle(), "Menu");
    EXPECT_EQ(menu.AddItem("Text"), 0);
    EXPECT_EQ(menu.AddSeparator(), 1);
    // The 0 leaves the action with the test, which deletes it below. The 1 used for other actions
    // hands them to the menu.
    EXPECT_EQ(menu.AddCommandItem(kept.get(), 0), 2);
    auto* const subMenu = new CMenu("More");
    subMenu->AddCommandItem(makeAction(), 1);
    EXPECT_EQ(menu.AddSubMenu(subMenu, 1), 3);

    // -1 and 4 are out of range, 0 is text, 1 a separator and 3 a submenu; none of them may run
    // anything.
    for (int index : {-1, 0, 1, 3, 4})
        menu.OnItemSelected(index);
    EXPECT_EQ(runs, 0);
    menu.OnItemSelected(2);
    EXPECT_EQ(runs, 1);

    menu.RemoveAllItems(true);
    // The item is gone, so neither a change to its action nor the action's end may reach the menu.
    // Indexes start at 0 again.
    kept->Enable(false);
    kept.reset();
    EXPECT_EQ(menu.AddSeparator(), 0);
    EXPECT_EQ(menu.AddCommandItem(makeAction(), 1), 1);
    menu.OnItemSelected(1);
    EXPECT_EQ(runs, 2);
}

} // namespace
