/*
 * Each setter updates the gradient before the stored colour, since storing a changed one notifies
 * listeners, who then find both up to date.
 */
#include "gui/graphs/ColorMapGraphics.h"

namespace Brisk::DataModel::GUIWidgets {

void CColorMapGraphics::SetLowColor(Graphics::CRGBColor color) {
    gradient_.SetStartColor(color);
    SetAndNotify(lowColor_, color);
}

void CColorMapGraphics::SetHighColor(Graphics::CRGBColor color) {
    gradient_.SetEndColor(color);
    SetAndNotify(highColor_, color);
}

} // namespace Brisk::DataModel::GUIWidgets
