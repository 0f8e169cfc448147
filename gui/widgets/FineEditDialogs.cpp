/*
 * Runs the life of the small edit windows: OnCreate puts the text field into the window, gives it
 * the focus and only then connects the events that close it. Return and a focus lost by the field
 * close at once, a focus lost by the window closes through a posted command. The derived dialogs
 * supply the field and the title.
 */
#include "gui/widgets/FineEditDialogs.h"

#include "gui/layout/WidgetLayoutCell.h"

namespace Brisk::DataModel::GUIWidgets {

CSysFineEditDialog::CSysFineEditDialog(GUI::Widgets::CTextEditBoxBase& field)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()), field_(field) {}

CSysFineEditDialog::~CSysFineEditDialog() {
    // Disconnected first, so that a focus change during the destruction cannot call Close again.
    StopListening();
    Destroy();
}

// Also runs when nothing is connected: before the first opening and for a dialog that was never
// opened.
void CSysFineEditDialog::StopListening() {
    field_.GetFocusChangedEvent().DisconnectAll(&fieldFocusCommand_);
    GetFocusChangedEvent().DisconnectAll(&closeWhenInactiveCommand_);
    field_.GetConfirmEvent().DisconnectAll(&closeCommand_);
}

bool CSysFineEditDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    using Layout::ELayoutType;

    SetCloseOnEscape(true);
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    // The dialog may have been open before.
    StopListening();
    SetTitle(GetObjectName());
    GUI::IWidget* const content = GetContentWidget();
    // Failing here leaves no closing command connected, since StopListening has just run.
    if (!content || !field_.Create(*content)) return false;

    // The inner cell goes before the group that holds it.
    GUI::CWidgetLayoutCell root(*content, 0, 0, 2, ELayoutType::Horizontal);
    GUI::CWidgetLayoutCell cell(field_, 0, 0, 0, ELayoutType::Vertical);
    root.SetAutoSize(true);
    root.InsertCell(&cell, {}, 0);
    root.LayoutAt({});

    // The focus is set before the commands are connected, so that this change does not reach them.
    field_.SetFocus(true);
    field_.SelectAll();
    field_.GetFocusChangedEvent().Connect(fieldFocusCommand_);
    GetFocusChangedEvent().Connect(closeWhenInactiveCommand_);
    field_.GetConfirmEvent().Connect(closeCommand_);
    return true;
}

// The event comes for a focus gained as well; only a loss closes.
void CSysFineEditDialog::OnFieldFocusChanged() {
    if (!field_.HasFocus()) Close();
}

// Later: the system is still busy with the change.
void CSysFineEditDialog::OnFocusChanged() {
    if (HasFocus()) return;
    GetThreadInvoker().Post(new Core::TCommand<CSysFineEditDialog>(this, &CSysFineEditDialog::Close), true);
}

// Keeps the field on the parameter that the control handles now; otherwise typing would still
// change the previous one.
void CGUISysParamFineEditDialog::OnParameterChanged() {
    GetHeld().GetHeld().Connect(source_.GetControlledParam());
}

void CGUISysStringFineEditDialog::SetEditWidth(int32_t width) {
    GetHeld().SetSize({width, GetHeld().GetSize().height});
}

} // namespace Brisk::DataModel::GUIWidgets
