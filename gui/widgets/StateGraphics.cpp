#include "gui/widgets/StateGraphics.h"

namespace Brisk::DataModel::GUIWidgets {

CPushableImageWidgetGraphics::CPushableImageWidgetGraphics(
    const Core::TIConstValue<PushableWidget::EStateValue>& state)
    : state_(state) {
    drawer_.GetCatalog().SetCount(PushableWidget::StateCount);
    state_.GetValueChangedEvent().Connect(stateCommand_);
    OnStateChanged();
}

CPushableImageWidgetGraphics::~CPushableImageWidgetGraphics() {
    state_.GetValueChangedEvent().DisconnectAll(&stateCommand_);
}

} // namespace Brisk::DataModel::GUIWidgets
