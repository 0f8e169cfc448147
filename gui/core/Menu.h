#pragma once

#include "core/Ownership.h"
#include "datamodel/Action.h"
#include "gui/core/NativeHandle.h"
#include "gui/core/Object.h"

#include <memory>
#include <vector>

namespace Brisk::GUI {

namespace Private {
class INativeMenu;
}

// Items are only appended, and removed all together. They count from 0, separators and sub-menus included; -1
// stands for an item that could not be made.
class IMenu {
public:
    virtual ~IMenu() = default;
    virtual const char* GetTitle() const = 0;
    // Shows the action's name, runs it and is enabled as it is. With mode 1 the action belongs to the menu.
    // The shortcut is one character, upper case with Shift, or nothing.
    virtual int AddCommandItem(DataModel::Objects::IConstAction* action, int ownershipMode,
                               const char* shortcut = "") = 0;
    // Does nothing but being chosen.
    virtual int AddItem(const char* title, const char* shortcut = "") = 0;
    virtual int AddSeparator() = 0;
    virtual int AddSubMenu(IMenu* menu, int ownershipMode) = 0;
    // The sub-menus' items go first when `recursive` is set.
    virtual void RemoveAllItems(bool recursive) = 0;
    virtual void CheckItem(int index, bool checked) = 0;
    virtual void EnableItem(int index, bool enabled) = 0;
    virtual NativeHandle GetNativeMenu() const = 0;
};

class CMenuBase : public virtual IMenu {
public:
    CMenuBase(const CMenuBase&) = delete;
    CMenuBase& operator=(const CMenuBase&) = delete;
    ~CMenuBase() override;

    const char* GetTitle() const override { return title_.GetString(); }
    int AddCommandItem(DataModel::Objects::IConstAction* action, int ownershipMode,
                       const char* shortcut = "") override;
    int AddItem(const char* title, const char* shortcut = "") override;
    int AddSeparator() override;
    int AddSubMenu(IMenu* menu, int ownershipMode) override;
    void RemoveAllItems(bool recursive) override;
    void CheckItem(int index, bool checked) override;
    void EnableItem(int index, bool enabled) override;
    NativeHandle GetNativeMenu() const override;

    // The system's half calls it for every choice.
    virtual void OnItemSelected(int index);

protected:
    CMenuBase(const char* title, bool popup);

    const std::shared_ptr<Private::INativeMenu> native_;

private:
    struct CItemData;

    Core::CCharString title_;
    std::vector<std::unique_ptr<CItemData>> items_;
};

// A sub-menu, or a menu in the menu bar of a program.
class CMenu : public CMenuBase {
public:
    explicit CMenu(const char* title) : CMenuBase(title, false) {}
};

class CPopupMenu : public CMenuBase {
public:
    CPopupMenu() : CMenuBase("", true) {}

    // Shows the menu at a point of the screen until the user has chosen or dismissed it. Returns the chosen
    // item's index in its menu, which may be a sub-menu, after its action ran, or -1. Messages are served
    // meanwhile and the action may do anything: the widget and this menu may be gone afterwards.
    int TrackPopup(IWidget& widget, Core::C2DPoint point);
};

} // namespace Brisk::GUI
