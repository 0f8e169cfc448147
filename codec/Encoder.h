#pragma once

#include "codec/ThreadedProcessor.h"

#include <iosfwd>

namespace swk::research::crypto {

// Turns a recording into the file that is uploaded in its place: the short-time power spectrum of every
// channel, folded into auditory bands and stored as 16-bit levels over a range of 100 dB, one MessagePack
// document with its analysis parameters.
//
// The status runs 0, 5, 25, then up to 75 with the channels, and 100 once the file is written. A stop takes
// effect within one frame. The file is the caller's to remove, also after a stop.
class Encoder : public ThreadedProcessor {
public:
    Encoder(const MatrixAdapter& input, const std::string& outputPath, std::int64_t sampleRate,
            const std::atomic<bool>& stop);
    ~Encoder() override;

    void process() override;
    bool processInThread() override;

    // The spectrogram of the recording: a band in each row, the frames of channel 0 and then those of the
    // next channels in the columns. 0, or -1 with the output untouched.
    int computeRepresentationMatrix(Eigen::MatrixXf& output, const int* channels, const int* signalLength,
                                    const std::int64_t* sampleRate) const;
    // Quantises a spectrogram and writes the file. 0, or -1 when that failed or was stopped.
    int writeToMsgpack(const Eigen::MatrixXf& representation) const;

private:
    bool encode() const;
    int hop() const;
    bool encodeChannel(int channel, int signalLength, const WarpBands& bands,
                       Eigen::Ref<Eigen::MatrixXf> block) const;
    void writeAttributes(std::ostream& file, float maxDb) const;

    int channels_;
    int signalLength_;
    std::int64_t sampleRate_;
};

} // namespace swk::research::crypto
