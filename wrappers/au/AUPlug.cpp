/*
 * Sets up an Audio Unit around the plug-in's filter and reports its channel layouts and version to
 * the host. Construction goes in a fixed order: buses and their formats, then the parameters, then
 * the list of channel pairs. Parameter IDs run without gaps from 0, outputs after inputs, and the
 * loops here stop at the first ID that FindParam does not know. End detaches listeners and
 * parameters from the host as part of ending the internals.
 */
#include "wrappers/au/AUPlug.h"

#include "audio/plugin/WrapperServices.h"
#include "core/CharStringTokenizer.h"
#include "core/system/ModuleLocation.h"
#include "separation/plugin/ProductDefinition.h"
#include "wrappers/au/LayoutElement.h"

#include <algorithm>
#include <cstring>

namespace BriskExt::AUPlugin {

using namespace Brisk;

namespace {

constexpr OSType MusicDevice = 0x61756d75;   // 'aumu'
constexpr OSType MIDIProcessor = 0x61756d69; // 'aumi'

// It chooses the channel layout of each bus itself.
bool IsHostLive() {
    const System::CModuleLocation host;
    const char* const name = host.GetFileName();
    // Only the first four characters count, so whatever follows them in the file name does not
    // matter.
    return std::strncmp(name, "live", 4) == 0 || std::strncmp(name, "Live", 4) == 0;
}

// Those of the first buses, or of all channels where there are none.
void GetMainChannels(const Audio::DSP::IIOConfiguration& configuration, int32_t& inputs, int32_t& outputs) {
    Audio::Plugin::GetIOConfigurationChannels(configuration, inputs, outputs);
    const auto takeFirst = [](const auto& buses, int32_t& count) {
        // Each direction is replaced on its own. With output buses of 2 and 6 channels the output
        // count becomes 2, while inputs without a bus keep the count of all channels.
        if (buses.GetCount() > 0) count = static_cast<int32_t>(buses.GetAt(0).GetChannelCount());
    };
    takeFirst(configuration.GetInputBuses(), inputs);
    takeFirst(configuration.GetOutputBuses(), outputs);
}

void SetChannels(AUIOElement& bus, int64_t channels) {
    // The current format is the starting point, so sample rate and sample type stay as they are.
    CAStreamBasicDescription format = bus.GetStreamFormat();
    format.ChangeNumberChannels(static_cast<UInt32>(channels));
    bus.SetStreamFormat(format);
}

} // namespace

CAUPlug::CAUPlug(AudioUnit instance, CMakeInfo makeInfo)
    : AUMIDIEffectBase(instance),
      internals_(makeInfo()),
      inputParams_(instance, internals_.GetHostInputParamsInfo(),
                   internals_.GetMIDIController().GetInputCCSettings(), 0),
      outputParams_(instance, internals_.GetHostOutputParamsInfo(),
                    internals_.GetMIDIController().GetOutputCCSettings(), inputParams_.GetCount()),
      isMIDIProcessor_(GetComponentDescription().componentType == MIDIProcessor) {
    InitElements();
    InitParams();
    InitChannelInfos();
}

void CAUPlug::End() {
    // Listeners go first, and then each adapter is told to make no more calls to the unit.
    internals_.End(Core::HoldAny(this), [this] {
        ForgetListeners();
        for (AudioUnitParameterID id = 0; CAUParamAdapter* const param = FindParam(id); ++id)
            param->CutOffHost();
    });
}

void CAUPlug::InitElements() {
    const Audio::DSP::IProcessInfo& process = GetFilter().GetProcessInfo();
    CreateElements();
    // There is at least one bus in each direction, even for a filter without any, because bus 0 is
    // given its format below.
    SetBusCount(kAudioUnitScope_Input, static_cast<UInt32>(std::max(process.GetInputBuses().GetCount(), 1)));
    SetBusCount(kAudioUnitScope_Output,
                static_cast<UInt32>(std::max(process.GetOutputBuses().GetCount(), 1)));
    // With more than one bus on a side, input and output buffers have no one-to-one match, so they
    // are kept apart.
    SetProcessesInPlace(NumberInputs() == 1 && NumberOutputs() == 1);

    const IIOConfiguration& configuration = Audio::Plugin::GetDefaultIOConfiguration(process);
    const auto setFurther = [this](AudioUnitScope scope, const IBuses& buses) {
        // Bus 0 is left out, as its channel count comes from GetMainChannels and the product's
        // defaults further down.
        for (int32_t i = 1; i < buses.GetCount(); ++i)
            SetChannels(GetIOElement(scope, static_cast<AudioUnitElement>(i)),
                        buses.GetAt(i).GetChannelCount());
    };
    setFurther(kAudioUnitScope_Input, configuration.GetInputBuses());
    setFurther(kAudioUnitScope_Output, configuration.GetOutputBuses());
    int32_t inputs = 0;
    int32_t outputs = 0;
    GetMainChannels(configuration, inputs, outputs);
    Audio::Plugin::ApplyDefaultChannelCounts(inputs, outputs);
    SetChannels(GetInput(0), inputs);
    SetChannels(GetOutput(0), outputs);
    inputStreams_.resize(static_cast<size_t>(process.GetInputs().GetCount()));
    outputStreams_.resize(static_cast<size_t>(process.GetOutputs().GetCount()));
}

void CAUPlug::InitParams() {
    // Indexed storage must be set up before any SetParameter and relies on IDs from 0 to one less
    // than the count.
    Globals().UseIndexedParameters(CountParams());
    internals_.AttachWrapper(inputParams_, outputParams_, &stateChanged_, &outputsPublished_);
    // The adapters are attached by now, and the loop below reads their values only after this
    // reset.
    internals_.ResetInputsToDefaults();
    for (AudioUnitParameterID id = 0; const CAUParamAdapter* const param = FindParam(id); ++id) {
        // The unit holds normalized values, while initialValues_ keeps the plain ones, with the
        // parameter's ID as the index.
        Globals().SetParameter(id, param->GetNormalizedValue());
        initialValues_.push_back(param->GetValue());
    }
}

void CAUPlug::InitChannelInfos() {
    const auto& configurations = GetFilter().GetProcessInfo().GetIOConfigurations();
    const bool addsMono = Audio::Plugin::GetPluginLayoutFlag();
    // An instrument with fewer than two configurations and no added mono leaves the list empty,
    // and SupportedNumChannels then returns 0. Other types list even a single configuration.
    if (configurations.GetCount() < 2 && !addsMono && GetComponentDescription().componentType == MusicDevice)
        return;
    for (int32_t i = 0; i < configurations.GetCount(); ++i) {
        int32_t inputs = 0;
        int32_t outputs = 0;
        GetMainChannels(configurations.GetAt(i), inputs, outputs);
        channelInfos_.push_back({static_cast<SInt16>(inputs), static_cast<SInt16>(outputs)});
    }
    if (addsMono) channelInfos_.push_back({1, 1});
}

// CreateElements calls this from within the constructor, which works because the object is already
// a CAUPlug in the constructor's body. An override in a derived class would not be reached at that
// point.
std::unique_ptr<AUElement> CAUPlug::CreateElement(AudioUnitScope scope, AudioUnitElement element) {
    if (scope == kAudioUnitScope_Global || !IsHostLive())
        return AUMIDIEffectBase::CreateElement(scope, element);
    if (scope == kAudioUnitScope_Input) return std::make_unique<TLayoutElement<AUInputElement>>();
    return std::make_unique<TLayoutElement<AUOutputElement>>();
}

UInt32 CAUPlug::SupportedNumChannels(const AUChannelInfo** infos) {
    // A host may pass null to learn only the count. The pointer leads into channelInfos_ itself,
    // so the list must not change after construction.
    if (infos && !channelInfos_.empty()) *infos = channelInfos_.data();
    return static_cast<UInt32>(channelInfos_.size());
}

void CAUPlug::OnOutputsPublished() {
    ReadTailSize();
    outputParams_.SetValuesFromDSP(GetFilter().GetHostOutputParamsValues());
}

UInt32 CAUPlug::Version() { return GetAUVersion(internals_.GetProductInfo().GetVersion()); }

// Packs a version as major in the upper half, then one byte each for minor and revision. "2.5.12"
// becomes 0x0002050C. With a single dot, the digits after it are the minor and the revision:
// "1.23" becomes 0x00010203 and "1.5" becomes 0x00010500.
UInt32 GetAUVersion(const char* version) {
    const Core::CCharString text(version);
    const bool hasRevision = text.Count(".") > 1;
    Core::CCharStringTokenizer fields(&text, '.');
    UInt32 result = 0;
    int shift = 16;
    const auto add = [&](int number) {
        // The shift goes 16, 8, 0 and then below zero, where further fields or digits are dropped,
        // as a negative shift is undefined.
        if (shift >= 0) result |= static_cast<UInt32>(number) << shift;
        shift -= 8;
    };
    for (fields.First(); !fields.IsDone(); fields.Next()) {
        // The first field is read as a whole number in either form, so "12.3" has major 12 and not
        // the digits 1 and 2.
        if (hasRevision || shift == 16) {
            int number = 0;
            fields.GetToken().ToInt(&number);
            add(number);
        } else {
            for (const char* digit = fields.GetToken(); *digit; ++digit)
                add(*digit - '0');
        }
    }
    return result;
}

} // namespace BriskExt::AUPlugin
