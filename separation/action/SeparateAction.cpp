/*
 * Starts separations for a skin and keeps the skin's objects in step with them. Link finds the
 * objects and connects the listeners; Execute or the posted TakeUp then enters Begin, which
 * creates run_ and starts it, and OnSuccess, OnFailure or OnCancel ends it. run_ is the switch
 * between the two halves: while it is set, CanSeparate refuses another start and ShowContent
 * leaves state and message alone. task_ is shared with the factory and outlives this object, so a
 * run that Unlink interrupts can be taken up by the next skin.
 */
#include "separation/action/SeparateAction.h"

#include "datamodel/Edit.h"
#include "datamodel/SecretString.h"

#include <algorithm>
#include <cmath>
#include <exception>

using Brisk::DataModel::Objects::ISecretString;
using Brisk::Runtime::IDynamicObject;

namespace Morra {
namespace {

constexpr const char* CancelMessage = "SEPARATION CANCELED";

// A missing object counts as switched off.
bool IsAbove(const Brisk::DataModel::Objects::IConstCaptureParam* param, double limit) {
    return param && param->GetValue() > limit;
}

// Null when the skin has no such object.
template <class Property>
const CAudioDataPropertyValue* FindAudio(const Property* property) {
    return property ? CAudioDataPropertyValue::Find(property->GetValue()) : nullptr;
}

bool IsRecorded(const CAudioDataPropertyValue* take) { return take && take->channelCount > 0; }

// In minutes and seconds of the song.
std::string DescribePosition(const CAudioDataPropertyValue& take, int64_t position) {
    // A negative position counts as 0 and a rate below 1 as 1, so nothing is divided by zero.
    // 2910600 frames at 44100 are 66 seconds, which gives "1:06".
    const double frames = static_cast<double>(std::max<int64_t>(position, 0));
    const auto seconds = static_cast<int64_t>(frames / std::max(take.sampleRate, 1.0));
    const std::string rest = std::to_string(seconds % 60);
    return std::to_string(seconds / 60) + (rest.size() < 2 ? ":0" : ":") + rest;
}

std::string DescribeTake(const CAudioDataPropertyValue& take, bool hasVocal) {
    const std::string range = DescribePosition(take, take.startSampleIndex) + " to " +
                              DescribePosition(take, take.take.endSampleIndex);
    if (take.take.isSilent) return "Nothing to hear from " + range + ". Check the track";
    return "Recorded " + range + (take.take.hasGaps ? ", but parts between were skipped" : "") +
           (hasVocal ? ". The vocal is from before" : "");
}

// 0 semitones give 77.7817, and 12 give twice that, 155.5634.
float GetFrequency(double semitones) { return static_cast<float>(77.7817 * std::exp2(semitones / 12)); }

} // namespace

// The listeners are members, so they have to be disconnected from the skin's objects before they
// go.
CSeparateAction::~CSeparateAction() { CSeparateAction::Unlink(); }

bool CSeparateAction::Link(Brisk::AppEngine::IAppModelConnect& model) {
    Unlink();
    bool isComplete = true;
    // Leaves the pointer null when the object is missing or has another type. Both are logged,
    // even for an object that is not needed, but only a needed one makes Link answer false. The
    // rest is linked all the same.
    const auto find = [&](const char* name, auto*& object, bool isNeeded = true) {
        IDynamicObject* const found = model.GetObject(name);
        if (found) object = Brisk::Runtime::GetInterface<std::remove_reference_t<decltype(*object)>>(*found);
        if (object) return;
        if (isNeeded) isComplete = false;
        const std::string problem = found ? "wrong type for object [" : "Could not find object [";
        if (GetMessageLog()) GetMessageLog()->AddMessage(0, (problem + name + "]").c_str());
    };
    find("dsp.output_property0", skin_.recordedAudio);
    find("dsp.output_property1", skin_.emptyRecordedAudio);
    find("dsp.input_property0", skin_.separatedData);
    find("progress_value", skin_.progress);
    find("dsp.input1", skin_.mode, false);
    find("cancelled", skin_.isCancelled);
    find("separate", skin_.isSeparationWanted);
    find("plugin_state", skin_.state);
    find("acquired_data_available", skin_.isRecordingAvailable);
    find("preferences_pane.display", skin_.showsPreferences);
    find("high_quality", skin_.isHighQuality);
    find("reverb", skin_.hasReverb);
    find("consonants", skin_.keepsConsonants);
    find("low_pitch", skin_.lowPitch);
    find("high_pitch", skin_.highPitch);
    find("avad_preanalysis", skin_.detectsVoiceActivity);
    find("global.userName", skin_.userName);
    find("global.APIKey", skin_.apiKey);
    // The skin itself does not get it.
    if (IDynamicObject* const key = model.GetObject("global.APIKey"))
        if (auto* const secret = Brisk::Runtime::GetInterface<ISecretString>(*key))
            skin_.apiKey = &secret->GetSecret();
    find("message", skin_.message);

    thread_ = &model.GetThreadInvoker();
    // Has to exist before cancelListener_ is connected, as OnCancelledChanged posts through it.
    posted_.emplace(thread_, this);
    if (skin_.isCancelled) skin_.isCancelled->GetValueChangedEvent().Connect(cancelListener_);
    if (skin_.emptyRecordedAudio) {
        skin_.emptyRecordedAudio->GetValueChangedEvent().Connect(recordingListener_);
        // When the skin has all its values: it may have stored what it was told last.
        posted_->Post(&CSeparateAction::ShowContent);
        // TakeUp compares accounts, so the user name and key must have their values by then.
        posted_->Post(&CSeparateAction::TakeUp);
    }
    if (skin_.separatedData) skin_.separatedData->GetValueChangedEvent().Connect(separatedDataListener_);
    ShowContent();
    return isComplete;
}

void CSeparateAction::Unlink() {
    // A run can still be here after the user cancelled, when OnCancel has not come yet. The task
    // is then cancelled here in its place; otherwise it stays as it is for the next skin.
    if (run_) {
        run_->Cancel();
        run_.reset();
        // The user did not want it any more.
        if (!task_->IsUnderWay()) task_->Cancel();
    }
    posted_.reset();
    if (skin_.isCancelled) skin_.isCancelled->GetValueChangedEvent().DisconnectAll(&cancelListener_);
    if (skin_.emptyRecordedAudio)
        skin_.emptyRecordedAudio->GetValueChangedEvent().DisconnectAll(&recordingListener_);
    if (skin_.separatedData)
        skin_.separatedData->GetValueChangedEvent().DisconnectAll(&separatedDataListener_);
    // Comes last, as the disconnecting goes through these pointers. With all of them null, a
    // second Unlink finds nothing to do.
    skin_ = {};
}

// FindRecording and ReadAccount use their objects without a check, so this must have answered true
// before either is called.
bool CSeparateAction::CanSeparate() const {
    return skin_.recordedAudio && skin_.separatedData && skin_.progress && skin_.userName && skin_.apiKey &&
           !run_;
}

void CSeparateAction::Execute() {
    if (!CanSeparate()) return;
    const CAudioDataPropertyValue* const recording = FindRecording();
    // A silent recording is refused before a run exists. A missing one is not: it goes on to Begin
    // as null.
    if (recording && recording->take.isSilent) {
        ReportProgress(DescribeTake(*recording, false), 0);
        return OnFailure();
    }
    Begin(false);
    Edit(skin_.mode, 0);
}

// What an earlier skin of this plug-in had to leave.
void CSeparateAction::TakeUp() {
    // The task's own recording and options are described together with this skin's account. A
    // difference can therefore come only from the account, and not from what was recorded or set
    // meanwhile.
    if (!task_->IsUnderWay() || !CanSeparate()) return;
    // Another account knows nothing of it.
    if (CSeparationRun::DescribeContent(&task_->GetRecording(), task_->GetOptions(), ReadAccount()) !=
        task_->GetContent())
        return;
    Begin(true);
    // Should the skin answer this by executing the action, CanSeparate refuses while the run is
    // there.
    Edit(skin_.isSeparationWanted, 1);
}

void CSeparateAction::Begin(bool isTakenUp) {
    try {
        const CSeparationRun::CAccount account = ReadAccount();
        // First of all, so that what the skin does about the changes below starts no second run.
        run_.reset(new CSeparationRun(thread_, *this, *task_, account));
        ShowStart();
        // A task that is taken up keeps the recording and options that it began with.
        if (!isTakenUp) {
            const CSeparationRun::COptions options = ReadOptions();
            task_->Begin(CSeparationRun::DescribeContent(FindRecording(), options, account), FindRecording(),
                         options);
        }
        // When the run does not start, this falls through to the same report as an exception.
        if (run_->Start()) return;
    } catch (const std::exception&) {
        // There is no memory for a copy of the recording, for example.
    }
    using swk::tarn::CloudResult;
    ReportProgress(CSeparationRun::DescribeError({{}, CloudResult::Exception, 0}), 0);
    OnFailure();
}

CSeparationRun::COptions CSeparateAction::ReadOptions() const {
    CSeparationRun::COptions options;
    // A missing object leaves the option at its default.
    const auto read = [](const IConstParam* param, bool& option) {
        if (param) option = param->GetValue() > 0.5;
    };
    read(skin_.hasReverb, options.hasReverb);
    read(skin_.isHighQuality, options.isHighQuality);
    read(skin_.keepsConsonants, options.keepsConsonants);
    read(skin_.detectsVoiceActivity, options.detectsVoiceActivity);
    if (skin_.lowPitch) options.minimumFrequency = GetFrequency(skin_.lowPitch->GetValue());
    if (skin_.highPitch) options.maximumFrequency = GetFrequency(skin_.highPitch->GetValue());
    return options;
}

// Listeners

// The mode stays when the host already records the next one.
void CSeparateAction::OnRecordingChanged() {
    const CAudioDataPropertyValue* const take = FindAudio(skin_.emptyRecordedAudio);
    // Worked out before ShowContent, whose edits may set off further changes in the skin.
    const bool isLast = IsRecorded(take) && !take->take.isFollowed;
    ShowContent();
    if (isLast && IsAbove(skin_.mode, 0.5)) Edit(skin_.mode, 0);
}

bool CSeparateAction::HasVocal() const {
    const CAudioDataPropertyValue* const vocal = FindAudio(skin_.separatedData);
    return vocal && vocal->HasContent();
}

const CAudioDataPropertyValue* CSeparateAction::FindNewTake() const {
    const CAudioDataPropertyValue* const take = FindAudio(skin_.emptyRecordedAudio);
    if (!IsRecorded(take)) return nullptr;
    // Equal times mean that the vocal is not older than the take, which is then not new. Without a
    // vocal every recorded take is new, a silent one too.
    return HasVocal() && FindAudio(skin_.separatedData)->take.time >= take->take.time ? nullptr : take;
}

// While a separation runs, the state and the text are about that.
void CSeparateAction::ShowContent() {
    const CAudioDataPropertyValue* const take = FindAudio(skin_.emptyRecordedAudio);
    const CAudioDataPropertyValue* const newTake = FindNewTake();
    const bool isNewTakeUsable = newTake && !newTake->take.isSilent;
    // A silent new take does not change the state, which stays Separated if there is a vocal and
    // NothingRecorded if not. Only the text tells of it.
    const EState state = isNewTakeUsable ? Recorded : HasVocal() ? Separated : NothingRecorded;
    const std::string text = newTake ? DescribeTake(*newTake, HasVocal()) : "";
    // Goes by the last take even if the vocal is newer, and is kept up to date during a run as
    // well.
    Edit(skin_.isRecordingAvailable, IsRecorded(take) && !take->take.isSilent);
    if (run_) return;
    Edit(skin_.state, state);
    Edit(skin_.message, text.c_str());
}

void CSeparateAction::OnCancelledChanged() {
    // ResetCancelled changes the value too, and that change ends here.
    if (!IsAbove(skin_.isCancelled, 0.5)) return;
    // Only asks the run to end: run_ stays set, so Execute does nothing until the run is dropped.
    if (run_) run_->Cancel();
    task_->End();
    // Later, since the others are still to hear of this change.
    posted_->Post(&CSeparateAction::ResetCancelled);
    Edit(skin_.message, CancelMessage);
}

void CSeparateAction::ResetCancelled() { Edit(skin_.isCancelled, 0); }

// A run's marks on the skin

void CSeparateAction::ShowStart() {
    Edit(skin_.progress, 0);
    Edit(skin_.state, Separating);
    Edit(skin_.message, "");
}

void CSeparateAction::ReportProgress(const std::string& stage, float percent) {
    Edit(skin_.progress, percent);
    // After a cancel the run's late stages must not replace the cancel message. Without a run, as
    // when Execute refuses a silent recording, the text is shown.
    if (!run_ || !run_->IsCancelled()) Edit(skin_.message, stage.c_str());
}

void CSeparateAction::ShowPreferences() {
    if (skin_.showsPreferences) skin_.showsPreferences->SetValue(1);
}

void CSeparateAction::OnSuccess() {
    // Taken out first, since the run is gone by the end of this method.
    const CAudioDataPropertyValue vocal = run_->TakeVocal();
    task_->Finish();
    ShowEnd(Separated, 100);
    // This change calls ShowContent through separatedDataListener_. As run_ is still set, it
    // leaves the state and the message alone.
    Edit(skin_.separatedData, vocal);
    Edit(skin_.message, "SEPARATION SUCCEEDED");
    run_.reset();
    // It may have come meanwhile.
    if (FindNewTake()) ShowContent();
}

void CSeparateAction::OnFailure() {
    ShowEnd(Failed, 0);
    // Comes after ShowEnd, so that an Execute in answer to its edits is still refused. The run may
    // be the caller, and nothing of it can be used after this.
    run_.reset();
}

// A cancelled run also ends in the state Failed; only the message tells the difference, and
// OnFailure does not touch that.
void CSeparateAction::OnCancel() {
    task_->Cancel();
    Edit(skin_.message, CancelMessage);
    OnFailure();
}

void CSeparateAction::ShowEnd(EState state, double progress) {
    task_->End();
    Edit(skin_.state, state);
    Edit(skin_.isSeparationWanted, 0);
    Edit(skin_.progress, progress);
}

} // namespace Morra
