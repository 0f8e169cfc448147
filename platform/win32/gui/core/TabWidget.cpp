/*
 * Shows one page at a time in the tab control of the system. pages_ runs parallel to the control's
 * items, so the selected index finds the page. A change of tab hides the old page before the
 * selection moves and shows the new one after it, whether the user or SetCurrentTab caused it.
 * CPage holds the widget under its ownership mode and creates it on first showing. Destroying the
 * window drops pages and images but leaves current alone.
 */
#include "gui/core/TabWidget.h"

#include "core/Ownership.h"
#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Image.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/NativeWidget.h"

#include <commctrl.h>

#include <algorithm>
#include <vector>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

// One that has died leaves an empty tab.
class CPage {
public:
    CPage(ICreatableWidget& widget, int ownershipMode) : widget_(&widget, ownershipMode) {
        widget.GetDeletedEvent().Connect(forgetCommand_);
    }
    ~CPage() {
        if (widget_.Get()) widget_.Get()->GetDeletedEvent().DisconnectAll(&forgetCommand_);
    }
    // forgetCommand_ points at this object and the widget's event knows its address, so a copy
    // would not be connected.
    CPage(const CPage&) = delete;
    CPage& operator=(const CPage&) = delete;

    void Hide() const {
        if (widget_.Get()) widget_.Get()->SetVisible(false);
    }
    // Made when it is needed for the first time.
    void Show(IWidget& tabs) const {
        ICreatableWidget* const widget = widget_.Get();
        // When creation fails the tab simply stays empty, and the next Show tries again.
        if (widget && (widget->IsCreated() || widget->Create(tabs))) widget->SetVisible(true);
    }

private:
    void Forget() { widget_.Release(); }

    Core::TOwnership<ICreatableWidget> widget_;
    Core::TCommand<CPage> forgetCommand_{this, &CPage::Forget};
};

// Image lists multiply by the alpha themselves. The bitmap has 32 bits per pixel.
void RemovePremultiplication(Graphics::CDIBBitmap& bitmap) {
    // i | 3 is the alpha byte of the pixel that byte i belongs to: 5 leads to 7. A stored 64 under
    // an alpha of 128 becomes 64 * 255 / 128 = 127. An alpha of 0 is skipped, as it would divide
    // by zero, and the limit of 255 catches colours greater than their alpha.
    const Core::C2DSize size = bitmap.GetSize();
    auto* const bytes = static_cast<uint8_t*>(bitmap.GetBits());
    for (int i = 0; i < size.width * size.height * 4; ++i)
        if (const int alpha = bytes[i | 3]; alpha && i % 4 != 3)
            bytes[i] = static_cast<uint8_t>(std::min(bytes[i] * 255 / alpha, 255));
}

struct CDestroyImages {
    void operator()(HIMAGELIST images) const { ImageList_Destroy(images); }
};

class CNativeTabWidget : public CNativeWidget {
public:
    CNativeTabWidget() { SetTabStop(true); }

    void AddTab(ICreatableWidget& page, const char* title, int ownershipMode, const Graphics::IImage* image) {
        // Made before the first return, so that ownershipMode applies to the page even when no tab
        // can be added.
        auto newPage = std::make_shared<CPage>(page, ownershipMode);
        if (!GetWindow()) return;
        std::wstring text = System::GetWideText(title);
        TCITEMW item{};
        item.mask = TCIF_TEXT | TCIF_IMAGE;
        item.pszText = text.data();
        item.iImage = image ? AddImage(*image) : -1;
        const auto index = static_cast<int>(pages_.size());
        // The control answers with the index of the new tab, or -1. Anything but the end of pages_
        // would break the match between items and pages.
        if (SendMessageW(GetWindow(), TCM_INSERTITEMW, pages_.size(), reinterpret_cast<LPARAM>(&item)) !=
            index)
            return;
        // A page that does not exist yet gets its parent in Show.
        if (page.IsCreated()) page.SetParent(*GetOwner());
        // Needs the tab to be inserted, because the headers are measured with it.
        MoveBelowHeaders(page);
        // Has to come before ShowPage, which looks the page up here. The control may select the
        // first tab by itself, in which case that page is shown at once.
        pages_.push_back(std::move(newPage));
        if (GetShownTab() == index)
            ShowPage();
        else
            page.SetVisible(false);
    }

    void RemoveAllTabs() {
        // The page is found through the selection, so it is hidden before the items go.
        HidePage();
        SendMessageW(GetWindow(), TCM_DELETEALLITEMS, 0, 0);
        Forget();
    }

    // A page may look for its tabs while it ends.
    void Forget() {
        // The pages move to a local that ends last, so a page that looks here while ending finds
        // pages_ already empty.
        const auto ended = std::exchange(pages_, {});
        // The control lets go of the list before it is destroyed.
        SendMessageW(GetWindow(), TCM_SETIMAGELIST, 0, 0);
        images_.reset();
    }

    void SetCurrentTab(int index) {
        // Stored even when no page has this index; nothing else changes then.
        current = index;
        if (index < 0 || index >= static_cast<int>(pages_.size())) return;
        // Setting the selection by message sends no change notifications, so hiding and showing
        // are done by hand around it.
        HidePage();
        SendMessageW(GetWindow(), TCM_SETCURSEL, static_cast<WPARAM>(index), 0);
        ShowPage();
    }

    // Outlives the tabs, so that a dialog can open with the page it was closed with.
    int current = -1;

private:
    void HandleEvent(CWin32NativeEvent& event) override {
        if (event.message == WM_DESTROY) Forget();
        // Notifications go to the control's parent and arrive here with ReflectedMessage added.
        if (event.message != ReflectedMessage + WM_NOTIFY) return CNativeWidget::HandleEvent(event);
        const UINT code = reinterpret_cast<const NMHDR*>(event.lParam)->code;
        // The old tab is still selected at TCN_SELCHANGING, and the new one is at TCN_SELCHANGE,
        // so both calls find the right page by asking for the selection.
        if (code == TCN_SELCHANGING)
            HidePage();
        else if (code == TCN_SELCHANGE)
            ShowPage();
        else
            CNativeWidget::HandleEvent(event);
    }

    // Returns its index, -1 when it cannot be had.
    int AddImage(const Graphics::IImage& image) {
        constexpr int size = 16;
        // The list is made with the first image, so tabs without images need none.
        if (!images_) {
            images_.reset(ImageList_Create(size, size, ILC_COLOR32, 5, 4));
            SendMessageW(GetWindow(), TCM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images_.get()));
        }
        Graphics::CDIBBitmap icon({size, size});
        const std::unique_ptr<Graphics::IDrawSurface> surface(icon.CreateDrawSurface());
        if (!surface) return -1;
        surface->DrawImageScaled(image, {{0, 0}, image.GetSize()}, {0, 0, size, size});
        // Must follow the drawing and precede the adding. The list copies the bitmap, so icon may
        // end with this method.
        RemovePremultiplication(icon);
        return ImageList_Add(images_.get(), static_cast<HBITMAP>(icon.GetSystemBitmap()), nullptr);
    }

    // They are as high as the system's font makes them.
    void MoveBelowHeaders(IWidget& page) const {
        RECT area{};
        GetClientRect(GetWindow(), &area);
        SendMessageW(GetWindow(), TCM_ADJUSTRECT, false, reinterpret_cast<LPARAM>(&area));
        // With headers down to 24, a page at 10 and 100 high is covered by 14: it moves to 24 and
        // shrinks to 86, keeping its lower edge. A page already below them is left alone.
        const int covered = static_cast<int>(area.top) - page.GetPosition().y;
        if (covered <= 0) return;
        const Core::C2DSize size = page.GetSize();
        page.Offset({0, covered});
        page.SetSize({size.width, std::max(size.height - covered, 0)});
    }

    int GetShownTab() const { return static_cast<int>(SendMessageW(GetWindow(), TCM_GETCURSEL, 0, 0)); }

    std::shared_ptr<CPage> GetShownPage() const {
        // No selection is -1, which turns into a huge index and fails the check. The window is
        // tested too, because a message to none returns 0, the index of the first page.
        const auto index = static_cast<size_t>(GetShownTab());
        return GetWindow() && index < pages_.size() ? pages_[index] : nullptr;
    }

    void HidePage() const {
        if (const auto page = GetShownPage()) page->Hide();
    }

    void ShowPage() {
        current = GetShownTab();
        // The shared pointer keeps the page alive should creating it remove the tabs.
        if (const auto page = GetShownPage()) page->Show(*GetOwner());
    }

    std::vector<std::shared_ptr<CPage>> pages_;
    std::unique_ptr<std::remove_pointer_t<HIMAGELIST>, CDestroyImages> images_;
};

CNativeTabWidget& GetTabs(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeTabWidget&>(*half);
}

} // namespace

CTabWidget::CTabWidget() : CWidget(std::make_shared<CNativeTabWidget>()) { SetSize({200, 200}); }
// The pages end here and not with half_, which is shared and may live longer.
CTabWidget::~CTabWidget() { GetTabs(half_).Forget(); }

bool CTabWidget::Create(IWidget& parent) {
    // The pages are children of the control, and this style keeps it from painting over them.
    return half_->CreateControl(ToWindow(parent.GetNativeHandle()), WC_TABCONTROLW, WS_CLIPCHILDREN);
}

void CTabWidget::AddTab(ICreatableWidget& page, const char* title, int ownershipMode,
                        const Graphics::IImage* image) {
    GetTabs(half_).AddTab(page, title, ownershipMode, image);
}
void CTabWidget::RemoveAllTabs() { GetTabs(half_).RemoveAllTabs(); }
void CTabWidget::SetCurrentTab(int index) { GetTabs(half_).SetCurrentTab(index); }
int CTabWidget::GetCurrentTab() const { return GetTabs(half_).current; }
bool CTabWidget::IsMultiline() const { return IsCreated() && HasStyle(half_->GetWindow(), TCS_MULTILINE); }

} // namespace Brisk::GUI::Widgets
