/*
 * Builds a mask payload in MessagePack whose parts a test can change one by one. A test sets the
 * fields it cares about, calls cover to derive the shape and levels from them, and then save,
 * which writes what pack returns. Fields changed after cover leave the shape and levels as they
 * were, so parts that do not fit together can be packed too.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <fstream>
#include <functional>
#include <msgpack.hpp>
#include <sstream>
#include <string>
#include <vector>

// A mask as the service writes it, with the parts that a test wants different.
struct MaskFile {
    float rate = 44100;
    float channels = 1;
    int window = 2048;
    float overlap = 0.75f;
    int preemphasis = 1;
    float top = 8000;
    int bands = 150;
    std::string warp = "mel";
    float bitDepth = 16;
    std::string type = "<u2";
    std::vector<std::int64_t> shape; // frames x channels, bands
    bool nd = true;
    std::string levels;

    // Frames that cover a recording, for each channel.
    void cover(int frames, const std::function<std::uint16_t(int column, int band)>& level) {
        // With the defaults this is 0.25 * 2048 = 512, so 5000 frames give 10 columns for a
        // channel. The overlap has to leave at least one sample, as the next line divides by the
        // hop.
        const int hop = static_cast<int>((1 - overlap) * static_cast<float>(window));
        shape = {static_cast<std::int64_t>(frames / hop + 1) * static_cast<int>(channels), bands};
        levels.clear();
        for (int column = 0; column < shape[0]; ++column) {
            for (int band = 0; band < bands; ++band) {
                const std::uint16_t value = level(column, band);
                // Low byte first, to match the type <u2: 0x1234 is stored as 34 12.
                levels += {static_cast<char>(value & 0xff), static_cast<char>(value >> 8)};
            }
        }
    }

    std::string pack() const {
        std::stringstream out;
        msgpack::packer<std::stringstream> packer(out);
        const auto write = [&](const char* key, const auto& value) {
            packer.pack(std::string(key)), packer.pack(value);
        };
        packer.pack_map(1);
        packer.pack(std::string("dataset"));
        packer.pack_map(2);
        packer.pack(std::string("attributes"));
        // A MessagePack map states its number of pairs and has no end mark, so each count must
        // change together with the writes under it.
        packer.pack_map(11);
        write("samplingFrequency", rate);
        write("channelNumber", channels);
        write("windowLengthInSample", window);
        write("overlapRate", overlap);
        write("preemphasis", preemphasis);
        write("windowType", std::string("hamming"));
        write("FMaxTreatment", top);
        write("warpBands", bands);
        write("warpType", warp);
        write("alpha", 1);
        write("bitDepth", bitDepth);
        packer.pack(std::string("data"));
        packer.pack_map(4);
        write("type", type);
        write("shape", shape);
        write("nd", nd);
        write("data", levels);
        return out.str();
    }

    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // when save returns.
    void save(const std::string& path) const { std::ofstream(path, std::ios::binary) << pack(); }
};
