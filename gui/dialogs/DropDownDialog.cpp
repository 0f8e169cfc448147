/*
 * Lets the user pick one of several texts in a modal dialog. The texts gather in items_ and become
 * list entries in OnCreate, so a dialog created again fills its list anew. ShowModal waits in
 * RunModal; a button click runs Close, which stores the result and destroys the window, and
 * ShowModal then hands the result out.
 */
#include "gui/dialogs/DropDownDialog.h"

#include "gui/layout/WidgetLayoutCell.h"

#include <algorithm>

namespace Brisk::GUI::Dialogs {

// CWindow's own handler is named explicitly, since the virtual GetEventsTarget gives this dialog
// itself.
CDropDownDialog::CDropDownDialog() : CWidgetEventsTarget(CWindow::GetEventsTarget()) {
    GetDefaultButtonManager().AddButton(&okButton_);
    GetDefaultButtonManager().AddButton(&cancelButton_);
    okButton_.GetClickEvent().Connect(okCommand_);
    cancelButton_.GetClickEvent().Connect(cancelCommand_);
    SetCloseOnEscape(true);
}

void CDropDownDialog::SetText(const char* text) { label_.GetText().SetValue(text); }
void CDropDownDialog::AddItem(const char* text) { items_.emplace_back(text); }

bool CDropDownDialog::ShowModal(int& selected) {
    // Reset before waiting: when the window goes without a call of Close, the answer is false and
    // -1.
    accepted_ = false;
    selected_ = -1;
    RunModal();
    selected = selected_;
    return accepted_;
}

void CDropDownDialog::Close(bool accepted) {
    accepted_ = accepted;
    // Read before Destroy, while the list still has its window.
    selected_ = list_.GetSelectedIndex();
    Destroy();
}

bool CDropDownDialog::OnCreate(const IWindowCreateEvent&) {
    using Core::Align::EHAlign;
    using Layout::ELayoutType;

    IWidget* const content = GetContentWidget();
    if (!content) return false;

    int longest = 0;
    for (const Core::CCharString& item : items_)
        longest = std::max(longest, item.GetLength());
    list_.Create(*content);
    list_.ReserveItems(static_cast<int>(items_.size()), longest);
    for (const Core::CCharString& item : items_)
        list_.AddItem(item.GetString());
    list_.SetSelectedIndex(0);

    okButton_.Create(*content);
    cancelButton_.Create(*content);
    labelHost_.Create(*content);
    GetDefaultButtonManager().SetDefaultButton(&okButton_);
    okButton_.SetText("Ok");
    cancelButton_.SetText("Cancel");

    // The cells go before the groups that hold them.
    CWidgetLayoutCell root(*content, 20, 10, 5, ELayoutType::Vertical);
    Layout::CGroupLayoutCell gap(0, 0, 0, 0, 0, ELayoutType::Vertical);
    Layout::CGroupLayoutCell buttons(0, 0, 0, 0, 10, ELayoutType::Horizontal);
    CWidgetLayoutCell label(labelHost_, 0, 0, 0, ELayoutType::Vertical);
    CWidgetLayoutCell list(list_, 0, 0, 0, ELayoutType::Vertical);
    CWidgetLayoutCell ok(okButton_, 0, 0, 0, ELayoutType::Vertical);
    CWidgetLayoutCell cancel(cancelButton_, 0, 0, 0, ELayoutType::Vertical);
    root.SetAutoSize(true);
    root.InsertCell(&label, {}, 0);
    root.InsertCell(&list, {}, 0)->SetWidthFraction(1);
    root.InsertCell(&gap, {}, 0);
    root.InsertCell(&buttons, {}, 0)->SetHAlign(EHAlign::Right);
    buttons.InsertCell(&ok, {}, 0);
    buttons.InsertCell(&cancel, {}, 0);
    // The cells live only until OnCreate returns, so the layout is computed once, here. Centring
    // comes after it because it depends on the final size.
    root.LayoutAt({});
    CenterOnScreen();

    list_.SetFocus(true);
    return true;
}

} // namespace Brisk::GUI::Dialogs
