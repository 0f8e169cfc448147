/*
 * Computes a repeatable stereo test signal whose voice and accompaniment are known separately, so
 * a separated result can be compared with either. The constructor fills both tracks frame by
 * frame, and mix adds them sample by sample.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <vector>

// A made-up stereo song: a sung tone in the middle over chords that lie apart to the left and right, and a
// hiss that differs between the two.
struct Song {
    // The size of accompaniment comes from voice, so voice must stay declared first. The frame
    // count must not be negative.
    explicit Song(int frames) : voice(2 * static_cast<size_t>(frames)), accompaniment(voice.size()) {
        constexpr double kTwoPi = 6.283185307179586;
        const double chords[2][3] = {{131.0, 330.0, 523.0}, {196.0, 440.0, 659.0}};
        double phase = 0.0;
        uint32_t noise = 1;
        for (int frame = 0; frame < frames; ++frame) {
            const double time = frame / 44100.0;
            // Summing the phase in small steps lets the pitch glide and waver without jumps; after
            // one second it lies around 253 Hz, give or take 4.
            phase += kTwoPi * (233.0 + 20.0 * time + 4.0 * std::sin(kTwoPi * 5.5 * time)) / 44100.0;
            double sung = 0.0;
            for (int overtone = 1; overtone <= 16; ++overtone) {
                sung += 0.15 / overtone * std::sin(overtone * phase);
            }
            for (int side = 0; side < 2; ++side) {
                double sum = 0.0;
                for (const double note : chords[side]) {
                    for (int overtone = 1; overtone <= 8; ++overtone) {
                        sum +=
                            0.12 / (overtone * overtone) * std::sin(kTwoPi * overtone * note * time + side);
                    }
                }
                // Unsigned overflow wraps, as intended. The first step turns 1 into 1015568748,
                // which gives a hiss of about -0.0053; its range is -0.01 to 0.01.
                noise = noise * 1664525u + 1013904223u;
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
    std::vector<float> accompaniment;
};
