/*
 * Filters an input signal with a time-frequency mask from a MessagePack file. decode() reads the
 * mask together with the settings for window, overlap and bands, so the reading must come first.
 * Each channel then goes through overlapping frames: window, transform, gains, inverse transform,
 * sum. Samples that no later frame reaches are divided by the summed windows, have the preemphasis
 * undone, are repaired where they clip, and go to the output in pieces. Progress goes through
 * setStatus, whose nonzero answer ends the work.
 */
#include "codec/Decoder.h"

#include "codec/Fourier.h"
#include "codec/Mask.h"
#include "codec/WarpBands.h"
#include "codec/WindowCache.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <limits>
#include <map>
#include <msgpack.hpp>
#include <sstream>

namespace swk::research::crypto {

namespace {

using Entries = std::map<std::string, msgpack::object>;

// Numbers and texts of a MessagePack map; what is missing counts as a wrong type.
class Document {
public:
    // Throws if the object isn't a map with texts as keys. The values still point into the
    // unpacked document, which must outlive this.
    explicit Document(const msgpack::object& map) : entries_(map.as<Entries>()) {}

    const msgpack::object& operator[](const char* key) const {
        const auto entry = entries_.find(key);
        if (entry == entries_.end()) throw msgpack::type_error();
        return entry->second;
    }
    std::string text(const char* key) const { return (*this)[key].as<std::string>(); }

    // A number that is not finite, or beyond its type, spoils the document.
    float real(const char* key) {
        const float value = (*this)[key].as<float>();
        // Keeps the pointer, not a copy, so keys must be literals or live as long.
        if (!std::isfinite(value)) spoilt_ = key;
        return value;
    }
    int whole(const char* key) {
        const float value = real(key);
        // 2 to the 31st is exact as a float, while the largest int would round up to it; hence
        // below the limit, not up to it. NaN fails both comparisons and gives 0.
        constexpr float kLimit = 2147483648.0f;
        if (value >= -kLimit && value < kLimit) return static_cast<int>(value);
        spoilt_ = key;
        return 0;
    }
    // The last such key, null when all were good.
    const char* spoilt() const { return spoilt_; }

private:
    Entries entries_;
    const char* spoilt_ = nullptr;
};

// Returns 1, so that a reader can report and fail in one statement.
template <class... Parts>
int Reject(const Parts&... parts) {
    ((std::cerr << "error: ") << ... << parts) << std::endl;
    return 1;
}

std::string ReadAll(std::ifstream& file) {
    file.seekg(0, std::ios::end);
    std::string content(static_cast<std::size_t>(file.tellg()), '\0');
    file.seekg(0);
    file.read(content.data(), static_cast<std::streamsize>(content.size()));
    // Cuts the text to what was really read.
    content.resize(static_cast<std::size_t>(file.gcount()));
    return content;
}

// Texts stay in the buffer instead of being copied. The limits are far above any mask and keep a damaged
// count from reserving memory.
msgpack::object_handle Unpack(const std::string& content) {
    constexpr std::size_t kMostEntries = 4096;
    constexpr std::size_t kDeepest = 32;
    const msgpack::unpack_limit limit(kMostEntries, kMostEntries, content.size(), content.size(),
                                      content.size(), kDeepest);
    // The unpacked texts and bytes are views, so the content must neither move nor change while
    // they are in use.
    const auto refer = [](msgpack::type::object_type, std::size_t, void*) { return true; };
    return msgpack::unpack(content.data(), content.size(), refer, nullptr, limit);
}

// Samples kept back from the output, so that it is written in large pieces.
constexpr std::size_t kPiece = 1 << 14;

} // namespace

// The overlapping frames of one channel.
struct Decoder::Resynthesis {
    explicit Resynthesis(int length)
        : window(core::math::QuickHamming().GetSingle(length)),
          synthesis(window.array() + std::numeric_limits<float>::min()),
          transform(length),
          frame(length),
          spectrum(transform.bins()),
          sum(Eigen::VectorXf::Zero(length)),
          weight(Eigen::VectorXf::Zero(length)) {}

    Eigen::VectorXf window;
    // The window for the second pass, after the inverse transform. Members are initialised in the
    // order they are declared, so window must stay before this and transform before spectrum.
    Eigen::VectorXf synthesis;
    core::math::RealTransform transform;
    Eigen::VectorXf frame;
    Eigen::VectorXcf spectrum;
    // What the frames so far add up to, from the first unfinished sample on, and the windows to divide it by.
    Eigen::VectorXf sum;
    Eigen::VectorXf weight;
    // The last sample that left the preemphasis filter, from which the next piece goes on.
    float lastSample = 0.0f;
};

Decoder::Decoder(const std::string& maskPath, const MatrixAdapter& input, std::int64_t,
                 const MatrixAdapter& output, const std::atomic<bool>& stop)
    : ThreadedProcessor(output, maskPath, stop),
      input_(input),
      inputChannels_(input.getChannelCount()),
      inputFrames_(input.getFrameCount()) {}

// The thread uses members of this class, which are gone by the time the base destructor runs. So
// the wait must be here.
Decoder::~Decoder() { waitForProcessToFinish(); }

void Decoder::process() {
    if (!decode()) setStatus(-1.0f);
}

bool Decoder::processInThread() { return startThread(); }

// The status goes to 0, to 5 once the mask is read, up to about 95 over the frames, and to 100 at
// the end.
bool Decoder::decode() {
    if (setStatus(0.0f) != 0) return false;
    Mask mask;
    int channels = 0;
    int sampleRate = 0;
    if (readFromMsgpack(&mask, &channels, &sampleRate) != 0) return false;
    if (setStatus(5.0f) != 0) return false;
    if (getWaveformFromMasks(mask, channels, sampleRate, getView()) != 0) return false;
    return setStatus(100.0f) == 0;
}

int Decoder::readFromMsgpack(Mask* mask, int* channels, int* sampleRate) {
    std::ifstream file(getPath(), std::ios::binary);
    if (!file) return Reject("can't open ", getPath());
    std::string content = ReadAll(file);
    // Declared after the content it points into. Both must last until the levels have been
    // checked.
    const msgpack::object_handle root = Unpack(content);
    const Document dataset(Document(root.get())["dataset"]);

    Document attributes(dataset["attributes"]);
    *sampleRate = attributes.whole("samplingFrequency");
    *channels = attributes.whole("channelNumber");
    setWindowLengthInSample(attributes.whole("windowLengthInSample"));
    setOverlapRate(attributes.real("overlapRate"));
    setPreemphasis(attributes.whole("preemphasis") != 0);
    setWindowType(attributes.text("windowType"));
    setFMaxTreatment(static_cast<float>(attributes.whole("FMaxTreatment")));
    setWarpBands(static_cast<float>(attributes.whole("warpBands")));
    setWarpType(attributes.text("warpType"));
    setAlpha(attributes.whole("alpha"));
    const float bitDepth = attributes.real("bitDepth");
    // The level that stands for full gain: 65535 for 16 bits, 255 for 8.
    const auto fullScale = static_cast<float>(std::pow(2.0, static_cast<double>(bitDepth)) - 1.0);
    // One check for all the numbers above, naming the last bad one.
    if (attributes.spoilt()) return Reject(attributes.spoilt(), " is out of range");
    // A depth of 0 gives a scale of 0, and a very large one infinity. Neither can be divided by.
    if (!(fullScale > 0.0f) || !std::isfinite(fullScale)) return Reject("bitDepth is out of range");

    const Document data(dataset["data"]);
    const std::string type = data.text("type");
    // NumPy's name for unsigned 16-bit numbers, low byte first.
    if (type != "<u2") return Reject("type is ", type, "; expected <u2");
    const auto shape = data["shape"].as<std::vector<int>>();
    if (shape.size() != 2) return Reject("shape size is ", shape.size(), "; expected 2");
    if (!data["nd"].as<bool>()) return Reject("nd is false; expected true");
    const auto levels = data["data"].as<std::string_view>();
    const auto count = static_cast<std::int64_t>(levels.size() / sizeof(std::uint16_t));
    // In 64 bits, as 70000 times 70000 is beyond an int. Two negative sizes have a positive
    // product, so the signs are tested on their own.
    const std::int64_t expected = std::int64_t{shape[0]} * shape[1];
    if (count != expected || shape[0] < 0 || shape[1] < 0) {
        return Reject("number of elements in data is ", count, "; expected ", expected);
    }
    // Must be worked out before the content moves, as the view may not survive that. The mask
    // takes over the whole content and finds its levels by this offset, without a copy.
    const std::size_t offset = levels.data() - content.data();
    *mask = Mask(std::move(content), offset, shape[1], shape[0], fullScale);
    return 0;
}

// The step from one frame to the next, with fractions cut off: a window of 2048 with an overlap of
// 0.75 gives 512, one of 1023 with 0.5 gives 511.
int Decoder::hop() const {
    return static_cast<int>((1.0f - getOverlapRate()) * static_cast<float>(getWindowLengthInSample()));
}

// Guards the arithmetic that follows. The last frame must start no later than the input ends: with
// 1000 samples and a hop of 256, four frames fit, as the last starts at 768, but a fifth would
// start at 1024. No frames at all is fine and gives silence.
bool Decoder::doesFit(const Mask& mask, int channels, int sampleRate, const MatrixAdapter& output) const {
    if (sampleRate <= 0 || !isFramingSupported() || hop() < 1) return false;
    if (channels < 0 || channels > inputChannels_ || channels > output.getChannelCount()) return false;
    if (output.getFrameCount() != inputFrames_) return false;
    const int frames = channels > 0 ? mask.columns() / channels : 0;
    return frames == 0 || (mask.bands() > 0 && std::int64_t{frames - 1} * hop() <= inputFrames_);
}

int Decoder::getWaveformFromMasks(const Mask& mask, int channels, int sampleRate,
                                  MatrixAdapter output) const {
    if (!doesFit(mask, channels, sampleRate, output)) return -1;
    WarpBands bands;
    const bool isWarped = getWarpType() != "none";
    if (isWarped) {
        if (getFMaxTreatment(sampleRate) <= 0.0f || createWarpBands(&bands, sampleRate) != 0) return -1;
        // The file's bands must be the ones that its settings describe, or the gains would land on
        // other frequencies.
        if (bands.bands() != mask.bands()) return -1;
    }

    // Output channels beyond those of the mask stay silent, and giveUp relies on the zeros past
    // what is stored.
    output.setConstant(0.0f);
    for (int channel = 0; channel < channels; ++channel) {
        if (getWaveformChannelFromMask(mask, isWarped ? &bands : nullptr, channel, channels, output) != 0)
            return -1;
    }
    return 0;
}

int Decoder::getWaveformChannelFromMask(const Mask& mask, const WarpBands* bands, int channel, int channels,
                                        MatrixAdapter& output) const {
    // New for each channel, so that no sums or filter state carry over.
    Resynthesis work(getWindowLengthInSample());
    DecodedRow row;
    // Moves what is ready to the output; the last sample looked at stays as the anchor of a repair.
    const auto store = [&] {
        // The end is exclusive. With a clipped run open from 18000 on, sample 17999 and what
        // follows stay, since the repair starts from there. With no run and 20000 examined, sample
        // 19999 stays, as a run may begin right after it. Once the row is complete, all of it
        // goes.
        const int end = row.end() == inputFrames_ ? row.end() : (row.run > 0 ? row.run : row.examined) - 1;
        const int count = end - row.first;
        output.setBufferBlock(Eigen::Map<Eigen::MatrixXf>(row.samples.data(), 1, count), channel, row.first,
                              1, count);
        row.samples.erase(row.samples.begin(), row.samples.begin() + count);
        row.first = end;
    };
    const auto finish = [&](int count) {
        // Never past the end of the input; a count of 0 does nothing.
        finishSamples(std::min(count, inputFrames_ - row.end()), channel, work, row);
        if (row.samples.size() >= kPiece) store();
    };
    const auto giveUp = [&] {
        // Wipes what this channel has already stored, so that a stopped channel is silent and not
        // half done.
        const Eigen::MatrixXf silence = Eigen::MatrixXf::Zero(1, kPiece);
        for (int frame = 0; frame < row.first; frame += kPiece) {
            output.setBufferBlock(silence, channel, frame, 1, std::min<int>(kPiece, row.first - frame));
        }
        return -1;
    };

    const int frames = mask.columns() / channels;
    // All channels together add 90: with 2 channels of 1000 frames, 0.045 for each frame.
    const float progress = 90.0f / static_cast<float>(channels) / static_cast<float>(frames);
    const int half = getWindowLengthInSample() / 2;
    Eigen::VectorXf bandGains(mask.bands()), binGains(bands ? bands->bins() : 0);
    for (int i = 0; i < frames; ++i) {
        if (isStopped()) return giveUp();
        // The channels follow one another in the mask: with 1000 frames each, frame 3 of the
        // second channel is column 1003.
        mask.gains(channel * frames + i, bandGains.data());
        if (bands) bands->unfold(bandGains.data(), binGains.data());
        applyMaskOnTrame(bands ? binGains.head(std::min<Eigen::Index>(half, binGains.size()))
                               : bandGains.head(bandGains.size()),
                         i * hop(), channel, work);
        // The next frame starts one hop later, so the first hop of the pending sums is final. It
        // also brings their start to where that frame begins.
        finish(hop());
        if (setStatus(getStatus() + progress) != 0) {
            setStatus(-1.0f);
            return giveUp();
        }
    }
    // What the last frames reach comes out first; beyond that the sums are 0, which gives silence
    // up to the length of the input.
    while (row.end() < inputFrames_) {
        finish(getWindowLengthInSample());
    }
    store();
    return 0;
}

void Decoder::applyMaskOnTrame(const Eigen::Ref<const Eigen::VectorXf>& gains, int start, int channel,
                               Resynthesis& work) const {
    const int length = getWindowLengthInSample();
    // A frame that reaches past the end of the input is filled up with zeros. doesFit has made
    // sure that this isn't negative.
    const int available = std::min(length, inputFrames_ - start);
    work.frame.head(available) = input_.getBufferBlock(channel, start, 1, available).row(0);
    work.frame.tail(length - available).setZero();
    if (getPreemphasis()) FIRfilt1(work.frame, kPreemphasis, start >= 2 ? input_(channel, start - 1) : 0.0f);
    work.frame.array() *= work.window.array();

    // Bins above the mask take its mean. The bin at half the sample rate is never masked.
    work.transform.forward(work.frame.data(), work.spectrum.data());
    const Eigen::Index half = length / 2;
    // A mask with more gains than bins is cut. With 1024 bins and 800 gains, bins 800 to 1023 take
    // the mean of the 800.
    const Eigen::Index masked = std::min(half, gains.size());
    work.spectrum.head(masked).array() *= gains.head(masked).array();
    if (masked < half)
        work.spectrum.segment(masked, half - masked) *= gains.sum() / static_cast<float>(masked);
    work.transform.inverse(work.spectrum.data(), work.frame.data());

    // Both sums carry the same windows, so that dividing them gives the signal back where the gain
    // is 1: a sample of 0.8 under windows of 0.5 and 0.5 adds 0.2 here and 0.25 to the weight, and
    // 0.2 / 0.25 is 0.8.
    work.sum.array() += work.frame.array() * work.synthesis.array();
    work.weight.array() += work.window.array() * work.synthesis.array();
}

void Decoder::finishSamples(int count, int channel, Resynthesis& work, DecodedRow& row) const {
    // The lines below read the first and the last sample, which an empty piece doesn't have. The
    // count must not exceed the window length, as the sums hold no more.
    if (count == 0) return;
    // Where no frame reached, the weight is 0 and the result silence.
    Eigen::VectorXf samples =
        (work.weight.head(count).array() > 0.0f)
            .select(work.sum.head(count).array() / work.weight.head(count).array(), 0.0f);
    if (getPreemphasis()) {
        // Brings in the feedback from the end of the former piece, so that the pieces join without
        // a step.
        samples[0] -= kPreemphasis * work.lastSample;
        IIRfilt1(samples, kPreemphasis);
        // Taken before the repair, which changes the row alone: a repaired sample must not feed
        // back into the filter.
        work.lastSample = samples[count - 1];
    }
    row.samples.insert(row.samples.end(), samples.data(), samples.data() + count);
    // Moves the unfinished rest to the front and clears the room behind it for the next frame: of
    // 2048 sums with 512 finished, 1536 move. The copy goes towards the front, so the overlap does
    // no harm.
    for (Eigen::VectorXf* const pending : {&work.sum, &work.weight}) {
        std::copy(pending->data() + count, pending->data() + pending->size(), pending->data());
        pending->tail(count).setZero();
    }
    // Goes on from the last sample examined, so a run may begin in one piece and end in a later
    // one.
    detectAndRemoveClipping(input_, row, channel);
}

} // namespace swk::research::crypto
