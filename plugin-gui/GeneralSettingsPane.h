#pragma once

#include "core/EventListener.h"
#include "core/Value.h"
#include "datamodel/CaptureValues.h"
#include "gui/core/Button.h"
#include "gui/core/ScrollablePane.h"
#include "gui/core/TextEditBox.h"
#include "plugin-gui/Form.h"

#include <optional>

namespace Brisk::Audio::Plugin {

// The page of the settings dialog for the skin and for how often output values are shown. The values change
// as the user edits; they outlive the pane.
class CGeneralSettingsPane : public GUI::Widgets::CScrollablePane, private GUI::CWidgetEventsTarget {
public:
    // Without one of the last two there is no row for it.
    CGeneralSettingsPane(DataModel::CCaptureText& skinFile, Core::TValue<bool>* usesGlobalSkin,
                         Core::TValue<double>* refreshRate);
    ~CGeneralSettingsPane() override { Destroy(); }

    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

    virtual bool BuildContent();
    virtual void ClearContent();

private:
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void Browse();

    DataModel::CCaptureText& skinFile_;
    // Null without the value.
    std::unique_ptr<IWrappedParam> usesGlobalSkin_;
    std::unique_ptr<IWrappedParam> refreshRate_;
    CForm form_;
    GUI::Widgets::CTextEditBoxBase skinFileBox_{skinFile_};
    GUI::Widgets::CButton browseButton_;
    std::optional<CDisablingLink> globalSkinLink_;
    Core::TEventListener<CGeneralSettingsPane> browseListener_{this, &CGeneralSettingsPane::Browse,
                                                               &browseButton_.GetClickEvent()};
};

} // namespace Brisk::Audio::Plugin
