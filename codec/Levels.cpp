#include "codec/Levels.h"

#include <algorithm>
#include <cmath>

namespace swk::research::crypto {

namespace {

constexpr float kTopLevel = 65535.0f;
constexpr double kLevelsPerDb = kTopLevel / LevelScale::kDynamic;

} // namespace

// The service undoes these steps: each keeps its precision.
LevelScale::LevelScale(float largestPower, int alpha)
    : maxDb_(static_cast<float>(10.0 * std::log10(static_cast<double>(largestPower)))),
      floor_(maxDb_ - kDynamic),
      exponent_(1.0f / static_cast<float>(alpha)),
      levelsPerOctave_(20.0 * std::log10(2.0) * exponent_ * kLevelsPerDb),
      floorLevel_(floor_ * kLevelsPerDb) {}

std::uint16_t LevelScale::level(float power) const {
    if (!(power > 0.0f)) return 0;

    // One single-precision logarithm tells the level of nearly every power. Its error, with the roundings of
    // the exact steps, stays below kDoubt for powers within 2^-40 and 2^40; closer to the next level the
    // exact steps decide.
    constexpr double kDoubt = 1.0 / 32.0;
    constexpr float kOctaves = 40.0f;
    const float octaves = std::log2(power);
    if (std::abs(octaves) < kOctaves) {
        const double estimate = octaves * levelsPerOctave_ - floorLevel_;
        if (estimate < -kDoubt) return 0;
        if (estimate > 0.0 && estimate < kTopLevel) {
            const auto level = static_cast<int>(estimate);
            const double above = estimate - level;
            if (above > kDoubt && above < 1.0 - kDoubt) return static_cast<std::uint16_t>(level);
        }
    }
    return exactLevel(power);
}

std::uint16_t LevelScale::exactLevel(float power) const {
    const double magnitude = std::pow(static_cast<double>(power), static_cast<double>(exponent_));
    const auto db = static_cast<float>(20.0 * std::log10(magnitude));
    const float raised = floor_ > db ? floor_ : db;
    const double level = static_cast<double>((raised - floor_) / kDynamic) * kTopLevel;
    // Also catches what is no number.
    if (!(level > 0.0)) return 0;
    return static_cast<std::uint16_t>(std::min<double>(level, kTopLevel));
}

} // namespace swk::research::crypto
