/*
 * Wraps Eigen's FFT for real frames and for whole matrices. RealTransform computes the lower half
 * of a spectrum; TransformColumns() runs it over the columns of a matrix, completes the upper half
 * and splits the result into real and imaginary parts for the fft1dEigen() overloads.
 * complexFft1dEigen() uses the library directly, as a complex spectrum has no mirrored half.
 */
#include "codec/Fourier.h"

#include <iostream>

namespace swk::core::math {

RealTransform::RealTransform(int length)
    : length_(length), transform_(Eigen::FFT<float>::impl_type(), Eigen::FFT<float>::HalfSpectrum) {}

// The library cannot plan a transform of one value, which is that value.
void RealTransform::forward(const float* frame, std::complex<float>* spectrum) {
    if (length_ == 1) {
        *spectrum = *frame;
    } else {
        transform_.fwd(spectrum, frame, length_);
    }
}

void RealTransform::inverse(const std::complex<float>* spectrum, float* frame) {
    if (length_ == 1) {
        *frame = spectrum->real();
    } else {
        transform_.inv(frame, spectrum, length_);
    }
}

namespace {

void TransformColumns(int columns, const Eigen::Ref<const Eigen::MatrixXf>& input, Eigen::MatrixXf& real,
                      Eigen::MatrixXf& imaginary) {
    RealTransform transform(static_cast<int>(input.rows()));
    Eigen::VectorXcf spectrum(input.rows() + 1);
    for (int column = 0; column < columns; ++column) {
        transform.forward(input.col(column).data(), spectrum.data());
        // The upper bins are the conjugates of the lower ones: with 8 rows, bins 5, 6 and 7 come
        // from 3, 2 and 1.
        for (Eigen::Index bin = transform.bins(); bin < input.rows(); ++bin) {
            spectrum[bin] = std::conj(spectrum[input.rows() - bin]);
        }
        // An output may have fewer rows than the input and then takes the lowest bins.
        real.col(column) = spectrum.head(real.rows()).real();
        imaginary.col(column) = spectrum.head(imaginary.rows()).imag();
    }
}

} // namespace

void fft1dEigen(const int& columns, const long&, const Eigen::MatrixXf* input, Eigen::MatrixXf* real,
                Eigen::MatrixXf* imaginary) {
    TransformColumns(columns, *input, *real, *imaginary);
}

void fft1dEigen(const int& columns, const long&, const Eigen::VectorXf* input, Eigen::MatrixXf* real,
                Eigen::MatrixXf* imaginary) {
    // A vector is a matrix of one column, so the column count must not exceed 1.
    TransformColumns(columns, *input, *real, *imaginary);
}

void fft1dEigen(const int&, const long&, const Eigen::MatrixXd*, Eigen::MatrixXd*, Eigen::MatrixXd*) {
    std::cout << "DOUBLE" << std::endl;
}

void complexFft1dEigen(const int& columns, const long&, const Eigen::MatrixXcf* input,
                       Eigen::MatrixXcf* output, const bool& inverse) {
    Eigen::FFT<float> transform;
    // The library writes a full column here, which the output may be too short for. Forward is
    // unscaled and inverse divides by the length: four ones become 4, 0, 0, 0 and return as ones.
    Eigen::VectorXcf result(input->rows());
    for (int column = 0; column < columns; ++column) {
        const std::complex<float>* const source = input->col(column).data();
        if (input->rows() == 1) {
            result[0] = *source;
        } else if (inverse) {
            transform.inv(result.data(), source, input->rows());
        } else {
            transform.fwd(result.data(), source, input->rows());
        }
        output->col(column) = result.head(output->rows());
    }
}

} // namespace swk::core::math
