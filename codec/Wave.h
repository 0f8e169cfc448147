#pragma once

#include "codec/MatrixAdapter.h"

#include <atomic>
#include <cstdint>
#include <iosfwd>
#include <string>

// The mono copy of a recording that the service analyses for pitch. Audio matrices are channels x frames.
namespace swk::core::wave {

// The mean of the channels as one row.
int monoConvert(const research::crypto::MatrixAdapter& input, Eigen::MatrixXf& output);

// Resamples every channel in place, then scales the whole to a peak of 1. -1 when the converter fails or the
// flag, which may be null, stops it; the audio is then silence of the new length.
int resample(int inputRate, int outputRate, Eigen::MatrixXf& audio, const std::atomic<bool>* stop = nullptr);

// Writes a WAV file of 16-bit samples. -1 when it cannot be opened or written.
int writeWav(const std::string& path, const Eigen::MatrixXf& audio, int sampleRate);

// The header up to the data chunk, whose position is returned. The sizes in it stay open until
// updateFileInfo, which is called with the stream at the end of the file.
std::uint64_t writeHeader(std::ofstream& file, int sampleRate, int channels, int bytesPerSample);
int updateFileInfo(std::ofstream& file, std::uint64_t dataChunk);

} // namespace swk::core::wave
