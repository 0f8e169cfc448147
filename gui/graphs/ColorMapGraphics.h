#pragma once

#include "datamodel/controls/GraphViewer.h"
#include "gui/graphs/ColorCells.h"
#include "gui/graphs/ZoomedGraphics.h"

namespace Brisk::DataModel::GUIWidgets {

// Base of the drawers that show values as colours between two others, in cells that fill the drawing. New
// colours and sample rates show with the next drawing.
class CColorMapGraphics : public CZoomedGraphics {
public:
    void SetLowColor(Graphics::CRGBColor color);
    void SetHighColor(Graphics::CRGBColor color);
    // Cells for each pixel of an axis without positions.
    void SetSampleRate(float rate) { SetAndNotify(sampleRate_, rate); }
    // Kept for the skin; cells have no edges to smooth.
    void SetAntiAlias(bool antiAlias) { SetAndNotify(antiAlias_, antiAlias); }
    Core::IEventProvider& GetSettingsChangedEvent() const { return settingsChangedEvent_; }
    Core::IEventProvider& GetExtraPixelsChangedEvent() const { return GetChangeEvents(); }

    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return false; }

protected:
    using CZoomedGraphics::CZoomedGraphics;

    // Along as many pixels.
    int GetSampleCount(int length) const {
        return LimitCellCount(Truncate(static_cast<float>(length) * sampleRate_), length);
    }
    const Graphics::CHSVGradient& GetGradient() const { return gradient_; }

private:
    template <class T>
    void SetAndNotify(T& member, T value) {
        if (!(member != value)) return;
        member = value;
        settingsChangedEvent_.Notify();
    }

    Graphics::CRGBColor lowColor_;
    Graphics::CRGBColor highColor_{255, 255, 255};
    mutable Core::CEventProvider settingsChangedEvent_;
    float sampleRate_ = 1;
    bool antiAlias_ = false;
    Graphics::CHSVGradient gradient_;
};

} // namespace Brisk::DataModel::GUIWidgets
