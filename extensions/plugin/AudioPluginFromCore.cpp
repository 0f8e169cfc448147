#include "extensions/plugin/AudioPluginFromCore.h"

#include "audio/plugin/HostBlock.h"
#include "audio/plugin/PresetsManager.h"
#include "extensions/plugin/SharedAudioPluginInternals.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {

CAudioPluginFromCore::CAudioPluginFromCore(const char* name, const CAudioPluginCreationInfo& info,
                                           CAudioPluginInternalsBase* internals)
    : internals_(internals ? internals : new CSharedAudioPluginInternals(name, info)),
      processor_(std::make_unique<CAudioProcessor>(*internals_)) {
    if (IPluginGUI* gui = internals_->GetGUI()) editor_ = std::make_unique<CPluginEditor>(*gui);
}

CAudioPluginFromCore::~CAudioPluginFromCore() {
    struct CParts {
        std::unique_ptr<CAudioPluginInternalsBase> internals;
        std::unique_ptr<CAudioProcessor> processor;
        std::unique_ptr<CPluginEditor> editor;
    };
    CAudioPluginInternalsBase& internals = *internals_;
    auto* const parts = new CParts{std::move(internals_), std::move(processor_), std::move(editor_)};
    internals.End(Core::HoldAny(parts), [] {});
}

IAudioProcessor& CAudioPluginFromCore::GetProcessor() { return *processor_; }

Containers::IVector<IPreset>& CAudioPluginFromCore::GetPresets() {
    return internals_->GetPresetsManager().GetFactoryPresets();
}

CAudioPluginFromCore::CAudioProcessor::CAudioProcessor(CAudioPluginInternalsBase& internals)
    : internals_(internals),
      inputs_(parameters_, 0, internals.GetHostInputParamsInfo().GetCount()),
      outputs_(parameters_, internals.GetHostInputParamsInfo().GetCount()) {
    for (const auto* infos : {&internals.GetHostInputParamsInfo(), &internals.GetHostOutputParamsInfo()})
        for (int32_t i = 0; i < infos->GetCount(); ++i) {
            COutputParam& param = parameters_.Emplace();
            param.GetInfo() = infos->GetAt(i);
            param.SetValue(infos->GetAt(i).GetDefault());
        }
    info_.variationSlots = 2;
    internals_.AttachWrapper(inputs_, outputs_, nullptr, &copyOutputs_);
    internals_.ResetInputsToDefaults();
}

void CAudioPluginFromCore::CAudioProcessor::Init(const CProcessorInitInfo& info, double sampleRate) {
    info_ = info;
    info_.resetToDefaults = false;
    sampleRate_ = sampleRate;
    Initialize(info);
}

void CAudioPluginFromCore::CAudioProcessor::Start() { Initialize(info_); }

void CAudioPluginFromCore::CAudioProcessor::Initialize(const CProcessorInitInfo& info) {
    internals_.Initialize(sampleRate_, info);
    const CHostBlock block(internals_);
    {
        const CProcessing processing(internals_);
        GetFilter().UpdateOutputs();
    }
    PublishOutputs(nullptr);
}

void CAudioPluginFromCore::CAudioProcessor::Reset() {
    const CHostBlock block(internals_);
    const CProcessing processing(internals_);
    GetFilter().Reset();
}

void CAudioPluginFromCore::CAudioProcessor::Stop() {
    const CHostBlock block(internals_);
    const CProcessing processing(internals_);
    GetFilter().Reserved1();
}

void CAudioPluginFromCore::CAudioProcessor::SetBypass(bool bypass) {
    COutputParam& param = parameters_.GetAt(0);
    const bool wasCaptured = param.IsCaptured();
    param.BeginCapture();
    param.SetValue(bypass);
    if (!wasCaptured) param.EndCapture();
}

void CAudioPluginFromCore::CAudioProcessor::SetParameter(int32_t index, double value) {
    if (index >= 0 && index < parameters_.GetCount()) parameters_.GetAt(index).SetValue(value);
}

void CAudioPluginFromCore::CAudioProcessor::Process(const DSP::CProcessContext& context) {
    HandleMIDI(context);
    const CHostBlock block(internals_);
    internals_.GetBypassManager().SetBypass(IsBypassed());
    ProcessHostBlock(internals_, context, IsSilent(context));
    if (UpdateDueOutputs(internals_)) PublishOutputs(context.midiOutput);
}

void CAudioPluginFromCore::CAudioProcessor::HandleMIDI(const DSP::CProcessContext& context) {
    bool controlled = false;
    for (int32_t i = 0; context.midiEvents && i < context.midiEvents->GetCount(); ++i)
        controlled |= internals_.HandleMIDIEvent(context.midiEvents->GetAt(i), ccMessage_);
    if (controlled) internals_.GetMIDIController().GetLastCCMessage().CopyFrom(ccMessage_, true);
}

bool CAudioPluginFromCore::CAudioProcessor::IsSilent(const DSP::CProcessContext& context) const {
    if (!context.inputs) return true;
    const int32_t count =
        std::min(context.inputs->GetCount(), GetCurrentIOConfiguration().GetInputs().GetCount());
    return count == 0 ||
           AreInputsSilent(Containers::TConstVectorAdapter<DSP::IAudioStream, DSP::IAudioStreams>(
               *context.inputs, 0, count));
}

void CAudioPluginFromCore::CAudioProcessor::PublishOutputs(MIDI::IMIDITarget* target) {
    CopyOutputs();
    internals_.PublishOutputObjects();
    MIDI::CMIDIEvent event;
    for (int32_t i = 0; target && i < outputs_.GetCount(); ++i)
        if (internals_.GetOutputCCEvent(i, event)) target->SendEvent(event);
}

void CAudioPluginFromCore::CAudioProcessor::CopyOutputs() {
    const DSP::IConstParamsValues& values = GetFilter().GetHostOutputParamsValues();
    for (int32_t i = 0; i < outputs_.GetCount(); ++i)
        parameters_.GetAt(inputs_.GetCount() + i).Publish(values.GetValue(i));
}

} // namespace Brisk::Audio::Plugin
