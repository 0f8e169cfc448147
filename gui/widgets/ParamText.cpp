/*
 * Shows a parameter as text, either for editing by mouse and keys or for display only. The
 * editable widget feeds its viewer's text and its push state into the graphics, which adjusts
 * colour and size whenever their events fire.
 */
#include "gui/widgets/ParamText.h"

#include "gui/core/GUIUtils.h"

namespace Brisk::DataModel::GUIWidgets {

namespace {

void SetSystemColors(Graphics::CTextDrawer& drawer) {
    drawer.SetBackgroundColor(GUI::GUIUtils::GetSystemColor(2));
    drawer.SetTextColor(GUI::GUIUtils::GetSystemColor(0));
}

} // namespace

CTextControlGraphics::CTextControlGraphics(const Core::TIConstValue<const char*>& text,
                                           const Core::TIConstValue<PushableWidget::EStateValue>& state)
    : TWrappedGraphics(text), state_(state) {
    // The listeners react only to later changes, so the first size and colour are set here.
    UpdateSize();
    UpdateColor();
}

// The state must be from 0 to below StateCount, as it indexes the array unchecked.
void CTextControlGraphics::SetStateTextColor(int state, Graphics::CRGBColor color) {
    Graphics::CRGBColor& stored = colors_[static_cast<size_t>(state)];
    if (stored == color) return;
    stored = color;
    UpdateColor();
}

CGUIParamTextControl::CGUIParamTextControl(Objects::ICaptureParam& param, bool transparentBackground)
    : control_(param), viewer_(param) {
    SetFocusOnMouseOver(true);
    graphics_.GetTextDrawer().SetTransparentBackground(transparentBackground);
    SetSystemColors(graphics_.GetTextDrawer());
    // The graphics is a member, so it is connected once the members exist, and the destructor
    // disconnects it before they go.
    ConnectGraphics();
}

void CGUIParamTextControl::SetPixelRange(int pixels) {
    mouseControl_.SetPixelRange(pixels);
    keyboardControl_.SetPixelRange(pixels);
}

CGUIParamTextWidget::CGUIParamTextWidget(const Objects::IConstCaptureParam& param) : TViewerWidget(param) {
    SetSystemColors(GetGraphics());
}

} // namespace Brisk::DataModel::GUIWidgets
