/*
 * Makes native controls and drawn texts for parameters, and hands back a layout cell for each.
 * Native controls are windows: AddNative puts them in the form's list and creates them on the
 * form, which must have its own window by then. Texts and draggable values are light widgets,
 * added to the tree that the form draws. Clear takes down both kinds, windows first. The link at
 * the end turns widgets off while a parameter is on.
 */
#include "plugin-gui/Form.h"

#include "gui/core/GUIUtils.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/light/LightWidgets.h"
#include "gui/widgets/ParamText.h"
#include "gui/widgets/SystemControls.h"
#include "gui/widgets/SystemEditBoxes.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {

using namespace DataModel::GUIWidgets;
using DataModel::Objects::ICaptureParam;
using Graphics::CRGBColor;
using GUI::GUIUtils::GetSystemColor;
using Layout::ELayoutType;

namespace {

constexpr int TextColor = 0;
constexpr int BackgroundColor = 2;
constexpr int FontHeight = 14;
constexpr int ValueWidth = 70;
// For fonts that need more.
constexpr char LongValue[] = "20000.00 Hz";
constexpr Core::C2DSize SwitchSize(60, 25);
constexpr Core::C2DSize ListSize(72, 22);
constexpr int DragRange = 100;
constexpr int VerticalSizeCursor = 7;

GUI::ILightWidget* MakeBackground() {
    auto* const drawer = new Graphics::CColorDrawer(GetSystemColor(BackgroundColor), true);
    return new GUI::LightWidgets::CGraphicsLightWidget(drawer, 1);
}

// Works channel by channel in int, so that the sum can't overflow a byte: 255 and 240 give 495,
// and half of it, rounded down, is 247.
CRGBColor GetMean(CRGBColor a, CRGBColor b) {
    const auto mean = [](int x, int y) { return static_cast<uint8_t>((x + y) / 2); };
    return {mean(a.red, b.red), mean(a.green, b.green), mean(a.blue, b.blue)};
}

void SetTextColors(CTextControlGraphics& graphics) {
    const CRGBColor text = GetSystemColor(TextColor);
    for (int state = 0; state < PushableWidget::StateCount; ++state)
        graphics.SetStateTextColor(state, text);
    // Comes after the loop, which would otherwise put the full text color over this one.
    graphics.SetStateTextColor(static_cast<int>(PushableWidget::EStateValue::Disabled),
                               GetMean(text, GetSystemColor(BackgroundColor)));
}

template <class Cell, class Widget>
Layout::ILayoutCell* MakeCell(Widget& widget) {
    return new Cell(widget, 0, 0, 0, ELayoutType::Vertical);
}

} // namespace

CForm::CForm() : CLightWidgetAdapter(MakeBackground(), 1) {}

Graphics::CSharedFont CForm::GetFont() {
    Graphics::CSharedFont font(Graphics::GetDefaultFont());
    font.SetHeight(FontHeight);
    return font;
}

Layout::ILayoutCell* CForm::AddText(const char* text, const Graphics::IFont& font) {
    auto* const widget = new GUI::LightWidgets::CTextLightWidget(true);
    widget->GetGraphics().SetFont(font);
    widget->GetText().SetValue(text);
    GetLightWidget()->AddChild(widget, 1);
    return MakeCell<GUI::CLightWidgetLayoutCell>(*widget);
}

// Both sides grow by the same factor, in whole numbers. With a text height of 20 the least height
// is 25, so a field of 35 by 20 becomes 35 * 25 / 20 = 43 wide and 25 high. A field that is high
// enough stays as it is.
void CForm::FitToFont(GUI::Widgets::CTextEditBoxBase& field) {
    constexpr int FrameHeight = 5;
    const Core::C2DSize size = field.GetSize();
    const int needed =
        FrameHeight + Graphics::MeasureTextOnSurface("0", {}, 0, &field.GetFont(), nullptr).height;
    if (needed > size.height) field.SetSize({size.width * needed / size.height, needed});
}

// The form owns the control before its window is made. A text field is fitted after Create and
// before it gets its cell. The pointers in the result hold until Clear.
template <class Control, class Gestures>
CForm::CControl CForm::AddNative(std::unique_ptr<Control> control, const Gestures& gestures) {
    Control& added = *control;
    controls_.push_back(std::move(control));
    added.Create(*this);
    if constexpr (std::is_base_of_v<GUI::Widgets::CTextEditBoxBase, Control>) FitToFont(added);
    return {MakeCell<GUI::CWidgetLayoutCell>(added), &added, &gestures};
}

CForm::CControl CForm::AddCheckBox(ICaptureParam& param) {
    auto box = std::make_unique<CGUISysParamCheckBox>(param);
    // Taken before the move, which leaves the pointer empty. The object itself stays where it is,
    // so the reference holds.
    const auto& gestures = box->GetParamControl();
    return AddNative(std::move(box), gestures);
}

CForm::CControl CForm::AddSwitch(ICaptureParam& param, const char* text) {
    auto button = std::make_unique<CGUISysParamCheckBox>(param);
    button->SetPushButtonStyle(true);
    button->SetText(text);
    button->SetSize(SwitchSize);
    const auto& gestures = button->GetParamControl();
    return AddNative(std::move(button), gestures);
}

CForm::CControl CForm::AddNumberField(ICaptureParam& param, Core::C2DSize size) {
    auto field = std::make_unique<CGUISysParamTextEditBox>(param);
    field->GetHeld().GetDataToText().SetValueFormat("%.0f");
    field->GetHeld().GetDataToText().SetTextTemplate("{value}");
    field->SetSize(size);
    const auto& gestures = field->GetHeld();
    return AddNative(std::move(field), gestures);
}

CForm::CControl CForm::AddList(ICaptureParam& param, const std::vector<const char*>& items) {
    auto list = std::make_unique<CGUISysParamDropDownList>(param);
    list->SetSize(ListSize);
    list->SetFont(GetFont());
    // The arguments below are evaluated in no fixed order, so the gestures are asked for through
    // this reference and not through the pointer being moved.
    CGUISysParamDropDownList& added = *list;
    const CControl control = AddNative(std::move(list), added.GetParamControl());
    for (const char* const item : items)
        added.AddItem(item);
    return control;
}

CForm::CControl CForm::AddValue(ICaptureParam& param) {
    auto* const widget = new CGUIParamTextControl(param, true);
    widget->SetPixelRange(DragRange);
    const GUI::CCursor cursor(GUI::GUIUtils::GetSystemCursor(VerticalSizeCursor));
    widget->SetCursor(&cursor);

    auto& toText = widget->GetTextViewer().GetDataToText();
    const char* const unit = param.GetInfo().GetUnit();
    toText.SetUseUnitPrefixes(true);
    // A null or empty unit gets the shorter template, so no blank is left at the end.
    toText.SetTextTemplate(unit && *unit ? "{text_value} {unit}" : "{text_value}");

    SetTextColors(widget->GetGraphics());
    Graphics::CTextDrawer& drawer = widget->GetGraphics().GetTextDrawer();
    drawer.SetFont(GetFont());
    drawer.SetTextFormat(
        {Graphics::CTextFormat::SingleLine, Core::Align::EVAlign::Center, Core::Align::EHAlign::Right});
    drawer.SetAutoSizeXY(false, true);
    // If the long sample measures 82, the text is 82 wide; if it measures 64, it keeps 70. The
    // width doesn't follow the value, so the layout holds while the value changes.
    const int needed = Graphics::MeasureTextOnSurface(LongValue, {}, 0, &drawer.GetFont(), nullptr).width;
    drawer.SetSize({std::max(ValueWidth, needed), drawer.GetSize().height});
    GetLightWidget()->AddChild(widget, 1);
    return {MakeCell<GUI::CLightWidgetLayoutCell>(*widget), widget, &widget->GetParamControl()};
}

// The objects stay, so pointers to their gestures can still be read and disconnected before Clear.
void CForm::CloseControls() {
    for (const auto& control : controls_)
        control->Destroy();
}

void CForm::Clear() {
    CloseControls();
    controls_.clear();
    DetachLightWidget();
}

CDisablingLink::CDisablingLink() {
    link_.SetReverse(true);
    link_.Enable(true);
}

// The link is given a bare pointer to the wrapper. The wrapper lives on the heap, so it stays put
// when the vector grows.
void CDisablingLink::AddWidget(Core::IEnable& widget) {
    states_.push_back(WrapParam(widget, &Core::IEnable::IsEnabled, &Core::IEnable::Enable, MakeSwitchInfo()));
    link_.AddTargetObject(states_.back().get());
}

} // namespace Brisk::Audio::Plugin
