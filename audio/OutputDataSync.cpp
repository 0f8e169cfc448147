#include "audio/OutputDataSync.h"

#include <algorithm>
#include <limits>

namespace Brisk::Audio::DSP {

void COutputDataSync::SetRefreshRate(double rate) {
    refreshRate_ = rate;
    UpdatePeriod();
}

void COutputDataSync::SetSampleRate(double sampleRate) {
    sampleRate_ = sampleRate;
    UpdatePeriod();
    counted_ = period_.load();
}

// Again when another thread changed a rate meanwhile, so that the period fits the last of both.
void COutputDataSync::UpdatePeriod() {
    uint32_t change;
    ++changes_;
    do {
        change = changes_;
        const double longest = std::numeric_limits<int32_t>::max();
        const double refreshRate = refreshRate_;
        const double period = refreshRate == 0 ? 0 : sampleRate_ / refreshRate;
        period_ = static_cast<int32_t>(std::max(0.0, std::min(period, longest)));
    } while (change != changes_);
}

} // namespace Brisk::Audio::DSP
