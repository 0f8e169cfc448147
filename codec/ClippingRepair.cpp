#include "codec/Decoder.h"
#include "codec/QuadProg.h"

#include <cmath>

namespace swk::research::crypto {

namespace {

// Keeps the programme of one run small.
constexpr int kLongestRun = 218;
// With more samples at their bounds the solver takes longer than the music lasts: only loud low notes do.
constexpr Eigen::Index kMostBounds = 80;

bool IsClipped(float voice, float mix) {
    return voice > 1.0f || voice < -1.0f || mix - voice > 1.0f || mix - voice < -1.0f;
}

// How far the voice is ahead of the rest.
double GetLead(float voice, float mix) {
    const float rest = mix - voice;
    return static_cast<double>(voice) - rest;
}

// What solve_quadprog finds for a run, in a time that hardly grows with it. With the voice as half of the mix
// plus a lead, the smoothest lead is a string that is pulled tight between its ends and past the bounds.
// `limits` says how far from zero it may be; there are no limits at the ends.
Eigen::VectorXd PullTight(double first, const Eigen::VectorXd& limits, double last) {
    const Eigen::Index end = limits.size() + 1;
    Eigen::VectorXd lead(end + 1);
    lead[0] = first;
    for (Eigen::Index knot = 0; knot < end;) {
        // Between these slopes the string runs free up to here; at these places it would touch.
        double lowest = -INFINITY, highest = INFINITY;
        Eigen::Index lowestAt = end, highestAt = end, next = end;
        double value = last;
        for (Eigen::Index i = knot + 1; i <= end; ++i) {
            const double distance = static_cast<double>(i - knot);
            const double low = ((i == end ? last : -limits[i - 1]) - lead[knot]) / distance;
            const double high = ((i == end ? last : limits[i - 1]) - lead[knot]) / distance;
            if (low > highest) {
                next = highestAt;
                value = limits[next - 1];
                break;
            }
            if (high < lowest) {
                next = lowestAt;
                value = -limits[next - 1];
                break;
            }
            if (low >= lowest) {
                lowest = low;
                lowestAt = i;
            }
            if (high <= highest) {
                highest = high;
                highestAt = i;
            }
        }
        const double slope = (value - lead[knot]) / static_cast<double>(next - knot);
        for (Eigen::Index i = knot + 1; i < next; ++i) {
            lead[i] = lead[knot] + slope * static_cast<double>(i - knot);
        }
        lead[next] = value;
        knot = next;
    }
    return lead;
}

// Redraws a run in which the shortest way is out of range for long. False for any other.
bool RedrawLongRun(const Eigen::RowVectorXf& mix, Eigen::MatrixXf::RowXpr voice) {
    const Eigen::Index end = mix.size() - 1;
    const Eigen::VectorXd half = mix.cast<double>() / 2;
    const auto inner = half.segment(1, end - 1);
    // Both parts between -1 and 1. Where the mix is too loud for that, each takes its half.
    const Eigen::VectorXd limits = (1.0 - inner.array().abs()).max(0.0);
    const double first = GetLead(voice[0], mix[0]) / 2;
    const double last = GetLead(voice[end], mix[end]) / 2;
    const Eigen::VectorXd free = Eigen::VectorXd::LinSpaced(end + 1, first, last).segment(1, end - 1);
    if ((free.array().abs() > limits.array()).count() <= kMostBounds) return false;
    const Eigen::VectorXd lead = PullTight(first, limits, last);
    voice.segment(1, end - 1) = (inner + lead.segment(1, end - 1)).transpose().cast<float>();
    return true;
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
        if (RedrawLongRun(mix.row(channel), voice->row(channel))) continue;
        const Vector target = mix.row(channel).segment(1, inner).cast<double>();
        Vector slope = Vector::Zero(inner);
        slope[0] = -GetLead((*voice)(channel, 0), mix(channel, 0));
        slope[inner - 1] = -GetLead((*voice)(channel, end), mix(channel, end));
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
