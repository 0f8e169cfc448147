/*
 * Carries one separation from the start of its thread to a single closing call on the listener.
 * Start copies the recording and options out of the task; Run then goes through Separate, which
 * checks the address, checks the credentials unless an order exists, and has the client upload,
 * start and decode into vocal_. These requests pass through CService::Ask, which throws once the
 * run is cancelled, so the steps need no cancel checks of their own. Failures travel as
 * CloudResult and become upper-case texts, and all that the skin hears is posted through
 * listener_.
 */
#include "separation/action/SeparationRun.h"

#include "separation/action/ServiceSetting.h"
#include "separation/client/CloudExtractor.h"
#include "separation/vocal/MorraFilter.h"

#include <algorithm>
#include <exception>
#include <functional>
#include <string_view>

using swk::research::crypto::MatrixAdapter;
using swk::tarn::CloudExtractor;
using swk::tarn::CloudResult;

namespace Morra {
namespace {

constexpr const char* AddressSetting = "ServerURL";
constexpr const char* NoConnection = "COULD NOT CONNECT TO SERVER - PLEASE CHECK INTERNET CONNECTION";
constexpr long Unauthorized = 401;
constexpr float ReverbTime = 1.2f;

// All-blank text gives an empty string: the early return keeps npos from reaching substr, which
// would throw. For " ab " the first index is 1 and the last 2, so 2 - 1 + 1 = 2 characters are
// kept.
std::string Trim(const std::string& text) {
    constexpr const char* blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

const char* DescribeRefusal(const CloudResult& result) {
    // Temporary refusals are sorted out first, whatever their status, so the switch sees only
    // lasting ones.
    if (result.isTemporary()) return "SERVICE IS BUSY - PLEASE TRY AGAIN LATER";
    switch (result.status) {
    case 402:
        return "NO CREDITS LEFT - PLEASE GET NEW ONES FOR YOUR ACCOUNT";
    case 404:
        return "SERVICE DOES NOT KNOW THIS - PLEASE CHECK ITS ADDRESS, THEN TRY AGAIN";
    default:
        return "SERVICE REFUSES THIS - PLEASE CHECK YOUR ACCOUNT THERE";
    }
}

// Kinds without a case of their own, TransferFailed among them, read as a missing connection.
const char* GetCloudErrorDescription(const CloudResult& result) {
    switch (result.kind) {
    case CloudResult::Success:
        return "No error";
    case CloudResult::HttpError:
        return DescribeRefusal(result);
    case CloudResult::Exception:
        return "Internal Cloud library error";
    case CloudResult::UnexpectedAnswer:
        return "THIS IS NOT THE SERVICE - PLEASE CHECK ITS ADDRESS AND LOG IN TO YOUR NETWORK";
    case CloudResult::EncodingFailed:
        return "COULD NOT PREPARE THE RECORDING - PLEASE MAKE ROOM IN MEMORY AND ON DISK";
    case CloudResult::DecodingFailed:
        return "RESULT CANNOT BE USED - PLEASE TRY AGAIN, OR CHANGE A SETTING TO SEPARATE ANEW";
    case CloudResult::NoTargetFile:
        return "Failed to write file to disk - please make room there";
    case CloudResult::UnsafeRedirect:
        return "SERVER SENDS ON TO AN UNSAFE ADDRESS";
    case CloudResult::SeparationFailed:
        return "SERVICE COULD NOT SEPARATE THE VOCAL - PLEASE TRY AGAIN";
    case CloudResult::AnswerLost:
        return "CONNECTION LOST DURING THE START - PLEASE CHECK YOUR CREDITS, THEN TRY AGAIN";
    default:
        return NoConnection;
    }
}

// As the C locale does it, in which the texts are written.
std::string ToUpper(std::string text) {
    // Only the bytes a to z change, so the bytes of a multi-byte UTF-8 character pass through
    // whole.
    std::transform(text.begin(), text.end(), text.begin(),
                   [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; });
    return text;
}

MatrixAdapter GetView(CAudioDataPropertyValue& audio) {
    return {audio.EditSamples().data(), static_cast<int>(audio.channelCount),
            static_cast<int>(audio.GetFrameCount())};
}

} // namespace

CSeparationRun::CAccount CSeparationRun::CAccount::Read(const char* userName, const char* apiKey) {
    std::string address = Trim(ReadServiceSetting(AddressSetting));
    // An address that names a scheme keeps it, http too; any other gets https. An empty one must
    // stay empty, or HasAddress would take the bare prefix for an address.
    if (!address.empty() && address.find("://") == address.npos) address.insert(0, "https://");
    // Trim takes a std::string, so neither pointer may be null.
    return {address, Trim(userName), Trim(apiKey)};
}

CSeparationRun::CService::CService(CSeparationTask& task, const CAccount& account)
    : client_(std::make_unique<CloudExtractor>(account.address, account.userName, account.apiKey, "",
                                               std::string("Orbit-Quell/") + ProductVersion)) {
    // The order belongs to the task and not to the run, so a later run finds what this one has
    // begun.
    client_->setOrder(task.GetOrder());
    client_->setPollInterval(task.GetPatience().pollInterval);
    client_->setMaxSilence(task.GetPatience().maxSilence);
}

bool CSeparationRun::CService::HasAddress() const { return !client_->getServerURL().empty(); }

void CSeparationRun::CService::Cancel() {
    // The flag is set before the client is told. A call that the client breaks off then meets it
    // in the second check of Ask and throws, instead of returning a failure that would be
    // reported.
    isCancelled_ = true;
    client_->cancel();
}

CSeparationRun::CSeparationRun(Brisk::System::IThreadInvoker* skinThread, ISeparationListener& listener,
                               CSeparationTask& task, const CAccount& account)
    : listener_(skinThread, &listener), task_(task), service_(task, account) {
    // Connecting comes before the look at the flag. CutOff sets the flag and then notifies, so a
    // cut-off at any moment is noticed by one way or the other; the other order would leave a gap.
    // Both can happen, so Cancel may be called twice.
    task_.GetCutOffEvent().Connect(cutOffListener_);
    if (task_.IsCutOff()) Cancel();
}

CSeparationRun::~CSeparationRun() {
    // The thread uses the members, so it has to end before they go. The cut-off stays connected
    // meanwhile and can still cancel the run that is waited for.
    thread_.Wait(-1);
    task_.GetCutOffEvent().DisconnectAll(&cutOffListener_);
}

bool CSeparationRun::Start() {
    options_ = task_.GetOptions();
    recording_ = task_.GetRecording();
    // Must precede the next assignment: with sharing switched off, vocal_ gets samples of its own,
    // and the thread can write them without changing the recording that the task still holds.
    recording_.refCounted = false;
    vocal_ = recording_;
    return thread_.Start();
}

CAudioDataPropertyValue CSeparationRun::TakeVocal() {
    // With sharing on again, the copy below takes a share in the samples instead of duplicating
    // them. The release then leaves the caller's share.
    vocal_.refCounted = true;
    CAudioDataPropertyValue vocal = vocal_;
    vocal_.ReleaseSamples();
    return vocal;
}

std::string CSeparationRun::DescribeContent(const CAudioDataPropertyValue* recording, const COptions& options,
                                            const CAccount& account) {
    // The key is left out, so a change of the key alone doesn't make the task cancel what the
    // service has begun.
    std::string content = account.address + '\n' + account.userName;
    // Each value gets a line of its own, which keeps neighbours apart: 1 and 23 can't be mistaken
    // for 12 and 3. Options become 1 or 0, and frequencies get six decimals, as in 80.000000.
    const auto add = [&](auto value) { content += '\n' + std::to_string(value); };
    for (const bool option :
         {options.hasReverb, options.isHighQuality, options.keepsConsonants, options.detectsVoiceActivity})
        add(option);
    add(options.minimumFrequency);
    add(options.maximumFrequency);
    if (!recording || !recording->GetSamples()) return content;
    const CAudioDataPropertyValue::Samples& samples = *recording->GetSamples();
    add(recording->sampleRate);
    add(recording->channelCount);
    add(samples.size());
    // Hashes the raw bytes, so any changed bit of a sample counts. The standard promises equal
    // hashes only within one execution of the program, so the text is for comparing in memory and
    // not for storing.
    add(std::hash<std::string_view>()(
        {reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(float)}));
    return content;
}

std::string CSeparationRun::DescribeError(const CloudResult& result) {
    // A plausible status is the more telling number; without one the kind stands in. A lasting
    // refusal with status 402 gives "ERROR 402: NO CREDITS LEFT...", while a status of 0 shows the
    // number of the kind.
    const long number = result.status > 0 && result.status < 10000 ? result.status : result.kind;
    return ToUpper("Error " + std::to_string(number) + ": " + GetCloudErrorDescription(result));
}

void CSeparationRun::Run() {
    bool isSeparated = false;
    try {
        // The exception by which Ask ends a cancelled run also arrives in the handler below, so
        // the thread still gets to its closing call.
        isSeparated = Separate();
    } catch (const std::exception&) {
        // After a cancel nobody is shown this.
        ReportError({{}, CloudResult::Exception, 0});
    }
    // The skin's thread may not get to it before the host exits.
    if (task_.IsCutOff() && !isSeparated) task_.GetOrder().cancel();
    // The cancel is asked about first: one that comes after the vocal is finished still ends in
    // OnCancel. Nothing may follow this post, as the listener may destroy the run in it.
    listener_.Post(IsCancelled() ? &ISeparationListener::OnCancel
                   : isSeparated ? &ISeparationListener::OnSuccess
                                 : &ISeparationListener::OnFailure);
}

bool CSeparationRun::Separate() {
    if (!service_.HasAddress()) {
        // A file's name stays as it is.
        listener_.Post([place = DescribeServiceSetting(AddressSetting)](ISeparationListener& listener) {
            listener.ReportProgress("NO ADDRESS OF A SERVICE - PLEASE SET " + place, 0);
        });
        return false;
    }
    // With an order the service has already taken up this task, so the credentials are not checked
    // again.
    const bool isBegun = task_.GetOrder().exists();
    ReportMessage(isBegun ? "Resuming Separation" : "Starting Separation");
    if (!isBegun && !CheckCredentials()) return false;
    if (!recording_.GetSamples() || recording_.GetSamples()->empty()) return false;
    const CloudResult result = SeparateRecording();
    return result.isSuccess() || ReportError(result);
}

bool CSeparationRun::CheckCredentials() {
    bool isValid = false;
    const auto ask = [&](CloudExtractor& client) { return client.hasValidCredentials(&isValid); };
    CloudResult result = service_.Ask(ask);
    // At this first contact an exception counts as a missing connection too, rather than as an
    // internal error.
    if (result.kind == CloudResult::Exception || result.kind == CloudResult::TransferFailed)
        return ReportMessage(NoConnection);
    // The result is looked at before isValid, which means something only after a success.
    if (!result.isSuccess()) return ReportError(result);
    if (!isValid) return ReportInvalidCredentials();

    result = service_.Ask(ask);
    if (!result.isSuccess()) return ReportError(result);
    return isValid || ReportInvalidCredentials();
}

CloudResult CSeparationRun::SeparateRecording() {
    // The settings go through Ask for its cancel checks; the empty result is of no use and is
    // dropped.
    service_.Ask([this](CloudExtractor& client) {
        client.setProgressCallbackFunction(&CSeparationRun::OnCloudProgress, this);
        client.waveform = GetView(recording_);
        client.setBreathiness(options_.keepsConsonants);
        if (options_.hasReverb) client.setReverbTime(ReverbTime);
        client.setHighQuality(options_.isHighQuality);
        // 0 stands for not set, so the client's own limit is left alone.
        if (options_.minimumFrequency != 0) client.setMinimumFrequency(options_.minimumFrequency);
        if (options_.maximumFrequency != 0) client.setMaximumFrequency(options_.maximumFrequency);
        return CloudResult();
    });
    const CloudResult result = service_.Ask(
        [this](CloudExtractor& client) { return client.persist([&] { return HaveSeparated(client); }); });
    if (!result.isSuccess()) return result;
    // The download is a step of its own, so a failure in it doesn't lead back to the upload or the
    // start.
    return service_.Ask([this](CloudExtractor& client) {
        client.setAudioFileParameters(static_cast<int>(recording_.sampleRate),
                                      static_cast<int>(recording_.channelCount));
        return client.persist([&] { return client.downloadMaskAndDecode(GetView(vocal_)); });
    });
}

CloudResult CSeparationRun::HaveSeparated(CloudExtractor& client) {
    // The function can be entered again after a failure halfway: each step first looks whether its
    // outcome is there. An existing order makes upload and preanalysis needless, a file id of 0 or
    // more the upload, and a filled pitch activity the preanalysis.
    if (task_.GetOrder().exists()) return client.start();
    if (client.getUploadedFileId() < 0) {
        const CloudResult result = client.setSeparationEnvironment(static_cast<int>(recording_.sampleRate),
                                                                   client.waveform.getFrameCount(),
                                                                   client.waveform.getChannelCount());
        if (!result.isSuccess()) return result;
    }
    if (client.getPitchActivity().empty()) {
        // The separation does without what the service refuses.
        const CloudResult result = client.preanalysis(options_.detectsVoiceActivity, false, false);
        if (result.isTemporary()) return result;
    }
    return client.start();
}

bool CSeparationRun::ReportMessage(const std::string& text) {
    // The text is captured by value because the call runs later, on another thread, when the
    // caller's string may be gone.
    listener_.Post(
        [text = ToUpper(text)](ISeparationListener& listener) { listener.ReportProgress(text, 0); });
    return false;
}

bool CSeparationRun::ReportError(const CloudResult& result) {
    // A 401 leads the user to the preferences, where a text with a number would not help.
    const bool isRefused = result.kind == CloudResult::HttpError && result.status == Unauthorized;
    return isRefused ? ReportInvalidCredentials() : ReportMessage(DescribeError(result));
}

bool CSeparationRun::ReportInvalidCredentials() {
    ReportMessage("Separation Error: Invalid Credentials");
    listener_.Post(&ISeparationListener::ShowPreferences);
    return false;
}

// The codec reports every frame, which would keep the skin's thread busy: it hears of each percent.
void CSeparationRun::OnCloudProgress(const std::string& stage, float percent, void* user) {
    auto& run = *static_cast<CSeparationRun*>(user);
    const int wholePercent = static_cast<int>(percent);
    // The fraction is cut off for the comparison only: after 41.2 a report of 41.9 is dropped and
    // 42.0 is posted. A new stage passes even at the same percent.
    if (stage == run.lastStage_ && wholePercent == run.lastPercent_) return;
    run.lastStage_ = stage;
    run.lastPercent_ = wholePercent;
    run.listener_.Post([text = ToUpper(stage), percent](ISeparationListener& listener) {
        listener.ReportProgress(text, percent);
    });
}

} // namespace Morra
