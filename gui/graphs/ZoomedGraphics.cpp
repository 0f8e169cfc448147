/*
 * Wires a drawer to its events: zooms and changes of its own size are passed on as one change
 * event, while updates make it draw again.
 */
#include "gui/graphs/ZoomedGraphics.h"

#include <utility>

namespace Brisk::DataModel::GUIWidgets {

CZoomedGraphics::CZoomedGraphics(const Controls::IParamViewerConfig& xAxis,
                                 const Controls::IParamViewerConfig& yAxis, CEvents updates, CEvents zooms)
    : xAxis_(xAxis), yAxis_(yAxis), updates_(std::move(updates)), zooms_(std::move(zooms)) {
    GetSizeChangedEvent().Connect(changeCommand_);
    for (Core::IEventProvider* event : zooms_)
        event->Connect(changeCommand_);
    for (Core::IEventProvider* event : updates_)
        event->Connect(updateCommand_);
}

// The events live longer than the drawer, and the commands are its members, so none may stay
// connected.
CZoomedGraphics::~CZoomedGraphics() {
    for (Core::IEventProvider* event : zooms_)
        event->DisconnectAll(&changeCommand_);
    for (Core::IEventProvider* event : updates_)
        event->DisconnectAll(&updateCommand_);
}

} // namespace Brisk::DataModel::GUIWidgets
