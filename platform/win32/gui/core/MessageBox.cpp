/*
 * Shows a modal message box whose buttons carry the caller's own labels and returns which one was
 * pressed. The constructor prepares labels and font, Run opens a dialog from an empty template,
 * and the dialog's first message makes Fill measure the texts, create the controls and size the
 * window. The buttons have consecutive identifiers, and the number that ends the dialog is turned
 * back into an index. The object has to outlive the dialog, which uses its font and its reference
 * to the description.
 */
#include "gui/core/Native.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/WindowHook.h"

#include <algorithm>
#include <vector>

// The system's own message box has only the buttons that the system knows.
namespace Brisk::GUI::Private {

namespace {

constexpr int Margin = 12;
constexpr int MinButtonWidth = 80;
constexpr int MaxTextWidth = 480;
// Above the identifiers of the system, such as IDOK, 1, and IDCANCEL, 2, so that Run can tell a
// button from a dismissed dialog.
constexpr int FirstButton = 100;

class CMessageBox {
public:
    explicit CMessageBox(const CMessageBoxDescription& description) : description_(description) {
        // A count out of range is cut to it: -1 gives no labels, and what exceeds MaxButtons is
        // left out. Without labels there is a single OK, for which Run returns 0.
        const int count = std::clamp(description.buttonCount, 0, CMessageBoxDescription::MaxButtons);
        for (int i = 0; i < count; ++i) {
            std::wstring label = System::GetWideText(description.buttons[i]);
            // The buttons are made without BS_MULTILINE and show one line, so Measure must not
            // find a line break in a label.
            std::replace(label.begin(), label.end(), L'\n', L' ');
            labels_.push_back(std::move(label));
        }
        if (labels_.empty()) labels_.push_back(L"OK");
        NONCLIENTMETRICSW metrics{};
        metrics.cbSize = sizeof metrics;
        SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        font_ = CreateFontIndirectW(&metrics.lfMessageFont);
    }
    ~CMessageBox() { DeleteObject(font_); }
    CMessageBox(const CMessageBox&) = delete;
    CMessageBox& operator=(const CMessageBox&) = delete;

    // The index of the button, or -1.
    int Run() {
        // An empty dialog; menu, class and title follow the template and are empty, too.
        struct {
            // This structure takes 18 bytes and is packed to two, so the three words follow it
            // without a gap, as the system reads them. Its number of controls stays 0, since Fill
            // creates them.
            DLGTEMPLATE dialog;
            WORD menu, windowClass, title;
        } layout{};
        // Neither place nor size is given. The system shows the dialog after WM_INITDIALOG, so
        // Fill lays it out unseen.
        layout.dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
        const System::CActivationContext context;
        // Returns once Procedure has called EndDialog. The object travels as the last parameter
        // and arrives as lParam of WM_INITDIALOG.
        const INT_PTR answer = DialogBoxIndirectParamW(nullptr, &layout.dialog, ToWindow(description_.owner),
                                                       Procedure, reinterpret_cast<LPARAM>(this));
        // The second button has the identifier 101 and gives 101 - 100 = 1. Escape and the close
        // box give IDCANCEL, 2, and a dialog that cannot be made gives 0 or -1: these become -1.
        return answer >= FirstButton ? static_cast<int>(answer - FirstButton) : -1;
    }

private:
    static INT_PTR CALLBACK Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_INITDIALOG) {
            reinterpret_cast<CMessageBox*>(lParam)->Fill(dialog);
            // The focus is set.
            return false;
        }
        // BN_CLICKED is 0, which is also the high word of the command that Escape and the close
        // box cause. So they end the dialog here, too.
        if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED) return false;
        EndDialog(dialog, LOWORD(wParam));
        return true;
    }

    HWND Add(HWND dialog, const wchar_t* className, const std::wstring& text, DWORD style, const RECT& place,
             int identifier) const {
        const HWND control =
            CreateWindowExW(0, className, text.c_str(), WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                            place.right - place.left, place.bottom - place.top, dialog,
                            reinterpret_cast<HMENU>(static_cast<INT_PTR>(identifier)), nullptr, nullptr);
        // The control borrows the font and does not delete it.
        SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(font_), false);
        return control;
    }

    // DT_CALCRECT draws nothing and puts the needed size into the rectangle: text is broken at
    // maxWidth, and a short one makes the rectangle narrower. The font must be selected first, or
    // the size would be that of another one.
    SIZE Measure(HWND dialog, const std::wstring& text, int maxWidth) const {
        const HDC context = GetDC(dialog);
        const HGDIOBJ former = SelectObject(context, font_);
        RECT r = {0, 0, maxWidth, 0};
        DrawTextW(context, text.c_str(), -1, &r, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX | DT_EXPANDTABS);
        SelectObject(context, former);
        ReleaseDC(dialog, context);
        return {r.right, r.bottom};
    }

    // Icon and text side by side, the buttons below them at the right.
    void Fill(HWND dialog) const {
        const std::wstring text = System::GetWideText(description_.text);
        const SIZE textSize = Measure(dialog, text, MaxTextWidth);
        LONG left = Margin, bottom = Margin + textSize.cy;
        if (const LPCSTR icon = GetIconName()) {
            const int width = GetSystemMetrics(SM_CXICON), height = GetSystemMetrics(SM_CYICON);
            const HWND picture =
                Add(dialog, L"Static", L"", SS_ICON, {Margin, Margin, Margin + width, Margin + height}, 0);
            // Icons of the system are shared, so there is nothing to destroy afterwards.
            SendMessageW(picture, STM_SETICON, reinterpret_cast<WPARAM>(LoadIconA(nullptr, icon)), 0);
            left += width + Margin;
            // With an icon of 32 pixels and a line of 15, the text ends at 27 and the icon at 44:
            // the buttons go below 44.
            bottom = std::max<LONG>(bottom, Margin + height);
        }
        const LONG textRight = left + textSize.cx;
        Add(dialog, L"Static", text, SS_NOPREFIX, {left, Margin, textRight, Margin + textSize.cy}, 0);

        LONG buttonWidth = MinButtonWidth, buttonHeight = 0;
        for (const std::wstring& label : labels_) {
            const SIZE size = Measure(dialog, label, MaxTextWidth);
            buttonWidth = std::max(buttonWidth, size.cx + 2 * Margin);
            buttonHeight = std::max(buttonHeight, size.cy + Margin);
        }
        const auto count = static_cast<LONG>(labels_.size());
        // The row needs a margin at its left end. Two buttons of 80 need 12 + 2 * 92 - 12 = 184,
        // and a wider text moves the row to the right.
        const LONG right = std::max(textRight, Margin + count * (buttonWidth + Margin) - Margin);
        const LONG top = bottom + Margin;
        // The description counts from 1. Of two buttons, 0 and 1 mean index 0, and 2 or more means
        // index 1.
        const int defaultButton = std::clamp<int>(description_.defaultButton, 1, static_cast<int>(count)) - 1;
        for (int i = 0; i < count; ++i) {
            // Counted back from the right edge: with 184 and two buttons of 80, they begin at 12
            // and 104, and the last one ends at 184.
            const LONG x = right - (count - i) * (buttonWidth + Margin) + Margin;
            const HWND button = Add(dialog, L"Button", labels_[static_cast<size_t>(i)],
                                    WS_TABSTOP | (i == defaultButton ? BS_DEFPUSHBUTTON : 0),
                                    {x, top, x + buttonWidth, top + buttonHeight}, FirstButton + i);
            if (i == defaultButton) SetFocus(button);
        }
        // Tells the dialog which button Return stands for; the style above gives the button its
        // look.
        SendMessageW(dialog, DM_SETDEFID, static_cast<WPARAM>(FirstButton + defaultButton), 0);
        SetWindowTextW(dialog, System::GetWideText(description_.title).c_str());

        // Up to here the sizes are those of the inside. The border and the title move left and top
        // below 0, hence the differences.
        RECT frame = {0, 0, right + Margin, top + buttonHeight + Margin};
        AdjustWindowRect(&frame, static_cast<DWORD>(GetWindowLongW(dialog, GWL_STYLE)), false);
        Place(dialog, frame.right - frame.left, frame.bottom - frame.top);
    }

    // In the middle of the owner, or of the screen.
    static void Place(HWND dialog, int width, int height) {
        const HWND owner = GetWindow(dialog, GW_OWNER);
        RECT around{};
        if (!owner || !GetWindowRect(owner, &around)) SystemParametersInfoW(SPI_GETWORKAREA, 0, &around, 0);
        // An owner from 100 to 900 and a box of 300 give (100 + 900 - 300) / 2 = 350 as the left
        // edge, before it is fitted into the screen.
        const Core::C2DPoint position =
            FitRectInVirtualScreen({(around.left + around.right - width) / 2,
                                    (around.top + around.bottom - height) / 2, width, height});
        SetWindowPos(dialog, nullptr, position.x, position.y, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
    }

    LPCSTR GetIconName() const {
        switch (description_.kind) {
        case CMessageBoxDescription::EKind::Information:
            return IDI_INFORMATION;
        case CMessageBoxDescription::EKind::Error:
            return IDI_ERROR;
        case CMessageBoxDescription::EKind::Warning:
            return IDI_WARNING;
        default:
            return nullptr;
        }
    }

    // Not a copy: the description must live until Run has returned.
    const CMessageBoxDescription& description_;
    std::vector<std::wstring> labels_;
    HFONT font_;
};

} // namespace

int ShowNativeMessageBox(const CMessageBoxDescription& description) { return CMessageBox(description).Run(); }

} // namespace Brisk::GUI::Private
