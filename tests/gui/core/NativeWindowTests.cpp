/*
 * Drives frame windows, popup menus, message boxes and file dialogs with CGui in the part of the
 * user. Calls such as RunModal, TrackPopup and Show return only when they have been answered or
 * their object has ended, so a test arranges the answer first, with WhenDialogOpens,
 * ChooseFromMenu or a timer. Besides the results, the tests check that a window or menu can be
 * deleted while its own modal call is still running.
 */
#include "gui/core/Button.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Menu.h"
#include "gui/core/Window.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <memory>

// Windows, dialogs and menus, as a user meets them.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;

class NativeWindow : public testing::Test {
protected:
    NativeWindow() {
        window->SetSize({200, 100});
        window->SetPosition({30, 40});
    }
    void Create() { ASSERT_TRUE(window->CreateOnParent(gui.GetParent())); }

    // Outlives the window, which is declared after it and so destroyed first.
    CGui gui;
    std::unique_ptr<CFrameWindow> window = std::make_unique<CFrameWindow>();
};

TEST_F(NativeWindow, StaysWhereItWasPut) {
    // Title, size and position are set before creation and must hold afterwards; the title has a
    // letter outside ASCII.
    window->SetTitle("Tïtle");
    Create();
    EXPECT_TRUE(window->IsShown());
    EXPECT_STREQ(window->GetTitle(), "Tïtle");
    EXPECT_EQ(window->GetSize(), Core::C2DSize(200, 100));
    CEventLog log;
    log.Watch(window->GetMovedEvent(), 'm');
    // The first position is the one it already has, the second a real move.
    for (const Core::C2DPoint position : {Core::C2DPoint(30, 40), Core::C2DPoint(50, 70)}) {
        window->SetPosition(position);
        EXPECT_EQ(window->GetPosition(), position);
    }
    gui.Run();
    // Asks only that some move was told, not how often.
    EXPECT_FALSE(log.Take().empty());
    // From the top left corner on.
    window->SetSize({220, 180});
    EXPECT_EQ(window->GetPosition(), Core::C2DPoint(50, 70));
    EXPECT_EQ(window->GetNativeWindow(), gui.GetParent().GetNativeWindow());
}

TEST_F(NativeWindow, HasTimersThatWaitForIt) {
    int ticks = 0;
    System::CCall tick([&] { ++ticks; });
    // Started before the window exists; it must tick once the window is there, and more than once.
    window->GetTimerProvider().StartTimer(1, &tick);
    Create();
    EXPECT_TRUE(gui.RunUntil([&] { return ticks > 1; }));
}

TEST_F(NativeWindow, ClosesOnEscapeIfAskedTo) {
    Create();
    window->SetFocus(true);
    // By default Escape leaves the window open. The same key closes it after the setting has
    // changed.
    gui.PressKey(EKeyCode::Escape);
    EXPECT_TRUE(window->IsCreated());
    window->SetCloseOnEscape(true);
    gui.PressKey(EKeyCode::Escape);
    EXPECT_FALSE(window->IsCreated());
}

TEST_F(NativeWindow, ClosesWithItsOwner) {
    CFrameWindow owner;
    owner.SetSize({100, 100});
    ASSERT_TRUE(owner.Create(nullptr));
    // Tied to the owner only by its native handle. Destroying the owner must still reach this
    // object and tell its watchers once.
    ASSERT_TRUE(window->Create(owner.GetNativeHandle()));
    CEventLog log;
    log.Watch(window->GetDestroyedEvent(), 'x');
    owner.Destroy();
    EXPECT_FALSE(window->IsCreated());
    EXPECT_EQ(log.Take(), "x");
}

TEST_F(NativeWindow, RunsUntilItIsClosed) {
    // Not created yet, so this has to return at once; nobody is there to close it.
    window->RunModal();
    Create();
    Widgets::CButton button;
    ASSERT_TRUE(button.CreateInWindow(*window));
    // Destroys the window from within a click on its own button.
    System::CCall close([&] { window->Destroy(); });
    button.GetClickEvent().Connect(close);
    int ticks = 0;
    System::CCall tick([&] { ++ticks; });
    // The timer belongs to the parent, so its ticks show that the rest keeps running during the
    // modal loop.
    gui.GetParent().GetTimerProvider().StartTimer(1, &tick);
    gui.WhenDialogOpens([&] {
        gui.RunUntil([&] { return ticks > 3; });
        gui.Click(button, {10, 10});
    });
    window->RunModal();
    EXPECT_GT(ticks, 3);
    EXPECT_FALSE(window->IsCreated());

    // Whoever opened it may have gone meanwhile.
    Create();
    // Deletes the object whose RunModal is still running; the call must return without it.
    gui.WhenDialogOpens([&] { window.reset(); });
    window->RunModal();
    EXPECT_EQ(window, nullptr);
    // The parent outlives the local call object, so the timer has to let go of it here.
    gui.GetParent().GetTimerProvider().StopTimer(&tick, false);
}

TEST(NativeMenu, RunsWhatTheUserChooses) {
    CGui gui;
    int runs = 0;
    const auto makeAction = [&](bool enabled) {
        auto* const action = new DataModel::Objects::CAction(new System::CCall([&] { ++runs; }), true);
        action->GetInfo().SetName("Action");
        action->Enable(enabled);
        return action;
    };
    auto menu = std::make_unique<CPopupMenu>();
    // The choice is announced first, because TrackPopup doesn't return before the menu closes.
    const auto track = [&](int choice) {
        gui.ChooseFromMenu(choice);
        return menu->TrackPopup(gui.GetParent(), gui.GetParent().GetScreenPosition());
    };
    // The result is the index of the chosen item, and separators count: the text is 0, the
    // separator 1, the enabled action 2 and the disabled one 3. With no choice it is -1.
    menu->AddItem("Text");
    menu->AddSeparator();
    menu->AddCommandItem(makeAction(true), 1);
    menu->AddCommandItem(makeAction(false), 1);
    EXPECT_EQ(track(0), 0);
    EXPECT_EQ(runs, 0);
    EXPECT_EQ(track(2), 2);
    EXPECT_EQ(runs, 1);
    EXPECT_EQ(track(-1), -1);

    auto* const below = new CMenu("More");
    below->AddItem("Text");
    below->AddCommandItem(makeAction(true), 1);
    const int more = menu->AddSubMenu(below, 1);
    // A path: first the submenu's item, then item 1 inside it. The result is the index within the
    // submenu.
    gui.ChooseFromMenu({more, 1});
    EXPECT_EQ(menu->TrackPopup(gui.GetParent(), gui.GetParent().GetScreenPosition()), 1);
    EXPECT_EQ(runs, 2);

    menu->RemoveAllItems(true);
    // The action deletes the menu that is running it, and the index, 0 again after the removal,
    // must still come back.
    auto* const last = new DataModel::Objects::CAction(new System::CCall([&] { menu.reset(); }), true);
    menu->AddCommandItem(last, 1);
    EXPECT_EQ(track(0), 0);
    EXPECT_EQ(menu, nullptr);
}

// The host closes the editor while its menu is open: nobody has to click it away.
TEST(NativeMenu, ClosesWhenItEnds) {
    CGui gui;
    auto menu = std::make_unique<CPopupMenu>();
    menu->AddItem("Text");
    // The timer may fire again before it is stopped; resetting an empty pointer does nothing.
    System::CCall end([&] { menu.reset(); });
    gui.GetParent().GetTimerProvider().StartTimer(1, &end);
    EXPECT_EQ(menu->TrackPopup(gui.GetParent(), gui.GetParent().GetScreenPosition()), -1);
    EXPECT_EQ(menu, nullptr);
    gui.GetParent().GetTimerProvider().StopTimer(&end, false);
}

TEST(NativeMessageBox, TellsTheButton) {
    CGui gui;
    // The default button counts from 1 but the result from 0, so button 3 gives 2. The labels are
    // all alike, so only the index tells them apart.
    const auto show = [&](int defaultButton) {
        CMessageBoxDescription box;
        box.text = "Text";
        box.buttonCount = 3;
        for (int i = 0; i < box.buttonCount; ++i)
            box.buttons[i] = "Button";
        box.defaultButton = defaultButton;
        return GUIUtils::ShowMessageBox(box);
    };
    for (const int button : {1, 3}) {
        gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Return); });
        EXPECT_EQ(show(button), button - 1);
    }
}

TEST(NativeFileDialog, GivesTheChosenPath) {
    CGui gui;
    TemporaryFolder folder("dialog.folder");
    TemporaryFolder::Write(folder.path / "old.xml", "x");
    // Prepares the answer for one dialog, so it is called again before each Show.
    const auto confirm = [&] { gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Return); }); };
    Core::CCharString path;

    // The name "new" has no extension; the default one must be added with either pattern.
    for (const char* const patterns : {"*.xml;*.preset", "*.*"}) {
        Dialogs::CFileSaveDialog save;
        save.SetDefaultFileName((folder.path / "new").string().c_str());
        save.SetDefaultExtension("xml");
        save.AddFileType("Files", patterns);
        confirm();
        EXPECT_TRUE(save.Show(&gui.GetParent(), path));
        EXPECT_EQ(path.GetString(), (folder.path / "new.xml").string()) << patterns;
    }

    Dialogs::CFileOpenDialog open;
    open.SetDefaultFolder(folder.path.string().c_str());
    open.SetDefaultFileName("old.xml");
    open.AddFileType("All", "*.*");
    confirm();
    // Works without a parent too. The path still holds the saved name, so the check below needs a
    // fresh answer.
    EXPECT_TRUE(open.Show(nullptr, path));
    EXPECT_EQ(path.GetString(), (folder.path / "old.xml").string());

    Dialogs::CFolderSelectDialog choose;
    choose.SetDefaultFolder(folder.path.string().c_str());
    // Confirming without a choice gives the folder it started in.
    confirm();
    EXPECT_TRUE(choose.Show(nullptr, path));
    EXPECT_EQ(path.GetString(), folder.path.string());
}

} // namespace
