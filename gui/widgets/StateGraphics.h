#pragma once

#include "core/EventListener.h"
#include "gui/graphics/MultiImageDrawer.h"
#include "gui/widgets/ParamGesture.h"
#include "gui/widgets/WidgetState.h"
#include "gui/widgets/WrappedGraphics.h"

#include <algorithm>

// Drawers that show the image of a widget's state. The creator of the widget gives them their images and then
// calls UpdateSize. They take shares of images and mouse masks; the mask may be null, opacities run from 0 to
// 255. A state without an image shows nothing.
namespace Brisk::DataModel::GUIWidgets {

// Shows one image for each state.
class CPushableImageWidgetGraphics : public TWrappedGraphics<Graphics::CMultiImageDrawer> {
public:
    explicit CPushableImageWidgetGraphics(const Core::TIConstValue<PushableWidget::EStateValue>& state);

    void SetImage(int state, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mouseMask) {
        drawer_.GetCatalog().SetImage(state, image, mouseMask);
    }
    void SetAlphaImage(int state, const Graphics::ISharedImage& image,
                       const Graphics::ISharedBitmap* mouseMask, int opacity) {
        drawer_.GetCatalog().SetAlphaImage(state, image, mouseMask, opacity);
    }

private:
    void OnStateChanged() { drawer_.SetImageIndex(static_cast<int>(state_.GetValue())); }

    const Core::TIConstValue<PushableWidget::EStateValue>& state_;
    Core::TEventListener<CPushableImageWidgetGraphics> stateListener_{
        this, &CPushableImageWidgetGraphics::OnStateChanged, &state_.GetValueChangedEvent()};
};

// Shows a parameter as one frame of a film strip, with a strip for each state.
template <class EStateValue, int StateCount>
class TParamFilmStripGraphics : public TWrappedGraphics<Graphics::CMultiFilmStripDrawer> {
public:
    TParamFilmStripGraphics(Controls::IParamViewer& viewer, const Core::TIConstValue<EStateValue>& state)
        : viewer_(viewer), state_(state) {
        drawer_.GetCatalog().SetCount(StateCount);
        drawer_.SetFrameCount(frameCount_);
        Update();
    }

    // At least 1. The parameter gets as many positions, as far as it has the values.
    void SetFrameCount(int count) {
        frameCount_ = std::max(count, 1);
        drawer_.SetFrameCount(frameCount_);
        viewer_.SetPositionsCount(frameCount_);
        Update();
    }
    void SetStateImage(int state, const Graphics::ISharedImage& image,
                       const Graphics::ISharedBitmap* mouseMask) {
        drawer_.GetCatalog().SetImage(state, image, mouseMask);
    }
    void SetStateAlphaImage(int state, const Graphics::ISharedImage& image,
                            const Graphics::ISharedBitmap* mouseMask, int opacity) {
        drawer_.GetCatalog().SetAlphaImage(state, image, mouseMask, opacity);
    }
    // How the frames lie in the strip: 0 from left to right, otherwise from top to bottom.
    void SetOrientation(unsigned orientation) { drawer_.SetOrientation(orientation); }

private:
    void Update() {
        drawer_.SetFrame(Round((frameCount_ - 1) * viewer_.GetPosition()));
        drawer_.SetImageIndex(static_cast<int>(state_.GetValue()));
    }

    Controls::IParamViewer& viewer_;
    const Core::TIConstValue<EStateValue>& state_;
    int frameCount_ = 2;
    Core::TEventListener<TParamFilmStripGraphics> positionListener_{this, &TParamFilmStripGraphics::Update,
                                                                    &viewer_.GetPositionChangedEvent()};
    Core::TEventListener<TParamFilmStripGraphics> stateListener_{this, &TParamFilmStripGraphics::Update,
                                                                 &state_.GetValueChangedEvent()};
};

using CParamKnobGraphics = TParamFilmStripGraphics<PushableWidget::EStateValue, PushableWidget::StateCount>;
using CGUIImageParamMeterGraphics =
    TParamFilmStripGraphics<InactiveWidget::EStateValue, InactiveWidget::StateCount>;

} // namespace Brisk::DataModel::GUIWidgets
