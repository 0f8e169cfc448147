#pragma once

#include "core/Enable.h"
#include "core/Holder.h"
#include "core/Lifetime.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/controls/ParamControl.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "gui/core/InputTargets.h"
#include "gui/core/LightWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Shows a menu with all positions of a parameter, the current one checked, and sets the chosen one. From the
// menu's opening to its end it is one gesture.
class CDropDownListButtonAction : public Core::CEnable, public virtual Objects::IConstAction {
public:
    explicit CDropDownListButtonAction(Objects::ICaptureParam& param);

    // The menu opens over the middle of this widget; without one, or outside of a window, not at all.
    void SetOwner(GUI::ILightWidget& owner) { owner_ = &owner; }

    const Objects::IConstActionInfo& GetInfo() const override { return info_; }
    // Runs messages until the menu has closed. The action may be gone afterwards.
    void Execute() override;

    Controls::CParamControl& GetParamControl() { return control_; }
    Controls::CParamTextViewer& GetTextViewer() { return textViewer_; }

private:
    Objects::CActionInfo info_;
    // Takes one value after the other to have it written as text.
    Objects::CCaptureParam local_;
    GUI::ILightWidget* owner_ = nullptr;
    Controls::CParamControl control_;
    Controls::CParamTextViewer textViewer_{local_};
    Core::CLifetime lifetime_;
};

// Brings back the default with a right click or 'd', before the button sees them.
class CSkinParamDropDownUserControl : public GUI::CMouseTarget, public GUI::CKeyboardTarget {
public:
    CSkinParamDropDownUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                                  Controls::IParamControl& control);

    void OnRightClick(const GUI::IMouseEvent& event) override;
    void OnKeyDown(const GUI::IKeyEvent& event) override;
    bool WantsKey(const GUI::IKeyEvent& event) override;

private:
    static bool IsResetKey(const GUI::IKeyEvent& event);

    Controls::IParamControl& control_;
    Core::CLifetime lifetime_;
};

} // namespace Brisk::DataModel::GUIWidgets
