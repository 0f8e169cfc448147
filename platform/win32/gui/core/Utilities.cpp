#include "gui/core/Native.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/WindowHook.h"

#include <algorithm>
#include <iterator>

namespace Brisk::GUI::Private {

namespace {

void ShowMessage(NativeHandle parent, const char* text, const char* title, UINT icon) {
    const System::CActivationContext context;
    MessageBoxW(ToWindow(parent), System::GetWideText(text).c_str(), System::GetWideText(title).c_str(),
                icon);
}

// By kind.
const LPCSTR CursorNames[] = {IDC_ARROW,   IDC_HAND,        IDC_CROSS,  IDC_WAIT,     IDC_UPARROW,
                              IDC_SIZEALL, IDC_SIZEWE,      IDC_SIZENS, IDC_SIZENWSE, IDC_SIZENESW,
                              IDC_NO,      IDC_APPSTARTING, IDC_IBEAM};
constexpr int OpenHand = 13;

// The system has none. White with a black outline.
constexpr const char* OpenHandPicture[] = {
    ".......##.......", "...##.#oo##.....", "..#oo##oo#o##...", "..#oo##oo#oo##..",
    "...#oo#oo#oo#o#.", "...#oo#oo#oo#oo#", "....#ooooooo#oo#", ".##.#oooooooooo#",
    "#oo##oooooooooo#", "#ooo#ooooooooo#.", ".#oooooooooooo#.", "..#ooooooooooo#.",
    "..#oooooooooo#..", "...#ooooooooo#..", "....#ooooooo#...", "....#########...",
};

HCURSOR GetOpenHandCursor() {
    struct CHand {
        CHand() {
            constexpr int size = 32, rowBytes = size / 8, start = 7, middle = 15;
            BYTE background[size * rowBytes], white[size * rowBytes] = {};
            std::fill(std::begin(background), std::end(background), BYTE{0xFF});
            for (int y = 0; y < static_cast<int>(std::size(OpenHandPicture)); ++y) {
                for (int x = 0; OpenHandPicture[y][x]; ++x) {
                    const int at = (y + start) * rowBytes + (x + start) / 8;
                    const int bit = 0x80 >> (x + start) % 8;
                    if (OpenHandPicture[y][x] != '.') background[at] &= static_cast<BYTE>(~bit);
                    if (OpenHandPicture[y][x] == 'o') white[at] |= static_cast<BYTE>(bit);
                }
            }
            cursor = CreateCursor(nullptr, middle, middle, size, size, background, white);
        }
        ~CHand() { DestroyCursor(cursor); }

        HCURSOR cursor;
    };
    static const CHand hand;
    return hand.cursor;
}

} // namespace

void ShowNativeInformationMessage(NativeHandle parent, const char* text, const char* title) {
    ShowMessage(parent, text, title, MB_ICONINFORMATION);
}

void ShowNativeWarningMessage(NativeHandle parent, const char* text, const char* title) {
    ShowMessage(parent, text, title, MB_ICONWARNING);
}

void ShowNativeErrorMessage(NativeHandle parent, const char* text, const char* title) {
    ShowMessage(parent, text, title, MB_ICONERROR);
}

NativeHandle GetNativeCursor() { return ::GetCursor(); }

void SetNativeCursor(NativeHandle cursor) {
    const auto shown = cursor ? static_cast<HCURSOR>(cursor) : LoadCursorA(nullptr, IDC_ARROW);
    if (shown != ::GetCursor()) ::SetCursor(shown);
}

void ReleaseNativeCursor(NativeHandle cursor) {
    // The system's own cursors are shared, too: it keeps them.
    if (cursor != GetOpenHandCursor()) DestroyCursor(static_cast<HCURSOR>(cursor));
}

NativeHandle LoadNativeCursorFromFile(const char* path) {
    return path ? LoadImageA(nullptr, path, IMAGE_CURSOR, 0, 0, LR_LOADFROMFILE | LR_DEFAULTSIZE) : nullptr;
}

NativeHandle GetNativeStandardCursor(int kind) {
    if (kind == OpenHand) return GetOpenHandCursor();
    const bool isKnown = kind >= 0 && kind < static_cast<int>(std::size(CursorNames));
    return isKnown ? LoadCursorA(nullptr, CursorNames[kind]) : nullptr;
}

Core::C2DPoint GetNativeMousePosition() {
    POINT point{};
    GetCursorPos(&point);
    return {static_cast<int32_t>(point.x), static_cast<int32_t>(point.y)};
}

Graphics::CRGBColor GetSystemColor(int kind) {
    if (kind < 0 || kind > 2) return {};
    const DWORD color = GetSysColor(kind == 0 ? COLOR_WINDOWTEXT : COLOR_WINDOW);
    return {GetRValue(color), GetGValue(color), GetBValue(color)};
}

} // namespace Brisk::GUI::Private
