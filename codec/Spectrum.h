#pragma once

#include <Eigen/Core>
#include <cstdint>
#include <string>

namespace swk::research::crypto {

// Frames of a signal, the last one partly or wholly in the padding.
int countFrames(std::int64_t signalLength, std::int64_t hop);

// The whole short-time spectrum of a signal: a frame of length bins in each column. The signal is padded with
// zeros to the end of its last frame. Any window type but "hanning" means a Hamming window. Always 0.
//
// Takes length x frames complex values; the encoder works frame by frame instead.
int Spec(Eigen::VectorXf& signal, std::int64_t length, std::int64_t overlap, Eigen::MatrixXcf& spectrum,
         std::string windowType);

} // namespace swk::research::crypto
