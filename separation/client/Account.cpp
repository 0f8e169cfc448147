/*
 * Asks the service about the user's account and the newest package, and sends it crash reports.
 * Each query fetches one JSON answer and reads single attributes from it, and the first failure
 * that matters becomes the result. Nothing is kept between calls.
 */
#include "separation/client/Account.h"

#include "separation/client/JsonReaders.h"

namespace swk::tarn {
namespace {

constexpr long kUnauthorized = 401;

CloudResult getLatestPackage(const ServerInfo& server, const std::string& channelName,
                             const std::string& productCode, std::string* response) {
    const ArgumentList arguments{{"product_code", productCode}, {"channel_name", channelName}};
    return get(server, "package/latest", arguments, response, 0, 0);
}

} // namespace

CloudResult isValidServer(const ServerInfo& server, bool* valid) {
    std::string response;
    CloudResult result = get(server, "user", &response, 0, 0);
    // A 401 is an answer to the question and not a failure of it, so it becomes a success that
    // keeps the status.
    if (result.kind == CloudResult::HttpError && result.status == kUnauthorized) {
        *valid = false;
        return {{}, CloudResult::Success, kUnauthorized};
    }
    if (!result.isSuccess()) return result;
    std::string username;
    // An accepted request is not enough: the answer must name the same user exactly. Another name
    // gives a success with valid false.
    result = getAttribute(response, "username", &username);
    *valid = result.isSuccess() && username == server.username;
    return result;
}

CloudResult hasCreditsRemaining(const ServerInfo& server, bool* hasCredits) {
    std::string response;
    const CloudResult result = get(server, "user", &response, 0, 0);
    return result.isSuccess() ? getAttribute(response, "credit_available", hasCredits) : result;
}

CloudResult uploadCrashReport(const ServerInfo& server, const std::string& path,
                              TransferProgressFunction progress, void* user) {
    std::string response;
    return postFile(server, "report_txt", path, &response, progress, user);
}

CloudResult getLastMorraVersionReleased(const ServerInfo& server, const std::string& channelName,
                                        const std::string& productCode, std::string* versionName,
                                        std::string* releaseNotes) {
    std::string response;
    CloudResult result = getLatestPackage(server, channelName, productCode, &response);
    if (!result.isSuccess()) return result;
    result = getSubAttribute(response, "release_version", "name", versionName);
    // The notes are optional. Their result is dropped, and the version name alone decides.
    getSubAttribute(response, "release_version", "release_notes", releaseNotes);
    return result;
}

CloudResult getLatestPackageDownloadLink(const ServerInfo& server, const std::string& channelName,
                                         const std::string& productCode, std::string* link,
                                         bool* isPaidUpgrade) {
    std::string response;
    CloudResult result = getLatestPackage(server, channelName, productCode, &response);
    if (result.isSuccess()) result = getAttribute(response, "file", link);
    // Both attributes are required. When this one is missing the call fails, though the link may
    // already be filled in, so callers must go by the result.
    if (result.isSuccess()) result = getAttribute(response, "paying_upgrade", isPaidUpgrade);
    return result;
}

} // namespace swk::tarn
