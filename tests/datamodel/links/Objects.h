/*
 * Provides the link tests with a parameter whose range and value are set in one line, and with a
 * timed link that runs on a hand-driven clock instead of real time.
 */
#pragma once

#include "datamodel/CaptureParam.h"
#include "datamodel/links/CaptureParamTimeLink.h"
#include "tests/datamodel/EventLog.h"

namespace Brisk::DataModel::Objects {

class CRangeParam : public CCaptureParam {
public:
    explicit CRangeParam(double min = 0, double max = 1, double value = 0) {
        // The range comes first, so that the value is set within the range it belongs to.
        GetInfo().SetMin(min);
        GetInfo().SetMax(max);
        SetValue(value);
    }
};

// Ticks every 50 ms of a clock that only moves with the ticks.
class CClockedTimers : public System::CManualTimers {
public:
    void Tick(int times = 1) {
        for (int i = 0; i < times; ++i) {
            // The clock moves on before the timers fire, so their listeners already read the new
            // time.
            now += 50'000'000;
            CManualTimers::Tick();
        }
    }

    uint64_t now = 0;
};

class CClockedTimeLink : public CCaptureParamTimeLink {
public:
    CClockedTimeLink(CClockedTimers& timers, const IConstCaptureParam* source, ICaptureParam* target)
        : CCaptureParamTimeLink(&timers, source, target), timers_(timers) {}

protected:
    uint64_t GetTime() const override { return timers_.now; }

private:
    // Must outlive the link, which reads the clock from it.
    CClockedTimers& timers_;
};

} // namespace Brisk::DataModel::Objects
