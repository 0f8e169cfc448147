#include "gui/core/Button.h"

#include "platform/macos/gui/core/NativeWidget.h"
#include "platform/macos/gui/core/Text.h"

#include <string>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

constexpr int RoundedBezel = 1;

enum EButtonType { MomentaryButton, PushOnPushOffButton, SwitchButton = 3 };

class CNativeButton : public CNativeWidget {
public:
    explicit CNativeButton(const char* className) : CNativeWidget("NSButton", className) {
        acceptsKeyView = true;
    }

    bool CreateButton(IWidget& parent) {
        if (!Create(parent.GetNativeHandle())) return false;
        const id button = GetView();
        Send(button, "setAllowsMixedState:", false);
        Send(button, "setTarget:", action_.Get());
        Send(button, "setAction:", CActionTarget::GetSelector());
        SetText(text.c_str());
        return true;
    }

    void SetText(const char* newText) {
        text = newText ? newText : "";
        Send(GetView(), "setTitle:", MakeNSString(text.c_str()).Get());
    }

    std::string text;
    mutable Core::CEventProvider event;
    bool isPushStyle = false;

protected:
    virtual void OnClick() { event.Notify(); }

private:
    CActionTarget action_{[this](id) {
        const auto keepHalf = shared_from_this();
        if (GetOwner()) OnClick();
    }};
};

class CNativeCheckBox : public CNativeButton {
public:
    CNativeCheckBox() : CNativeButton("CCheckBoxBase") {}

private:
    void OnClick() override {
        static_cast<CCheckBoxBase*>(GetOwner())->GetEventsHandler().OnClick();
        if (GetOwner()) event.Notify();
    }
};

CNativeButton& GetButton(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeButton&>(*half);
}

} // namespace

CButton::CButton() : CWidget(std::make_shared<CNativeButton>("CButton")) { SetSize({80, 25}); }

bool CButton::Create(IWidget& parent) {
    if (!GetButton(half_).CreateButton(parent)) return false;
    Send(half_->GetView(), "setButtonType:", MomentaryButton);
    Send(half_->GetView(), "setBezelStyle:", RoundedBezel);
    return true;
}

void CButton::SetText(const char* text) { GetButton(half_).SetText(text); }
const char* CButton::GetText() const { return GetButton(half_).text.c_str(); }
Core::IEventProvider& CButton::GetClickEvent() const { return GetButton(half_).event; }

void CButton::SetDefault(bool isDefault) {
    const id cell = Send<id>(half_->GetView(), "cell");
    const id window = static_cast<id>(GetNativeWindow());
    if (isDefault || Send<id>(window, "defaultButtonCell") == cell)
        Send(window, "setDefaultButtonCell:", isDefault ? cell : nullptr);
}

void CButton::Click() {
    const CRetained alive = CRetained::Share(half_->GetView());
    Send(alive.Get(), "performClick:", nullptr);
}

CCheckBoxBase::CCheckBoxBase() : CWidget(std::make_shared<CNativeCheckBox>()) { SetSize({18, 18}); }

bool CCheckBoxBase::Create(IWidget& parent) {
    if (!GetButton(half_).CreateButton(parent)) return false;
    SetPushButtonStyle(GetButton(half_).isPushStyle);
    // Takes over the state of what it shows.
    InvalidateAll();
    return true;
}

void CCheckBoxBase::SetText(const char* text) { GetButton(half_).SetText(text); }
const char* CCheckBoxBase::GetText() const { return GetButton(half_).text.c_str(); }

void CCheckBoxBase::SetPushButtonStyle(bool push) {
    GetButton(half_).isPushStyle = push;
    Send(half_->GetView(), "setButtonType:", push ? PushOnPushOffButton : SwitchButton);
    if (push) Send(half_->GetView(), "setBezelStyle:", RoundedBezel);
}

bool CCheckBoxBase::IsChecked() const { return Send<long>(half_->GetView(), "state") == 1; }
void CCheckBoxBase::SetChecked(bool checked) { Send(half_->GetView(), "setState:", checked); }
Core::IEventProvider& CCheckBoxBase::GetValueChangedEvent() const { return GetButton(half_).event; }

} // namespace Brisk::GUI::Widgets
