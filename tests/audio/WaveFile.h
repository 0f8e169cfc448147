/*
 * Writes and reads 16-bit stereo WAVE files with one fixed header of 44 bytes. Write takes two
 * separate channels, while Read returns a single interleaved vector.
 */
#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <string>
#include <vector>

// Stereo in 16 bits, as much of the format as the tests play.
struct WaveFile {
    using Channels = std::array<std::vector<float>, 2>;

    static void Write(const std::string& path, uint32_t sampleRate, const Channels& channels) {
        // A frame takes 4 bytes, so 100 frames give 400 here and 436 as the RIFF size.
        const auto size = static_cast<uint32_t>(channels[0].size() * 4);
        std::ofstream file(path, std::ios::binary);
        // The width of the argument's type is the width of the field, hence the explicit integer
        // types below.
        const auto put = [&](auto value) { file.write(reinterpret_cast<const char*>(&value), sizeof value); };
        file << "RIFF", put(size + 36), file << "WAVEfmt ";
        put(uint32_t{16}), put(uint16_t{1}), put(uint16_t{2}), put(sampleRate), put(sampleRate * 4);
        put(uint16_t{4}), put(uint16_t{16}), file << "data", put(size);
        // The first channel sets the length; the second needs at least as many samples.
        for (size_t n = 0; n < channels[0].size(); ++n)
            for (const auto& channel : channels)
                put(static_cast<int16_t>(channel[n] * 32767));
    }

    // Interleaved, as the file has them. Empty when it is not such a file.
    static std::vector<float> Read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        char header[44];
        // A file with another chunk before "data" also gives an empty result.
        if (!file.read(header, sizeof header) || std::memcmp(header + 36, "data", 4) != 0) return {};
        std::vector<float> samples;
        for (int16_t sample; file.read(reinterpret_cast<char*>(&sample), sizeof sample);)
            samples.push_back(static_cast<float>(sample) / 32768);
        return samples;
    }
};
