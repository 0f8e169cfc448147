/*
 * Tests MIDI control from the bytes of an event up to the binding of a parameter. Event fields are
 * read from and written to the status and data bytes, a message object tells changes apart from
 * mere receptions, and a timer proxy passes its events on at a tick. A setting stores the binding,
 * and a learner copies from a message into a setting while it is enabled. Events are logged as
 * letters, c for a change and r for a reception, so an expected string states their order as well
 * as their number.
 */
#include "audio/midi/MIDICCSetting.h"
#include "audio/midi/MIDIEventFields.h"
#include "core/serialization/IncrementalMemDataObject.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

using DataModel::CEventLog;
using DataModel::Objects::EParamValueCurve;
using MIDI::EMIDIEventType;
using Serialization::CIncrementalMemDataObject;
using Serialization::CMemDataObject;

// Fills three bytes whatever the count is, so that a getter which reads past the count would
// return a plausible number instead of -1.
MIDI::CMIDIEvent Event(uint32_t byteCount, uint8_t status, uint8_t data1 = 0, uint8_t data2 = 0) {
    MIDI::CMIDIEvent event;
    event.SetByteCount(byteCount);
    const uint8_t bytes[] = {status, data1, data2};
    std::copy(std::begin(bytes), std::end(bytes), event.GetData());
    return event;
}

TEST(MIDIEventFields, AreReadAsFarAsTheEventGoes) {
    // The status byte holds the type in its upper half and the channel less one in its lower half:
    // 0x99 is a note-on for channel 10. Data bytes count with their low seven bits, so 0xFF reads
    // as 127 and 0x80 as 0. Bytes beyond the count read as -1, and without a status byte the
    // channel is 0.
    struct {
        MIDI::CMIDIEvent event;
        EMIDIEventType type;
        int32_t channel, data1, data2;
    } const cases[] = {{Event(3, 0x99, 60, 100), EMIDIEventType::NoteOn, 10, 60, 100},
                       {Event(3, 0x80, 0xFF, 0x80), EMIDIEventType::NoteOff, 1, 127, 0},
                       {Event(3, 0xBF, 74, 1), EMIDIEventType::ControlChange, 16, 74, 1},
                       {Event(2, 0xC2, 5, 9), EMIDIEventType::ProgramChange, 3, 5, -1},
                       {Event(1, 0xF8, 5, 9), EMIDIEventType::Other, 9, -1, -1},
                       {Event(0, 0x99, 60, 100), EMIDIEventType::Other, 0, -1, -1}};
    for (const auto& row : cases) {
        EXPECT_EQ(GetMIDIEventType(row.event), row.type);
        EXPECT_EQ(GetMIDIEventChannel(row.event), row.channel);
        EXPECT_EQ(GetMIDIEventData1(row.event), row.data1);
        EXPECT_EQ(GetMIDIEventProgram(row.event), row.data1);
        EXPECT_EQ(GetMIDIEventData2(row.event), row.data2);
    }
}

TEST(MIDIEventFields, AreWrittenOneByOne) {
    MIDI::CMIDIEvent event = Event(3, 0x99, 60, 100);
    // Channel 0 and the type Other cannot be put into a status byte, so both calls leave it alone.
    SetMIDIEventChannel(event, 0);
    SetMIDIEventType(event, EMIDIEventType::Other);
    EXPECT_EQ(event.GetData()[0], 0x99);
    SetMIDIEventChannel(event, 1);
    EXPECT_EQ(event.GetData()[0], 0x90);
    // Channels wrap after 16: 18 is stored as 17 & 15 = 1, the lower half of 0xC1, which reads as
    // channel 2.
    SetMIDIEventChannel(event, 18);
    SetMIDIEventType(event, EMIDIEventType::ProgramChange);
    EXPECT_EQ(event.GetData()[0], 0xC1);
    // With two bytes left, the third is out of reach: the 7 is dropped and the old 100 stays. The
    // 129 is cut to seven bits, which gives 1.
    event.SetByteCount(2);
    SetMIDIEventData1(event, 129);
    SetMIDIEventData2(event, 7);
    EXPECT_EQ(event.GetData()[1], 1);
    EXPECT_EQ(event.GetData()[2], 100);
}

TEST(MIDICCMessage, TellsChangesFromRepetitions) {
    CMIDICCMessage message, same;
    CEventLog log;
    log.Watch(message.GetValueChangedEvent(), 'c');
    log.Watch(message.GetReceivedEvent(), 'r');
    message.SetNumber(74);
    message.SetNumber(74);
    // The first call is a change and a reception, the second only a reception.
    EXPECT_EQ(log.Take(), "crr");
    same.SetNumber(74);
    message.CopyFrom(same, false);
    EXPECT_EQ(log.Take(), "r");
    // True asks for the change event even though both messages are equal.
    message.CopyFrom(same, true);
    EXPECT_EQ(log.Take(), "cr");
    same.SetChannel(3);
    same.SetValue(9);
    message.CopyFrom(same, false);
    // Channel and value both differ, yet one copy makes one change and one reception.
    EXPECT_EQ(log.Take(), "cr");
    EXPECT_EQ(message.GetChannel(), 3);
    EXPECT_EQ(message.GetValue(), 9);
}

TEST(MIDICCMessageProxy, GathersEventsForATick) {
    CMIDICCMessage message;
    System::CManualTimers timers;
    {
        CConstMIDICCMessageTimerProxy proxy(message, timers);
        CEventLog log;
        log.Watch(proxy.GetValueChangedEvent(), 'c');
        log.Watch(proxy.GetReceivedEvent(), 'r');
        EXPECT_EQ(timers.GetPeriod(), 50);
        message.SetValue(1);
        message.SetValue(2);
        // The value is read through at once; only the events wait for the timer.
        EXPECT_EQ(proxy.GetValue(), 2);
        EXPECT_EQ(log.Take(), "");
        timers.Tick(2);
        // Two messages and two ticks still give one event of each kind, with the reception first,
        // unlike the message's own order.
        EXPECT_EQ(log.Take(), "rc");
        message.SetValue(2);
        proxy.SetRefreshTime(20);
        EXPECT_EQ(timers.GetPeriod(), 20);
        timers.Tick();
        EXPECT_EQ(log.Take(), "r");
    }
    // The proxy has given up its timer. The message outlives it, so a connection left behind would
    // be called by the SetValue below.
    EXPECT_EQ(timers.GetPeriod(), -1);
    message.SetValue(3);
}

TEST(MIDICCMessageProxyThreads, TheLastMessageArrives) {
    CMIDICCMessage message;
    System::CManualTimers timers;
    // Declared outside the block because the proxy may be destroyed while this thread is still
    // inside its last SetValue. The join comes after that, but before the message goes.
    std::thread audio;
    int32_t seen = 0;
    {
        CConstMIDICCMessageTimerProxy proxy(message, timers);
        System::CCall listener([&] { seen = proxy.GetValue(); });
        proxy.GetValueChangedEvent().Connect(listener);
        audio = std::thread([&] {
            for (int32_t i = 1; i <= 5000; ++i)
                message.SetValue(i);
        });
        // Values in between may be skipped, but the last may not: without it this loop would not
        // end. The listener runs inside Tick, so seen stays on this thread.
        while (seen != 5000)
            timers.Tick();
    }
    audio.join();
}

// All values differ from those of a new setting.
void Fill(CMIDICCSetting& setting) {
    setting.SetChannel(3);
    setting.SetNumber(74);
    setting.SetMIDIEnabled(true);
    setting.SetAutomationEnabled(true);
    setting.SetCurve(EParamValueCurve::SquareRoot);
    setting.SetMin(-1.5);
    setting.SetMax(2.5);
    setting.SetType(EMIDICCSettingType::Note);
}

void ExpectFilled(const IMIDICCSetting& setting) {
    EXPECT_EQ(setting.GetChannel(), 3);
    EXPECT_EQ(setting.GetNumber(), 74);
    EXPECT_TRUE(setting.IsMIDIEnabled());
    EXPECT_TRUE(setting.IsAutomationEnabled());
    EXPECT_EQ(setting.GetCurve(), EParamValueCurve::SquareRoot);
    EXPECT_EQ(setting.GetMin(), -1.5);
    EXPECT_EQ(setting.GetMax(), 2.5);
    EXPECT_EQ(setting.GetType(), EMIDICCSettingType::Note);
}

TEST(MIDICCSetting, KeepsItsValuesInCopiesAndStreams) {
    CMIDICCSetting setting;
    CEventLog log;
    log.Watch(setting.GetChangeEvent(), 'c');
    Fill(setting);
    Fill(setting);
    // One event for each of the eight setters. The second Fill finds every value in place and
    // causes none.
    EXPECT_EQ(log.Take(), "cccccccc");
    ExpectFilled(CMIDICCSetting(setting));
    // The cast selects the constructor that takes the interface, not the copy constructor.
    ExpectFilled(CMIDICCSetting(static_cast<const IMIDICCSetting&>(setting)));

    CMemDataObject stream;
    ASSERT_TRUE(setting.Serialize(stream));
    EXPECT_TRUE(setting.DeSerialize(stream));
    EXPECT_EQ(log.Take(), "") << "nothing changed";
    CMIDICCSetting read;
    CEventLog readLog;
    readLog.Watch(read.GetChangeEvent(), 'c');
    EXPECT_TRUE(read.DeSerialize(stream));
    // Reading changes eight values but tells of them once, unlike the setters.
    EXPECT_EQ(readLog.Take(), "c");
    ExpectFilled(read);
    read = CMIDICCSetting();
    // Assignment replaces the values without an event.
    EXPECT_EQ(readLog.Take(), "");
    EXPECT_EQ(read.GetNumber(), 0);

    // 13 stands for a curve without a name. Serialize then leaves out "curve" and returns false,
    // but still writes the other values.
    setting.SetCurve(static_cast<EParamValueCurve>(13));
    CMemDataObject nameless;
    EXPECT_FALSE(setting.Serialize(nameless));
    EXPECT_FALSE(nameless.HasValue("curve"));
    EXPECT_TRUE(nameless.HasValue("type"));
}

TEST(MIDICCSetting, ReadsWhatOlderVersionsStored) {
    // The stored type counts from version 2 on. Before that it is ignored, so "Note" comes out as
    // CC.
    struct {
        int32_t version;
        EMIDICCSettingType type;
    } const cases[] = {
        {0, EMIDICCSettingType::CC}, {1, EMIDICCSettingType::CC}, {2, EMIDICCSettingType::Note}};
    for (const auto& row : cases) {
        CMemDataObject stream;
        stream.WriteInt("version", row.version);
        stream.WriteInt("channel", 1);
        stream.WriteInt("number", 2);
        stream.WriteBool("enabled", true);
        stream.WriteString("curve", "Exp3");
        stream.WriteDouble("min", 0);
        stream.WriteDouble("max", 1);
        stream.WriteString("type", "Note");
        CInputMIDICCSetting setting;
        // Moved away from the default, so that a return to it can be told from a value left
        // untouched. The stream has no automation flag.
        setting.SetAutomationEnabled(false);
        EXPECT_TRUE(setting.DeSerialize(stream));
        EXPECT_TRUE(setting.IsMIDIEnabled());
        EXPECT_TRUE(setting.IsAutomationEnabled()) << "as it was built";
        EXPECT_EQ(setting.GetCurve(), EParamValueCurve::Exp3);
        EXPECT_EQ(setting.GetType(), row.type);
    }
}

TEST(MIDICCSetting, KeepsWhatADamagedStreamLacks) {
    CMIDICCSetting setting;
    Fill(setting);
    CMemDataObject stream;
    setting.Serialize(stream);
    stream.WriteString("curve", "square root");
    stream.WriteString("type", "cc");
    stream.Remove("min");
    stream.WriteDouble("max", 9);
    // Each value is treated by itself. The unknown curve name gives Linear, the unknown type and
    // the missing minimum leave what was there, and the maximum of 9 is still read, although the
    // result is false.
    EXPECT_FALSE(setting.DeSerialize(stream));
    EXPECT_EQ(setting.GetCurve(), EParamValueCurve::Linear);
    EXPECT_EQ(setting.GetType(), EMIDICCSettingType::Note);
    EXPECT_EQ(setting.GetMin(), -1.5);
    EXPECT_EQ(setting.GetMax(), 9);
}

TEST(MIDICCSetting, UndoChangesOnlyWhatDiffers) {
    CMIDICCSetting setting;
    Fill(setting);
    CIncrementalMemDataObject before, after(&before), difference;
    setting.Serialize(before);
    setting.SetNumber(1);
    setting.Serialize(after);
    // The order sets the direction: this is the way from after back to before, which turns number
    // 1 into 74 again.
    ASSERT_TRUE(difference.SetDifference(after, before));
    EXPECT_TRUE(setting.DeSerialize(difference));
    ExpectFilled(setting);
}

TEST(MIDILearner, BindsWhileItLearns) {
    CMIDICCMessage message;
    CMIDICCSetting setting;
    {
        CMIDILearner learner(message, setting, false);
        message.SetNumber(7);
        EXPECT_EQ(setting.GetNumber(), 0);
        learner.Enable(true);
        // Filled apart and copied in one go, so that the learner gets channel and number in a
        // single message.
        CMIDICCMessage received;
        received.SetChannel(3);
        received.SetNumber(74);
        message.CopyFrom(received, false);
        EXPECT_EQ(setting.GetNumber(), 74);
        EXPECT_EQ(setting.GetChannel(), 3);
    }
    // The learner is gone, so the setting no longer follows the message.
    message.SetNumber(8);
    EXPECT_EQ(setting.GetNumber(), 74);
}

} // namespace
} // namespace Brisk::Audio::Plugin
