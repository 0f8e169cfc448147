/*
 * Keeps a formatted text of a parameter's value and, in the control, parses typed text back into a
 * value. New values, formats and parameter infos end in Update, which formats again and notifies
 * when the text differs. Typed text takes a detour through text_ so that the widget is told to
 * redraw even if the value stays.
 */
#include "datamodel/controls/ParamTextViewer.h"

#include <algorithm>

namespace Brisk::DataModel::Controls {

CBaseParamTextViewer::CBaseParamTextViewer(const Objects::IConstCaptureParam& param)
    : TObjectViewer(param),
      converter_(param.GetInfo().GetType() == Objects::EParamType::Real ? "%.1f" : "%.0f", false,
                 "{text_value} {unit}") {
    converter_.SetParamInfo(param.GetInfo());
    // Followed after SetParamInfo, so configuring the converter here does not call Update.
    converterListener_.Follow(converter_.GetChangeEvent());
    infoListener_.Follow(param.GetInfo().GetChangeEvent());
    CBaseParamTextViewer::Update();
}

void CBaseParamTextViewer::Connect(const Objects::IConstCaptureParam& param) {
    infoListener_.Follow(param.GetInfo().GetChangeEvent());
    SetObject(param);
    OnParamInfoChanged();
}

// The converter's change event does not come back in while it runs, so the text is brought up to date here
// too.
void CBaseParamTextViewer::OnParamInfoChanged() {
    converter_.SetParamInfo(GetParam().GetInfo());
    Update();
}

void CBaseParamTextViewer::Update() {
    Core::CCharString text = Objects::GetValueText(converter_, GetParam().GetValue());
    if (text == text_) return;
    text_ = std::move(text);
    textChangedEvent_.Notify();
}

CParamTextControl::CParamTextControl(Objects::ICaptureParam& param)
    : TEdited(param), CBaseParamTextViewer(param) {}

void CParamTextControl::Connect(Objects::ICaptureParam& param) {
    SetEdited(param);
    CBaseParamTextViewer::Connect(param);
}

void CParamTextControl::SetValue(const char* text) {
    const Core::CCharString typed(text);
    double value = 0;
    const bool isValue = converter_.TextToValue(typed, value);
    // Storing the typed text makes Update see a difference: "abc" over a value of 5 is notified
    // first, then replaced by the formatted 5 with a second notification.
    text_ = typed;
    textChangedEvent_.Notify();
    Update();
    if (!isValue) return;
    // Last: whoever hears of the new value may end the control.
    const Objects::IConstParamInfo& info = GetEdited().GetInfo();
    // Typing 200 into a range from 0 to 100 writes 100.
    GetEdited().SetValue(std::min(std::max(value, info.GetMin()), info.GetMax()));
}

} // namespace Brisk::DataModel::Controls
