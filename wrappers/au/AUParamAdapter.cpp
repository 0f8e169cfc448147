/*
 * Reports a parameter's values and gestures to the Audio Unit and its listeners. After CutOffHost
 * the calls to the system stop, but values are still stored and the plug-in's own listeners are
 * still notified.
 */
#include "wrappers/au/AUParamAdapter.h"

namespace BriskExt::AUPlugin {

void CAUParamAdapter::SetValue(double value) {
    SetValueFromDSP(value);
    // The unit has the new value before the event tells others to read it. Outside a gesture no
    // event is sent.
    if (IsCaptured()) Announce(kAudioUnitEvent_ParameterValueChange);
}

// The value is stored first, so that the host's echo finds nothing to change.
void CAUParamAdapter::SetValueFromDSP(double value) {
    if (!StoreValue(value)) return;
    if (!isCutOff_)
        AudioUnitSetParameter(address_.mAudioUnit, address_.mParameterID, address_.mScope, address_.mElement,
                              GetNormalizedValue(), 0);
    valueChangedEvent_.Notify();
}

void CAUParamAdapter::BeginCapture() {
    if (!StoreCaptured(true)) return;
    Announce(kAudioUnitEvent_BeginParameterChangeGesture);
    NotifyCapture(true);
}

void CAUParamAdapter::EndCapture() {
    if (!StoreCaptured(false)) return;
    Announce(kAudioUnitEvent_EndParameterChangeGesture);
    NotifyCapture(false);
}

void CAUParamAdapter::Announce(AudioUnitEventType type) const {
    // The unit may be going away by now, so its address must no longer be handed out.
    if (isCutOff_) return;
    AudioUnitEvent event{};
    event.mEventType = type;
    event.mArgument.mParameter = address_;
    AUEventListenerNotify(nullptr, nullptr, &event);
}

} // namespace BriskExt::AUPlugin
