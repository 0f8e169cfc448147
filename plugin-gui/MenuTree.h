#pragma once

#include "core/containers/Folder.h"
#include "gui/dialogs/MenuItems.h"

namespace Brisk::Audio::Plugin {

// An item for what is not there.
inline void AddEmptyItem(GUI::IMenu& menu) { menu.EnableItem(menu.AddItem("(None)"), false); }

// A tree of anything with a name: folders become sub-menus, and items run `choose` with a copy of what they
// stand for.
template <class Item, class Choose>
void AddFolderItems(GUI::IMenu& menu, const Containers::IFolder<Item>& folder, Choose choose) {
    for (int i = 0; i < folder.GetFolders().GetCount(); ++i) {
        const Containers::IFolder<Item>& subFolder = folder.GetFolders().GetAt(i);
        auto* const subMenu = new GUI::CMenu(subFolder.GetName());
        if (subFolder.GetFolders().GetCount() + subFolder.GetItems().GetCount() == 0) AddEmptyItem(*subMenu);
        AddFolderItems(*subMenu, subFolder, choose);
        menu.AddSubMenu(subMenu, 1);
    }
    for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
        const Item& item = folder.GetItems().GetAt(i);
        AddMenuItem(menu, item.name.c_str(), [choose, item] { choose(item); });
    }
}

} // namespace Brisk::Audio::Plugin
