#pragma once

#include "hosting/PropertyValue.h"

#include <vector>

namespace Brisk::Audio::PluginHost {

// Which MIDI ports of the plug-in are connected to which of its slots with hosted plug-ins. A custom property
// of the skin holds the table; whoever changes it sets a changed copy. GUI thread.
class CMIDIRoutingTable : public TPropertyValue<CMIDIRoutingTable> {
public:
    static constexpr const char* ClassId = "{8AEA2701-2745-4DF5-A676-A38410DC2723}";

    // Ends of a connection.
    enum EEnd : int32_t { Port = 0, Slot = 1 };

    // As a pattern it stands for all connections that agree with it, where -1 fits any end and channel 0 any
    // channel.
    struct MIDIConnection : public virtual Serialization::ISerializable {
        MIDIConnection() = default;
        MIDIConnection(int32_t fromType, int32_t from, int32_t toType, int32_t to, int32_t midiChannel)
            : sourceType(fromType),
              sourceIndex(from),
              destinationType(toType),
              destinationIndex(to),
              channel(midiChannel) {}

        bool operator==(const MIDIConnection& other) const;
        bool operator<(const MIDIConnection& other) const;
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

        int32_t sourceType = -1;
        int32_t sourceIndex = -1;
        int32_t destinationType = -1;
        int32_t destinationIndex = -1;
        // From 1 to 16, or 0 for all.
        int32_t channel = 0;
    };

    // Sorted, each only once.
    using Connections = std::vector<MIDIConnection>;
    const Connections& GetConnections() const { return connections_; }

    // All channels and single ones replace each other between the same ends. False when there is such a
    // connection already, or when it lacks an end.
    bool Connect(const MIDIConnection& connection);
    // False when there was none.
    bool Disconnect(const MIDIConnection& pattern);
    static Connections::const_iterator Find(Connections::const_iterator first,
                                            Connections::const_iterator end, const MIDIConnection& pattern);

    bool operator==(const CMIDIRoutingTable& other) const { return connections_ == other.connections_; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    void Sort();

    Connections connections_;
};

} // namespace Brisk::Audio::PluginHost
