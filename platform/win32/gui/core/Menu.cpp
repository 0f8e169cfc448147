#include "platform/win32/gui/core/Menu.h"

#include "gui/core/Menu.h"
#include "gui/core/Native.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/Application.h"

#include <cctype>
#include <map>
#include <vector>

namespace Brisk::GUI::Private {

namespace {

class CNativeMenu : public INativeMenu, public std::enable_shared_from_this<CNativeMenu> {
public:
    CNativeMenu(CMenuBase& owner, bool popup)
        : owner_(&owner), menu_(popup ? CreatePopupMenu() : CreateMenu()) {
        MENUINFO info{};
        info.cbSize = sizeof info;
        info.fMask = MIM_STYLE;
        info.dwStyle = MNS_NOTIFYBYPOS;
        SetMenuInfo(menu_, &info);
        GetMenus()[menu_] = this;
    }
    ~CNativeMenu() override {
        RemoveAllItems();
        GetMenus().erase(menu_);
        DestroyMenu(menu_);
    }

    // Null for a menu that is none of ours.
    static std::shared_ptr<CNativeMenu> Find(HMENU menu) {
        const auto found = GetMenus().find(menu);
        return found == GetMenus().end() ? nullptr : found->second->shared_from_this();
    }
    void Tell(int index) const {
        if (owner_) owner_->OnItemSelected(index);
    }

    NativeHandle GetHandle() const override { return menu_; }

    int AddItem(const char* title, const char* shortcut, Core::ICommand* command) override {
        std::string text = title ? title : "";
        const std::string key = shortcut ? shortcut : "";
        CApplication* const application = CApplication::Get();
        if (!key.empty() && !command) {
            text += "\tCtrl+" + key;
        } else if (!key.empty() && application) {
            const auto character = static_cast<unsigned char>(key[0]);
            accelerators_.push_back(application->AddAccelerator(key[0], command));
            text += std::isupper(character) ? "\tCtrl+Shift+" : "\tCtrl+";
            text += static_cast<char>(std::toupper(character));
        }
        return Insert(text.c_str(), 0, nullptr);
    }
    int AddSeparator() override { return Insert(nullptr, MFT_SEPARATOR, nullptr); }
    int AddSubMenu(const char* title, NativeHandle menu) override {
        return Insert(title, 0, static_cast<HMENU>(menu));
    }

    // Also ends a menu that is shown.
    void RemoveAllItems() override {
        if (isShown_) EndMenu();
        // Sub-menus stay with their own objects.
        for (int i = GetMenuItemCount(menu_) - 1; i >= 0; --i)
            RemoveMenu(menu_, static_cast<UINT>(i), MF_BYPOSITION);
        CApplication* const application = CApplication::Get();
        for (const int accelerator : std::exchange(accelerators_, {}))
            if (application) application->RemoveAccelerator(accelerator);
    }

    void CheckItem(int index, bool checked) override { SetState(index, MFS_CHECKED, checked); }
    void EnableItem(int index, bool enabled) override {
        SetState(index, MFS_DISABLED | MFS_GRAYED, !enabled);
    }

    int Track(NativeHandle widget, Core::C2DPoint screenPoint) override {
        const auto owner = static_cast<HWND>(widget);
        isShown_ = true;
        const HWND lastOwner = std::exchange(shownOver, owner);
        TrackPopupMenu(menu_, TPM_RIGHTBUTTON, screenPoint.x, screenPoint.y, 0, owner, nullptr);
        shownOver = lastOwner;
        isShown_ = false;
        // The choice waits in the queue, unless the owner has gone.
        MSG message{};
        if (!IsWindow(owner) || !PeekMessageA(&message, owner, WM_MENUCOMMAND, WM_MENUCOMMAND, PM_REMOVE))
            return -1;
        // The host is to end, which comes whatever one asks for.
        if (message.message == WM_QUIT)
            PostQuitMessage(static_cast<int>(message.wParam));
        else if (HandleMenuCommand(message))
            return static_cast<int>(message.wParam);
        else
            DispatchMessageA(&message);
        return -1;
    }

    void Detach() override { owner_ = nullptr; }

    static void EndOver(HWND window) {
        if (window && shownOver == window) EndMenu();
    }

private:
    // The owner of the menu that is shown.
    static inline HWND shownOver = nullptr;

    static std::map<HMENU, CNativeMenu*>& GetMenus() {
        static std::map<HMENU, CNativeMenu*> menus;
        return menus;
    }

    int Insert(const char* title, UINT type, HMENU subMenu) const {
        const int index = GetMenuItemCount(menu_);
        std::wstring text = System::GetWideText(System::GetLabelText(title).c_str());
        MENUITEMINFOW item{};
        item.cbSize = sizeof item;
        item.fMask = MIIM_FTYPE | MIIM_ID | (title ? MIIM_STRING : 0) | (subMenu ? MIIM_SUBMENU : 0);
        item.fType = type;
        item.wID = static_cast<UINT>(index) + 1;
        item.hSubMenu = subMenu;
        item.dwTypeData = text.data();
        return InsertMenuItemW(menu_, static_cast<UINT>(index), true, &item) ? index : -1;
    }

    void SetState(int index, UINT bits, bool on) const {
        MENUITEMINFOW item{};
        item.cbSize = sizeof item;
        item.fMask = MIIM_STATE;
        if (index < 0 || !GetMenuItemInfoW(menu_, static_cast<UINT>(index), true, &item)) return;
        item.fState = on ? item.fState | bits : item.fState & ~bits;
        SetMenuItemInfoW(menu_, static_cast<UINT>(index), true, &item);
    }

    CMenuBase* owner_;
    const HMENU menu_;
    bool isShown_ = false;
    std::vector<int> accelerators_;
};

} // namespace

bool HandleMenuCommand(const MSG& message) {
    const auto menu = message.message == WM_MENUCOMMAND
                          ? CNativeMenu::Find(reinterpret_cast<HMENU>(message.lParam))
                          : nullptr;
    if (menu) menu->Tell(static_cast<int>(message.wParam));
    return menu != nullptr;
}

std::shared_ptr<INativeMenu> CreateNativeMenu(CMenuBase& menu, const char*, bool popup) {
    return std::make_shared<CNativeMenu>(menu, popup);
}

void EndNativeMenuOver(NativeHandle widget) { CNativeMenu::EndOver(static_cast<HWND>(widget)); }

} // namespace Brisk::GUI::Private
