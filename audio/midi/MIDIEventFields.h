#pragma once

#include "audio/MIDIEvent.h"

// The fields of a short MIDI message. What an event is too short for reads as said below, and writing it does
// nothing.
namespace Brisk::Audio::MIDI {

enum class EMIDIEventType : int32_t { NoteOff, NoteOn, ControlChange, ProgramChange, Other };

// Other when the event has no data.
EMIDIEventType GetMIDIEventType(const IConstMIDIEvent& event);
// Keeps the channel. Other does nothing.
void SetMIDIEventType(IMIDIEvent& event, EMIDIEventType type);
// From 1 to 16; 0 when the event has no data.
int32_t GetMIDIEventChannel(const IConstMIDIEvent& event);
void SetMIDIEventChannel(IMIDIEvent& event, int32_t channel);
// The note or controller number, and the velocity or controller value: from 0 to 127, or -1.
int32_t GetMIDIEventData1(const IConstMIDIEvent& event);
void SetMIDIEventData1(IMIDIEvent& event, int32_t value);
int32_t GetMIDIEventData2(const IConstMIDIEvent& event);
void SetMIDIEventData2(IMIDIEvent& event, int32_t value);
// From 0 to 127, or -1.
int32_t GetMIDIEventProgram(const IConstMIDIEvent& event);

} // namespace Brisk::Audio::MIDI
