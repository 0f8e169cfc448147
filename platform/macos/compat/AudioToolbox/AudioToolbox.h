#pragma once

#include <AudioUnit/AudioUnit.h>

// The part of Apple's AudioToolbox that our own code uses, for systems that lack it: who changes a parameter
// of an Audio Unit tells all who show it.
enum AudioUnitEventType : UInt32 {
    kAudioUnitEvent_ParameterValueChange = 0,
    kAudioUnitEvent_BeginParameterChangeGesture = 1,
    kAudioUnitEvent_EndParameterChangeGesture = 2
};

struct AudioUnitParameter {
    AudioUnit mAudioUnit;
    AudioUnitParameterID mParameterID;
    AudioUnitScope mScope;
    AudioUnitElement mElement;
};

struct AudioUnitEvent {
    AudioUnitEventType mEventType;
    union {
        AudioUnitParameter mParameter;
    } mArgument;
};

typedef struct AUEventListenerObject* AUEventListenerRef;
typedef void (*AUEventListenerProc)(void* userData, void* object, const AudioUnitEvent* event,
                                    UInt64 hostTime, AudioUnitParameterValue value);

// The listener runs on the run loop, at most every 0.05 seconds, where changes of a value in a row count as
// one. Without a run loop it runs on the thread that notifies, which may be the audio thread.
OSStatus AUEventListenerCreate(AUEventListenerProc listener, void* userData, CFRunLoopRef runLoop,
                               CFStringRef mode, Float32 interval, Float32 granularity,
                               AUEventListenerRef* result);
// The listener hears of such events of the unit, along with the object.
OSStatus AUEventListenerAddEventType(AUEventListenerRef listener, void* object, const AudioUnitEvent* event);
// While the units are open that it listens to. On the thread of its run loop.
OSStatus AUListenerDispose(AUEventListenerRef listener);
// Any thread. The sender does not hear of it.
OSStatus AUEventListenerNotify(AUEventListenerRef sender, void* object, const AudioUnitEvent* event);
