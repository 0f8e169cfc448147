#pragma once

#include "core/system/CriticalSection.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/CaptureListeners.h"
#include "datamodel/RefreshTimer.h"
#include "datamodel/wrappers/CaptureProxy.h"

#include <thread>

// A timer proxy stands on the thread of a timer for an object that changes on another thread, such as a
// filter's output. The source's thread pays one flag for each event. Each tick takes over what happened since
// the last one, so that many changes arrive as one, and the last of them always arrives.
namespace Brisk::DataModel {

// What timer proxies of all kinds share. Source has the events, capture state and info of a capture object,
// and must stand reading from the proxy's thread. Everything but the listeners runs on the timer's thread.
// The source and the timer provider outlive the proxy.
template <class Interface, class Source>
class TConstTimerProxy : public TCaptureEvents<Interface> {
public:
    using Info = decltype(std::declval<const Source&>().GetInfo());
    static constexpr int DefaultRefreshTime = 50;

    Info GetInfo() const override { return source_.GetInfo(); }
    // Restarts the timer, even with the same time.
    void SetRefreshTime(int ms) override { timer_.SetPeriod(ms); }
    int GetRefreshTime() const override { return timer_.GetPeriod(); }

    // Takes over a pending change, unless updates are disabled; it then stays pending.
    void Update() override;
    void SetUpdateEnabled(bool enable) override;

    // While paused, ticks do nothing. What happened meanwhile comes with the first tick afterwards.
    void SetPaused(bool paused) { paused_ = paused; }
    bool IsPaused() const { return paused_; }

protected:
    TConstTimerProxy(Source& source, System::ITimerProvider* timerProvider);

    // Reads the source, which reported a change or not. True when the proxy's listeners are to hear of it.
    virtual bool Refresh(bool changed) = 0;
    virtual void OnTimer();

    // Runs a write to the source. The source's answer to it is no news, but a change that another thread
    // makes at the same time is. True when a change was pending before.
    template <class Write>
    bool WriteSource(Write write);

    Source& source_;

private:
    void OnSourceBeginCapture() { sourceCaptured_ = true; }
    void OnSourceEndCapture() { sourceCaptured_ = false; }
    void OnSourceValueChanged() {
        if (writer_ != std::this_thread::get_id()) changePending_ = true;
    }

    std::atomic<bool> sourceCaptured_{false};
    std::atomic<bool> changePending_{false};
    std::atomic<std::thread::id> writer_{};
    bool paused_ = false;
    bool updateEnabled_ = true;
    System::CCriticalSection lock_;
    TCaptureListeners<TConstTimerProxy> listeners_;
    TRefreshTimer<TConstTimerProxy> timer_;
};

// Adds the gestures of an editable proxy, which reach the source at once. Const is the read-only proxy.
template <class Const, class Interface, class EditableSource>
class TEditableTimerProxy : public Const, public virtual Interface {
public:
    TEditableTimerProxy(EditableSource& source, System::ITimerProvider* timerProvider)
        : Const(source, timerProvider), editableSource_(source) {}

    void BeginCapture() override {
        const bool changed = this->StoreCaptured(true);
        editableSource_.BeginCapture();
        if (changed) this->NotifyCapture(true);
    }
    void EndCapture() override {
        const bool changed = this->StoreCaptured(false);
        editableSource_.EndCapture();
        if (changed) this->NotifyCapture(false);
    }

protected:
    EditableSource& editableSource_;
};

template <class Interface, class Source>
TConstTimerProxy<Interface, Source>::TConstTimerProxy(Source& source, System::ITimerProvider* timerProvider)
    : source_(source),
      listeners_(source, this, &TConstTimerProxy::OnSourceValueChanged,
                 &TConstTimerProxy::OnSourceBeginCapture, &TConstTimerProxy::OnSourceEndCapture),
      timer_(timerProvider, this, &TConstTimerProxy::OnTimer, DefaultRefreshTime) {
    // Again when a gesture begins or ends between the two lines.
    do
        sourceCaptured_ = source_.IsCaptured();
    while (sourceCaptured_ != source_.IsCaptured());
    this->StoreCaptured(sourceCaptured_);
}

template <class Interface, class Source>
void TConstTimerProxy<Interface, Source>::OnTimer() {
    if (paused_) return;
    // The value of a gesture comes between its begin and its end.
    const bool captured = sourceCaptured_;
    const bool changed = this->StoreCaptured(captured);
    if (changed && captured) this->NotifyCapture(true);
    Update();
    // A listener that ended the gesture meanwhile has reported that itself.
    if (changed && !captured && !this->IsCaptured()) this->NotifyCapture(false);
}

template <class Interface, class Source>
void TConstTimerProxy<Interface, Source>::Update() {
    Core::CAutoLock lock(lock_);
    if (!updateEnabled_) return;
    // The flag first: a change that comes while the source is read raises it again.
    if (Refresh(changePending_.exchange(false))) this->valueChangedEvent_.Notify();
}

template <class Interface, class Source>
void TConstTimerProxy<Interface, Source>::SetUpdateEnabled(bool enable) {
    Core::CAutoLock lock(lock_);
    updateEnabled_ = enable;
}

template <class Interface, class Source>
template <class Write>
bool TConstTimerProxy<Interface, Source>::WriteSource(Write write) {
    const bool wasPending = changePending_.exchange(false);
    const std::thread::id outer = writer_.exchange(std::this_thread::get_id());
    write();
    writer_ = outer;
    return wasPending;
}

} // namespace Brisk::DataModel
