/*
 * Shows a parameter as a position that widgets can draw and listen to. The base viewer joins two
 * sources of change, the parameter and the mapping it inherits, and caches the resulting position.
 * It holds two capture states: gesture_ for what this view does itself, and captureMirror_ for
 * what happens on the parameter.
 */
#pragma once

#include "core/EventListener.h"
#include "datamodel/controls/Followed.h"
#include "datamodel/controls/ParamViewerConfig.h"

namespace Brisk::DataModel::Controls {

// A parameter as a position. The capture state is that of the view's own gestures; GetCapture shows those on
// the parameter, whoever makes them.
class IParamViewer : public virtual Core::IConstCapture, public virtual IParamViewerConfig {
public:
    virtual const Objects::IConstCaptureParam& GetParam() const = 0;
    // Always from 0 to 1.
    virtual double GetPosition() const = 0;
    virtual const Core::IConstCapture& GetCapture() const = 0;
    virtual Core::IEventProvider& GetPositionChangedEvent() const = 0;
};

// IsCaptured and the capture events come from gesture_, so a plain viewer stays uncaptured while
// its parameter is being moved elsewhere.
class CBaseParamViewer : public virtual IParamViewer,
                         public virtual Core::IUpdate,
                         public CParamViewerConfig {
public:
    Core::IEventProvider& GetPositionChangedEvent() const override { return positionChangedEvent_; }
    const Objects::IConstCaptureParam& GetParam() const override { return *param_; }
    double GetPosition() const override { return position_; }
    const Core::IConstCapture& GetCapture() const override { return captureMirror_; }
    void Update() override { UpdatePosition(); }
    Core::IEventProvider& GetBeginCaptureEvent() const override { return gesture_.GetBeginCaptureEvent(); }
    Core::IEventProvider& GetEndCaptureEvent() const override { return gesture_.GetEndCaptureEvent(); }
    bool IsCaptured() const override { return gesture_.IsCaptured(); }

protected:
    explicit CBaseParamViewer(const Objects::IConstCaptureParam& param);
    void Connect(const Objects::IConstCaptureParam& param);
    virtual void UpdatePosition();

    // Only controls make gestures.
    Core::CCapture gesture_;
    // Driven by the parameter's gestures through the two private handlers; a derived control may
    // also drive it directly.
    Core::CCapture captureMirror_;

private:
    void OnBeginCapture() { captureMirror_.BeginCapture(); }
    void OnEndCapture() { captureMirror_.EndCapture(); }

    // Declared before param_ and configListener_, and so destroyed after them: their callbacks use
    // the position and its event.
    double position_ = 0;
    mutable Core::CEventProvider positionChangedEvent_;
    TFollowed<CBaseParamViewer, Objects::IConstCaptureParam> param_;
    // Not yet connected when the base class sends its first change, hence the constructor's own
    // call of UpdatePosition.
    Core::TEventListener<CBaseParamViewer> configListener_{this, &CBaseParamViewer::UpdatePosition,
                                                           &GetConfigChangedEvent()};
};

using CParamViewer = TConstViewer<CBaseParamViewer, Objects::IConstCaptureParam>;

} // namespace Brisk::DataModel::Controls
