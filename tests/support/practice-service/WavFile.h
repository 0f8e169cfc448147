#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Interleaved samples between -1 and 1.
struct WavFile {
    // Of 16-bit, 24-bit, 32-bit or float samples. False when it is no such file.
    bool load(const std::string& path);
    // As floats, which lose nothing.
    bool save(const std::string& path) const;

    int frames() const { return channels > 0 ? static_cast<int>(samples.size()) / channels : 0; }

    int rate = 44100;
    int channels = 2;
    std::vector<float> samples;
};
