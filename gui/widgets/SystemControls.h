#pragma once

#include "core/EventListener.h"
#include "core/Lifetime.h"
#include "datamodel/controls/ParamControl.h"
#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"

// The system's controls on a parameter, which outlives them unless the control is connected to another one
// first. What the user does is one gesture on the parameter.
namespace Brisk::DataModel::GUIWidgets {

// Checked in the upper half of the range.
class CGUISysParamCheckBox : public GUI::Widgets::CCheckBoxBase {
public:
    explicit CGUISysParamCheckBox(Objects::ICaptureParam& param) : control_(param) {}

    Controls::CParamControl& GetParamControl() { return control_; }
    // Takes over the value of the parameter as well.
    void InvalidateAll() override;
    GUI::IButtonEventsHandler& GetEventsHandler() override { return handler_; }

private:
    class CGUISysParamCheckBoxEventsHandler : public GUI::IButtonEventsHandler {
    public:
        explicit CGUISysParamCheckBoxEventsHandler(CGUISysParamCheckBox& owner) : owner_(owner) {}
        void OnClick() override;

    private:
        CGUISysParamCheckBox& owner_;
    };

    Controls::CParamControl control_;
    Core::TEventListener<GUI::IWidgetBase> positionListener_{this, &GUI::IWidgetBase::InvalidateAll,
                                                             &control_.GetPositionChangedEvent()};
    CGUISysParamCheckBoxEventsHandler handler_{*this};
    // Every change of the parameter may end the widget.
    Core::CLifetime lifetime_;
};

// The items, which the owner adds, divide the range evenly from the first to the last.
class CGUISysParamDropDownList : public GUI::Widgets::CDropDownListWidgetBase {
public:
    explicit CGUISysParamDropDownList(Objects::ICaptureParam& param) : control_(param) {}

    Controls::CParamControl& GetParamControl() { return control_; }
    // Returns the index of the new item, -1 when there is none.
    int AddItem(const char* text);
    // Takes over the value of the parameter as well.
    void InvalidateAll() override;
    GUI::IDropDownListEventsHandler& GetEventsHandler() override { return handler_; }

private:
    class CGUISysParamDropDownListEventsHandler : public GUI::IDropDownListEventsHandler {
    public:
        explicit CGUISysParamDropDownListEventsHandler(CGUISysParamDropDownList& owner) : owner_(owner) {}
        void OnBeginSelect() override;
        void OnSelect(int index) override;
        void OnEndSelect() override;

    private:
        CGUISysParamDropDownList& owner_;
    };

    void ShowValue();

    Controls::CParamControl control_;
    Core::TEventListener<GUI::IWidgetBase> positionListener_{this, &GUI::IWidgetBase::InvalidateAll,
                                                             &control_.GetPositionChangedEvent()};
    CGUISysParamDropDownListEventsHandler handler_{*this};
    Core::CLifetime lifetime_;
};

} // namespace Brisk::DataModel::GUIWidgets
