#pragma once

#include <vector>

// How much louder or softer the two parts of a song came out, in dB.
struct VocalChange {
    // All in the same interleaved form. The part that a song lacks stays at 0.
    VocalChange(const std::vector<float>& vocal, const std::vector<float>& rest,
                const std::vector<float>& result);

    double vocal = 0;
    double rest = 0;
};
