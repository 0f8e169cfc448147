/*
 * Reserves one image slot per state and selects the current state's image before any image is set.
 */
#include "gui/widgets/StateGraphics.h"

namespace Brisk::DataModel::GUIWidgets {

CPushableImageWidgetGraphics::CPushableImageWidgetGraphics(
    const Core::TIConstValue<PushableWidget::EStateValue>& state)
    : state_(state) {
    drawer_.GetCatalog().SetCount(PushableWidget::StateCount);
    OnStateChanged();
}

} // namespace Brisk::DataModel::GUIWidgets
