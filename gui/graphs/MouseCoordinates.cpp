/*
 * Turns the mouse position over a pad into two positions from 0 to 1, writes them to two controls
 * and then hands the event on. Both writes and the forwarding depend on one lifetime, because a
 * parameter change may end the widget halfway.
 */
#include "gui/graphs/MouseCoordinates.h"

#include "gui/widgets/Steps.h"

namespace Brisk::DataModel::GUIWidgets {

CMouseCoordinatesMouseControl::CMouseCoordinatesMouseControl(GUI::IMouseTarget& next,
                                                             const Graphics::I2DSize& area,
                                                             Controls::IParamControl& x,
                                                             Controls::IParamControl& y)
    : CMouseTarget(next), area_(area), x_(x), y_(y) {}

bool CMouseCoordinatesMouseControl::Follow(Core::C2DPoint point) {
    const Core::C2DSize size = GetArea();
    const bool inside = Core::C2DRectangle({0, 0}, size).Contains(point);
    // An axis that is one pixel long has no positions.
    const auto set = [inside](Controls::IParamControl& control, double distance, int length) {
        // On a length of 101, pixel 0 gives 0 and pixel 100 gives 1. Outside the area the controls
        // keep their positions, while the event still goes on.
        if (inside && length > 1) control.SetPosition(distance / (length - 1));
    };
    return RunSteps(
        lifetime_, [&] { set(x_, point.x, size.width); },
        [&] { set(y_, size.height - 1 - point.y, size.height); });
}

void CMouseCoordinatesMouseControl::OnMouseMove(const GUI::IMouseEvent& event) {
    if (Follow(event.GetPosition())) CMouseTarget::OnMouseMove(event);
}

void CMouseCoordinatesMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (Follow(event.GetPosition())) CMouseTarget::OnMouseDrag(event);
}

} // namespace Brisk::DataModel::GUIWidgets
