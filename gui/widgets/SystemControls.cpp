/*
 * Keeps a system check box and a drop-down list in step with a parameter in both directions.
 * Position changes reach InvalidateAll through a listener, which takes over the value before
 * repainting; user events write the position back inside a capture.
 */
#include "gui/widgets/SystemControls.h"

#include "gui/widgets/ParamGesture.h"

namespace Brisk::DataModel::GUIWidgets {

void CGUISysParamCheckBox::InvalidateAll() {
    // A position of exactly 0.5 counts as unchecked.
    const bool checked = control_.GetPosition() > 0.5;
    if (IsChecked() != checked) SetChecked(checked);
    CCheckBoxBase::InvalidateAll();
}

void CGUISysParamCheckBox::CGUISysParamCheckBoxEventsHandler::OnClick() {
    Controls::CParamControl& control = owner_.control_;
    // Read before the steps run, as a position change calls InvalidateAll, which may set the box
    // back to the parameter's old value.
    const double position = owner_.IsChecked() ? 1 : 0;
    // Hosts record the gesture from the value that the parameter had.
    RunSteps(
        owner_.lifetime_, [&] { control.BeginCapture(); },
        [&] { control.SetPosition(control.GetPosition()); }, [&] { control.SetPosition(position); },
        [&] { control.EndCapture(); });
}

int CGUISysParamDropDownList::AddItem(const char* text) {
    const int index = CDropDownListWidgetBase::AddItem(text);
    // Another item changes the division of the range: position 0.5 is index 1 of 3 items, but
    // index 2 of 5.
    ShowValue();
    return index;
}

void CGUISysParamDropDownList::InvalidateAll() {
    ShowValue();
    CDropDownListWidgetBase::InvalidateAll();
}

void CGUISysParamDropDownList::ShowValue() {
    const int count = GetItemsCount();
    if (count > 0) SetSelectedIndex(Round((count - 1) * control_.GetPosition()));
}

void CGUISysParamDropDownList::CGUISysParamDropDownListEventsHandler::OnBeginSelect() {
    owner_.control_.BeginCapture();
}

void CGUISysParamDropDownList::CGUISysParamDropDownListEventsHandler::OnSelect(int index) {
    const int count = owner_.GetItemsCount();
    // Inverts ShowValue: index 1 of 5 items gives 1 / 4 = 0.25. A single item gets 0, which avoids
    // a division by zero.
    const double position = count > 1 ? static_cast<double>(index) / (count - 1) : 0;
    RunSteps(
        owner_.lifetime_, [&] { owner_.control_.SetPosition(position); },
        [&] { owner_.control_.EndCapture(); });
}

void CGUISysParamDropDownList::CGUISysParamDropDownListEventsHandler::OnEndSelect() {
    owner_.control_.EndCapture();
}

} // namespace Brisk::DataModel::GUIWidgets
