#pragma once

#include "audio/AudioStream.h"
#include "audio/FilterProductInfo.h"
#include "audio/FilterProperties.h"
#include "audio/IOConfiguration.h"
#include "audio/LegacyPresets.h"
#include "audio/MIDIEvent.h"
#include "audio/OutputDataSync.h"
#include "audio/TransportInfo.h"
#include "core/serialization/DataStream.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomProperty.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"

namespace Brisk::Audio::DSP {

struct CFilterInitInfo {
    // Asks for the default values of all inputs.
    bool resetToDefaults = false;
    // The largest number of frames in one block; below 1 when the host does not say.
    int32_t maxBlockSize = -1;
    // Room for variations, see CFilterPropertiesVariations::Resize.
    int32_t variationSlots = 1;
    // An index into the process info's configurations, -1 for the main one.
    int32_t ioConfigIndex = -1;
    // The channels in use, -1 for all of the configuration.
    int32_t inputChannels = -1;
    int32_t outputChannels = -1;
};

// One block. Everything belongs to the caller and is valid during the call; every pointer may be null.
struct CProcessContext {
    // Only read.
    IAudioStreams* inputs = nullptr;
    IAudioStreams* outputs = nullptr;
    int32_t frames = 0;
    // Null when no input value changes.
    const IConstFilterPropertiesVariations* variations = nullptr;
    const Containers::IConstVector<MIDI::IConstMIDIEvent>* midiEvents = nullptr;
    // Takes what the filter emits.
    MIDI::IMIDITarget* midiOutput = nullptr;
    const ITransportInfo* transport = nullptr;
};

// The whole contract between a plug-in and a product's audio processing. The plug-in owns the filter.
//
// The tables and the value vectors may be read on any thread and stay the same objects for the filter's life.
// Audio thread: Process, ProcessIdle, SetBypass, GetLatency, GetTailSize, and while the host plays also
// SetInputProperties, UpdateOutputs, PublishOutputs and the output values; these allocate nothing, free
// nothing and wait for nothing. Init runs while nothing is processed. A filter that answers GetInternalState
// is called under the plug-in's processing lock.
class IFilter {
public:
    template <class Info>
    using TInfos = Containers::IConstVector<Info>;
    using IParamsInfo = TInfos<DataModel::Objects::IConstParamInfo>;
    using IStringsInfo = TInfos<DataModel::Objects::IConstStringInfo>;
    using ICurvesInfo = TInfos<DataModel::Objects::IConstCurveInfo>;
    using ISurfacesInfo = TInfos<DataModel::Objects::IConstSurfaceInfo>;
    using ICustomPropertiesInfo = TInfos<DataModel::Objects::IConstCustomPropertyInfo>;

    using IStringsValues = Containers::IConstValueVector<const char*>;
    using ICurvesValues = Containers::IConstValueVector<const Math::IFunction&>;
    using ISurfacesValues = Containers::IConstValueVector<const Math::IBinaryFunction&>;
    using ICustomPropertiesValues =
        Containers::IConstValueVector<const DataModel::Objects::IDynamicPropertyValue&>;
    using IDirtyFlags = Containers::IVector<Core::IDirty>;

    virtual ~IFilter() = default;

    // A new filter with the same state, which the caller owns and initialises.
    virtual IFilter* Clone() const = 0;
    virtual const IConstFilterProductInfo& GetProductInfo() const = 0;
    // Before the first block, and whenever sample rate, block size or layout change.
    virtual void Init(const CFilterInitInfo& info, double sampleRate) = 0;
    virtual void Reserved1() = 0;

    virtual const IParamsInfo& GetInputParamsInfo() const = 0;
    // Whether the parameter tells where the user is in his song, and not how that sounds: presets leave it
    // alone.
    virtual bool IsSongParam(int32_t /*inputParam*/) const { return false; }
    virtual const IStringsInfo& GetInputStringsInfo() const = 0;
    virtual const ICurvesInfo& GetInputCurvesInfo() const = 0;
    virtual const ISurfacesInfo& GetInputSurfacesInfo() const = 0;
    virtual const ICustomPropertiesInfo& GetInputCustomPropertiesInfo() const = 0;
    // Hands over values outside of a processed block.
    virtual void SetInputProperties(const IConstFilterProperties& properties) = 0;

    virtual const IProcessInfo& GetProcessInfo() const = 0;
    virtual const IIOConfiguration& GetCurrentIOConfiguration() const = 0;
    // How long the output goes on after the input ends, in samples; negative for an endless tail.
    virtual int32_t GetTailSize() const = 0;
    // By how many samples the output lies behind the input.
    virtual int32_t GetLatency() const = 0;

    virtual void Process(const CProcessContext& context) = 0;
    // For a block that is silent or bypassed. True when the filter had to run.
    virtual bool ProcessIdle(const CProcessContext& context) = 0;
    virtual void Reset() = 0;
    // False leaves the dry path and the fades to the bypass manager.
    virtual bool HandlesBypass() const = 0;
    virtual void SetBypass(bool bypass) = 0;
    // What the plug-in stores beside the input values; null when there is nothing.
    virtual Serialization::ISerializable* GetInternalState() = 0;

    // Null leaves it to the plug-in when outputs are due.
    virtual IOutputDataSync* GetOutputDataSync() = 0;
    // Lets the filter get its host output parameters ready.
    virtual void UpdateOutputs() = 0;
    // Moves finished results into the output values and raises their flags. The only place where a filter
    // changes output strings, curves, surfaces and custom properties: others read them right after, under the
    // plug-in's outputs lock.
    virtual void PublishOutputs() = 0;
    // Parameters that the host sees, too.
    virtual const IParamsInfo& GetHostOutputParamsInfo() const = 0;
    virtual const IConstParamsValues& GetHostOutputParamsValues() const = 0;
    virtual const IParamsInfo& GetOutputParamsInfo() const = 0;
    virtual const IConstParamsValues& GetOutputParamsValues() const = 0;
    // Values and flags are as long as their table. A value is read while its flag is raised, and the reader
    // clears the flag.
    virtual const IStringsInfo& GetOutputStringsInfo() const = 0;
    virtual const IStringsValues& GetOutputStringsValues() const = 0;
    virtual IDirtyFlags& GetOutputStringsDirty() = 0;
    virtual const ICurvesInfo& GetOutputCurvesInfo() const = 0;
    virtual const ICurvesValues& GetOutputCurvesValues() const = 0;
    virtual IDirtyFlags& GetOutputCurvesDirty() = 0;
    virtual const ISurfacesInfo& GetOutputSurfacesInfo() const = 0;
    virtual const ISurfacesValues& GetOutputSurfacesValues() const = 0;
    virtual IDirtyFlags& GetOutputSurfacesDirty() = 0;
    virtual const ICustomPropertiesInfo& GetOutputCustomPropertiesInfo() const = 0;
    virtual const ICustomPropertiesValues& GetOutputCustomPropertiesValues() const = 0;
    virtual IDirtyFlags& GetOutputCustomPropertiesDirty() = 0;

    virtual const ILegacyPresets& GetLegacyPresets() const = 0;
    virtual int32_t Reserved2() = 0;
    virtual int32_t Reserved3() = 0;
};

} // namespace Brisk::Audio::DSP
