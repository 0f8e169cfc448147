/*
 * Connects the slot with MIDI ports, or disconnects it, by editing the routing table in a
 * property. Each request becomes a change to a copy of the table, and ChangeRouting writes the
 * copy back if the change reports that it did something. Inputs run from a port to the slot,
 * outputs from the slot to a port.
 */
#include "datamodel/Edit.h"
#include "hosting/slot/LoadAudioPluginAction.h"

// Connections between the slot and the MIDI ports of the plug-in around.
namespace Brisk::Audio::PluginHost {

using EEnd = CMIDIRoutingTable::EEnd;

// Nothing when the property is used for something else.
std::optional<CMIDIRoutingTable> CLoadAudioPluginAction::GetRoutingTable() const {
    if (!IsRoutingReady()) return {};
    const IValue& value = routingProperty_->GetValue();
    if (const void* const table = value.GetConstInterface(CMIDIRoutingTable::ClassId))
        return *static_cast<const CMIDIRoutingTable*>(table);
    // An empty property counts as a table without connections, so that the first connection can be
    // made.
    const bool isEmpty = value.GetConstInterface(DataModel::Objects::CEmptyDynamicPropertyValue::ClassId);
    return isEmpty ? std::make_optional<CMIDIRoutingTable>() : std::nullopt;
}

// The property hears only of real changes.
template <class Change>
void CLoadAudioPluginAction::ChangeRouting(Change change) {
    std::optional<CMIDIRoutingTable> table = GetRoutingTable();
    if (table && change(*table)) DataModel::Edit(routingProperty_, *table);
}

// Calls `connect` with one port or with each.
template <class Connect>
bool ConnectPorts(const std::vector<std::string>& ports, int32_t port, Connect connect) {
    if (port >= 0) return connect(port);
    bool isAnyConnected = false;
    // The call stands before the "or", so it runs for each port even when an earlier one has
    // connected. With three ports, -1 leads to calls for 0, 1 and 2.
    for (int32_t i = 0; i < static_cast<int32_t>(ports.size()); ++i)
        isAnyConnected = connect(i) || isAnyConnected;
    return isAnyConnected;
}

void CLoadAudioPluginAction::ConnectMIDIInput(MIDIInSpec input) {
    ChangeRouting([&](CMIDIRoutingTable& table) {
        return ConnectPorts(inputPorts_, input.port, [&](int32_t port) {
            return table.Connect({EEnd::Port, port, EEnd::Slot, slotIndex_, input.channel});
        });
    });
}

void CLoadAudioPluginAction::DisconnectMIDIInput(MIDIInSpec input) {
    ChangeRouting([&](CMIDIRoutingTable& table) {
        // The port goes to the table as it is, also the -1 of the menu item "None", whereas
        // connecting goes through the ports one by one.
        return table.Disconnect({EEnd::Port, input.port, EEnd::Slot, slotIndex_, input.channel});
    });
}

void CLoadAudioPluginAction::ConnectMIDIOutput(int32_t port) {
    ChangeRouting([&](CMIDIRoutingTable& table) {
        return ConnectPorts(outputPorts_, port, [&](int32_t output) {
            return table.Connect({EEnd::Slot, slotIndex_, EEnd::Port, output, 0});
        });
    });
}

void CLoadAudioPluginAction::DisconnectMIDIOutput(int32_t port) {
    ChangeRouting([&](CMIDIRoutingTable& table) {
        return table.Disconnect({EEnd::Slot, slotIndex_, EEnd::Port, port, 0});
    });
}

} // namespace Brisk::Audio::PluginHost
