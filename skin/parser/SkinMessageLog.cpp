/*
 * Adds the current place to errors and warnings, and drops those whose type and full text were
 * already logged since the last Clear.
 */
#include "skin/parser/SkinMessageLog.h"

namespace Brisk::AppEngine {
namespace {

constexpr uint32_t Warning = 1;

// "knobs.xml, line 12: IMAGE_PARAM_KNOB param_id"
std::string Describe(const CSkinPlace& place) {
    std::string text = place.file.GetString();
    if (place.line > 0) text += ", line " + std::to_string(place.line);
    if (place.element.IsEmpty()) return text;
    text.append(text.empty() ? "" : ": ").append(place.element.GetString());
    if (!place.attribute.IsEmpty()) text.append(" ").append(place.attribute.GetString());
    return text;
}

} // namespace

void CSkinMessageLog::AddMessage(uint32_t type, const char* message, uint32_t level) {
    // Other types are passed on without a place and without a check for repeats.
    if (type > Warning) return CMemMessageLog::AddMessage(type, message, level);
    std::string text(message ? message : "");
    if (const std::string place = Describe(place_); !place.empty()) text += " (" + place + ")";
    if (faults_.insert(std::to_string(type) + text).second)
        CMemMessageLog::AddMessage(type, text.c_str(), level);
}

void CSkinMessageLog::Clear() {
    CMemMessageLog::Clear();
    // Otherwise a fault found again after clearing would be taken for a repeat and left out.
    faults_.clear();
}

} // namespace Brisk::AppEngine
