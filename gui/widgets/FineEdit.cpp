#include "gui/widgets/FineEdit.h"

namespace Brisk::DataModel::GUIWidgets {

void CFineEdit::Show(GUI::ILightWidget& widget, Core::C2DPoint point) {
    dialog_->SetVisible(false);
    if (!dialog_->CreateOnLightWidget(widget)) return;
    RunSteps(
        lifetime_, [&] { dialog_->SetPosition(widget.GetScreenPosition() + (point - Core::C2DPoint())); },
        [&] { dialog_->SetVisible(true); },
        // Only a window that can be seen takes the focus.
        [&] { dialog_->BringToFront(); });
}

} // namespace Brisk::DataModel::GUIWidgets
