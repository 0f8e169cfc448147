#pragma once

#include "core/Enable.h"
#include "datamodel/controls/ParamViewer.h"

namespace Brisk::DataModel::Controls {

// A parameter viewer that also writes. The widget brackets each gesture, which hosts record, with
// BeginCapture and EndCapture; a disabled control still does that but leaves the value alone.
class IParamControl : public virtual IParamViewer,
                      public virtual Core::ICapture,
                      public virtual Core::IEnable {
public:
    virtual void SetPosition(double position) = 0;
    virtual void ResetToDefault() = 0;

    // Begins and ends what GetCapture shows without a gesture on the parameter, for skins that mark a control
    // as being used.
    virtual void BeginMirrorCapture() = 0;
    virtual void RepeatMirrorCapture() = 0;

    // For precise dragging: as many steps between two positions, and a widget of a continuous parameter moves
    // by that much less. Parameters that have no values in between refuse.
    virtual void SetFineMode(bool fine) = 0;
    virtual bool IsFineMode() const = 0;
    virtual void SetFineSteps(int32_t steps) = 0;
    virtual int32_t GetFineSteps() const = 0;

    virtual Objects::ICaptureParam& GetControlledParam() const = 0;
    // How many steps a large step of the keyboard takes.
    virtual double GetLargeStepFactor() const = 0;
};

class CParamControl : private TEdited<Objects::ICaptureParam>,
                      public CBaseParamViewer,
                      public Core::CEnable,
                      public virtual IParamControl,
                      public virtual Core::TIConnect<Objects::ICaptureParam> {
public:
    explicit CParamControl(Objects::ICaptureParam& param);

    // Ends the control's gesture.
    void Connect(Objects::ICaptureParam& param) override;
    void BeginCapture() override;
    void SetPosition(double position) override;
    void ResetToDefault() override;
    void EndCapture() override;
    Objects::ICaptureParam& GetControlledParam() const override { return GetEdited(); }
    double GetLargeStepFactor() const override { return 5; }
    void SetFineMode(bool fine) override;
    bool IsFineMode() const override { return fineMode_; }
    void SetFineSteps(int32_t steps) override;
    int32_t GetFineSteps() const override { return fineSteps_; }
    void BeginMirrorCapture() override { captureMirror_.BeginCapture(); }
    void RepeatMirrorCapture() override { captureMirror_.EndCapture(); }

private:
    int32_t fineSteps_ = 10;
    bool fineMode_ = false;
};

} // namespace Brisk::DataModel::Controls
