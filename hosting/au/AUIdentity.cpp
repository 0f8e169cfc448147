/*
 * Stores the three codes of an identity as signed integers under dotted names and casts them back
 * when reading, with one table of suffixes and members for both directions.
 */
#include "hosting/au/AUIdentity.h"

namespace Brisk::Audio::AUHost {

namespace {

constexpr struct {
    const char* name;
    uint32_t CAUIdentity::*code;
} Codes[] = {{".type", &CAUIdentity::type},
             {".subType", &CAUIdentity::subType},
             {".manufacturer", &CAUIdentity::manufacturer}};

} // namespace

bool CAUIdentity::Write(Serialization::IWriteDataStream& stream, const std::string& name) const {
    // Collected with &= and not &&, so that the codes after a failed one are still written.
    bool complete = true;
    for (const auto& [codeName, code] : Codes)
        complete &= stream.WriteInt((name + codeName).c_str(), static_cast<int32_t>(this->*code));
    return complete;
}

bool CAUIdentity::Read(const Serialization::IReadDataStream& stream, const std::string& name) {
    bool complete = true;
    for (const auto& [codeName, code] : Codes) {
        int32_t value = 0;
        const bool read = stream.ReadInt((name + codeName).c_str(), value);
        if (read) this->*code = static_cast<uint32_t>(value);
        complete &= read;
    }
    return complete;
}

} // namespace Brisk::Audio::AUHost
