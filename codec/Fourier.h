#pragma once

#include <Eigen/Core>
#include <complex>
#include <unsupported/Eigen/FFT>

namespace swk::core::math {

// Fourier transforms of real frames of one length, the plan made once. A spectrum is its lower half, bins 0
// to length / 2: the upper one mirrors it. Forward is unscaled, inverse scaled by 1 / length.
class RealTransform {
public:
    explicit RealTransform(int length);

    int length() const { return length_; }
    int bins() const { return length_ / 2 + 1; }
    void forward(const float* frame, std::complex<float>* spectrum);
    void inverse(const std::complex<float>* spectrum, float* frame);

private:
    int length_;
    Eigen::FFT<float> transform_;
};

// Transforms the first columns of a matrix over its row count; the outputs are sized by the caller and take
// as many bins as they have rows. Nothing is kept between calls, so a loop over frames uses RealTransform
// instead.
void fft1dEigen(const int& columns, const long& size, const Eigen::MatrixXf* input, Eigen::MatrixXf* real,
                Eigen::MatrixXf* imaginary);
void fft1dEigen(const int& columns, const long& size, const Eigen::VectorXf* input, Eigen::MatrixXf* real,
                Eigen::MatrixXf* imaginary);
// Not available in double precision: only says so on the standard output.
void fft1dEigen(const int& columns, const long& size, const Eigen::MatrixXd* input, Eigen::MatrixXd* real,
                Eigen::MatrixXd* imaginary);
void complexFft1dEigen(const int& columns, const long& size, const Eigen::MatrixXcf* input,
                       Eigen::MatrixXcf* output, const bool& inverse);

} // namespace swk::core::math
