/*
 * Stores the last control change and announces it on the writing thread; the proxy's listeners
 * there only set flags, which OnTimer turns into events for the GUI.
 */
#include "audio/midi/MIDICCMessage.h"

namespace Brisk::Audio::Plugin {

void CMIDICCMessage::CopyFrom(const IConstMIDICCMessage& source, bool force) {
    const int32_t value = source.GetValue();
    const int32_t channel = source.GetChannel();
    const int32_t number = source.GetNumber();
    // All three are exchanged before the one notification, so listeners find the whole message.
    // Separate variables keep || from skipping an exchange.
    const bool valueDiffers = value_.exchange(value) != value;
    const bool channelDiffers = channel_.exchange(channel) != channel;
    const bool numberDiffers = number_.exchange(number) != number;
    Notify(force || valueDiffers || channelDiffers || numberDiffers);
}

void CMIDICCMessage::Notify(bool changed) {
    if (changed) valueChangedEvent_.Notify();
    receivedEvent_.Notify();
}

CConstMIDICCMessageTimerProxy::CConstMIDICCMessageTimerProxy(const IConstMIDICCMessage& source,
                                                             System::ITimerProvider& timerProvider)
    : source_(&source), timer_(&timerProvider, this, &CConstMIDICCMessageTimerProxy::OnTimer, 50) {}

void CConstMIDICCMessageTimerProxy::Disconnect() {
    timer_.Stop();
    receivedListener_.Stop();
    valueListener_.Stop();
    source_ = nullptr;
}

void CConstMIDICCMessageTimerProxy::OnTimer() {
    // The flag is cleared before notifying, so a message that arrives meanwhile is kept for the
    // next tick.
    if (receivedPending_.exchange(false)) receivedEvent_.Notify();
    if (changedPending_.exchange(false)) valueChangedEvent_.Notify();
}

} // namespace Brisk::Audio::Plugin
