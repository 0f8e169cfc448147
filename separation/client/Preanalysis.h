#pragma once

#include "separation/client/ServiceAddress.h"

#include <string>

namespace swk::tarn {

// The service listens to a mono copy of the recording before a separation: always for the pitch of the voice
// ("big dipper"), on demand for its consonants. -1 stands for no configuration and no consonant pre-analysis.

// `baseline` names a variant of the analysis; `extraArguments` may be null. Both starts succeed without an id
// in the answer and then leave it as it was.
CloudResult startBigDipperPreanalysis(const ServerInfo& server, int fileId, bool withVoiceActivityDetection,
                                      int configurationId, const std::string& baseline, int* preanalysisId,
                                      const ArgumentList* extraArguments = nullptr);
CloudResult startConsonantPreanalysis(const ServerInfo& server, int fileId, int configurationId,
                                      int* preanalysisId);

// Sets `finished` once both are done. It is false before the first call; a failed query leaves it alone. At
// most 5 seconds a query.
CloudResult getPreanalysisStatus(const ServerInfo& server, int pitchId, int consonantId, bool* finished);

// JSON values, to be sent back with the next configuration.
CloudResult getBigDipperPreanalysisResult(const ServerInfo& server, int preanalysisId,
                                          std::string* annotation);
CloudResult getConsonantPreanalysisResult(const ServerInfo& server, int preanalysisId,
                                          std::string* annotation);

} // namespace swk::tarn
