/*
 * Computes the two parts of a song sample by sample in the constructor and keeps them apart, so
 * that the exact share of each in mix() is known. The same length gives the same samples each
 * time, since even the hiss comes from a fixed start value.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <vector>

// A made-up stereo song at 44100 Hz: a sung melody in the middle over lower notes that lie apart to the left
// and right, and a hiss that differs between the two.
struct Song {
    explicit Song(int frames) : voice(2 * static_cast<size_t>(frames)), accompaniment(voice.size()) {
        constexpr double kTwoPi = 6.283185307179586;
        constexpr double kMelody[] = {392.0, 440.0, 523.0, 587.0, 659.0, 587.0, 523.0, 494.0};
        constexpr double kChords[2][2] = {{131.0, 196.0}, {165.0, 247.0}};
        double phase = 0.0;
        uint32_t noise = 1;
        for (int frame = 0; frame < frames; ++frame) {
            const double time = frame / 44100.0;
            // The phase is summed up, so the tone does not jump when the pitch changes. Each note
            // lasts half a second, the melody 4 seconds, and the pitch sways by 4 Hz.
            phase += kTwoPi *
                     (kMelody[static_cast<int>(2.0 * time) % 8] + 4.0 * std::sin(kTwoPi * 5.5 * time)) /
                     44100.0;
            double sung = 0.0;
            for (int overtone = 1; overtone <= 12; ++overtone) {
                sung += 0.15 / overtone * std::sin(overtone * phase);
            }
            for (int side = 0; side < 2; ++side) {
                double sum = 0.0;
                for (const double note : kChords[side]) {
                    for (int overtone = 1; overtone <= 8; ++overtone) {
                        sum +=
                            0.12 / (overtone * overtone) * std::sin(kTwoPi * overtone * note * time + side);
                    }
                }
                noise = noise * 1664525u + 1013904223u;
                // Brings the 32-bit number into the range from -1 to 1 and then down to a
                // hundredth.
                sum += 0.01 * (noise / 2147483648.0 - 1.0);
                voice[2 * frame + side] = static_cast<float>(sung);
                accompaniment[2 * frame + side] = static_cast<float>(sum);
            }
        }
    }

    std::vector<float> mix() const {
        std::vector<float> sum(voice.size());
        std::transform(voice.begin(), voice.end(), accompaniment.begin(), sum.begin(), std::plus<>());
        return sum;
    }

    // Interleaved, left and right.
    std::vector<float> voice;
    // Must stay declared after `voice`, whose size its initializer uses.
    std::vector<float> accompaniment;
};
