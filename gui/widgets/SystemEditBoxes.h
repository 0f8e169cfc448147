#pragma once

#include "core/Holder.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "datamodel/controls/StringViewer.h"
#include "gui/core/TextEditBox.h"

// The system's text field on an object of the data model, which outlives it unless the held control is
// connected to another one first.
namespace Brisk::DataModel::GUIWidgets {

template <class Control, class Object, bool Live>
class TSysEditBox : public Core::TRefHolder<Control>, public GUI::Widgets::CTextEditBoxBase {
public:
    explicit TSysEditBox(Object& object)
        : Core::TRefHolder<Control>(object), CTextEditBoxBase(this->GetHeld()) {
        SetLiveUpdate(Live);
    }
};

// Half a number is not what the user means, so a parameter takes the text when editing ends.
using CGUISysParamTextEditBox = TSysEditBox<Controls::CParamTextControl, Objects::ICaptureParam, false>;
// A string changes with every key.
using CGUISysStringEditBox = TSysEditBox<Controls::CStringControl, Objects::ICaptureString, true>;

// For a text that can't be read once it is typed.
class CGUISysSecretEditBox : private Core::TRefHolder<Controls::CStringViewer>, public CGUISysStringEditBox {
public:
    explicit CGUISysSecretEditBox(Objects::ICaptureString& string)
        : Core::TRefHolder<Controls::CStringViewer>(string), CGUISysStringEditBox(string) {
        SetSecret(GetKept());
    }

    using CGUISysStringEditBox::GetHeld;
    // Tells whether there is a text.
    Controls::CStringViewer& GetKept() { return Core::TRefHolder<Controls::CStringViewer>::GetHeld(); }
};

} // namespace Brisk::DataModel::GUIWidgets
