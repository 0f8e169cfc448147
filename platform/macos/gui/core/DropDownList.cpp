#include "gui/core/DropDownList.h"

#include "core/LateDestruction.h"
#include "platform/macos/gui/core/ControlFont.h"
#include "platform/macos/gui/core/NativeWidget.h"
#include "platform/macos/gui/core/Text.h"

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativeDropDownList : public CNativeWidget {
public:
    CNativeDropDownList() : CNativeWidget("NSPopUpButton", "CDropDownListWidgetBase") {
        acceptsKeyView = true;
    }

    CControlFont font;
    const CActionTarget itemTarget{[this](id item) { OnChosen(item); }};

private:
    void OnChosen(id item) {
        const Core::CCallFromOutside choice(Core::CCallFromOutside::ByUser);
        const auto keepHalf = shared_from_this();
        const int index = Send<int>(Send<id>(GetView(), "menu"), "indexOfItem:", item);
        const auto tell = [this](auto&& event) {
            if (auto* const list = static_cast<CDropDownListWidgetBase*>(GetOwner())) event(*list);
        };
        tell([=](auto& list) { list.SetSelectedIndex(index); });
        tell([](auto& list) { list.GetEventsHandler().OnBeginSelect(); });
        tell([=](auto& list) { list.GetEventsHandler().OnSelect(index); });
        tell([](auto& list) { list.GetEventsHandler().OnEndSelect(); });
    }
};

// The system keeps the index selected, whatever item comes to lie there.
template <class Change>
void KeepSelectedItem(id list, Change change) {
    const CRetained selected = CRetained::Share(Send<id>(list, "selectedItem"));
    change();
    const bool isLeft = Send<int>(list, "indexOfItem:", selected.Get()) >= 0;
    Send(list, "selectItem:", isLeft ? selected.Get() : nullptr);
}

CNativeDropDownList& GetList(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeDropDownList&>(*half);
}

} // namespace

CDropDownListWidgetBase::CDropDownListWidgetBase() : CWidget(std::make_shared<CNativeDropDownList>()) {
    SetSize({80, 25});
}

bool CDropDownListWidgetBase::Create(IWidget& parent) {
    if (!half_->Create(parent.GetNativeHandle())) return false;
    const id list = half_->GetView();
    Send(list, "setPullsDown:", false);
    Send(list, "setAutoenablesItems:", false);
    GetList(half_).font.Apply(list);
    return true;
}

void CDropDownListWidgetBase::ReserveItems(int, int) {}

int CDropDownListWidgetBase::InsertItem(int index, const char* text) {
    const CAutoreleasePool pool;
    const int count = GetItemsCount();
    if (index == -1) index = count;
    if (index < 0 || index > count) return -1;
    // Added to the menu: the list itself drops an item that has the same text.
    const CRetained item = Make("NSMenuItem", "initWithTitle:action:keyEquivalent:", MakeNSString(text).Get(),
                                CActionTarget::GetSelector(), MakeNSString("").Get());
    Send(item.Get(), "setTarget:", GetList(half_).itemTarget.Get());
    const id list = half_->GetView();
    const auto insert = [&] { Send(Send<id>(list, "menu"), "insertItem:atIndex:", item.Get(), index); };
    // The first one becomes the selected one.
    if (count > 0)
        KeepSelectedItem(list, insert);
    else
        insert();
    return GetItemsCount() > count ? index : -1;
}

void CDropDownListWidgetBase::RemoveItem(int index) {
    if (index < 0 || index >= GetItemsCount()) return;
    const id list = half_->GetView();
    KeepSelectedItem(list, [=] { Send(list, "removeItemAtIndex:", index); });
}

void CDropDownListWidgetBase::RemoveAllItems() { Send(half_->GetView(), "removeAllItems"); }
int CDropDownListWidgetBase::GetItemsCount() const { return Send<int>(half_->GetView(), "numberOfItems"); }

void CDropDownListWidgetBase::SetSelectedIndex(int index) {
    Send(half_->GetView(), "selectItemAtIndex:", index);
    Send(half_->GetView(), "synchronizeTitleAndSelectedItem");
    half_->Invalidate(nullptr);
}

int CDropDownListWidgetBase::GetSelectedIndex() const {
    return IsCreated() ? Send<int>(half_->GetView(), "indexOfSelectedItem") : -1;
}

void CDropDownListWidgetBase::SetFont(const Graphics::IFont& font) {
    GetList(half_).font.Set(font, half_->GetView());
}
const Graphics::IFont& CDropDownListWidgetBase::GetFont() const { return GetList(half_).font.Get(); }

} // namespace Brisk::GUI::Widgets
