#include "codec/Spectrum.h"

#include "codec/Fourier.h"
#include "codec/WindowCache.h"

#include <cmath>
#include <iostream>

namespace swk::research::crypto {

int countFrames(std::int64_t signalLength, std::int64_t hop) {
    // The service divides in single precision too.
    return static_cast<int>(std::floor(static_cast<float>(signalLength) / static_cast<float>(hop))) + 1;
}

int Spec(Eigen::VectorXf& signal, std::int64_t length, std::int64_t overlap, Eigen::MatrixXcf& spectrum,
         std::string windowType) {
    const std::int64_t hop = length - overlap;
    const std::int64_t signalLength = signal.size();
    const int frames = countFrames(signalLength, hop);
    signal.conservativeResize(frames * hop + length);
    signal.tail(signal.size() - signalLength).setZero();

    const int size = static_cast<int>(length);
    if (windowType != "hanning" && windowType != "hamming") {
        std::cout << "WARNING: in Spec, windowType " << windowType << " is not supported yet. Using hamming"
                  << std::endl;
    }
    const Eigen::VectorXf window = windowType == "hanning" ? core::math::QuickHanning().GetSingle(size)
                                                           : core::math::QuickHamming().GetSingle(size);
    core::math::RealTransform transform(size);
    const Eigen::Index mirrored = size - transform.bins();
    spectrum.resize(length, frames);
    Eigen::VectorXf frame(size);
    Eigen::VectorXcf half(transform.bins());
    for (int i = 0; i < frames; ++i) {
        frame = signal.segment(i * hop, length).cwiseProduct(window);
        transform.forward(frame.data(), half.data());
        spectrum.col(i).head(half.size()) = half;
        spectrum.col(i).tail(mirrored) = half.segment(1, mirrored).reverse().conjugate();
    }
    return 0;
}

} // namespace swk::research::crypto
