#pragma once

#include "core/EventListener.h"
#include "core/Update.h"
#include "gui/core/LightWidget.h"

// What a widget looks like follows from what happens to it. The values are the indexes of the images that its
// drawers show.
namespace Brisk::DataModel::GUIWidgets {

namespace PushableWidget {
enum class EStateValue : int32_t { Disabled, Normal, Focused, MouseOver, Pushed };
inline constexpr int StateCount = 5;
} // namespace PushableWidget

namespace InactiveWidget {
enum class EStateValue : int32_t { Disabled, Normal };
inline constexpr int StateCount = 2;
} // namespace InactiveWidget

// The state of a widget that can be pressed. A member of its widget.
class CPushableWidgetState : public virtual Core::TValue<PushableWidget::EStateValue>,
                             public virtual Core::IUpdate {
public:
    explicit CPushableWidgetState(GUI::ILightWidget& widget);

    void Update() override;
    // Set by the controls of the widget while they hold it, or by a skin, for the look alone. Being disabled
    // hides it.
    void SetPushed(bool pushed);
    bool IsPushed() const { return pushed_; }
    Core::IEventProvider& GetPushedChangedEvent() const { return pushedChangedEvent_; }

private:
    GUI::ILightWidget& widget_;
    bool pushed_ = false;
    mutable Core::CEventProvider pushedChangedEvent_;
    Core::TEventListener<CPushableWidgetState> widgetListener_{
        this, &CPushableWidgetState::Update, &widget_.GetStateValue().GetValueChangedEvent()};
};

// The state of a widget that only shows something. A member of its widget.
class CInactiveWidgetState : public virtual Core::TValue<InactiveWidget::EStateValue>,
                             public virtual Core::IUpdate {
public:
    explicit CInactiveWidgetState(GUI::ILightWidget& widget);

    void Update() override;

private:
    GUI::ILightWidget& widget_;
    Core::TEventListener<CInactiveWidgetState> widgetListener_{
        this, &CInactiveWidgetState::Update, &widget_.GetStateValue().GetValueChangedEvent()};
};

} // namespace Brisk::DataModel::GUIWidgets
