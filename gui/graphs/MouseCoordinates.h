#pragma once

#include "datamodel/controls/ParamControl.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgetBase.h"

namespace Brisk::DataModel::GUIWidgets {

// Writes where the mouse is into two parameters while it moves, with a button held or not: x from left to
// right, y from the bottom up. That is no gesture.
class CMouseCoordinatesMouseControl : public GUI::CMouseTarget {
public:
    // The area is that of the widget's drawer.
    CMouseCoordinatesMouseControl(GUI::IMouseTarget& next, const Graphics::I2DSize& area,
                                  Controls::IParamControl& x, Controls::IParamControl& y);

    void OnMouseMove(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;

protected:
    Core::C2DSize GetArea() const { return area_.GetSize(); }

    // Every change of a parameter may end the widget.
    Core::CLifetime lifetime_;

private:
    // True when the widget still lives.
    bool Follow(Core::C2DPoint point);

    const Graphics::I2DSize& area_;
    Controls::IParamControl& x_;
    Controls::IParamControl& y_;
};

// An invisible pad for that. The parameters outlive it, or its controls are connected to others first.
class CGUIParamMouseCoordinates : public GUI::CLightWidget {
public:
    CGUIParamMouseCoordinates(Objects::ICaptureParam& x, Objects::ICaptureParam& y) : x_(x), y_(y) {}
    ~CGUIParamMouseCoordinates() override { DisconnectGraphics(); }

    Controls::CParamControl& GetXControl() { return x_; }
    Controls::CParamControl& GetYControl() { return y_; }
    using CLightWidget::GetGraphics;
    Graphics::C2DEmptyGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }

private:
    Controls::CParamControl x_;
    Controls::CParamControl y_;
    Graphics::C2DEmptyGraphics graphics_;
    CMouseCoordinatesMouseControl mouseControl_{CLightWidget::GetMouseTarget(), graphics_, x_, y_};
};

} // namespace Brisk::DataModel::GUIWidgets
