#pragma once

#include <Eigen/Core>
#include <vector>

namespace swk::research::crypto {

// The warp matrix without its zeros: each band is a short run of weights over neighbouring bins. Sums go in
// the order of the dense product, so the results are the same.
class WarpBands {
public:
    WarpBands() = default;
    // One band a bin.
    explicit WarpBands(int bins);
    // Band k is a triangle from edge k-1 over edge k to edge k+1; the first and the last band are halves. The
    // edges are bins in ascending order, at least two.
    WarpBands(const std::vector<int>& edges, int bins);

    int bands() const { return static_cast<int>(bands_.size()); }
    int bins() const { return bins_; }

    // One value a band from one value a bin.
    void fold(const float* bins, float* bands) const;
    // The transpose: one value a bin from one value a band.
    void unfold(const float* bands, float* bins) const;
    Eigen::MatrixXf toMatrix() const;

private:
    struct Band {
        int firstBin;
        int width;
        std::size_t weights;
    };

    std::vector<Band> bands_;
    std::vector<float> weights_;
    int bins_ = 0;
};

} // namespace swk::research::crypto
