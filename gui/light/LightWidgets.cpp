/*
 * Gives the text widget's drawer its background mode and system colours before ConnectGraphics,
 * which must come last in a constructor.
 */
#include "gui/light/LightWidgets.h"

#include "gui/core/GUIUtils.h"

namespace Brisk::GUI::LightWidgets {

CTextLightWidget::CTextLightWidget(bool transparentBackground) {
    drawer_.SetTransparentBackground(transparentBackground);
    drawer_.SetBackgroundColor(GUIUtils::GetSystemColor(2));
    drawer_.SetTextColor(GUIUtils::GetSystemColor(0));
    ConnectGraphics();
}

} // namespace Brisk::GUI::LightWidgets
