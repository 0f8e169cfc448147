/*
 * Creates, uploads, finds, checks and downloads audio files at the service, and reads the
 * parameters for encoding them. The functions share the four resource names below, and most send
 * one request and read the id or the attributes they need from its JSON answer. Uploading to a
 * group and checking a file take several requests, each of which needs something from the one
 * before. Ids are the only link between calls, and the caller keeps them.
 */
#include "separation/client/AudioFiles.h"

#include "separation/client/JsonReaders.h"

namespace swk::tarn {
namespace {

constexpr const char* kAudioFile = "audiofile";
constexpr const char* kEncodedInput = "inputencodedaudiofile";
constexpr const char* kEncodedOutput = "outputencodedaudiofile";
constexpr const char* kWave = "wavaudiofile";

// The service writes the length like a measured number.
CloudResult readWindowLength(const std::string& json, int* length) {
    // Read as a float because an integer may arrive with a decimal point: 1024.0 becomes 1024. A
    // fraction is cut off.
    float value = 0;
    CloudResult result = getAttribute(json, "windowLengthInSample", &value);
    if (!result.isSuccess()) return result;
    // A number that no int holds is as good as none; 2^31 is the first one above.
    constexpr float kLimit = 2147483648.0f;
    // The range is checked before the cast, which is undefined for a float that no int can hold.
    // Written as a negation, the test also refuses NaN, for which both comparisons are false.
    // -2147483648 still passes, 2147483648 does not.
    if (!(value >= -kLimit && value < kLimit)) return {json, CloudResult::UnexpectedAnswer, 400};
    *length = static_cast<int>(value);
    return result;
}

// Reads the parameters in the order of the service; `goesOn` decides after each read.
template <class GoesOn>
void readParameters(const std::string& json, EncodingParameters& parameters, const GoesOn& goesOn) {
    (void)(goesOn(getAttribute(json, "overlapRate", &parameters.overlapRate)) &&
           goesOn(getAttribute(json, "preemphasis", &parameters.preemphasis)) &&
           goesOn(getAttribute(json, "FMaxTreatment", &parameters.fMaxTreatment)) &&
           goesOn(getAttribute(json, "warpType", &parameters.warpType)) &&
           goesOn(getAttribute(json, "windowType", &parameters.windowType)) &&
           goesOn(getAttribute(json, "alpha", &parameters.alpha)) &&
           goesOn(readWindowLength(json, &parameters.windowLengthInSample)) &&
           goesOn(getAttribute(json, "warpBands", &parameters.warpBands)));
}

} // namespace

CloudResult createEmptyAudioFile(const ServerInfo& server, const std::string& description, int* audioFileId) {
    std::string response;
    const CloudResult result = post(server, kAudioFile, description, &response);
    return result.isSuccess() ? getAttribute(response, "id", audioFileId) : result;
}

CloudResult uploadFileToGroup(const ServerInfo& server, int audioFileId, const std::string& path,
                              TransferProgressFunction progress, void* user) {
    std::string response;
    // The upload names its group by the resource URI and not by the number, so the group is
    // fetched first. A group that can't be read ends the call before any file is sent.
    CloudResult result = get(server, kAudioFile, &response, audioFileId, 0);
    std::string resourceUri;
    if (result.isSuccess()) result = getAttribute(response, "resource_uri", &resourceUri);
    if (!result.isSuccess()) return result;
    // The string still holds the group's answer, which has an id of its own to be mistaken for the
    // file's.
    response.clear();
    result = postFile(server, kEncodedInput, "audio_file", resourceUri, path, &response, progress, user);
    // Without an id the service has not taken the file.
    int encodedFileId = -1;
    return result.isSuccess() ? getAttribute(response, "id", &encodedFileId) : result;
}

CloudResult getFileToSelectIdForParameters(const ServerInfo& server, int audioFileId, int configurationId,
                                           int64_t sampleRate, int* encodedFileId) {
    ArgumentList arguments;
    addArgumentToList("audio_file_id", audioFileId, arguments);
    addArgumentToList("config_id", configurationId, arguments);
    addArgumentToList("sampleRate", sampleRate, arguments);
    std::string response;
    const CloudResult result = get(server, kEncodedInput, arguments, &response, 0, 0);
    return result.isSuccess() ? getAttribute(response, "id", encodedFileId) : result;
}

CloudResult getEncodingParametersForParameters(const ServerInfo& server, int configurationId,
                                               int64_t sampleRate, EncodingParameters* parameters) {
    ArgumentList arguments;
    addArgumentToList("sampleRate", sampleRate, arguments);
    addArgumentToList("config_id", configurationId, arguments);
    std::string response;
    const CloudResult result =
        get(server, std::string(kEncodedInput) + "/parameters", arguments, &response, 0, 0);
    // Going on after every read makes each parameter optional: what is missing keeps the caller's
    // value, and the result tells only of the request.
    if (result.isSuccess()) readParameters(response, *parameters, [](const CloudResult&) { return true; });
    return result;
}

CloudResult getInputFileEncodingParameters(const ServerInfo& server, int sampleRate,
                                           EncodingParameters* parameters) {
    std::string response;
    CloudResult result =
        get(server, kEncodedInput, "sampleRate", std::to_string(sampleRate), &response, 0, 0);
    if (!result.isSuccess()) return result;
    // Here every parameter is required, and the first failed read becomes the result. If alpha is
    // missing, the five parameters before it are already written, while the window length and the
    // warp bands are not touched.
    readParameters(response, *parameters, [&](const CloudResult& read) {
        result = read;
        return read.isSuccess();
    });
    return result;
}

CloudResult uploadFile(const ServerInfo& server, const std::string& path, int* fileId, bool isEncoded,
                       TransferProgressFunction progress, void* user) {
    std::string response;
    const CloudResult result =
        postFile(server, isEncoded ? kEncodedInput : kWave, path, &response, progress, user);
    return result.isSuccess() ? getAttribute(response, "id", fileId) : result;
}

CloudResult getAudioFileTypeFromIndex(const ServerInfo& server, int fileId, std::string* resource) {
    CloudResult result;
    // The id alone doesn't tell the type, so each resource is asked in turn and the first that
    // answers wins. A wave file costs two failed requests before the third succeeds. Any failure
    // moves on to the next candidate, so if none answers, the result is that of the last request
    // and the resource still names the wave files.
    for (const char* const candidate : {kEncodedOutput, kEncodedInput, kWave}) {
        *resource = candidate;
        std::string response;
        result = get(server, candidate, &response, fileId, 0);
        if (result.isSuccess()) break;
    }
    return result;
}

CloudResult isValidFile(const ServerInfo& server, int fileId, bool* valid) {
    *valid = false;
    std::string resource;
    CloudResult result = getAudioFileTypeFromIndex(server, fileId, &resource);
    if (!result.isSuccess()) return result;
    std::string response;
    // The search keeps only the name of the resource and not its answer, so the file is fetched
    // once more.
    result = get(server, resource, &response, fileId, 0);
    // The result of this read is dropped: an answer without the attribute is a success, with the
    // file counted as not valid.
    if (result.isSuccess()) getAttribute(response, "is_valid", valid);
    return result;
}

CloudResult downloadFile(const ServerInfo& server, int fileId, const std::string& path,
                         TransferProgressFunction progress, void* user, std::int64_t maxAnswer) {
    return getFile(server, kAudioFile, path, fileId, progress, user, maxAnswer);
}

} // namespace swk::tarn
