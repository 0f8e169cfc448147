#pragma once

#include "datamodel/controls/ParamViewerConfig.h"
#include "gui/graphics/2DGraphics.h"

#include <vector>

namespace Brisk::DataModel::GUIWidgets {

// Base of the drawers of graphs, whose axes may show only a part of their range.
class CZoomedGraphics : public Graphics::C2DGraphicsBase {
public:
    ~CZoomedGraphics() override;

    // By how much the whole axes would be longer than what the drawing shows of them.
    double GetXExtraPixels() const { return (xAxis_.GetZoom() - 1) * GetSize().width; }
    double GetYExtraPixels() const { return (yAxis_.GetZoom() - 1) * GetSize().height; }
    // When these may have changed.
    Core::IEventProvider& GetChangeEvents() const { return changeEvent_; }

protected:
    using CEvents = std::vector<Core::IEventProvider*>;

    // The axes run from left to right and from the bottom up. Updates mean drawing again, zooms the event
    // above. The events outlive the drawer.
    CZoomedGraphics(const Controls::IParamViewerConfig& xAxis, const Controls::IParamViewerConfig& yAxis,
                    CEvents updates, CEvents zooms);

private:
    const Controls::IParamViewerConfig& xAxis_;
    const Controls::IParamViewerConfig& yAxis_;
    CEvents updates_;
    CEvents zooms_;
    mutable Core::CEventProvider changeEvent_;
    Core::TCommand<Core::CEventProvider> changeCommand_{&changeEvent_, &Core::CEventProvider::Notify};
    Core::TCommand<CZoomedGraphics> updateCommand_{this, &CZoomedGraphics::Invalidate};
};

} // namespace Brisk::DataModel::GUIWidgets
