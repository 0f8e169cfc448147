/*
 * Sets up the two string widgets and handles the mouse on the editable one, where both actions go
 * through its control_ and are guarded by its lifetime.
 */
#include "gui/widgets/StringViewers.h"

#include "gui/widgets/FineEditDialogs.h"
#include "gui/widgets/Steps.h"

namespace Brisk::DataModel::GUIWidgets {

CGUIStringViewer::CGUIStringViewer(const Objects::IConstCaptureString& string, bool transparentBackground)
    : TViewerWidget(string) {
    GetGraphics().SetTransparentBackground(transparentBackground);
    // The base constructor turned this off, so it has to be set here, after it.
    SetMouseSensitive(true);
}

CGUIStringEditableViewer::CGUIStringEditableViewer(Objects::ICaptureString& string,
                                                   bool transparentBackground)
    : control_(string), viewer_(string) {
    drawer_.SetTransparentBackground(transparentBackground);
    ConnectGraphics();
}

void CGUIStringEditableViewer::CMouseEvents::OnLeftClick(const GUI::IMouseEvent& event) {
    RunSteps(
        widget_.lifetime_,
        [&] { fineEdit_.Open<CGUISysStringFineEditDialog>(widget_, event.GetPosition(), widget_.control_); },
        [&] { CMouseTarget::OnLeftClick(event); });
}

// The event ends here and is not passed to the next target, unlike a left click. The reset is one
// captured gesture, and its remaining steps are skipped if a listener ends the widget.
void CGUIStringEditableViewer::CMouseEvents::OnRightButtonDown(const GUI::IMouseEvent&) {
    Controls::CStringControl& string = widget_.control_;
    RunSteps(
        widget_.lifetime_, [&] { string.BeginCapture(); },
        [&] { string.SetValue(string.GetInfo().GetDefaultValue()); }, [&] { string.EndCapture(); });
}

} // namespace Brisk::DataModel::GUIWidgets
