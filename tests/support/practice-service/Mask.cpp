/*
 * Turns a recording's 16-bit levels into a mask of the same shape, whose levels are gains from 0
 * to 65535. makeMask unpacks the document, readSpectrogram checks its size, and keepVoice then
 * compares the two channels level by level and overwrites a mask that starts out full. The size
 * check has to come first, since the accessors of Spectrogram index the bytes unchecked. The
 * result carries the attributes of the upload.
 */
#include "tests/support/practice-service/Mask.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <msgpack.hpp>
#include <sstream>
#include <stdexcept>
#include <vector>

namespace practice {
namespace {

using Map = std::map<std::string, msgpack::object>;

constexpr double kFullScale = 65535.0;

// Levels of one recording: a column for each frame of the left channel, then of the right one.
struct Spectrogram {
    // The bands of a column lie together, two bytes a level with the low one first. Where char is
    // signed, a byte from 0x80 up would turn negative without the casts: 0x34 0x92 has to give
    // 0x9234.
    int level(int column, int band) const {
        const size_t at = 2 * (static_cast<size_t>(column) * bands + band);
        return static_cast<unsigned char>(levels[at]) | static_cast<unsigned char>(levels[at + 1]) << 8;
    }

    void setLevel(int column, int band, int level) {
        const size_t at = 2 * (static_cast<size_t>(column) * bands + band);
        levels[at] = static_cast<char>(level & 0xff);
        levels[at + 1] = static_cast<char>(level >> 8);
    }

    int columns = 0;
    int bands = 0;
    std::string levels;
};

Spectrogram readSpectrogram(const Map& data) {
    const auto shape = data.at("shape").as<std::vector<int>>();
    Spectrogram spectrogram{shape.at(0), shape.at(1), data.at("data").as<std::string>()};
    // The signs are tested before the product, where a negative number would become a huge size_t.
    // Starting with size_t{2} keeps the product out of int, which large shapes would overflow.
    if (shape[0] < 0 || shape[1] < 0 || spectrogram.levels.size() != size_t{2} * shape[0] * shape[1]) {
        throw std::runtime_error("the shape does not fit the data");
    }
    return spectrogram;
}

double toMel(double hertz) { return std::log1p(hertz / 700.0); }

// Middle of a band in Hz.
double getFrequency(const Map& attributes, int band) {
    if (attributes.at("warpType").as<std::string>() == "none") {
        return band * attributes.at("samplingFrequency").as<double>() /
               attributes.at("windowLengthInSample").as<double>();
    }
    const double top = std::min(attributes.at("FMaxTreatment").as<double>(),
                                attributes.at("samplingFrequency").as<double>() / 2);
    // The last band lies at the top itself, hence band + 1. With a top of 8000 Hz and 150 bands,
    // band 0 is at about 11.9 Hz and band 149 at 8000 Hz.
    return 700.0 * std::expm1(toMel(top) * (band + 1) / attributes.at("warpBands").as<double>());
}

// Of the stronger side only as much is voice as the weaker one has.
double getGain(double decibelsAbove) { return std::pow(10.0, -std::max(decibelsAbove, 0.0) / 20.0); }

void keepVoice(Spectrogram& mask, const Spectrogram& mix, const Map& attributes, const VoiceRange& range) {
    const int frames = mix.columns / 2;
    const double decibelsPerLevel =
        attributes.at("dynamic").as<double>() / kFullScale * attributes.at("alpha").as<double>() / 2.0;
    for (int band = 0; band < mix.bands; ++band) {
        const double frequency = getFrequency(attributes, band);
        const bool isInRange = frequency >= range.lowest && frequency <= range.highest;
        for (int frame = 0; frame < frames; ++frame) {
            const int columns[2] = {frame, frames + frame};
            for (int side = 0; side < 2; ++side) {
                // Positive just for the stronger side, so the weaker one gets gain 1. At 6 dB
                // above the other side the gain is about 0.501, stored as 32845.
                const int excess = mix.level(columns[side], band) - mix.level(columns[1 - side], band);
                const double gain = isInRange ? getGain(excess * decibelsPerLevel) : 0.0;
                mask.setLevel(columns[side], band, static_cast<int>(gain * kFullScale));
            }
        }
    }
}

} // namespace

std::string makeMask(const std::string& spectrogram, const VoiceRange& range, bool isFull) {
    // Owns the memory that the objects in `attributes` point into, so it has to live until they
    // are packed again below.
    const msgpack::object_handle document = msgpack::unpack(spectrogram.data(), spectrogram.size());
    const auto dataset = document.get().as<Map>().at("dataset").as<Map>();
    const auto attributes = dataset.at("attributes").as<Map>();
    const Spectrogram mix = readSpectrogram(dataset.at("data").as<Map>());
    Spectrogram mask = mix;
    // Two bytes of 0xff make 65535, a gain of 1, so the mask lets everything through unless
    // keepVoice lowers it.
    std::fill(mask.levels.begin(), mask.levels.end(), '\xff');
    // Only a stereo recording tells where a sound comes from.
    if (!isFull && attributes.at("channelNumber").as<double>() == 2.0) {
        keepVoice(mask, mix, attributes, range);
    }

    std::ostringstream text;
    msgpack::packer<std::ostream> packer(text);
    packer.pack_map(1);
    packer.pack("dataset");
    packer.pack_map(2);
    packer.pack("attributes");
    packer.pack_map(static_cast<uint32_t>(attributes.size()));
    for (const auto& [key, value] : attributes) {
        packer.pack(key);
        // A mask states its flags as numbers.
        value.type == msgpack::type::BOOLEAN ? packer.pack(value.as<bool>() ? 1 : 0) : packer.pack(value);
    }
    packer.pack("data");
    // MessagePack maps have no end mark: the count has to match the pairs that follow, here type,
    // shape, nd and data.
    packer.pack_map(4);
    packer.pack("type");
    packer.pack("<u2");
    packer.pack("shape");
    packer.pack(std::vector<int>{mask.columns, mask.bands});
    packer.pack("nd");
    packer.pack(true);
    packer.pack("data");
    packer.pack(mask.levels);
    return text.str();
}

} // namespace practice
