#include "gui/core/Tooltip.h"

#include "gui/core/LightWidget.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/ControlFont.h"
#include "platform/win32/gui/core/WindowHook.h"

#include <commctrl.h>

#include <algorithm>
#include <map>

namespace Brisk::GUI {

namespace Private {

// Has a tooltip of the system for the whole window that the widget lies in, and tells it of the mouse while
// that is over the widget.
class CNativeTooltip {
public:
    CNativeTooltip(const Core::TIConstValue<const char*>& text, bool balloon)
        : text_(text), isBalloon_(balloon) {
        text.GetValueChangedEvent().Connect(textCommand_);
    }
    CNativeTooltip(const CNativeTooltip&) = delete;
    CNativeTooltip& operator=(const CNativeTooltip&) = delete;
    ~CNativeTooltip() {
        text_.GetValueChangedEvent().DisconnectAll(&textCommand_);
        Detach();
    }

    bool Attach(IWidget& host, IWidgetBase& widget) {
        Detach();
        if (!host.IsCreated()) return false;
        {
            const System::CActivationContext context;
            window_ =
                CreateWindowExW(0, TOOLTIPS_CLASSW, L"",
                                WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX | (isBalloon_ ? TTS_BALLOON : 0),
                                CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                                ToWindow(host.GetNativeHandle()), nullptr, nullptr, nullptr);
        }
        if (!window_) return false;
        host_ = &host;
        widget_ = &widget;
        font_.Apply(window_);
        SendTool(TTM_ADDTOOLW);
        // Without a width all is one line.
        Send(TTM_SETMAXTIPWIDTH, 0, MaxWidth);
        SendColors();
        SendTimes();
        host.GetDestroyedEvent().Connect(detachCommand_);
        host.GetDeletedEvent().Connect(detachCommand_);
        widget.GetInputEvent().Connect(inputCommand_);
        widget.GetMouseOverChangedEvent().Connect(mouseOverCommand_);
        widget.SetMouseSensitive(true);
        return true;
    }

    void Detach() {
        if (IWidgetBase* const widget = std::exchange(widget_, nullptr)) {
            widget->GetInputEvent().DisconnectAll(&inputCommand_);
            widget->GetMouseOverChangedEvent().DisconnectAll(&mouseOverCommand_);
            host_->GetDestroyedEvent().DisconnectAll(&detachCommand_);
            host_->GetDeletedEvent().DisconnectAll(&detachCommand_);
            host_ = nullptr;
        }
        if (const HWND window = std::exchange(window_, nullptr)) DestroyWindow(window);
    }

    // Skins set all of this before the tooltip gets its window.
    void SetColor(COLORREF CNativeTooltip::*color, Graphics::CRGBColor value) {
        this->*color = RGB(value.red, value.green, value.blue);
        SendColors();
    }
    // -1 for the time of the system.
    void SetTime(WPARAM kind, int ms) {
        times_[kind] = ms;
        SendTimes();
    }
    void SetFont(const Graphics::IFont& font) { font_.Set(font, window_); }
    const Graphics::IFont& GetFont() { return font_.Get(window_); }
    IWidget* GetHost() const { return host_; }

    COLORREF background = GetSysColor(COLOR_INFOBK);
    COLORREF textColor = GetSysColor(COLOR_INFOTEXT);
    bool showsOnClick = false;

private:
    static constexpr int MaxWidth = 4096;
    static constexpr int MaxTime = 0x7FFF;

    LRESULT Send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return window_ ? SendMessageW(window_, message, wParam, lParam) : 0;
    }
    void SendColors() const {
        Send(TTM_SETTIPBKCOLOR, background);
        Send(TTM_SETTIPTEXTCOLOR, textColor);
    }
    // First all of the system's: it has a message for them together, but none for one.
    void SendTimes() const {
        Send(TTM_SETDELAYTIME, TTDT_AUTOMATIC, MAKELPARAM(GetDoubleClickTime(), 0));
        for (const auto& [kind, ms] : times_)
            if (ms >= 0) Send(TTM_SETDELAYTIME, kind, MAKELPARAM(std::min(ms, MaxTime), 0));
    }

    void SendTool(UINT message) const {
        std::wstring text = System::GetWideText(text_.GetValue());
        TTTOOLINFOW tool{};
        // That of the oldest version, which all take.
        tool.cbSize = TTTOOLINFOW_V1_SIZE;
        tool.uFlags = TTF_IDISHWND | TTF_TRANSPARENT;
        tool.hwnd = ToWindow(host_->GetNativeHandle());
        tool.uId = reinterpret_cast<UINT_PTR>(tool.hwnd);
        tool.lpszText = text.data();
        Send(message, 0, reinterpret_cast<LPARAM>(&tool));
    }

    void UpdateText() {
        if (window_) SendTool(TTM_UPDATETIPTEXTW);
    }

    void Activate(bool active) const { Send(TTM_ACTIVATE, active); }

    void OnMouseOverChanged() {
        if (widget_->IsMouseOver()) return;
        Activate(false);
        Activate(true);
    }

    void OnInput(const IEvent& event) {
        const auto* const message = dynamic_cast<const CWin32NativeEvent*>(event.GetNativeEvent());
        if (!message) return;
        switch (message->message) {
        case WM_MOUSEMOVE:
            return Relay(*message);
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            Activate(showsOnClick);
            if (showsOnClick) Relay(*message);
            return;
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
        case WM_MBUTTONUP:
            return Activate(true);
        case WM_MOUSELEAVE:
            Activate(false);
            return Activate(true);
        default:
            return;
        }
    }

    void Relay(const CWin32NativeEvent& event) const {
        // A light widget hears of the move that leaves it, too.
        if (widget_ != host_ && !widget_->IsMouseOver()) return;
        MSG message{};
        message.hwnd = event.window;
        message.message = WM_MOUSEMOVE;
        message.lParam = event.lParam;
        Send(TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&message));
    }

    const Core::TIConstValue<const char*>& text_;
    const bool isBalloon_;
    CControlFont font_;
    std::map<WPARAM, int> times_;
    HWND window_ = nullptr;
    IWidget* host_ = nullptr;
    // The host itself, or a light widget in it.
    IWidgetBase* widget_ = nullptr;
    Core::TCommand<CNativeTooltip> textCommand_{this, &CNativeTooltip::UpdateText};
    Core::TCommand<CNativeTooltip> detachCommand_{this, &CNativeTooltip::Detach};
    Core::TCommand<CNativeTooltip> mouseOverCommand_{this, &CNativeTooltip::OnMouseOverChanged};
    Core::TArgCommand<CNativeTooltip, const IEvent&> inputCommand_{this, &CNativeTooltip::OnInput};
};

} // namespace Private

namespace Widgets {

namespace {

Graphics::CRGBColor FromColor(COLORREF color) {
    return {GetRValue(color), GetGValue(color), GetBValue(color)};
}

} // namespace

CTooltipBase::CTooltipBase(const Core::TIConstValue<const char*>& text, bool balloon)
    : half_(std::make_shared<Private::CNativeTooltip>(text, balloon)) {}
CTooltipBase::~CTooltipBase() = default;

bool CTooltipBase::CreateInWindow(IWindow& window) {
    IWidget* const content = window.GetContentWidget();
    return content && CreateOnParent(*content);
}

bool CTooltipBase::CreateOnParent(IWidget& parent) {
    return !isDisconnected_ && half_->Attach(parent, parent);
}

bool CTooltipBase::CreateOnLightWidget(ILightWidget& parent) {
    IWidget* const host = parent.GetHostWidget();
    if (host && !isDisconnected_) return half_->Attach(*host, parent);
    half_->Detach();
    return false;
}

void CTooltipBase::Disconnect() {
    isDisconnected_ = true;
    half_->Detach();
}

IWidget* CTooltipBase::GetOwner() const { return half_->GetHost(); }

void CTooltipBase::SetBackgroundColor(Graphics::CRGBColor color) {
    half_->SetColor(&Private::CNativeTooltip::background, color);
}
Graphics::CRGBColor CTooltipBase::GetBackgroundColor() const { return FromColor(half_->background); }
void CTooltipBase::SetTextColor(Graphics::CRGBColor color) {
    half_->SetColor(&Private::CNativeTooltip::textColor, color);
}
Graphics::CRGBColor CTooltipBase::GetTextColor() const { return FromColor(half_->textColor); }
void CTooltipBase::SetDelay(int ms) {
    half_->SetTime(TTDT_INITIAL, ms);
    half_->SetTime(TTDT_RESHOW, ms);
}
void CTooltipBase::SetShowTime(int ms) { half_->SetTime(TTDT_AUTOPOP, ms); }
void CTooltipBase::SetShowOnClick(bool show) { half_->showsOnClick = show; }
void CTooltipBase::SetFont(const Graphics::IFont& font) { half_->SetFont(font); }
const Graphics::IFont& CTooltipBase::GetFont() const { return half_->GetFont(); }

} // namespace Widgets

} // namespace Brisk::GUI
