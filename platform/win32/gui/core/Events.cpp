#include "platform/win32/gui/core/Events.h"

#include <iterator>

namespace Brisk::GUI::Private {

namespace {

struct CKey {
    WPARAM virtualKey;
    EKeyCode code;
};

constexpr CKey Keys[] = {
    {VK_RETURN, EKeyCode::Return}, {VK_SPACE, EKeyCode::Space},   {VK_TAB, EKeyCode::Tab},
    {VK_ESCAPE, EKeyCode::Escape}, {VK_SHIFT, EKeyCode::Shift},   {VK_MENU, EKeyCode::Alt},
    {VK_UP, EKeyCode::Up},         {VK_DOWN, EKeyCode::Down},     {VK_LEFT, EKeyCode::Left},
    {VK_RIGHT, EKeyCode::Right},   {VK_PRIOR, EKeyCode::PageUp},  {VK_NEXT, EKeyCode::PageDown},
    {VK_DELETE, EKeyCode::Delete}, {VK_BACK, EKeyCode::Backspace}};

// By modifier.
constexpr int ModifierKeys[] = {VK_MENU, VK_SHIFT, VK_CONTROL};
constexpr int HotKeyModifiers[] = {MOD_ALT, MOD_SHIFT, MOD_CONTROL};

// By button.
constexpr WPARAM ButtonFlags[] = {MK_LBUTTON, MK_RBUTTON, MK_MBUTTON, MK_XBUTTON1 | MK_XBUTTON2};
constexpr WPARAM AnyButton = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON | MK_XBUTTON1 | MK_XBUTTON2;

template <class T, size_t Count, class Index>
T Find(const T (&table)[Count], Index index) {
    const auto i = static_cast<size_t>(index);
    return i < Count ? table[i] : 0;
}

// What the keys that are down have made, by virtual key.
signed char keyCharacters[256];

bool PeekCharacter(HWND window, MSG& message, UINT remove) {
    if (!PeekMessageA(&message, window, WM_CHAR, WM_CHAR, remove)) return false;
    // The host is to end, which comes whatever one asks for.
    if (message.message == WM_QUIT && remove == PM_REMOVE) PostQuitMessage(static_cast<int>(message.wParam));
    return message.message == WM_CHAR;
}

} // namespace

int ModifierToVirtualKey(EModifier modifier) { return Find(ModifierKeys, modifier); }

EKeyCode VirtualKeyToKeyCode(WPARAM virtualKey) {
    for (const CKey& key : Keys)
        if (key.virtualKey == virtualKey) return key.code;
    return EKeyCode::Other;
}

bool IsModifierKeyDown(EModifier modifier) { return GetKeyState(ModifierToVirtualKey(modifier)) < 0; }

bool CWin32MouseEvent::IsButtonDown(EMouseButton button) const {
    return event_.wParam & Find(ButtonFlags, button);
}
bool CWin32MouseEvent::IsAnyButtonDown() const { return event_.wParam & AnyButton; }

CWin32KeyEvent::CWin32KeyEvent(CWin32NativeEvent& event) : CWin32Event(event) {
    if (event.message == WM_CHAR) {
        character_ = static_cast<signed char>(event.wParam);
        code_ = EKeyCode::Character;
        return;
    }
    signed char& remembered = keyCharacters[event.wParam & 0xFF];
    MSG next;
    if (event.message == WM_KEYDOWN)
        remembered =
            PeekCharacter(event.window, next, PM_NOREMOVE) ? static_cast<signed char>(next.wParam) : -1;
    character_ = remembered;
    code_ = VirtualKeyToKeyCode(event.wParam);
    if (code_ == EKeyCode::Other && character_ != -1) code_ = EKeyCode::Character;
}

void CWin32KeyEvent::DropCharacter() const {
    MSG next;
    if (event_.message == WM_KEYDOWN) PeekCharacter(event_.window, next, PM_REMOVE);
}

void HandOnKey(const CWin32KeyEvent& event, IKeyboardTarget* target, HWND next) {
    event.DropCharacter();
    const CWin32NativeEvent& message = event.GetNativeMessage();
    if (!target)
        PostMessageA(next, message.message, message.wParam, message.lParam);
    else if (message.message == WM_KEYUP)
        target->OnKeyUp(event);
    else
        target->OnKeyDown(event);
}

bool CWin32HotKeyEvent::IsModifierDown(EModifier modifier) const {
    return LOWORD(event_.lParam) & Find(HotKeyModifiers, modifier);
}

} // namespace Brisk::GUI::Private
