#include "gui/graphs/MouseCoordinates.h"
#include "gui/graphs/XYZoomSelector.h"
#include "gui/widgets/ImageParamJoystick.h"
#include "skin/ui/ControlAttributes.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// Pads: the mouse changes several parameters at once.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;
using DataModel::Controls::CParamControl;

// The control of one parameter. The prefix stands before the names of all its attributes.
struct CAxis {
    bool IsGiven(const Attributes& attributes) const {
        return attributes.GetValue((std::string(prefix) + "param_id").c_str());
    }

    const char* prefix;
    CParamControl& control;
};

// A parameter that is not given stays the fallback.
template <size_t Count>
bool SetUpAxes(CSkinUIElementsHandler& ui, const Attributes& attributes, const CAxis (&axes)[Count]) {
    bool ok = true;
    for (const CAxis& axis : axes) {
        if (axis.IsGiven(attributes)) ui.BindParam(axis.control, attributes, axis.prefix);
        ok = ui.SetupParamControl(axis.control, attributes, axis.prefix) && ok;
    }
    return ok;
}

template <size_t Count>
void WarnIfUnused(CSkinUIElementsHandler& ui, const Attributes& attributes, const CAxis (&axes)[Count],
                  const char* warning) {
    for (const CAxis& axis : axes)
        if (axis.IsGiven(attributes)) return;
    ui.GetModelFactory().Warn(warning);
}

bool AddPad(CSkinUIElementsHandler& ui, GUI::ILightWidget* pad, const Attributes& attributes) {
    return ui.AddSkinWidget(pad, attributes, true, CSkinUIElementsHandler::ReadWidgetSize(attributes));
}

bool BeginScratchPad(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    using DataModel::Objects::EParamType;
    auto& fallback = ui.GetModel().GetFallbackParam();
    auto* const pad = new CParamScratchPad(fallback, fallback, fallback);
    const CAxis axes[] = {{"x_", pad->GetXControl()}, {"y_", pad->GetYControl()}, {"z_", pad->GetZControl()}};
    bool ok = SetUpAxes(ui, attributes, axes);
    pad->SetZEnabled(axes[2].IsGiven(attributes));
    ReadResetKey(*pad, attributes);
    WarnIfUnused(ui, attributes, axes, "XYZ_PARAM_SCRATCH_PAD, not connected to any parameter (x, y or z)");

    const auto readRange = [&](const char* name, auto get, auto set) {
        ReadPixelRange(*pad, attributes, set, name);
        ok = ui.Publish(attributes, {name, EParamType::Integer, 0, Unlimited}, [&] {
            return new DataModel::TCaptureValueWrapper(pad, get, set);
        }) && ok;
    };
    readRange("x_pixel_range", &CParamScratchPad::GetXPixelRange, &CParamScratchPad::SetXPixelRange);
    readRange("y_pixel_range", &CParamScratchPad::GetYPixelRange, &CParamScratchPad::SetYPixelRange);
    readRange("z_pixel_range", &CParamScratchPad::GetZPixelRange, &CParamScratchPad::SetZPixelRange);
    return AddPad(ui, pad, attributes) && ok;
}

bool BeginJoystick(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto& fallback = ui.GetModel().GetFallbackParam();
    auto* const joystick = new CGUIImageParamJoystick(fallback, fallback, fallback);
    const CAxis axes[] = {
        {"x_", joystick->GetXControl()}, {"y_", joystick->GetYControl()}, {"z_", joystick->GetZControl()}};
    bool ok = SetUpAxes(ui, attributes, axes);
    for (const CAxis& axis : axes) {
        if (axis.IsGiven(attributes))
            ok = ui.GetModelFactory().CreateEnabledParam(axis.control, attributes, axis.prefix) && ok;
        else
            axis.control.Enable(false);
    }
    joystick->SetZEnabled(axes[2].IsGiven(attributes));
    ReadResetKey(*joystick, attributes);
    WarnIfUnused(ui, attributes, axes,
                 "XYZ_IMAGE_PARAM_JOYSTICK, not connected to any parameter (x, y or z)");

    CImageJoystickGraphics& drawer = joystick->GetGraphics();
    ui.ReadStateImages(drawer, attributes, {"thumb_image"});
    drawer.SetHMargin(Containers::GetIntAttribute(attributes, "h_margin", drawer.GetHMargin()));
    drawer.SetVMargin(Containers::GetIntAttribute(attributes, "v_margin", drawer.GetVMargin()));
    ok = ui.PublishPushedState(joystick->GetPushableState(), attributes) && ok;
    return AddPad(ui, joystick, attributes) && ok;
}

bool BeginCoordinatesPad(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto& fallback = ui.GetModel().GetFallbackParam();
    auto* const pad = new CGUIParamMouseCoordinates(fallback, fallback);
    const CAxis axes[] = {{"x_", pad->GetXControl()}, {"y_", pad->GetYControl()}};
    const bool ok = SetUpAxes(ui, attributes, axes);
    WarnIfUnused(ui, attributes, axes, "XY_PARAM_PAD, not connected to any parameter (x or y)");
    return AddPad(ui, pad, attributes) && ok;
}

bool BeginZoomPad(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto& fallback = ui.GetModel().GetFallbackParam();
    auto* const pad = new CGUIXYZoomSelector(fallback, fallback, fallback, fallback, fallback, fallback);
    const CAxis axes[] = {{"x_", pad->GetXControl()},
                          {"y_", pad->GetYControl()},
                          {"x_zoom_", pad->GetXZoomControl()},
                          {"y_zoom_", pad->GetYZoomControl()},
                          {"x_offset_", pad->GetXOffsetControl()},
                          {"y_offset_", pad->GetYOffsetControl()}};
    const bool ok = SetUpAxes(ui, attributes, axes);
    ReadResetKey(*pad, attributes);
    pad->GetGraphics().SetColor(CSkinUIElementsHandler::ReadColor(attributes, "color", {255, 255, 255}));
    return AddPad(ui, pad, attributes) && ok;
}

constexpr const char* Params = "x_param_id;y_param_id;z_param_id";

const CUIElements elements{{"XYZ_PARAM_SCRATCH_PAD", BeginScratchPad, Params},
                           {"XYZ_IMAGE_PARAM_JOYSTICK", BeginJoystick, Params},
                           {"XY_PARAM_PAD", BeginCoordinatesPad, Params},
                           {"XY_ZOOM_SELECT_PAD", BeginZoomPad,
                            "x_param_id;y_param_id;x_zoom_param_id;y_zoom_param_id;x_offset_param_id;"
                            "y_offset_param_id"}};

} // namespace
} // namespace Brisk::AppEngine
