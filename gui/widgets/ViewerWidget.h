#pragma once

#include "gui/light/LightWidgetBase.h"

namespace Brisk::DataModel::GUIWidgets {

// Shows an object of the data model, and leaves the mouse to what lies below. The viewer follows the object,
// which outlives the widget unless the viewer is connected to another one first; the drawer shows the viewer.
template <class Viewer, class Drawer>
class TViewerWidget : public GUI::CLightWidget {
public:
    template <class Object>
    explicit TViewerWidget(const Object& object)
        : TViewerWidget(object, [](Viewer& viewer) -> Viewer& { return viewer; }) {}
    ~TViewerWidget() override { DisconnectGraphics(); }

    Viewer& GetViewer() { return viewer_; }
    using CLightWidget::GetGraphics;
    Drawer& GetGraphics() override { return graphics_; }

protected:
    // For drawers that show only a part of the viewer.
    template <class Object, class GetPart>
    TViewerWidget(const Object& object, GetPart getPart) : viewer_(object), graphics_(getPart(viewer_)) {
        SetMouseSensitive(false);
        ConnectGraphics();
    }

private:
    Viewer viewer_;
    Drawer graphics_;
};

} // namespace Brisk::DataModel::GUIWidgets
