#pragma once

#include "audio/plugin/HostParam.h"
#include "sdk/aax/Parameter.h"

namespace BriskExt::AAXPlugin {

using IConstParamInfo = Brisk::DataModel::Objects::IConstParamInfo;
using IMIDICCSetting = Brisk::Audio::Plugin::IMIDICCSetting;

// Bends the host's range as the parameter's MIDI binding does. Both objects outlive it.
class CAAXCustomTaperDelegate : public AAX_ITaperDelegate<double> {
public:
    CAAXCustomTaperDelegate(const IConstParamInfo& info, const IMIDICCSetting& setting)
        : info_(info), setting_(setting) {}

    double ConstrainRealValue(double value) const override;
    double NormalizedToReal(double normalized) const override;
    double RealToNormalized(double value) const override;

private:
    const IConstParamInfo& info_;
    const IMIDICCSetting& setting_;
};

// Shows a value with its unit. The info outlives it.
class CAAXPluginDisplayDelegate : public AAX_IDisplayDelegate<double> {
public:
    explicit CAAXPluginDisplayDelegate(const IConstParamInfo& info) : info_(info) {}

    std::string ValueToString(double value, int32_t length) const override;
    bool StringToValue(const char* text, double& value) const override;

private:
    const IConstParamInfo& info_;
};

class CAAXPluginParamAdapter;

// One parameter as the host sees it.
class CAAXPluginParameter : public AAX_CParameter<double> {
public:
    // The adapter is its other side and outlives it. The host's parameter 0 is "Bypass".
    CAAXPluginParameter(CAAXPluginParamAdapter& adapter, const char* namePrefix, int32_t index,
                        const IConstParamInfo& info, const IMIDICCSetting& setting);

    AAX_Result Update(double normalized) override;
    // A result of the filter, which the host only shows.
    void UpdateWithoutAutomation(double normalized) { Store(normalized); }

private:
    CAAXPluginParamAdapter& adapter_;
};

// The same parameter as the plug-in sees it.
class CAAXPluginParamAdapter : public Brisk::Audio::Plugin::CHostParam {
public:
    // The prefix goes before the name that the host shows.
    CAAXPluginParamAdapter(const char* namePrefix, int32_t index, const IConstParamInfo& info,
                           const IMIDICCSetting& setting)
        : CHostParam(info, setting), parameter_(*this, namePrefix, index, info_, setting) {}

    CAAXPluginParameter& GetParameter() { return parameter_; }

    // The host records it.
    void SetValue(double value) override;
    void SetValueFromDSP(double value) override;
    // What differs less than 32 bits can tell is the same.
    void SetValueFromHost(double normalized);
    void BeginCapture() override;
    void EndCapture() override;

private:
    double GetNormalizedValue() const { return parameter_.GetTaper().RealToNormalized(GetValue()); }

    CAAXPluginParameter parameter_;
};

using CAAXPluginParamsAdapter = Brisk::Audio::Plugin::THostInputParams<CAAXPluginParamAdapter>;
using CAAXPluginConstParamsAdapter = Brisk::Audio::Plugin::THostOutputParams<CAAXPluginParamAdapter>;

} // namespace BriskExt::AAXPlugin
