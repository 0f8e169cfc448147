#pragma once

#include "core/serialization/MemDataObject.h"

#include <memory>

// For the stored state of a plug-in that is missing. Each copies one value and answers whether the stream has
// it.
namespace Brisk::Audio::PluginHost {

inline bool CopyBool(const Serialization::IReadDataStream& from, Serialization::CMemDataObject& to,
                     const char* name) {
    bool value = false;
    return from.ReadBool(name, value) && to.WriteBool(name, value);
}

inline bool CopyInt(const Serialization::IReadDataStream& from, Serialization::CMemDataObject& to,
                    const char* name) {
    int32_t value = 0;
    return from.ReadInt(name, value) && to.WriteInt(name, value);
}

inline bool CopyData(const Serialization::IReadDataStream& from, Serialization::CMemDataObject& to,
                     const char* name) {
    char* data = nullptr;
    uint64_t size = 0;
    const bool read = from.ReadData(name, data, size);
    const std::unique_ptr<char[]> owner(data);
    return read && to.WriteData(name, data, data ? size : 0);
}

} // namespace Brisk::Audio::PluginHost
