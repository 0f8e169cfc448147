#pragma once

#include "core/EventListener.h"
#include "datamodel/ProductInfo.h"
#include "gui/core/Window.h"
#include "skin/ui/GUISkinWindow.h"

namespace Brisk::AppEngine {

// The About window, which a skin file of its own fills and gives the size. The skin finds the product in the
// variables SOFTWARE_NAME, SOFTWARE_VERSION, SOFTWARE_COPYRIGHT and SOFTWARE_COMMENT, and closes the window
// with the action "CloseWindow".
//
//   CGUISkinAboutDialog about("Skins/about.xml");
//   about.SetProductInfo(info);
//   if (about.Create(owner)) about.RunModal();
//
// Create is false when the skin has faults, which the user was told.
class CGUISkinAboutDialog : public GUI::CWindow, private GUI::CWidgetEventsTarget {
public:
    explicit CGUISkinAboutDialog(const char* skinFile);

    // These two before Create.
    void SetProductInfo(const DataModel::Objects::IConstProductInfo& info) { productInfo_ = info; }
    // One more variable for the skin.
    void SetSkinVariable(const char* name, const char* value);

    bool Create(GUI::NativeHandle owner) override { return CreateUtilityDialog(owner); }
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

private:
    // Loads the skin.
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    // Ends the skin, whose view the system may keep for a while.
    void OnDestroy(const GUI::IEvent& event) override;
    void PostClose();
    void FollowSkinSize();

    Core::CCharString skinFile_;
    DataModel::Objects::CProductInfo productInfo_;
    Core::TCommand<CGUISkinAboutDialog> closeCommand_{this, &CGUISkinAboutDialog::PostClose};
    Core::TCommand<GUI::ISystemObject> destroyCommand_{this, &GUI::ISystemObject::Destroy};
    CGUISkinWindow skinWindow_;
    Core::TEventListener<CGUISkinAboutDialog> sizeListener_{this, &CGUISkinAboutDialog::FollowSkinSize,
                                                            &skinWindow_.GetSizeChangedEvent()};
};

} // namespace Brisk::AppEngine
