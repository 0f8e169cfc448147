#pragma once

#include "core/EventListener.h"
#include "datamodel/controls/ParamViewer.h"
#include "datamodel/wrappers/LinearMeterSize.h"
#include "gui/core/LightWidget.h"
#include "gui/graphics/MultiImageDrawer.h"
#include "gui/widgets/WidgetState.h"

#include <type_traits>

// The picture of sliders and of linear meters: a bar that is lit up to the position, and a thumb on it.
namespace Brisk::DataModel::GUIWidgets {

// Draws the bar from two images of the same size, a lit and an unlit one, for each state. Fills from left to
// right, or from the bottom up. The margins are caps at its start and end, which light up when the position
// leaves 0 and when it reaches 1. Reversed, lit and unlit change places.
class CMultiBitmapLinearDrawer : public Graphics::C2DGraphicsBase {
public:
    // The owner fills both catalogs and then calls UpdateSize.
    Graphics::CDynamicImageCatalog& GetUnlitCatalog() { return unlit_; }
    Graphics::CDynamicImageCatalog& GetLitCatalog() { return lit_; }
    Core::C2DSize GetMaxImageSize() const;
    void UpdateSize() { SetSize(GetMaxImageSize()); }

    void SetHorizontal(bool horizontal) { SetAndInvalidate(horizontal_, horizontal); }
    bool IsHorizontal() const { return horizontal_; }
    void SetMarginBefore(int margin) { SetAndInvalidate(marginBefore_, margin); }
    int GetMarginBefore() const { return marginBefore_; }
    void SetMarginAfter(int margin) { SetAndInvalidate(marginAfter_, margin); }
    int GetMarginAfter() const { return marginAfter_; }
    void SetPosition(float position) { SetAndInvalidate(position_, position); }
    float GetPosition() const { return position_; }
    void SetImageIndex(int index) { SetAndInvalidate(imageIndex_, index); }
    void SetReversed(bool reversed) { SetAndInvalidate(reversed_, reversed); }

    // What lies between the margins, along the bar.
    int64_t GetCourse() const;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override {
        return unlit_.IsTransparent(imageIndex_) || lit_.IsTransparent(imageIndex_);
    }

private:
    Graphics::CDynamicImageCatalog unlit_;
    Graphics::CDynamicImageCatalog lit_;
    float position_ = 0;
    int imageIndex_ = 0;
    bool reversed_ = false;
    bool horizontal_ = false;
    int marginBefore_ = 0;
    int marginAfter_ = 0;
};

// Bar and thumb of a parameter, without the state of the widget.
class CLinearMeterGraphicsBase : public Graphics::C2DGraphicsBase {
public:
    CMultiBitmapLinearDrawer& GetBar() { return bar_; }
    Graphics::CMultiImageDrawer& GetThumb() { return thumb_; }
    // The points of the two images that lie on one line, and the one of the thumb that travels. A coordinate
    // of -1 is the middle. Set before the size is computed.
    void SetBarCentre(Core::C2DPoint centre) { barCentre_ = centre; }
    void SetThumbCentre(Core::C2DPoint centre) { thumbCentre_ = centre; }

    // The smallest size in which the thumb is whole everywhere.
    Core::C2DSize ComputeSize() const { return GetMeasures().ComputeSize(); }
    // Where the top left corners are.
    Core::C2DPoint GetBarOrigin() const;
    Core::C2DPoint GetThumbOrigin() const;
    bool IsThumbAt(Core::C2DPoint point) const;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override;
    // Sizes the bar to leave room for the thumb.
    void SetSize(Core::C2DSize size) override;

protected:
    CLinearMeterGraphicsBase(const Controls::IParamViewer& viewer, int stateCount);

    void SetImageIndex(int index);

private:
    CLinearMeterSize GetMeasures() const;
    void InvalidateBar();
    void InvalidateThumb();
    void OnPositionChanged();

    Core::C2DPoint barCentre_{-1, -1};
    Core::C2DPoint thumbCentre_{-1, -1};
    CMultiBitmapLinearDrawer bar_;
    Graphics::CMultiImageDrawer thumb_;
    const Controls::IParamViewer& viewer_;
    Core::TEventListener<CLinearMeterGraphicsBase> positionListener_{
        this, &CLinearMeterGraphicsBase::OnPositionChanged, &viewer_.GetPositionChangedEvent()};
    Core::TEventListener<CLinearMeterGraphicsBase> reverseListener_{
        this, &CLinearMeterGraphicsBase::OnPositionChanged, &viewer_.GetReverseChangedEvent()};
};

// Shows the images of the widget's state, which has StateCount of them. ImageIndex numbers the images.
template <class ImageIndex, int StateCount, class State>
class TGUISkinParamLinearMeterGraphics : public CLinearMeterGraphicsBase {
public:
    TGUISkinParamLinearMeterGraphics(const Controls::IParamViewer& viewer,
                                     const Core::TIConstValue<State>& state)
        : CLinearMeterGraphicsBase(viewer, StateCount), state_(state) {
        OnStateChanged();
    }

    static ImageIndex GetImageIndex(State state) {
        if constexpr (std::is_same_v<ImageIndex, State>)
            return state;
        else
            return state == State::Disabled ? ImageIndex::Disabled : ImageIndex::Normal;
    }

private:
    void OnStateChanged() { SetImageIndex(static_cast<int>(GetImageIndex(state_.GetValue()))); }

    const Core::TIConstValue<State>& state_;
    Core::TEventListener<TGUISkinParamLinearMeterGraphics> stateListener_{
        this, &TGUISkinParamLinearMeterGraphics::OnStateChanged, &state_.GetValueChangedEvent()};
};

using CGUIImageParamLinearMeterGraphics =
    TGUISkinParamLinearMeterGraphics<InactiveWidget::EStateValue, InactiveWidget::StateCount,
                                     GUI::IWidgetBase::EWidgetState>;
using CSkinParamLinearSliderGraphics =
    TGUISkinParamLinearMeterGraphics<GUI::IWidgetBase::EWidgetState, 4, GUI::IWidgetBase::EWidgetState>;

} // namespace Brisk::DataModel::GUIWidgets
