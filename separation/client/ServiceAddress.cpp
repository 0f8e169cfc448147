/*
 * Turns a server, a resource name and query parameters into a complete address and hands it, with
 * the user agent, to the transport function of the same name. The public buildUrl lays the base
 * with the account in its query; the overload in the unnamed namespace appends the caller's
 * arguments, which works because that base already has its question mark. Values are encoded while
 * the address is built, so argument lists hold plain text, and encoding them earlier would do it
 * twice. Nothing is kept between calls.
 */
#include "separation/client/ServiceAddress.h"

namespace swk::tarn {
namespace {

// The same in every locale, unlike isalnum.
bool isUnreserved(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
           c == '.' || c == '_' || c == '~';
}

// Works byte by byte, so a character of several bytes becomes several triplets: "a b" gives
// "a%20b", and the UTF-8 bytes C3 A9 give "%C3%A9".
std::string encode(const std::string& value) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const char c : value) {
        if (isUnreserved(c)) {
            encoded += c;
            continue;
        }
        // char may be signed; a byte such as 0xE9 would then shift to a negative index into
        // kDigits.
        const auto byte = static_cast<unsigned char>(c);
        encoded += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return encoded;
}

// The key goes out unencoded, so it must consist of characters that a query can carry as they are.
std::string makeParameter(const std::string& key, const std::string& value) {
    return "&" + key + "=" + encode(value);
}

std::string buildUrl(const ServerInfo& server, const std::string& resource, const ArgumentList& arguments,
                     int id) {
    std::string url = buildUrl(server, resource, id);
    for (const auto& [key, value] : arguments) {
        url += makeParameter(key, value);
    }
    return url;
}

} // namespace

void addArgumentToList(const std::string& key, const std::string& value, ArgumentList& list) {
    list.emplace_back(key, value);
}

void addArgumentToList(const std::string& key, const char* value, ArgumentList& list) {
    list.emplace_back(key, value);
}

void addArgumentToList(const std::string& key, int value, ArgumentList& list) {
    list.emplace_back(key, std::to_string(value));
}

void addArgumentToList(const std::string& key, int64_t value, ArgumentList& list) {
    list.emplace_back(key, std::to_string(value));
}

void addArgumentToList(const std::string& key, bool value, ArgumentList& list) {
    list.emplace_back(key, value ? "1" : "0");
}

// source must not be null, nor point to list itself: insert may not read from the vector that it
// grows.
void addArgumentListToList(const ArgumentList* source, ArgumentList& list) {
    list.insert(list.end(), source->begin(), source->end());
}

std::string buildUrl(const ServerInfo& server, const std::string& resource, int id) {
    std::string url = server.serverURL + "/" + resource;
    // Zero means the resource itself. Another id, even a negative one, joins the path: 7 gives
    // "/7/" before the question mark.
    if (id != 0) url += "/" + std::to_string(id);
    url += "/?username=" + encode(server.username) + makeParameter("api_key", server.apiKey) + "&format=json";
    if (!server.deviceId.empty()) url += makeParameter("device_id", server.deviceId);
    return url;
}

CloudResult get(const ServerInfo& server, const std::string& resource, std::string* response, int id,
                int timeout) {
    return get(server, resource, ArgumentList(), response, id, timeout);
}

CloudResult get(const ServerInfo& server, const std::string& resource, const ArgumentList& arguments,
                std::string* response, int id, int timeout) {
    return get(buildUrl(server, resource, arguments, id), server.userAgent, response, timeout);
}

CloudResult getOnce(const ServerInfo& server, const std::string& resource, const ArgumentList& arguments,
                    std::string* response) {
    return getOnce(buildUrl(server, resource, arguments, 0), server.userAgent, response);
}

CloudResult get(const ServerInfo& server, const std::string& resource, const std::string& key,
                const std::string& value, std::string* response, int id, int timeout) {
    return get(server, resource, ArgumentList{{key, value}}, response, id, timeout);
}

CloudResult getFile(const ServerInfo& server, const std::string& resource, const std::string& path, int id,
                    TransferProgressFunction progress, void* user, std::int64_t maxAnswer) {
    // Built with id 0 to keep the id out of the path; item 7 is asked for by "&pk=7" at the end
    // instead.
    const std::string url = buildUrl(server, resource, 0) + makeParameter("pk", std::to_string(id));
    return getFile(url, server.userAgent, path, progress, user, maxAnswer);
}

CloudResult post(const ServerInfo& server, const std::string& resource, const std::string& json,
                 std::string* response) {
    return post(buildUrl(server, resource, 0), server.userAgent, json, response);
}

CloudResult postFile(const ServerInfo& server, const std::string& resource, const std::string& path,
                     std::string* response, TransferProgressFunction progress, void* user) {
    return postFile(buildUrl(server, resource, 0), server.userAgent, path, response, progress, user);
}

CloudResult postFile(const ServerInfo& server, const std::string& resource, const std::string& fieldName,
                     const std::string& fieldValue, const std::string& path, std::string* response,
                     TransferProgressFunction progress, void* user) {
    // The transport takes the path before the field, unlike this function. All three are strings,
    // so a mix-up would still compile.
    return postFile(buildUrl(server, resource, 0), server.userAgent, path, fieldName, fieldValue, response,
                    progress, user);
}

} // namespace swk::tarn
