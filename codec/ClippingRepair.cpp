#include "codec/Decoder.h"
#include "codec/QuadProg.h"

namespace swk::research::crypto {

namespace {

// Keeps the programme of one run small.
constexpr int kLongestRun = 218;

bool IsClipped(float voice, float mix) {
    return voice > 1.0f || voice < -1.0f || mix - voice > 1.0f || mix - voice < -1.0f;
}

} // namespace

void Decoder::detectAndRemoveClipping(const MatrixAdapter& input, DecodedRow& row, int channel) const {
    const int last = input.getFrameCount() - 2;
    for (; row.examined < row.end() && row.examined <= last; ++row.examined) {
        const int i = row.examined;
        const bool isClipped = IsClipped(row(i), input(channel, i));
        if (row.run == 0) {
            if (isClipped) row.run = i;
            continue;
        }
        const int start = row.run - 1;
        if (isClipped && i - start <= kLongestRun && i < last) continue;

        const int frames = i - start + 1;
        Eigen::MatrixXf voice = Eigen::Map<const Eigen::RowVectorXf>(&row(start), frames);
        localConservativeClippingRemoval(input.getBufferBlock(channel, start, 1, frames), &voice);
        Eigen::Map<Eigen::RowVectorXf>(&row(start), frames) = voice;
        row.run = 0;
    }
}

void Decoder::localConservativeClippingRemoval(const Eigen::MatrixXf& mix, Eigen::MatrixXf* voice) const {
    using namespace QuadProgPP;
    const Eigen::Index end = mix.cols() - 1;
    const Eigen::Index inner = end - 1;
    if (inner < 1) return;

    // The steps between neighbours, squared and summed, over the voice and over the rest. The two add up to
    // the mix, so the voice alone is unknown. A single sample follows its right neighbour instead, as far as
    // the range goes.
    Matrix smoothness = Matrix::Zero(inner, inner);
    smoothness.diagonal().setConstant(inner == 1 ? 0.00001 : 2.0);
    smoothness.diagonal(1).setConstant(-1.0);
    smoothness.diagonal(-1).setConstant(-1.0);
    Matrix bounds(inner, 2 * inner);
    bounds << Matrix::Identity(inner, inner), -Matrix::Identity(inner, inner);

    for (Eigen::Index channel = 0; channel < mix.rows(); ++channel) {
        const Vector target = mix.row(channel).segment(1, inner).cast<double>();
        // How far the voice is ahead of the rest at both ends.
        const auto lead = [&](Eigen::Index i) {
            const float rest = mix(channel, i) - (*voice)(channel, i);
            return static_cast<double>((*voice)(channel, i)) - rest;
        };
        Vector slope = Vector::Zero(inner);
        slope[0] = -lead(0);
        slope[inner - 1] = -lead(end);
        slope -= smoothness * target;

        // Both parts between -1 and 1.
        Vector offsets(2 * inner);
        offsets << (1.0 - target.array()).cwiseMin(1.0), (1.0 + target.array()).cwiseMin(1.0);
        Matrix curvature = 2.0 * smoothness;
        Vector solution;
        solve_quadprog(curvature, slope, Matrix(inner, 0), Vector(0), bounds, offsets, solution);
        voice->row(channel).segment(1, inner) = solution.transpose().cast<float>();
    }
}

} // namespace swk::research::crypto
