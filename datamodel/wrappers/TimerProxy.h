#pragma once

#include "datamodel/CaptureListeners.h"
#include "datamodel/RefreshTimer.h"
#include "datamodel/wrappers/CaptureProxy.h"

#include <optional>
#include <thread>
#include <utility>

// A timer proxy stands on the thread of a timer for an object that changes on another thread, such as a
// filter's output. The source's thread pays one flag for each event. Each tick takes over what happened since
// the last one.
namespace Brisk::DataModel {

// What timer proxies of all kinds share. Source has the events, capture state and info of a capture object,
// and must stand reading from the proxy's thread. Its info is complete before a proxy comes. Everything but
// the listeners runs on the timer's thread. The source and the timer provider outlive the proxy.
template <class Interface, class Source>
class TConstTimerProxy : public TConstProxy<Interface> {
public:
    static constexpr int DefaultRefreshTime = 50;

    TConstTimerProxy(Source& source, System::ITimerProvider* timerProvider);

    // Restarts the timer, even with the same time.
    void SetRefreshTime(int ms) override { timer_.SetPeriod(ms); }
    int GetRefreshTime() const override { return timer_.GetPeriod(); }

    // While paused, ticks do nothing. What happened meanwhile comes with the first tick afterwards.
    void SetPaused(bool paused) { paused_ = paused; }
    bool IsPaused() const { return paused_; }

    void Disconnect() override {
        timer_.Stop();
        listeners_.reset();
        this->ForgetSource();
    }

protected:
    virtual void OnTimer();

    template <class Call>
    void CallSource(Call call) {
        if (this->IsConnected()) call();
    }
    // Runs a write to the source. The source's answer to it is no news, but a change that another thread
    // makes at the same time is. True when a change was pending before.
    template <class Write>
    bool WriteSource(Write write);

    Source& source_;

private:
    void OnSourceBeginCapture() { this->sourceCaptured_ = true; }
    void OnSourceEndCapture() { this->sourceCaptured_ = false; }
    void OnSourceValueChanged() {
        if (writer_ != std::this_thread::get_id()) this->changePending_ = true;
    }

    std::atomic<std::thread::id> writer_{};
    bool paused_ = false;
    std::optional<TCaptureListeners<TConstTimerProxy>> listeners_;
    TRefreshTimer<TConstTimerProxy> timer_;
};

template <class Interface, class Source>
TConstTimerProxy<Interface, Source>::TConstTimerProxy(Source& source, System::ITimerProvider* timerProvider)
    : source_(source),
      listeners_(std::in_place, source, this, &TConstTimerProxy::OnSourceValueChanged,
                 &TConstTimerProxy::OnSourceBeginCapture, &TConstTimerProxy::OnSourceEndCapture),
      timer_(timerProvider, this, &TConstTimerProxy::OnTimer, DefaultRefreshTime) {
    this->info_.CopyFrom(source_.GetInfo());
    // Again when a gesture begins or ends between the two lines.
    do
        this->sourceCaptured_ = source_.IsCaptured();
    while (this->sourceCaptured_ != source_.IsCaptured());
    this->StoreCaptured(this->sourceCaptured_);
}

template <class Interface, class Source>
void TConstTimerProxy<Interface, Source>::OnTimer() {
    if (paused_) return;
    // The value of a gesture comes between its begin and its end.
    const bool captured = this->sourceCaptured_;
    const bool changed = this->StoreCaptured(captured);
    if (changed && captured) this->NotifyCapture(true);
    this->Update();
    // A listener that ended the gesture meanwhile has reported that itself.
    if (changed && !captured && !this->IsCaptured()) this->NotifyCapture(false);
}

template <class Interface, class Source>
template <class Write>
bool TConstTimerProxy<Interface, Source>::WriteSource(Write write) {
    const bool wasPending = this->changePending_.exchange(false);
    const std::thread::id outer = writer_.exchange(std::this_thread::get_id());
    CallSource(std::move(write));
    writer_ = outer;
    return wasPending;
}

} // namespace Brisk::DataModel
