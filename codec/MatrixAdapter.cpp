/*
 * Reads and writes a caller's interleaved samples through Eigen maps, converting where the
 * buffer's kind differs from the one asked for. Each access tests shorts_ to tell the kind, so
 * setInputBuffer() has to clear the pointer it does not set. The full-buffer getters go through
 * the block getters, which keeps the conversion rules in one place.
 */
#include "codec/MatrixAdapter.h"

#include <cmath>

namespace swk::research::crypto {

namespace {

constexpr float kFullScale = 32767.0f;

float ToFloat(short sample) { return static_cast<float>(sample) / kFullScale; }

float ToFinite(float sample) { return std::isfinite(sample) ? sample : 0.0f; }

// Cuts towards zero: 0.5 becomes 16383.5 and then 16383, -0.5 becomes -16383.
short ToInt16(float sample) {
    const float scaled = sample * kFullScale;
    // The limits come before the cast, because converting a float outside the range of short is
    // undefined. A value that is not a number fails both comparisons, differs from itself and ends
    // as 0.
    if (scaled >= 32767.0f) return 32767;
    if (scaled <= -32768.0f) return -32768;
    return scaled == scaled ? static_cast<short>(scaled) : 0;
}

// A caller's buffer as a matrix with a frame in each column.
template <class Sample>
auto View(Sample* data, int channels, int frames) {
    using Matrix = Eigen::Matrix<std::remove_const_t<Sample>, Eigen::Dynamic, Eigen::Dynamic>;
    // Eigen stores column by column, so a column of all channels is exactly one interleaved frame
    // and nothing needs to be rearranged.
    return Eigen::Map<std::conditional_t<std::is_const_v<Sample>, const Matrix, Matrix>>(data, channels,
                                                                                         frames);
}

} // namespace

void MatrixAdapter::setInputBuffer(float* data, int channels, int frames) {
    floats_ = data;
    shorts_ = nullptr;
    channels_ = channels;
    frames_ = frames;
}

void MatrixAdapter::setInputBuffer(short* data, int channels, int frames) {
    floats_ = nullptr;
    shorts_ = data;
    channels_ = channels;
    frames_ = frames;
}

Eigen::MatrixXf MatrixAdapter::getBuffer() const { return getBufferBlock(0, 0, channels_, frames_); }

Int16Matrix MatrixAdapter::getBufferAsInt16() const {
    return getBufferBlockAsInt16(0, 0, channels_, frames_);
}

Eigen::MatrixXf MatrixAdapter::getBufferBlock(int firstChannel, int firstFrame, int channels,
                                              int frames) const {
    // The return type makes Eigen evaluate the expression into a matrix of its own, so the result
    // does not refer to the buffer.
    if (shorts_) {
        return View(shorts_, channels_, frames_)
            .block(firstChannel, firstFrame, channels, frames)
            .unaryExpr(&ToFloat);
    }
    return View(floats_, channels_, frames_)
        .block(firstChannel, firstFrame, channels, frames)
        .unaryExpr(&ToFinite);
}

Int16Matrix MatrixAdapter::getBufferBlockAsInt16(int firstChannel, int firstFrame, int channels,
                                                 int frames) const {
    if (shorts_) return View(shorts_, channels_, frames_).block(firstChannel, firstFrame, channels, frames);
    return View(floats_, channels_, frames_)
        .block(firstChannel, firstFrame, channels, frames)
        .unaryExpr(&ToInt16);
}

void MatrixAdapter::setBufferBlock(const Eigen::Ref<const Eigen::MatrixXf>& samples, int firstChannel,
                                   int firstFrame, int channels, int frames) {
    // The samples may be larger than the block but not smaller.
    const auto corner = samples.topLeftCorner(channels, frames);
    if (shorts_) {
        View(shorts_, channels_, frames_).block(firstChannel, firstFrame, channels, frames) =
            corner.unaryExpr(&ToInt16);
    } else {
        // Floats are stored as they come, even beyond full scale or not finite; such values are
        // replaced when they are read.
        View(floats_, channels_, frames_).block(firstChannel, firstFrame, channels, frames) = corner;
    }
}

void MatrixAdapter::setConstant(float value) {
    if (shorts_) {
        // The value is on the float scale: 1.0 fills a 16-bit buffer with 32767.
        View(shorts_, channels_, frames_).setConstant(ToInt16(value));
    } else {
        View(floats_, channels_, frames_).setConstant(value);
    }
}

void MatrixAdapter::setConstant(short value) {
    if (shorts_) {
        View(shorts_, channels_, frames_).setConstant(value);
    } else {
        View(floats_, channels_, frames_).setConstant(ToFloat(value));
    }
}

float MatrixAdapter::operator()(int channel, int frame) const {
    // Widened before the product, which can exceed an int in a long recording. With 2 channels,
    // channel 1 of frame 3 is at 3 * 2 + 1 = 7.
    const auto index = static_cast<std::ptrdiff_t>(frame) * channels_ + channel;
    return shorts_ ? ToFloat(shorts_[index]) : ToFinite(floats_[index]);
}

} // namespace swk::research::crypto
