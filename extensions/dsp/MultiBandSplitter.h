#pragma once

#include "extensions/dsp/FrequencyResponse.h"

#include <array>

// Complementary crossovers out of Butterworth filters, sample by sample. Designs and states are apart, so
// that one design serves several signals. Nothing here allocates: there is room for the greatest order.
namespace Brisk::Audio::DSP::Algorithm {

constexpr int32_t MaxOrder = 10;

// 0 in the place of numbers so small that processors take long over them.
template <class T>
T FlushDenormal(T value);

// Second-order sections in a row, and a first-order one behind them when the order is odd.
template <class T>
class BiquadFiltersCascadeProc {
public:
    using CSection = Functions::CBiquadCoefficients;
    using COddStage = Functions::CMonoQuadCoefficients;

    // The last samples on the way through one such filter.
    class CState {
    public:
        void Clear() {
            sections_ = {};
            oddStage_ = {};
        }
        // Sections that come into use begin with silence.
        void SetOrder(int32_t order);

    private:
        friend class BiquadFiltersCascadeProc;
        struct CLast {
            T x1 = 0;
            T x2 = 0;
            T y1 = 0;
            T y2 = 0;
        };
        std::array<CLast, MaxOrder / 2> sections_;
        CLast oddStage_;
        int32_t order_ = 0;
    };

    T Process(T sample, CState& state) const;

    int32_t GetOrder() const { return order_; }
    int32_t GetSectionCount() const { return order_ / 2; }
    bool HasOddStage() const { return order_ % 2 != 0; }
    const CSection& GetSection(int32_t index) const { return sections_[static_cast<size_t>(index)]; }
    const COddStage& GetOddStage() const { return oddStage_; }

protected:
    std::array<CSection, MaxOrder / 2> sections_;
    COddStage oddStage_;
    int32_t order_ = 0;
};

template <class T>
class ButterworthFilterProc : public BiquadFiltersCascadeProc<T> {
public:
    // The design waits for the frequency.
    void SetOrder(int32_t order) { this->order_ = order; }
    // Both take the frequency in radians per sample. The allpass turns the phase as the low-pass does.
    void SetLowPass(double frequency);
    void SetAllPass(double frequency);

private:
    template <class Section, class OddStage>
    void Design(double frequency, Section section, OddStage oddStage);
};

struct CrossoverFilterProc {
    void SetOrder(int32_t order) {
        lowPass.SetOrder(order);
        allPass.SetOrder(order);
    }
    void SetFrequency(double frequency) {
        lowPass.SetLowPass(frequency);
        allPass.SetAllPass(frequency);
    }

    ButterworthFilterProc<double> lowPass;
    ButterworthFilterProc<double> allPass;
};

// Splits a signal into up to three bands, and puts them together again in phase.
class MultiBandSplitterProc {
public:
    static constexpr int32_t MaxBands = 3;
    static constexpr int32_t MaxCrossovers = MaxBands - 1;
    using CBands = std::array<double, MaxBands>;

    // All crossovers keep their designs and states, in use or not.
    void SetBandCount(int32_t count) { bandCount_ = count; }
    int32_t GetCrossoverCount() const { return bandCount_ - 1; }
    void SetCrossoverOrder(int32_t crossover, int32_t order);
    void SetFrequency(int32_t crossover, double frequency) {
        crossovers_[static_cast<size_t>(crossover)].SetFrequency(frequency);
    }
    const CrossoverFilterProc& GetCrossover(int32_t index) const {
        return crossovers_[static_cast<size_t>(index)];
    }

    void Split(double sample, CBands& bands);
    double Recombine(const CBands& bands);
    void Clear();

private:
    using CState = BiquadFiltersCascadeProc<double>::CState;
    struct CStates {
        CState lowPass[2];
        CState allPass;
        // For the bands below this crossover, on their way back.
        CState recombination;
    };

    std::array<CrossoverFilterProc, MaxCrossovers> crossovers_;
    std::array<CStates, MaxCrossovers> states_;
    int32_t bandCount_ = 1;
};

} // namespace Brisk::Audio::DSP::Algorithm
