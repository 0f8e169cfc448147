#pragma once

#include "separation/client/ServiceAddress.h"

#include <string>

namespace swk::tarn {

// The resources of the service, here and in Configuration.h, AudioFiles.h, Preanalysis.h and Separation.h.
//
// Each function sends its requests on the calling thread, returns when the last answer is read, and never
// retries. It returns the result of the last request, or of the read that an answer must pass. Outputs are
// written only with what was really read, so callers give them a value first.

// Whether the service knows the account. Refused credentials are a success with `valid` false; any other
// failure leaves it alone.
CloudResult isValidServer(const ServerInfo& server, bool* valid);
CloudResult hasCreditsRemaining(const ServerInfo& server, bool* hasCredits);

CloudResult uploadCrashReport(const ServerInfo& server, const std::string& path,
                              TransferProgressFunction progress, void* user);

// The newest release for a product in a channel.
CloudResult getLastMorraVersionReleased(const ServerInfo& server, const std::string& channelName,
                                        const std::string& productCode, std::string* versionName,
                                        std::string* releaseNotes);
CloudResult getLatestPackageDownloadLink(const ServerInfo& server, const std::string& channelName,
                                         const std::string& productCode, std::string* link,
                                         bool* isPaidUpgrade);

} // namespace swk::tarn
