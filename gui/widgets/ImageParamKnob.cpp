/*
 * Sets up a parameter knob with a strip of two frames, and gives its mouse and keyboard controls
 * the same pixel range.
 */
#include "gui/widgets/ImageParamKnob.h"

namespace Brisk::DataModel::GUIWidgets {

CGUIImageParamKnob::CGUIImageParamKnob(Objects::ICaptureParam& param) : control_(param) {
    SetFocusOnMouseOver(true);
    graphics_.SetFrameCount(2);
    ConnectGraphics();
}

void CGUIImageParamKnob::SetPixelRange(int pixels) {
    mouseControl_.SetPixelRange(pixels);
    keyboardControl_.SetPixelRange(pixels);
}

} // namespace Brisk::DataModel::GUIWidgets
