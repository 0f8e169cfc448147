/*
 * Operates real windows by posting the messages that a mouse and a keyboard would cause. Each
 * input method turns a point or key into messages for this thread's queue, and Run then handles
 * them until none are left. Menus and dialogs run loops of their own, so what shall happen in them
 * is stored beforehand in plans, which a timer and Run try until it succeeds. The plans and the
 * held buttons are shared by all CGui objects. Everything has to run on the thread that made the
 * windows. Pixels are read back from the window itself.
 */
#include "tests/support/Gui.h"

#include "gui/core/Native.h"
#include "gui/core/Widget.h"
#include "gui/core/Window.h"
#include "gui/graphics/Bitmap.h"
#include "platform/win32/WindowsApi.h"

#include <png.h>

#include <chrono>
#include <filesystem>
#include <stdexcept>

using namespace Brisk;

namespace {

constexpr char HostClass[] = "Host of a test";

struct CKey {
    GUI::EKeyCode code;
    int virtualKey;
};

constexpr CKey Keys[] = {{GUI::EKeyCode::Return, VK_RETURN},  {GUI::EKeyCode::Space, VK_SPACE},
                         {GUI::EKeyCode::Tab, VK_TAB},        {GUI::EKeyCode::Escape, VK_ESCAPE},
                         {GUI::EKeyCode::Up, VK_UP},          {GUI::EKeyCode::Down, VK_DOWN},
                         {GUI::EKeyCode::Left, VK_LEFT},      {GUI::EKeyCode::Right, VK_RIGHT},
                         {GUI::EKeyCode::PageUp, VK_PRIOR},   {GUI::EKeyCode::PageDown, VK_NEXT},
                         {GUI::EKeyCode::Backspace, VK_BACK}, {GUI::EKeyCode::Delete, VK_DELETE}};

// The flag is the bit by which mouse messages tell that this button is down.
struct CButton {
    UINT down, up, doubleClick;
    WPARAM flag;
};

// By button.
constexpr CButton Buttons[] = {{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, MK_LBUTTON},
                               {WM_RBUTTONDOWN, WM_RBUTTONUP, WM_RBUTTONDBLCLK, MK_RBUTTON},
                               {WM_MBUTTONDOWN, WM_MBUTTONUP, WM_MBUTTONDBLCLK, MK_MBUTTON}};

// The table has to keep the order of CGui::Button, whose value is the index.
const CButton& Get(CGui::Button button) { return Buttons[static_cast<size_t>(button)]; }

HWND GetWindowOf(const GUI::IWidget& widget) { return static_cast<HWND>(widget.GetNativeHandle()); }

// Screen coordinates are the common ground between the widget and whichever window gets the
// message.
POINT ToScreen(const GUI::IWidget& widget, CGui::Point point) {
    POINT p = {point.x, point.y};
    ClientToScreen(GetWindowOf(widget), &p);
    return p;
}

// Who takes the mouse there. Not what the system says: windows of other tests lie around. Like the system it
// asks a window only when nobody inside of it is there; null when that lets the mouse through, too.
HWND FindWindowAt(HWND window, POINT onScreen) {
    // Goes from the topmost child down, so the first hit is the one in front.
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        RECT r;
        const bool isThere = IsWindowVisible(child) && IsWindowEnabled(child);
        // A hidden or disabled child is passed over, and what lies behind it or its parent gets
        // the mouse.
        if (!isThere || !GetWindowRect(child, &r) || !PtInRect(&r, onScreen)) continue;
        // Null means that the child lets the mouse through, so the search goes on with the next
        // sibling.
        if (const HWND found = FindWindowAt(child, onScreen)) return found;
    }
    const LRESULT hit = SendMessageA(window, WM_NCHITTEST, 0, MAKELPARAM(onScreen.x, onScreen.y));
    return hit == HTTRANSPARENT ? nullptr : window;
}

// The keyboard as this thread sees it.
class CHeldKeys {
public:
    // The value of a modifier is its index in keys, and 0x80 marks a key as down. Posted messages
    // do not change this state themselves, so the object has to live until Run has handled them.
    explicit CHeldKeys(const CGui::Modifiers& modifiers) {
        constexpr int keys[] = {VK_MENU, VK_SHIFT, VK_CONTROL};
        BYTE state[256] = {};
        for (const GUI::EModifier modifier : modifiers)
            state[keys[static_cast<size_t>(modifier)]] = 0x80;
        SetKeyboardState(state);
    }
    // Releases every key instead of restoring the earlier state, so an inner object also ends what
    // an outer one held.
    ~CHeldKeys() {
        BYTE state[256] = {};
        SetKeyboardState(state);
    }
};

// Goes along with every message of SendMouse. It stays set between Press and Release, which makes
// the moves between them a drag.
WPARAM heldButtons = 0;

void SendMouse(const GUI::IWidget& widget, CGui::Point point, UINT message) {
    const POINT onScreen = ToScreen(widget, point);
    // A window that has captured the mouse gets its messages wherever the pointer is, as with a
    // real mouse.
    HWND target = GetCapture();
    if (!target) target = FindWindowAt(GetAncestor(GetWindowOf(widget), GA_ROOT), onScreen);
    POINT p = onScreen;
    // The target may be another window than the widget, and mouse messages count from the corner
    // of the window that gets them.
    ScreenToClient(target, &p);
    PostMessageA(target, message, heldButtons, MAKELPARAM(p.x, p.y));
}

// What the window shows, with all its children.
class CPicture {
public:
    // GetDC would follow WS_CLIPCHILDREN of the host window and leave out the children; DCX_CACHE
    // alone does not. The shifted origin makes (0, 0) the corner of the widget.
    explicit CPicture(const GUI::IWidget& widget)
        : window_(GetAncestor(GetWindowOf(widget), GA_ROOT)), context_(GetDCEx(window_, nullptr, DCX_CACHE)) {
        POINT origin = ToScreen(widget, {0, 0});
        ScreenToClient(window_, &origin);
        SetViewportOrgEx(context_, origin.x, origin.y, nullptr);
    }
    ~CPicture() { ReleaseDC(window_, context_); }

    COLORREF GetPixel(int x, int y) const { return ::GetPixel(context_, x, y); }

private:
    // Has to be declared before context_, which is made from it.
    const HWND window_;
    const HDC context_;
};

// What the user will do once something opens, tried from time to time until it has succeeded: true.
std::vector<std::function<bool()>> plans;

// Carries out at most one plan and tells whether it did. A plan that cannot act yet stays in its
// place.
bool TryPlans() {
    // Counts by index because a plan may add others while it runs, which can move the vector's
    // memory.
    for (size_t i = 0; i < plans.size(); ++i) {
        // It may keep the program waiting in turn.
        const auto plan = std::exchange(plans[i], [] { return false; });
        // If the plan waits in a loop of its own, the timer comes back here and finds only the
        // placeholder, so the plan does not start twice.
        if (plan()) {
            plans.erase(plans.begin() + static_cast<ptrdiff_t>(i));
            return true;
        }
        plans[i] = plan;
    }
    return false;
}

// An open menu or list of this thread, or null.
HWND FindOpenWindow(const char* className) {
    HWND window = nullptr;
    // Each search goes on after the last window found, past hidden ones and those of other
    // threads, until none is left.
    while ((window = FindWindowExA(nullptr, window, className, nullptr)))
        if (IsWindowVisible(window) && GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId())
            break;
    return window;
}

// The active window if no owner of it can be used, or null.
HWND FindDialog() {
    // A modal dialog disables its owner. A window without an owner passes, too, because
    // IsWindowEnabled is false for null, so WhenDialogOpens has to rule out the host window.
    const HWND window = GetActiveWindow();
    return IsWindowEnabled(GetWindow(window, GW_OWNER)) ? nullptr : window;
}

// WC_DIALOG is an atom in the shape of a pointer, not a text, so it is compared as a number.
bool IsSystemDialog(HWND window) {
    const auto dialogClass = static_cast<ULONG_PTR>(reinterpret_cast<UINT_PTR>(WC_DIALOG));
    return GetClassLongPtrA(window, GCW_ATOM) == dialogClass;
}

// The last one opened comes first.
BOOL CALLBACK FindSystemDialog(HWND window, LPARAM found) {
    // True continues the enumeration, false ends it at the first match.
    if (!IsSystemDialog(window)) return true;
    *reinterpret_cast<HWND*>(found) = window;
    return false;
}

// A dialog of the system finds its keys before its controls do.
bool IsForDialog(MSG& message) {
    // The message names a control, but the dialog around it has to be asked. When it has used the
    // message, Run must not dispatch it again.
    const HWND window = GetAncestor(message.hwnd, GA_ROOT);
    return IsSystemDialog(window) && IsDialogMessageA(window, &message);
}

// The last argument is a repeat count of one.
void PostKey(HWND window, int key) { PostMessageA(window, WM_KEYDOWN, static_cast<WPARAM>(key), 1); }

// The keyboard passes over lines between the items.
void ChooseFromOpenMenu(HWND window, const std::vector<int>& path) {
    constexpr UINT getMenu = 0x01E1;
    auto menu = reinterpret_cast<HMENU>(SendMessageA(window, getMenu, 0, 0));
    // A negative first index closes the menu without a choice. The path must not be empty.
    if (path[0] < 0) return PostKey(window, VK_ESCAPE);
    // The first item of a sub-menu is chosen when that opens.
    int first = 0;
    for (const int index : path) {
        // At first nothing is selected, so item 0 takes one key, too. For the path {2, 1} with a
        // line at position 1, the keys are down, down, right, down, return.
        for (int i = first; i <= index; ++i) {
            // Of a sub-menu the upper bits are the number of items.
            const UINT state = GetMenuState(menu, static_cast<UINT>(i), MF_BYPOSITION);
            // A sub-menu of 8 items has 8 * 256 = 0x800 there, the same bit as MF_SEPARATOR, so
            // MF_POPUP is tested first.
            if ((state & MF_POPUP) || !(state & MF_SEPARATOR)) PostKey(window, VK_DOWN);
        }
        // The return key comes as a character, after all keys that wait here already.
        menu = GetSubMenu(menu, index);
        // Only an item with a sub-menu has a handle here; it is opened and the next index counts
        // inside of it.
        PostKey(window, menu ? VK_RIGHT : VK_RETURN);
        first = 1;
    }
}

void ChooseFromOpenList(HWND list, int index) {
    RECT item{};
    // The keyboard focus is not on the open list itself, so the key goes to the window that has
    // it.
    if (index < 0) return PostKey(GetFocus(), VK_ESCAPE);
    // Sent, not posted, because the rectangle is needed at once.
    SendMessageA(list, LB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
    const LPARAM point = MAKELPARAM((item.left + item.right) / 2, (item.top + item.bottom) / 2);
    PostMessageA(list, WM_MOUSEMOVE, 0, point);
    PostMessageA(list, WM_LBUTTONDOWN, MK_LBUTTON, point);
    PostMessageA(list, WM_LBUTTONUP, 0, point);
}

} // namespace

// Owns the host window, the parent widget inside of it and the timer that tries the plans during
// foreign message loops.
struct CGui::Native {
    explicit Native(Core::C2DSize size) {
        WNDCLASSA description{};
        description.lpfnWndProc = DefWindowProcA;
        description.lpszClassName = HostClass;
        description.hbrBackground = GetSysColorBrush(COLOR_WINDOW);
        // For a second object the class exists already. The call then fails, and the window uses
        // the first registration.
        RegisterClassA(&description);
        constexpr DWORD style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN;
        RECT r = {0, 0, size.width, size.height};
        // The size is meant for the inside. This adds frame and title, which makes left and top
        // negative, hence the differences below.
        AdjustWindowRect(&r, style, false);
        window = CreateWindowA(HostClass, "", style | WS_VISIBLE, 100, 100, r.right - r.left,
                               r.bottom - r.top, nullptr, nullptr, nullptr, nullptr);
        parent.SetSize(size);
        if (!parent.CreateInNativeParent(window)) throw std::runtime_error("no parent");
    }
    ~Native() {
        // The timer stops first so that no plan runs while the windows go. Plans left over are
        // dropped before they can reach the next object, and the parent goes before the window
        // that contains it.
        KillTimer(nullptr, timer);
        plans.clear();
        parent.Destroy();
        DestroyWindow(window);
    }

    HWND window;
    GUI::CIsolationWidget parent;
    // Menus and dialogs have message loops of their own.
    const UINT_PTR timer = SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR, DWORD) { TryPlans(); });
};

CGui::CGui(Core::C2DSize size) : native_(std::make_unique<Native>(size)) { Run(); }
CGui::~CGui() = default;

GUI::NativeHandle CGui::GetHostView() const { return native_->window; }
GUI::IWidget& CGui::GetParent() const { return native_->parent; }

// Returns once the queue is empty and no plan succeeds. A successful plan may have posted
// messages, so the queue is emptied again after it.
void CGui::Run() {
    MSG message;
    do {
        while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
            // The true mouse is somewhere else.
            if (message.message == WM_MOUSELEAVE || message.message == WM_MOUSEHOVER) continue;
            if (IsForDialog(message)) continue;
            // Makes characters from key messages by the keyboard state that CHeldKeys has set.
            TranslateMessage(&message);
            DispatchMessageA(&message);
        }
    } while (TryPlans());
}

// Tests the condition before anything else and gives up with false after 20 seconds.
bool CGui::RunUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        // Wakes for a message or after 10 ms, so a condition that changes without any message is
        // noticed, too.
        MsgWaitForMultipleObjects(0, nullptr, false, 10, QS_ALLINPUT);
        Run();
    }
    return true;
}

void CGui::MoveMouse(GUI::IWidget& widget, Point point, const Modifiers& modifiers) {
    const CHeldKeys keys(modifiers);
    SendMouse(widget, point, WM_MOUSEMOVE);
    Run();
}

void CGui::Press(GUI::IWidget& widget, Point point, Button button, const Modifiers& modifiers) {
    // Set before the message, because a button's own down message already carries its flag.
    // Release clears it before the up message for the same reason.
    heldButtons |= Get(button).flag;
    const CHeldKeys keys(modifiers);
    SendMouse(widget, point, Get(button).down);
    Run();
}

// The button needs no mention: Press has left it in heldButtons.
void CGui::Drag(GUI::IWidget& widget, Point point, Button, const Modifiers& modifiers) {
    MoveMouse(widget, point, modifiers);
}

void CGui::Release(GUI::IWidget& widget, Point point, Button button, const Modifiers& modifiers) {
    heldButtons &= ~Get(button).flag;
    const CHeldKeys keys(modifiers);
    SendMouse(widget, point, Get(button).up);
    Run();
}

// All events first: a control of the system takes the rest itself once it is pressed.
void CGui::Click(GUI::IWidget& widget, Point point, Button button, int count, const Modifiers& modifiers) {
    const CHeldKeys keys(modifiers);
    const CButton& messages = Get(button);
    for (int i = 0; i < count; ++i) {
        heldButtons |= messages.flag;
        // Every second press is a double click, as the system reports them: three clicks give
        // down, double click, down.
        SendMouse(widget, point, i % 2 ? messages.doubleClick : messages.down);
        heldButtons &= ~messages.flag;
        SendMouse(widget, point, messages.up);
    }
    Run();
}

void CGui::Wheel(GUI::IWidget& widget, Point point, int notches, const Modifiers& modifiers) {
    const CHeldKeys keys(modifiers);
    const POINT onScreen = ToScreen(widget, point);
    // Unlike the other mouse messages this one carries screen coordinates. The upper half of the
    // first argument is the distance, so -1 notch gives -120.
    PostMessageA(FindWindowAt(GetAncestor(GetWindowOf(widget), GA_ROOT), onScreen), WM_MOUSEWHEEL,
                 MAKEWPARAM(0, notches * WHEEL_DELTA), MAKELPARAM(onScreen.x, onScreen.y));
    Run();
}

namespace {

void PressVirtualKey(CGui& gui, int key, const CGui::Modifiers& modifiers) {
    const CHeldKeys keys(modifiers);
    // After a dialog in a dialog nobody else brings the outer one back.
    HWND dialog = nullptr;
    EnumThreadWindows(GetCurrentThreadId(), FindSystemDialog, reinterpret_cast<LPARAM>(&dialog));
    // Without the focus in the dialog, the key would go to a window outside of it or to none.
    if (dialog && !IsChild(dialog, GetFocus())) SetActiveWindow(dialog);
    // The scan code belongs in bits 16 to 23, above the repeat count.
    const LPARAM scanCode = static_cast<LPARAM>(MapVirtualKeyA(static_cast<UINT>(key), MAPVK_VK_TO_VSC))
                            << 16;
    PostMessageA(GetFocus(), WM_KEYDOWN, static_cast<WPARAM>(key), scanCode | 1);
    // The upper two bits say that the key was down and is now released. Both messages are posted
    // before either is handled, so a key that moves the focus still goes up where it went down.
    PostMessageA(GetFocus(), WM_KEYUP, static_cast<WPARAM>(key), scanCode | static_cast<LPARAM>(0xC0000001));
    gui.Run();
}

} // namespace

void CGui::Type(const std::string& text, const Modifiers& modifiers) {
    for (const char character : text) {
        const int key = VkKeyScanA(character);
        Modifiers all = modifiers;
        // The low byte is the key and 0x100 stands for Shift: on a US keyboard "A" gives 0x141,
        // key 0x41 with Shift.
        if (key & 0x100) all.push_back(GUI::EModifier::Shift);
        PressVirtualKey(*this, key & 0xFF, all);
    }
}

// What the dialog proposes is selected.
void CGui::TypePath(const std::string& path) { Type(path); }

// Wine shows the folder above. Its proposal is not selected, either.
void CGui::TypeFileName(const std::string& folder, const std::string& name) {
    // Empties the field with the focus, so that the full path replaces the proposal instead of
    // joining it.
    SetWindowTextA(GetFocus(), "");
    Type((std::filesystem::path(folder) / name).make_preferred().string());
}

void CGui::PressKey(GUI::EKeyCode code, const Modifiers& modifiers) {
    // Only keys in the table can be pressed; others throw.
    for (const CKey& key : Keys)
        if (key.code == code) return PressVirtualKey(*this, key.virtualKey, modifiers);
    throw std::invalid_argument("no such key");
}

// Has to be called before the action that opens the menu or list, since that may not return until
// the choice is made. For a list only the first index counts.
void CGui::ChooseFromMenu(const std::vector<int>& path) {
    plans.emplace_back([path] {
        if (const HWND menu = FindOpenWindow("#32768"))
            ChooseFromOpenMenu(menu, path);
        else if (const HWND list = FindOpenWindow("ComboLBox"))
            ChooseFromOpenList(list, path[0]);
        else
            return false;
        return true;
    });
}

void CGui::WhenDialogOpens(std::function<void()> action) {
    // The next one may get the handle of one that has just closed, but not its title.
    const auto getTitle = [](HWND dialog) {
        std::string title(80, '\0');
        // Cuts the text to the length copied, at most 79 characters beside the closing zero.
        title.resize(static_cast<size_t>(GetWindowTextA(dialog, title.data(), 80)));
        return title;
    };
    // Remembers a dialog that is open already, so that the plan waits for another one.
    const HWND open = FindDialog();
    // Captures by value because the plan runs after this method has returned.
    plans.emplace_back([=, host = native_->window, title = getTitle(open)] {
        const HWND dialog = FindDialog();
        if (!dialog || dialog == host || (dialog == open && getTitle(dialog) == title)) return false;
        action();
        return true;
    });
}

GUI::IWindow* CGui::GetActiveWindow() const {
    // The leading colons pick the function of Windows instead of this method.
    return GUI::Private::GetWindowBaseFromNative(::GetActiveWindow());
}

Graphics::CRGBColor CGui::GetPixel(GUI::IWidget& widget, Point point) {
    const COLORREF color = CPicture(widget).GetPixel(point.x, point.y);
    return {GetRValue(color), GetGValue(color), GetBValue(color)};
}

bool CGui::SavePicture(GUI::IWidget& widget, const std::string& path) {
    const CPicture picture(widget);
    const Core::C2DSize size = widget.GetSize();
    // Rows from top to bottom, three bytes a pixel without padding, which the row stride of 0
    // below tells libpng.
    std::string pixels;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const COLORREF color = picture.GetPixel(x, y);
            pixels += {static_cast<char>(GetRValue(color)), static_cast<char>(GetGValue(color)),
                       static_cast<char>(GetBValue(color))};
        }
    }
    png_image image{};
    // libpng refuses an image whose version is not set.
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(size.width);
    image.height = static_cast<png_uint_32>(size.height);
    image.format = PNG_FORMAT_RGB;
    return png_image_write_to_file(&image, path.c_str(), 0, pixels.data(), 0, nullptr);
}
