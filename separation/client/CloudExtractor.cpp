/*
 * Separates a voice by a chain of requests to the service, with the work on the samples done
 * locally: a resampled mono copy goes up for the pre-analysis, a spectrogram for the separation,
 * and the mask that comes back is applied to the caller's waveform. The three long operations pass
 * through runExclusively, which admits one at a time. They share the ids, options_ and the order:
 * the pre-analysis fills options, start sends them as a configuration and waits, and the download
 * asks for the result of that order. Stops arrive through progress_, the flag for the running
 * operation, and through stops_, which ends requests.
 */
#include "separation/client/CloudExtractor.h"

#include "codec/Decoder.h"
#include "codec/Encoder.h"
#include "codec/Wave.h"
#include "core/system/SystemInfo.h"
#include "separation/client/Account.h"
#include "separation/client/JsonReaders.h"
#include "separation/client/Preanalysis.h"
#include "separation/client/Separation.h"

#include <boost/thread/exceptions.hpp>
#include <json/writer.h>

#include <algorithm>
#include <exception>
#include <fstream>
#include <iostream>
#include <limits>
#include <locale>
#include <random>
#include <sstream>
#include <thread>
#include <vector>

namespace swk::tarn {
namespace {

using Brisk::System::CTemporaryFile;
using research::crypto::MatrixAdapter;

constexpr int kNone = -1;
// The mono copy is resampled to this rate and its WAV file is labelled with it, so both uses must
// stay the same.
constexpr int kPreanalysisRate = 18000;
// Compared exactly with the final status of an encoder or decoder; anything else counts as not
// finished.
constexpr float kDone = 100.0f;
// How often a pause looks out for a stop.
constexpr std::chrono::milliseconds kStopInterval(20);
// Caps the doubling in persist. With the initial poll interval the pauses are 1, 2, 4, 8, 16 and
// then 30 seconds.
constexpr std::chrono::milliseconds kLongestPause(30000);

// The temporary folder is shared with other users, so nobody may guess the name.
std::string makeTemporaryPath(const char* purpose, const char* extension) {
    constexpr char kLetters[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::random_device random;
    // Both bounds are inclusive and sizeof counts the closing zero: 62 letters give a size of 63,
    // so the last index is 61.
    std::uniform_int_distribution<int> letter(0, sizeof kLetters - 2);
    std::string name;
    for (int i = 0; i < 10; ++i) {
        name += kLetters[letter(random)];
    }
    return Brisk::System::GetTemporaryFolder() + "/libTarn_" + purpose + "_" + name + extension;
}

CloudResult makeStopped() { return {{}, CloudResult::Stopped, 200}; }

// The status at which an encoder or decoder ended. Damaged files make them throw.
float process(research::crypto::ThreadedProcessor& processor) {
    try {
        processor.process();
        return processor.getStatus();
    } catch (const std::exception&) {
        // Differs from kDone, so callers handle an exception like any other unfinished run.
        return -1.0f;
    }
}

} // namespace

// The user agent takes productCode from the parameter, not from the member: server_ is declared
// before productCode_ and is therefore initialised first. Only the names of the temporary files
// are settled here; the files come with the steps that need them.
CloudExtractor::CloudExtractor(const std::string& serverUrl, const std::string& username,
                               const std::string& apiKey, const std::string& channelName,
                               const std::string& productCode)
    : server_{serverUrl, username, apiKey, "",
              productCode + " libtarn/2.9.4 " + Brisk::System::GetSystemVersion()},
      channelName_(channelName),
      productCode_(productCode),
      maskPath_(makeTemporaryPath("tmp", ".msgpack")),
      rawPath_(makeTemporaryPath("raw", ".raw")),
      wavPath_(makeTemporaryPath("wav", ".wav")) {}

// Taking the mutex waits for an operation in runExclusively but does not end it, so call cancel
// first for a short wait. The single questions do not hold this mutex, and the owner must see to
// it that none is still running. The lock ends with the body, before mutex_ itself is destroyed.
CloudExtractor::~CloudExtractor() { const std::lock_guard lock(mutex_); }

// Without a pre-analysis file the next pre-analysis uploads a new mono copy, and without a
// configuration id readConfiguration refuses. The id of the registered recording and the order
// stay.
void CloudExtractor::resetConfiguration() {
    preanalysisFileId_ = kNone;
    configurationId_ = kNone;
    options_.rectangleAnnotation.clear();
    options_.pitchAnnotation.clear();
    options_.voiceActivity.clear();
}

void CloudExtractor::setAudioFileParameters(int sampleRate, int channels) {
    sampleRate_ = sampleRate;
    channelNumber_ = channels;
}

// The id is what start looks up on the service. The samples still come from `waveform`, which the
// owner must set as well.
void CloudExtractor::setInputFile(const std::string& path, int fileId) {
    inputFile_ = path;
    uploadedFileId_ = fileId;
}

void CloudExtractor::setProgressCallbackFunction(ProgressState::Callback callback, void* user) {
    progress_.callback = callback;
    progress_.user = user;
}

CloudResult CloudExtractor::stop() {
    // Read once, so that the flag and the request to the service follow the same decision. Raising
    // the flag with nothing running would leave it behind for the next operation. It goes up
    // before the count, so an operation whose request is ended by the count already finds it.
    const bool isRunning = isProcessing();
    if (isRunning) progress_.stopRequested = true;
    ++stops_.count;
    return isRunning ? cancelExtraction(server_, order_->abandon()) : makeStopped();
}

void CloudExtractor::cancel() {
    progress_.cancel();
    // Nothing in this class lowers this again, unlike the stop flag, which an operation takes back
    // when it ends.
    stops_.isCancelled = true;
}

// Runs the operation on the calling thread and returns its result. The locals are destroyed in
// reverse order, so isProcessing_ falls before the mutex is free, and a following operation cannot
// have its mark wiped by this one.
template <class Operation>
CloudResult CloudExtractor::runExclusively(const Operation& operation) {
    // Tries instead of waiting: a second caller is refused at once rather than queued behind an
    // operation that may take minutes.
    const std::unique_lock lock(mutex_, std::try_to_lock);
    if (!lock) return makeStopped();
    // Clears the flag on each way out, also when an exception that is not caught below passes
    // through.
    struct Mark {
        explicit Mark(std::atomic<bool>& flag) : flag(flag) { flag = true; }
        ~Mark() { flag = false; }
        std::atomic<bool>& flag;
    };
    const Mark mark(isProcessing_);
    const RequestStop requestStop(stops_);
    try {
        CloudResult result = operation();
        // The stop has been reported with this result; a flag left standing would end the next
        // operation as well.
        if (result.kind == CloudResult::Stopped) progress_.takeStopRequest();
        return result;
    } catch (const boost::thread_exception&) {
        return makeStopped();
    }
}

bool CloudExtractor::hasInput() const {
    return waveform.getChannelCount() > 0 && waveform.getFrameCount() > 0;
}

// Works on a copy, so options_ keeps its own flag. Only start and getEncodingParameters pass true,
// and even then the flag needs a pitch that a pre-analysis has delivered.
Configuration CloudExtractor::getConfiguration(bool withPitchPreanalysis) const {
    Configuration configuration = options_;
    configuration.bigDipper = withPitchPreanalysis && isPitchPreanalysed_;
    return configuration;
}

// Sleeps in steps of at most 20 ms, so a stop cuts a pause of a second short after about one step.
// The steady clock keeps the length right when the system time is changed.
bool CloudExtractor::pause(std::chrono::milliseconds time) const {
    const auto isStopped = [this] { return progress_.isStopRequested() || RequestStop::isDue({}); };
    const auto end = std::chrono::steady_clock::now() + time;
    while (!isStopped() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::min(time, kStopInterval));
    return !isStopped();
}

CloudResult CloudExtractor::persist(const std::function<CloudResult()>& operation) {
    // persist is public and may run outside runExclusively, so it sets up its own link to the stop
    // counter.
    const RequestStop requestStop(stops_);
    for (auto time = pollInterval_;; time = std::min(2 * time, kLongestPause)) {
        const CloudResult result = operation();
        // Success and final failures both leave here. There is no limit on the number of tries;
        // only such a result or a stop ends the loop.
        if (!result.isTemporary()) return result;
        if (progress_.callback) {
            // An HTTP error means that somebody answered; the other temporary failures are
            // reported as a lost connection.
            const bool isBusy = result.kind == CloudResult::HttpError;
            progress_.callback(isBusy ? "Service Is Busy - Trying Again" : "No Connection - Trying Again",
                               static_cast<float>(percent_), progress_.user);
        }
        if (!pause(time)) return makeStopped();
    }
}

// Pre-analysis

CloudResult CloudExtractor::preanalysis(bool withVoiceActivityDetection, bool useThirdVariant,
                                        bool withConsonants) {
    return preanalysis(withVoiceActivityDetection, std::string(useThirdVariant ? "v3" : "v1"), withConsonants,
                       nullptr);
}

CloudResult CloudExtractor::preanalysis(bool withVoiceActivityDetection, std::string version,
                                        bool withConsonants, const ArgumentList* extraArguments) {
    // Capturing by reference is sound because runExclusively calls the operation before it
    // returns.
    return runExclusively([&] {
        return noThreadPreanalysis(withVoiceActivityDetection, version, withConsonants, extraArguments);
    });
}

// Takes no lock itself and must be called through runExclusively. It uploads the mono copy, sends
// a configuration if the voice is described, starts the analyses, polls until they are finished
// and then fetches the answers.
CloudResult CloudExtractor::noThreadPreanalysis(bool withVoiceActivityDetection, const std::string& version,
                                                bool withConsonants, const ArgumentList* extraArguments) {
    // The mono copy is uploaded once and used again by later calls, until resetConfiguration drops
    // its id.
    CloudResult result = preanalysisFileId_ < 0 ? uploadPreanalysisFile() : CloudResult();
    if (result.isTemporary()) return result;
    // The service has defaults of its own for a voice that nobody described.
    if (!options_.pitchAnnotation.empty() || !options_.rectangleAnnotation.empty() ||
        options_.minimumFrequency >= 0 || options_.maximumFrequency >= 0) {
        // A frequency of 0 already counts as set. When this step is skipped, the start request
        // carries whatever id configurationId_ holds, which is -1 at first.
        result = setConfiguration(server_, &configurationId_, getConfiguration(false));
        if (result.isTemporary()) return result;
    }

    int pitchId = kNone;
    // Stays at -1 without consonants, and the status request is given it in that form.
    int consonantId = kNone;
    result = startBigDipperPreanalysis(server_, preanalysisFileId_, withVoiceActivityDetection,
                                       configurationId_, version, &pitchId, extraArguments);
    if (result.isSuccess() && withConsonants) {
        result = startConsonantPreanalysis(server_, preanalysisFileId_, configurationId_, &consonantId);
    }
    // A stop during the upload leaves no file to analyse, which is what the service then complains about.
    if (!result.isSuccess()) return progress_.takeStopRequest() ? makeStopped() : result;

    bool isFinished = false;
    int answer = 0;
    // An answer of -1 from the callback ends the wait at once. After the loop, a last answer other
    // than 0 is reported as a stop.
    do {
        result = getPreanalysisStatus(server_, pitchId, consonantId, &isFinished);
        if (result.isSuccess()) answer = preanalysisCallback(isFinished, &progress_);
        pause(pollInterval_);
    } while (answer != -1 && !isFinished && result.isSuccess() && !progress_.isStopRequested());
    // Checked before the failure, because a stop also makes the request under way fail and would
    // otherwise look like a lost connection.
    if (progress_.takeStopRequest() || answer != 0) return makeStopped();
    if (result.isTemporary()) return result;

    std::string annotation;
    result = getBigDipperPreanalysisResult(server_, pitchId, &annotation);
    // The options change only on success, so a failed request leaves the earlier annotation in
    // place. The flag lets the configuration that start sends refer to this pre-analysis.
    if (result.isSuccess()) {
        isPitchPreanalysed_ = true;
        options_.pitchAnnotation = annotation;
    }
    if (withConsonants) {
        annotation.clear();
        result = getConsonantPreanalysisResult(server_, consonantId, &annotation);
        if (result.isSuccess()) options_.consonantsActivity = annotation;
    }
    return result;
}

// Without a file the pre-analysis fails at its start, and the separation goes on without one.
CloudResult CloudExtractor::uploadPreanalysisFile() {
    if (!hasInput() || sampleRate_ < 1) return {{}, CloudResult::NoInput, 404};
    const CTemporaryFile file(wavPath_);
    {
        // The inner block frees the mono samples before the upload, which can take long.
        Eigen::MatrixXf mono;
        // The steps run in this order and stop at the first failure; 0 means success for each. The
        // stop flag goes to resample, so a stop can end it early; that comes out as a failed
        // encoding here, and the caller turns it into a stop.
        if (!file.IsCreated() || core::wave::monoConvert(waveform, mono) != 0 ||
            core::wave::resample(static_cast<int>(sampleRate_), kPreanalysisRate, mono,
                                 &progress_.stopRequested) != 0 ||
            core::wave::writeWav(wavPath_, mono, kPreanalysisRate) != 0) {
            return {{}, CloudResult::EncodingFailed, 500};
        }
    }
    std::string response;
    const CloudResult result =
        postFile(server_, "audiofile", wavPath_, &response, uploadCallback, &progress_);
    if (result.isSuccess()) getAttribute(response, "id", &preanalysisFileId_);
    return result;
}

// Separation

CloudResult CloudExtractor::setSeparationEnvironment(int sampleRate, int frames, int channels) {
    std::ostringstream description;
    // Another global locale could write 44100 as "44,100" or 3.5 as "3,5", which would break the
    // JSON.
    description.imbue(std::locale::classic());
    // The file type is free text, so it is quoted and escaped. The stream writes six significant
    // digits: a duration of 1234.5678 goes out as "1234.57".
    description << "{\"original_file_type\": " << Json::valueToQuotedString(originalFileType_.c_str())
                << ", \"channel_number\": " << channelNumber_ << ", \"duration\": \"" << duration_
                << "\", \"sampling_frequency\": " << sampleRate_ << ", \"bit_rate\": " << bitRate_ << "}";
    const RequestStop requestStop(stops_);
    CloudResult result = createEmptyAudioFile(server_, description.str(), &uploadedFileId_);
    if (!result.isSuccess()) return result;
    // Comes after the registration, so uploadedFileId_ may be set although the result is NoInput.
    if (frames == 0 || channels == 0) {
        result.kind = CloudResult::NoInput;
        return result;
    }
    // A pre-analysis belongs to the recording before this one. Without one, annotations that the
    // owner has set by hand survive the call.
    if (preanalysisFileId_ >= 0) resetConfiguration();
    setAudioFileParameters(sampleRate, channels);
    return result;
}

CloudResult CloudExtractor::start() {
    return runExclusively([this] { return noThreadSafeStart(); });
}

// Must run inside runExclusively. With no order it sends the configuration, makes sure that the
// spectrogram is on the service and begins an order; in either case it then awaits the order and
// polls until the separation is done.
CloudResult CloudExtractor::noThreadSafeStart() {
    if (!hasInput()) {
        return {"Empty file or No input file found when trying to start the extraction", CloudResult::NoInput,
                404};
    }
    // What has arrived is separated anew.
    if (percent_ >= 100) order_->forget();
    // A 100 left from the last run would end waitForSeparation too early, and persist shows this
    // value as progress.
    percent_ = 0;
    // An order that exists already, such as one from setOrder, is taken up as it is: nothing is
    // encoded or uploaded, and options changed since then have no effect on it.
    if (!order_->exists()) {
        CloudResult result = setConfiguration(server_, &configurationId_, getConfiguration(true));
        if (!result.isSuccess()) return result;
        int fileId = kNone;
        result = provideEncodedFile(&fileId);
        if (!result.isSuccess()) return result;
        // The last chance for the owner to decline before the separation is ordered.
        if (progressCallback(0, &progress_) != 0) return makeStopped();
        order_->begin(server_, fileId, configurationId_);
    }
    const CloudResult result = order_->await();
    if (!result.isSuccess()) {
        if (result.kind != CloudResult::Stopped)
            std::cout << "Separation Running: Initialization failed when creating the extraction"
                      << std::endl;
        // runExclusively takes the flag only for a stopped result, so a stop that coincides with
        // another failure is taken here.
        progress_.takeStopRequest();
        return result;
    }
    const CloudResult end = waitForSeparation();
    // waitForSeparation returns an empty result on success, so the one from await, with its
    // message, is passed on instead.
    return end.isSuccess() ? result : end;
}

// The id of the spectrogram on the service, which may hold it from an earlier run.
CloudResult CloudExtractor::provideEncodedFile(int* fileId) {
    // Reads configurationId_ at each call. That matters for the second one, since
    // encodeFileAndUpload sends the configuration again and may change the id.
    const auto find = [&] {
        return getFileToSelectIdForParameters(server_, uploadedFileId_, configurationId_, sampleRate_,
                                              fileId);
    };
    CloudResult result = find();
    // A lost connection or a stop does not tell whether the copy exists, so neither may trigger an
    // encoding. Other failures are taken to mean that there is none.
    if (result.isSuccess() || result.isTemporary() || result.kind == CloudResult::Stopped) return result;
    result = encodeFileAndUpload();
    // The upload yields no id of its own, so the question is put once more.
    return result.isSuccess() ? find() : result;
}

// The first question comes before the loop, so a separation that is already done returns without a
// pause. With answers of 40, 70 and 100 the loop reports 70 and 100, and the closing call reports
// 100 again.
CloudResult CloudExtractor::waitForSeparation() {
    const auto ask = [this] { return persist([this] { return askForStatus(); }); };
    CloudResult result = ask();
    int answer = 0;
    while (result.isSuccess() && answer != -1 && percent_ < 100 && !progress_.isStopRequested()) {
        result = ask();
        if (!result.isSuccess()) break;
        answer = progressCallback(percent_, &progress_);
        pause(pollInterval_);
    }
    if (progress_.takeStopRequest() || answer != 0) return makeStopped();
    if (!result.isSuccess()) return result;
    progressCallback(100, &progress_);
    // A stop that arrives with the last progress call is too late to matter, and must not reach
    // the next operation.
    progress_.takeStopRequest();
    return {};
}

CloudResult CloudExtractor::askForStatus() {
    // Negative numbers already mean a failed separation, so -1 could not stand for an answer
    // without a status.
    constexpr int kNoStatus = std::numeric_limits<int>::min();
    int percent = kNoStatus;
    CloudResult result = forgetIfUnknown(getExtractionStatus(server_, order_->getId(), &percent));
    if (!result.isSuccess()) return result;
    // Whoever answers in place of the service, such as the login page of a network, goes away some time.
    if (percent == kNoStatus) return {result.message, CloudResult::TransferFailed, 0};
    if (percent < 0) {
        // Forgotten, so that the next start orders a new separation instead of meeting the same
        // failure again.
        order_->forget();
        return {result.message, CloudResult::SeparationFailed, 0};
    }
    percent_ = percent;
    return result;
}

// What the service no longer has can only be separated anew.
CloudResult CloudExtractor::forgetIfUnknown(CloudResult result) {
    // The kind is checked too, because results made locally, such as NoInput, also carry 404.
    // After other errors, for example 503, the order stays and start can go on with it.
    if (result.kind == CloudResult::HttpError && (result.status == 404 || result.status == 410))
        order_->forget();
    return result;
}

CloudResult CloudExtractor::getEncodingParameters(const int64_t& sampleRate, EncodingParameters* parameters) {
    // Only the configuration request uses this copy with its empty user agent; server_ stays as it
    // is and serves the second request. The call also replaces configurationId_.
    ServerInfo anonymous = server_;
    anonymous.userAgent.clear();
    const CloudResult result = setConfiguration(anonymous, &configurationId_, getConfiguration(true));
    return result.isSuccess()
               ? getEncodingParametersForParameters(server_, configurationId_, sampleRate, parameters)
               : result;
}

CloudResult CloudExtractor::encodeFileAndUpload() {
    if (!hasInput()) return {"No input file found when trying to upload", CloudResult::NoInput, 404};
    EncodingParameters parameters;
    CloudResult result = getEncodingParameters(sampleRate_, &parameters);
    if (!result.isSuccess()) return result;

    // Has a name of its own for each call, apart from maskPath_, and must live until the upload
    // below has ended.
    const CTemporaryFile file(makeTemporaryPath("tmp", ".msgpack"));
    research::crypto::Encoder encoder(waveform, file.GetPath(), sampleRate_, progress_.stopRequested);
    encoder.setProgressCallbackFunction(encodeProgress, &progress_);
    encoder.setOverlapRate(parameters.overlapRate);
    encoder.setPreemphasis(parameters.preemphasis);
    encoder.setFMaxTreatment(parameters.fMaxTreatment);
    encoder.setWarpType(parameters.warpType);
    encoder.setWindowType(parameters.windowType);
    encoder.setAlpha(parameters.alpha);
    encoder.setWindowLengthInSample(parameters.windowLengthInSample);
    encoder.setWarpBands(static_cast<float>(parameters.warpBands));
    // Without a file the encoder is not run at all. A stop also leaves the status short of 100, so
    // the flag decides which of the two results is returned.
    if (!file.IsCreated() || process(encoder) != kDone) {
        if (progress_.takeStopRequest())
            return {"Separation stopped at encoding step", CloudResult::Stopped, 500};
        return {"Error while encoding the input file", CloudResult::EncodingFailed, 500};
    }
    // A stop can arrive just after the encoder has finished; without this check the upload would
    // still begin.
    if (progress_.takeStopRequest()) {
        return {"Separation stopped before the upploading step", CloudResult::Stopped, 500};
    }

    result = uploadFileToGroup(server_, uploadedFileId_, file.GetPath(), uploadCallback, &progress_);
    if (result.isSuccess()) return result;
    if (progress_.takeStopRequest()) {
        return {"Separation stopped during the uploading step", CloudResult::Stopped, 500};
    }
    // A refusal keeps the message and status of the service, while a temporary failure gets a text
    // that names the step.
    if (!result.isTemporary()) return result;
    return {"Error while uploading the mix spectrogram", CloudResult::TransferFailed, 500};
}

// Result

CloudResult CloudExtractor::downloadMaskAndDecode(MatrixAdapter output) {
    return runExclusively([&] {
        CloudResult result = downloadMask();
        if (result.isSuccess()) {
            result = applyMask(maskPath_, output);
        } else {
            // The failure may be of another kind than Stopped, in which case runExclusively leaves
            // the flag alone.
            progress_.takeStopRequest();
        }
        // The decoder reads the mask from this file, so it is released only now, after success and
        // failure alike.
        maskFile_.reset();
        return result;
    });
}

CloudResult CloudExtractor::downloadMask() {
    int fileId = kNone;
    const CloudResult result = forgetIfUnknown(getVoiceFileIndex(server_, order_->getId(), &fileId));
    if (!result.isSuccess()) return result;
    // The request succeeded but brought no id, so there is nothing to download.
    if (fileId == kNone) return {result.message, CloudResult::UnexpectedAnswer, 400};
    maskFile_.emplace(maskPath_);
    if (!maskFile_->IsCreated()) return {{}, CloudResult::NoTargetFile, 404};
    // The finest masks are as large as the recording.
    const std::int64_t recordingSize = std::int64_t{waveform.getChannelCount()} * waveform.getFrameCount() *
                                       static_cast<std::int64_t>(sizeof(float));
    // The limit grows with the recording and is computed in 64 bits: 2 channels of 10,000,000
    // frames allow 80,000,000 bytes on top of kMaxAnswer.
    return forgetIfUnknown(
        downloadFile(server_, fileId, maskPath_, downloadCallback, &progress_, recordingSize + kMaxAnswer));
}

// Decodes with both the mask and the original `waveform`, so the samples must still be the ones
// that were encoded.
CloudResult CloudExtractor::applyMask(const std::string& maskPath, const MatrixAdapter& output) {
    const std::ifstream mask(maskPath, std::ios::binary);
    if (!mask) return {"No separation mask found", CloudResult::DecodingFailed, 200};
    research::crypto::Decoder decoder(maskPath, waveform, sampleRate_, output, progress_.stopRequested);
    decoder.setProgressCallbackFunction(decodeProgress, &progress_);
    const float status = process(decoder);
    if (status == kDone) return {};
    std::ostringstream end;
    // Keeps the status in the message free of local number formats. If the decoder threw, the text
    // ends in "-1".
    end.imbue(std::locale::classic());
    end << status;
    if (progress_.takeStopRequest()) {
        return {"Separation stopped at decoding step: " + end.str(), CloudResult::Stopped, 500};
    }
    return {"Error while decoding the input file: " + end.str(), CloudResult::DecodingFailed, 500};
}

// Single questions

CloudResult CloudExtractor::hasValidCredentials(bool* valid) {
    // The single questions take no mutex and can run beside an operation; this lets stop and
    // cancel end their requests.
    const RequestStop requestStop(stops_);
    return isValidServer(server_, valid);
}

CloudResult CloudExtractor::hasRemainingCredits() {
    const RequestStop requestStop(stops_);
    bool hasCredits = false;
    CloudResult result = hasCreditsRemaining(server_, &hasCredits);
    // Only the kind changes; the message and status remain those of the successful request.
    if (result.isSuccess() && !hasCredits) result.kind = CloudResult::NoCredits;
    return result;
}

CloudResult CloudExtractor::getRemaningUploadTimeInSecondAndExpirationDateTime(float* seconds,
                                                                               std::string* expiration) {
    const RequestStop requestStop(stops_);
    std::string response;
    CloudResult result = get(server_, "user", &response, 0, 0);
    // The values are read one after the other, so `expiration` may already be filled when reading
    // `seconds` fails.
    if (result.isSuccess()) result = getAttribute(response, "expiration_datetime", expiration);
    if (result.isSuccess()) {
        result = getAttribute(response, "uploaded_file_time_remaining_in_seconds", seconds);
    }
    return result;
}

CloudResult CloudExtractor::sendConfiguration(int* id) {
    const RequestStop requestStop(stops_);
    // Leaves out the reference to the pre-analysis, unlike the configuration that start sends.
    CloudResult result = setConfiguration(server_, &configurationId_, getConfiguration(false));
    *id = configurationId_;
    return result;
}

CloudResult CloudExtractor::readConfiguration() {
    if (configurationId_ == kNone) return {"Library error", CloudResult::NoConfiguration, 200};
    const RequestStop requestStop(stops_);
    // The namespace is needed because the member getConfiguration hides the free function of the
    // same name.
    return tarn::getConfiguration(server_, configurationId_, &options_);
}

CloudResult CloudExtractor::getStatus(int* percent, const ServerInfo& server) {
    // Only passes the answer on: unlike askForStatus it changes neither percent_ nor the order.
    return getExtractionStatus(server, order_->getId(), percent);
}

bool CloudExtractor::hasOutputFile(const ServerInfo& server) {
    const RequestStop requestStop(stops_);
    int fileId = kNone;
    bool isValid = false;
    // The second question is asked only once the first has brought an id. A failure of either
    // reads as no output file.
    return getVoiceFileIndex(server, order_->getId(), &fileId).isSuccess() &&
           isValidFile(server, fileId, &isValid).isSuccess() && isValid;
}

CloudResult CloudExtractor::getLastMorraVersionReleased(std::string* versionName, std::string* releaseNotes) {
    const RequestStop requestStop(stops_);
    return tarn::getLastMorraVersionReleased(server_, channelName_, productCode_, versionName, releaseNotes);
}

CloudResult CloudExtractor::getLatestPackageDownloadLink(std::string* link, bool* isPaidUpgrade) {
    const RequestStop requestStop(stops_);
    return tarn::getLatestPackageDownloadLink(server_, channelName_, productCode_, link, isPaidUpgrade);
}

// Raw samples

int CloudExtractor::writeRaw() {
    const int channels = waveform.getChannelCount();
    const int frames = waveform.getFrameCount();
    // Widened before the multiplication, so that a long recording does not overflow int.
    std::vector<short> samples(static_cast<size_t>(channels) * frames);
    // The voice is decoded completely before the file is touched, so a failure here appends
    // nothing.
    if (!downloadMaskAndDecode(MatrixAdapter(samples.data(), channels, frames)).isSuccess()) return -1;
    // Created at the first success and then kept, so later calls append: two calls with 2 channels
    // of 1000 frames leave 8000 bytes.
    if (!rawFile_ || !rawFile_->IsCreated()) rawFile_.emplace(rawPath_);
    if (!rawFile_->IsCreated()) return -1;
    std::ofstream file(rawPath_, std::ios::binary | std::ios::app);
    file.write(reinterpret_cast<const char*>(samples.data()),
               static_cast<std::streamsize>(samples.size() * sizeof(short)));
    // Closing writes out what is still buffered, so the check below also catches a failure at that
    // point, such as a full disk.
    file.close();
    return file ? 0 : -1;
}

// `samples` must have room for frames times channelNumber_ values, and channelNumber_ must match
// the channels that writeRaw stored.
int CloudExtractor::readRaw(int frames, short* samples) {
    std::ifstream file(rawPath_, std::ios::binary);
    if (!file || frames < 1 || channelNumber_ < 1) return 0;
    const std::streamsize frameSize = static_cast<std::streamsize>(sizeof(short)) * channelNumber_;
    file.read(reinterpret_cast<char*>(samples), frames * frameSize);
    // A short read at the end of the file is normal. With 2 channels a frame takes 4 bytes, so
    // asking for 1500 frames of a file of 4000 bytes gives 1000.
    return static_cast<int>(file.gcount() / frameSize);
}

} // namespace swk::tarn
