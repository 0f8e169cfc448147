/*
 * Handles the skin elements that show text, let the user edit it, or put it into a tooltip. Where
 * the text comes from the model, a begin makes its widget on a fallback object and then binds it
 * to what the attributes name. Plain texts and the text control go through AddText, which has a
 * CTextSize follow the text when a dimension is not given. Edit boxes are left to the handler, and
 * tooltips are queued to open later. The table at the end ties the functions to element names.
 */
#include "gui/light/LightWidgets.h"
#include "gui/widgets/ParamText.h"
#include "gui/widgets/StringViewers.h"
#include "gui/widgets/SystemEditBoxes.h"
#include "gui/widgets/SystemTooltips.h"
#include "skin/ui/ControlAttributes.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// Texts: fixed ones, strings, and values of parameters.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;
using Containers::AttributeEquals;

// Keeps the cell of a text as large as the text, in the dimensions that are not given. Ends with the skin.
class CTextSize : public virtual Core::ICommand {
public:
    using CText = Core::TIConstValue<const char*>;

    // Text and cell must outlive this object, since the destructor still reaches for their events.
    CTextSize(const Graphics::CTextDrawer& drawer, const CText& text, Layout::IGroupLayoutCell& cell,
              const CWidgetSize& size)
        : drawer_(drawer), text_(text), cell_(cell), size_(size) {
        // Both events share one command, so that its address is enough to disconnect from either.
        text_.GetValueChangedEvent().Connect(updateCommand_);
        // Where the text breaks depends on the width that the layout gives it.
        if (!size_.followsWidth) cell_.GetSizeChangedEvent().Connect(updateCommand_);
        // No event announces the text that is there already, so the first measure is made by hand.
        Update();
    }
    // Disconnects again in case Execute was not run before. Otherwise the events would keep a
    // pointer to a command that is gone.
    ~CTextSize() override { CTextSize::Execute(); }

    // From here on the cell keeps the last size that it was given.
    void Execute() override {
        text_.GetValueChangedEvent().DisconnectAll(&updateCommand_);
        cell_.GetSizeChangedEvent().DisconnectAll(&updateCommand_);
    }

private:
    // The text may show a size that the layout changes, and so change itself again and again.
    void Update() {
        // SetPreferredSize can raise the size event, which calls Update again. The inner call
        // leaves its mark in isStale_ and returns, and the loop measures once more. Without a
        // limit this might never end, for example when the text for width 99 needs 100 and the
        // text for 100 needs 99.
        constexpr int MaxPasses = 4;
        isStale_ = true;
        if (std::exchange(isUpdating_, true)) return;
        // The mark is cleared before measuring, so that one set during the pass survives it. A
        // quiet pass ends the loop after one round. If every pass changes the text again, the
        // fourth is the last, and its size stands until the next event.
        for (int pass = 0; pass < MaxPasses && std::exchange(isStale_, false); ++pass)
            cell_.SetPreferredSize(Measure());
        isUpdating_ = false;
    }

    Core::C2DSize Measure() const {
        // While the cell has no width yet, the given one serves instead. Say width 100 is given
        // and the height follows: a cell of 0 has the text measured at 100, a cell of 140 at 140.
        // The preferred size is 100 by the measured height in both cases.
        const int width = cell_.GetSize().width > 0 ? cell_.GetSize().width : size_.size.width;
        // A text that follows its own width is not measured with the width of the cell, which is
        // just the result of an earlier measure.
        const Core::C2DSize measured = drawer_.MeasureText(size_.followsWidth ? 0 : width, nullptr);
        return {size_.followsWidth ? measured.width : size_.size.width,
                size_.followsHeight ? measured.height : size_.size.height};
    }

    const Graphics::CTextDrawer& drawer_;
    const CText& text_;
    Layout::IGroupLayoutCell& cell_;
    const CWidgetSize size_;
    // Set while the loop in Update runs, so that a call from inside does not start a second one.
    bool isUpdating_ = false;
    bool isStale_ = false;
    Core::TCommand<CTextSize> updateCommand_{this, &CTextSize::Update};
};

// Adds a widget that shows the text with the drawer: how it looks, and how large it is.
bool AddText(CSkinUIElementsHandler& ui, GUI::ILightWidget* widget, Graphics::CTextDrawer& drawer,
             const CTextSize::CText& text, const Attributes& attributes, bool isMouseSensitive) {
    ui.ReadTextFormat(drawer, attributes);
    const CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    if (size.followsWidth) {
        // Changes the format that ReadTextFormat has just set, so it has to come after it. When
        // the width comes from the text, there is no width at which words could be wrapped.
        Graphics::CTextFormat format = drawer.GetTextFormat();
        format.flags &= static_cast<uint8_t>(~Graphics::CTextFormat::WordBreak);
        drawer.SetTextFormat(format);
    }
    // The layout sizes the widget.
    drawer.SetAutoSize(false);
    drawer.SetSize(size.size);
    // The result is kept for the end, as the size is to be followed even when this reports a
    // failure. The call also has to come before the state's container is read below, which is then
    // the cell of this widget.
    const bool ok = ui.AddSkinWidget(widget, attributes, isMouseSensitive, {size.size});
    // With both dimensions given, the cell stays as it is and needs no command.
    if (size.followsWidth || size.followsHeight)
        ui.GetSkinUI().AddDisconnectCommand(
            new CTextSize(drawer, text, *ui.GetElementState().container, size));
    return ok;
}

bool BeginText(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    // An empty id counts as none, and the fixed value is shown.
    const char* const id = attributes.GetValue("string_id");
    if (id && *id) {
        auto* const viewer = new CGUIStringViewer(ui.GetModel().GetFallbackString(), true);
        ui.BindConstString(viewer->GetViewer(), attributes);
        return AddText(ui, viewer, viewer->GetGraphics(), viewer->GetViewer(), attributes, false);
    }
    auto* const text = new GUI::LightWidgets::CTextLightWidget(true);
    text->GetText().SetValue(attributes.GetValue("value"));
    return AddText(ui, text, text->GetGraphics(), text->GetText(), attributes, false);
}

bool BeginTextField(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const field = new CGUIStringEditableViewer(ui.GetModel().GetFallbackString(), true);
    // Two bindings from the same attributes: the control is for editing the string, the viewer is
    // what AddText measures.
    ui.BindString(field->GetStringControl(), attributes);
    // The skin learns how large the text is, so a secret one is not what the user types.
    ui.BindConstString(field->GetViewer(), attributes);
    ui.GetSkinUI().AddCapture(field->GetStringControl());
    return AddText(ui, field, field->GetGraphics(), field->GetViewer(), attributes, true);
}

bool BeginTextEditBox(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    CGUISysStringEditBox* box = nullptr;
    // A secret box gets one binding more, for what it keeps. After that both kinds are handled
    // alike through GetHeld.
    if (AttributeEquals(attributes, "secret", "true")) {
        auto* const secretBox = new CGUISysSecretEditBox(ui.GetModel().GetFallbackString());
        ui.BindConstString(secretBox->GetKept(), attributes);
        box = secretBox;
    } else {
        box = new CGUISysStringEditBox(ui.GetModel().GetFallbackString());
    }
    ui.BindString(box->GetHeld(), attributes);
    ui.GetSkinUI().AddCapture(box->GetHeld());
    return ui.ReadTextEditBoxAttributes(box, attributes);
}

bool BeginParamText(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const text = new CGUIParamTextWidget(ui.GetModel().GetFallbackParam());
    ui.BindConstParam(text->GetViewer(), attributes);
    // The format is read before AddText, whose CTextSize measures the text at once.
    const bool ok = ui.GetModelFactory().ReadValueFormat(text->GetViewer().GetDataToText(), attributes);
    // AddText stands first, so that a wrong format does not keep the text from being added.
    return AddText(ui, text, text->GetGraphics(), text->GetViewer(), attributes, false) && ok;
}

bool BeginParamTextEditBox(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const box = new CGUISysParamTextEditBox(ui.GetModel().GetFallbackParam());
    ui.BindParam(box->GetHeld(), attributes);
    ui.GetSkinUI().AddCapture(box->GetHeld());
    const bool ok = ui.GetModelFactory().ReadValueFormat(box->GetHeld().GetDataToText(), attributes);
    return ui.ReadTextEditBoxAttributes(box, attributes) && ok;
}

// A state without a colour of its own has that of the state before it.
void ReadStateColors(CTextControlGraphics& graphics, Graphics::CRGBColor normal,
                     const Attributes& attributes) {
    using PushableWidget::EStateValue;
    // Returns the colour it has set, to be the default of the next state. With just a hover colour
    // of red, focus and pushed become red too, while disabled stays normal, as it is not part of
    // that chain.
    const auto read = [&](EStateValue state, const char* name, Graphics::CRGBColor defaultColor) {
        const Graphics::CRGBColor color = CSkinUIElementsHandler::ReadColor(attributes, name, defaultColor);
        graphics.SetStateTextColor(static_cast<int>(state), color);
        return color;
    };
    graphics.SetStateTextColor(static_cast<int>(EStateValue::Normal), normal);
    read(EStateValue::Disabled, "text_color_disabled", normal);
    const auto hover = read(EStateValue::MouseOver, "text_color_hover", normal);
    const auto focus = read(EStateValue::Focused, "text_color_focus", hover);
    read(EStateValue::Pushed, "text_color_pushed", focus);
}

bool BeginParamTextControl(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const text = new CGUIParamTextControl(ui.GetModel().GetFallbackParam(), true);
    // The control changes the parameter and the viewer shows it, so both are bound. The value
    // format goes to the viewer, the settings for dragging to the control.
    ui.BindParam(text->GetParamControl(), attributes);
    ui.BindConstParam(text->GetTextViewer(), attributes);
    bool ok = ui.GetModelFactory().ReadValueFormat(text->GetTextViewer().GetDataToText(), attributes);
    ok = ui.SetupParamControl(text->GetParamControl(), attributes) && ok;
    ReadResetKey(*text, attributes);
    ReadPixelRange(*text, attributes);
    text->SetHorizontalDrag(IsHorizontal(attributes, "orientation"));
    ReadStateColors(text->GetGraphics(), ui.GetElementState().textColor, attributes);
    return AddText(ui, text, text->GetGraphics().GetTextDrawer(), text->GetTextViewer(), attributes, true) &&
           ok;
}

// Tooltips belong to the element around them.
void AddTooltip(CSkinUIElementsHandler& ui, GUI::Widgets::CTooltipBase* tooltip,
                const Attributes& attributes) {
    ui.GetSkinUI().AddWidget(tooltip);
    ui.ReadTooltipAttributes(*tooltip, attributes);
    // The window is queued and not opened here, for the callers bind or set the text after this
    // function.
    ui.QueueOpenWindow(*tooltip);
}

bool IsBalloon(const Attributes& attributes) { return AttributeEquals(attributes, "tip_style", "balloon"); }

bool BeginParamTooltip(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const tooltip = new CGUISysParamTooltip(ui.GetModel().GetFallbackParam(), IsBalloon(attributes));
    AddTooltip(ui, tooltip, attributes);
    ui.BindConstParam(tooltip->GetHeld(), attributes);
    return ui.GetModelFactory().ReadValueFormat(tooltip->GetHeld().GetDataToText(), attributes);
}

bool BeginTooltip(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    // Unlike in TEXT, the attribute just has to be there: an empty string_id also makes a tooltip
    // for a string of the model.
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

// A begin that binds by an id needs the attribute listed here. Otherwise the first pass does not
// see the reference, and the model may not make the object.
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
