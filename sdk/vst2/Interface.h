#pragma once

#include <cstdint>

// VST 2.4 as a plug-in and its host see each other. The plug-in hands out a record with its functions, the
// host one function; through them both send numbered requests. What a request does not use is 0, and so is
// the answer to a request that the other side does not know.
//
// Texts go into buffers of the asking side.

struct AEffect;
struct ERect;

using VstRequest = intptr_t (*)(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr,
                                float opt);
// The host's function. The effect is null until the plug-in has one.
using audioMasterCallback = VstRequest;

using VstProcess = void (*)(AEffect* effect, float** inputs, float** outputs, int32_t frames);

// One instance. It belongs to the plug-in and lives until effClose.
struct AEffect {
    int32_t magic; // kEffectMagic
    VstRequest dispatcher;
    // Adds to the outputs instead of writing them. Obsolete.
    VstProcess process;
    // Any thread. Values are from 0 to 1.
    void (*setParameter)(AEffect* effect, int32_t index, float value);
    float (*getParameter)(AEffect* effect, int32_t index);
    int32_t numPrograms;
    int32_t numParams;
    int32_t numInputs;
    int32_t numOutputs;
    int32_t flags;
    // For the host.
    intptr_t resvd1;
    intptr_t resvd2;
    // The latency in samples.
    int32_t initialDelay;
    int32_t reserved[2];
    float ioRatio;
    // For the plug-in.
    void* object;
    void* user;
    int32_t uniqueID;
    int32_t version;
    // Audio thread.
    VstProcess processReplacing;
    void (*processDoubleReplacing)(AEffect* effect, double** inputs, double** outputs, int32_t frames);
    char future[56];
};

// Four characters as a number, the first one in the highest byte.
constexpr int32_t VstFourCC(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 0; i < 4; ++i)
        code = code << 8 | static_cast<uint8_t>(text[i]);
    return static_cast<int32_t>(code);
}

constexpr int32_t kEffectMagic = VstFourCC("VstP");
constexpr int32_t kVstVersion = 2400;

enum VstAEffectFlags : int32_t {
    effFlagsHasEditor = 1 << 0,
    effFlagsCanReplacing = 1 << 4,
    // The state is a chunk, not the values of the parameters.
    effFlagsProgramChunks = 1 << 5,
    effFlagsIsSynth = 1 << 8
};

// From the host to the plug-in.
enum VstEffectOpcodes : int32_t {
    effOpen = 0,
    effClose = 1,
    effSetProgram = 2, // value
    effGetProgram = 3,
    effSetProgramName = 4, // ptr: text
    effGetProgramName = 5, // ptr: 24 characters
    // index, ptr: 24 characters
    effGetParamLabel = 6,
    effGetParamDisplay = 7,
    effGetParamName = 8,
    effSetSampleRate = 10, // opt
    effSetBlockSize = 11,  // value
    effMainsChanged = 12,  // value: whether the plug-in is switched on
    effEditGetRect = 13,   // ptr: ERect**
    effEditOpen = 14,      // ptr: the parent window
    effEditClose = 15,
    effEditIdle = 19,
    effGetChunk = 23,              // ptr: void**, index: 1 for the program only; gives the size
    effSetChunk = 24,              // ptr, value: the size, index as above
    effProcessEvents = 25,         // ptr: VstEvents*, for the next block
    effCanBeAutomated = 26,        // index
    effGetProgramNameIndexed = 29, // index, value: category, ptr: 24 characters
    effGetInputProperties = 33,    // index, ptr: VstPinProperties*
    effGetOutputProperties = 34,
    effGetPlugCategory = 35,
    effSetSpeakerArrangement = 42, // value: VstSpeakerArrangement* of the inputs, ptr: of the outputs
    effSetBypass = 44,             // value
    effGetEffectName = 45,         // ptr: 32 characters
    effGetVendorString = 47,       // ptr: 64 characters
    effGetProductString = 48,      // ptr: 64 characters
    effGetVendorVersion = 49,
    effCanDo = 51, // ptr: text; 1 yes, 0 unknown
    // In samples; 0 when not reported, 1 for none.
    effGetTailSize = 52,
    effIdle = 53,
    effGetVstVersion = 58,
    effEditKeyDown = 59, // index: character, value: virtual key, opt: modifiers
    effEditKeyUp = 60,
    effSetEditKnobMode = 61,    // value
    effShellGetNextPlugin = 70, // ptr: name; gives the id, 0 at the end
    effGetNumMidiInputChannels = 78,
    effGetNumMidiOutputChannels = 79
};

// From the plug-in to the host.
enum VstHostOpcodes : int32_t {
    audioMasterAutomate = 0, // index, opt: the value that the user gave to the parameter
    audioMasterVersion = 1,
    // Which plug-in of a shell is to be made.
    audioMasterCurrentId = 2,
    audioMasterIdle = 3,
    audioMasterWantMidi = 6,       // value: 1
    audioMasterGetTime = 7,        // value: the wanted fields; gives a VstTimeInfo* or null
    audioMasterProcessEvents = 8,  // ptr: VstEvents*
    audioMasterIOChanged = 13,     // channel counts or latency changed
    audioMasterSizeWindow = 15,    // index: width, value: height
    audioMasterGetSampleRate = 16, // in Hz
    audioMasterGetBlockSize = 17,
    audioMasterGetCurrentProcessLevel = 23,
    audioMasterGetAutomationState = 24,
    audioMasterGetVendorString = 32,  // ptr: 64 characters
    audioMasterGetProductString = 33, // ptr: 64 characters
    audioMasterGetVendorVersion = 34,
    audioMasterCanDo = 37, // ptr: text
    audioMasterGetLanguage = 38,
    audioMasterGetDirectory = 41,
    audioMasterUpdateDisplay = 42,
    // Around the user's work on a parameter. index
    audioMasterBeginEdit = 43,
    audioMasterEndEdit = 44,
    audioMasterOpenFileSelector = 45
};

constexpr int32_t kVstLangEnglish = 1;

// What the calling thread does.
enum VstProcessLevels : int32_t {
    kVstProcessLevelUnknown,
    kVstProcessLevelUser,
    kVstProcessLevelRealtime,
    kVstProcessLevelPrefetch,
    kVstProcessLevelOffline
};

enum VstPlugCategory : int32_t {
    kPlugCategUnknown,
    kPlugCategEffect,
    kPlugCategSynth,
    kPlugCategAnalysis,
    kPlugCategMastering,
    kPlugCategSpacializer,
    kPlugCategRoomFx,
    kPlugSurroundFx,
    kPlugCategRestoration,
    kPlugCategOfflineProcess,
    kPlugCategShell,
    kPlugCategGenerator
};

// The editor's area in pixels.
struct ERect {
    int16_t top;
    int16_t left;
    int16_t bottom;
    int16_t right;
};

enum VstEventTypes : int32_t { kVstMidiType = 1 };

// The head of every event; its own data follow.
struct VstEvent {
    int32_t type;
    int32_t byteSize;
    // From the start of the block.
    int32_t deltaFrames;
    int32_t flags;
    char data[16];
};

struct VstMidiEvent {
    int32_t type;
    int32_t byteSize;
    int32_t deltaFrames;
    int32_t flags;
    int32_t noteLength;
    int32_t noteOffset;
    uint8_t midiData[4];
    int8_t detune;
    uint8_t noteOffVelocity;
    uint8_t reserved[2];
};

// As many events as it says.
struct VstEvents {
    int32_t numEvents;
    intptr_t reserved;
    VstEvent* events[2];
};

struct VstTimeInfo {
    double samplePos;
    double sampleRate;
    double nanoSeconds;
    // Positions in quarter notes.
    double ppqPos;
    double tempo;
    double barStartPos;
    double cycleStartPos;
    double cycleEndPos;
    int32_t timeSigNumerator;
    int32_t timeSigDenominator;
    // In 1/80 frames.
    int32_t smpteOffset;
    int32_t smpteFrameRate;
    int32_t samplesToNextClock;
    int32_t flags;
};

// What the transport does, and which fields are valid.
enum VstTimeInfoFlags : int32_t {
    kVstTransportChanged = 1 << 0,
    kVstTransportPlaying = 1 << 1,
    kVstTransportCycleActive = 1 << 2,
    kVstTransportRecording = 1 << 3,
    kVstNanosValid = 1 << 8,
    kVstPpqPosValid = 1 << 9,
    kVstTempoValid = 1 << 10,
    kVstBarsValid = 1 << 11,
    kVstCyclePosValid = 1 << 12,
    kVstTimeSigValid = 1 << 13,
    kVstSmpteValid = 1 << 14,
    kVstClockValid = 1 << 15
};

enum VstSmpteFrameRate : int32_t {
    kVstSmpte24fps = 0,
    kVstSmpte25fps = 1,
    kVstSmpte2997fps = 2,
    kVstSmpte30fps = 3,
    kVstSmpte2997dfps = 4,
    kVstSmpte30dfps = 5,
    kVstSmpteFilm16mm = 6,
    kVstSmpteFilm35mm = 7,
    kVstSmpte239fps = 10,
    kVstSmpte249fps = 11,
    kVstSmpte599fps = 12,
    kVstSmpte60fps = 13
};

enum VstSpeakerArrangementType : int32_t {
    kSpeakerArrUserDefined = -2,
    kSpeakerArrEmpty = -1,
    kSpeakerArrMono = 0,
    kSpeakerArrStereo = 1
};

constexpr int32_t kSpeakerUndefined = 0x7fffffff;

struct VstSpeakerProperties {
    float azimuth;
    float elevation;
    float radius;
    float reserved;
    char name[64];
    int32_t type;
    char future[28];
};

// Has room for at least 8 speakers, and for more when there are more channels.
struct VstSpeakerArrangement {
    int32_t type;
    int32_t numChannels;
    VstSpeakerProperties speakers[8];
};

enum VstPinPropertiesFlags : int32_t {
    kVstPinIsActive = 1 << 0,
    // The first one of a pair.
    kVstPinIsStereo = 1 << 1,
    // The arrangement type is valid.
    kVstPinUseSpeaker = 1 << 2
};

// One input or output channel.
struct VstPinProperties {
    char label[64];
    int32_t flags;
    int32_t arrangementType;
    char shortLabel[8];
    char future[48];
};

static_assert(sizeof(void*) != 8 || sizeof(AEffect) == 192);
static_assert(sizeof(VstEvent) == 32 && sizeof(VstMidiEvent) == 32);
static_assert(sizeof(VstTimeInfo) == 88);
static_assert(sizeof(VstSpeakerArrangement) == 904 && sizeof(VstPinProperties) == 128);
