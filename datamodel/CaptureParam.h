#pragma once

#include "core/EventListener.h"
#include "core/system/MTEventProvider.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/ParamInfo.h"

#include <algorithm>
#include <cmath>

namespace Brisk::DataModel::Objects {

// What editable parameters share: a value that stays in the range of the info. It starts at 0; owners that
// want the info's default apply it.
template <class Provider>
class TCaptureParam
    : public TEditableCaptureObject<TConstCaptureObject<double, IConstParamInfo, CParamInfo, Provider>> {
public:
    double GetValue() const override { return value_.load(std::memory_order_acquire); }

    // Clamps, and notifies a change. A NaN changes nothing.
    void SetValue(double value) override {
        if (StoreValue(value)) this->valueChangedEvent_.Notify();
    }

protected:
    // True when the value changed; notifies nothing.
    bool StoreValue(double value) {
        if (std::isnan(value)) return false;
        const double clamped = std::min(this->info_.GetMax(), std::max(this->info_.GetMin(), value));
        const double old = value_.load(std::memory_order_relaxed);
        if (!(clamped < old || clamped > old)) return false;
        value_.store(clamped, std::memory_order_release);
        return true;
    }

private:
    std::atomic<double> value_{0};
};

// The parameter of one thread. A change of its info's range moves the value into the new range.
class CCaptureParam : public TCaptureParam<Core::CEventProvider> {
public:
    void SetValue(double value) override;
    // Notified after every SetValue, changed or not.
    Core::IEventProvider& GetValueSetEvent() const { return valueSetEvent_; }

private:
    void OnInfoChanged();

    mutable Core::CEventProvider valueSetEvent_;
    Core::TEventListener<CCaptureParam> infoListener_{this, &CCaptureParam::OnInfoChanged,
                                                      &info_.GetChangeEvent()};
};

// The parameter that several threads set, read and listen to. Its info is described before they start.
// Listeners run on the thread that sets, under the lock of the event.
class CMTCaptureParam : public TCaptureParam<System::CMTEventProvider> {};

} // namespace Brisk::DataModel::Objects
