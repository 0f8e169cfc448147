#pragma once

#include "gui/light/LightWidgetBase.h"
#include "gui/widgets/LinearMeterGraphics.h"
#include "gui/widgets/StateGraphics.h"

// Widgets that show a parameter and leave the mouse to what lies below them. The parameter outlives them, or
// their viewer is connected to another one first.
namespace Brisk::DataModel::GUIWidgets {

// As a bar that lights up, with or without a thumb.
class CGUIImageParamLinearMeter : public GUI::CLightWidget {
public:
    explicit CGUIImageParamLinearMeter(const Objects::IConstCaptureParam& param);
    ~CGUIImageParamLinearMeter() override { DisconnectGraphics(); }

    Controls::CParamViewer& GetParamViewer() { return viewer_; }
    using CLightWidget::GetGraphics;
    CGUIImageParamLinearMeterGraphics& GetGraphics() override { return graphics_; }

private:
    Controls::CParamViewer viewer_;
    CGUIImageParamLinearMeterGraphics graphics_{viewer_, GetStateValue()};
};

// As a frame of a film strip: a needle, a chain of lamps.
class CGUIImageParamMeter : public GUI::CLightWidget {
public:
    explicit CGUIImageParamMeter(const Objects::IConstCaptureParam& param);
    ~CGUIImageParamMeter() override { DisconnectGraphics(); }

    Controls::CParamViewer& GetParamViewer() { return viewer_; }
    using CLightWidget::GetGraphics;
    CGUIImageParamMeterGraphics& GetGraphics() override { return graphics_; }

private:
    Controls::CParamViewer viewer_;
    CInactiveWidgetState state_{*this};
    CGUIImageParamMeterGraphics graphics_{viewer_, state_};
};

} // namespace Brisk::DataModel::GUIWidgets
