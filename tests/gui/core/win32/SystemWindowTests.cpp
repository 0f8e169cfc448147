/*
 * Tests the places where widgets meet windows and message loops of a host: keys passed on, widgets
 * attached to foreign windows, blending, closing, modal loops, accelerators and commands from
 * other threads. HostWindow plays the host and logs its keys, Drawn is a plain colored area for
 * pixel checks, and Command logs its run and its end. Posted work waits until a loop runs, be it
 * that of CGui, RunModal, a message box or the application, so tests post first and then enter the
 * loop.
 */
#include "gui/core/GUIUtils.h"
#include "gui/core/Native.h"
#include "gui/core/Widget.h"
#include "gui/core/WidgetAdapter.h"
#include "gui/core/Window.h"
#include "gui/graphics/SimpleDrawers.h"
#include "platform/win32/gui/core/Application.h"
#include "platform/win32/gui/core/ThreadInvoker.h"
#include "platform/win32/gui/core/WindowHook.h"
#include "tests/datamodel/EventLog.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>
#include <thread>

// What only Windows has: messages, windows that others made, and the host's message loop.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;
using Graphics::CRGBColor;
using Private::ToWindow;
using System::CCall;

constexpr CRGBColor Red{255, 0, 0}, Blue{0, 0, 255};

// A window as a host has it. Writes down the keys that reach it.
class HostWindow {
public:
    explicit HostWindow(HWND parent, DWORD style = WS_CHILD) {
        WNDCLASSA description{};
        description.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            // The pointer is stored only after CreateWindowA returns. It is null for the messages
            // sent during creation, so only branches for later messages may use it.
            auto* const host = reinterpret_cast<HostWindow*>(GetWindowLongPtrA(window, GWLP_USERDATA));
            // A parent destroys its children with it. Clearing the handle keeps the destructor
            // from using one that is gone.
            if (message == WM_NCDESTROY) host->window = nullptr;
            if (message == WM_KEYDOWN) host->log += '+';
            if (message == WM_KEYUP) host->log += '-';
            if (message == WM_CHAR) host->log += static_cast<char>(wParam);
            return DefWindowProcA(window, message, wParam, lParam);
        };
        description.lpszClassName = "A window of the host";
        description.hbrBackground = GetSysColorBrush(COLOR_HIGHLIGHT);
        // Registering the name a second time fails and leaves the first class in place, which
        // serves all instances.
        RegisterClassA(&description);
        window = CreateWindowA(description.lpszClassName, "", style | WS_VISIBLE, 10, 10, 100, 80, parent,
                               nullptr, nullptr, nullptr);
        SetWindowLongPtrA(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    }
    ~HostWindow() { DestroyWindow(window); }

    HWND window;
    std::string log;
};

class Drawn : public CCustomWidget {
public:
    Drawn(CRGBColor color, Core::C2DRectangle place) : CCustomWidget(false), drawer(color, true) {
        SetPosition(place.origin);
        SetSize(place.size);
    }
    Graphics::I2DGraphics* GetGraphics() const override { return &drawer; }

    // Open to the tests, which change the color here and must then call InvalidateAll to have it
    // painted.
    mutable Graphics::CColorDrawer drawer;
};

TEST(SystemWindow, GivesTheHostEachKeyOnce) {
    CGui gui;
    HostWindow host(ToWindow(gui.GetHostView()));
    Drawn widget(Red, {0, 0, 20, 20});
    ASSERT_TRUE(widget.CreateInNativeParent(host.window));
    widget.SetFocus(true);
    gui.Type("a");
    // One key gives + for down, - for up and its letter. A key delivered twice would double one of
    // them.
    EXPECT_EQ(host.log, "+-a");

    // A popup that owns the frame instead of being its parent; the keys must find their way to it
    // as well.
    HostWindow owner(nullptr, WS_POPUP);
    CFrameWindow window;
    ASSERT_TRUE(window.Create(owner.window));
    window.SetFocus(true);
    gui.Type("b");
    EXPECT_EQ(owner.log, "+-b");
}

TEST(SystemWindow, OpensWhereItWasMinimised) {
    CGui gui;
    CFrameWindow window;
    window.SetPosition({50, 60});
    window.SetSize({200, 150});
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(window.Create(nullptr));
        EXPECT_EQ(window.GetPosition(), Core::C2DPoint(50, 60));
        EXPECT_EQ(window.GetSize(), Core::C2DSize(200, 150));
        // Windows reports a minimised window far off the screen. Had Destroy kept that place, the
        // second round would open there.
        ShowWindow(ToWindow(window.GetNativeHandle()), SW_MINIMIZE);
        gui.Run();
        window.Destroy();
    }
}

TEST(SystemWindow, GetsAWidgetUntilItEnds) {
    CGui gui;
    std::optional<HostWindow> host(ToWindow(gui.GetHostView()));
    const LONG_PTR procedure = GetWindowLongPtrA(host->window, GWLP_WNDPROC);
    IWidget* widget = Private::GetOrCreateWidgetFor(host->window);
    // A second request must find the widget that is already attached, not add another.
    EXPECT_EQ(Private::GetOrCreateWidgetFor(host->window), widget);
    EXPECT_EQ(widget->GetSize(), Core::C2DSize(100, 80));

    int runs = 0;
    CCall count([&] { ++runs; });
    EXPECT_TRUE(widget->GetThreadInvoker().Post(&count, false));
    widget->GetTimerProvider().StartTimer(1, &count);
    // The posted command accounts for one run only, so more than two need the timer.
    EXPECT_TRUE(gui.RunUntil([&] { return runs > 2; }));

    // The module goes; the host's window stays as it was.
    CPendingCommandList::GetInstance().ReleaseAll();
    EXPECT_EQ(Private::GetWidgetBaseFromView(host->window), nullptr);
    // The original window procedure is back, so no message of the host's window passes through the
    // module any more.
    EXPECT_EQ(GetWindowLongPtrA(host->window, GWLP_WNDPROC), procedure);
    runs = 0;
    // Gives a timer that was left behind time to fall due before the queue is run.
    Sleep(20);
    gui.Run();
    EXPECT_EQ(runs, 0);

    widget = Private::GetOrCreateWidgetFor(host->window);
    CEventLog log;
    log.Watch(widget->GetDeletedEvent(), 'x');
    // The widget is deleted along with the host's window, so the pointer must not be used from
    // here on.
    host.reset();
    EXPECT_EQ(log.Take(), "x");
}

TEST(SystemWindow, ShowsWhatLiesBelowTransparentOnes) {
    CGui gui;
    Drawn ground(Red, {0, 0, 100, 100});
    // The blue areas span x from 10 to 40 and from 30 to 60, so x = 35 lies in both, 20 only in
    // low and 50 only in high.
    Drawn low(Blue, {10, 10, 30, 30}), high(Blue, {30, 10, 30, 30});
    ASSERT_TRUE(ground.Create(gui.GetParent()));
    ASSERT_TRUE(low.Create(ground));
    high.SetAlpha(0.5f);
    ASSERT_TRUE(high.Create(ground));
    gui.Run();
    // The tolerance of 2 allows for rounding when colors are mixed.
    const auto expectMix = [&](Core::C2DPoint point, CRGBColor expected) {
        const CRGBColor color = gui.GetPixel(ground, point);
        EXPECT_NEAR(color.red, expected.red, 2);
        EXPECT_NEAR(color.blue, expected.blue, 2);
    };
    expectMix({20, 20}, Blue);
    // Half blue over red: 255 / 2 is about 127 of red and 128 of blue. At x = 35 the blue of low
    // lies below, and blue over blue stays blue.
    expectMix({50, 20}, {127, 0, 128});
    expectMix({35, 20}, Blue);
    // It follows a change below.
    low.drawer.SetColor(Red);
    low.InvalidateAll();
    gui.Run();
    expectMix({35, 20}, {127, 0, 128});
    low.SetPosition({0, 50});
    ground.drawer.SetColor({0, 0, 0});
    ground.InvalidateAll();
    gui.Run();
    // Low has moved away, so high now mixes with the black ground: 0 of red and 128 of blue.
    expectMix({35, 20}, {0, 0, 128});
    low.SetVisible(false);
    high.SetPosition({60, 60});
    gui.Run();
    // High has left this point too, and the bare ground must be painted again.
    expectMix({35, 20}, {0, 0, 0});
    expectMix({70, 70}, {0, 0, 128});
}

TEST(SystemWindow, TellsOnceThatTheUserClosedIt) {
    CGui gui;
    CFrameWindow window;
    CEventLog log;
    log.Watch(window.GetClosedByUserEvent(), 'u');
    log.Watch(window.GetDestroyedEvent(), 'x');
    const auto create = [&] {
        ASSERT_TRUE(window.Create(nullptr));
        window.SetFocus(true);
    };
    create();
    SendMessageA(ToWindow(window.GetNativeHandle()), WM_SYSCOMMAND, SC_CLOSE, 0);
    // The user's closing is told before the destruction, and each of them once.
    EXPECT_EQ(log.Take(), "ux");
    create();
    gui.PressKey(EKeyCode::Escape);
    EXPECT_EQ(log.Take(), "");
    // The Escape before had no effect, so the window is still open and takes the setting while it
    // exists.
    window.SetCloseOnEscape(true);
    gui.PressKey(EKeyCode::Escape);
    EXPECT_EQ(log.Take(), "ux");
}

TEST(SystemWindow, RunsModallyUntilTheHostQuits) {
    CGui gui;
    const HWND host = ToWindow(gui.GetHostView());
    CFrameWindow window;
    ASSERT_TRUE(window.Create(host));
    CCall close([&] {
        EXPECT_FALSE(IsWindowEnabled(host));
        window.Destroy();
    });
    // RunModal blocks, so the command that ends it is posted before and runs in its loop, while
    // the host is still disabled.
    window.GetThreadInvoker().Post(&close, false);
    window.RunModal();
    EXPECT_TRUE(IsWindowEnabled(host));

    ASSERT_TRUE(window.Create(host));
    // Quitting is the host's business: RunModal ends but leaves the window open, and WM_QUIT must
    // be in the queue again with its code 5, or the host's own loop would miss it.
    PostQuitMessage(5);
    window.RunModal();
    EXPECT_TRUE(window.IsCreated());
    MSG message{};
    EXPECT_TRUE(PeekMessageA(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 5u);
}

TEST(SystemWindow, MovesTheFocusWithTab) {
    CGui gui;
    CFrameWindow window;
    ASSERT_TRUE(window.Create(nullptr));
    IWidget& content = *window.GetContentWidget();
    // All three lie in the same place, so position can't decide the order. Tab goes from a to b
    // past the skipped one and wraps to a; Shift+Tab wraps back to b.
    Drawn a(Red, {0, 0, 10, 10}), skipped(Red, {0, 0, 10, 10}), b(Red, {0, 0, 10, 10});
    for (Drawn* const widget : {&a, &skipped, &b}) {
        widget->SetKeyboardFocusable(widget != &skipped);
        ASSERT_TRUE(widget->Create(content));
    }
    a.SetFocus(true);
    gui.PressKey(EKeyCode::Tab);
    EXPECT_TRUE(b.HasFocus());
    gui.PressKey(EKeyCode::Tab);
    EXPECT_TRUE(a.HasFocus());
    gui.PressKey(EKeyCode::Tab, {EModifier::Shift});
    EXPECT_TRUE(b.HasFocus());
}

TEST(CustomMessageBox, HasButtonsOfItsOwn) {
    CGui gui;
    CMessageBoxDescription description;
    description.owner = gui.GetHostView();
    description.title = "Title";
    description.text = "Text";
    description.kind = CMessageBoxDescription::EKind::Warning;
    for (const char* const label : {"One", "Two\nlines", "Three", "Four"})
        description.buttons[description.buttonCount++] = label;
    const auto show = [&](const std::function<void(HWND)>& act) {
        // The call is posted before the box opens and runs inside its modal loop, where the last
        // active popup of the owner is the box.
        CCall call([&] { act(GetLastActivePopup(ToWindow(gui.GetHostView()))); });
        gui.GetParent().GetThreadInvoker().Post(&call, false);
        return GUIUtils::ShowMessageBox(description);
    };
    EXPECT_EQ(show([](HWND dialog) {
                  // The line break of the label has become a space on the button. The result is
                  // the index of the label, 1 for the second.
                  const HWND button = FindWindowExA(dialog, nullptr, "Button", "Two lines");
                  SendMessageA(button, BM_CLICK, 0, 0);
              }),
              1);
    EXPECT_EQ(show([](HWND dialog) { SendMessageA(dialog, WM_CLOSE, 0, 0); }), -1);
    description.defaultButton = 3;
    // The default button counts from 1 but the result from 0, so 3 means Three and gives 2. The
    // key is posted, not sent, so that it passes through the dialog's loop, which turns Return
    // into the default button.
    EXPECT_EQ(show([](HWND) { PostMessageA(GetFocus(), WM_KEYDOWN, VK_RETURN, 1); }), 2);
}

TEST(Application, RunsAcceleratorsUntilItsWindowCloses) {
    CGui gui;
    EXPECT_EQ(CApplication::Get(), nullptr);
    CApplication application;
    // There is no main window yet whose end could stop the loop.
    EXPECT_FALSE(application.RunMessageLoop());
    std::string log;
    CCall save([&] { log += 's'; }), saveAs([&] { log += 'S'; });
    const int first = application.AddAccelerator('s', &save);
    const int second = application.AddAccelerator('S', &saveAs);
    EXPECT_EQ(first, 16200);
    application.RemoveAccelerator(first);
    EXPECT_FALSE(application.ExecuteAccelerator(first));
    // The number just below the first one belongs to no accelerator and must be refused too.
    EXPECT_FALSE(application.ExecuteAccelerator(first - 1));

    CFrameWindow window;
    ASSERT_TRUE(window.Create(nullptr));
    application.SetMainWindow(&window);
    CCall close([&] { window.Destroy(); });
    // A 1 in the high word marks the command as coming from an accelerator, with its number in the
    // low word. It is sent, so S is written before the loop starts.
    SendMessageA(ToWindow(window.GetNativeHandle()), WM_COMMAND, MAKEWPARAM(second, 1), 0);
    window.GetThreadInvoker().Post(&close, false);
    EXPECT_TRUE(application.RunMessageLoop());
    EXPECT_EQ(log, "S");
}

// Adds a letter when it runs, and another one when it dies.
class Command : public Core::ICommand {
public:
    Command(std::string& log, char run, char die) : log_(log), run_(run), die_(die) {}
    ~Command() override { log_ += die_; }
    void Execute() override { log_ += run_; }

private:
    std::string& log_;
    char run_, die_;
};

TEST(Win32ThreadInvokerThreads, RunsCommandsOrDropsThem) {
    CGui gui;
    std::optional<CWin32ThreadInvoker> invoker(std::in_place);
    std::string log;
    EXPECT_FALSE(invoker->IsInvokerThread());
    // The invoker has no window yet and refuses both commands, but it still deletes what it was
    // given: b and d without a and c.
    EXPECT_FALSE(invoker->Invoke(new Command(log, 'a', 'b'), true));
    EXPECT_FALSE(invoker->Post(new Command(log, 'c', 'd'), true));
    EXPECT_EQ(std::exchange(log, {}), "bd");

    std::optional<CInvokerWindow> window(*invoker);
    EXPECT_TRUE(invoker->Invoke(new Command(log, 'a', 'b'), true));
    std::atomic<bool> done{false};
    std::thread other([&] {
        EXPECT_FALSE(invoker->IsInvokerThread());
        EXPECT_TRUE(invoker->Invoke(new Command(log, 'c', 'd'), true));
        // Post does not wait, so done may be set before e has run. The gui.Run after the join
        // delivers what is left.
        EXPECT_TRUE(invoker->Post(new Command(log, 'e', 'f'), true));
        done = true;
    });
    EXPECT_TRUE(gui.RunUntil([&] { return done.load(); }));
    other.join();
    gui.Run();
    EXPECT_EQ(std::exchange(log, {}), "abcdef");

    // Whoever waits for a command that was dropped learns that it never ran.
    std::atomic<bool> waits{false};
    std::thread waiting([&] {
        waits = true;
        EXPECT_FALSE(invoker->Invoke(new Command(log, 'a', 'b'), true));
        // done is still true from the thread before, so here false says that the waiting one has
        // finished.
        done = false;
    });
    // The flag is set before Invoke has queued anything, so CancelAll is repeated until the letter
    // of the deleted command appears.
    while (!waits || log.empty()) {
        std::this_thread::yield();
        invoker->CancelAll();
    }
    EXPECT_TRUE(gui.RunUntil([&] { return !done; }));
    waiting.join();
    EXPECT_EQ(std::exchange(log, {}), "b");

    // The first command destroys the window and the invoker that are running it. The second is
    // then deleted without a run, which leaves only the b.
    invoker->Post(new CCall([&] {
                      window.reset();
                      invoker.reset();
                  }),
                  true);
    invoker->Post(new Command(log, 'a', 'b'), true);
    gui.Run();
    EXPECT_EQ(log, "b");
}

} // namespace
