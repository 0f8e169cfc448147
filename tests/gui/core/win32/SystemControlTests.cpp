/*
 * Checks how the widgets behave on top of native Windows controls, menus, file dialogs and the
 * clipboard. Apart from the clipboard test, each test starts with a CGui, drives input through it
 * or through raw messages, and compares the outcome with a log, with pixels or with what the Win32
 * API reports. Some effects arrive through the message queue, so gui.Run or RunUntil comes before
 * the compare where something was posted or has to be painted.
 */
#include "core/system/Clipboard.h"
#include "datamodel/CaptureValues.h"
#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"
#include "gui/core/FileDialog.h"
#include "gui/core/Menu.h"
#include "gui/core/ScrollablePane.h"
#include "gui/core/TabWidget.h"
#include "gui/core/TextEditBox.h"
#include "gui/core/Tooltip.h"
#include "gui/core/Window.h"
#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Font.h"
#include "gui/graphics/Image.h"
#include "platform/win32/gui/core/Application.h"
#include "platform/win32/gui/core/WindowHook.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/win32/SystemObjects.h"

#include <commctrl.h>
#include <objbase.h>

#include <gtest/gtest.h>

#include <fstream>

// What the controls of Windows do in their own way.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;
using Private::ToWindow;
using System::CCall;

HWND GetWindowOf(const IWidget& widget) { return ToWindow(widget.GetNativeHandle()); }

TEST(SystemControl, ButtonIsPressedOnceByADoubleClickAndByReturn) {
    CGui gui;
    CFrameWindow window;
    window.SetSize({200, 100});
    ASSERT_TRUE(window.Create(nullptr));
    Widgets::CButton ok, cancel;
    for (Widgets::CButton* const button : {&ok, &cancel}) {
        ASSERT_TRUE(button->Create(*window.GetContentWidget()));
        window.GetDefaultButtonManager().AddButton(button);
    }
    cancel.SetPosition({100, 0});
    CEventLog log;
    log.Watch(ok.GetClickEvent(), 'o');
    log.Watch(cancel.GetClickEvent(), 'c');
    // The 2 asks for a double click, which must still give a single o. Take empties the log, so
    // each compare sees only what happened since the last one.
    gui.Click(ok, {5, 5}, CGui::Button::Left, 2);
    EXPECT_EQ(log.Take(), "o");
    gui.PressKey(EKeyCode::Return);
    EXPECT_EQ(log.Take(), "o");

    // The focus makes it the default button, and stays away from it without changing that.
    const auto isDefault = [](const IWidget& button) {
        return Private::HasStyle(GetWindowOf(button), BS_DEFPUSHBUTTON);
    };
    cancel.SetFocus(true);
    EXPECT_TRUE(isDefault(cancel));
    EXPECT_FALSE(isDefault(ok));
    // Now the frame has the focus, so Return can only reach cancel as the window's default button.
    window.SetFocus(true);
    EXPECT_TRUE(isDefault(cancel));
    gui.PressKey(EKeyCode::Return);
    EXPECT_EQ(log.Take(), "c");
}

TEST(SystemControl, TextReachesTheValueBeforeItsDialogCloses) {
    CGui gui;
    CFrameWindow window;
    window.SetSize({200, 100});
    ASSERT_TRUE(window.Create(nullptr));
    DataModel::CCaptureText value("\xCE\xA9");
    Widgets::CTextEditBoxBase box(value);
    // Without live update the typed text stays in the control until something commits it. Return
    // has to do that before the click event, because the handler reads the value and then destroys
    // the window.
    box.SetLiveUpdate(false);
    Widgets::CButton ok;
    ASSERT_TRUE(box.Create(*window.GetContentWidget()) && ok.Create(*window.GetContentWidget()));
    window.GetDefaultButtonManager().SetDefaultButton(&ok);
    std::string seen;
    CCall close([&] {
        seen = value.GetValue();
        window.Destroy();
    });
    ok.GetClickEvent().Connect(close);
    box.SetFocus(true);
    // Puts the caret behind the one character of the value, which takes two bytes in UTF-8, so
    // that the a is appended.
    gui.PressKey(EKeyCode::Right);
    gui.Type("a");
    // Copying is no edit, nor does it undo one.
    SendMessageA(GetWindowOf(box), WM_CHAR, 3, 0);
    gui.PressKey(EKeyCode::Return);
    // The literal is split because a hex escape takes every hex digit that follows, and the a
    // would be one.
    EXPECT_EQ(seen, "\xCE\xA9"
                    "a");
    EXPECT_FALSE(value.IsCaptured());
}

TEST(SystemControl, TextHasItsOwnColors) {
    CGui gui;
    DataModel::CCaptureText value;
    Widgets::CTextEditBoxBase box(value);
    box.SetBordered(false);
    box.SetBackgroundColor({1, 2, 3});
    ASSERT_TRUE(box.Create(gui.GetParent()));
    gui.Run();
    EXPECT_EQ(gui.GetPixel(box, {40, 20}), Graphics::CRGBColor(1, 2, 3));
    // The box has already been painted here, so the new color must replace the old background and
    // not merely serve the first paint.
    box.SetBackgroundColor({4, 5, 6});
    gui.Run();
    EXPECT_EQ(gui.GetPixel(box, {40, 20}), Graphics::CRGBColor(4, 5, 6));
}

TEST(SystemControl, GivesItsObjectsBack) {
    CGui gui;
    DataModel::CCaptureText text("abc");
    // Creates the controls, then changes fonts, colors and buffer mode three times, so that
    // objects made for one round have to be released for the next. The rest goes when the widgets
    // leave the scope.
    const auto use = [&] {
        Widgets::CScrollablePane pane;
        pane.SetSize({100, 100});
        Widgets::CTextEditBoxBase box(text);
        Widgets::CTooltipBase tip(text, false);
        ASSERT_TRUE(pane.Create(gui.GetParent()) && box.Create(pane) && tip.CreateOnParent(box));
        for (const int mode : {0, 1, 2}) {
            Graphics::CFont font;
            font.SetHeight(10 + mode);
            box.SetFont(font);
            tip.SetFont(font);
            box.SetBackgroundColor({1, 2, static_cast<uint8_t>(mode)});
            pane.SetPaintBufferMode(mode);
            pane.SetAlpha(0.5f);
            pane.InvalidateAll();
            gui.Run();
        }
    };
    // A first round outside the count takes in whatever is created once and then kept.
    use();
    const auto before = CountObjects();
    // An object lost in each round would raise the count by five.
    for (int i = 0; i < 5; ++i)
        use();
    EXPECT_EQ(CountObjects(), before);
}

TEST(SystemControl, TooltipsComeAtTheSystemsTime) {
    CGui gui;
    CIsolationWidget widget;
    widget.SetSize({100, 50});
    ASSERT_TRUE(widget.Create(gui.GetParent()));
    Core::TValue<const char*> text("Text");
    Widgets::CTooltipBase tip(text, false);
    // What a skin without times has.
    tip.SetDelay(-1);
    tip.SetShowTime(-1);
    ASSERT_TRUE(tip.CreateOnParent(widget));
    const HWND window = FindWindowExA(nullptr, nullptr, TOOLTIPS_CLASSA, nullptr);
    const Core::C2DPoint place = widget.GetScreenPosition();
    // The real cursor and the simulated move go to the same spot, 20 pixels into the widget.
    SetCursorPos(place.x + 20, place.y + 20);
    gui.MoveMouse(widget, {20, 20});
    EXPECT_TRUE(gui.RunUntil([&] { return IsWindowVisible(window); }));
}

// Writes down what it is told.
class List : public Widgets::CDropDownListWidgetBase, private IDropDownListEventsHandler {
public:
    // The list is its own handler. The base is private, so this conversion is possible only inside
    // the class.
    IDropDownListEventsHandler& GetEventsHandler() override { return *this; }
    std::string log;

private:
    void OnBeginSelect() override { log += 'b'; }
    void OnSelect(int index) override { log += std::to_string(index); }
    void OnEndSelect() override { log += 'e'; }
};

TEST(SystemControl, ListEndsAChoiceThatChangesNothing) {
    CGui gui;
    List list;
    ASSERT_TRUE(list.Create(gui.GetParent()));
    for (const char* const item : {"a", "b", "c"})
        list.AddItem(item);
    // Tells the parent what the combo box itself would: the notification code in the high word,
    // the control's window in lParam.
    const auto tell = [&](int code) {
        SendMessageA(GetParent(GetWindowOf(list)), WM_COMMAND, MAKEWPARAM(0, code),
                     reinterpret_cast<LPARAM>(GetWindowOf(list)));
    };
    // No CBN_SELCHANGE follows, so the choice changed nothing and the list reports a begin and an
    // end.
    tell(CBN_SELENDOK);
    gui.Run();
    EXPECT_EQ(std::exchange(list.log, {}), "be");
    // The same code followed by a change gives b and the index 1, without an e. Running the queue
    // before the compare would bring out an end that was merely delayed.
    list.SetSelectedIndex(1);
    tell(CBN_SELENDOK);
    tell(CBN_SELCHANGE);
    gui.Run();
    EXPECT_EQ(std::exchange(list.log, {}), "b1");

    // Keys are for the open list, not for the window; all items can be seen.
    list.SetFocus(true);
    gui.Press(list, {10, 10});
    COMBOBOXINFO info{};
    // GetComboBoxInfo fails unless the size is set first.
    info.cbSize = sizeof info;
    GetComboBoxInfo(GetWindowOf(list), &info);
    RECT r{};
    GetClientRect(info.hwndList, &r);
    // The client area of the open list must hold at least its three items.
    EXPECT_GE(r.bottom, 3 * SendMessageA(info.hwndList, LB_GETITEMHEIGHT, 0, 0));
    gui.PressKey(EKeyCode::Escape);
    EXPECT_FALSE(SendMessageA(GetWindowOf(list), CB_GETDROPPEDSTATE, 0, 0));
}

TEST(SystemControl, TabsHaveImages) {
    CGui gui;
    Widgets::CTabWidget tabs;
    ASSERT_TRUE(tabs.Create(gui.GetParent()));
    Graphics::CDIBBitmap picture({40, 40});
    const std::unique_ptr<Graphics::IDrawSurface> surface(picture.CreateDrawSurface());
    surface->SetFillColor({10, 200, 30});
    surface->FillRect({0, 0, 40, 40});
    const std::unique_ptr<Graphics::IImage> image(picture.CreateImage());
    CIsolationWidget pages[2];
    tabs.AddTab(pages[0], "Page");
    tabs.AddTab(pages[1], "Page", 0, image.get());
    gui.Run();
    // Counts the pixels of the image along one row of the tabs. The picture is 40 wide and must
    // arrive scaled to 16; a count of 32 would mean that the first tab shows it too.
    int found = 0;
    for (int x = 0; x < tabs.GetSize().width; ++x)
        found += gui.GetPixel(tabs, {x, 10}) == Graphics::CRGBColor(10, 200, 30);
    EXPECT_EQ(found, 16);
}

TEST(SystemControl, PaneKeepsItsContentInReach) {
    CGui gui;
    Widgets::CScrollablePane pane;
    pane.SetSize({100, 100});
    pane.SetHasVerticalScroller(true);
    pane.SetVerticalLineScroll(20);
    ASSERT_TRUE(pane.Create(gui.GetParent()));
    const auto makeContent = [&](int height) {
        auto* const content = new CIsolationWidget;
        content->SetSize({50, height});
        EXPECT_TRUE(content->Create(pane));
        pane.SetContent(content, 1);
        return content;
    };
    IWidget* content = makeContent(500);
    // Reads the variable content and not a fixed widget, so it follows when content is replaced
    // further down.
    const auto getTop = [&] { return content->GetPosition().y; };
    const auto scroll = [&](int code) {
        // With 0 as lParam the message comes from the window's own scroll bar and not from a
        // separate control.
        SendMessageA(GetWindowOf(pane), WM_VSCROLL, MAKEWPARAM(code, 0), 0);
    };
    // The content is already at the top and stays there. After that a notch is worth one line of
    // 20, so two notches down give -40 and one up gives -20.
    gui.Wheel(pane, {5, 5}, 1);
    EXPECT_EQ(getTop(), 0);
    gui.Wheel(pane, {5, 5}, -2);
    EXPECT_EQ(getTop(), -40);
    gui.Wheel(pane, {5, 5}, 1);
    EXPECT_EQ(getTop(), -20);
    pane.SetFocus(true);
    // A page is the height of the pane: -20 less 100 is -120. Up then takes back one line of 20.
    gui.PressKey(EKeyCode::PageDown);
    EXPECT_EQ(getTop(), -120);
    gui.PressKey(EKeyCode::Up);
    EXPECT_EQ(getTop(), -100);
    scroll(SB_BOTTOM);
    // The end lies at 100 - 500 = -400 or beyond.
    EXPECT_LE(getTop(), -400);

    // The system moves the bar when there is less to see; the content follows.
    content->SetSize({50, 200});
    // The last position in reach is the pane's height less the content's: 100 - 200 = -100 here,
    // and 150 - 200 = -50 once the pane has grown. Content of 80 fits into 150, so it returns to 0
    // and the bar goes.
    EXPECT_NEAR(getTop(), -100, 1);
    pane.SetSize({100, 150});
    EXPECT_NEAR(getTop(), -50, 1);
    content->SetSize({50, 80});
    EXPECT_EQ(getTop(), 0);
    EXPECT_FALSE(Private::HasStyle(GetWindowOf(pane), WS_VSCROLL));
    content->SetSize({50, 500});
    scroll(SB_PAGEDOWN);
    // New content starts at the top, whatever the old one was scrolled to. The page that follows
    // is 150, the present height of the pane.
    content = makeContent(400);
    EXPECT_EQ(getTop(), 0);
    scroll(SB_PAGEDOWN);
    EXPECT_EQ(getTop(), -150);
    EXPECT_FALSE(Private::HasStyle(GetWindowOf(pane), WS_HSCROLL));
}

std::string GetItem(const IMenu& menu, int index) {
    char text[80] = "";
    // The index counts positions from 0. Texts of 80 characters or more are cut to fit.
    GetMenuStringA(static_cast<HMENU>(menu.GetNativeMenu()), static_cast<UINT>(index), text, sizeof text,
                   MF_BYPOSITION);
    return text;
}

TEST(SystemMenu, ShowsShortcutsThatWork) {
    CGui gui;
    std::string log;
    CCall run([&] { log += 'r'; });
    DataModel::Objects::CAction action(&run, false);
    action.GetInfo().SetName("Save");
    {
        // There is no CApplication in this block, so the command item shows its bare name without
        // the shortcut. The plain item shows the one it was given.
        CMenu menu("");
        menu.AddCommandItem(&action, 0, "s");
        menu.AddItem("Open", "O");
        menu.AddItem("Drums & Bass");
        EXPECT_EQ(GetItem(menu, 0), "Save");
        EXPECT_EQ(GetItem(menu, 1), "Open\tCtrl+O");
        // One of them would underline the next letter.
        EXPECT_EQ(GetItem(menu, 2), "Drums && Bass");
    }
    CApplication application;
    CFrameWindow window;
    ASSERT_TRUE(window.Create(nullptr));
    application.SetMainWindow(&window);
    CMenu bar("");
    auto* const file = new CMenu("File");
    // For these items the case of the letter counts: s becomes Ctrl+S and S becomes Ctrl+Shift+S.
    file->AddCommandItem(&action, 0, "s");
    file->AddCommandItem(&action, 0, "S");
    bar.AddSubMenu(file, 1);
    EXPECT_EQ(GetItem(bar, 0), "File");
    EXPECT_EQ(GetItem(*file, 0), "Save\tCtrl+S");
    EXPECT_EQ(GetItem(*file, 1), "Save\tCtrl+Shift+S");
    EXPECT_TRUE(application.ExecuteAccelerator(16201));
    EXPECT_EQ(std::exchange(log, {}), "r");
    // The action is switched after the menu was built, so the native item has to follow it.
    action.Enable(false);
    const auto fileMenu = static_cast<HMENU>(file->GetNativeMenu());
    EXPECT_TRUE(GetMenuState(fileMenu, 0, MF_BYPOSITION) & MF_GRAYED);
    action.Enable(true);
    EXPECT_FALSE(GetMenuState(fileMenu, 0, MF_BYPOSITION) & MF_GRAYED);

    // A choice from the bar of the main window.
    application.SetMenu(&bar);
    // WM_MENUCOMMAND carries the position of the item, here the second, and the handle of its
    // menu. It is posted ahead of the command that closes the window, so the r is written before
    // the loop ends.
    PostMessageA(ToWindow(window.GetNativeHandle()), WM_MENUCOMMAND, 1, reinterpret_cast<LPARAM>(fileMenu));
    CCall close([&] { window.Destroy(); });
    window.GetThreadInvoker().Post(&close, false);
    EXPECT_TRUE(application.RunMessageLoop());
    EXPECT_EQ(log, "r");
    bar.RemoveAllItems(true);
    // The shortcut goes with its item: the number that ran the action before now runs nothing.
    EXPECT_FALSE(application.ExecuteAccelerator(16201));
}

TEST(SystemFileDialog, ShowsItsFileTypesAndLeavesComAlone) {
    CGui gui;
    const TemporaryFolder folder("dialogs");
    Core::CCharString path;
    Dialogs::CFileOpenDialog open;
    open.SetTitle("Title");
    open.SetDefaultFolder((folder.path.string() + "\\").c_str());
    open.AddFileType("Presets", "*.xml");
    open.AddFileType("All", "*.*");
    std::string title, types;
    // Show blocks until the dialog closes, so what should happen inside it is arranged beforehand.
    gui.WhenDialogOpens([&] {
        char text[80] = "";
        GetWindowTextA(GetActiveWindow(), text, sizeof text);
        title = text;
        const HWND list = GetDlgItem(GetActiveWindow(), 0x470);
        // Past the last item CB_GETLBTEXT gives CB_ERR, which is negative and ends the loop.
        for (WPARAM i = 0; SendMessageA(list, CB_GETLBTEXT, i, reinterpret_cast<LPARAM>(text)) > 0; ++i)
            types += std::string(text) + ";";
        gui.PressKey(EKeyCode::Escape);
    });
    EXPECT_FALSE(open.Show(&gui.GetParent(), path));
    EXPECT_TRUE(path.IsEmpty());
    EXPECT_EQ(title, "Title");
    EXPECT_EQ(types, "Presets;All;");

    // Named after a preset.
    Dialogs::CFileSaveDialog save;
    save.SetDefaultFileName((folder.path / "50:50 \"why?\"").string().c_str());
    gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Return); });
    EXPECT_TRUE(save.Show(&gui.GetParent(), path));
    // The colon, the question mark and both quotes can't be part of a file name, and each becomes
    // an underscore. The last two stand side by side, which gives why__.
    EXPECT_EQ(path.GetString(), (folder.path / "50_50 _why__").string());

    // Its letters are not in the user's code page; nor may the path name the file that looks alike.
    std::ofstream(folder.path / L"\x3A9.xml") << "omega";
    // A conversion to an ANSI code page may replace the omega by a plain O. The path would then
    // open this file, and the content read below would tell.
    std::ofstream(folder.path / L"O.xml") << "O";
    open.SetDefaultFileName((folder.path.string() + "\\\xCE\xA9.xml").c_str());
    gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Return); });
    EXPECT_TRUE(open.Show(&gui.GetParent(), path));
    std::string content;
    std::ifstream(path.GetString()) >> content;
    EXPECT_EQ(content, "omega") << path.GetString();

    // The host's COM has the other mode.
    ASSERT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_OK);
    gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Escape); });
    EXPECT_FALSE(Dialogs::CFolderSelectDialog().Show(&gui.GetParent(), path));
    // S_FALSE means that COM is still initialized in the same mode after the dialog. It counts as
    // a success too, so two calls of CoUninitialize follow.
    EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_FALSE);
    CoUninitialize();
    CoUninitialize();
}

TEST(SystemClipboard, IsOpenOnlyWhileItIsUsed) {
    System::IClipboard& clipboard = *System::CClipboard::GetSystemClipboard();
    ASSERT_TRUE(clipboard.Clear());
    EXPECT_FALSE(clipboard.SetData("", 0, "format a"));
    EXPECT_FALSE(clipboard.SetData("x", 1, nullptr));
    EXPECT_TRUE(clipboard.SetData("abc", 3, "format a"));
    EXPECT_TRUE(clipboard.SetData("d", 1, "format b"));
    EXPECT_TRUE(clipboard.HasFormat("format a"));
    EXPECT_FALSE(clipboard.HasFormat("format c"));
    EXPECT_EQ(clipboard.GetData("format c"), nullptr);
    // Otherwise it is closed.
    const auto isFree = [] { return GetOpenClipboardWindow() == nullptr && !CloseClipboard(); };
    EXPECT_TRUE(isFree());
    {
        const std::unique_ptr<Core::IConstBuffer> data(clipboard.GetData("format a"));
        ASSERT_TRUE(data);
        // The system may give a larger block than was asked for, so only the first three bytes are
        // compared.
        ASSERT_GE(data->GetSize(), 3U);
        EXPECT_EQ(std::string(static_cast<const char*>(data->GetData()), 3), "abc");
        const std::unique_ptr<Containers::IConstValueIterator<const char*>> format(
            clipboard.CreateFormatsIterator());
        std::string formats;
        for (format->First(); !format->IsEnd(); format->Next())
            formats += std::string(format->GetCurrent()) + ";";
        EXPECT_EQ(formats, "format a;format b;");
    }
    EXPECT_TRUE(isFree());
}

} // namespace
