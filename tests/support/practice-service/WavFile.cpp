/*
 * Reads and writes RIFF/WAVE sound files as interleaved float samples. load takes the whole file
 * into memory and walks its chunks. The format chunk has to come before the data chunk, because
 * the data is decoded with whatever format was read up to then. A table picks the reader and the
 * scale by kind and bits. save writes one fixed layout of 32-bit floats, which load reads back
 * through the same table.
 */
#include "tests/support/practice-service/WavFile.h"

#include <cstring>
#include <fstream>
#include <iterator>

// Like the format itself, this takes a machine that stores the low byte first.
namespace {

constexpr uint16_t kIntegers = 1;
constexpr uint16_t kFloats = 3;
// The kind then stands further on in the chunk.
constexpr uint16_t kExtensible = 0xfffe;
constexpr size_t kExtendedKind = 24;

// The members lie as in the file and fill 16 bytes without padding, so the struct is copied from
// and to the file as a whole.
struct Format {
    uint16_t kind;
    uint16_t channels;
    uint32_t rate;
    uint32_t bytesPerSecond;
    uint16_t bytesPerFrame;
    uint16_t bits;
};

// Copies the bytes because the position may not be aligned for T. The caller makes sure that
// sizeof(T) bytes follow it.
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

// Takes exactly three bytes, by which readSamples steps on. Only the top byte carries the sign: 00
// 00 80 gives -128 * 65536 = -8388608, which the scale turns into -1.
struct Int24 {
    operator float() const {
        return static_cast<float>(static_cast<int8_t>(bytes[2]) * 65536 + bytes[1] * 256 + bytes[0]);
    }
    uint8_t bytes[3];
};

template <class T>
void readSamples(const std::string& text, size_t begin, size_t end, float scale,
                 std::vector<float>* samples) {
    // The division drops an incomplete sample at the end, so the loop stays before end.
    samples->resize((end - begin) / sizeof(T));
    for (float& sample : *samples) {
        sample = static_cast<float>(read<T>(text, begin)) * scale;
        begin += sizeof(T);
    }
}

constexpr struct {
    uint16_t kind;
    uint16_t bits;
    float scale;
    decltype(&readSamples<float>) readSamples;
} kSampleTypes[] = {
    {kIntegers, 16, 1.0f / 32768, readSamples<int16_t>},
    {kIntegers, 24, 1.0f / 8388608, readSamples<Int24>},
    {kIntegers, 32, 1.0f / 2147483648, readSamples<int32_t>},
    {kFloats, 32, 1.0f, readSamples<float>},
    {kFloats, 64, 1.0f, readSamples<double>},
};

} // namespace

bool WavFile::load(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    // A file that cannot be opened gives an empty text and fails here. The size is checked before
    // the second compare, which throws when it starts behind the end.
    if (text.compare(0, 4, "RIFF") != 0 || text.size() < 12 || text.compare(8, 4, "WAVE") != 0) return false;
    Format format{};
    for (size_t chunk = 12; chunk + 8 <= text.size();) {
        const size_t begin = chunk + 8;
        const size_t size = read<uint32_t>(text, chunk + 4);
        // A chunk that claims more than the file holds is cut at the end of the file.
        const size_t end = std::min(begin + size, text.size());
        if (text.compare(chunk, 4, "fmt ") == 0 && end - begin >= sizeof format) {
            format = read<Format>(text, begin);
            if (format.kind == kExtensible && end - begin >= kExtendedKind + sizeof format.kind)
                format.kind = read<uint16_t>(text, begin + kExtendedKind);
        } else if (text.compare(chunk, 4, "data") == 0) {
            rate = static_cast<int>(format.rate);
            channels = format.channels;
            // Without an earlier format chunk the kind is 0, which no row has.
            for (const auto& type : kSampleTypes) {
                if (type.kind != format.kind || type.bits != format.bits) continue;
                type.readSamples(text, begin, end, type.scale, &samples);
                return channels > 0 && rate > 0;
            }
            return false;
        }
        // Chunks start at even positions: one of 5 bytes is followed by a filler byte.
        chunk = begin + size + size % 2;
    }
    return false;
}

bool WavFile::save(const std::string& path) const {
    // The format counts bytes in 32 bits.
    if (samples.size() >= (size_t{1} << 30) - 64) return false;
    const auto size = static_cast<uint32_t>(samples.size() * sizeof(float));
    const auto frameSize = static_cast<uint16_t>(channels * sizeof(float));
    std::ofstream file(path, std::ios::binary);
    file << "RIFF";
    // Counts what follows this field: 36 bytes and the samples, so 436 for 100 samples.
    write(file, static_cast<uint32_t>(4 + 8 + sizeof(Format) + 8 + size));
    file << "WAVEfmt ";
    write(file, static_cast<uint32_t>(sizeof(Format)));
    write(file, Format{kFloats, static_cast<uint16_t>(channels), static_cast<uint32_t>(rate),
                       static_cast<uint32_t>(rate) * frameSize, frameSize, 32});
    file << "data";
    write(file, size);
    file.write(reinterpret_cast<const char*>(samples.data()), size);
    // Closing writes out what is still buffered, so a full disk shows in fail() only after it.
    file.close();
    return !file.fail();
}
