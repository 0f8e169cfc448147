#include "gui/core/Menu.h"

#include "core/LateDestruction.h"
#include "gui/core/Native.h"

namespace Brisk::GUI {

struct CMenuBase::CItemData {
    CItemData(CMenuBase& menu, int index, DataModel::Objects::IConstAction* action, int ownershipMode)
        : menu(menu), index(index), action(action, ownershipMode) {
        action->GetEnableChangedEvent().Connect(enableCommand);
        OnEnableChanged();
    }
    CItemData(CMenuBase& menu, int index, IMenu* subMenu, int ownershipMode)
        : menu(menu), index(index), subMenu(subMenu, ownershipMode) {}
    // Lets go of actions that may die before this.
    void Disconnect() {
        if (action.Get()) action.Get()->GetEnableChangedEvent().DisconnectAll(&enableCommand);
        if (subMenu.Get() && subMenu.IsOwned()) subMenu.Get()->RemoveAllItems(true);
    }

    void OnEnableChanged() { menu.EnableItem(index, action.Get()->IsEnabled()); }

    CMenuBase& menu;
    int index;
    Core::TOwnership<DataModel::Objects::IConstAction> action;
    Core::TOwnership<IMenu> subMenu;
    Core::TCommand<CItemData> enableCommand{this, &CItemData::OnEnableChanged};
};

CMenuBase::CMenuBase(const char* title, bool popup)
    : native_(Private::CreateNativeMenu(*this, title, popup)), title_(title) {}

CMenuBase::~CMenuBase() {
    native_->Detach();
    CMenuBase::RemoveAllItems(false);
}

int CMenuBase::AddCommandItem(DataModel::Objects::IConstAction* action, int ownershipMode,
                              const char* shortcut) {
    const int index = native_->AddItem(action->GetInfo().GetName(), shortcut, action);
    items_.push_back(std::make_unique<CItemData>(*this, index, action, ownershipMode));
    return index;
}

int CMenuBase::AddItem(const char* title, const char* shortcut) {
    return native_->AddItem(title, shortcut, nullptr);
}

int CMenuBase::AddSeparator() { return native_->AddSeparator(); }

int CMenuBase::AddSubMenu(IMenu* menu, int ownershipMode) {
    const int index = native_->AddSubMenu(menu->GetTitle(), menu->GetNativeMenu());
    items_.push_back(std::make_unique<CItemData>(*this, index, menu, ownershipMode));
    return index;
}

void CMenuBase::RemoveAllItems(bool recursive) {
    if (recursive)
        for (const auto& item : items_)
            if (item->subMenu.Get()) item->subMenu.Get()->RemoveAllItems(true);
    // The system lets go of the sub-menus before they die.
    native_->RemoveAllItems();
    for (const auto& item : items_)
        item->Disconnect();
    // One of them may be running.
    Core::DestroyLater(std::exchange(items_, {}));
}

void CMenuBase::CheckItem(int index, bool checked) { native_->CheckItem(index, checked); }
void CMenuBase::EnableItem(int index, bool enabled) { native_->EnableItem(index, enabled); }
NativeHandle CMenuBase::GetNativeMenu() const { return native_->GetHandle(); }

void CMenuBase::OnItemSelected(int index) {
    if (index < 0) return;
    for (const auto& item : items_) {
        if (item->index != index || !item->action.Get()) continue;
        const Core::CCallFromOutside choice(Core::CCallFromOutside::ByUser);
        // The action may destroy the menu.
        item->action.Get()->Execute();
        return;
    }
}

int CPopupMenu::TrackPopup(IWidget& widget, Core::C2DPoint point) {
    const std::shared_ptr<Private::INativeMenu> native = native_;
    return native->Track(widget.GetNativeHandle(), point);
}

} // namespace Brisk::GUI
