#pragma once

#include "separation/client/ServiceAddress.h"

namespace swk::tarn {

// All of these succeed when the service answers, even when the answer lacks the value: the output then stays
// as it was.

// Sent once: each one costs the account.
CloudResult startExtraction(const ServerInfo& server, int encodedFileId, int configurationId,
                            int* separationId);
// Percent; the result is ready from 100 on, and never below 0. At most 5 seconds.
CloudResult getExtractionStatus(const ServerInfo& server, int separationId, int* status);
// The id of the separation mask, for downloadFile.
CloudResult getVoiceFileIndex(const ServerInfo& server, int separationId, int* fileId);
// At most 5 seconds.
CloudResult cancelExtraction(const ServerInfo& server, int separationId);

} // namespace swk::tarn
