/*
 * Computes the band powers of the whole recording in memory before writing any, because the level
 * scale needs the largest power of all channels before the first level can be stored. encode()
 * drives both halves: encodeChannel() slides a window over one channel and fills its block of the
 * matrix, then writeToMsgpack() quantises the matrix column by column. Progress is added to the
 * current status, so the steps rely on encode() having set it to 0. A non-zero result of
 * setStatus() ends the work just as a stop does.
 */
#include "codec/Encoder.h"

#include "codec/Fourier.h"
#include "codec/Levels.h"
#include "codec/Spectrum.h"
#include "codec/WarpBands.h"
#include "codec/WindowCache.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <msgpack.hpp>

namespace swk::research::crypto {

namespace {

// The library packs a float with a whole value as an integer; the service expects floats.
void WriteFloat(std::ostream& file, float value) {
    // MessagePack wants the high byte first whatever the machine's own order, hence the shifts:
    // 1.0 has the bits 3f800000 and is written as ca 3f 80 00 00, where ca marks a 32-bit float.
    std::uint32_t bits;
    static_assert(sizeof bits == sizeof value);
    std::memcpy(&bits, &value, sizeof bits);
    file.put(static_cast<char>(0xca));
    for (int shift = 24; shift >= 0; shift -= 8) {
        file.put(static_cast<char>(bits >> shift & 0xff));
    }
}

} // namespace

Encoder::Encoder(const MatrixAdapter& input, const std::string& outputPath, std::int64_t sampleRate,
                 const std::atomic<bool>& stop)
    : ThreadedProcessor(input, outputPath, stop),
      channels_(input.getChannelCount()),
      signalLength_(input.getFrameCount()),
      sampleRate_(sampleRate) {}

// A running thread uses the members of this class, so it has to end before they are destroyed; the
// base destructor would come too late.
Encoder::~Encoder() { waitForProcessToFinish(); }

void Encoder::process() {
    if (!encode()) setStatus(-1.0f);
}

bool Encoder::processInThread() { return startThread(); }

bool Encoder::encode() const {
    if (setStatus(0.0f) != 0 || isStopped()) return false;
    Eigen::MatrixXf representation;
    if (computeRepresentationMatrix(representation, &channels_, &signalLength_, &sampleRate_) != 0)
        return false;
    if (setStatus(75.0f) != 0 || isStopped()) return false;
    if (writeToMsgpack(representation) != 0) return false;
    // A stop that arrives after the last column still ends with -1, although the file is complete
    // by then.
    return setStatus(100.0f) == 0 && !isStopped();
}

int Encoder::hop() const {
    const int length = getWindowLengthInSample();
    // The overlap is cut to whole samples, which rounds the hop up: length 5 with overlap 0.5
    // gives 5 - 2 = 3.
    return length - static_cast<int>(getOverlapRate() * static_cast<float>(length));
}

int Encoder::computeRepresentationMatrix(Eigen::MatrixXf& output, const int* channels,
                                         const int* signalLength, const std::int64_t* sampleRate) const {
    if (setStatus(getStatus() + 5.0f) != 0) return -1;
    if (*channels < 1 || !isFramingSupported()) return -1;
    WarpBands bands;
    if (createWarpBands(&bands, *sampleRate) != 0) return -1;
    if (setStatus(getStatus() + 20.0f) != 0) return -1;

    const int frames = countFrames(*signalLength, hop());
    Eigen::MatrixXf representation(bands.bands(), static_cast<Eigen::Index>(frames) * *channels);
    for (int channel = 0; channel < *channels; ++channel) {
        if (!encodeChannel(channel, *signalLength, bands,
                           representation.middleCols(Eigen::Index(channel) * frames, frames)))
            return -1;
        if (setStatus(getStatus() + 50.0f / static_cast<float>(*channels)) != 0) return -1;
    }
    // Handed over last, so that the early returns above leave the caller's matrix alone.
    output = std::move(representation);
    return 0;
}

bool Encoder::encodeChannel(int channel, int signalLength, const WarpBands& bands,
                            Eigen::Ref<Eigen::MatrixXf> block) const {
    const int length = getWindowLengthInSample();
    const int hop = this->hop();
    const Eigen::VectorXf window = core::math::QuickHamming().GetSingle(length);
    core::math::RealTransform transform(length);
    Eigen::VectorXf samples(length), frame(length), powers(bands.bins());
    Eigen::VectorXcf spectrum(transform.bins());

    // Fills the end of the samples with the next ones of the channel, and with silence past its end.
    int position = 0;
    // The last unfiltered sample of the load before, which lets the filter run on across two loads
    // without a seam. Silence precedes the first.
    float previous = 0.0f;
    const auto load = [&](int count) {
        // The position stops at the signal length, so this falls to 0 past the end and does not
        // become negative.
        const int available = std::min(count, signalLength - position);
        Eigen::VectorXf fresh = getView().getBufferBlock(channel, position, 1, available).row(0);
        // Taken before the filter overwrites the samples.
        const float last = available > 0 ? fresh[available - 1] : 0.0f;
        if (getPreemphasis()) FIRfilt1(fresh, kPreemphasis, previous);
        samples.tail(count).head(available) = fresh;
        samples.tail(count - available).setZero();
        position += available;
        previous = last;
    };

    load(length);
    for (Eigen::Index i = 0; i < block.cols(); ++i) {
        if (isStopped()) return false;
        // The overlap is moved, not loaded again, as it is already filtered. With length 4 and hop
        // 2 over 5 samples, the first frame holds samples 0 to 3, the second 2, 3, 4 and a zero.
        if (i > 0) {
            std::copy(samples.data() + hop, samples.data() + length, samples.data());
            load(hop);
        }
        // The window is applied to a copy, since the next frame needs the overlapping samples
        // unweighted.
        frame = samples.cwiseProduct(window);
        transform.forward(frame.data(), spectrum.data());
        powers = spectrum.head(powers.size()).cwiseAbs2();
        bands.fold(powers.data(), block.col(i).data());
    }
    return true;
}

int Encoder::writeToMsgpack(const Eigen::MatrixXf& representation) const {
    // Passes over values that are not numbers. An empty matrix has no maximum, hence the 0.
    const float largest =
        representation.size() > 0 ? representation.maxCoeff<Eigen::PropagateNumbers>() : 0.0f;
    const LevelScale scale(largest, getAlpha());
    // Throws for more bytes than a 32-bit length can state, and does so before an existing file is
    // emptied.
    const std::uint32_t bytes =
        msgpack::checked_get_container_size(representation.size() * sizeof(std::uint16_t));

    std::ofstream file(getPath(), std::ios::binary | std::ios::trunc);
    if (!file) return -1;
    msgpack::packer<std::ostream> packer(file);
    packer.pack_map(1);
    packer.pack("dataset");
    packer.pack_map(3);
    packer.pack("name");
    packer.pack("mixData");
    packer.pack("attributes");
    writeAttributes(file, scale.maxDb());

    packer.pack("data");
    packer.pack_map(4);
    packer.pack("type");
    packer.pack("<u2");
    packer.pack("shape");
    packer.pack_array(2);
    // Frames come before bands because a whole column is written at a time, so the band index runs
    // fastest.
    packer.pack(static_cast<std::int64_t>(representation.cols()));
    packer.pack(static_cast<std::int64_t>(representation.rows()));
    packer.pack("nd");
    packer.pack(true);
    packer.pack("data");
    // This writes the length alone; the loop below has to deliver exactly that many bytes, columns
    // x rows x 2.
    packer.pack_str(bytes);
    std::string column(representation.rows() * sizeof(std::uint16_t), '\0');
    for (Eigen::Index i = 0; i < representation.cols(); ++i) {
        if (isStopped()) return -1;
        char* byte = column.data();
        for (const float power : representation.col(i)) {
            // The low byte goes first, as "<u2" announces: 0x1234 becomes 34 12.
            const std::uint16_t level = scale.level(power);
            *byte++ = static_cast<char>(level & 0xff);
            *byte++ = static_cast<char>(level >> 8);
        }
        file.write(column.data(), static_cast<std::streamsize>(column.size()));
    }
    // Closing flushes what is still buffered, so a failed last write shows in the result.
    file.close();
    return file ? 0 : -1;
}

void Encoder::writeAttributes(std::ostream& file, float maxDb) const {
    msgpack::packer<std::ostream> packer(file);
    const auto writeFloat = [&](const char* key, float value) {
        packer.pack(key);
        WriteFloat(file, value);
    };
    const auto write = [&](const char* key, const auto& value) {
        packer.pack(key);
        packer.pack(value);
    };
    // Has to match the number of keys written below, or a reader loses its place in the rest of
    // the document.
    packer.pack_map(14);
    writeFloat("samplingFrequency", static_cast<float>(sampleRate_));
    writeFloat("channelNumber", static_cast<float>(channels_));
    writeFloat("signalInputLength", static_cast<float>(signalLength_));
    write("windowLengthInSample", getWindowLengthInSample());
    writeFloat("overlapRate", getOverlapRate());
    write("preemphasis", getPreemphasis());
    write("windowType", getWindowType());
    writeFloat("FMaxTreatment", getFMaxTreatment());
    writeFloat("warpBands", getWarpBands());
    write("warpType", getWarpType());
    write("alpha", getAlpha());
    writeFloat("maxDbValue", maxDb);
    writeFloat("dynamic", LevelScale::kDynamic);
    writeFloat("bitDepth", LevelScale::kBitDepth);
}

} // namespace swk::research::crypto
