/*
 * Operates the native controls with simulated clicks, keys and menu choices, and checks their
 * state and their events. CGui supplies the parent window and the input, and CEventLog collects
 * one letter for each event until Take() returns and empties them. A control generally has to be
 * created on the parent before it can be used. The text field tests share a fixture that ties the
 * field to a captured value, where the letters b, v and e stand for the beginning of a gesture, a
 * new value and the end.
 */
#include "datamodel/CaptureValues.h"
#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"
#include "gui/core/ScrollablePane.h"
#include "gui/core/TabWidget.h"
#include "gui/core/TextEditBox.h"
#include "gui/core/Tooltip.h"
#include "gui/core/Window.h"
#include "gui/graphics/Font.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <memory>

// The system's own controls, as a user meets them.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;

class NativeControl : public testing::Test {
protected:
    // Each test gets a new one, as GoogleTest makes a new fixture for every test.
    CGui gui;
};

TEST_F(NativeControl, ButtonIsPressedByMouseKeyAndCode) {
    Widgets::CButton first, second;
    first.SetText("First");
    // Moved aside, so that a click on one button cannot land on the other.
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
    // Taking the default from a button that does not have it must not take it from the second.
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
    // Destroys the button while its own click event is still being sent. After that, neither the
    // button nor the code that clicks may touch it.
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
    // Reads the state during the event, so the string shows whether the box has already changed
    // when it tells about the click.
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
        // The first click switches on and the second off. The exchange empties the string for the
        // other style.
        EXPECT_EQ(std::exchange(box.states, {}), "10");
        EXPECT_EQ(log.Take(), "vv");
    }
    box.SetChecked(true);
    EXPECT_TRUE(box.IsChecked());
    // A change made by code sends neither event.
    EXPECT_EQ(log.Take() + box.states, "");
}

TEST_F(NativeControl, DropDownListTellsWhatTheUserChose) {
    Widgets::CDropDownList list;
    // Without a native control there is nothing to hold the item, and -1 says so.
    EXPECT_EQ(list.AddItem("Too early"), -1);
    EXPECT_EQ(list.GetSelectedIndex(), -1);
    ASSERT_TRUE(list.Create(gui.GetParent()));
    CEventLog log;
    log.Watch(list.GetEventProvider(), 's');
    int index = 0;
    // Equal texts are separate items, each with an index of its own.
    for (const char* const text : {"One", "Two", "Two"})
        EXPECT_EQ(list.AddItem(text), index++);
    EXPECT_EQ(list.GetItemsCount(), 3);
    list.SetSelectedIndex(1);
    EXPECT_EQ(list.GetSelectedIndex(), 1);
    // Only a choice by the user is told, not one made by code.
    EXPECT_EQ(log.Take(), "");

    for (const int choice : {2, 0}) {
        // The choice has to be prepared first, because the press is what opens the menu.
        gui.ChooseFromMenu(choice);
        gui.Press(list, {10, 10});
        EXPECT_EQ(list.GetSelectedIndex(), choice);
        EXPECT_EQ(log.Take(), "s");
    }
    // A menu closed without a choice sends no event.
    gui.ChooseFromMenu(-1);
    gui.Press(list, {10, 10});
    EXPECT_EQ(log.Take(), "");

    // The selection goes with its item.
    const struct {
        int insert, remove, index, selected;
    } changes[] = {{0, -1, 0, 2}, {-1, -1, 4, 2}, {9, 9, -1, 2}, {5, 0, 5, 1}, {-1, 1, 5, -1}};
    // Starts with three items. Inserting at 0 moves the selection from 1 to 2. Inserting at -1
    // appends, at index 4. Position 9 lies beyond the end, so nothing is inserted or removed.
    // Position 5 equals the count and appends, and removing item 0 moves the selection back to 1.
    // In the last row the selected item itself is removed, which leaves -1.
    list.SetSelectedIndex(1);
    for (const auto& c : changes) {
        EXPECT_EQ(list.InsertItem(c.insert, "New"), c.index);
        list.RemoveItem(c.remove);
        EXPECT_EQ(list.GetSelectedIndex(), c.selected);
    }
    // 3 items, 4 successful insertions and 2 removals.
    EXPECT_EQ(list.GetItemsCount(), 5);
    EXPECT_EQ(log.Take(), "");
    list.RemoveAllItems();
    EXPECT_EQ(list.GetItemsCount(), 0);
}

class TextBox : public NativeControl {
protected:
    // The checks here are EXPECT and not ASSERT, because a constructor cannot return the way
    // ASSERT does.
    TextBox() {
        box->SetSize({100, 23});
        log.WatchCapture(value);
        EXPECT_TRUE(box->Create(gui.GetParent()));
    }

    // A picture of the field, to compare.
    std::string Look() {
        // Lets the window catch up with what has changed before the picture is taken.
        gui.Run();
        const std::filesystem::path file = folder.path / "look.png";
        EXPECT_TRUE(gui.SavePicture(*box, file.string()));
        return TemporaryFolder::Read(file);
    }

    const TemporaryFolder folder;
    // Declared before the box, which is built on it, and so destroyed after it.
    DataModel::CCaptureText value{"abc"};
    std::unique_ptr<Widgets::CTextEditBoxBase> box = std::make_unique<Widgets::CTextEditBoxBase>(value);
    CEventLog log;
};

TEST_F(TextBox, MakesOneGestureOfAnEdit) {
    // Right of the short text, so the caret goes to its end and the letters are appended.
    gui.Click(*box, {90, 10});
    EXPECT_TRUE(box->HasFocus());
    gui.Type("d");
    EXPECT_STREQ(value.GetValue(), "abcd");
    gui.Type("e");
    // One beginning for two letters: the gesture stays open while the user types.
    EXPECT_EQ(log.Take(), "bvv");
    box->SetFocus(false);
    EXPECT_FALSE(box->HasFocus());
    // Leaving the field sends the value once more and closes the gesture.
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
    // The gesture has begun, but the value is held back until the edit ends.
    EXPECT_EQ(log.Take(), "b");
    gui.PressKey(EKeyCode::Return);
    EXPECT_STREQ(value.GetValue(), "xy");
    // Only the first two letters are compared, because the field keeps the focus and what follows
    // may differ between systems.
    EXPECT_EQ(log.Take().substr(0, 2), "ve");
    EXPECT_EQ(confirmed.Take(), "R");
    // Nothing was typed, though on Windows the focus is a gesture.
    box->SetFocus(false);
    // Return has already delivered the text, so leaving the field must not deliver it again.
    EXPECT_EQ(log.Take().find('v'), std::string::npos);
    EXPECT_FALSE(value.IsCaptured());
}

TEST_F(TextBox, TakesWhatWasDeleted) {
    box->SetLiveUpdate(false);
    box->SetFocus(true);
    box->SelectAll();
    // An emptied field is an edit too and must not be mistaken for one in which nothing was typed.
    gui.PressKey(EKeyCode::Delete);
    box->SetFocus(false);
    EXPECT_STREQ(value.GetValue(), "");
}

TEST_F(TextBox, ShowsASecretOnlyWhileItIsTyped) {
    box->SetLiveUpdate(false);
    box->SetSecret(value);
    const std::string dots = Look();
    // Much longer than the value before, so that the picture would give away its length if there
    // were one dot for each letter.
    value.SetValue("iiiiiiiiiiiiiiiii");
    EXPECT_EQ(Look(), dots) << "any value looks the same";

    // Passing through the field must not store the dots, or an empty text, as the value.
    box->SetFocus(true);
    box->SetFocus(false);
    EXPECT_STREQ(value.GetValue(), "iiiiiiiiiiiiiiiii") << "nothing was typed";
    EXPECT_EQ(Look(), dots);
    // Three ways to end an edit, and each has to store the text and bring back the dots.
    const std::function<void()> ends[] = {[&] { gui.PressKey(EKeyCode::Return); },
                                          [&] { box->SetFocus(false); },
                                          [&] { box->SetVisible(false), box->SetVisible(true); }};
    for (const auto& end : ends) {
        gui.Click(*box, {90, 10});
        gui.Type("LL");
        EXPECT_NE(Look(), dots);
        end();
        // Just the two new letters: typing replaces the old secret and does not add to it.
        EXPECT_STREQ(value.GetValue(), "LL");
        EXPECT_EQ(Look(), dots);
    }
}

TEST_F(TextBox, LeadsToTheNextFieldWithTab) {
    // The hidden field is created between the two others, so Tab has to step over it. From the
    // last field Tab leads back to the first.
    Widgets::CTextEditBoxBase hidden(value), next(value);
    hidden.SetVisible(false);
    next.SetPosition({0, 50});
    ASSERT_TRUE(hidden.Create(gui.GetParent()));
    ASSERT_TRUE(next.Create(gui.GetParent()));
    box->SetFocus(true);
    gui.PressKey(EKeyCode::Tab);
    EXPECT_TRUE(next.HasFocus());
    gui.PressKey(EKeyCode::Tab);
    EXPECT_TRUE(box->HasFocus());
}

TEST_F(TextBox, HasTheFrameAndTheFontAsked) {
    // Ends the native control and makes it anew from the same object, so the settings have to
    // survive in the object.
    const auto createAgain = [&] {
        box->Destroy();
        ASSERT_TRUE(box->Create(gui.GetParent()));
        gui.Run();
    };
    for (const bool bordered : {true, false}) {
        box->SetBordered(bordered);
        createAgain();
        const auto look = [&](Core::C2DPoint point) { return gui.GetPixel(gui.GetParent(), point); };
        // Compares the corner with a point in the empty part of the field. They differ only if
        // there is a frame.
        EXPECT_EQ(look({0, 0}) != look({90, 11}), bordered);
    }
    Graphics::CFont font;
    font.SetFaceName("DejaVu Sans");
    std::string last;
    for (const int height : {8, 16}) {
        font.SetHeight(height);
        box->SetFont(font);
        createAgain();
        const std::string picture = Look();
        // EXPECT_TRUE keeps the bytes of the two pictures out of the message. The first round
        // compares with an empty string and cannot fail.
        EXPECT_TRUE(picture != last) << height;
        last = picture;
    }
}

TEST_F(TextBox, ChangesTheCaseOfWhatIsTyped) {
    const struct {
        bool uppercase, lowercase;
        const char* expected;
    } cases[] = {{false, true, "ab1"}, {true, false, "AB1"}, {true, true, "ab1"}, {false, false, "aB1"}};
    box->SetFocus(true);
    for (const auto& c : cases) {
        box->SetUppercase(c.uppercase);
        box->SetLowercase(c.lowercase);
        box->SelectAll();
        gui.Type("a1");
        // The letter goes in front of the 1, so the results also show that changing the case
        // leaves the caret where it was.
        gui.PressKey(EKeyCode::Left);
        gui.Type("B");
        // If both are switched on, lowercase wins.
        EXPECT_STREQ(value.GetValue(), c.expected);
    }
    EXPECT_TRUE(box->GetConstCapture().IsCaptured());
}

TEST_F(TextBox, TellsItsFont) {
    EXPECT_NE(box->GetFont().GetHeight(), 0);
    // The reference refers to one lasting font and not to a new one for each call.
    EXPECT_EQ(&box->GetFont(), &box->GetFont());
    Graphics::CFont font;
    font.SetFaceName("DejaVu Sans");
    font.SetHeight(21);
    box->SetFont(font);
    EXPECT_TRUE(box->GetFont() == font);
}

TEST_F(TextBox, LeavesNoGestureOpenWhenItEnds) {
    box->SetFocus(true);
    gui.Type("x");
    // Drops what typing has logged, so that the end of the gesture must come from the destructor.
    log.Take();
    box.reset();
    EXPECT_EQ(log.Take().back(), 'e');
    // The value outlives the field, and a later change must not reach the field that is gone.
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
    // The first page becomes the current one by itself.
    EXPECT_EQ(tabs.GetCurrentTab(), 0);
    // A page that was not shown yet may have no native window at all, so that is asked first.
    const auto isShown = [&](int i) { return pages[i].GetNativeWindow() != nullptr && pages[i].IsShown(); };
    EXPECT_TRUE(isShown(0));
    EXPECT_FALSE(isShown(1));
    tabs.SetCurrentTab(1);
    EXPECT_TRUE(isShown(1));
    tabs.RemoveAllTabs();
    // Removing the tabs leaves the old index in place. The next tab added sets it to 0.
    EXPECT_EQ(tabs.GetCurrentTab(), 1);
    tabs.AddTab(pages[0], "Page");
    EXPECT_EQ(tabs.GetCurrentTab(), 0);
    EXPECT_FALSE(tabs.IsMultiline());
}

TEST_F(NativeControl, PagesLeaveTheTabsInReach) {
    Widgets::CTabWidget tabs;
    ASSERT_TRUE(tabs.Create(gui.GetParent()));
    CIsolationWidget pages[2];
    for (CIsolationWidget& page : pages) {
        // Large enough to cover the tabs if the pages were laid out over them.
        page.SetSize({200, 200});
        tabs.AddTab(page, "Page");
    }
    for (const int tab : {1, 0}) {
        // The width of a tab depends on the system, so this clicks its way along the row until the
        // wanted tab is reached.
        for (int x = 5; x < 200 && tabs.GetCurrentTab() != tab; x += 10)
            gui.Click(tabs, {x, 12});
        EXPECT_EQ(tabs.GetCurrentTab(), tab);
    }
}

TEST_F(NativeControl, OwnedPagesEndWithTheirTabs) {
    struct Page : CIsolationWidget {
        // Writes its name into the log when it is destroyed, so the log shows which pages ended
        // and in what order.
        Page(std::string& aLog, char aName) : log(aLog), name(aName) {}
        ~Page() override { log += name; }

        std::string& log;
        const char name;
    };
    auto tabs = std::make_unique<Widgets::CTabWidget>();
    std::string log;
    // The last argument hands the page over to the tabs, which delete it.
    const auto add = [&](char name) { tabs->AddTab(*new Page(log, name), "Page", 1); };
    add('1');
    // Before the control is created a page cannot be added, but it was handed over all the same
    // and so is destroyed at once.
    EXPECT_EQ(std::exchange(log, {}), "1");
    ASSERT_TRUE(tabs->Create(gui.GetParent()));
    add('2');
    add('3');
    gui.Run();
    EXPECT_EQ(log, "");
    tabs->RemoveAllTabs();
    EXPECT_EQ(std::exchange(log, {}), "23");
    add('4');
    gui.Run();
    // Ended by hand while log still exists: log is declared after the tabs and would otherwise be
    // destroyed before them.
    tabs.reset();
    EXPECT_EQ(log, "4");
    gui.Run();
}

TEST_F(NativeControl, TooltipKnowsItsOwner) {
    Widgets::CTooltip tip(false);
    EXPECT_EQ(tip.GetOwner(), nullptr);
    EXPECT_NE(tip.GetFont().GetHeight(), 0);
    Graphics::CFont font;
    font.SetHeight(21);
    // Set before the tooltip is created, and still in place afterwards.
    tip.SetFont(font);
    auto owner = std::make_unique<CIsolationWidget>();
    ASSERT_TRUE(owner->Create(gui.GetParent()));
    ASSERT_TRUE(tip.CreateOnParent(*owner));
    EXPECT_EQ(tip.GetOwner(), owner.get());
    EXPECT_TRUE(tip.GetFont() == font);
    // The tooltip must notice the end of its owner and not keep a pointer to it.
    owner.reset();
    EXPECT_EQ(tip.GetOwner(), nullptr);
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
    // With 0 the content still belongs to the test.
    pane.SetContent(content.get(), 0);
    EXPECT_EQ(content->GetScreenPosition().y, pane.GetScreenPosition().y);
    gui.Wheel(*content, {10, 10}, -1);
    EXPECT_LT(content->GetScreenPosition().y, pane.GetScreenPosition().y);
    // Far more lines than there are, which stops at the top and gives the starting point for the
    // measurements below.
    pane.ScrollVertically(-100);
    const Core::C2DPoint top = content->GetScreenPosition();
    // Grows as the content moves up. Adding the difference to an empty point makes a point of it.
    const auto getScrolled = [&] { return Core::C2DPoint() + (top - content->GetScreenPosition()); };
    pane.ScrollPage(false);
    EXPECT_EQ(getScrolled().y, 0);
    pane.ScrollVertically(3);
    // Three lines of 10.
    EXPECT_EQ(getScrolled().y, 30);
    pane.ScrollVertically(-1);
    pane.ScrollHorizontally(5);
    // One line back leaves 20. The content is narrower than the pane, so it does not move
    // sideways.
    EXPECT_EQ(getScrolled(), Core::C2DPoint(0, 20));
    pane.ScrollPage(true);
    // A page is the height of the pane.
    EXPECT_EQ(getScrolled().y, 20 + pane.GetSize().height);
    pane.ScrollVertically(1000);
    // The end is reached when the bottom of the content meets that of the pane, give or take one
    // pixel.
    EXPECT_NEAR(getScrolled().y, 300 - pane.GetSize().height, 1);
    // Both ways of ending it.
    content.reset();
    auto* const owned = new CIsolationWidget;
    owned->SetSize({60, 300});
    ASSERT_TRUE(owned->Create(pane));
    pane.SetContent(owned, 1);
    // Setting the same content again must not delete it as if it were being replaced.
    pane.SetContent(owned, 1);
    EXPECT_TRUE(owned->IsCreated());
    gui.Run();
}

} // namespace
