#pragma once

#include "core/EventListener.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgetBase.h"
#include "gui/widgets/MenuAction.h"
#include "gui/widgets/PushControls.h"
#include "gui/widgets/StateGraphics.h"

#include <type_traits>

// Everything that is pressed. Each kind comes with images, and invisible, to be laid over a part of a larger
// picture; the layout then gives the size of the place that takes the mouse.
namespace Brisk::DataModel::GUIWidgets {

// What all of them are made of: the control of a parameter or action, the state, a drawer and what the user
// does with them. The object outlives the widget, or the control is connected to another one first.
template <class Control, class Object, class Drawer, class UserControl>
class TPushWidget : public GUI::CLightWidget {
public:
    ~TPushWidget() override { DisconnectGraphics(); }

    CPushableWidgetState& GetPushableState() { return state_; }
    using CLightWidget::GetGraphics;
    Drawer& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return userControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return userControl_; }

protected:
    explicit TPushWidget(Object& object)
        : control_(object),
          state_(*this),
          graphics_(MakeDrawer()),
          userControl_(CLightWidget::GetMouseTarget(), CLightWidget::GetKeyboardTarget(), *this, control_,
                       state_) {
        SetFocusOnMouseOver(true);
        ConnectGraphics();
    }

    Control control_;
    CPushableWidgetState state_;
    Drawer graphics_;
    UserControl userControl_;

private:
    Drawer MakeDrawer() {
        if constexpr (std::is_constructible_v<Drawer, Control&, CPushableWidgetState&>)
            return Drawer(control_, state_);
        else if constexpr (std::is_constructible_v<Drawer, CPushableWidgetState&>)
            return Drawer(state_);
        else
            return Drawer();
    }
};

template <class Drawer, class UserControl>
class TParamPushWidget
    : public TPushWidget<Controls::CParamControl, Objects::ICaptureParam, Drawer, UserControl> {
public:
    Controls::CParamControl& GetParamControl() { return this->control_; }

protected:
    using TPushWidget<Controls::CParamControl, Objects::ICaptureParam, Drawer, UserControl>::TPushWidget;
};

// Moves a parameter on by one position with each press. The one with images shows the parameter as a frame of
// a film strip, whose frame count is the number of positions; the invisible one takes them all.
template <class Drawer>
class TParamButton : public TParamPushWidget<Drawer, CButtonUserControl> {
public:
    explicit TParamButton(Objects::ICaptureParam& param)
        : TParamPushWidget<Drawer, CButtonUserControl>(param) {}

    // Whether the first position follows the last.
    void SetLoop(bool loop) { this->userControl_.SetLoop(loop); }
    bool GetLoop() const { return this->userControl_.GetLoop(); }
    // A click with this key held brings back the default.
    void SetResetModifierKey(GUI::EModifier key) { this->userControl_.SetResetModifierKey(key); }
};

// Switches a parameter on for as long as it is held.
template <class Drawer>
class TParamToggleSwitch : public TParamPushWidget<Drawer, CToggleSwitchUserControl> {
public:
    explicit TParamToggleSwitch(Objects::ICaptureParam& param)
        : TParamPushWidget<Drawer, CToggleSwitchUserControl>(param) {
        this->control_.SetPositionsCount(2);
    }
};

// Runs an action, and is enabled as the action is.
template <class Drawer>
class TActionButton
    : public TPushWidget<Controls::CActionControl, Objects::IConstAction, Drawer, CActionButtonUserControl> {
    using CBase =
        TPushWidget<Controls::CActionControl, Objects::IConstAction, Drawer, CActionButtonUserControl>;

public:
    explicit TActionButton(Objects::IConstAction& action) : CBase(action) { OnActionEnableChanged(); }

    Controls::CActionControl& GetActionControl() { return this->control_; }
    void SetExecuteOnMouseDown(bool onMouseDown) { this->userControl_.SetExecuteOnMouseDown(onMouseDown); }

private:
    void OnActionEnableChanged() { this->Enable(this->control_.IsEnabled()); }

    Core::TEventListener<TActionButton> enableListener_{this, &TActionButton::OnActionEnableChanged,
                                                        &this->control_.GetEnableChangedEvent()};
};

// Opens a menu with all values of a parameter.
template <class Drawer>
class TParamMenuButton : private Core::TRefHolder<CDropDownListButtonAction>, public TActionButton<Drawer> {
public:
    explicit TParamMenuButton(Objects::ICaptureParam& param)
        : TRefHolder(param), TActionButton<Drawer>(GetHeld()) {
        GetHeld().SetOwner(*this);
    }
    ~TParamMenuButton() override { this->DisconnectGraphics(); }

    Controls::CParamControl& GetParamControl() { return GetHeld().GetParamControl(); }
    // Writes the entries of the menu.
    Controls::CParamTextViewer& GetTextViewer() { return GetHeld().GetTextViewer(); }

    GUI::IMouseTarget& GetMouseTarget() override { return menuControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return menuControl_; }

private:
    CSkinParamDropDownUserControl menuControl_{this->userControl_, this->userControl_, GetParamControl()};
};

using CGUIImageParamButton = TParamButton<CParamKnobGraphics>;
using CGUIImageParamToggleSwitch = TParamToggleSwitch<CPushableImageWidgetGraphics>;
using CGUIImageActionButton = TActionButton<CPushableImageWidgetGraphics>;
using CGUIImageParamDropDownList = TParamMenuButton<CPushableImageWidgetGraphics>;

using CGUIInvisibleParamButton = TParamButton<Graphics::C2DEmptyGraphics>;
using CGUIInvisibleParamToggleSwitch = TParamToggleSwitch<Graphics::C2DEmptyGraphics>;
using CGUIInvisibleActionButton = TActionButton<Graphics::C2DEmptyGraphics>;
using CGUIInvisibleParamDropDownList = TParamMenuButton<Graphics::C2DEmptyGraphics>;

} // namespace Brisk::DataModel::GUIWidgets
