#include "codec/WarpBands.h"

#include <algorithm>

namespace swk::research::crypto {

namespace {

// A line of width values between two ends; the single value of a short one is its end.
void WriteRamp(float* weights, int width, float from, float to) {
    if (width == 1) {
        *weights = to;
        return;
    }
    for (int j = 0; j < width; ++j) {
        weights[j] = from + static_cast<float>(j) * (to - from) / static_cast<float>(width - 1);
    }
}

} // namespace

WarpBands::WarpBands(int bins) : weights_(bins, 1.0f), bins_(bins) {
    for (int bin = 0; bin < bins; ++bin) {
        bands_.push_back({bin, 1, static_cast<std::size_t>(bin)});
    }
}

WarpBands::WarpBands(const std::vector<int>& edges, int bins) : bins_(bins) {
    const int last = static_cast<int>(edges.size()) - 1;
    for (int band = 0; band <= last; ++band) {
        const int peak = edges[band];
        const int first = edges[std::max(band - 1, 0)];
        const int end = edges[std::min(band + 1, last)];
        bands_.push_back({first, end - first + 1, weights_.size()});
        weights_.resize(weights_.size() + bands_.back().width);
        float* const weights = &weights_[bands_.back().weights];
        // The falling side overwrites the peak: a band whose upper edge is its peak has none.
        if (band > 0) WriteRamp(weights, peak - first + 1, 0.0f, 1.0f);
        if (band < last) WriteRamp(weights + (peak - first), end - peak + 1, 1.0f, 0.0f);
    }
}

void WarpBands::fold(const float* bins, float* bands) const {
    for (const Band& band : bands_) {
        const float* const weights = &weights_[band.weights];
        float sum = 0.0f;
        for (int j = 0; j < band.width; ++j) {
            sum += weights[j] * bins[band.firstBin + j];
        }
        *bands++ = sum;
    }
}

void WarpBands::unfold(const float* bands, float* bins) const {
    std::fill_n(bins, bins_, 0.0f);
    for (const Band& band : bands_) {
        const float* const weights = &weights_[band.weights];
        const float gain = *bands++;
        for (int j = 0; j < band.width; ++j) {
            bins[band.firstBin + j] += weights[j] * gain;
        }
    }
}

Eigen::MatrixXf WarpBands::toMatrix() const {
    Eigen::MatrixXf matrix = Eigen::MatrixXf::Zero(bands(), bins_);
    for (int row = 0; row < bands(); ++row) {
        const Band& band = bands_[row];
        matrix.row(row).segment(band.firstBin, band.width) =
            Eigen::Map<const Eigen::RowVectorXf>(&weights_[band.weights], band.width);
    }
    return matrix;
}

} // namespace swk::research::crypto
