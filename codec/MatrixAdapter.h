#pragma once

#include <Eigen/Core>

namespace swk::research::crypto {

using Int16Matrix = Eigen::Matrix<short, Eigen::Dynamic, Eigen::Dynamic>;

// Shows a caller's interleaved buffer of float or 16-bit samples as a matrix of channels x frames.
//
// The buffer stays the caller's: the adapter neither allocates nor frees it, and a copy of an adapter is one
// more view of the same samples. Samples cross between the kinds with the scale 32767. Going to 16 bits cuts
// the fraction off and stops at full scale. What is read is always finite: a single sample that is not would
// spoil all that follows it in a filter, so it counts as silence. Blocks must lie inside the buffer; nothing
// checks that.
class MatrixAdapter {
public:
    MatrixAdapter() = default;
    MatrixAdapter(float* data, int channels, int frames) { setInputBuffer(data, channels, frames); }
    MatrixAdapter(short* data, int channels, int frames) { setInputBuffer(data, channels, frames); }

    // Points this view at another buffer, which may be of the other kind.
    void setInputBuffer(float* data, int channels, int frames);
    void setInputBuffer(short* data, int channels, int frames);

    int getChannelCount() const { return channels_; }
    int getFrameCount() const { return frames_; }

    // Copies of all samples, or of a block of them.
    Eigen::MatrixXf getBuffer() const;
    Int16Matrix getBufferAsInt16() const;
    Eigen::MatrixXf getBufferBlock(int firstChannel, int firstFrame, int channels, int frames) const;
    Int16Matrix getBufferBlockAsInt16(int firstChannel, int firstFrame, int channels, int frames) const;

    // Writes the top left corner of the samples over a block of the buffer.
    void setBufferBlock(const Eigen::Ref<const Eigen::MatrixXf>& samples, int firstChannel, int firstFrame,
                        int channels, int frames);
    void setConstant(float value);
    void setConstant(short value);

    float operator()(int channel, int frame) const;

private:
    // One of the two is null.
    float* floats_ = nullptr;
    short* shorts_ = nullptr;
    int channels_ = 0;
    int frames_ = 0;
};

} // namespace swk::research::crypto
