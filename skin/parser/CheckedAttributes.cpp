#include "skin/parser/CheckedAttributes.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string_view>

namespace Brisk::AppEngine {
namespace {

// Shorter words with another letter are other words.
constexpr size_t MinMistypedSize = 4;

// Whether both are the same but for upper case, or for one letter that is wrong, missing or too much.
bool IsNearMiss(std::string_view a, std::string_view b) {
    const auto isSame = [](char x, char y) {
        return std::tolower(static_cast<unsigned char>(x)) == std::tolower(static_cast<unsigned char>(y));
    };
    if (a.size() < b.size()) std::swap(a, b);
    if (a.size() - b.size() > 1) return false;
    const auto [left, right] = std::mismatch(b.begin(), b.end(), a.begin(), isSame);
    if (left == b.end() && a.size() == b.size()) return true;
    return b.size() >= MinMistypedSize &&
           std::equal(left + (a.size() == b.size() ? 1 : 0), b.end(), right + 1, a.end(), isSame);
}

bool IsSwitch(std::string_view text) { return text == "true" || text == "false"; }

} // namespace

const char* CCheckedAttributes::GetValue(const char* name) const {
    const char* const value = CNamedAttributes::GetValue(name);
    if (!value && name) lastMissing_ = name;
    return value;
}

std::string CCheckedAttributes::FindName(const char* value) const {
    if (!value) return lastMissing_;
    std::string same, equal, part;
    Containers::ForEachAttribute(*this, [&](const char* name, const char* text) {
        if (text == value) same = name;
        if (std::string_view(text) == value) equal = name;
        if (*value && std::strstr(text, value)) part = name;
    });
    return !same.empty() ? same : !equal.empty() ? equal : part;
}

void CCheckedAttributes::OnRead(const char* name, const char* keyword, bool fits) const {
    const std::string_view value(GetValue(name));
    // An empty value is a way to give none.
    if (value.empty()) return;
    SReading& reading = readings_[name];
    reading.fits = reading.fits || fits || (keyword && IsSwitch(keyword) && IsSwitch(value));
    reading.isNearMiss = reading.isNearMiss || !keyword || IsNearMiss(value, keyword);
    reading.isSwitch = reading.isSwitch && keyword && IsSwitch(keyword);
}

} // namespace Brisk::AppEngine
