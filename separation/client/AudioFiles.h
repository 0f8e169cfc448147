#pragma once

#include "separation/client/ServiceAddress.h"

#include <cstdint>
#include <string>

namespace swk::tarn {

// How the service wants a recording encoded. The initial values are the codec's own.
struct EncodingParameters {
    float overlapRate = 0.75f;
    bool preemphasis = true;
    float fMaxTreatment = 8000.0f;
    std::string warpType = "mel";
    std::string windowType = "hamming";
    int alpha = 1;
    int windowLengthInSample = 2048;
    int warpBands = 150;
};

// Registers a recording, described by a JSON object, to which encoded copies are then uploaded.
CloudResult createEmptyAudioFile(const ServerInfo& server, const std::string& description, int* audioFileId);
CloudResult uploadFileToGroup(const ServerInfo& server, int audioFileId, const std::string& path,
                              TransferProgressFunction progress, void* user);

// The encoded copy that the service already holds for these parameters; any failure means that it has none.
CloudResult getFileToSelectIdForParameters(const ServerInfo& server, int audioFileId, int configurationId,
                                           int64_t sampleRate, int* encodedFileId);

// Keeps each parameter that the answer lacks, and succeeds all the same.
CloudResult getEncodingParametersForParameters(const ServerInfo& server, int configurationId,
                                               int64_t sampleRate, EncodingParameters* parameters);
// Fails at the first parameter that the answer lacks.
CloudResult getInputFileEncodingParameters(const ServerInfo& server, int sampleRate,
                                           EncodingParameters* parameters);

// Uploads a file on its own: an encoded recording, or a WAV file.
CloudResult uploadFile(const ServerInfo& server, const std::string& path, int* fileId, bool isEncoded,
                       TransferProgressFunction progress, void* user);

// The resource that holds a file id; the last one tried when none does.
CloudResult getAudioFileTypeFromIndex(const ServerInfo& server, int fileId, std::string* resource);
// `valid` is false whenever the service does not say otherwise.
CloudResult isValidFile(const ServerInfo& server, int fileId, bool* valid);

// After a success the file at `path` holds the whole answer.
CloudResult downloadFile(const ServerInfo& server, int fileId, const std::string& path,
                         TransferProgressFunction progress, void* user, std::int64_t maxAnswer = kMaxAnswer);

} // namespace swk::tarn
