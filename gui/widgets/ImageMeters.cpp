/*
 * Sets up two meters that display a parameter: the viewer takes the parameter, mouse input is
 * turned off and the graphics member is connected.
 */
#include "gui/widgets/ImageMeters.h"

namespace Brisk::DataModel::GUIWidgets {

CGUIImageParamLinearMeter::CGUIImageParamLinearMeter(const Objects::IConstCaptureParam& param)
    : viewer_(param) {
    SetMouseSensitive(false);
    ConnectGraphics();
}

CGUIImageParamMeter::CGUIImageParamMeter(const Objects::IConstCaptureParam& param) : viewer_(param) {
    SetMouseSensitive(false);
    ConnectGraphics();
}

} // namespace Brisk::DataModel::GUIWidgets
