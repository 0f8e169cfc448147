#include "gui/core/LightWidget.h"

namespace Brisk::GUI {

Core::C2DRectangle GetVisibleRectangle(const ILightWidget& widget) {
    Core::C2DRectangle visible(widget.GetPosition(), widget.GetSize());
    for (const ILightWidget* ancestor = widget.GetParent(); ancestor; ancestor = ancestor->GetParent()) {
        const Core::C2DPoint position = ancestor->GetPosition();
        visible.Offset(position - Core::C2DPoint());
        visible = visible.Intersection({position, ancestor->GetSize()});
    }
    return visible;
}

} // namespace Brisk::GUI
