#include "separation/client/Preanalysis.h"

#include "separation/client/JsonReaders.h"

namespace swk::tarn {
namespace {

constexpr int kNone = -1;
constexpr int kStatusTimeout = 5;

CloudResult start(const ServerInfo& server, const ArgumentList& arguments, int* preanalysisId) {
    std::string response;
    const CloudResult result = get(server, "preanalysis/start", arguments, &response, 0, 0);
    if (result.isSuccess()) getAttribute(response, "id", preanalysisId);
    return result;
}

CloudResult getStatus(const ServerInfo& server, int preanalysisId, bool* finished) {
    std::string response;
    const CloudResult result = get(server, "preanalysis", &response, preanalysisId, kStatusTimeout);
    if (result.isSuccess()) getAttribute(response, "is_finished", finished);
    return result;
}

CloudResult getAnnotation(const ServerInfo& server, int preanalysisId, const char* key,
                          std::string* annotation) {
    std::string response;
    const std::string resource = "preanalysis/" + std::to_string(preanalysisId) + "/result";
    const CloudResult result = get(server, resource, &response, 0, 0);
    return result.isSuccess() ? getAttribute(response, key, annotation) : result;
}

} // namespace

CloudResult startBigDipperPreanalysis(const ServerInfo& server, int fileId, bool withVoiceActivityDetection,
                                      int configurationId, const std::string& baseline, int* preanalysisId,
                                      const ArgumentList* extraArguments) {
    ArgumentList arguments;
    addArgumentToList("file_id", fileId, arguments);
    addArgumentToList("baseline", baseline, arguments);
    addArgumentToList("with_vad", withVoiceActivityDetection, arguments);
    if (configurationId != kNone) addArgumentToList("configuration_id", configurationId, arguments);
    if (extraArguments) addArgumentListToList(extraArguments, arguments);
    return start(server, arguments, preanalysisId);
}

CloudResult startConsonantPreanalysis(const ServerInfo& server, int fileId, int configurationId,
                                      int* preanalysisId) {
    ArgumentList arguments;
    addArgumentToList("file_id", fileId, arguments);
    addArgumentToList("configuration_id", configurationId, arguments);
    addArgumentToList("algo", "csnt", arguments);
    return start(server, arguments, preanalysisId);
}

CloudResult getPreanalysisStatus(const ServerInfo& server, int pitchId, int consonantId, bool* finished) {
    const CloudResult pitch = getStatus(server, pitchId, finished);
    if (consonantId == kNone) return pitch;
    bool areConsonantsFinished = false;
    const CloudResult consonants = getStatus(server, consonantId, &areConsonantsFinished);
    if (consonants.isSuccess()) *finished = *finished && areConsonantsFinished;
    return consonants;
}

CloudResult getBigDipperPreanalysisResult(const ServerInfo& server, int preanalysisId,
                                          std::string* annotation) {
    return getAnnotation(server, preanalysisId, "pitch_annotation", annotation);
}

CloudResult getConsonantPreanalysisResult(const ServerInfo& server, int preanalysisId,
                                          std::string* annotation) {
    return getAnnotation(server, preanalysisId, "consonants_activity", annotation);
}

} // namespace swk::tarn
