#pragma once

#include "core/system/PreciseCPUWatch.h"
#include "datamodel/RefreshTimer.h"
#include "datamodel/links/CaptureObjectLink.h"

namespace Brisk::DataModel {

// A link that moves its target to the source's value in a straight line, one step for each tick. Every change
// of the source starts a new movement from where the target stands. Neither disabling nor pausing stops one.
//
// The target's gesture covers the movement: when the source's gesture ends, the target's goes on until it has
// arrived, but does not wait for movements that begin later. The next gesture is passed on after it.
//
// The timer provider outlives the link, and ticks on the thread that owns source and target.
template <class Source, class Target>
class TCaptureObjectTimeLink : public TBaseCaptureObjectLink<Source, Target>,
                               public virtual Core::IRefreshTime {
public:
    static constexpr int DefaultDuration = 250;
    static constexpr int DefaultRefreshTime = 50;

    TCaptureObjectTimeLink(System::ITimerProvider* timerProvider, const Source* source, Target* target)
        : TBaseCaptureObjectLink<Source, Target>(source, target),
          timer_(timerProvider, this, &TCaptureObjectTimeLink::OnTimer, DefaultRefreshTime) {}

    void SetRefreshTime(int ms) override {
        if (ms != GetRefreshTime()) timer_.SetPeriod(ms);
    }
    int GetRefreshTime() const override { return timer_.GetPeriod(); }

    // Zero or less lets the target jump, also out of a running movement.
    virtual void SetDuration(int ms);

    // Whether the target is changing by the link's own hand.
    bool IsApplyingAnimation() const { return applying_; }

protected:
    void Update() override;
    void OnBeginCapture() override;
    void OnEndCapture() override;

    // Takes the start and the end of a new movement. False when there is no way to go.
    virtual bool PrepareAnimation() = 0;
    // Moves the target to the fraction t of the way; 1 is exactly the end. False when it has arrived.
    virtual bool ApplyAnimation(double t) = 0;
    // The clock of the movements, in nanoseconds.
    virtual uint64_t GetTime() const { return System::CPreciseCPUWatch::GetNow(); }

private:
    void OnTimer();
    // From 0 to 1, of a movement that began then.
    double GetProgress(uint64_t start) const;
    void EndPendingCapture();

    uint64_t start_ = 0;
    // Of the movement that was under way when the source's gesture ended.
    uint64_t lastCapturedStart_ = 0;
    double duration_ = DefaultDuration;
    bool animating_ = false;
    bool applying_ = false;
    bool endCapturePending_ = false;
    TRefreshTimer<TCaptureObjectTimeLink> timer_;
};

namespace Objects {

class CCaptureParamTimeLink : public TCaptureObjectTimeLink<IConstCaptureParam, ICaptureParam> {
public:
    using TCaptureObjectTimeLink::TCaptureObjectTimeLink;

protected:
    bool PrepareAnimation() override;
    bool ApplyAnimation(double t) override;

private:
    double startValue_ = 0;
    double endValue_ = 0;
};

} // namespace Objects

template <class Source, class Target>
void TCaptureObjectTimeLink<Source, Target>::SetDuration(int ms) {
    if (duration_ == ms) return;
    const double old = duration_;
    duration_ = ms;
    if (duration_ <= 0 && old > 0 && !this->IsPaused()) OnTimer();
}

template <class Source, class Target>
void TCaptureObjectTimeLink<Source, Target>::Update() {
    start_ = GetTime();
    animating_ = PrepareAnimation();
    if (!animating_) EndPendingCapture();
    if (duration_ <= 0) OnTimer();
}

template <class Source, class Target>
double TCaptureObjectTimeLink<Source, Target>::GetProgress(uint64_t start) const {
    if (duration_ <= 0) return 1;
    const double progress = static_cast<double>(GetTime() - start) / (duration_ * 1e6);
    return progress < 1 ? progress : 1;
}

template <class Source, class Target>
void TCaptureObjectTimeLink<Source, Target>::OnTimer() {
    if (!animating_) return;
    const double t = GetProgress(start_);
    const bool isLast = t == 1;
    if (isLast) animating_ = false;

    const bool outer = std::exchange(applying_, true);
    const bool isOnItsWay = ApplyAnimation(t);
    applying_ = outer;

    // On the last step, only a new movement that began meanwhile goes on: a target that clamps or rounds
    // never has the end value.
    animating_ = isLast ? animating_ : isOnItsWay;
    if (!animating_ || GetProgress(lastCapturedStart_) == 1) EndPendingCapture();
}

template <class Source, class Target>
void TCaptureObjectTimeLink<Source, Target>::OnBeginCapture() {
    if (this->IsCaptureForwarded()) return;
    endCapturePending_ = false;
    TBaseCaptureObjectLink<Source, Target>::OnBeginCapture();
}

template <class Source, class Target>
void TCaptureObjectTimeLink<Source, Target>::OnEndCapture() {
    if (!animating_) return TBaseCaptureObjectLink<Source, Target>::OnEndCapture();
    endCapturePending_ = this->IsCaptureForwarded();
    lastCapturedStart_ = start_;
}

template <class Source, class Target>
void TCaptureObjectTimeLink<Source, Target>::EndPendingCapture() {
    if (!std::exchange(endCapturePending_, false)) return;
    this->EndForwardedCapture();
    // The next gesture waited for this one.
    if (this->source_ && this->source_->IsCaptured()) OnBeginCapture();
}

} // namespace Brisk::DataModel
