#include "codec/Wave.h"

#include <algorithm>
#include <fstream>
#include <iostream>
#include <memory>
#include <samplerate.h>
#include <vector>

namespace swk::core::wave {

namespace {

void WriteLittleEndian(std::ostream& file, std::uint64_t value, int bytes) {
    for (int i = 0; i < bytes; ++i, value >>= 8) {
        file.put(static_cast<char>(value & 0xff));
    }
}

// A whole song takes seconds, so it goes in pieces with a look at the flag before each.
int convert(const Eigen::MatrixXf& input, Eigen::MatrixXf& output, double ratio,
            const std::atomic<bool>* stop) {
    constexpr long kPiece = 1 << 16;
    int error = 0;
    const std::unique_ptr<SRC_STATE, SRC_STATE* (*)(SRC_STATE*)> converter(
        src_new(SRC_SINC_BEST_QUALITY, static_cast<int>(input.rows()), &error), src_delete);
    SRC_DATA piece{};
    piece.src_ratio = ratio;
    for (long read = 0, written = 0; error == 0 && written < output.cols();) {
        if (stop && *stop) return -1;
        piece.data_in = input.data() + read * input.rows();
        piece.input_frames = std::min<long>(kPiece, static_cast<long>(input.cols()) - read);
        piece.end_of_input = read + piece.input_frames == input.cols();
        piece.data_out = output.data() + written * output.rows();
        piece.output_frames = static_cast<long>(output.cols()) - written;
        error = src_process(converter.get(), &piece);
        read += piece.input_frames_used;
        written += piece.output_frames_gen;
        // What rounding leaves at the end stays silent.
        if (piece.end_of_input && piece.output_frames_gen == 0) break;
    }
    return error;
}

} // namespace

int monoConvert(const research::crypto::MatrixAdapter& input, Eigen::MatrixXf& output) {
    const int channels = input.getChannelCount();
    output.resize(1, input.getFrameCount());
    for (int frame = 0; frame < input.getFrameCount(); ++frame) {
        float sum = 0.0f;
        for (int channel = 0; channel < channels; ++channel) {
            sum += input(channel, frame);
        }
        output(0, frame) = sum / static_cast<float>(channels);
    }
    return 0;
}

int resample(int inputRate, int outputRate, Eigen::MatrixXf& audio, const std::atomic<bool>* stop) {
    const float ratio = static_cast<float>(outputRate) / static_cast<float>(inputRate);
    const auto frames = static_cast<long>(static_cast<float>(audio.cols()) * ratio);
    Eigen::MatrixXf resampled = Eigen::MatrixXf::Zero(audio.rows(), frames);
    const int error = convert(audio, resampled, ratio, stop);

    audio = std::move(resampled);
    if (error != 0) {
        audio.setZero();
        return -1;
    }
    const float peak = audio.size() > 0 ? audio.cwiseAbs().maxCoeff() : 0.0f;
    if (peak > 0.0f) audio /= peak;
    return 0;
}

std::uint64_t writeHeader(std::ofstream& file, int sampleRate, int channels, int bytesPerSample) {
    file << "RIFF----WAVEfmt ";
    WriteLittleEndian(file, 16, 4);
    WriteLittleEndian(file, 1, 2);
    WriteLittleEndian(file, channels, 2);
    WriteLittleEndian(file, sampleRate, 4);
    WriteLittleEndian(file, std::uint64_t(sampleRate) * bytesPerSample * channels, 4);
    WriteLittleEndian(file, channels * bytesPerSample, 2);
    WriteLittleEndian(file, bytesPerSample * 8, 2);
    return static_cast<std::uint64_t>(file.tellp());
}

int updateFileInfo(std::ofstream& file, std::uint64_t dataChunk) {
    const auto end = static_cast<std::uint64_t>(file.tellp());
    file.seekp(static_cast<std::streamoff>(dataChunk + 4));
    WriteLittleEndian(file, end - dataChunk - 8, 4);
    file.seekp(4);
    WriteLittleEndian(file, end - 8, 4);
    return 0;
}

int writeWav(const std::string& path, const Eigen::MatrixXf& audio, int sampleRate) {
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    if (!file) {
        std::cout << "Could not open \"" << path << "\"" << std::endl;
        return -1;
    }
    const int channels = static_cast<int>(audio.rows());
    const std::uint64_t dataChunk = writeHeader(file, sampleRate, channels, 2);
    file << "data----";
    // The view of the matrix is only read.
    const research::crypto::MatrixAdapter samples(const_cast<float*>(audio.data()), channels,
                                                  static_cast<int>(audio.cols()));
    constexpr int kFramesAtOnce = 1 << 14;
    for (int first = 0; first < samples.getFrameCount(); first += kFramesAtOnce) {
        const int frames = std::min(kFramesAtOnce, samples.getFrameCount() - first);
        const auto block = samples.getBufferBlockAsInt16(0, first, channels, frames);
        for (Eigen::Index i = 0; i < block.size(); ++i) {
            WriteLittleEndian(file, static_cast<std::uint16_t>(block.data()[i]), 2);
        }
    }
    updateFileInfo(file, dataChunk);
    file.close();
    return file ? 0 : -1;
}

} // namespace swk::core::wave
