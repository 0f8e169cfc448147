#pragma once

#include "separation/client/HttpTransport.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace swk::tarn {

// Where the service is and who asks.
struct ServerInfo {
    // Used as it is: a slash at its end stays.
    std::string serverURL;
    std::string username;
    std::string apiKey;
    // Left out of requests when empty.
    std::string deviceId;
    std::string userAgent;
};

// Further query parameters in the order in which they are sent; a key may come twice.
using ArgumentList = std::vector<std::pair<std::string, std::string>>;

void addArgumentToList(const std::string& key, const std::string& value, ArgumentList& list);
// Without this one, a literal would turn into a bool.
void addArgumentToList(const std::string& key, const char* value, ArgumentList& list);
void addArgumentToList(const std::string& key, int value, ArgumentList& list);
void addArgumentToList(const std::string& key, int64_t value, ArgumentList& list);
// "1" or "0".
void addArgumentToList(const std::string& key, bool value, ArgumentList& list);
void addArgumentListToList(const ArgumentList* source, ArgumentList& list);

// The address of a resource, or of one item of it when the id is not 0, with the account in its query.
std::string buildUrl(const ServerInfo& server, const std::string& resource, int id);

// The requests of HttpTransport.h, addressed to a resource. Values are percent-encoded here.

CloudResult get(const ServerInfo& server, const std::string& resource, std::string* response, int id,
                int timeout);
CloudResult get(const ServerInfo& server, const std::string& resource, const ArgumentList& arguments,
                std::string* response, int id, int timeout);
CloudResult get(const ServerInfo& server, const std::string& resource, const std::string& key,
                const std::string& value, std::string* response, int id, int timeout);
CloudResult getOnce(const ServerInfo& server, const std::string& resource, const ArgumentList& arguments,
                    std::string* response);
// The id goes into the query as "pk", also when it is 0.
CloudResult getFile(const ServerInfo& server, const std::string& resource, const std::string& path, int id,
                    TransferProgressFunction progress, void* user, std::int64_t maxAnswer = kMaxAnswer);
CloudResult post(const ServerInfo& server, const std::string& resource, const std::string& json,
                 std::string* response);
CloudResult postFile(const ServerInfo& server, const std::string& resource, const std::string& path,
                     std::string* response, TransferProgressFunction progress, void* user);
CloudResult postFile(const ServerInfo& server, const std::string& resource, const std::string& fieldName,
                     const std::string& fieldValue, const std::string& path, std::string* response,
                     TransferProgressFunction progress, void* user);

} // namespace swk::tarn
