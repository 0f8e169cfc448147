#pragma once

#include "core/Connect.h"
#include "core/Enable.h"
#include "core/EventListener.h"
#include "core/system/MTEventProvider.h"
#include "datamodel/RefreshTimer.h"

#include <atomic>

namespace Brisk::Audio::Plugin {

// A control change: the last one that the plug-in received.
class IConstMIDICCMessage {
public:
    virtual ~IConstMIDICCMessage() = default;
    // From 1 to 16; 0 before the first message.
    virtual int32_t GetChannel() const = 0;
    // Controller number and value, from 0 to 127.
    virtual int32_t GetNumber() const = 0;
    virtual int32_t GetValue() const = 0;
    // After a message that differs from the one before.
    virtual Core::IEventProvider& GetValueChangedEvent() const = 0;
    // After every message.
    virtual Core::IEventProvider& GetReceivedEvent() const = 0;
};

class IMIDICCMessage : public virtual IConstMIDICCMessage {
public:
    virtual void SetChannel(int32_t channel) = 0;
    virtual void SetNumber(int32_t number) = 0;
    virtual void SetValue(int32_t value) = 0;
    // `force` announces a change even when nothing differs.
    virtual void CopyFrom(const IConstMIDICCMessage& source, bool force) = 0;
};

// Audio thread writes, any thread reads. Listeners run on the writing thread, so they do next to nothing.
class CMIDICCMessage : public virtual IMIDICCMessage {
public:
    int32_t GetChannel() const override { return channel_; }
    int32_t GetNumber() const override { return number_; }
    int32_t GetValue() const override { return value_; }
    Core::IEventProvider& GetValueChangedEvent() const override { return valueChangedEvent_; }
    Core::IEventProvider& GetReceivedEvent() const override { return receivedEvent_; }

    void SetChannel(int32_t channel) override { Notify(channel_.exchange(channel) != channel); }
    void SetNumber(int32_t number) override { Notify(number_.exchange(number) != number); }
    void SetValue(int32_t value) override { Notify(value_.exchange(value) != value); }
    void CopyFrom(const IConstMIDICCMessage& source, bool force) override;

private:
    void Notify(bool changed);

    std::atomic<int32_t> channel_{0};
    std::atomic<int32_t> number_{0};
    std::atomic<int32_t> value_{0};
    mutable System::CMTEventProvider valueChangedEvent_;
    mutable System::CMTEventProvider receivedEvent_;
};

// The message for the GUI: repeats its events on the thread of the timer provider, each at most once a tick.
// The source and the provider outlive it, or it is disconnected first, which leaves it without a message.
class CConstMIDICCMessageTimerProxy : public virtual IConstMIDICCMessage,
                                      public virtual Core::IRefreshTime,
                                      public virtual Core::IDisconnect {
public:
    CConstMIDICCMessageTimerProxy(const IConstMIDICCMessage& source, System::ITimerProvider& timerProvider);

    // What the source holds now.
    int32_t GetChannel() const override { return Read(&IConstMIDICCMessage::GetChannel); }
    int32_t GetNumber() const override { return Read(&IConstMIDICCMessage::GetNumber); }
    int32_t GetValue() const override { return Read(&IConstMIDICCMessage::GetValue); }
    Core::IEventProvider& GetValueChangedEvent() const override { return valueChangedEvent_; }
    Core::IEventProvider& GetReceivedEvent() const override { return receivedEvent_; }
    void SetRefreshTime(int ms) override { timer_.SetPeriod(ms); }
    int GetRefreshTime() const override { return timer_.GetPeriod(); }
    void Disconnect() override;

protected:
    virtual void OnTimer();

private:
    int32_t Read(int32_t (IConstMIDICCMessage::*getter)() const) const {
        return source_ ? (source_->*getter)() : 0;
    }
    void OnReceived() { receivedPending_ = true; }
    void OnValueChanged() { changedPending_ = true; }

    const IConstMIDICCMessage* source_;
    mutable Core::CEventProvider valueChangedEvent_;
    mutable Core::CEventProvider receivedEvent_;
    std::atomic<bool> receivedPending_{false};
    std::atomic<bool> changedPending_{false};
    Core::TEventListener<CConstMIDICCMessageTimerProxy> receivedListener_{
        this, &CConstMIDICCMessageTimerProxy::OnReceived, &source_->GetReceivedEvent()};
    Core::TEventListener<CConstMIDICCMessageTimerProxy> valueListener_{
        this, &CConstMIDICCMessageTimerProxy::OnValueChanged, &source_->GetValueChangedEvent()};
    DataModel::TRefreshTimer<CConstMIDICCMessageTimerProxy> timer_;
};

} // namespace Brisk::Audio::Plugin
