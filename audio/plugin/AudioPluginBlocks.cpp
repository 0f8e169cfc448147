// The instance at work: render calls, and what stands in for them while the host is silent.
#include "audio/midi/MIDIEventFields.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginInternals.h"
#include "audio/plugin/WrapperServices.h"

#include <algorithm>
#include <iterator>

namespace Brisk::Audio::Plugin {

using namespace DSP;

namespace {

// After so long without a render call the host counts as stopped.
constexpr int HostTimeoutMs = 1500;

// Moves pending inputs into the properties and marks them dirty. One index serves all three lists,
// so they must have the same order.
template <class Inputs, class Items>
bool TakeInputs(Inputs& inputs, Items& items, Containers::IVector<Core::IDirty>& flags) {
    bool changed = false;
    for (int32_t i = 0; i < inputs.GetCount(); ++i) {
        auto* const item = inputs.GetAt(i).TakeChange();
        if (!item) continue;
        items.SetValue(i, item);
        flags.GetAt(i).SetDirty();
        changed = true;
    }
    return changed;
}

template <class Outputs, class Values>
void TakeOutputs(Outputs& outputs, const Values& values, IFilter::IDirtyFlags& flags) {
    for (int32_t i = 0; i < outputs.GetCount(); ++i) {
        if (!flags.GetAt(i).IsDirty()) continue;
        // Cleared here, so a value goes out once for each time it was marked.
        flags.GetAt(i).ClearDirty();
        outputs.GetAt(i).Publish(values.GetValue(i));
    }
}

bool IsBoundTo(const IMIDICCSetting& setting, const IConstMIDICCMessage& message) {
    return setting.IsMIDIEnabled() && setting.GetType() == EMIDICCSettingType::CC &&
           (setting.GetChannel() == 0 || setting.GetChannel() == message.GetChannel()) &&
           setting.GetNumber() == message.GetNumber();
}

// Leaves a gesture of the user under way.
void SetByGesture(DataModel::Objects::ICaptureParam& param, double value) {
    // Asked before BeginCapture, since only a gesture begun here may be ended here.
    const bool captured = param.IsCaptured();
    param.BeginCapture();
    param.SetValue(value);
    if (!captured) param.EndCapture();
}

} // namespace

// Takes activityLock_ and keeps it until FinishBlock, so the two calls must be paired. Meanwhile
// IdleTick, which only tries the lock, can neither reset the filter nor publish in the host's
// place.
void CAudioPluginInternalsBase::BeginBlock() {
    blockProcessed_ = true;
    activityLock_.Lock();
    activityLock_.value = true;
}

void CAudioPluginInternalsBase::FinishBlock() {
    // Set again because a tick during a long block may already have taken the flag that BeginBlock
    // set.
    blockProcessed_ = true;
    activityLock_.Unlock();
}

void CAudioPluginInternalsBase::LockProcessing() {
    // A filter without internal state needs no exclusion, so the lock is skipped. The flag must
    // not change between locking and unlocking.
    if (hasInternalState_) processingLock_.Lock();
}

void CAudioPluginInternalsBase::UnlockProcessing() {
    if (hasInternalState_) processingLock_.Unlock();
}

void CAudioPluginInternalsBase::EndBlock(int32_t frames) {
    // Counts the frames only when the filter brings no sync of its own; GetOutputDataSync chooses
    // by the same test.
    if (!filter_->GetOutputDataSync()) outputDataSync_.AddSamples(static_cast<uint32_t>(frames));
}

IOutputDataSync& CAudioPluginInternalsBase::GetOutputDataSync() {
    IOutputDataSync* const sync = filter_->GetOutputDataSync();
    return sync ? *sync : outputDataSync_;
}

CFilterPropertiesVariations* CAudioPluginInternalsBase::GetBlockVariations(int32_t frames) {
    // Does not wait for the lock on the inputs. Null tells the caller that no input changed for
    // this block.
    if (!CollectChangedInputs(false)) return nullptr;
    variations_.ComputeVariations(frames);
    return &variations_;
}

bool CAudioPluginInternalsBase::CollectChangedInputs(bool wait) {
    bool changed = CollectChangedParams();
    if (!inputs_.IsEmpty()) {
        if (wait) inputsLock_.Lock();
        // When the lock is busy and waiting is not allowed, the objects stay pending and a later
        // call takes them.
        if (wait || inputsLock_.TryLock()) {
            // The call stands first so that it runs even when a parameter has changed already.
            changed = CollectChangedObjects() || changed;
            inputsLock_.Unlock();
        }
    }
    // Until the filter has been sent its inputs once, every flag is set and the answer is true, so
    // that it also learns the values that never changed.
    if (inputsSent_) return changed;
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind) {
        auto& flags = variations_.GetEndProperties().GetChangeFlags(kind);
        for (int32_t i = 0; i < flags.GetCount(); ++i)
            flags.GetAt(i).SetDirty();
    }
    return true;
}

bool CAudioPluginInternalsBase::CollectChangedParams() {
    const IInputParams* const params = connections_.inputParams;
    if (!params) return false;
    IParamsValues& values = variations_.GetEndProperties().GetParamValues();
    auto& flags = variations_.GetEndProperties().GetChangeFlags(PropertyParam);
    bool changed = false;
    for (int32_t i = 0; i < values.GetCount(); ++i) {
        // The first one is "Bypass".
        const double value = params->GetAt(i + 1).GetValue();
        if (value == values.GetValue(i)) continue;
        values.SetValue(i, value);
        flags.GetAt(i).SetDirty();
        changed = true;
    }
    return changed;
}

bool CAudioPluginInternalsBase::CollectChangedObjects() {
    IFilterProperties& end = variations_.GetEndProperties();
    // The array makes all four calls run. Joined with ||, the first change would keep the later
    // kinds from being taken.
    const bool changes[] = {
        TakeInputs(inputs_.strings, end.GetStringValues(), end.GetChangeFlags(PropertyString)),
        TakeInputs(inputs_.curves, end.GetCurveValues(), end.GetChangeFlags(PropertyCurve)),
        TakeInputs(inputs_.surfaces, end.GetSurfaceValues(), end.GetChangeFlags(PropertySurface)),
        TakeInputs(inputs_.customProperties, end.GetCustomPropertyValues(),
                   end.GetChangeFlags(PropertyCustom)),
    };
    return std::find(std::begin(changes), std::end(changes), true) != std::end(changes);
}

// Outside of a processed block.
void CAudioPluginInternalsBase::SendInputsToFilter(bool wait) {
    if (CollectChangedInputs(wait)) {
        inputsSent_ = true;
        LockProcessing();
        filter_->SetInputProperties(variations_.GetEndProperties());
        UnlockProcessing();
    }
    // Commits even when nothing was sent, and before the filter updates its outputs. The
    // processing lock is taken separately for each call to the filter.
    variations_.Commit();
    LockProcessing();
    filter_->UpdateOutputs();
    UnlockProcessing();
}

// True when everything was delivered. False means that a lock was busy or a listener could not be
// notified, and that the caller should try again. Output parameters are published first and need
// no lock here.
bool CAudioPluginInternalsBase::UpdateOutputObjects(bool wait) {
    const IConstParamsValues& values = filter_->GetOutputParamsValues();
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i)
        outputParams_.GetAt(i).Publish(values.GetValue(i));
    if (outputs_.IsEmpty()) return true;

    if (wait)
        outputsLock_.Lock();
    else if (!outputsLock_.TryLock())
        return false;
    // The processing lock is taken inside the outputs lock and covers only the call to the filter;
    // taking them the other way round elsewhere could deadlock.
    LockProcessing();
    filter_->PublishOutputs();
    UnlockProcessing();
    TakeOutputs(outputs_.strings, filter_->GetOutputStringsValues(), filter_->GetOutputStringsDirty());
    TakeOutputs(outputs_.curves, filter_->GetOutputCurvesValues(), filter_->GetOutputCurvesDirty());
    TakeOutputs(outputs_.surfaces, filter_->GetOutputSurfacesValues(), filter_->GetOutputSurfacesDirty());
    TakeOutputs(outputs_.customProperties, filter_->GetOutputCustomPropertiesValues(),
                filter_->GetOutputCustomPropertiesDirty());
    outputsLock_.Unlock();

    // Listeners may be slow, and read the values back.
    bool notified = true;
    // NotifyChange comes before &&, so one failure does not keep the remaining outputs from being
    // notified.
    outputs_.ForEach([&](auto& output) { notified = output.NotifyChange(wait) && notified; });
    return notified;
}

void CAudioPluginInternalsBase::PublishOutputObjects() {
    outputsPending_ = true;
    RetryOutputObjects();
}

void CAudioPluginInternalsBase::RetryOutputObjects() {
    // The request stays pending until one attempt succeeds completely.
    if (outputsPending_) outputsPending_ = !UpdateOutputObjects(false);
}

bool CAudioPluginInternalsBase::HandleMIDIEvent(const MIDI::IConstMIDIEvent& event, CMIDICCMessage& message) {
    // Comes before the checks below, so program changes are handled even without input parameters.
    // The result is true for each control change, bound or not.
    programChange_.HandleEvent(event, settings_.GetDefaultSettings().GetProgramChangeChannel());
    IInputParams* const params = connections_.inputParams;
    if (!params || MIDI::GetMIDIEventType(event) != MIDI::EMIDIEventType::ControlChange) return false;

    message.SetChannel(MIDI::GetMIDIEventChannel(event));
    message.SetNumber(MIDI::GetMIDIEventData1(event));
    message.SetValue(MIDI::GetMIDIEventData2(event));
    const IConstMIDICCSettings& settings = midiController_.GetInputCCSettings();
    // Does not stop at a match, since one controller may drive several parameters. The index is
    // the same for the setting, the parameter and its host input.
    for (int32_t i = 0; i < settings.GetCount(); ++i) {
        const IMIDICCSetting& setting = settings.GetAt(i);
        if (!IsBoundTo(setting, message)) continue;
        SetByGesture(params->GetAt(i),
                     NormalizedToPlainValue(message.GetValue() / 127.0, hostInputs_.GetAt(i), setting));
    }
    return true;
}

bool CAudioPluginInternalsBase::GetOutputCCEvent(int32_t index, MIDI::IMIDIEvent& event) {
    const IMIDICCSetting& setting = midiController_.GetOutputCCSettings().GetAt(index);
    if (!setting.IsMIDIEnabled()) return false;
    const double normalized = PlainToNormalizedValue(filter_->GetHostOutputParamsValues().GetValue(index),
                                                     hostOutputs_.GetAt(index), setting);
    // Rounds to the nearest step: 0.5 gives 64, and 1.0 would give 127.5, which is capped at 127.
    const auto value = static_cast<int32_t>(std::min(normalized * 127 + 0.5, 127.0));
    // Compares the rounded value, so changes smaller than one step send nothing. The exchange
    // records the value in the same step.
    if (sentCCValues_[static_cast<size_t>(index)].exchange(value) == value) return false;

    // The length must come first, because the setters below ignore bytes that the event does not
    // have.
    event.SetByteCount(3);
    event.SetTime(0);
    MIDI::SetMIDIEventType(event, MIDI::EMIDIEventType::ControlChange);
    // A setting for any channel sends on the first.
    MIDI::SetMIDIEventChannel(event, std::max(setting.GetChannel(), 1));
    MIDI::SetMIDIEventData1(event, setting.GetNumber());
    MIDI::SetMIDIEventData2(event, value);
    return true;
}

// While the host renders, this only watches. Once it has stopped, the outputs go on from here.
void CAudioPluginInternalsBase::IdleTick() {
    if (!initialized_ || stateChangesUnderWay_ > 0) return;
    if (blockProcessed_.exchange(false) || !activityLock_.value) {
        idleTicks_ = 0;
    } else if (++idleTicks_ * TickPeriodMs >= HostTimeoutMs && activityLock_.TryLock()) {
        idleTicks_ = 0;
        // From here on the idle branch is active, in this same tick already, until BeginBlock sets
        // the value again.
        activityLock_.value = false;
        // What the host plays next does not continue what it played last.
        LockProcessing();
        filter_->Reset();
        UnlockProcessing();
        activityLock_.Unlock();
    }
    if (activityLock_.value || !activityLock_.TryLock()) return;
    // The host may have come back meanwhile.
    if (!activityLock_.value) {
        // Stands in for the frames that the host would have rendered: at 48000 Hz, a tick of 50 ms
        // would count 2400.
        EndBlock(static_cast<int32_t>(sampleRate_.GetValue() * TickPeriodMs / 1000));
        PublishOutputsWhenIdle();
    }
    activityLock_.Unlock();
}

void CAudioPluginInternalsBase::PublishOutputsWhenIdle() {
    IOutputDataSync& sync = GetOutputDataSync();
    // Between due times only an earlier attempt that failed is repeated.
    if (!sync.IsDue()) return RetryOutputObjects();
    sync.Reset();
    // Does not wait, as activityLock_ is held and a returning host would be kept in BeginBlock.
    // Inputs go in before the outputs are published, so these reflect them.
    SendInputsToFilter(false);
    if (publishCommand_) publishCommand_->Execute();
    PublishOutputObjects();
}

} // namespace Brisk::Audio::Plugin
