#include "demo/VocalChange.h"

#include <cmath>
#include <numeric>

namespace {

using Samples = std::vector<float>;

double Multiply(const Samples& a, const Samples& b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

double ToDecibels(double factor) { return 20 * std::log10(std::abs(factor)); }

} // namespace

// Finds the factors for which vocal and rest add up to the result with the least squared error.
VocalChange::VocalChange(const Samples& vocalPart, const Samples& restPart, const Samples& result) {
    const double vv = Multiply(vocalPart, vocalPart);
    const double rr = Multiply(restPart, restPart);
    const double vr = Multiply(vocalPart, restPart);
    const double v = Multiply(vocalPart, result);
    const double r = Multiply(restPart, result);
    const double determinant = vv * rr - vr * vr;
    if (determinant > 1e-9 * vv * rr) {
        vocal = ToDecibels((v * rr - r * vr) / determinant);
        rest = ToDecibels((r * vv - v * vr) / determinant);
    } else if (vv > 0) {
        vocal = ToDecibels(v / vv);
    }
}
