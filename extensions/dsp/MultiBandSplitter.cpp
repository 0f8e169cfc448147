/*
 * Splits a signal at Butterworth crossovers, sample by sample, and adds the bands up again so that
 * unchanged bands keep the magnitudes of the input and differ from it in phase alone. Design
 * computes the coefficients, and Process runs a sample through them with a state kept apart.
 * Orders have to be set before frequencies, since Design fills just the sections that the order
 * uses. Each Split goes with one Recombine, because both advance filter memories of their own.
 */
#include "extensions/dsp/MultiBandSplitter.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Brisk::Audio::DSP::Algorithm {

template <class T>
T FlushDenormal(T value) {
    // Not a number fails the comparison and passes through unchanged.
    return std::fabs(value) < 2 * std::numeric_limits<T>::min() ? 0 : value;
}

template <class T>
void BiquadFiltersCascadeProc<T>::CState::SetOrder(int32_t order) {
    // Going from order 4 to 8 clears sections 2 and 3, while 0 and 1 keep their memory and the
    // signal runs on. The order must not exceed MaxOrder, which sizes the array.
    for (int32_t i = order_ / 2; i < order / 2; ++i)
        sections_[static_cast<size_t>(i)] = {};
    if (order % 2 != 0 && order > order_) oddStage_ = {};
    order_ = order;
}

template <class T>
T BiquadFiltersCascadeProc<T>::Process(T sample, CState& state) const {
    for (int32_t i = 0; i < GetSectionCount(); ++i) {
        const CSection& section = sections_[static_cast<size_t>(i)];
        auto& last = state.sections_[static_cast<size_t>(i)];
        const T result = FlushDenormal(section.inputCoeff0 * sample + section.inputCoeff1 * last.x1 +
                                       section.inputCoeff2 * last.x2 + section.outputCoeff1 * last.y1 +
                                       section.outputCoeff2 * last.y2);
        // The braces are evaluated before the assignment, so the old x1 and y1 move on to x2 and
        // y2.
        last = {sample, last.x1, result, last.y1};
        sample = result;
    }
    if (!HasOddStage()) return sample;
    auto& last = state.oddStage_;
    const T result = FlushDenormal(oddStage_.inputCoeff0 * sample + oddStage_.inputCoeff1 * last.x1 +
                                   oddStage_.outputCoeff1 * last.y1);
    last.x1 = sample;
    last.y1 = result;
    return result;
}

template <class T>
template <class Section, class OddStage>
void ButterworthFilterProc<T>::Design(double frequency, Section section, OddStage oddStage) {
    constexpr double Pi = 3.14159265358979323846;
    const double sine = std::sin(frequency);
    const double cosine = std::cos(frequency);
    for (int32_t i = 0; i < this->GetSectionCount(); ++i) {
        // For order 2 at a frequency of pi/2, sine is 1 and cosine 0: damping is 0.707, scale
        // 0.586, and section receives 0.586, 0 and -0.172. The low-pass input coefficients then
        // add up to 1.172, as does 1 - a1 - a2, so 0 Hz passes with a gain of 1.
        const double damping = sine * std::sin((i + 0.5) * Pi / this->order_);
        const double scale = 1 / (1 + damping);
        this->sections_[static_cast<size_t>(i)] =
            section((1 - cosine) * scale, 2 * cosine * scale, (damping - 1) * scale);
    }
    if (!this->HasOddStage()) return;
    const double scale = 1 / (cosine + sine + 1);
    this->oddStage_ = oddStage(sine * scale, (cosine - sine + 1) * scale);
}

template <class T>
void ButterworthFilterProc<T>::SetLowPass(double frequency) {
    Design(
        frequency,
        [](double gain, double a1, double a2) {
            return Functions::CBiquadCoefficients{gain / 2, gain, gain / 2, a1, a2};
        },
        [](double gain, double a1) {
            return Functions::CMonoQuadCoefficients{gain, gain, a1};
        });
}

template <class T>
void ButterworthFilterProc<T>::SetAllPass(double frequency) {
    Design(
        frequency,
        [](double, double a1, double a2) {
            // The numerator is the denominator 1, -a1, -a2 in reverse order, which makes the gain
            // 1 at every frequency.
            return Functions::CBiquadCoefficients{-a2, -a1, 1, a1, a2};
        },
        [](double, double a1) {
            return Functions::CMonoQuadCoefficients{-a1, 1, a1};
        });
}

template float FlushDenormal(float value);
template double FlushDenormal(double value);
template class BiquadFiltersCascadeProc<double>;
template class ButterworthFilterProc<double>;

// Process takes the order from the design, so the four states have to learn of the same one. New
// coefficients come with the next SetFrequency.
void MultiBandSplitterProc::SetCrossoverOrder(int32_t crossover, int32_t order) {
    const auto index = static_cast<size_t>(crossover);
    crossovers_[index].SetOrder(order);
    CStates& states = states_[index];
    for (CState* state : {&states.lowPass[0], &states.lowPass[1], &states.allPass, &states.recombination})
        state->SetOrder(order);
}

void MultiBandSplitterProc::Split(double sample, CBands& bands) {
    for (int32_t i = 0; i < GetCrossoverCount(); ++i) {
        const auto index = static_cast<size_t>(i);
        const CrossoverFilterProc& crossover = crossovers_[index];
        CStates& states = states_[index];
        const double once = crossover.lowPass.Process(sample, states.lowPass[0]);
        bands[index] = crossover.lowPass.Process(once, states.lowPass[1]);
        // Both parts add up to the allpassed sample by construction. For Butterworth filters of
        // equal order the difference is, up to its sign, the matching high-pass applied twice. It
        // becomes the input of the next crossover.
        sample = FlushDenormal(crossover.allPass.Process(sample, states.allPass) - bands[index]);
    }
    bands[static_cast<size_t>(GetCrossoverCount())] = sample;
}

double MultiBandSplitterProc::Recombine(const CBands& bands) {
    double sum = bands[0];
    // With three bands, the lowest one passes the allpass of crossover 1 before the other two are
    // added. With two bands there is nothing to align.
    for (int32_t i = 1; i < bandCount_; ++i) {
        const auto index = static_cast<size_t>(i);
        // The higher bands went through this crossover's allpass already.
        if (i < GetCrossoverCount())
            sum = crossovers_[index].allPass.Process(sum, states_[index].recombination);
        sum += bands[index];
    }
    return sum;
}

void MultiBandSplitterProc::Clear() {
    // Crossovers out of use are silenced, too; designs stay as they are.
    for (CStates& states : states_)
        for (CState* state : {&states.lowPass[0], &states.lowPass[1], &states.allPass, &states.recombination})
            state->Clear();
}

} // namespace Brisk::Audio::DSP::Algorithm
