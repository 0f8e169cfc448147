#pragma once

#include "audio/plugin/MIDIController.h"
#include "core/containers/Collection.h"
#include "datamodel/CaptureParam.h"

#include <atomic>

class AudioEffectX;

namespace BriskExt::VSTPlugin {

// One parameter as the host sees it, with a value from 0 to 1, and as the plug-in does, with a value in its
// own units. Any thread. Changes by the plug-in go to the host, those by the host to the plug-in's listeners,
// which run on the host's thread.
class CVSTParamAdapter : public Brisk::DataModel::Objects::CMTCaptureParam {
public:
    using IConstParamInfo = Brisk::DataModel::Objects::IConstParamInfo;
    using IMIDICCSetting = Brisk::Audio::Plugin::IMIDICCSetting;

    // The plug-in and the setting outlive it.
    CVSTParamAdapter(AudioEffectX& plugin, int32_t index, const IConstParamInfo& info,
                     const IMIDICCSetting& setting);

    // A change that the host records when a gesture is under way.
    void SetValue(double value) override;
    void BeginCapture() override;
    void EndCapture() override;

    void SetValueFromHost(float normalized);
    // A result of the filter, which is nothing for the host to record.
    void SetValueFromDSP(double value);
    float GetNormalizedValue() const;

    // Off while a stored state is read: the host then asks for the values by itself.
    void SetHostNotification(bool notify) { hostNotification_ = notify; }

private:
    void Change(double value, bool automated);

    AudioEffectX& plugin_;
    const int32_t index_;
    const IMIDICCSetting& setting_;
    std::atomic<bool> hostNotification_{true};
};

// The parameters of one direction, for the plug-in instance as Interface.
template <class I, class Interface>
class TVSTParamsAdapter : public Brisk::CoreUtilities::TCollection<CVSTParamAdapter, I, Interface> {
public:
    // The host's index of the first one is `offset`.
    TVSTParamsAdapter(AudioEffectX& plugin,
                      const Brisk::Containers::IConstVector<CVSTParamAdapter::IConstParamInfo>& infos,
                      const Brisk::Audio::Plugin::IConstMIDICCSettings& settings, int32_t offset) {
        for (int32_t i = 0; i < infos.GetCount(); ++i)
            this->Emplace(plugin, offset + i, infos.GetAt(i), settings.GetAt(i));
    }

    void SetHostNotification(bool notify) {
        for (int32_t i = 0; i < this->GetCount(); ++i)
            this->GetAt(i).SetHostNotification(notify);
    }
};

using CVSTParamsAdapter =
    TVSTParamsAdapter<Brisk::DataModel::Objects::ICaptureParam,
                      Brisk::Containers::IVector<Brisk::DataModel::Objects::ICaptureParam>>;
using CConstVSTParamsAdapter =
    TVSTParamsAdapter<Brisk::DataModel::Objects::IConstCaptureParam,
                      Brisk::Containers::IConstVector<Brisk::DataModel::Objects::IConstCaptureParam>>;

} // namespace BriskExt::VSTPlugin
