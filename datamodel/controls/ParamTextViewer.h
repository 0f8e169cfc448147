#pragma once

#include "core/EventListener.h"
#include "datamodel/ParamDataToText.h"
#include "datamodel/controls/Followed.h"

namespace Brisk::DataModel::Controls {

// A parameter as text.
class IParamTextViewer : public virtual TIConstCaptureValue<const char*> {};
class IParamTextControl : public virtual IParamTextViewer, public virtual TICaptureValue<const char*> {};

class CBaseParamTextViewer : public TObjectViewer<IParamTextViewer, Objects::IConstCaptureParam> {
public:
    Core::IEventProvider& GetValueChangedEvent() const override { return textChangedEvent_; }
    const char* GetValue() const override { return text_.GetString(); }
    const Objects::IConstCaptureParam& GetParam() const { return GetObject(); }
    void Update() override;
    // The format, "{text_value} {unit}" at first. Every change of it shows at once.
    Objects::CParamDataToText& GetDataToText() { return converter_; }

protected:
    explicit CBaseParamTextViewer(const Objects::IConstCaptureParam& param);
    void Connect(const Objects::IConstCaptureParam& param);

    Objects::CParamDataToText converter_;
    Core::CCharString text_;
    mutable Core::CEventProvider textChangedEvent_;

private:
    void OnParamInfoChanged();

    Core::TEventListener<Core::IUpdate> converterListener_{this, &Core::IUpdate::Update};
    Core::TEventListener<CBaseParamTextViewer> infoListener_{this, &CBaseParamTextViewer::OnParamInfoChanged};
};

using CParamTextViewer = TConstViewer<CBaseParamTextViewer, Objects::IConstCaptureParam>;

// Typed text goes to the parameter, limited to its range, and comes back in the parameter's own format.
class CParamTextControl : private TEdited<Objects::ICaptureParam>,
                          public CBaseParamTextViewer,
                          public virtual IParamTextControl,
                          public virtual Core::TIConnect<Objects::ICaptureParam> {
public:
    explicit CParamTextControl(Objects::ICaptureParam& param);

    void Connect(Objects::ICaptureParam& param) override;
    void BeginCapture() override { BeginGesture(); }
    // Text that says nothing changes nothing.
    void SetValue(const char* text) override;
    void EndCapture() override { EndGesture(); }
    Objects::ICaptureParam& GetControlledParam() const { return GetEdited(); }
};

} // namespace Brisk::DataModel::Controls
