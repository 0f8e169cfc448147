#pragma once

#include "audio/Filter.h"

namespace Brisk::Audio::DSP {

// The base of every product's filter. A product fills the info collections in its constructor (or overrides
// the operation that returns one), reads and sets the protected fields, and overrides the hooks at the end;
// DoProcess is its audio routine. A product with outputs also overrides the operations that return their
// values and flags.
class CBaseCoreDSPFilter : public virtual IFilter {
public:
    void Init(const CFilterInitInfo& info, double sampleRate) override;
    void Reserved1() override {}

    const IParamsInfo& GetInputParamsInfo() const override { return inputParams_; }
    const IStringsInfo& GetInputStringsInfo() const override { return inputStrings_; }
    const ICurvesInfo& GetInputCurvesInfo() const override { return inputCurves_; }
    const ISurfacesInfo& GetInputSurfacesInfo() const override { return inputSurfaces_; }
    const ICustomPropertiesInfo& GetInputCustomPropertiesInfo() const override {
        return inputCustomProperties_;
    }
    // Looks at parameters only.
    void SetInputProperties(const IConstFilterProperties& properties) override;

    const IIOConfiguration& GetCurrentIOConfiguration() const override;
    int32_t GetTailSize() const override { return tailSize_; }
    int32_t GetLatency() const override { return latency_; }

    void Process(const CProcessContext& context) override;
    // Runs on silence until the tail has rung out, then only clears the outputs.
    bool ProcessIdle(const CProcessContext& context) override;
    void Reset() override { OnReset(); }
    bool HandlesBypass() const override { return false; }
    void SetBypass(bool bypass) override { bypassed_ = bypass; }
    Serialization::ISerializable* GetInternalState() override { return nullptr; }

    IOutputDataSync* GetOutputDataSync() override { return nullptr; }
    void UpdateOutputs() override;
    void PublishOutputs() override {}
    const IParamsInfo& GetHostOutputParamsInfo() const override { return hostOutputParams_; }
    const IConstParamsValues& GetHostOutputParamsValues() const override { return none_.hostParams; }
    const IParamsInfo& GetOutputParamsInfo() const override { return outputParams_; }
    const IConstParamsValues& GetOutputParamsValues() const override { return none_.params; }
    const IStringsInfo& GetOutputStringsInfo() const override { return outputStrings_; }
    const IStringsValues& GetOutputStringsValues() const override { return none_.strings; }
    IDirtyFlags& GetOutputStringsDirty() override { return none_.stringsDirty; }
    const ICurvesInfo& GetOutputCurvesInfo() const override { return outputCurves_; }
    const ICurvesValues& GetOutputCurvesValues() const override { return none_.curves; }
    IDirtyFlags& GetOutputCurvesDirty() override { return none_.curvesDirty; }
    const ISurfacesInfo& GetOutputSurfacesInfo() const override { return outputSurfaces_; }
    const ISurfacesValues& GetOutputSurfacesValues() const override { return none_.surfaces; }
    IDirtyFlags& GetOutputSurfacesDirty() override { return none_.surfacesDirty; }
    const ICustomPropertiesInfo& GetOutputCustomPropertiesInfo() const override {
        return outputCustomProperties_;
    }
    const ICustomPropertiesValues& GetOutputCustomPropertiesValues() const override {
        return none_.customProperties;
    }
    IDirtyFlags& GetOutputCustomPropertiesDirty() override { return none_.customPropertiesDirty; }

    const ILegacyPresets& GetLegacyPresets() const override { return none_.presets; }
    int32_t Reserved2() override { return 0; }
    int32_t Reserved3() override { return -1; }

protected:
    template <class Info, class I>
    using TInfoCollection = CoreUtilities::TDynamicCollection<Info, I, Containers::IConstVector<I>>;
    using CParamsInfo = TInfoCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo>;
    using CStringsInfo =
        TInfoCollection<DataModel::Objects::CStringInfo, DataModel::Objects::IConstStringInfo>;
    using CCurvesInfo = TInfoCollection<DataModel::Objects::CCurveInfo, DataModel::Objects::IConstCurveInfo>;
    using CSurfacesInfo =
        TInfoCollection<DataModel::Objects::CSurfaceInfo, DataModel::Objects::IConstSurfaceInfo>;
    using CCustomPropertiesInfo = TInfoCollection<DataModel::Objects::CCustomPropertyInfo,
                                                  DataModel::Objects::IConstCustomPropertyInfo>;

    // The hooks; each does nothing by default. Only OnInit may allocate and wait: the others run on the audio
    // thread, too, where they take no locks and neither get nor free memory.
    virtual int32_t Reserved4() { return 0; }
    // All parameter values, changed or not.
    virtual void OnInputParamsChanged(const IConstParamsValues& values) {}
    // A silent block for which the filter did not run.
    virtual void OnSkipSamples(int32_t frames) {}
    virtual void OnUpdateOutputs() {}
    virtual void OnOutputsUpdated() {}
    // Sample rate and channel counts are set, and nothing is processed. The place to allocate.
    virtual void OnInit(const CFilterInitInfo& info) {}
    virtual void OnReset() {}
    // One block, in a fraction of the time that it lasts. Real-time thread: no locks, no memory, no files.
    // Outputs may share their memory with inputs.
    virtual void DoProcess(const CProcessContext& context) {}
    // True keeps the filter running on silence for ever.
    virtual bool ProcessWhenIdle() { return false; }
    // Before DoProcess, when there are inputs and outputs.
    virtual void PreProcess(IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames,
                            const IConstFilterPropertiesVariations* variations) {}

    double sampleRate_ = 0;
    // What GetTailSize and GetLatency answer.
    int32_t tailSize_ = 0;
    int32_t latency_ = 0;
    bool bypassed_ = false;
    // The channels in use.
    int32_t inputChannels_ = 0;
    int32_t outputChannels_ = 0;

    CParamsInfo inputParams_;
    CStringsInfo inputStrings_;
    CCurvesInfo inputCurves_;
    CSurfacesInfo inputSurfaces_;
    CCustomPropertiesInfo inputCustomProperties_;
    CParamsInfo hostOutputParams_;
    CParamsInfo outputParams_;
    CStringsInfo outputStrings_;
    CCurvesInfo outputCurves_;
    CSurfacesInfo outputSurfaces_;
    CCustomPropertiesInfo outputCustomProperties_;

private:
    // What a filter without outputs and presets answers.
    struct CNone {
        CParamsValues hostParams;
        CParamsValues params;
        Containers::ValueVector<const char*, Core::CCharString> strings;
        Containers::TPointersValueVector<Math::IFunction> curves;
        Containers::TPointersValueVector<Math::IBinaryFunction> surfaces;
        Containers::TPointersValueVector<DataModel::Objects::IDynamicPropertyValue> customProperties;
        Containers::Vector<Core::IDirty, Core::CDirty> stringsDirty;
        Containers::Vector<Core::IDirty, Core::CDirty> curvesDirty;
        Containers::Vector<Core::IDirty, Core::CDirty> surfacesDirty;
        Containers::Vector<Core::IDirty, Core::CDirty> customPropertiesDirty;
        CLegacyPresets presets;
    };

    bool IsRungOut();
    void SkipBlock(const CProcessContext& context);
    void CountIdle(int32_t frames);

    CNone none_;
    // Run through ProcessIdle since the last Process.
    int64_t idleSamples_ = 0;
    int32_t ioConfigIndex_ = -1;
};

} // namespace Brisk::Audio::DSP
