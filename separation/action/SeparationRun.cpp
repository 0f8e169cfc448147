#include "separation/action/SeparateAction.h"

#include "core/system/Thread.h"
#include "separation/action/ServiceSetting.h"
#include "separation/client/CloudExtractor.h"
#include "separation/vocal/MorraFilter.h"

#include <cmath>
#include <exception>

using swk::research::crypto::MatrixAdapter;
using swk::tarn::CloudExtractor;
using swk::tarn::CloudResult;

// One separation: what happens from its beginning on the skin's thread to its last word from the worker.
namespace Morra {
namespace {

// The user's setting "ServerURL" names the service. This one stands for none: an address that cannot exist,
// so that no stranger is sent the account.
constexpr const char* DefaultServiceUrl = "https://separation.stellwerk.example/api/v1/";

constexpr const char* NoConnection = "COULD NOT CONNECT TO SERVER - PLEASE CHECK INTERNET CONNECTION";
constexpr float ReverbTime = 1.2f;

std::string GetServiceUrl() {
    const std::string url = ReadServiceSetting("ServerURL");
    return url.empty() ? DefaultServiceUrl : url;
}

float GetFrequency(double semitones) { return static_cast<float>(77.7817 * std::exp2(semitones / 12)); }

const char* GetCloudErrorDescription(const CloudResult& result) {
    switch (result.kind) {
    case CloudResult::Success:
        return "No error";
    case CloudResult::Exception:
        return "Internal Cloud library error";
    case CloudResult::NoTargetFile:
        return "Failed to write file to disk";
    case CloudResult::UnsafeRedirect:
        return "SERVER SENDS ON TO AN UNSAFE ADDRESS";
    default:
        return NoConnection;
    }
}

MatrixAdapter GetView(CAudioDataPropertyValue& audio) {
    return {audio.EditSamples().data(), static_cast<int>(audio.channelCount),
            static_cast<int>(audio.GetFrameCount())};
}

} // namespace

struct CSeparateAction::CRun {
    CRun(CSeparateAction& action, const char* userName, const char* apiKey)
        : client(GetServiceUrl(), userName, apiKey, "", std::string("Orbit-Quell/") + ProductVersion),
          command(&action, &CSeparateAction::RunSeparation) {}

    CloudExtractor client;
    Brisk::Core::TCommand<CSeparateAction> command;
    Brisk::System::CCommandThread worker{&command, 0, false};
};

CSeparateAction::CSeparateAction() = default;

CSeparateAction::~CSeparateAction() { CSeparateAction::Unlink(); }

bool CSeparateAction::CanSeparate() const {
    return skin_.recordedAudio && skin_.separatedData && skin_.progress && skin_.userName && skin_.apiKey &&
           !run_;
}

void CSeparateAction::Execute() {
    if (!CanSeparate()) return;
    isCancelled_ = false;
    try {
        // First of all, so that what the skin does about the changes below starts no second run.
        run_ = std::make_unique<CRun>(*this, skin_.userName->GetValue(), skin_.apiKey->GetValue());
        ShowStart();
        CopyRecording();
        ReadOptions();
        if (run_->worker.Start()) return;
    } catch (const std::exception&) {
        // There is no memory for a copy of the recording, for example.
    }
    ReportError({{}, CloudResult::Exception, 0});
    OnFailure();
}

// The output is a private copy in any case: the run writes it.
void CSeparateAction::CopyRecording() {
    const auto* const recording = CAudioDataPropertyValue::Find(skin_.recordedAudio->GetValue());
    if (!recording) return;
    inputAudio_ = *recording;
    inputAudio_.refCounted = false;
    outputAudio_ = inputAudio_;
}

void CSeparateAction::ReadOptions() {
    const auto read = [](const IConstParam* param, bool& option) {
        if (param) option = param->GetValue() > 0.5;
    };
    read(skin_.hasReverb, options_.hasReverb);
    read(skin_.isHighQuality, options_.isHighQuality);
    read(skin_.keepsConsonants, options_.keepsConsonants);
    read(skin_.detectsVoiceActivity, options_.detectsVoiceActivity);
    if (skin_.lowPitch) options_.minimumFrequency = GetFrequency(skin_.lowPitch->GetValue());
    if (skin_.highPitch) options_.maximumFrequency = GetFrequency(skin_.highPitch->GetValue());
}

void CSeparateAction::CancelRun() {
    isCancelled_ = true;
    if (run_) run_->client.cancel();
}

void CSeparateAction::EndRun() {
    // The worker uses it to the last.
    if (run_) run_->worker.Wait(-1);
    run_.reset();
    inputAudio_.ReleaseSamples();
    outputAudio_.ReleaseSamples();
}

// From here on the worker.

void CSeparateAction::RunSeparation() {
    bool isSeparated = false;
    try {
        isSeparated = !isCancelled_ && Separate(run_->client);
    } catch (const std::exception&) {
        ReportError({{}, CloudResult::Exception, 0});
    }
    posted_->Post(isCancelled_  ? &CSeparateAction::OnCancel
                  : isSeparated ? &CSeparateAction::OnSuccess
                                : &CSeparateAction::OnFailure);
}

// Where it gives up on a cancel, nothing needs to be said.
bool CSeparateAction::Separate(CloudExtractor& client) {
    ReportMessage("Starting Separation");
    lastStage_.clear();
    client.setProgressCallbackFunction(&CSeparateAction::OnCloudProgress, this);
    if (!CheckCredentials(client)) return false;
    if (!inputAudio_.GetSamples() || inputAudio_.GetSamples()->empty()) return false;
    const CloudResult result = SeparateRecording(client);
    return result.isSuccess() || ReportError(result);
}

bool CSeparateAction::CheckCredentials(CloudExtractor& client) {
    bool isValid = false;
    CloudResult result = client.hasValidCredentials(&isValid);
    if (isCancelled_) return false;
    if (result.kind == CloudResult::Exception || result.kind == CloudResult::TransferFailed)
        return ReportMessage(NoConnection);
    if (result.kind == CloudResult::UnsafeRedirect) return ReportError(result);
    if (!isValid) return ReportInvalidCredentials();

    result = client.hasValidCredentials(&isValid);
    if (isCancelled_) return false;
    if (!result.isSuccess()) return ReportError(result);
    return isValid || ReportInvalidCredentials();
}

CloudResult CSeparateAction::SeparateRecording(CloudExtractor& client) {
    client.waveform = GetView(inputAudio_);
    // What fails here or in the pre-analysis shows later, if it matters.
    client.setSeparationEnvironment(static_cast<int>(inputAudio_.sampleRate), client.waveform.getFrameCount(),
                                    client.waveform.getChannelCount());
    client.setBreathiness(options_.keepsConsonants);
    if (options_.hasReverb) client.setReverbTime(ReverbTime);
    client.setHighQuality(options_.isHighQuality);
    if (options_.minimumFrequency != 0) client.setMinimumFrequency(options_.minimumFrequency);
    if (options_.maximumFrequency != 0) client.setMaximumFrequency(options_.maximumFrequency);

    CloudResult result{{}, CloudResult::Stopped, 0};
    if (!isCancelled_) client.preanalysis(options_.detectsVoiceActivity, false, false);
    if (!isCancelled_) result = client.start();
    if (!isCancelled_ && result.isSuccess()) result = client.downloadMaskAndDecode(GetView(outputAudio_));
    return result;
}

bool CSeparateAction::ReportMessage(const std::string& text) {
    posted_->Post([text](CSeparateAction& action) { action.ReportProgress(text, 0); });
    return false;
}

bool CSeparateAction::ReportError(const CloudResult& result) {
    if (isCancelled_) return false;
    const long number = result.status > 0 && result.status < 10000 ? result.status : result.kind;
    return ReportMessage("Error " + std::to_string(number) + ": " + GetCloudErrorDescription(result));
}

bool CSeparateAction::ReportInvalidCredentials() {
    ReportMessage("Separation Error: Invalid Credentials");
    posted_->Post(&CSeparateAction::ShowPreferences);
    return false;
}

// The codec reports every frame, which would keep the skin's thread busy: it hears of each percent.
void CSeparateAction::OnCloudProgress(const std::string& stage, float percent, void* user) {
    auto& action = *static_cast<CSeparateAction*>(user);
    const int wholePercent = static_cast<int>(percent);
    if (stage == action.lastStage_ && wholePercent == action.lastPercent_) return;
    action.lastStage_ = stage;
    action.lastPercent_ = wholePercent;
    action.posted_->Post(
        [stage, percent](CSeparateAction& target) { target.ReportProgress(stage, percent); });
}

} // namespace Morra
