#pragma once

#include "codec/MatrixAdapter.h"
#include "core/system/TemporaryFile.h"
#include "separation/client/AudioFiles.h"
#include "separation/client/Configuration.h"
#include "separation/client/ProgressState.h"
#include "separation/client/RequestStop.h"
#include "separation/client/SeparationOrder.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>

namespace swk::tarn {

// Separates the voice from one recording with the help of the service.
//
// The owner points `waveform` at its samples, registers them with setSeparationEnvironment, sets the options
// and calls preanalysis, start and downloadMaskAndDecode, in this order and on one thread. These three take
// as long as the service does, and report their progress on that thread. Only one of them runs at a time:
// another call is refused as stopped with status 200.
//
// Any thread may call stop and isProcessing; the options stay untouched while an operation runs. No operation
// throws for a failed request. The audio itself never leaves the machine, but for a mono copy of low quality.
class CloudExtractor {
public:
    CloudExtractor(const std::string& serverUrl, const std::string& username, const std::string& apiKey,
                   const std::string& channelName, const std::string& productCode);
    // Waits for a running operation.
    ~CloudExtractor();
    CloudExtractor(const CloudExtractor&) = delete;
    CloudExtractor& operator=(const CloudExtractor&) = delete;

    std::string getServerURL() const { return server_.serverURL; }
    std::string getUsername() const { return server_.username; }
    std::string getApiKey() const { return server_.apiKey; }
    std::string getChannelName() const { return channelName_; }
    std::string getUserAgent() const { return server_.userAgent; }

    // Options of the separation; see Configuration for what they take. The pre-analysis replaces the pitch
    // and the consonants activity.
    void setVoiceActivity(std::string json) { options_.voiceActivity = std::move(json); }
    std::string getVoiceActivity() const { return options_.voiceActivity; }
    void setConsonantsActivity(std::string json) { options_.consonantsActivity = std::move(json); }
    std::string getConsonantsActivity() const { return options_.consonantsActivity; }
    void setPitchActivity(std::string json) { options_.pitchAnnotation = std::move(json); }
    std::string getPitchActivity() const { return options_.pitchAnnotation; }
    void setSquareActivity(std::string json) { options_.rectangleAnnotation = std::move(json); }
    std::string getSquareActivity() const { return options_.rectangleAnnotation; }
    void setMinimumFrequency(float hertz) { options_.minimumFrequency = hertz; }
    float getMinimumFrequency() const { return options_.minimumFrequency; }
    void setMaximumFrequency(float hertz) { options_.maximumFrequency = hertz; }
    float getMaximumFrequency() const { return options_.maximumFrequency; }
    void setReverbTime(float seconds) { options_.reverbTime = seconds; }
    float getReverbTime() const { return options_.reverbTime; }
    void setBreathiness(bool on) { options_.breathiness = on; }
    bool getBreathiness() const { return options_.breathiness; }
    void setHighQuality(bool on) { options_.highQuality = on; }
    bool getHighQuality() const { return options_.highQuality; }
    void setPanningVector(std::string json) { options_.panningVector = std::move(json); }
    std::string getPanningVector() const { return options_.panningVector; }
    void setPreferenceName(std::string name) { options_.preferenceName = std::move(name); }
    std::string getPreferenceName() const { return options_.preferenceName; }
    void setExtraParametersPatch(std::string json) { options_.extraParametersPatch = std::move(json); }
    std::string getExtraParametersPatch() const { return options_.extraParametersPatch; }
    // Only kept for the owner.
    void setReloadAnnotationsAfterProcess(bool on) { reloadAnnotationsAfterProcess_ = on; }
    bool getReloadAnnotationsAfterProcess() const { return reloadAnnotationsAfterProcess_; }
    // Forgets what an earlier pre-analysis and configuration left, but for the consonants activity.
    void resetConfiguration();

    // What the service is told about the recording.
    void setOriginalFileType(const std::string& type) { originalFileType_ = type; }
    const std::string& getOriginalFileType() const { return originalFileType_; }
    void setChannelNumber(int channels) { channelNumber_ = channels; }
    int getChannelNumber() const { return channelNumber_; }
    void setSampleRate(int64_t hertz) { sampleRate_ = hertz; }
    int64_t getSampleRate() const { return sampleRate_; }
    void setBitRate(int bitRate) { bitRate_ = bitRate; }
    int getBitRate() const { return bitRate_; }
    void setDuration(double seconds) { duration_ = seconds; }
    double getDuration() const { return duration_; }
    void setAudioFileParameters(int sampleRate, int channels);

    // A recording that the service knows already, instead of setSeparationEnvironment.
    void setInputFile(const std::string& path, int fileId);
    int getUploadedFileId() const { return uploadedFileId_; }
    research::crypto::MatrixAdapter getWaveform() const { return waveform; }

    void setProgressCallbackFunction(ProgressState::Callback callback, void* user);
    // Pause between two questions whether the service is done; a second unless set.
    void setPollInterval(std::chrono::milliseconds interval) { pollInterval_ = interval; }
    // How long a request may go on without a byte; half a minute unless set.
    void setMaxSilence(std::chrono::milliseconds time) { stops_.maxSilence = time; }
    // Where the separation on the service is kept, so that it outlives this client. start goes on with the
    // one that is there.
    void setOrder(SeparationOrder& order) { order_ = &order; }

    // The running operation ends as stopped within about a second. Asks the service to stop as well, which
    // may take 5 seconds. With nothing running it only ends requests that wait for an answer.
    CloudResult stop();
    // Any thread, which does not wait. Whatever runs now or is called later ends as stopped, at once. The
    // service goes on; see SeparationOrder.
    void cancel();
    bool isProcessing() const { return isProcessing_; }

    // Registers the recording. The description that is sent holds the values from before the call.
    CloudResult setSeparationEnvironment(int sampleRate, int frames, int channels);

    // Has the service find the pitch of the voice, and on demand its consonants, and keeps the answers as
    // options. The result is that of the last request; a temporary failure of the upload, the configuration
    // or a status request ends it.
    CloudResult preanalysis(bool withVoiceActivityDetection, bool useThirdVariant, bool withConsonants);
    CloudResult preanalysis(bool withVoiceActivityDetection, std::string version, bool withConsonants,
                            const ArgumentList* extraArguments);

    // Uploads the spectrogram, unless the service has it, and waits until the separation is done. The wait
    // ends with a refusal or a stop; an unanswered question is asked again.
    CloudResult start();

    // Writes the voice into a buffer of the shape of `waveform`, which holds it only after a success.
    CloudResult downloadMaskAndDecode(research::crypto::MatrixAdapter output);

    // Repeats an operation while its failure is temporary, with growing pauses. The progress callback is told
    // why.
    CloudResult persist(const std::function<CloudResult()>& operation);

    // The parameters that the service wants for the current options.
    CloudResult getEncodingParameters(const int64_t& sampleRate, EncodingParameters* parameters);

    // Single questions about the account, the configuration and the separation.
    CloudResult hasValidCredentials(bool* valid);
    // A failure of its own kind when there are none left.
    CloudResult hasRemainingCredits();
    CloudResult getRemaningUploadTimeInSecondAndExpirationDateTime(float* seconds, std::string* expiration);
    // The id is the last known one when the request fails.
    CloudResult sendConfiguration(int* id);
    // Replaces the options, but for the square activity, with those of the last configuration sent.
    CloudResult readConfiguration();
    CloudResult getStatus(int* percent, const ServerInfo& server);
    bool hasOutputFile(const ServerInfo& server);
    CloudResult getLastMorraVersionReleased(std::string* versionName, std::string* releaseNotes);
    CloudResult getLatestPackageDownloadLink(std::string* link, bool* isPaidUpgrade);

    // Decodes the voice and appends it to a private file of 16-bit samples that lives as long as the client.
    // 0, or -1 when any of it failed.
    int writeRaw();
    // Reads from the start of that file; the number of whole frames read.
    int readRaw(int frames, short* samples);

    // A view of the interleaved samples, which stay the owner's.
    research::crypto::MatrixAdapter waveform;

private:
    template <class Operation>
    CloudResult runExclusively(const Operation& operation);
    bool hasInput() const;
    Configuration getConfiguration(bool withPitchPreanalysis) const;
    // False after a stop.
    bool pause(std::chrono::milliseconds time) const;

    CloudResult noThreadPreanalysis(bool withVoiceActivityDetection, const std::string& version,
                                    bool withConsonants, const ArgumentList* extraArguments);
    CloudResult uploadPreanalysisFile();

    CloudResult noThreadSafeStart();
    CloudResult provideEncodedFile(int* fileId);
    CloudResult encodeFileAndUpload();
    CloudResult waitForSeparation();
    CloudResult askForStatus();
    CloudResult forgetIfUnknown(CloudResult result);

    CloudResult downloadMask();
    CloudResult applyMask(const std::string& maskPath, const research::crypto::MatrixAdapter& output);

    ServerInfo server_;
    const std::string channelName_;
    const std::string productCode_;

    Configuration options_;
    bool isPitchPreanalysed_ = false;
    bool reloadAnnotationsAfterProcess_ = false;

    std::string originalFileType_;
    int channelNumber_ = 2;
    int64_t sampleRate_ = 44100;
    int bitRate_ = -1;
    double duration_ = -1.0;

    // Ids that the service gave out; -1 for none.
    int uploadedFileId_ = -1;
    int configurationId_ = -1;
    int preanalysisFileId_ = -1;
    SeparationOrder ownOrder_;
    SeparationOrder* order_ = &ownOrder_;
    // How far the service says it is.
    int percent_ = 0;

    std::string inputFile_;
    const std::string maskPath_;
    const std::string rawPath_;
    const std::string wavPath_;
    std::optional<Brisk::System::CTemporaryFile> maskFile_;
    std::optional<Brisk::System::CTemporaryFile> rawFile_;

    ProgressState progress_;
    StopCounter stops_;
    std::chrono::milliseconds pollInterval_{1000};
    // Held by the running operation.
    std::mutex mutex_;
    std::atomic<bool> isProcessing_{false};
};

} // namespace swk::tarn
