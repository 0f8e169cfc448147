/*
 * Checks the tables that a host keeps beside its plug-ins, one for parameters and one for MIDI
 * connections, and the buffer that collects MIDI events. Both tables are property values, so
 * Restore can take them through storage and the object factory, and IsEqual judges the result. The
 * remaining tests cover what a table does with duplicates, patterns, changed sizes and incomplete
 * streams, and what the buffer does when it is full.
 */
#include "audio/BufferMIDITarget.h"
#include "core/runtime/ObjectFactory.h"
#include "hosting/MIDIRoutingTable.h"
#include "hosting/ParamsMappingTable.h"
#include "tests/core/serialization/TestStreams.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::PluginHost {
namespace {

using DataModel::Objects::CEmptyDynamicPropertyValue;
using DataModel::Objects::IDynamicPropertyValue;
using Serialization::CMemDataObject;
using Serialization::CTestStream;
using testing::ElementsAre;

// Stores the value and has the object factory make it again.
std::unique_ptr<IDynamicPropertyValue> Restore(const IDynamicPropertyValue& value) {
    // Only the type id says what to create, so this also proves that the type is registered with
    // the factory under the id it reports.
    CMemDataObject stream;
    EXPECT_TRUE(value.Serialize(stream));
    std::unique_ptr<IDynamicPropertyValue> restored(
        Runtime::CreateObject<IDynamicPropertyValue>(value.GetTypeId()));
    EXPECT_TRUE(restored && restored->DeSerialize(stream));
    return restored;
}

TEST(ParamsMappingTable, IsStoredAndCompared) {
    CParamsMappingTable table;
    EXPECT_TRUE(Restore(table)->IsEqual(table));
    table.SetCount(2);
    table[0] = {2, 5};
    EXPECT_FALSE(table[0].IsFree());
    EXPECT_TRUE(table[1].IsFree());
    EXPECT_EQ(ToText(table), R"(<?xml version="1.0" encoding="UTF-8"?><R><map mCount="2">)"
                             R"(<m0 pluginPropIndex="2" paramIndex="5"/>)"
                             R"(<m1 pluginPropIndex="-1" paramIndex="-1"/></map></R>)");
    EXPECT_TRUE(Restore(table)->IsEqual(table));

    const std::unique_ptr<IDynamicPropertyValue> copy(table.Clone());
    // The entries are the same but in other places, and the position of an entry counts in the
    // comparison.
    std::swap(table[0], table[1]);
    EXPECT_FALSE(table.IsEqual(*copy));
    EXPECT_FALSE(table.IsEqual(CEmptyDynamicPropertyValue()));
    // Old entries do not come back.
    table.SetCount(1);
    table.SetCount(2);
    EXPECT_TRUE(table[1].IsFree());
}

TEST(ParamsMappingTable, TakesTheStoredCount) {
    // The table has 4 entries before it reads, so a stored count of 3 has to shrink it and 5 has
    // to enlarge it. The last stored entry is filled to show that the end arrives too.
    for (const int32_t count : {3, 5}) {
        CParamsMappingTable stored, table;
        stored.SetCount(count);
        stored[count - 1] = {1, 1};
        table.SetCount(4);
        CMemDataObject stream;
        stored.Serialize(stream);
        EXPECT_TRUE(table.DeSerialize(stream));
        EXPECT_TRUE(table.IsEqual(stored)) << count;
    }
    CParamsMappingTable table;
    // An empty stream is an error when it should be complete, and no change when it is
    // incremental.
    EXPECT_FALSE(table.DeSerialize(CTestStream(false)));
    EXPECT_TRUE(table.DeSerialize(CTestStream(true)));
}

using MIDIConnection = CMIDIRoutingTable::MIDIConnection;

// The five numbers are source type, source index, destination type, destination index and channel,
// where channel 0 means all. Connecting channel 0 replaces channels 3 and 4 of the same route, and
// connecting channel 5 afterwards replaces the 0.
TEST(MIDIRoutingTable, AllChannelsAndSingleOnesReplaceEachOther) {
    CMIDIRoutingTable table;
    EXPECT_TRUE(table.Connect({0, 0, 1, 2, 3}));
    EXPECT_TRUE(table.Connect({0, 0, 1, 2, 4}));
    EXPECT_FALSE(table.Connect({0, 0, 1, 2, 3}));
    // An index of -1 belongs to patterns for searching and cannot be connected.
    EXPECT_FALSE(table.Connect({0, -1, 1, 2, 3}));
    EXPECT_EQ(table.GetConnections().size(), 2u);
    EXPECT_TRUE(table.Connect({0, 0, 1, 2, 0}));
    EXPECT_THAT(table.GetConnections(), ElementsAre(MIDIConnection(0, 0, 1, 2, 0)));
    EXPECT_TRUE(table.Connect({0, 0, 1, 2, 5}));
    EXPECT_THAT(table.GetConnections(), ElementsAre(MIDIConnection(0, 0, 1, 2, 5)));
}

TEST(MIDIRoutingTable, FindsAndRemovesByPattern) {
    CMIDIRoutingTable table;
    const MIDIConnection sorted[] = {{0, 0, 1, 2, 1}, {0, 0, 1, 3, 2}, {0, 1, 1, 2, 0}, {1, 2, 0, 0, 0}};
    // Connects in mixed order, because the table has to keep its connections sorted by itself.
    for (const int i : {3, 1, 0, 2})
        EXPECT_TRUE(table.Connect(sorted[i]));
    EXPECT_THAT(table.GetConnections(), testing::ElementsAreArray(sorted));

    const auto& all = table.GetConnections();
    // As a pattern, -1 stands for any source index and channel 0 for any channel. It matches
    // entries 0 and 2 but not entry 1, which leads to destination 3.
    const MIDIConnection toSlot2(0, -1, 1, 2, 0);
    const auto first = CMIDIRoutingTable::Find(all.begin(), all.end(), toSlot2);
    EXPECT_EQ(first - all.begin(), 0);
    EXPECT_EQ(CMIDIRoutingTable::Find(first + 1, all.end(), toSlot2) - all.begin(), 2);
    // Channel 7 matches only itself, so not even the connection for all channels is found.
    EXPECT_EQ(CMIDIRoutingTable::Find(all.begin(), all.end(), {0, -1, 1, 2, 7}), all.end());
    // Removes both matches in one call, so the second call finds nothing left.
    EXPECT_TRUE(table.Disconnect(toSlot2));
    EXPECT_FALSE(table.Disconnect(toSlot2));
    EXPECT_THAT(all, ElementsAre(sorted[1], sorted[3]));
}

TEST(MIDIRoutingTable, IsStored) {
    CMIDIRoutingTable table;
    table.Connect({0, 1, 1, 2, 3});
    EXPECT_EQ(ToText(table), R"(<?xml version="1.0" encoding="UTF-8"?><R><connections cCount="1">)"
                             R"(<c0 sourceType="0" sourceIndex="1" destinationType="1")"
                             R"( destinationIndex="2" channel="3"/></connections></R>)");
    CMemDataObject stream;
    table.Serialize(stream);
    // These two come after the table was stored, so reading must replace the contents rather than
    // add to them.
    table.Connect({0, 0, 1, 2, 3});
    table.Connect({0, 2, 1, 2, 3});
    EXPECT_TRUE(Restore(table)->IsEqual(table));
    EXPECT_TRUE(table.DeSerialize(stream));
    EXPECT_THAT(table.GetConnections(), ElementsAre(MIDIConnection(0, 1, 1, 2, 3)));
    // A failed reading leaves one connection in the table.
    EXPECT_FALSE(table.DeSerialize(CTestStream(false)));
    EXPECT_EQ(table.GetConnections().size(), 1u);
}

TEST(BufferMIDITarget, KeepsWhatFits) {
    MIDI::CBufferMIDITarget target(10);
    MIDI::CBufferMIDITarget source(10);
    MIDI::CMIDIEvent event;
    for (int i = 0; i < 6; ++i) {
        // Numbers the events from 0 to 5 so that the last check can tell which of them were kept.
        event.GetData()[1] = static_cast<uint8_t>(i);
        EXPECT_TRUE(source.SendEvent(event));
    }
    EXPECT_TRUE(target.SendEvents(source.GetEvents()));
    // Only 4 of these 6 events fit after the first 6. They are kept although the call reports
    // failure, so place 9 holds event 9 - 6 = 3.
    EXPECT_FALSE(target.SendEvents(source.GetEvents()));
    EXPECT_FALSE(target.SendEvent(event));
    ASSERT_EQ(target.GetEvents().GetCount(), 10);
    EXPECT_EQ(target.GetEvents().GetAt(9).GetData()[1], 3);
    target.Clear();
    EXPECT_TRUE(target.SendEvent(event));
}

} // namespace
} // namespace Brisk::Audio::PluginHost
