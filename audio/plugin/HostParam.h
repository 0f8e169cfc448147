#pragma once

#include "audio/ParamsValues.h"
#include "audio/plugin/MIDIController.h"
#include "core/containers/InterfaceVector.h"
#include "datamodel/CaptureParam.h"

namespace Brisk::Audio::Plugin {

// One parameter as the host sees it, with a value from 0 to 1, and as the plug-in does, with a value in its
// own units. Any thread. Changes by the plug-in go to the host, as each format does that; those by the host
// go to the plug-in's listeners, which run on the host's thread.
class CHostParam : public DataModel::Objects::CMTCaptureParam {
public:
    using IConstParamInfo = DataModel::Objects::IConstParamInfo;

    // The setting outlives it.
    CHostParam(const IConstParamInfo& info, const IMIDICCSetting& setting);

    // A result of the filter, which is nothing for the host to record.
    virtual void SetValueFromDSP(double value) = 0;
    void SetValueFromHost(float normalized);

    double ToPlainValue(float normalized) const;
    float ToNormalizedValue(double plain) const;
    float GetNormalizedValue() const { return ToNormalizedValue(GetValue()); }

private:
    const IMIDICCSetting& setting_;
};

// The parameters of one direction, each a Param of the host, for the plug-in instance as Interface.
template <class Param, class Interface>
class THostParams : public CoreUtilities::TCollection<Param, Param, Interface> {
public:
    // The host's index of the first one is `offset`.
    template <class Host>
    THostParams(Host&& host, const Containers::IConstVector<CHostParam::IConstParamInfo>& infos,
                const IConstMIDICCSettings& settings, int32_t offset) {
        for (int32_t i = 0; i < infos.GetCount(); ++i)
            this->Emplace(host, offset + i, infos.GetAt(i), settings.GetAt(i));
    }

    void SetValuesFromDSP(const DSP::IConstParamsValues& values) {
        for (int32_t i = 0; i < this->GetCount(); ++i)
            this->GetAt(i).SetValueFromDSP(values.GetValue(i));
    }
};
template <class Param>
using THostInputParams = THostParams<Param, Containers::IVector<DataModel::Objects::ICaptureParam>>;
template <class Param>
using THostOutputParams =
    THostParams<Param, Containers::IConstVector<DataModel::Objects::IConstCaptureParam>>;

} // namespace Brisk::Audio::Plugin
