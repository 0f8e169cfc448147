/*
 * Builds the elements of a skin that show or edit text. A Begin function makes a widget on a
 * fallback string or parameter, binds it to the object that the attributes name, reads how it
 * looks and hands it to the UI handler. Boxes and fields for typing also register with AddCapture,
 * so that an edit counts as a gesture. The table at the end ties element names to these functions.
 */
#include "SkinEngine/ui/ControlAttributes.h"
#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "SkinEngine/ui/UIElements.h"
#include "gui/light/LightWidgets.h"
#include "gui/widgets/ParamText.h"
#include "gui/widgets/StringViewers.h"
#include "gui/widgets/SystemEditBoxes.h"
#include "gui/widgets/SystemTooltips.h"

// Texts: fixed ones, strings, and values of parameters.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;
using Containers::AttributeEquals;

// How a text looks, and how large it is. Where no size is given it has that of the text, which comes from the
// model later. So the cell takes over the size of the widget when it is laid out first.
CWidgetSize ReadText(CSkinUIElementsHandler& ui, Graphics::CTextDrawer& drawer,
                     const Attributes& attributes) {
    ui.ReadTextFormat(drawer, attributes);
    const CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    // A width that follows the text leaves no edge to wrap at, so word breaking is switched off.
    // The other flags of the format stay.
    if (size.followsWidth) {
        Graphics::CTextFormat format = drawer.GetTextFormat();
        format.flags &= static_cast<uint8_t>(~Graphics::CTextFormat::WordBreak);
        drawer.SetTextFormat(format);
    }
    drawer.SetSize(size.size);
    drawer.SetAutoSizeXY(size.followsWidth, size.followsHeight);
    // Comes last, when the format, the given size and the directions that follow the text are all
    // set.
    drawer.UpdateAutoSize();
    return {{}, false, false, false};
}

// With a filled string_id the text comes from the model and follows it; a missing or empty one
// gives the fixed text in "value". Both widgets go through the same lambda, so format and size are
// read alike.
bool BeginText(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    const auto add = [&](auto* widget) {
        const CWidgetSize size = ReadText(ui, widget->GetGraphics(), attributes);
        return ui.AddSkinWidget(widget, attributes, false, size);
    };
    const char* const id = attributes.GetValue("string_id");
    if (id && *id) {
        auto* const viewer = new CGUIStringViewer(ui.GetModel().GetFallbackString(), true);
        ui.BindConstString(viewer->GetViewer(), attributes);
        return add(viewer);
    }
    auto* const text = new GUI::LightWidgets::CTextLightWidget(true);
    text->GetText().SetValue(attributes.GetValue("value"));
    return add(text);
}

bool BeginTextField(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    // The fallback string gives the field something to work on where no other string gets bound.
    auto* const field = new CGUIStringEditableViewer(ui.GetModel().GetFallbackString(), true);
    ui.BindString(field->GetStringControl(), attributes);
    ui.GetSkinUI().AddCapture(field->GetStringControl());
    const CWidgetSize size = ReadText(ui, field->GetGraphics(), attributes);
    // Widgets that the user can change pass true here, those that only show a text pass false.
    return ui.AddSkinWidget(field, attributes, true, size);
}

// ReadText is not used here, as it works on a text drawer. ReadTextEditBoxAttributes reads the
// attributes of the box instead.
bool BeginTextEditBox(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const box = new CGUISysStringEditBox(ui.GetModel().GetFallbackString());
    ui.BindString(box->GetHeld(), attributes);
    ui.GetSkinUI().AddCapture(box->GetHeld());
    return ui.ReadTextEditBoxAttributes(box, attributes);
}

bool BeginParamText(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const text = new CGUIParamTextWidget(ui.GetModel().GetFallbackParam());
    ui.BindConstParam(text->GetViewer(), attributes);
    const bool ok = ui.GetModelFactory().ReadValueFormat(text->GetViewer().GetDataToText(), attributes);
    const CWidgetSize size = ReadText(ui, text->GetGraphics(), attributes);
    // The widget is added even if its format was bad, since an early return would leave nobody to
    // destroy it. The call stands left of && so that it runs in any case, and the element still
    // reports the failure.
    return ui.AddSkinWidget(text, attributes, false, size) && ok;
}

bool BeginParamTextEditBox(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const box = new CGUISysParamTextEditBox(ui.GetModel().GetFallbackParam());
    ui.BindParam(box->GetHeld(), attributes);
    ui.GetSkinUI().AddCapture(box->GetHeld());
    const bool ok = ui.GetModelFactory().ReadValueFormat(box->GetHeld().GetDataToText(), attributes);
    // As with PARAM_TEXT, a bad format must not keep the box from being handed on, hence the order
    // around &&.
    return ui.ReadTextEditBoxAttributes(box, attributes) && ok;
}

// A state without a colour of its own has that of the state before it.
void ReadStateColors(CTextControlGraphics& graphics, Graphics::CRGBColor normal,
                     const Attributes& attributes) {
    using PushableWidget::EStateValue;
    const auto read = [&](EStateValue state, const char* name, Graphics::CRGBColor defaultColor) {
        const Graphics::CRGBColor color = CSkinUIElementsHandler::ReadColor(attributes, name, defaultColor);
        graphics.SetStateTextColor(static_cast<int>(state), color);
        return color;
    };
    graphics.SetStateTextColor(static_cast<int>(EStateValue::Normal), normal);
    // Disabled falls back to normal and is not part of the chain from normal over hover and focus
    // to pushed. If only "text_color_hover" is given, focus and pushed take that colour too, while
    // disabled keeps the normal one.
    read(EStateValue::Disabled, "text_color_disabled", normal);
    const auto hover = read(EStateValue::MouseOver, "text_color_hover", normal);
    const auto focus = read(EStateValue::Focused, "text_color_focus", hover);
    read(EStateValue::Pushed, "text_color_pushed", focus);
}

bool BeginParamTextControl(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const text = new CGUIParamTextControl(ui.GetModel().GetFallbackParam(), true);
    // Bound twice with the same attributes: the control changes the parameter and the viewer shows
    // it, so both must get the same one.
    ui.BindParam(text->GetParamControl(), attributes);
    ui.BindConstParam(text->GetTextViewer(), attributes);
    bool ok = ui.GetModelFactory().ReadValueFormat(text->GetTextViewer().GetDataToText(), attributes);
    // The format may have failed already, but the control is set up all the same; ok only collects
    // the results.
    ok = ui.SetupParamControl(text->GetParamControl(), attributes) && ok;
    ReadResetKey(*text, attributes);
    ReadPixelRange(*text, attributes);
    text->SetHorizontalDrag(IsHorizontal(attributes, "orientation"));
    const CWidgetSize size = ReadText(ui, text->GetGraphics().GetTextDrawer(), attributes);
    // The text colour of the current element state serves as the normal one, and so as the last
    // resort for the other states.
    ReadStateColors(text->GetGraphics(), ui.GetElementState().textColor, attributes);
    return ui.AddSkinWidget(text, attributes, true, size) && ok;
}

// Tooltips belong to the element around them.
void AddTooltip(CSkinUIElementsHandler& ui, GUI::Widgets::CTooltipBase* tooltip,
                const Attributes& attributes) {
    // Added before its attributes are read, so the tooltip is in the hands of the UI whatever
    // comes next. Its window is only queued here and not opened yet.
    ui.GetSkinUI().AddWidget(tooltip);
    ui.ReadTooltipAttributes(*tooltip, attributes);
    ui.QueueOpenWindow(*tooltip);
}

bool IsBalloon(const Attributes& attributes) { return AttributeEquals(attributes, "tip_style", "balloon"); }

bool BeginParamTooltip(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const tooltip = new CGUISysParamTooltip(ui.GetModel().GetFallbackParam(), IsBalloon(attributes));
    AddTooltip(ui, tooltip, attributes);
    ui.BindConstParam(tooltip->GetHeld(), attributes);
    // A bad format makes the element fail, but the tooltip has already been added and needs no
    // clearing up here.
    return ui.GetModelFactory().ReadValueFormat(tooltip->GetHeld().GetDataToText(), attributes);
}

bool BeginTooltip(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    // Here the presence of string_id decides, even if it is empty, whereas BeginText also wants it
    // filled.
    if (attributes.GetValue("string_id")) {
        auto* const tooltip =
            new CGUISysStringTooltip(ui.GetModel().GetFallbackString(), IsBalloon(attributes));
        AddTooltip(ui, tooltip, attributes);
        ui.BindConstString(tooltip->GetHeld(), attributes);
    } else {
        auto* const tooltip = new GUI::Widgets::CTooltip(IsBalloon(attributes));
        AddTooltip(ui, tooltip, attributes);
        tooltip->SetText(attributes.GetValue("text"));
    }
    return true;
}

// The third entry is the attribute with the id of the string or parameter that the element shows.
// Only the two tooltips carry OuterText.
const CUIElements elements{{"TEXT", BeginText, "string_id"},
                           {"TEXT_FIELD", BeginTextField, "string_id"},
                           {"TEXT_EDIT_BOX", BeginTextEditBox, "string_id"},
                           {"PARAM_TEXT", BeginParamText, "param_id"},
                           {"PARAM_TEXT_EDIT_BOX", BeginParamTextEditBox, "param_id"},
                           {"PARAM_TEXT_CONTROL", BeginParamTextControl, "param_id"},
                           {"PARAM_TOOLTIP", BeginParamTooltip, "param_id", CUIElement::OuterText},
                           {"TOOLTIP", BeginTooltip, "string_id", CUIElement::OuterText}};

} // namespace
} // namespace Brisk::AppEngine
