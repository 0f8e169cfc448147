/*
 * Keeps the state of a unit without needing the unit, by copying the known entries from a stream
 * into memory, each with the function for its kind. The names are those that CAUPluginAdapter
 * writes, so its DeSerialize can read the copy later.
 */
#include "hosting/au/AUStateData.h"

#include "hosting/StoredValues.h"

namespace Brisk::Audio::AUHost {

namespace {

constexpr struct {
    const char* name;
    bool (*copy)(const Serialization::IReadDataStream& from, Serialization::CMemDataObject& to,
                 const char* name);
} Values[] = {{"version", &PluginHost::CopyInt},           {"bypassed", &PluginHost::CopyBool},
              {"auId.type", &PluginHost::CopyInt},         {"auId.subType", &PluginHost::CopyInt},
              {"auId.manufacturer", &PluginHost::CopyInt}, {"chunk", &PluginHost::CopyData}};

} // namespace

bool CAUStateData::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    bool complete = true;
    for (const auto& [name, copy] : Values) {
        if (copy(stream, data_, name)) continue;
        // A full stream replaces everything, so an entry that it lacks must not linger from
        // before.
        if (!incremental) data_.Remove(name);
        complete = false;
    }
    return complete || incremental;
}

} // namespace Brisk::Audio::AUHost
