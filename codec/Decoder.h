#pragma once

#include "codec/ThreadedProcessor.h"

#include <vector>

namespace swk::research::crypto {

class Mask;

// The decoded samples of one channel on their way to the output.
struct DecodedRow {
    int end() const { return first + static_cast<int>(samples.size()); }
    float& operator()(int frame) { return samples[frame - first]; }

    int first = 0; // frame of the first sample
    std::vector<float> samples;
    int examined = 1; // next frame to look at for clipping
    int run = 0;      // first frame of the open run of clipped samples, 0 without one
};

// Applies a downloaded time-frequency mask to the spectrum of the local recording and writes the separated
// audio, sample for sample beside the input.
//
// The mask file states its own analysis parameters, and nothing in it is trusted: a mask that is damaged or
// does not fit the recording ends with status -1 and the output untouched. The status is 5 once the mask is
// read and rises with each frame. A stop takes effect at the next frame; the channels finished before it stay
// in the output, the others are silent.
//
// Decoder.cpp applies the mask, ClippingRepair.cpp mends what is too loud afterwards.
class Decoder : public ThreadedProcessor {
public:
    // The decoder works at the sample rate that the mask states, not at the one given here.
    Decoder(const std::string& maskPath, const MatrixAdapter& input, std::int64_t sampleRate,
            const MatrixAdapter& output, const std::atomic<bool>& stop);
    ~Decoder() override;

    void process() override;
    bool processInThread() override;

    // Reads the mask and takes over its parameters. 0, or 1 for a rejected file, with the reason on the
    // standard error stream. Throws what the MessagePack library throws for a document that is damaged or of
    // another shape.
    int readFromMsgpack(Mask* mask, int* channels, int* sampleRate);

    // Decodes all channels into the output. 0, or -1 on a stop or for a mask that does not fit the recording.
    int getWaveformFromMasks(const Mask& mask, int channels, int sampleRate, MatrixAdapter output) const;

    // Repairs what has arrived of a channel since the last call: where the voice, or the recording without
    // it, leaves the full-scale range, the voice is redrawn between the samples around.
    void detectAndRemoveClipping(const MatrixAdapter& input, DecodedRow& row, int channel) const;
    // Redraws the voice between its first and its last sample so that it and the rest of the recording are as
    // smooth as the range allows. One channel a row.
    void localConservativeClippingRemoval(const Eigen::MatrixXf& mix, Eigen::MatrixXf* voice) const;

private:
    struct Resynthesis;

    bool decode();
    int hop() const;
    bool doesFit(const Mask& mask, int channels, int sampleRate, const MatrixAdapter& output) const;
    int getWaveformChannelFromMask(const Mask& mask, const WarpBands* bands, int channel, int channels,
                                   MatrixAdapter& output) const;
    void applyMaskOnTrame(const Eigen::Ref<const Eigen::VectorXf>& gains, int start, int channel,
                          Resynthesis& work) const;
    void finishSamples(int count, int channel, Resynthesis& work, DecodedRow& row) const;

    MatrixAdapter input_;
    int inputChannels_;
    int inputFrames_;
};

} // namespace swk::research::crypto
