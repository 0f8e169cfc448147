#include "separation/action/SeparationRun.h"

#include "separation/action/ServiceSetting.h"
#include "separation/client/CloudExtractor.h"
#include "separation/vocal/MorraFilter.h"

#include <exception>

using swk::research::crypto::MatrixAdapter;
using swk::tarn::CloudExtractor;
using swk::tarn::CloudResult;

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

CSeparationRun::CService::CService(const char* userName, const char* apiKey)
    : client_(std::make_unique<CloudExtractor>(GetServiceUrl(), userName, apiKey, "",
                                               std::string("Orbit-Quell/") + ProductVersion)) {}

void CSeparationRun::CService::Cancel() {
    isCancelled_ = true;
    client_->cancel();
}

CSeparationRun::CSeparationRun(Brisk::System::IThreadInvoker* skinThread, ISeparationListener& listener,
                               const char* userName, const char* apiKey)
    : listener_(skinThread, &listener), service_(userName, apiKey) {}

CSeparationRun::~CSeparationRun() { thread_.Wait(-1); }

bool CSeparationRun::Start(const CAudioDataPropertyValue* recording, const COptions& options) {
    options_ = options;
    if (recording) {
        recording_ = *recording;
        recording_.refCounted = false;
        vocal_ = recording_;
    }
    return thread_.Start();
}

CAudioDataPropertyValue CSeparationRun::TakeVocal() {
    vocal_.refCounted = true;
    CAudioDataPropertyValue vocal = vocal_;
    vocal_.ReleaseSamples();
    return vocal;
}

std::string CSeparationRun::DescribeError(const CloudResult& result) {
    const long number = result.status > 0 && result.status < 10000 ? result.status : result.kind;
    return "Error " + std::to_string(number) + ": " + GetCloudErrorDescription(result);
}

void CSeparationRun::Run() {
    bool isSeparated = false;
    try {
        isSeparated = Separate();
    } catch (const std::exception&) {
        // After a cancel nobody is shown this.
        ReportError({{}, CloudResult::Exception, 0});
    }
    listener_.Post(IsCancelled() ? &ISeparationListener::OnCancel
                   : isSeparated ? &ISeparationListener::OnSuccess
                                 : &ISeparationListener::OnFailure);
}

bool CSeparationRun::Separate() {
    ReportMessage("Starting Separation");
    if (!CheckCredentials()) return false;
    if (!recording_.GetSamples() || recording_.GetSamples()->empty()) return false;
    const CloudResult result = SeparateRecording();
    return result.isSuccess() || ReportError(result);
}

bool CSeparationRun::CheckCredentials() {
    bool isValid = false;
    const auto ask = [&](CloudExtractor& client) { return client.hasValidCredentials(&isValid); };
    CloudResult result = service_.Ask(ask);
    if (result.kind == CloudResult::Exception || result.kind == CloudResult::TransferFailed)
        return ReportMessage(NoConnection);
    if (result.kind == CloudResult::UnsafeRedirect) return ReportError(result);
    if (!isValid) return ReportInvalidCredentials();

    result = service_.Ask(ask);
    if (!result.isSuccess()) return ReportError(result);
    return isValid || ReportInvalidCredentials();
}

// What fails before the start shows later, if it matters.
CloudResult CSeparationRun::SeparateRecording() {
    service_.Ask([this](CloudExtractor& client) {
        client.setProgressCallbackFunction(&CSeparationRun::OnCloudProgress, this);
        client.waveform = GetView(recording_);
        client.setBreathiness(options_.keepsConsonants);
        if (options_.hasReverb) client.setReverbTime(ReverbTime);
        client.setHighQuality(options_.isHighQuality);
        if (options_.minimumFrequency != 0) client.setMinimumFrequency(options_.minimumFrequency);
        if (options_.maximumFrequency != 0) client.setMaximumFrequency(options_.maximumFrequency);
        return client.setSeparationEnvironment(static_cast<int>(recording_.sampleRate),
                                               client.waveform.getFrameCount(),
                                               client.waveform.getChannelCount());
    });
    service_.Ask([this](CloudExtractor& client) {
        return client.preanalysis(options_.detectsVoiceActivity, false, false);
    });
    const CloudResult result = service_.Ask(&CloudExtractor::start);
    if (!result.isSuccess()) return result;
    return service_.Ask(
        [this](CloudExtractor& client) { return client.downloadMaskAndDecode(GetView(vocal_)); });
}

bool CSeparationRun::ReportMessage(const std::string& text) {
    listener_.Post([text](ISeparationListener& listener) { listener.ReportProgress(text, 0); });
    return false;
}

bool CSeparationRun::ReportError(const CloudResult& result) { return ReportMessage(DescribeError(result)); }

bool CSeparationRun::ReportInvalidCredentials() {
    ReportMessage("Separation Error: Invalid Credentials");
    listener_.Post(&ISeparationListener::ShowPreferences);
    return false;
}

// The codec reports every frame, which would keep the skin's thread busy: it hears of each percent.
void CSeparationRun::OnCloudProgress(const std::string& stage, float percent, void* user) {
    auto& run = *static_cast<CSeparationRun*>(user);
    const int wholePercent = static_cast<int>(percent);
    if (stage == run.lastStage_ && wholePercent == run.lastPercent_) return;
    run.lastStage_ = stage;
    run.lastPercent_ = wholePercent;
    run.listener_.Post(
        [stage, percent](ISeparationListener& listener) { listener.ReportProgress(stage, percent); });
}

} // namespace Morra
