#pragma once

#include "core/containers/InterfaceVector.h"
#include "core/system/MTEventProvider.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/ParamInfo.h"
#include "sdk/vst2/HostedEffect.h"

#include <memory>

namespace Brisk::Audio::VSTHost {

// All that belongs to a plug-in shares it. The adapter closes it; what outlives the adapter then finds
// nothing any more.
using CVSTEffect = std::shared_ptr<const VstHostedEffect>;

// A parameter of a hosted plug-in, from 0 to 1. Its value is always the plug-in's own. Any thread; listeners
// run where the change happens, which can be the audio thread.
class CVSTHostParamAdapter
    : public DataModel::TCaptureEvents<DataModel::Objects::ICaptureParam, System::CMTEventProvider> {
public:
    CVSTHostParamAdapter(CVSTEffect effect, int32_t index);

    // Describes the parameter as the plug-in did when it was loaded.
    const DataModel::Objects::IConstParamInfo& GetInfo() const override { return info_; }
    double GetValue() const override { return effect_->GetParameter(index_); }
    void SetValue(double value) override;
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

    // What the plug-in tells its host.
    void NotifyAutomated() { valueChangedEvent_.Notify(); }
    void NotifyBeginEdit() { NotifyEdit(true); }
    void NotifyEndEdit() { NotifyEdit(false); }

    // Tells nobody.
    void SetPluginValue(double value) { effect_->SetParameter(index_, static_cast<float>(value)); }

private:
    void NotifyEdit(bool begin) {
        StoreCaptured(begin);
        NotifyCapture(begin);
    }

    CVSTEffect effect_;
    int32_t index_;
    DataModel::Objects::CParamInfo info_;
};

class CVSTHostParamsAdapter
    : public CoreUtilities::TCollection<CVSTHostParamAdapter, DataModel::Objects::ICaptureParam,
                                        Containers::IVector<DataModel::Objects::ICaptureParam>> {
public:
    explicit CVSTHostParamsAdapter(const CVSTEffect& effect);
};

} // namespace Brisk::Audio::VSTHost
