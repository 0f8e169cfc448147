#pragma once

#include "core/EventListener.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/controls/GraphViewer.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "gui/graphics/TextDrawer.h"
#include "gui/widgets/ViewerWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Writes the values of an axis beside it, one for each position, beginning with the default value. They look
// as the parameter is written elsewhere.
class CGUIRulerGraphics : public Graphics::C2DGraphicsBase {
public:
    enum EOrientation { Horizontal, Vertical };

    // The axis outlives the drawer.
    explicit CGUIRulerGraphics(const Controls::IParamViewerConfig& axis);

    void SetTextColor(Graphics::CRGBColor color);
    // The drawer keeps a clone.
    void SetFont(const Graphics::IFont& font);
    // Whatever is not Horizontal is vertical.
    void SetOrientation(int orientation) { SetAndInvalidate(orientation_, orientation); }
    // Pixels before the first and after the last position.
    void SetMargin(int margin) { SetAndInvalidate(margin_, margin); }
    // Otherwise texts begin at their position.
    void SetCenteredLabels(bool centered) { SetAndInvalidate(centered_, centered); }
    // Takes the height of a text and keeps the width.
    void FitHeightToText();
    // How the values are written. What changes there shows with the next drawing.
    Objects::CParamDataToText& GetDataToText() { return labelText_.GetDataToText(); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return true; }

private:
    // The text of the value at a position.
    void SetLabel(double position) { label_.SetValue(axis_.PositionToValue(position)); }

    int orientation_ = Horizontal;
    const Controls::IParamViewerConfig& axis_;
    Objects::CCaptureParam label_;
    int margin_ = 0;
    bool centered_ = true;
    Controls::CParamTextViewer labelText_{label_};
    Graphics::CTextDrawer labelDrawer_{labelText_};
    Core::TEventListener<CGUIRulerGraphics> axisListener_{this, &CGUIRulerGraphics::Invalidate,
                                                          &axis_.GetConfigChangedEvent()};
};

// For any range.
using CGUIRuler = TViewerWidget<Controls::CParamViewerConfig, CGUIRulerGraphics>;

// For the axes of a curve, beside a CGUICurveViewer: below or above it, and at its left.
class CGUIXCurveRuler : public TViewerWidget<Controls::CCurveViewer, CGUIRulerGraphics> {
public:
    explicit CGUIXCurveRuler(const Objects::IConstCaptureCurve& curve);
};

class CGUIYCurveRuler : public TViewerWidget<Controls::CCurveViewer, CGUIRulerGraphics> {
public:
    explicit CGUIYCurveRuler(const Objects::IConstCaptureCurve& curve);
};

} // namespace Brisk::DataModel::GUIWidgets
