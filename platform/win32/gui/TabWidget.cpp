#include "gui/core/TabWidget.h"

#include "platform/win32/Text.h"
#include "platform/win32/gui/NativeWidget.h"

#include <commctrl.h>

#include <vector>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

// Pages are not owned: one that has died leaves an empty tab.
class CPage {
public:
    explicit CPage(ICreatableWidget& widget) : widget_(&widget) {
        widget.GetDeletedEvent().Connect(forgetCommand_);
    }
    ~CPage() {
        if (widget_) widget_->GetDeletedEvent().DisconnectAll(&forgetCommand_);
    }
    CPage(const CPage&) = delete;
    CPage& operator=(const CPage&) = delete;

    void Hide() const {
        if (widget_) widget_->SetVisible(false);
    }
    // Made when it is needed for the first time.
    void Show(IWidget& tabs) const {
        if (widget_ && (widget_->IsCreated() || widget_->Create(tabs))) widget_->SetVisible(true);
    }

private:
    void Forget() { widget_ = nullptr; }

    ICreatableWidget* widget_;
    Core::TCommand<CPage> forgetCommand_{this, &CPage::Forget};
};

class CNativeTabWidget : public CNativeWidget {
public:
    CNativeTabWidget() { SetTabStop(true); }

    void AddTab(ICreatableWidget& page, const char* title) {
        if (!GetWindow()) return;
        std::wstring text = System::GetWideText(title);
        TCITEMW item{};
        item.mask = TCIF_TEXT;
        item.pszText = text.data();
        const auto index = static_cast<int>(pages_.size());
        if (SendMessageW(GetWindow(), TCM_INSERTITEMW, pages_.size(), reinterpret_cast<LPARAM>(&item)) !=
            index)
            return;
        if (page.IsCreated()) page.SetParent(*GetOwner());
        pages_.push_back(std::make_shared<CPage>(page));
        if (GetShownTab() == index)
            ShowPage();
        else
            page.SetVisible(false);
    }

    void RemoveAllTabs() {
        HidePage();
        SendMessageW(GetWindow(), TCM_DELETEALLITEMS, 0, 0);
        pages_.clear();
    }

    void SetCurrentTab(int index) {
        current = index;
        if (index < 0 || index >= static_cast<int>(pages_.size())) return;
        HidePage();
        SendMessageW(GetWindow(), TCM_SETCURSEL, static_cast<WPARAM>(index), 0);
        ShowPage();
    }

    // Outlives the tabs, so that a dialog can open with the page it was closed with.
    int current = -1;

private:
    void HandleEvent(CWin32NativeEvent& event) override {
        if (event.message == WM_DESTROY) pages_.clear();
        if (event.message != ReflectedMessage + WM_NOTIFY) return CNativeWidget::HandleEvent(event);
        const UINT code = reinterpret_cast<const NMHDR*>(event.lParam)->code;
        if (code == TCN_SELCHANGING)
            HidePage();
        else if (code == TCN_SELCHANGE)
            ShowPage();
        else
            CNativeWidget::HandleEvent(event);
    }

    int GetShownTab() const { return static_cast<int>(SendMessageW(GetWindow(), TCM_GETCURSEL, 0, 0)); }

    std::shared_ptr<CPage> GetShownPage() const {
        const auto index = static_cast<size_t>(GetShownTab());
        return GetWindow() && index < pages_.size() ? pages_[index] : nullptr;
    }

    void HidePage() const {
        if (const auto page = GetShownPage()) page->Hide();
    }

    void ShowPage() {
        current = GetShownTab();
        if (const auto page = GetShownPage()) page->Show(*GetOwner());
    }

    std::vector<std::shared_ptr<CPage>> pages_;
};

CNativeTabWidget& GetTabs(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeTabWidget&>(*half);
}

} // namespace

CTabWidget::CTabWidget() : CWidget(std::make_shared<CNativeTabWidget>()) { SetSize({200, 200}); }
CTabWidget::~CTabWidget() = default;

bool CTabWidget::Create(IWidget& parent) {
    return half_->CreateControl(ToWindow(parent.GetNativeHandle()), WC_TABCONTROLW, WS_CLIPCHILDREN);
}

void CTabWidget::AddTab(ICreatableWidget& page, const char* title) { GetTabs(half_).AddTab(page, title); }
void CTabWidget::RemoveAllTabs() { GetTabs(half_).RemoveAllTabs(); }
void CTabWidget::SetCurrentTab(int index) { GetTabs(half_).SetCurrentTab(index); }
int CTabWidget::GetCurrentTab() const { return GetTabs(half_).current; }

} // namespace Brisk::GUI::Widgets
