#include "platform/macos/compat/ComponentObjects.h"

#include <algorithm>

namespace {

bool IsSame(const AudioUnitEvent& a, const AudioUnitEvent& b) {
    const AudioUnitParameter& x = a.mArgument.mParameter;
    const AudioUnitParameter& y = b.mArgument.mParameter;
    return a.mEventType == b.mEventType && x.mParameterID == y.mParameterID && x.mScope == y.mScope &&
           x.mElement == y.mElement;
}

void Post(AUEventListenerObject& listener, const AUEventListenerObject::CEvent& event) {
    const std::lock_guard guard(listener.lock);
    auto& waiting = listener.waiting;
    if (!waiting.empty() && event.event.mEventType == kAudioUnitEvent_ParameterValueChange &&
        waiting.back().object == event.object && IsSame(waiting.back().event, event.event))
        waiting.pop_back();
    waiting.push_back(event);
}

} // namespace

OSStatus AUEventListenerCreate(AUEventListenerProc listener, void* userData, CFRunLoopRef runLoop,
                               CFStringRef, Float32, Float32, AUEventListenerRef* result) {
    *result = new AUEventListenerObject{listener, userData, runLoop};
    if (runLoop) {
        // Enough for the audio thread.
        (*result)->waiting.reserve(64);
        runLoop->Add(*result);
    }
    return noErr;
}

OSStatus AUEventListenerAddEventType(AUEventListenerRef listener, void* object, const AudioUnitEvent* event) {
    const AudioUnit unit = event->mArgument.mParameter.mAudioUnit;
    const std::lock_guard guard(unit->lock);
    unit->subscriptions.push_back({listener, object, *event});
    listener->units.push_back(unit);
    return noErr;
}

OSStatus AUListenerDispose(AUEventListenerRef listener) {
    if (listener->runLoop) listener->runLoop->Remove(listener);
    for (const AudioUnit unit : listener->units) {
        const std::lock_guard guard(unit->lock);
        auto& all = unit->subscriptions;
        all.erase(std::remove_if(all.begin(), all.end(),
                                 [=](const auto& subscription) { return subscription.listener == listener; }),
                  all.end());
    }
    delete listener;
    return noErr;
}

OSStatus AUEventListenerNotify(AUEventListenerRef sender, void*, const AudioUnitEvent* event) {
    const AudioUnitParameter& parameter = event->mArgument.mParameter;
    const AudioUnit unit = parameter.mAudioUnit;
    const std::lock_guard guard(unit->lock);
    for (const auto& [listener, object, expected] : unit->subscriptions) {
        if (listener == sender || !IsSame(expected, *event)) continue;
        AudioUnitParameterValue value = 0;
        AudioUnitGetParameter(unit, parameter.mParameterID, parameter.mScope, parameter.mElement, &value);
        if (listener->runLoop)
            Post(*listener, {object, *event, value});
        else
            listener->listener(listener->userData, object, event, 0, value);
    }
    return noErr;
}
