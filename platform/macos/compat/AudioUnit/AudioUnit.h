#pragma once

#include <CoreAudio/CoreAudioTypes.h>
#include <CoreFoundation/CoreFoundation.h>
#include <CoreMIDI/CoreMIDI.h>
#include <CoreServices/CoreServices.h>

// The part of Apple's Audio Unit interface that our own code uses, for systems that lack it. An Audio Unit is
// a component; the functions below send it requests. They answer 0 or one of the errors.
typedef ComponentInstance AudioUnit;
typedef UInt32 AudioUnitPropertyID;
typedef UInt32 AudioUnitScope;
typedef UInt32 AudioUnitElement;
typedef UInt32 AudioUnitParameterID;
typedef Float32 AudioUnitParameterValue;
typedef UInt32 AudioUnitRenderActionFlags;

enum : AudioUnitScope { kAudioUnitScope_Global, kAudioUnitScope_Input, kAudioUnitScope_Output };
enum : AudioUnitRenderActionFlags {
    kAudioUnitRenderAction_PreRender = 1 << 2,
    kAudioUnitRenderAction_PostRender = 1 << 3,
    kAudioUnitRenderAction_OutputIsSilence = 1 << 4,
    kAudioUnitRenderAction_PostRenderError = 1 << 8
};

enum : OSStatus {
    kAudioUnitErr_InvalidProperty = -10879,
    kAudioUnitErr_InvalidParameter = -10878,
    kAudioUnitErr_InvalidElement = -10877,
    kAudioUnitErr_NoConnection = -10876,
    kAudioUnitErr_TooManyFramesToProcess = -10874,
    kAudioUnitErr_FormatNotSupported = -10868,
    kAudioUnitErr_Uninitialized = -10867,
    kAudioUnitErr_InvalidScope = -10866,
    kAudioUnitErr_PropertyNotWritable = -10865,
    kAudioUnitErr_InvalidPropertyValue = -10851,
    kAudioUnitErr_InvalidParameterValue = -66743,
    kAudioUnitErr_Initialized = -10849
};

// What each holds is behind it.
enum : AudioUnitPropertyID {
    kAudioUnitProperty_ClassInfo = 0,              // CFPropertyListRef
    kAudioUnitProperty_MakeConnection = 1,         // AudioUnitConnection
    kAudioUnitProperty_SampleRate = 2,             // Float64
    kAudioUnitProperty_ParameterList = 3,          // AudioUnitParameterID[]
    kAudioUnitProperty_ParameterInfo = 4,          // AudioUnitParameterInfo; the element is the parameter
    kAudioUnitProperty_StreamFormat = 8,           // AudioStreamBasicDescription
    kAudioUnitProperty_ElementCount = 11,          // UInt32
    kAudioUnitProperty_Latency = 12,               // Float64, in seconds
    kAudioUnitProperty_SupportedNumChannels = 13,  // AUChannelInfo[]
    kAudioUnitProperty_MaximumFramesPerSlice = 14, // UInt32
    kAudioUnitProperty_AudioChannelLayout = 19,    // AudioChannelLayout
    kAudioUnitProperty_ParameterValueStrings = 16, // CFArrayRef of CFStringRef; the element is the parameter
    kAudioUnitProperty_TailTime = 20,              // Float64, in seconds
    kAudioUnitProperty_BypassEffect = 21,          // UInt32
    kAudioUnitProperty_LastRenderError = 22,       // OSStatus, once for each failure
    kAudioUnitProperty_SetRenderCallback = 23,     // AURenderCallbackStruct
    kAudioUnitProperty_FactoryPresets = 24,        // CFArrayRef of AUPreset*
    kAudioUnitProperty_HostCallbacks = 27,         // HostCallbackInfo
    kAudioUnitProperty_InPlaceProcessing = 29,     // UInt32
    kAudioUnitProperty_ElementName = 30,           // CFStringRef
    kAudioUnitProperty_CocoaUI = 31,               // AudioUnitCocoaViewInfo
    kAudioUnitProperty_SupportedChannelLayoutTags = 32, // AudioChannelLayoutTag[]
    kAudioUnitProperty_ParameterStringFromValue = 33,   // AudioUnitParameterStringFromValue
    kAudioUnitProperty_PresentPreset = 36,              // AUPreset
    kAudioUnitProperty_OfflineRender = 37,              // UInt32
    kAudioUnitProperty_ParameterValueFromString = 38,   // AudioUnitParameterValueFromString
    kAudioUnitProperty_MIDIOutputCallbackInfo = 47,     // CFArrayRef of CFStringRef
    kAudioUnitProperty_MIDIOutputCallback = 48,         // AUMIDIOutputCallbackStruct
    kAudioUnitProperty_ShouldAllocateBuffer = 51        // UInt32
};

enum : UInt32 {
    kAudioUnitParameterFlag_CFNameRelease = 1u << 4,
    kAudioUnitParameterFlag_HasCFNameString = 1u << 27,
    kAudioUnitParameterFlag_DisplayLogarithmic = 1u << 22,
    kAudioUnitParameterFlag_IsHighResolution = 1u << 23,
    kAudioUnitParameterFlag_ValuesHaveStrings = 1u << 21,
    kAudioUnitParameterFlag_CanRamp = 1u << 25,
    kAudioUnitParameterFlag_IsElementMeta = 1u << 29,
    kAudioUnitParameterFlag_IsReadable = 1u << 30,
    kAudioUnitParameterFlag_IsWritable = 1u << 31
};
enum AudioUnitParameterUnit : UInt32 {
    kAudioUnitParameterUnit_Generic,
    kAudioUnitParameterUnit_Indexed,
    kAudioUnitParameterUnit_Boolean,
    kAudioUnitParameterUnit_Percent,
    kAudioUnitParameterUnit_Seconds,
    kAudioUnitParameterUnit_SampleFrames,
    kAudioUnitParameterUnit_Phase,
    kAudioUnitParameterUnit_Rate,
    kAudioUnitParameterUnit_Hertz,
    kAudioUnitParameterUnit_Cents,
    kAudioUnitParameterUnit_RelativeSemiTones,
    kAudioUnitParameterUnit_MIDINoteNumber,
    kAudioUnitParameterUnit_MIDIController,
    kAudioUnitParameterUnit_Decibels,
    kAudioUnitParameterUnit_LinearGain,
    kAudioUnitParameterUnit_Degrees,
    kAudioUnitParameterUnit_EqualPowerCrossfade,
    kAudioUnitParameterUnit_MixerFaderCurve1,
    kAudioUnitParameterUnit_Pan,
    kAudioUnitParameterUnit_Meters,
    kAudioUnitParameterUnit_AbsoluteCents,
    kAudioUnitParameterUnit_Octaves,
    kAudioUnitParameterUnit_BPM,
    kAudioUnitParameterUnit_Beats,
    kAudioUnitParameterUnit_Milliseconds,
    kAudioUnitParameterUnit_Ratio,
    kAudioUnitParameterUnit_CustomUnit
};

struct AudioUnitParameterInfo {
    // Cut where it does not fit.
    char name[52];
    CFStringRef unitName;
    UInt32 clumpID;
    CFStringRef cfNameString;
    AudioUnitParameterUnit unit;
    AudioUnitParameterValue minValue;
    AudioUnitParameterValue maxValue;
    AudioUnitParameterValue defaultValue;
    UInt32 flags;
};

struct AudioUnitParameterStringFromValue {
    AudioUnitParameterID inParamID;
    // Null for the current one.
    const AudioUnitParameterValue* inValue;
    CFStringRef outString;
};

struct AudioUnitParameterValueFromString {
    AudioUnitParameterID inParamID;
    CFStringRef inString;
    AudioUnitParameterValue outValue;
};

// Numbers below 0 are presets of the user.
struct AUPreset {
    SInt32 presetNumber;
    CFStringRef presetName;
};

struct AUChannelInfo {
    SInt16 inChannels;
    SInt16 outChannels;
};

struct AudioUnitCocoaViewInfo {
    CFURLRef mCocoaAUViewBundleLocation;
    CFStringRef mCocoaAUViewClass[1];
};

struct AudioUnitConnection {
    AudioUnit sourceAudioUnit;
    UInt32 sourceOutputNumber;
    UInt32 destInputNumber;
};

typedef OSStatus (*AURenderCallback)(void* userData, AudioUnitRenderActionFlags* flags,
                                     const AudioTimeStamp* time, UInt32 bus, UInt32 frames,
                                     AudioBufferList* data);
struct AURenderCallbackStruct {
    AURenderCallback inputProc;
    void* inputProcRefCon;
};

typedef OSStatus (*AUMIDIOutputCallback)(void* userData, const AudioTimeStamp* time, UInt32 output,
                                         const MIDIPacketList* packets);
struct AUMIDIOutputCallbackStruct {
    AUMIDIOutputCallback midiOutputCallback;
    void* userData;
};

// The host may have none of these. Each fills what it is given a place for.
typedef OSStatus (*HostCallback_GetBeatAndTempo)(void* userData, Float64* beat, Float64* tempo);
typedef OSStatus (*HostCallback_GetMusicalTimeLocation)(void* userData, UInt32* samplesToNextBeat,
                                                        Float32* numerator, UInt32* denominator,
                                                        Float64* downBeat);
typedef OSStatus (*HostCallback_GetTransportState)(void* userData, Boolean* playing, Boolean* changed,
                                                   Float64* sample, Boolean* cycling, Float64* cycleStart,
                                                   Float64* cycleEnd);
typedef OSStatus (*HostCallback_GetTransportState2)(void* userData, Boolean* playing, Boolean* recording,
                                                    Boolean* changed, Float64* sample, Boolean* cycling,
                                                    Float64* cycleStart, Float64* cycleEnd);
struct HostCallbackInfo {
    void* hostUserData;
    HostCallback_GetBeatAndTempo beatAndTempoProc;
    HostCallback_GetMusicalTimeLocation musicalTimeLocationProc;
    HostCallback_GetTransportState transportStateProc;
    HostCallback_GetTransportState2 transportStateProc2;
};

enum AUParameterEventType : UInt32 { kParameterEvent_Immediate = 1, kParameterEvent_Ramped = 2 };
struct AudioUnitParameterEvent {
    AudioUnitScope scope;
    AudioUnitElement element;
    AudioUnitParameterID parameter;
    AUParameterEventType eventType;
    union {
        struct {
            SInt32 startBufferOffset;
            UInt32 durationInFrames;
            AudioUnitParameterValue startValue;
            AudioUnitParameterValue endValue;
        } ramp;
        struct {
            UInt32 bufferOffset;
            AudioUnitParameterValue value;
        } immediate;
    } eventValues;
};

typedef void (*AudioUnitPropertyListenerProc)(void* userData, AudioUnit unit, AudioUnitPropertyID property,
                                              AudioUnitScope scope, AudioUnitElement element);

OSStatus AudioUnitInitialize(AudioUnit unit);
OSStatus AudioUnitUninitialize(AudioUnit unit);
// Both results may be null.
OSStatus AudioUnitGetPropertyInfo(AudioUnit unit, AudioUnitPropertyID property, AudioUnitScope scope,
                                  AudioUnitElement element, UInt32* size, Boolean* writable);
// Objects that come with the data become the caller's.
OSStatus AudioUnitGetProperty(AudioUnit unit, AudioUnitPropertyID property, AudioUnitScope scope,
                              AudioUnitElement element, void* data, UInt32* size);
OSStatus AudioUnitSetProperty(AudioUnit unit, AudioUnitPropertyID property, AudioUnitScope scope,
                              AudioUnitElement element, const void* data, UInt32 size);
OSStatus AudioUnitAddPropertyListener(AudioUnit unit, AudioUnitPropertyID property,
                                      AudioUnitPropertyListenerProc listener, void* userData);
OSStatus AudioUnitRemovePropertyListenerWithUserData(AudioUnit unit, AudioUnitPropertyID property,
                                                     AudioUnitPropertyListenerProc listener, void* userData);
OSStatus AudioUnitGetParameter(AudioUnit unit, AudioUnitParameterID parameter, AudioUnitScope scope,
                               AudioUnitElement element, AudioUnitParameterValue* value);
OSStatus AudioUnitSetParameter(AudioUnit unit, AudioUnitParameterID parameter, AudioUnitScope scope,
                               AudioUnitElement element, AudioUnitParameterValue value, UInt32 offset);
// Audio thread, before each block that a ramp goes through. Its start is one of the block's frames, or below
// 0 when it started earlier.
OSStatus AudioUnitScheduleParameters(AudioUnit unit, const AudioUnitParameterEvent* events, UInt32 count);
OSStatus AudioUnitReset(AudioUnit unit, AudioUnitScope scope, AudioUnitElement element);
// Audio thread. Buffers without memory come back with the unit's.
OSStatus AudioUnitRender(AudioUnit unit, AudioUnitRenderActionFlags* flags, const AudioTimeStamp* time,
                         UInt32 bus, UInt32 frames, AudioBufferList* data);
// Called on the audio thread before and after each block, with flags that say which.
OSStatus AudioUnitAddRenderNotify(AudioUnit unit, AURenderCallback callback, void* userData);
OSStatus AudioUnitRemoveRenderNotify(AudioUnit unit, AURenderCallback callback, void* userData);
// Audio thread, for units that take MIDI. The offset is a frame of the next block.
OSStatus MusicDeviceMIDIEvent(AudioUnit unit, UInt32 status, UInt32 data1, UInt32 data2, UInt32 offset);
OSStatus MusicDeviceSysEx(AudioUnit unit, const UInt8* data, UInt32 length);

// The requests behind the functions. Their arguments follow the instance.
enum : SInt16 {
    kAudioUnitInitializeSelect = 1,
    kAudioUnitUninitializeSelect = 2,
    kAudioUnitGetPropertyInfoSelect = 3,
    kAudioUnitGetPropertySelect = 4,
    kAudioUnitSetPropertySelect = 5,
    kAudioUnitGetParameterSelect = 6,
    kAudioUnitSetParameterSelect = 7,
    kAudioUnitResetSelect = 9,
    kAudioUnitAddPropertyListenerSelect = 10,
    kAudioUnitRemovePropertyListenerSelect = 11, // whatever its user data
    kAudioUnitRenderSelect = 14,
    kAudioUnitAddRenderNotifySelect = 15,
    kAudioUnitRemoveRenderNotifySelect = 16,
    kAudioUnitScheduleParametersSelect = 17,
    kAudioUnitRemovePropertyListenerWithUserDataSelect = 18,
    kMusicDeviceMIDIEventSelect = 0x101,
    kMusicDeviceSysExSelect = 0x102
};
