#pragma once

#include "core/EventListener.h"
#include "datamodel/controls/ParamControl.h"
#include "gui/core/Window.h"
#include "gui/widgets/SystemEditBoxes.h"

// Small windows with one text field, to type an exact value in. They open with the whole text selected and
// close when the user presses Return or Escape or turns to something else; the object takes what was typed
// then. FineEdit.h opens them over a widget.
namespace Brisk::DataModel::GUIWidgets {

// What does not depend on the object. The field is a base of the derived class: it exists before the window
// and still takes its text when the window closes at the end.
class CSysFineEditDialog : public GUI::CWindow, protected GUI::CWidgetEventsTarget {
public:
    ~CSysFineEditDialog() override;

    bool Create(GUI::NativeHandle owner) override { return CreateUtilityDialogWithoutClose(owner); }
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

protected:
    explicit CSysFineEditDialog(GUI::Widgets::CTextEditBoxBase& field);

private:
    // Builds the content.
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    // For the title.
    virtual const char* GetObjectName() const = 0;
    void StopListening();
    void OnFieldFocusChanged();
    void OnFocusChanged();
    void Close() { Destroy(); }

    GUI::Widgets::CTextEditBoxBase& field_;
    Core::TCommand<CSysFineEditDialog> fieldFocusCommand_{this, &CSysFineEditDialog::OnFieldFocusChanged};
    Core::TCommand<CSysFineEditDialog> closeWhenInactiveCommand_{this, &CSysFineEditDialog::OnFocusChanged};
    Core::TCommand<CSysFineEditDialog> closeCommand_{this, &CSysFineEditDialog::Close};
};

// Edits the parameter of a control, which outlives the dialog, and moves with it to other parameters.
class CGUISysParamFineEditDialog : private Core::TRefHolder<CGUISysParamTextEditBox>,
                                   public CSysFineEditDialog {
public:
    explicit CGUISysParamFineEditDialog(Controls::IParamControl& source)
        : TRefHolder(source.GetControlledParam()), CSysFineEditDialog(GetHeld()), source_(source) {}

private:
    const char* GetObjectName() const override { return source_.GetParam().GetInfo().GetName(); }
    void OnParameterChanged();

    Controls::IParamControl& source_;
    Core::TEventListener<CGUISysParamFineEditDialog> sourceListener_{
        this, &CGUISysParamFineEditDialog::OnParameterChanged, &source_.GetInfoChangedEvent()};
};

// Edits a string, which outlives the dialog. It changes with every key.
class CGUISysStringFineEditDialog : private Core::TRefHolder<CGUISysStringEditBox>,
                                    public CSysFineEditDialog {
public:
    explicit CGUISysStringFineEditDialog(Objects::ICaptureString& source)
        : TRefHolder(source), CSysFineEditDialog(GetHeld()), source_(source) {}

    // Before the dialog is created.
    void SetEditWidth(int32_t width);

private:
    const char* GetObjectName() const override { return source_.GetInfo().GetName(); }

    Objects::ICaptureString& source_;
};

} // namespace Brisk::DataModel::GUIWidgets
