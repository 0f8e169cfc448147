#pragma once

#include "core/CharString.h"
#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"
#include "gui/core/Window.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/light/LightWidgets.h"

#include <vector>

namespace Brisk::GUI::Dialogs {

// Asks for one of several texts. Set up, created on an owner, shown; may be created and shown again.
class CDropDownDialog : public CWindow, private CWidgetEventsTarget {
public:
    CDropDownDialog();
    bool Create(NativeHandle owner) override { return CreateDialogWindow(owner); }

    // The line above the list.
    void SetText(const char* text);
    void AddItem(const char* text);

    // True when "Ok" closed the dialog. The index is the selected one when a button closed it, else -1.
    bool ShowModal(int& selected);

    IWidgetEventsTarget& GetEventsTarget() override { return *this; }

private:
    // Builds the content.
    bool OnCreate(const IWindowCreateEvent& event) override;
    void OnOk() { Close(true); }
    void OnCancel() { Close(false); }
    void Close(bool accepted);

    Core::TCommand<CDropDownDialog> okCommand_{this, &CDropDownDialog::OnOk};
    Core::TCommand<CDropDownDialog> cancelCommand_{this, &CDropDownDialog::OnCancel};
    LightWidgets::CTextLightWidget label_{true};
    CLightWidgetAdapter labelHost_{&label_, 0};
    Widgets::CDropDownList list_;
    Widgets::CButton okButton_;
    Widgets::CButton cancelButton_;
    std::vector<Core::CCharString> items_;
    bool accepted_ = false;
    int selected_ = -1;
};

} // namespace Brisk::GUI::Dialogs
