#pragma once

#include <AudioToolbox/AudioToolbox.h>

#include <mutex>
#include <string>
#include <vector>

struct ComponentRecord {
    ComponentDescription description;
    ComponentRoutine entry;
    // Without a length.
    std::string name;
};

// Data only, as modules with copies of this layer share it.
struct AUEventListenerObject {
    struct CEvent {
        void* object;
        AudioUnitEvent event;
        AudioUnitParameterValue value;
    };

    AUEventListenerProc listener;
    void* userData;
    CFRunLoopRef runLoop;
    std::vector<AudioUnit> units = {};

    // For the run loop.
    std::mutex lock = {};
    std::vector<CEvent> waiting = {};
};

// Calls its listeners from time to time with the events that wait for them. All on its own thread.
struct __CFRunLoop {
    virtual ~__CFRunLoop() = default;
    virtual void Add(AUEventListenerRef listener) = 0;
    virtual void Remove(AUEventListenerRef listener) = 0;
};

// Data only, as modules with copies of this layer share it.
struct ComponentInstanceRecord : ComponentRecord {
    explicit ComponentInstanceRecord(const ComponentRecord& component) : ComponentRecord(component) {}

    struct CSubscription {
        AUEventListenerRef listener;
        void* object;
        AudioUnitEvent event;
    };

    void* storage = nullptr;
    // A listener may cause the next event.
    std::recursive_mutex lock;
    std::vector<CSubscription> subscriptions;
};
