#include "core/EventListener.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Menu.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

namespace Brisk::AppEngine {

namespace {

using Attributes = Containers::IConstNamedAttributes;
using DataModel::Objects::IConstCaptureParam;

// Checks an item of a menu while a parameter is not 0.
class CMenuItemCheckListener : public virtual Core::IDisconnect {
public:
    CMenuItemCheckListener(const IConstCaptureParam& param, GUI::IMenu& menu, int item)
        : param_(param), menu_(menu), item_(item) {
        Update();
    }

    void Disconnect() override { listener_.Stop(); }

private:
    void Update() { menu_.CheckItem(item_, param_.GetValue() != 0); }

    const IConstCaptureParam& param_;
    GUI::IMenu& menu_;
    int item_;
    Core::TEventListener<CMenuItemCheckListener> listener_{this, &CMenuItemCheckListener::Update,
                                                           &param_.GetValueChangedEvent()};
};

} // namespace

// A popup menu and what it belongs to, over which it opens.
class CPopupMenuWidget : public virtual GUI::IChildCreate, public virtual Core::IDisconnect {
public:
    bool CreateInWindow(GUI::IWindow& window) override { return SetParent(nullptr, nullptr, &window); }
    bool CreateOnParent(GUI::IWidget& parent) override { return SetParent(nullptr, &parent, nullptr); }
    bool CreateOnLightWidget(GUI::ILightWidget& parent) override {
        return SetParent(&parent, nullptr, nullptr);
    }
    // Empties the menu, which shows objects of the model.
    void Disconnect() override {
        for (const auto& check : checks_)
            check->Disconnect();
        menu_.RemoveAllItems(true);
    }

    GUI::IMenu& GetMenu() { return menu_; }
    // For an item of this menu or of one below it. The result stays here.
    Core::IDisconnect& AddCheck(const IConstCaptureParam& param, GUI::IMenu& menu, int item) {
        checks_.push_back(std::make_unique<CMenuItemCheckListener>(param, menu, item));
        return *checks_.back();
    }

    // The skin may be gone afterwards.
    void Show() {
        if (GUI::IWidget* const widget = GetWidget())
            menu_.TrackPopup(*widget, GUI::GUIUtils::GetMousePosition());
    }

private:
    bool SetParent(GUI::ILightWidget* lightWidget, GUI::IWidget* widget, GUI::IWindow* window) {
        lightParent_ = lightWidget;
        nativeParent_ = widget;
        windowParent_ = window;
        return true;
    }
    GUI::IWidget* GetWidget() const {
        if (lightParent_) return lightParent_->GetHostWidget();
        return windowParent_ ? windowParent_->GetContentWidget() : nativeParent_;
    }

    GUI::CPopupMenu menu_;
    std::vector<std::unique_ptr<CMenuItemCheckListener>> checks_;
    GUI::ILightWidget* lightParent_ = nullptr;
    GUI::IWidget* nativeParent_ = nullptr;
    GUI::IWindow* windowParent_ = nullptr;
};

// Makes an item once the actions exist. Items run in the order of the skin, so those of a sub-menu find it.
class CMenuItemConnect : public virtual Core::TIReturnCommand<bool> {
public:
    // The parent item may be null.
    CMenuItemConnect(CSkinModelFactory& factory, const Attributes& attributes, CPopupMenuWidget& popup,
                     CMenuItemConnect* parent)
        : factory_(factory),
          name_(attributes.GetValue("name")),
          actionId_(attributes.GetValue("action_id")),
          checkedParamId_(attributes.GetValue("checked_param_id")),
          popup_(popup),
          parent_(parent) {
        if (parent) parent->hasChildren_ = true;
    }

    bool Execute() override {
        GUI::IMenu* const menu = parent_ ? parent_->subMenu_ : &popup_.GetMenu();
        if (!menu) return true;
        bool ok = true;
        const int item = AddItem(*menu, ok);
        return CheckItem(*menu, item) && ok;
    }

private:
    template <class I>
    I* Find(const Core::CCharString& id) const {
        return ISkinDynamicObjectsDictionary::GetTypedObject<I>(factory_.GetDictionary(), id.GetString(),
                                                                true);
    }

    int AddItem(GUI::IMenu& menu, bool& ok) {
        if (hasChildren_) {
            subMenu_ = new GUI::CMenu(name_.GetString());
            return menu.AddSubMenu(subMenu_, 1);
        }
        if (actionId_.IsEmpty()) return menu.AddItem(name_.GetString());
        auto* const action = Find<DataModel::Objects::IConstAction>(actionId_);
        ok = action;
        if (!action) return menu.AddItem("Action Not Found");
        factory_.AddItemFollower(popup_, actionId_.GetString());
        return menu.AddCommandItem(action, 0);
    }

    bool CheckItem(GUI::IMenu& menu, int item) {
        if (checkedParamId_.IsEmpty()) return true;
        const auto* const param = Find<IConstCaptureParam>(checkedParamId_);
        if (!param || item == -1) return false;
        factory_.AddItemFollower(popup_.AddCheck(*param, menu, item), checkedParamId_.GetString());
        return true;
    }

    CSkinModelFactory& factory_;
    Core::CCharString name_;
    Core::CCharString actionId_;
    Core::CCharString checkedParamId_;
    CPopupMenuWidget& popup_;
    CMenuItemConnect* parent_;
    bool hasChildren_ = false;
    // The menu's that it was added to.
    GUI::CMenu* subMenu_ = nullptr;
};

namespace {

bool BeginPopupMenu(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    if (ui.GetElementState().popupMenu)
        return ui.GetModelFactory().Fail("Cannot instantiate a popup menu within another");
    auto* const popup = new CPopupMenuWidget();
    ui.GetElementState().popupMenu = popup;
    ui.GetModel().AddDisconnect(popup, 1);
    ui.QueueOpenWindow(*popup);
    ui.PublishAction(attributes, "Popup", attributes.GetValue("name"),
                     new Core::TCommand<CPopupMenuWidget>(popup, &CPopupMenuWidget::Show));
    return true;
}

bool BeginMenuItem(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    CSkinUIElementsHandler::CElementState& state = ui.GetElementState();
    if (!state.popupMenu)
        return ui.GetModelFactory().Fail("Cannot instantiate a menu item outside of a menu");
    state.menuItem = new CMenuItemConnect(ui.GetModelFactory(), attributes, *state.popupMenu, state.menuItem);
    ui.GetModelFactory().AddLinkCommand(state.menuItem);
    return true;
}

const CUIElements elements{
    {"POPUP_MENU", BeginPopupMenu, "", CUIElement::OuterText},
    {"MENU_ITEM", BeginMenuItem, "action_id;action;checked_param_id", CUIElement::OuterText}};

} // namespace
} // namespace Brisk::AppEngine
