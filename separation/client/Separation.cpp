#include "separation/client/Separation.h"

#include "separation/client/JsonReaders.h"

namespace swk::tarn {
namespace {

constexpr const char* kSeparation = "separation";
constexpr int kStatusTimeout = 5;

CloudResult getValue(const ServerInfo& server, int separationId, const char* key, int timeout, int* value) {
    std::string response;
    const CloudResult result = get(server, kSeparation, &response, separationId, timeout);
    if (result.isSuccess()) getAttribute(response, key, value);
    return result;
}

} // namespace

CloudResult startExtraction(const ServerInfo& server, int encodedFileId, int configurationId,
                            int* separationId) {
    ArgumentList arguments;
    addArgumentToList("file_id", encodedFileId, arguments);
    addArgumentToList("config_id", configurationId, arguments);
    std::string response;
    const CloudResult result = getOnce(server, kSeparation, arguments, &response);
    if (result.isSuccess()) getAttribute(response, "id", separationId);
    return result;
}

CloudResult getExtractionStatus(const ServerInfo& server, int separationId, int* status) {
    return getValue(server, separationId, "status", kStatusTimeout, status);
}

CloudResult getVoiceFileIndex(const ServerInfo& server, int separationId, int* fileId) {
    return getValue(server, separationId, "extracted_file_id", 0, fileId);
}

CloudResult cancelExtraction(const ServerInfo& server, int separationId) {
    std::string response;
    return put(buildUrl(server, kSeparation, separationId), server.userAgent, "", &response);
}

} // namespace swk::tarn
