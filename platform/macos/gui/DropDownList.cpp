/*
 * Shows a drop-down list as an NSPopUpButton. CNativeDropDownList holds the font and the one
 * target of all menu items, and AddItem connects each new item to it. A choice by the user comes
 * back through OnChosen, which sets the index and then calls the event handler of the owning
 * widget.
 */
#include "gui/core/DropDownList.h"

#include "gui/graphics/Font.h"
#include "platform/macos/gui/Fonts.h"
#include "platform/macos/gui/NativeWidget.h"
#include "platform/macos/gui/Text.h"

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativeDropDownList : public CNativeWidget {
public:
    CNativeDropDownList() : CNativeWidget("NSPopUpButton", "CDropDownListWidgetBase") {
        acceptsKeyView = true;
    }

    CRetained font;
    const CActionTarget itemTarget{[this](id item) { OnChosen(item); }};

private:
    void OnChosen(id item) {
        // A handler may destroy the list. This keeps the native half alive until the end, and tell
        // asks for the owner anew before each step, so the remaining steps are skipped once it is
        // gone.
        const auto keepHalf = shared_from_this();
        const int index = Send<int>(Send<id>(GetView(), "menu"), "indexOfItem:", item);
        const auto tell = [this](auto&& event) {
            if (auto* const list = static_cast<CDropDownListWidgetBase*>(GetOwner())) event(*list);
        };
        // Comes first, so that the handlers already find the new index in the list.
        tell([=](auto& list) { list.SetSelectedIndex(index); });
        tell([](auto& list) { list.GetEventsHandler().OnBeginSelect(); });
        tell([=](auto& list) { list.GetEventsHandler().OnSelect(index); });
        tell([](auto& list) { list.GetEventsHandler().OnEndSelect(); });
    }
};

// The cast holds because the widget's constructor makes its half as a CNativeDropDownList.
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
    // SetFont keeps the font in the half, so one that was set before the view existed is applied
    // now.
    if (const id font = GetList(half_).font.Get()) Send(list, "setFont:", font);
    return true;
}

void CDropDownListWidgetBase::ReserveItems(int, int) {}

int CDropDownListWidgetBase::AddItem(const char* text) {
    const CAutoreleasePool pool;
    // The new item's index is the count before it: with 3 items it becomes 3. If the count does
    // not grow, the result is -1.
    const int index = GetItemsCount();
    // Added to the menu: the list itself drops an item that has the same text.
    const CRetained item = Make("NSMenuItem", "initWithTitle:action:keyEquivalent:", MakeNSString(text).Get(),
                                CActionTarget::GetSelector(), MakeNSString("").Get());
    Send(item.Get(), "setTarget:", GetList(half_).itemTarget.Get());
    Send(Send<id>(half_->GetView(), "menu"), "addItem:", item.Get());
    return GetItemsCount() > index ? index : -1;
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
    GetList(half_).font = MakeNSFont(font);
    Send(half_->GetView(), "setFont:", GetList(half_).font.Get());
}

} // namespace Brisk::GUI::Widgets
