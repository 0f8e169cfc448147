/*
 * Creates a window for a light widget on that widget's host, first moving it to the widget's
 * screen position.
 */
#include "gui/core/Window.h"

#include "gui/core/LightWidget.h"

namespace Brisk::GUI {

bool CWindow::CreateOnLightWidget(ILightWidget& parent) {
    IWidget* const host = parent.GetHostWidget();
    if (!host) return false;
    SetPosition(parent.GetScreenPosition());
    return CreateOnParent(*host);
}

} // namespace Brisk::GUI
