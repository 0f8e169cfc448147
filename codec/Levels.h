#pragma once

#include <cstdint>

namespace swk::research::crypto {

// Turns powers into 16-bit levels on a decibel scale whose top is the largest power and whose range is 100
// dB.
class LevelScale {
public:
    static constexpr float kDynamic = 100.0f;
    static constexpr float kBitDepth = 16.0f;

    // The exponent alpha compresses the magnitudes.
    LevelScale(float largestPower, int alpha);

    // Minus infinity for a silent recording.
    float maxDb() const { return maxDb_; }
    std::uint16_t level(float power) const;

private:
    std::uint16_t exactLevel(float power) const;

    float maxDb_;
    float floor_;
    float exponent_;
    double levelsPerOctave_;
    double floorLevel_;
};

} // namespace swk::research::crypto
