#include "tests/support/practice-service/WavFile.h"

#include <cstring>
#include <fstream>
#include <iterator>

// Like the format itself, this takes a machine that stores the low byte first.
namespace {

constexpr uint16_t kIntegers = 1;
constexpr uint16_t kFloats = 3;

struct Format {
    uint16_t kind;
    uint16_t channels;
    uint32_t rate;
    uint32_t bytesPerSecond;
    uint16_t bytesPerFrame;
    uint16_t bits;
};

template <class T>
T read(const std::string& text, size_t position) {
    T value;
    std::memcpy(&value, text.data() + position, sizeof value);
    return value;
}

template <class T>
void write(std::ostream& file, const T& value) {
    file.write(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class T>
void readSamples(const std::string& text, size_t begin, size_t end, float scale,
                 std::vector<float>* samples) {
    samples->clear();
    for (size_t at = begin; at + sizeof(T) <= end; at += sizeof(T)) {
        samples->push_back(static_cast<float>(read<T>(text, at)) * scale);
    }
}

} // namespace

bool WavFile::load(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    if (text.compare(0, 4, "RIFF") != 0 || text.size() < 12 || text.compare(8, 4, "WAVE") != 0) return false;
    Format format{};
    for (size_t chunk = 12; chunk + 8 <= text.size();) {
        const size_t begin = chunk + 8;
        const size_t size = read<uint32_t>(text, chunk + 4);
        const size_t end = std::min(begin + size, text.size());
        if (text.compare(chunk, 4, "fmt ") == 0 && end - begin >= sizeof format) {
            format = read<Format>(text, begin);
        } else if (text.compare(chunk, 4, "data") == 0) {
            rate = static_cast<int>(format.rate);
            channels = format.channels;
            if (format.kind == kIntegers && format.bits == 16) {
                readSamples<int16_t>(text, begin, end, 1.0f / 32768, &samples);
            } else if (format.kind == kFloats && format.bits == 32) {
                readSamples<float>(text, begin, end, 1.0f, &samples);
            } else {
                return false;
            }
            return channels > 0;
        }
        chunk = begin + size + size % 2;
    }
    return false;
}

bool WavFile::save(const std::string& path) const {
    const auto size = static_cast<uint32_t>(samples.size() * sizeof(float));
    const auto frameSize = static_cast<uint16_t>(channels * sizeof(float));
    std::ofstream file(path, std::ios::binary);
    file << "RIFF";
    write(file, static_cast<uint32_t>(4 + 8 + sizeof(Format) + 8 + size));
    file << "WAVEfmt ";
    write(file, static_cast<uint32_t>(sizeof(Format)));
    write(file, Format{kFloats, static_cast<uint16_t>(channels), static_cast<uint32_t>(rate),
                       static_cast<uint32_t>(rate) * frameSize, frameSize, 32});
    file << "data";
    write(file, size);
    file.write(reinterpret_cast<const char*>(samples.data()), size);
    file.close();
    return !file.fail();
}
