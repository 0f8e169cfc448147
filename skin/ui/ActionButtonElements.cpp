#include "gui/widgets/Buttons.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// Buttons that run an action.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;

template <class Button>
bool BeginActionButton(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const button = new Button(ui.GetModel().GetFallbackAction());
    ui.BindAction(button->GetActionControl(), attributes);
    ui.GetSkinUI().AddCapture(button->GetActionControl());
    CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    if constexpr (std::is_same_v<Button, CGUIImageActionButton>) {
        ui.ReadStateImages(button->GetGraphics(), attributes);
        button->GetGraphics().UpdateSize();
        size = {button->GetGraphics().GetSize()};
    }
    const bool ok = ui.PublishPushedState(button->GetPushableState(), attributes);
    button->SetExecuteOnMouseDown(Containers::AttributeEquals(attributes, "execute_on_mouse_down", "true"));
    return ui.AddSkinWidget(button, attributes, true, size) && ok;
}

const CUIElements elements{
    {"IMAGE_ACTION_BUTTON", BeginActionButton<CGUIImageActionButton>, "action_id;action"},
    {"INVISIBLE_ACTION_BUTTON", BeginActionButton<CGUIInvisibleActionButton>, "action_id;action"}};

} // namespace
} // namespace Brisk::AppEngine
