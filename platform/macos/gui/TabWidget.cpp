#include "gui/core/TabWidget.h"

#include "platform/macos/gui/NativeWidget.h"
#include "platform/macos/gui/Text.h"

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

struct CNativeTabWidget : CNativeWidget {
    CNativeTabWidget() : CNativeWidget("NSTabView", "CTabWidget") { acceptsKeyView = true; }

    // Chosen before there are tabs.
    int current = -1;
};

CNativeTabWidget& GetTabs(const std::shared_ptr<CNativeWidget>& half) { return static_cast<CNativeTabWidget&>(*half); }

int GetTabsCount(id view) { return Send<int>(view, "numberOfTabViewItems"); }

} // namespace

CTabWidget::CTabWidget() : CWidget(std::make_shared<CNativeTabWidget>()) { SetSize({200, 200}); }
CTabWidget::~CTabWidget() = default;

bool CTabWidget::Create(IWidget& parent) { return half_->Create(parent.GetNativeHandle()); }

void CTabWidget::AddTab(ICreatableWidget& page, const char* title) {
    const id tabs = half_->GetView();
    if (!tabs || (!page.IsCreated() && !page.Create(*this))) return;
    const CAutoreleasePool pool;
    const CRetained item = Make("NSTabViewItem", "initWithIdentifier:", nullptr);
    Send(item.Get(), "setLabel:", MakeNSString(title).Get());
    const CRetained view = CRetained::Share(static_cast<id>(page.GetNativeHandle()));
    Send(view.Get(), "removeFromSuperview");
    Send(item.Get(), "setView:", view.Get());
    Send(tabs, "addTabViewItem:", item.Get());
    if (GetTabsCount(tabs) == 1) Send(tabs, "selectTabViewItem:", item.Get());
    page.SetPosition({0, 0});
}

void CTabWidget::RemoveAllTabs() {
    const id tabs = half_->GetView();
    while (GetTabsCount(tabs) > 0)
        Send(tabs, "removeTabViewItem:", Send<id>(tabs, "tabViewItemAtIndex:", 0));
}

void CTabWidget::SetCurrentTab(int index) {
    GetTabs(half_).current = index;
    const id tabs = half_->GetView();
    if (index >= 0 && index < GetTabsCount(tabs)) Send(tabs, "selectTabViewItemAtIndex:", index);
}

int CTabWidget::GetCurrentTab() const {
    const id tabs = half_->GetView();
    if (const id selected = Send<id>(tabs, "selectedTabViewItem"))
        GetTabs(half_).current = Send<int>(tabs, "indexOfTabViewItem:", selected);
    return GetTabs(half_).current;
}

} // namespace Brisk::GUI::Widgets
