#include "gui/core/Button.h"

#include "gui/core/Native.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/NativeWidget.h"

#include <string>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativeButton : public CNativeWidget {
public:
    CNativeButton() { SetTabStop(true); }

    bool CreateButton(IWidget& parent, DWORD style) {
        if (!CreateControl(ToWindow(parent.GetNativeHandle()), L"Button", style)) return false;
        ShowText();
        return true;
    }

    void SetText(const char* newText) {
        text = newText ? newText : "";
        ShowText();
    }

    // As the user does it, who cannot reach a disabled button.
    void Click() const {
        if (IsWindowEnabled(GetWindow())) SendMessageA(GetWindow(), BM_CLICK, 0, 0);
    }

    std::string text;
    mutable Core::CEventProvider event;

protected:
    void HandleEvent(CWin32NativeEvent& event) override {
        if (event.message == ReflectedMessage + WM_COMMAND && HIWORD(event.wParam) == BN_CLICKED)
            return OnClick();
        if (event.message != WM_PAINT) return CNativeWidget::HandleEvent(event);
        // Its corners show what lies below it.
        const auto parent = Find(GetAncestor(event.window, GA_PARENT));
        if (parent) parent->drawsBackground = true;
        CNativeWidget::HandleEvent(event);
        if (parent) parent->drawsBackground = false;
    }

private:
    void ShowText() const { SetNativeWindowTitle(GetWindow(), System::GetLabelText(text.c_str()).c_str()); }
    virtual void OnClick() = 0;
};

class CNativePushButton : public CNativeButton {
private:
    void HandleEvent(CWin32NativeEvent& event) override {
        if (event.message == WM_SETFOCUS) static_cast<CButton*>(GetOwner())->SetDefault(true);
        if (event.message == WM_KEYDOWN && event.wParam == VK_RETURN) {
            // Nor does the window hear of it, whose default button this is.
            CWin32KeyEvent(event).DropCharacter();
            return Click();
        }
        // A double click counts once.
        if (event.message == WM_LBUTTONDBLCLK) event.isProcessed = true;
        CNativeButton::HandleEvent(event);
    }

    void OnClick() override { event.Notify(); }
};

class CNativeCheckBox : public CNativeButton {
public:
    bool isPushStyle = false;

private:
    void HandleEvent(CWin32NativeEvent& event) override {
        if (event.message == WM_KEYDOWN && event.wParam == VK_RETURN) Click();
        CNativeButton::HandleEvent(event);
    }

    void OnClick() override {
        static_cast<CCheckBoxBase*>(GetOwner())->GetEventsHandler().OnClick();
        if (GetOwner()) event.Notify();
    }
};

CNativeButton& GetButton(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeButton&>(*half);
}

// The system's boxes and texts are larger on finer screens.
Core::C2DSize ScaleToScreen(Core::C2DSize size) {
    const HDC screen = GetDC(nullptr);
    const int resolution = GetDeviceCaps(screen, LOGPIXELSY);
    ReleaseDC(nullptr, screen);
    return {MulDiv(size.width, resolution, USER_DEFAULT_SCREEN_DPI),
            MulDiv(size.height, resolution, USER_DEFAULT_SCREEN_DPI)};
}

} // namespace

CButton::CButton() : CWidget(std::make_shared<CNativePushButton>()) { SetSize(ScaleToScreen({75, 23})); }

bool CButton::Create(IWidget& parent) { return GetButton(half_).CreateButton(parent, BS_PUSHBUTTON); }

void CButton::SetText(const char* text) { GetButton(half_).SetText(text); }
const char* CButton::GetText() const { return GetButton(half_).text.c_str(); }
Core::IEventProvider& CButton::GetClickEvent() const { return GetButton(half_).event; }

void CButton::SetDefault(bool isDefault) {
    if (!IsCreated()) return;
    SetStyle(half_->GetWindow(), BS_DEFPUSHBUTTON, isDefault);
    InvalidateAll();
}

void CButton::Click() { GetButton(half_).Click(); }

CCheckBoxBase::CCheckBoxBase() : CWidget(std::make_shared<CNativeCheckBox>()) {
    SetSize(ScaleToScreen({13, 13}));
}

bool CCheckBoxBase::Create(IWidget& parent) {
    const bool push = static_cast<CNativeCheckBox&>(*half_).isPushStyle;
    if (!GetButton(half_).CreateButton(parent, BS_AUTOCHECKBOX | (push ? BS_PUSHLIKE : 0))) return false;
    // Takes over the state of what it shows.
    InvalidateAll();
    return true;
}

void CCheckBoxBase::SetText(const char* text) { GetButton(half_).SetText(text); }
const char* CCheckBoxBase::GetText() const { return GetButton(half_).text.c_str(); }

void CCheckBoxBase::SetPushButtonStyle(bool push) {
    static_cast<CNativeCheckBox&>(*half_).isPushStyle = push;
    if (!IsCreated()) return;
    SetStyle(half_->GetWindow(), BS_PUSHLIKE, push);
    InvalidateAll();
}

bool CCheckBoxBase::IsChecked() const {
    return SendMessageA(half_->GetWindow(), BM_GETCHECK, 0, 0) == BST_CHECKED;
}
void CCheckBoxBase::SetChecked(bool checked) {
    SendMessageA(half_->GetWindow(), BM_SETCHECK, checked ? BST_CHECKED : BST_UNCHECKED, 0);
}
Core::IEventProvider& CCheckBoxBase::GetValueChangedEvent() const { return GetButton(half_).event; }

} // namespace Brisk::GUI::Widgets
