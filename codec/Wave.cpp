#include "codec/Wave.h"

#include <fstream>
#include <iostream>
#include <samplerate.h>
#include <vector>

namespace swk::core::wave {

namespace {

void WriteLittleEndian(std::ostream& file, std::uint64_t value, int bytes) {
    for (int i = 0; i < bytes; ++i, value >>= 8) {
        file.put(static_cast<char>(value & 0xff));
    }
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

int resample(int inputRate, int outputRate, Eigen::MatrixXf& audio) {
    const float ratio = static_cast<float>(outputRate) / static_cast<float>(inputRate);
    const auto frames = static_cast<long>(static_cast<float>(audio.cols()) * ratio);
    Eigen::MatrixXf resampled = Eigen::MatrixXf::Zero(audio.rows(), frames);

    SRC_DATA conversion{};
    conversion.data_in = audio.data();
    conversion.input_frames = static_cast<long>(audio.cols());
    conversion.data_out = resampled.data();
    conversion.output_frames = frames;
    conversion.end_of_input = 1;
    conversion.src_ratio = static_cast<double>(ratio);
    const int error = src_simple(&conversion, SRC_SINC_BEST_QUALITY, static_cast<int>(audio.rows()));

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
