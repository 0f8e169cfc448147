/*
 * Sizes, compares, saves and loads a table of index pairs, in which an incremental stream may
 * leave out a part without making the load fail.
 */
#include "hosting/ParamsMappingTable.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/ContainerSerializer.h"

#include <algorithm>

using Brisk::Audio::PluginHost::CParamsMappingTable;
using Brisk::DataModel::Objects::IDynamicPropertyValue;

template struct Brisk::Runtime::TStaticFactory<CParamsMappingTable, IDynamicPropertyValue>;

namespace Brisk::Audio::PluginHost {

bool CParamsMappingTable::PluginParamIndex::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool written = stream.WriteInt("pluginPropIndex", pluginPropIndex);
    // Stands left of &&, so that this index is written even when the other one failed.
    return stream.WriteInt("paramIndex", paramIndex) && written;
}

bool CParamsMappingTable::PluginParamIndex::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool read = stream.ReadInt("pluginPropIndex", pluginPropIndex);
    return (stream.ReadInt("paramIndex", paramIndex) && read) || stream.IsIncremental();
}

void CParamsMappingTable::SetCount(int32_t count) {
    const int32_t old = GetCount();
    entries_.SetSize(count, true);
    // Growing from 2 to 4 entries resets entries 2 and 3 to a pair of -1, so the result does not
    // hang on what SetSize leaves in them.
    if (count > old) std::fill(entries_.begin() + old, entries_.end(), PluginParamIndex());
}

bool CParamsMappingTable::operator==(const CParamsMappingTable& other) const {
    // With both ends given the lengths count too: a table with an extra free entry is not equal to
    // one without it.
    return std::equal(entries_.begin(), entries_.end(), other.entries_.begin(), other.entries_.end());
}

bool CParamsMappingTable::Serialize(Serialization::IWriteDataStream& stream) const {
    return stream.WriteObject("map", Serialization::TVectorSerializer<decltype(entries_)>(entries_, "m"));
}

bool CParamsMappingTable::DeSerialize(const Serialization::IReadDataStream& stream) {
    Serialization::TDynamicVectorDeSerializer<decltype(entries_)> reader(entries_, "m");
    return stream.ReadObject("map", reader) || stream.IsIncremental();
}

} // namespace Brisk::Audio::PluginHost
