#include "hosting/MIDIRoutingTable.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/ContainerSerializer.h"

#include <algorithm>
#include <tuple>

using Brisk::Audio::PluginHost::CMIDIRoutingTable;
using Brisk::DataModel::Objects::IDynamicPropertyValue;

template struct Brisk::Runtime::TStaticFactory<CMIDIRoutingTable, IDynamicPropertyValue>;

namespace Brisk::Audio::PluginHost {

namespace {

using MIDIConnection = CMIDIRoutingTable::MIDIConnection;

struct {
    const char* name;
    int32_t MIDIConnection::*field;
} const Fields[] = {{"sourceType", &MIDIConnection::sourceType},
                    {"sourceIndex", &MIDIConnection::sourceIndex},
                    {"destinationType", &MIDIConnection::destinationType},
                    {"destinationIndex", &MIDIConnection::destinationIndex},
                    {"channel", &MIDIConnection::channel}};

auto GetEnds(const MIDIConnection& c) {
    return std::tie(c.sourceType, c.sourceIndex, c.destinationType, c.destinationIndex);
}

bool Matches(const MIDIConnection& connection, const MIDIConnection& pattern) {
    return std::all_of(std::begin(Fields), std::end(Fields), [&](const auto& entry) {
        const int32_t wanted = pattern.*entry.field;
        const int32_t any = entry.field == &MIDIConnection::channel ? 0 : -1;
        return wanted == any || wanted == connection.*entry.field;
    });
}

} // namespace

bool MIDIConnection::operator==(const MIDIConnection& other) const {
    return GetEnds(*this) == GetEnds(other) && channel == other.channel;
}

bool MIDIConnection::operator<(const MIDIConnection& other) const {
    return std::pair(GetEnds(*this), channel) < std::pair(GetEnds(other), other.channel);
}

bool MIDIConnection::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = true;
    for (const auto& entry : Fields)
        written &= stream.WriteInt(entry.name, this->*entry.field);
    return written;
}

bool MIDIConnection::DeSerialize(const Serialization::IReadDataStream& stream) {
    bool read = true;
    for (const auto& entry : Fields)
        read &= stream.ReadInt(entry.name, this->*entry.field);
    return read || stream.IsIncremental();
}

bool CMIDIRoutingTable::Connect(const MIDIConnection& connection) {
    const bool isComplete = std::all_of(std::begin(Fields), std::end(Fields),
                                        [&](const auto& entry) { return connection.*entry.field >= 0; });
    if (!isComplete || std::binary_search(connections_.begin(), connections_.end(), connection)) return false;

    const auto isReplaced = [&](const MIDIConnection& other) {
        return GetEnds(other) == GetEnds(connection) && (connection.channel == 0 || other.channel == 0);
    };
    connections_.erase(std::remove_if(connections_.begin(), connections_.end(), isReplaced),
                       connections_.end());
    connections_.push_back(connection);
    Sort();
    return true;
}

bool CMIDIRoutingTable::Disconnect(const MIDIConnection& pattern) {
    const auto matches = [&](const MIDIConnection& connection) { return Matches(connection, pattern); };
    const auto removed = std::remove_if(connections_.begin(), connections_.end(), matches);
    const bool changed = removed != connections_.end();
    connections_.erase(removed, connections_.end());
    return changed;
}

CMIDIRoutingTable::Connections::const_iterator CMIDIRoutingTable::Find(Connections::const_iterator first,
                                                                       Connections::const_iterator end,
                                                                       const MIDIConnection& pattern) {
    return std::find_if(first, end,
                        [&](const MIDIConnection& connection) { return Matches(connection, pattern); });
}

void CMIDIRoutingTable::Sort() {
    std::sort(connections_.begin(), connections_.end());
    connections_.erase(std::unique(connections_.begin(), connections_.end()), connections_.end());
}

bool CMIDIRoutingTable::Serialize(Serialization::IWriteDataStream& stream) const {
    return stream.WriteObject("connections",
                              Serialization::TStdContainerSerializer<Connections>(connections_, "c"));
}

bool CMIDIRoutingTable::DeSerialize(const Serialization::IReadDataStream& stream) {
    Serialization::TStdContainerDeSerializer<MIDIConnection, Connections> reader(connections_, "c");
    const bool read = stream.ReadObject("connections", reader);
    Sort();
    return read || stream.IsIncremental();
}

} // namespace Brisk::Audio::PluginHost
