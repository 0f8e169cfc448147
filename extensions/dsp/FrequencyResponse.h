#pragma once

#include "core/DynamicVector.h"
#include "math/FunctionObject.h"

#include <complex>
#include <optional>

// The responses of digital filters as functions of the frequency in Hz. A section computes
//
//   y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + a1 y[n-1] + a2 y[n-2]
//
// where the output coefficients are added; a first-order section has no b2 and a2. Above half the sample rate
// every section responds with 0. Without a sample rate each frequency counts as 0 Hz.
namespace Brisk::Audio::DSP::Functions {

// The coefficients under the names by which they are stored. A new second-order section changes nothing, a
// new first-order one lets nothing through.

struct CBiquadCoefficients {
    double inputCoeff0 = 1;
    double inputCoeff1 = 0;
    double inputCoeff2 = 0;
    double outputCoeff1 = 0;
    double outputCoeff2 = 0;
};

struct CMonoQuadCoefficients {
    double inputCoeff0 = 0;
    double inputCoeff1 = 0;
    double outputCoeff1 = 0;
};

template <class Coefficients>
class TFrequencyResponse : public Coefficients, public virtual Math::IFunction {
public:
    void SetCoefficients(const Coefficients& coefficients) {
        static_cast<Coefficients&>(*this) = coefficients;
    }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    double invSampleRate = 0;

protected:
    // Linear, not in dB.
    double GetGain(double frequency) const;
    // How far the output lags behind, in turns from -1 to 1.
    double GetPhaseShift(double frequency) const;

private:
    // Of the transfer function, conjugated. Nothing above half the sample rate.
    struct CFraction {
        std::complex<double> numerator;
        std::complex<double> denominator;
    };
    std::optional<CFraction> GetFraction(double frequency) const;
};

extern template class TFrequencyResponse<CBiquadCoefficients>;
extern template class TFrequencyResponse<CMonoQuadCoefficients>;

using CBiquadFrequencyResponse = TFrequencyResponse<CBiquadCoefficients>;
using CMonoQuadFrequencyResponse = TFrequencyResponse<CMonoQuadCoefficients>;

class CBiquadGain : public Math::TFunctionObject<CBiquadGain, CBiquadFrequencyResponse> {
public:
    static constexpr const char* ClassId = "{F5A5C4CC-51D6-49ec-A269-A3B2B1E8037E}";
    double Apply(double frequency) const { return GetGain(frequency); }
};

class CBiquadPhaseShift : public Math::TFunctionObject<CBiquadPhaseShift, CBiquadFrequencyResponse> {
public:
    static constexpr const char* ClassId = "{EAC674E4-4C25-46bd-8D83-F9BB83604BA7}";
    double Apply(double frequency) const { return GetPhaseShift(frequency); }
};

class CMonoQuadGain : public Math::TFunctionObject<CMonoQuadGain, CMonoQuadFrequencyResponse> {
public:
    static constexpr const char* ClassId = "{6B11EF2E-A2FC-461f-8775-5CAA554B2F35}";
    double Apply(double frequency) const { return GetGain(frequency); }
};

class CMonoQuadPhaseShift : public Math::TFunctionObject<CMonoQuadPhaseShift, CMonoQuadFrequencyResponse> {
public:
    static constexpr const char* ClassId = "{48B0C70A-D795-4688-B588-A030C7283963}";
    double Apply(double frequency) const { return GetPhaseShift(frequency); }
};

// The linear gain of sections in a row.
class CFilterCascadeGainResponse : public Math::TFunctionObject<CFilterCascadeGainResponse, Math::IFunction> {
public:
    static constexpr const char* ClassId = "{72AD14F5-FAB4-49ca-ADF7-1D4E49DA19FF}";

    void SetSampleRate(double sampleRate);
    double Apply(double frequency) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    Core::TDynamicVector<CBiquadGain, Core::CStepGrowthStrategy, Core::TEqualOperatorCopier> biquads;
    // Filters of odd order have a first-order section, too.
    bool useOddStage = false;
    CMonoQuadGain oddFilter;
};

// A linear magnitude in dB, kept between two limits, of which the upper one wins.
class CTodBFunction : public Math::TFunctionObject<CTodBFunction, Math::IFunction> {
public:
    static constexpr const char* ClassId = "{999F366A-274C-4bd8-9E5A-B14A2865C500}";

    explicit CTodBFunction(double mindB = -200, double maxdB = 200) : mindB_(mindB), maxdB_(maxdB) {}

    double Apply(double magnitude) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    double mindB_;
    double maxdB_;
};

} // namespace Brisk::Audio::DSP::Functions
