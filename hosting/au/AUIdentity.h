#pragma once

#include "core/serialization/DataStream.h"

#include <string>

namespace Brisk::Audio::AUHost {

// The code of four characters: FourCC("aufx").
constexpr uint32_t FourCC(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 0; i < 4; ++i)
        code = code << 8 | static_cast<uint8_t>(text[i]);
    return code;
}

// Names an Audio Unit among all that are installed, with three codes of four characters each.
struct CAUIdentity {
    uint32_t type = 0;
    uint32_t subType = 0;
    uint32_t manufacturer = 0;

    // An empty one names nothing.
    bool IsEmpty() const { return *this == CAUIdentity(); }
    bool operator==(const CAUIdentity& other) const {
        return type == other.type && subType == other.subType && manufacturer == other.manufacturer;
    }
    bool operator!=(const CAUIdentity& other) const { return !(*this == other); }

    // As "name.type", "name.subType" and "name.manufacturer". True when all three were there; those that are
    // missing stay.
    bool Write(Serialization::IWriteDataStream& stream, const std::string& name) const;
    bool Read(const Serialization::IReadDataStream& stream, const std::string& name);
};

} // namespace Brisk::Audio::AUHost
