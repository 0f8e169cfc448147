#include "separation/client/HttpTransport.h"

#include <atomic>
#include <string_view>

namespace swk::tarn {
namespace {

constexpr size_t kPrintedBytes = 700;

constexpr const char* getLabel(curl_infotype type) {
    switch (type) {
    case CURLINFO_HEADER_IN:
        return "SERVER <<== Recv HTTP/Header";
    case CURLINFO_HEADER_OUT:
        return "CLIENT ==>> Sent HTTP/Header";
    case CURLINFO_DATA_IN:
        return "SERVER <<== Recv POST/Data";
    case CURLINFO_DATA_OUT:
        return "CLIENT ==>> Sent POST/Data";
    default:
        return nullptr;
    }
}

// The key also turns up in what libcurl says about redirects and HTTP/2 headers, so every text is searched.
std::string hideApiKeys(std::string_view text) {
    constexpr std::string_view kParameter = "api_key=";
    std::string hidden;
    for (size_t end; (end = text.find(kParameter)) != text.npos;) {
        hidden.append(text.substr(0, end + kParameter.size())).append("***");
        text.remove_prefix(end + kParameter.size());
        text.remove_prefix(std::min(text.find_first_of("& \r\n\t'\"]"), text.size()));
    }
    return hidden.append(text);
}

// Line feeds show as "\n" and break the line as well.
std::string makePrintable(std::string_view text) {
    std::string printable;
    bool afterLineFeed = false;
    for (const char c : text.substr(0, kPrintedBytes)) {
        if (c == 0x7F) {
            printable += "(del)";
        } else if (c == '\r') {
            printable += "\\r";
        } else if (c == '\n') {
            printable += "\\n";
        } else {
            if (afterLineFeed) printable += '\n';
            if (c >= 0x20 && c < 0x7F) printable += c;
        }
        afterLineFeed = c == '\n';
    }
    return printable;
}

int trace(CURL*, curl_infotype type, char* data, size_t size, void*) {
    static std::atomic<curl_infotype> lastType{CURLINFO_TEXT};
    if (size == 0) return 0;
    const std::string text = hideApiKeys({data, size});
    if (type != lastType) {
        if (type == CURLINFO_TEXT) {
            std::fprintf(stderr, "====>> %s <info>: %s", "Cloud connection", text.c_str());
            return 0;
        }
        const char* const label = getLabel(type);
        if (!label) return 0;
        lastType = type;
        std::fprintf(stderr, "====>> %s <data>: %s, %ld bytes\n", "Cloud connection", label,
                     static_cast<long>(size));
    }
    std::fprintf(stderr, "%s\n", makePrintable(text).c_str());
    std::fflush(stderr);
    return 0;
}

} // namespace

void setupDebug(CURL* handle) {
    curl_easy_setopt(handle, CURLOPT_DEBUGFUNCTION, &trace);
    curl_easy_setopt(handle, CURLOPT_VERBOSE, 1L);
}

} // namespace swk::tarn
