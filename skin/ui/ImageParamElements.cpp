/*
 * Turns the tags of parameter controls and meters into widgets. A control is made and bound by
 * CreateControl, gets the settings of its kind, and goes to AddControl; a meter goes to AddMeter,
 * which binds it read-only. Both call ReadLook, where the type of the drawer picks the overload
 * that loads images or, for invisible controls, just reads a size. The look has to come before the
 * setup of the parameter, and the widget is handed to the skin last, even after a failed step.
 */
#include "gui/widgets/Buttons.h"
#include "gui/widgets/ImageMeters.h"
#include "gui/widgets/ImageParamKnob.h"
#include "gui/widgets/LinearSlider.h"
#include "skin/ui/ControlAttributes.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// Controls and meters of one parameter: with images, or invisible ones to be laid over a larger picture.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;

// The images of a drawer, and the size that follows from them.

template <class State, int StateCount>
CWidgetSize ReadLook(CSkinUIElementsHandler& ui, TParamFilmStripGraphics<State, StateCount>& drawer,
                     const Attributes& attributes) {
    // Count, direction and images are all set before UpdateSize, so that the size is worked out
    // from the complete strip. A strip has two images unless the skin says otherwise.
    drawer.SetFrameCount(GetIntAttribute(attributes, "images_count", 2));
    if (IsHorizontal(attributes, "image_orientation")) drawer.SetOrientation(0);
    ui.ReadStateImages(drawer, attributes, {"image"}, StateCount);
    drawer.UpdateSize();
    // Only the size is filled in; the follow flags keep their defaults, as the images decide and
    // not the attributes.
    return {drawer.GetSize()};
}

// For drawers with separate images in place of a strip. No attribute names are passed, so
// ReadStateImages uses its own defaults.
CWidgetSize ReadLook(CSkinUIElementsHandler& ui, CPushableImageWidgetGraphics& drawer,
                     const Attributes& attributes) {
    ui.ReadStateImages(drawer, attributes);
    drawer.UpdateSize();
    return {drawer.GetSize()};
}

// There is no picture to measure here, so the size can only come from the attributes.
CWidgetSize ReadLook(CSkinUIElementsHandler&, Graphics::C2DEmptyGraphics&, const Attributes& attributes) {
    return CSkinUIElementsHandler::ReadWidgetSize(attributes);
}

// Used by the linear meter and the slider. The bar has two sets of images, unlit and lit, and the
// thumb a third; the lit ones are found by the suffix "_selected".
template <class ImageIndex, int StateCount, class State>
CWidgetSize ReadLook(CSkinUIElementsHandler& ui,
                     TGUISkinParamLinearMeterGraphics<ImageIndex, StateCount, State>& drawer,
                     const Attributes& attributes) {
    CMultiBitmapLinearDrawer& bar = drawer.GetBar();
    Graphics::CMultiImageDrawer& thumb = drawer.GetThumb();
    bar.SetMarginBefore(GetIntAttribute(attributes, "margin_before", 0));
    bar.SetMarginAfter(GetIntAttribute(attributes, "margin_after", 0));
    ui.ReadStateImages(bar.GetUnlitCatalog(), attributes, {"image"}, StateCount);
    ui.ReadStateImages(bar.GetLitCatalog(), attributes, {"image", "_selected"}, StateCount);
    ui.ReadStateImages(thumb.GetCatalog(), attributes, {"thumb_image"}, StateCount);
    // Both parts must know their size before ComputeSize can put them together.
    bar.UpdateSize();
    thumb.UpdateSize();
    const Core::C2DSize natural = drawer.ComputeSize();
    drawer.SetSize(natural);
    const CWidgetSize given = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    // Each dimension is chosen separately. If the natural size is 20 by 120 and the skin gives a
    // width of 200 while the height follows, the result is 200 by 120.
    drawer.SetSize({given.followsWidth ? natural.width : given.size.width,
                    given.followsHeight ? natural.height : given.size.height});
    return {drawer.GetSize()};
}

// Binds the control before any setting is read, starting from the fallback parameter that the
// constructor requires. The caller must pass the pointer on to AddControl.
template <class Control>
Control* CreateControl(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const control = new Control(ui.GetModel().GetFallbackParam());
    ui.BindParam(control->GetParamControl(), attributes);
    return control;
}

// Common end of all controls. Settings that the look or the parameter setup may depend on must be
// made before this call.
template <class Control>
bool AddControl(CSkinUIElementsHandler& ui, Control* control, const Attributes& attributes) {
    const CWidgetSize size = ReadLook(ui, control->GetGraphics(), attributes);
    // The images gave the parameter its positions; its own attributes may change them.
    bool ok = ui.SetupParamControl(control->GetParamControl(), attributes);
    // Publishing stands before "&& ok", and so does the adding below, so a fault in one step never
    // skips the next.
    ok = ui.PublishPushedState(control->GetPushableState(), attributes) && ok;
    return ui.AddSkinWidget(control, attributes, true, size) && ok;
}

// Looping is on unless the attribute is "false". It is published as well, so it can change while
// the skin runs.
template <class Button>
bool BeginButton(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const button = CreateControl<Button>(ui, attributes);
    button->SetLoop(!AttributeEquals(attributes, "loop", "false"));
    // Decided at compile time: only the button with images reads a reset key, and ReadResetKey is
    // not even instantiated for the invisible one.
    if constexpr (std::is_same_v<Button, CGUIImageParamButton>) ReadResetKey(*button, attributes);
    const bool ok = ui.Publish(
        attributes, {"loop", DataModel::Objects::EParamType::Boolean, 0, 1, "false;true", "Loop"},
        [&] { return new DataModel::TCaptureValueWrapper(button, &Button::GetLoop, &Button::SetLoop); });
    return AddControl(ui, button, attributes) && ok;
}

// Has no settings of its own; everything it needs is read by AddControl.
template <class Switch>
bool BeginToggleSwitch(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    return AddControl(ui, CreateControl<Switch>(ui, attributes), attributes);
}

// The value format applies to the text viewer of the button, and a fault in it does not keep the
// button out of the skin.
template <class Button>
bool BeginMenuButton(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const button = CreateControl<Button>(ui, attributes);
    const bool ok = ui.GetModelFactory().ReadValueFormat(button->GetTextViewer().GetDataToText(), attributes);
    return AddControl(ui, button, attributes) && ok;
}

// The pixel range can be read before AddControl because loading a film strip does not touch it; a
// slider has to wait until afterwards.
bool BeginKnob(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const knob = CreateControl<CGUIImageParamKnob>(ui, attributes);
    ReadPixelRange(*knob, attributes);
    ReadResetKey(*knob, attributes);
    knob->SetHorizontalDrag(IsHorizontal(attributes, "orientation"));
    return AddControl(ui, knob, attributes);
}

bool BeginSlider(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    // A coordinate that is not given becomes -1, each by itself: with only "h_center" at 10 the
    // point is (10, -1).
    const auto readPoint = [&](const char* x, const char* y) {
        return Core::C2DPoint(GetIntAttribute(attributes, x, -1), GetIntAttribute(attributes, y, -1));
    };
    auto* const slider = CreateControl<CSkinLinearParamSlider>(ui, attributes);
    ReadResetKey(*slider, attributes);
    // Direction and centres come before AddControl, since the size of the drawer is computed
    // there.
    slider->SetHorizontal(IsHorizontal(attributes, "orientation"));
    slider->GetGraphics().SetBarCentre(readPoint("h_center", "v_center"));
    slider->GetGraphics().SetThumbCentre(readPoint("thumb_h_center", "thumb_v_center"));
    // The slider is still used after this call, so AddSkinWidget must leave it alive even when it
    // returns false.
    const bool ok = AddControl(ui, slider, attributes);
    // The bar has set another one when it got its size.
    ReadPixelRange(*slider, attributes);
    return ok;
}

// The counterpart of AddControl for widgets that only show: the binding is const, there is no
// parameter setup and no pushed state, and the shown value is published instead.
template <class Meter>
bool AddMeter(CSkinUIElementsHandler& ui, Meter* meter, const Attributes& attributes) {
    ui.BindConstParam(meter->GetParamViewer(), attributes);
    const CWidgetSize size = ReadLook(ui, meter->GetGraphics(), attributes);
    const bool ok = ui.PublishMeterValue(meter->GetParamViewer(), attributes);
    return ui.AddSkinWidget(meter, attributes, false, size) && ok;
}

bool BeginMeter(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    return AddMeter(ui, new CGUIImageParamMeter(ui.GetModel().GetFallbackParam()), attributes);
}

bool BeginLinearMeter(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const meter = new CGUIImageParamLinearMeter(ui.GetModel().GetFallbackParam());
    // The bar must know its direction before AddMeter loads the images and computes the size.
    meter->GetGraphics().GetBar().SetHorizontal(IsHorizontal(attributes, "orientation"));
    return AddMeter(ui, meter, attributes);
}

// The invisible controls reuse the creators of those with images; only the widget class differs,
// and with it the ReadLook that is chosen.
const CUIElements elements{
    {"IMAGE_PARAM_BUTTON", BeginButton<CGUIImageParamButton>, "param_id"},
    {"IMAGE_PARAM_TOGGLE_SWITCH", BeginToggleSwitch<CGUIImageParamToggleSwitch>, "param_id"},
    {"IMAGE_PARAM_MENU_BUTTON", BeginMenuButton<CGUIImageParamDropDownList>, "param_id"},
    {"IMAGE_PARAM_KNOB", BeginKnob, "param_id"},
    {"IMAGE_PARAM_SLIDER", BeginSlider, "param_id"},
    {"IMAGE_PARAM_METER", BeginMeter, "param_id"},
    {"IMAGE_PARAM_LINEAR_METER", BeginLinearMeter, "param_id"},
    {"INVISIBLE_PARAM_BUTTON", BeginButton<CGUIInvisibleParamButton>, "param_id"},
    {"INVISIBLE_PARAM_TOGGLE_SWITCH", BeginToggleSwitch<CGUIInvisibleParamToggleSwitch>, "param_id"},
    {"INVISIBLE_PARAM_MENU_BUTTON", BeginMenuButton<CGUIInvisibleParamDropDownList>, "param_id"}};

} // namespace
} // namespace Brisk::AppEngine
