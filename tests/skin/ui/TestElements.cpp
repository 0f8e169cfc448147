/*
 * Builds a box, a button, a panel, a picture and an edit box from the attributes of TEST_ tags,
 * with as little as the tests need. The functions are local to their namespace and reach the skin
 * through the elements table, which pairs a tag with its function and, for two of them, the
 * attribute that names the bound object. A function makes the widget, binds it and hands it to the
 * handler, and its result tells whether the element is sound.
 */
#include "gui/core/TextEditBox.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgets.h"
#include "gui/widgets/Buttons.h"
#include "gui/widgets/SystemEditBoxes.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// Small elements for the tests of what all elements build on.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;

bool BeginBox(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    return ui.CreateGroupCell(attributes, CSkinUIElementsHandler::ReadLayoutType(attributes));
}

bool BeginButton(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const button = new CGUIInvisibleParamButton(ui.GetModel().GetFallbackParam());
    ui.BindParam(button->GetParamControl(), attributes);
    bool ok = ui.SetupParamControl(button->GetParamControl(), attributes);
    // The call stands left of && so that it runs even when ok is already false; the same goes for
    // AddSkinWidget below, which thus gets the button in spite of a failed setup.
    ok = ui.PublishPushedState(button->GetPushableState(), attributes) && ok;
    return ui.AddSkinWidget(button, attributes, true, CSkinUIElementsHandler::ReadWidgetSize(attributes)) &&
           ok;
}

bool BeginPanel(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const drawer = new Graphics::CColorDrawer(ui.ReadColor(attributes, "color", {}), true);
    return ui.AddSkinWidget(new GUI::LightWidgets::CGraphicsLightWidget(drawer, 1), attributes, false,
                            CSkinUIElementsHandler::ReadWidgetSize(attributes));
}

bool BeginPicture(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    using Graphics::CImageGraphics;
    auto* const picture = new GUI::LightWidgets::CBitmapLightWidget();
    const char* const state = attributes.GetValue("state");
    const CSkinImage image =
        ui.ReadImage(attributes, state ? std::vector{"image", state} : std::vector{"image"});
    image.ShowIn(picture->GetGraphics(), &CImageGraphics::SetImage, &CImageGraphics::SetAlphaImage);
    // Comes after the image is set and before GetSize, which is passed on as the size of the
    // widget.
    picture->GetGraphics().FitSizeToImage();
    return ui.AddSkinWidget(picture, attributes, true, {picture->GetSize()});
}

bool BeginEdit(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const box = new CGUISysStringEditBox(ui.GetModel().GetFallbackString());
    ui.BindString(box->GetHeld(), attributes);
    ui.GetSkinUI().AddCapture(box->GetHeld());
    return ui.ReadTextEditBoxAttributes(box, attributes);
}

const CUIElements elements{{"TEST_BOX", BeginBox},
                           {"TEST_BUTTON", BeginButton, "param_id"},
                           {"TEST_PANEL", BeginPanel},
                           {"TEST_PICTURE", BeginPicture},
                           {"TEST_EDIT", BeginEdit, "string_id"}};

} // namespace
} // namespace Brisk::AppEngine
