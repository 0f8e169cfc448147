/*
 * Shows a skin as the content of a dialog. Creating the window sets the product's variables and
 * the close action, then opens the skin; destroying it ends the skin first. A click on close only
 * posts the destruction, so that the action can return before the window goes.
 */
#include "skin/ui/GUISkinAboutDialog.h"

#include <string>

namespace Brisk::AppEngine {

CGUISkinAboutDialog::CGUISkinAboutDialog(const char* skinFile)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()), skinFile_(skinFile) {
    SetCloseOnEscape(true);
}

void CGUISkinAboutDialog::SetSkinVariable(const char* name, const char* value) {
    // A null value becomes an empty text, so the variable is defined even when the product lacks
    // that entry.
    skinWindow_.GetModelFactory().GetNamedConstants().SetValue(name, value ? value : "");
}

bool CGUISkinAboutDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    using DataModel::Objects::CAction;
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    const char* const name = productInfo_.GetName();
    SetTitle((std::string("About ") + (name ? name : "")).c_str());
    GUI::IWidget* const content = GetContentWidget();
    if (!content) return false;

    // Variables and action must be there before Open, which reads the skin.
    SetSkinVariable("SOFTWARE_NAME", name);
    SetSkinVariable("SOFTWARE_VERSION", productInfo_.GetVersion());
    SetSkinVariable("SOFTWARE_COPYRIGHT", productInfo_.GetCopyright());
    SetSkinVariable("SOFTWARE_COMMENT", productInfo_.GetComment());
    skinWindow_.GetSkinUI().GetSkinModel().AddAction("CloseWindow", new CAction(&closeCommand_, false), 1);
    return skinWindow_.Open(*content, skinFile_.GetString(), true);
}

void CGUISkinAboutDialog::OnDestroy(const GUI::IEvent& event) {
    skinWindow_.Destroy();
    CWidgetEventsTarget::OnDestroy(event);
}

// The button that is clicked lies in this window.
void CGUISkinAboutDialog::PostClose() { GetThreadInvoker().Post(&destroyCommand_, false); }

void CGUISkinAboutDialog::FollowSkinSize() {
    if (GUI::IWidget* const content = GetContentWidget()) content->SetSize(skinWindow_.GetSize());
}

} // namespace Brisk::AppEngine
