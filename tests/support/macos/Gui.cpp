/*
 * Drives widgets in a real window the way a user would, for tests. Mouse, wheel and key gestures
 * become events at the end of the application's queue, and Run serves that queue until it is
 * empty, so each gesture has been handled when its method returns. Menus follow the real pointer
 * and dialogs hold the caller in a loop of their own; both are handled by attempts on a timer,
 * which have to be set up before the menu or dialog opens. The application is started once per
 * process, while every CGui has its own window.
 */
#include "tests/support/Gui.h"

#include "gui/core/Native.h"
#include "gui/core/Widget.h"
#include "gui/core/Window.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Events.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/core/TimerProvider.h"
#include "tests/support/macos/Display.h"

#include <dlfcn.h>

#include <chrono>
#include <cstdlib>
#include <stdexcept>

using namespace Brisk;
using namespace Brisk::GUI::Private;

// There in programs that look for leaks.
extern "C" {
// Weak, so the address is null in a program without the leak checker. Test it before each call.
__attribute__((weak)) void __lsan_disable();
__attribute__((weak)) void __lsan_enable();
}

namespace {

constexpr char InterfaceLibrary[] = "libgnustep-gui.so.0.29";

id GetView(const GUI::IWidget& widget) { return static_cast<id>(widget.GetNativeHandle()); }

// Never ended, as in a host.
void StartApplication() {
    // Runs once per process. If it throws, the variable stays uninitialised and the next call
    // tries again.
    static const bool isStarted = [] {
        // Has to come first: it sets DISPLAY, which the library needs to reach the window system.
        StartDisplay();
        // The library's own leaks are not ours.
        if (__lsan_disable) __lsan_disable();
        if (!dlopen(InterfaceLibrary, RTLD_NOW)) throw std::runtime_error(dlerror());
        Make("NSAutoreleasePool", "init").Release();
        Send(SendClass("NSApplication", "sharedApplication"), "finishLaunching");
        if (__lsan_enable) __lsan_enable();
        return true;
    }();
    if (!isStarted) throw std::runtime_error("no application");
}

// The value of a modifier is its index in the table, so the order here must match EModifier and a
// new modifier needs an entry. Values 1 and 2 together give ShiftFlag | ControlFlag.
long GetFlags(const CGui::Modifiers& modifiers) {
    constexpr long flags[] = {OptionFlag, ShiftFlag, ControlFlag};
    long result = 0;
    for (const GUI::EModifier modifier : modifiers)
        result |= flags[static_cast<size_t>(modifier)];
    return result;
}

struct Key {
    GUI::EKeyCode code;
    unsigned short character;
};

// Key events carry characters, not codes. The values from 0xF700 on are AppKit's characters for
// function keys. A code without an entry makes PressKey throw.
constexpr Key Keys[] = {
    {GUI::EKeyCode::Return, 13},       {GUI::EKeyCode::Space, ' '},     {GUI::EKeyCode::Tab, 9},
    {GUI::EKeyCode::Escape, 27},       {GUI::EKeyCode::Up, 0xF700},     {GUI::EKeyCode::Down, 0xF701},
    {GUI::EKeyCode::Left, 0xF702},     {GUI::EKeyCode::Right, 0xF703},  {GUI::EKeyCode::PageUp, 0xF72C},
    {GUI::EKeyCode::PageDown, 0xF72D}, {GUI::EKeyCode::Backspace, 127}, {GUI::EKeyCode::Delete, 0xF728},
};

// Without a window manager nobody else gives the application the keyboard back when a window closes.
void Activate() { Send(GetApplication(), "activateIgnoringOtherApps:", true); }

// As a time limit this has passed at once, so asking for an event with it never waits.
id GetNow() { return SendClass("NSDate", "date"); }

double GetTimestamp() { return SendClass<double>("NSDate", "timeIntervalSinceReferenceDate"); }

// Goes behind the events already waiting, which keeps a press before its release. Nothing happens
// until the queue is served.
void Post(id event) { Send(GetApplication(), "postEvent:atStart:", event, false); }

// Takes a point of the widget and converts it twice: to the coordinates of the view, then to those
// of its window, which is what a null target view means.
void PostMouse(const GUI::IWidget& widget, CGui::Point point, EEventType type,
               const CGui::Modifiers& modifiers, int count) {
    const id view = GetView(widget);
    const id window = Send<id>(view, "window");
    const auto location =
        Send<NSPoint>(view, "convertPoint:toView:", CSpace::Of(view).ToMouse(point), nullptr);
    // Shared by all widgets and windows, so each of these events has a number of its own.
    static long number = 0;
    Post(SendClass(
        "NSEvent",
        "mouseEventWithType:location:modifierFlags:timestamp:windowNumber:context:eventNumber:clickCount:"
        "pressure:",
        type, location, GetFlags(modifiers), GetTimestamp(), Send<long>(window, "windowNumber"), nullptr,
        ++number, count, 1.0f));
}

// The key window gets the event, whatever widget the test has in mind, so the focus must be right
// beforehand. Both the press and the release are queued. The key code is 0 throughout; only the
// character tells the keys apart.
void PostKey(unsigned short character, const CGui::Modifiers& modifiers, long moreFlags = 0) {
    Activate();
    const id window = Send<id>(GetApplication(), "keyWindow");
    const id text = SendClass("NSString", "stringWithCharacters:length:", &character, 1);
    for (const EEventType type : {EEventType::KeyDown, EEventType::KeyUp})
        Post(SendClass("NSEvent",
                       "keyEventWithType:location:modifierFlags:timestamp:windowNumber:context:characters:"
                       "charactersIgnoringModifiers:isARepeat:keyCode:",
                       type, NSPoint{0, 0}, GetFlags(modifiers) | moreFlags, GetTimestamp(),
                       Send<long>(window, "windowNumber"), nullptr, text, text, false, 0));
}

// Every button but the left one counts as the right one.
EEventType GetType(CGui::Button button, EEventType left, EEventType right) {
    return button == CGui::Button::Left ? left : right;
}

// What the window system holds of the view.
CRetained TakePicture(const GUI::IWidget& widget) {
    // Pending drawing is done first, or the picture would show an old state. The bitmap is read
    // from the view that has the focus for drawing, hence the lock around it.
    const id view = GetView(widget);
    Send(view, "displayIfNeeded");
    Send(view, "lockFocus");
    CRetained picture = Make("NSBitmapImageRep", "initWithFocusedViewRect:", Send<NSRect>(view, "bounds"));
    Send(view, "unlockFocus");
    return picture;
}

// The view of the menu on the screen, not of an open sub-menu, or null.
id FindMenuView() {
    const id windows = Send<id>(GetApplication(), "windows");
    for (long i = 0; i < Send<long>(windows, "count"); ++i) {
        const id window = Send<id>(windows, "objectAtIndex:", i);
        const id views = Send<id>(Send<id>(window, "contentView"), "subviews");
        // The menu view is looked for as the last subview of the content. A window without
        // subviews gives null here.
        const id view = Send<long>(views, "count") ? Send<id>(views, "lastObject") : nullptr;
        if (Send<bool>(window, "isVisible") && CastToClass(view, "NSMenuView") &&
            !Send<id>(Send<id>(view, "menu"), "supermenu"))
            return view;
    }
    return nullptr;
}

// Null while it is closed.
id GetSubMenuView(id menu, int index) {
    // Takes the view of a menu, as FindMenuView returns it, not the menu itself.
    const id item = Send<id>(Send<id>(menu, "menu"), "itemAtIndex:", index);
    const id view = Send<id>(Send<id>(item, "submenu"), "menuRepresentation");
    return Send<bool>(Send<id>(view, "window"), "isVisible") ? view : nullptr;
}

// The command inherits DISPLAY, so it moves the pointer of the display that StartDisplay made. Any
// exit status but 0 throws, also when the program cannot be run.
void UseMouse(const std::string& command) {
    if (std::system(("xdotool " + command).c_str()) != 0) throw std::runtime_error("no mouse");
}

// Gives the middle of the item as "x y" for xdotool, going from the menu view to its window and on
// to the screen. A negative index gives a fixed point instead of an item.
std::string GetPlaceOfItem(id menu, int index) {
    if (index < 0) return "1279 799";
    const auto item = Send<NSRect>(menu, "rectOfItemAtIndex:", index);
    const NSPoint middle = {item.x + item.width / 2, item.y + item.height / 2};
    const auto inWindow = Send<NSPoint>(menu, "convertPoint:toView:", middle, nullptr);
    const CGui::Point point = CSpace::OfScreen().FromMouse(
        Send<NSPoint>(Send<id>(menu, "window"), "convertBaseToScreen:", inWindow));
    return std::to_string(point.x) + " " + std::to_string(point.y);
}

// Tries something from time to time, also while a menu or a dialog is open, until it has succeeded.
class Attempts : public Core::ICommand {
public:
    // The timer belongs to the run loop of the constructing thread, and attempts run there.
    Attempts() { timers_.SetRunLoop(SendClass("NSRunLoop", "currentRunLoop")); }

    // Replaces an attempt that is still waiting.
    void Start(std::function<bool()> attempt) {
        attempt_ = std::move(attempt);
        timers_.StartTimer(20, this);
    }
    void Execute() override {
        // It may serve events, and so come here again, or start the next one.
        auto attempt = std::exchange(attempt_, nullptr);
        // Reached from within a running attempt, or after the last one succeeded.
        if (!attempt) return;
        const bool hasSucceeded = attempt();
        // The attempt has started another one. That one must be neither overwritten nor robbed of
        // its timer.
        if (attempt_) return;
        if (hasSucceeded)
            timers_.StopTimer(this, false);
        else
            attempt_ = std::move(attempt);
    }

private:
    // Empty while an attempt runs and after it has succeeded. A failed one is put back with the
    // state it has gathered.
    std::function<bool()> attempt_;
    GUI::COSXTimerProvider timers_;
};

} // namespace

// The window and the parent widget inside it. Members are destroyed in reverse order, so the pool,
// declared first, outlives the window and the widget.
struct CGui::Native {
    explicit Native(Core::C2DSize size) {
        constexpr int titledAndClosable = 3, buffered = 2;
        window = Make("NSWindow", "initWithContentRect:styleMask:backing:defer:",
                      NSRect{100, 200, static_cast<double>(size.width), static_cast<double>(size.height)},
                      titledAndClosable, buffered, false);
        // The window is owned by the member below. Without this, closing would release it too,
        // once too often.
        Send(window.Get(), "setReleasedWhenClosed:", false);
        Send(window.Get(), "makeKeyAndOrderFront:", nullptr);
        Activate();
        parent.SetSize(size);
        if (!parent.CreateInNativeParent(GetContent())) throw std::runtime_error("no parent");
    }
    ~Native() {
        // The widget lives in the content view, so it goes before the window closes.
        parent.Destroy();
        Send(window.Get(), "close");
    }

    id GetContent() const { return Send<id>(window.Get(), "contentView"); }

    CAutoreleasePool pool;
    CRetained window;
    GUI::CIsolationWidget parent;
    // Separate from the one for dialogs, so that a test can choose a menu item and also wait for
    // the dialog which that item opens.
    Attempts menuUser;
    Attempts dialogUser;
};

// The application must be there before the window, whose class comes from the library loaded at
// the start. The final Run serves the events of opening.
CGui::CGui(Core::C2DSize size) {
    StartApplication();
    native_ = std::make_unique<Native>(size);
    Run();
}

CGui::~CGui() = default;

GUI::NativeHandle CGui::GetHostView() const { return native_->GetContent(); }
GUI::IWidget& CGui::GetParent() const { return native_->parent; }

// Serves events until two rounds in a row find none. An event in the second round sets idle back
// to 0, the loop makes it 1, and one more empty round is needed. Windows are redrawn at the end.
void CGui::Run() {
    const CAutoreleasePool pool;
    const id application = GetApplication();
    // Once more after the last event: it may have posted commands.
    for (int idle = 0; idle < 2; ++idle) {
        // The mask -1 has all bits set and matches every kind of event.
        while (const id event = Send<id>(application, "nextEventMatchingMask:untilDate:inMode:dequeue:", -1,
                                         GetNow(), GetSystemText("NSDefaultRunLoopMode"), true)) {
            Send(application, "sendEvent:", event);
            idle = 0;
        }
    }
    const id windows = Send<id>(application, "windows");
    for (long i = 0; i < Send<long>(windows, "count"); ++i)
        Send(Send<id>(windows, "objectAtIndex:", i), "displayIfNeeded");
}

// Returns true at once if the condition already holds, without serving anything. Otherwise it
// gives up after about 20 seconds.
bool CGui::RunUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        const CAutoreleasePool pool;
        // Lets timers fire, which Run alone may not do, and waits at most 10 ms, so that the loop
        // does not spin.
        Send<bool>(SendClass("NSRunLoop", "currentRunLoop"),
                   "runMode:beforeDate:", GetSystemText("NSDefaultRunLoopMode"),
                   SendClass("NSDate", "dateWithTimeIntervalSinceNow:", 0.01));
        Run();
    }
    return true;
}

void CGui::MoveMouse(GUI::IWidget& widget, Point point, const Modifiers& modifiers) {
    PostMouse(widget, point, EEventType::MouseMoved, modifiers, 0);
    Run();
}

// All events first: a control of the system takes the rest itself once it is pressed.
void CGui::Click(GUI::IWidget& widget, Point point, Button button, int count, const Modifiers& modifiers) {
    // The click count rises with each pair: a double click is down 1, up 1, down 2, up 2.
    for (int i = 1; i <= count; ++i) {
        PostMouse(widget, point, GetType(button, EEventType::LeftMouseDown, EEventType::RightMouseDown),
                  modifiers, i);
        PostMouse(widget, point, GetType(button, EEventType::LeftMouseUp, EEventType::RightMouseUp),
                  modifiers, i);
    }
    Run();
}

// Leaves the button down, for Drag and Release to follow. A system control that tracks the mouse
// itself would wait for the release inside Run; use Click there.
void CGui::Press(GUI::IWidget& widget, Point point, Button button, const Modifiers& modifiers) {
    PostMouse(widget, point, GetType(button, EEventType::LeftMouseDown, EEventType::RightMouseDown),
              modifiers, 1);
    Run();
}

void CGui::Drag(GUI::IWidget& widget, Point point, Button button, const Modifiers& modifiers) {
    PostMouse(widget, point, GetType(button, EEventType::LeftMouseDragged, EEventType::RightMouseDragged),
              modifiers, 1);
    Run();
}

void CGui::Release(GUI::IWidget& widget, Point point, Button button, const Modifiers& modifiers) {
    PostMouse(widget, point, GetType(button, EEventType::LeftMouseUp, EEventType::RightMouseUp), modifiers,
              1);
    Run();
}

// Builds its own event because PostMouse has no place for deltas. The notches become the vertical
// delta, sign included.
void CGui::Wheel(GUI::IWidget& widget, Point point, int notches, const Modifiers& modifiers) {
    const id view = GetView(widget);
    const auto location =
        Send<NSPoint>(view, "convertPoint:toView:", CSpace::Of(view).ToMouse(point), nullptr);
    Post(SendClass(
        "NSEvent",
        "mouseEventWithType:location:modifierFlags:timestamp:windowNumber:context:eventNumber:clickCount:"
        "pressure:buttonNumber:deltaX:deltaY:deltaZ:",
        EEventType::ScrollWheel, location, GetFlags(modifiers), GetTimestamp(),
        Send<long>(Send<id>(view, "window"), "windowNumber"), nullptr, 0, 0, 1.0f, 0, 0.0,
        static_cast<double>(notches), 0.0));
    Run();
}

void CGui::Type(const std::string& text, const Modifiers& modifiers) {
    // Each byte is sent as one character, so text beyond ASCII in UTF-8 arrives as several. The
    // cast keeps bytes from 128 up from being extended with their sign: 0xE9 stays 0xE9 and does
    // not become 0xFFE9.
    for (const char character : text) {
        PostKey(static_cast<unsigned char>(character), modifiers);
        // Served key by key, since a key may change which window gets the next one.
        Run();
    }
}

// The dialog takes the name of a file in its folder, and may have one already.
void CGui::TypePath(const std::string& path) {
    const CAutoreleasePool pool;
    // "/tmp/a.wav" is split into "/tmp/" and "a.wav". Without a slash, npos + 1 wraps to 0 and the
    // whole path is the name.
    const size_t name = path.rfind('/') + 1;
    const id dialog = Send<id>(GetApplication(), "modalWindow");
    Send(dialog, "setDirectory:", MakeNSString(path.substr(0, name).c_str()).Get());
    TypeFileName("", path.substr(name));
}

void CGui::TypeFileName(const std::string&, const std::string& name) {
    const CAutoreleasePool pool;
    const id dialog = Send<id>(GetApplication(), "modalWindow");
    // What is typed next replaces the selected name. The first responder has to be the name field.
    Send(Send<id>(dialog, "firstResponder"), "selectAll:", nullptr);
    Type(name);
}

void CGui::PressKey(GUI::EKeyCode code, const Modifiers& modifiers) {
    for (const Key& key : Keys) {
        if (key.code != code) continue;
        // Only Delete gets the extra flag.
        PostKey(key.character, modifiers, code == GUI::EKeyCode::Delete ? FunctionKeyFlag : 0);
        Run();
        return;
    }
    throw std::invalid_argument("no such key");
}

// A menu listens to the real mouse only, and notices from time to time where that is.
void CGui::ChooseFromMenu(const std::vector<int>& path) {
    // Where there is room for a menu.
    UseMouse("mousemove 0 0");
    // Returns at once; the attempts do the work while the menu is open. Step 0 moves to the item,
    // step 1 presses once it is highlighted, step 2 releases. For the path {2, 1} the pointer
    // rests on item 2 until that is highlighted, then level becomes 1, and item 1 of the sub-menu
    // is clicked as soon as that is visible. The path must not be empty.
    native_->menuUser.Start([path, level = size_t{0}, step = 0]() mutable {
        if (!Send<bool>(GetApplication(), "isActive")) Activate();
        id menu = FindMenuView();
        // Looked up anew from the top each time, as sub-menus open and close between attempts.
        for (size_t i = 0; i < level; ++i)
            menu = GetSubMenuView(menu, path[i]);
        const int index = path[level];
        const bool isReady = step == 1 ? Send<int>(menu, "highlightedItemIndex") == index : step > 1 || menu;
        if (!isReady) return false;
        // Pointing at an item is enough to open its sub-menu, so only the last level is clicked.
        if (step == 1 && level + 1 < path.size()) {
            ++level;
            step = 0;
            return false;
        }
        const std::string commands[] = {"mousemove " + GetPlaceOfItem(menu, index), "mousedown 1",
                                        "mouseup 1"};
        UseMouse(commands[step]);
        return ++step == 3;
    });
}

// One that was answered stays on the screen until its caller goes on.
static bool IsDialogAnswered() {
    constexpr int running = -1002;
    const id application = GetApplication();
    // Reads a private variable of the library and takes the first int behind it for the state of
    // the modal session. This depends on the library's layout. Without a session the pointer is
    // null and the answer is false.
    const Ivar session = class_getInstanceVariable(object_getClass(application), "_session");
    const auto* const state = *reinterpret_cast<const int* const*>(
        reinterpret_cast<const char*>(application) + ivar_getOffset(session));
    return state && *state != running;
}

void CGui::WhenDialogOpens(std::function<void()> action) {
    // Kept alive, or the next one could get the address of one that has closed.
    const auto open =
        std::make_shared<CRetained>(CRetained::Share(Send<id>(GetApplication(), "modalWindow")));
    // The action runs inside the dialog's own loop. It may call WhenDialogOpens for the next
    // dialog, because Execute holds the running attempt in a local variable.
    native_->dialogUser.Start([action = std::move(action), open] {
        const id dialog = Send<id>(GetApplication(), "modalWindow");
        if (IsDialogAnswered() || (open->Get() && dialog == open->Get())) return false;
        // Keys go to the key window, so the action has to wait until that is the dialog. A later
        // attempt checks again.
        if (!Send<bool>(dialog, "isKeyWindow")) {
            Activate();
            Send(dialog, "makeKeyWindow");
            return false;
        }
        action();
        return true;
    });
}

GUI::IWindow* CGui::GetActiveWindow() const {
    return GetWindowBaseFromNative(Send<id>(GetApplication(), "keyWindow"));
}

Graphics::CRGBColor CGui::GetPixel(GUI::IWidget& widget, Point point) {
    const CAutoreleasePool pool;
    const CRetained picture = TakePicture(widget);
    const id color = Send<id>(picture.Get(), "colorAtX:y:", point.x, point.y);
    const auto component = [&](const char* name) {
        // Rounds 0 to 1 into 0 to 255: 0.5 gives 128, and 1.0 gives 255.5, cut to 255.
        return static_cast<uint8_t>(Send<double>(color, name) * 255 + 0.5);
    };
    return {component("redComponent"), component("greenComponent"), component("blueComponent")};
}

// False if the file could not be written. It is written in place, not by way of a temporary file.
bool CGui::SavePicture(GUI::IWidget& widget, const std::string& path) {
    constexpr int png = 4;
    const CAutoreleasePool pool;
    const id data = Send<id>(TakePicture(widget).Get(), "representationUsingType:properties:", png, nullptr);
    return Send<bool>(data, "writeToFile:atomically:", MakeNSString(path.c_str()).Get(), false);
}
