#include "gui/core/TextEditBox.h"

#include "core/EventListener.h"
#include "gui/core/Cursor.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Native.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/ControlFont.h"
#include "platform/win32/gui/core/NativeWidget.h"

#include <utility>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

COLORREF ToColor(Graphics::CRGBColor color) { return RGB(color.red, color.green, color.blue); }

struct CDeleteObject {
    void operator()(HGDIOBJ object) const { DeleteObject(object); }
};

class CNativeTextBox : public CNativeWidget {
public:
    explicit CNativeTextBox(CTextEditBoxBase::CTextValue& textValue) : value(textValue) { SetTabStop(true); }

    bool CreateBox(IWidget& parent) {
        if (!CreateControl(ToWindow(parent.GetNativeHandle()), L"Edit", ES_AUTOHSCROLL | letterCase_,
                           isBordered ? WS_EX_CLIENTEDGE : 0))
            return false;
        font.Apply(GetWindow());
        ShowValue();
        return true;
    }

    // The field takes over a value that somebody else changed.
    void ShowValue() {
        // A field of another thread would wait for that one. What is typed into a secret field stays until
        // that is over.
        if (!threadInvoker.IsInvokerThread() || (secret && GetFocus() == GetWindow())) return;
        ShowText(GetShownText(value, secret));
    }

    void ShowText(const char* newText) {
        if (std::exchange(isUpdating_, true)) return;
        const std::string text = System::GetNarrowText(System::GetWideText(newText));
        if (GetText() != text) {
            SetNativeWindowTitle(GetWindow(), text.c_str());
            // What the user typed is gone, and what the field shows need not be as exact as the value.
            isEdited_ = false;
        }
        isUpdating_ = false;
    }

    // ES_UPPERCASE or ES_LOWERCASE.
    void SetLetterCase(DWORD style, bool on) {
        letterCase_ = on ? letterCase_ | style : letterCase_ & ~style;
        if (GetWindow()) SetStyle(GetWindow(), static_cast<LONG>(style), on);
    }

    void SetBackground(Graphics::CRGBColor color) {
        backgroundColor = color;
        brush_.reset();
    }

    void EndEditing() {
        if (std::exchange(isEdited_, false)) StoreText();
        if (std::exchange(isCaptured_, false)) value.EndCapture();
    }

    CTextEditBoxBase::CTextValue& value;
    Core::TEventListener<CNativeTextBox> valueListener{this, &CNativeTextBox::ShowValue};
    Core::TEventListener<CNativeTextBox> secretListener{this, &CNativeTextBox::ShowValue};
    mutable Core::CEventProvider confirmEvent;
    bool isLive = true;
    bool isBordered = true;
    const CTextEditBoxBase::CText* secret = nullptr;
    Graphics::CRGBColor textColor = GUIUtils::GetSystemColor(0);
    Graphics::CRGBColor backgroundColor = GUIUtils::GetSystemColor(1);
    Graphics::CRGBColor editBackgroundColor = GUIUtils::GetSystemColor(1);
    CControlFont font;

private:
    void HandleEvent(CWin32NativeEvent& event) override {
        switch (event.message) {
        case WM_SETFOCUS:
            BeginEditing();
            // Nothing is left of the old secret, not even its dots, while a new one is typed.
            if (secret) ShowText("");
            break;
        case WM_KILLFOCUS:
            EndEditing();
            if (secret && GetOwner()) ShowText(GetShownText(value, secret));
            break;
        case WM_DESTROY:
            EndEditing();
            break;
        case WM_KEYDOWN:
            // Before the key reaches the window, whose default button may close it.
            if (event.wParam == VK_RETURN) Confirm();
            if (event.wParam == VK_TAB && MoveFocus(event)) return;
            // Removes a secret, for which the field is empty from the start.
            if ((event.wParam == VK_BACK || event.wParam == VK_DELETE) && GetText().empty()) OnTextChanged();
            break;
        case ReflectedMessage + WM_COMMAND:
            // However the text was changed.
            if (HIWORD(event.wParam) == EN_UPDATE && !isUpdating_) OnTextChanged();
            break;
        case ReflectedMessage + WM_CTLCOLOREDIT:
        case ReflectedMessage + WM_CTLCOLORSTATIC:
            event.result = SetColors(reinterpret_cast<HDC>(event.wParam));
            return;
        default:
            break;
        }
        CNativeWidget::HandleEvent(event);
    }

    LRESULT SetColors(HDC context) {
        ::SetTextColor(context, ToColor(textColor));
        SetBkColor(context, ToColor(editBackgroundColor));
        if (!brush_) brush_.reset(CreateSolidBrush(ToColor(backgroundColor)));
        return reinterpret_cast<LRESULT>(brush_.get());
    }

    // A host's window does not do it.
    static bool MoveFocus(CWin32NativeEvent& event) {
        const HWND next = FindTabStop(event.window, false);
        if (!next) return false;
        CWin32KeyEvent(event).DropCharacter();
        SetFocus(next);
        return true;
    }

    void OnTextChanged() {
        isEdited_ = true;
        if (isLive) StoreText();
    }

    void BeginEditing() {
        if (!std::exchange(isCaptured_, true)) value.BeginCapture();
    }

    // Any listener may end the field.
    void Confirm() {
        EndEditing();
        if (GetOwner()) secret ? GetOwner()->SetFocus(false) : BeginEditing();
        if (GetOwner()) confirmEvent.Notify();
    }

    std::string GetText() const {
        Core::CCharString text;
        GetNativeWindowText(GetWindow(), text);
        return text.GetString();
    }
    void StoreText() { value.SetValue(GetText().c_str()); }

    std::unique_ptr<void, CDeleteObject> brush_;
    DWORD letterCase_ = 0;
    bool isUpdating_ = false;
    // Since the text was stored last.
    bool isEdited_ = false;
    bool isCaptured_ = false;
};

CNativeTextBox& GetBox(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeTextBox&>(*half);
}

} // namespace

CTextEditBoxBase::CTextEditBoxBase(CTextValue& value) : CWidget(std::make_shared<CNativeTextBox>(value)) {
    constexpr int textCursor = 12;
    const CCursor cursor(GUIUtils::GetSystemCursor(textCursor));
    SetCursor(&cursor);
    SetSize({75, 23});
    GetBox(half_).valueListener.Follow(value.GetValueChangedEvent());
}

CTextEditBoxBase::~CTextEditBoxBase() {
    GetBox(half_).valueListener.Stop();
    GetBox(half_).secretListener.Stop();
    GetBox(half_).EndEditing();
}

bool CTextEditBoxBase::Create(IWidget& parent) { return GetBox(half_).CreateBox(parent); }

void CTextEditBoxBase::InvalidateAll() {
    CWidget::InvalidateAll();
    GetBox(half_).ShowValue();
}

void CTextEditBoxBase::SetLiveUpdate(bool live) { GetBox(half_).isLive = live; }
void CTextEditBoxBase::SelectAll() { SendMessageA(half_->GetWindow(), EM_SETSEL, 0, -1); }
void CTextEditBoxBase::SetUppercase(bool uppercase) { GetBox(half_).SetLetterCase(ES_UPPERCASE, uppercase); }
void CTextEditBoxBase::SetLowercase(bool lowercase) { GetBox(half_).SetLetterCase(ES_LOWERCASE, lowercase); }
CTextEditBoxBase::CTextValue& CTextEditBoxBase::GetTextValue() const { return GetBox(half_).value; }
Core::IEventProvider& CTextEditBoxBase::GetConfirmEvent() const { return GetBox(half_).confirmEvent; }

void CTextEditBoxBase::SetTextColor(Graphics::CRGBColor color) {
    if (std::exchange(GetBox(half_).textColor, color) != color) InvalidateAll();
}

void CTextEditBoxBase::SetBackgroundColor(Graphics::CRGBColor color) {
    if (GetBox(half_).backgroundColor == color) return;
    GetBox(half_).SetBackground(color);
    InvalidateAll();
}

void CTextEditBoxBase::SetEditBackgroundColor(Graphics::CRGBColor color) {
    if (std::exchange(GetBox(half_).editBackgroundColor, color) != color) InvalidateAll();
}

void CTextEditBoxBase::SetBordered(bool bordered) { GetBox(half_).isBordered = bordered; }
void CTextEditBoxBase::SetSecret(const CText& text) {
    GetBox(half_).secret = &text;
    GetBox(half_).secretListener.Follow(text.GetValueChangedEvent());
    GetBox(half_).ShowValue();
}
void CTextEditBoxBase::SetFont(const Graphics::IFont& font) {
    GetBox(half_).font.Set(font, half_->GetWindow());
}
const Graphics::IFont& CTextEditBoxBase::GetFont() const {
    return GetBox(half_).font.Get(half_->GetWindow());
}

} // namespace Brisk::GUI::Widgets
