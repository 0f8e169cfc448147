#pragma once

#include <AudioToolbox/AudioToolbox.h>

#include <mutex>
#include <vector>

struct ComponentRecord {
    ComponentDescription description;
    ComponentRoutine entry;
};

struct AUEventListenerObject {
    AUEventListenerProc listener;
    void* userData;
    std::vector<AudioUnit> units;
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
