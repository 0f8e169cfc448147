/*
 * Shows pages as the tabs of an NSTabView and remembers which one is current. The view is its own
 * delegate, so each selection it reports ends in `current`, which serves as the answer while no
 * tab is selected. Pages handed over with ownership mode 1 are kept in the native half until the
 * tabs are removed or the widget ends.
 */
#include "gui/core/TabWidget.h"

#include "core/LateDestruction.h"
#include "platform/macos/gui/core/NativeWidget.h"
#include "platform/macos/gui/core/Text.h"

#include <vector>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativeTabWidget : public CNativeWidget {
public:
    CNativeTabWidget() : CNativeWidget("NSTabView", "CTabWidget") { acceptsKeyView = true; }

    // Outlives the view, so that a dialog can open with the page it was closed with.
    int current = -1;
    // EndOwnedPages empties this before the pages die, so a page that calls back meanwhile meets
    // an empty list and not one that is half destroyed.
    std::vector<std::unique_ptr<ICreatableWidget>> ownedPages;

    // They may look for their tabs while they end.
    void EndOwnedPages() { const auto ended = std::exchange(ownedPages, {}); }

private:
    void AddMethods(Class viewClass) const override {
        AddMethod(viewClass, "tabView:didSelectTabViewItem:", &OnSelected);
    }

    bool OnCreate() override {
        // Makes the view call the delegate method that AddMethods gave its class.
        Send(GetView(), "setDelegate:", GetView());
        return CNativeWidget::OnCreate();
    }

    static void OnSelected(id self, SEL, id, id item) {
        const Core::CCallFromOutside call;
        if (const auto half = Find(self))
            static_cast<CNativeTabWidget&>(*half).current = Send<int>(self, "indexOfTabViewItem:", item);
    }
};

CNativeTabWidget& GetTabs(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeTabWidget&>(*half);
}

int GetTabsCount(id view) { return Send<int>(view, "numberOfTabViewItems"); }

} // namespace

CTabWidget::CTabWidget() : CWidget(std::make_shared<CNativeTabWidget>()) { SetSize({200, 200}); }
CTabWidget::~CTabWidget() { GetTabs(half_).EndOwnedPages(); }

bool CTabWidget::Create(IWidget& parent) { return half_->Create(parent.GetNativeHandle()); }

void CTabWidget::AddTab(ICreatableWidget& page, const char* title, int ownershipMode,
                        const Graphics::IImage*) {
    // Holds the page from the start, so that a page with mode 1 is also deleted when there is no
    // view or it cannot be created.
    std::unique_ptr<ICreatableWidget> owned(ownershipMode == 1 ? &page : nullptr);
    const id tabs = half_->GetView();
    if (!tabs || (!page.IsCreated() && !page.Create(*this))) return;
    const CAutoreleasePool pool;
    const CRetained item = Make("NSTabViewItem", "initWithIdentifier:", nullptr);
    Send(item.Get(), "setLabel:", MakeNSString(title).Get());
    // Leaving its superview may drop the last other reference to the view before the item takes
    // it.
    const CRetained view = CRetained::Share(static_cast<id>(page.GetNativeHandle()));
    Send(view.Get(), "removeFromSuperview");
    Send(item.Get(), "setView:", view.Get());
    // Otherwise the tabs look for one through views that may have gone.
    Send(item.Get(), "setInitialFirstResponder:", view.Get());
    Send(tabs, "addTabViewItem:", item.Get());
    // Counted after the adding, so 1 means that this is the first tab. Later tabs leave the
    // selection as it is.
    if (GetTabsCount(tabs) == 1) Send(tabs, "selectTabViewItem:", item.Get());
    if (owned) GetTabs(half_).ownedPages.push_back(std::move(owned));
}

void CTabWidget::RemoveAllTabs() {
    const id tabs = half_->GetView();
    // Removing the selected tab can make the system select another, and OnSelected would then
    // overwrite the index. It is put back after the loop, for tabs that are added again.
    const int current = GetTabs(half_).current;
    while (GetTabsCount(tabs) > 0)
        Send(tabs, "removeTabViewItem:", Send<id>(tabs, "tabViewItemAtIndex:", 0));
    GetTabs(half_).current = current;
    // Only now, when no tab shows the views of these pages any longer.
    GetTabs(half_).EndOwnedPages();
}

void CTabWidget::SetCurrentTab(int index) {
    // Stored even if there is no such tab yet; GetCurrentTab returns it as long as nothing is
    // selected.
    GetTabs(half_).current = index;
    const id tabs = half_->GetView();
    if (index >= 0 && index < GetTabsCount(tabs)) Send(tabs, "selectTabViewItemAtIndex:", index);
}

int CTabWidget::GetCurrentTab() const {
    const id tabs = half_->GetView();
    const id item = Send<id>(tabs, "selectedTabViewItem");
    return item ? Send<int>(tabs, "indexOfTabViewItem:", item) : GetTabs(half_).current;
}
// The system hides what finds no room.
bool CTabWidget::IsMultiline() const { return false; }

} // namespace Brisk::GUI::Widgets
