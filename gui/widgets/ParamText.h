#pragma once

#include "core/EventListener.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "gui/graphics/TextDrawer.h"
#include "gui/widgets/KnobControls.h"
#include "gui/widgets/ViewerWidget.h"
#include "gui/widgets/WidgetState.h"
#include "gui/widgets/WrappedGraphics.h"

#include <array>

namespace Brisk::DataModel::GUIWidgets {

// Draws a text in the colour of a widget's state. All of its area takes the mouse.
class CTextControlGraphics : public TWrappedGraphics<Graphics::CTextDrawer> {
public:
    CTextControlGraphics(const Core::TIConstValue<const char*>& text,
                         const Core::TIConstValue<PushableWidget::EStateValue>& state);

    // As for images, the state is an index (PushableWidget::EStateValue).
    void SetStateTextColor(int state, Graphics::CRGBColor color);
    // For font, format and background. Its size is the drawing's.
    Graphics::CTextDrawer& GetTextDrawer() { return drawer_; }

    bool HitTest(Core::C2DPoint) const override { return true; }

private:
    void UpdateColor() { drawer_.SetTextColor(colors_[static_cast<size_t>(state_.GetValue())]); }
    void UpdateSize() { C2DGraphicsBase::SetSize(drawer_.GetSize()); }

    std::array<Graphics::CRGBColor, PushableWidget::StateCount> colors_;
    const Core::TIConstValue<PushableWidget::EStateValue>& state_;
    Core::TEventListener<CTextControlGraphics> stateListener_{this, &CTextControlGraphics::UpdateColor,
                                                              &state_.GetValueChangedEvent()};
    Core::TEventListener<CTextControlGraphics> sizeListener_{this, &CTextControlGraphics::UpdateSize,
                                                             &drawer_.GetSizeChangedEvent()};
};

// Shows a parameter as text and changes it as a knob does. The parameter outlives the widget, or control and
// viewer are connected to another one first.
class CGUIParamTextControl : public GUI::CLightWidget {
public:
    CGUIParamTextControl(Objects::ICaptureParam& param, bool transparentBackground);
    ~CGUIParamTextControl() override { DisconnectGraphics(); }

    void SetHorizontalDrag(bool horizontal) { mouseControl_.SetHorizontalDrag(horizontal); }
    // How far a drag through the whole range is.
    void SetPixelRange(int pixels);
    // A click with this key held brings back the default.
    void SetResetModifierKey(GUI::EModifier key) { mouseControl_.SetResetModifierKey(key); }

    Controls::CParamControl& GetParamControl() { return control_; }
    Controls::CParamTextViewer& GetTextViewer() { return viewer_; }
    CPushableWidgetState& GetPushableState() { return state_; }
    using CLightWidget::GetGraphics;
    CTextControlGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return keyboardControl_; }

private:
    Controls::CParamControl control_;
    Controls::CParamTextViewer viewer_;
    CPushableWidgetState state_{*this};
    CTextControlGraphics graphics_{viewer_, state_};
    CParamKnobMouseControl mouseControl_{CLightWidget::GetMouseTarget(), *this, state_, control_};
    CParamKnobKeyboardControl keyboardControl_{CLightWidget::GetKeyboardTarget(), *this, control_};
};

// Only shows the text, in the colours of the system at first.
class CGUIParamTextWidget : public TViewerWidget<Controls::CParamTextViewer, Graphics::CTextDrawer> {
public:
    explicit CGUIParamTextWidget(const Objects::IConstCaptureParam& param);
};

} // namespace Brisk::DataModel::GUIWidgets
