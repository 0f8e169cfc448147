/*
 * Computes gain and phase lag of first- and second-order filter sections at a given frequency, and
 * stores and restores their coefficients. GetFraction evaluates numerator and denominator of the
 * transfer function, and GetGain and GetPhaseShift reduce that pair to one number. A cascade
 * multiplies the gains of its sections, while CTodBFunction turns a linear magnitude into limited
 * dB. The sections need invSampleRate before a frequency in Hz has its meaning. A full read
 * replaces missing numbers by defaults; an incremental one keeps the present numbers and succeeds.
 */
#include "extensions/dsp/FrequencyResponse.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/ContainerSerializer.h"
#include "math/Operand.h"
#include "math/ScalarFunctions.h"

#include <algorithm>
#include <cmath>

using namespace Brisk::Audio::DSP::Functions;
using Brisk::Math::IFunction;

template struct Brisk::Runtime::TStaticFactory<CBiquadGain, IFunction>;
template struct Brisk::Runtime::TStaticFactory<CBiquadPhaseShift, IFunction>;
template struct Brisk::Runtime::TStaticFactory<CMonoQuadGain, IFunction>;
template struct Brisk::Runtime::TStaticFactory<CMonoQuadPhaseShift, IFunction>;
template struct Brisk::Runtime::TStaticFactory<CFilterCascadeGainResponse, IFunction>;
template struct Brisk::Runtime::TStaticFactory<CTodBFunction, IFunction>;

namespace Brisk::Audio::DSP::Functions {

namespace {

constexpr double Turn = 2 * 3.14159265358979323846;

template <class Coefficients>
struct TField {
    const char* name;
    double Coefficients::*value;
};

// The strings are the keys in the stored data, so renaming one makes data already stored read as
// if the number were missing. Writing and reading both walk this table.
constexpr TField<CBiquadCoefficients> Biquad[] = {{"inputCoeff0", &CBiquadCoefficients::inputCoeff0},
                                                  {"inputCoeff1", &CBiquadCoefficients::inputCoeff1},
                                                  {"inputCoeff2", &CBiquadCoefficients::inputCoeff2},
                                                  {"outputCoeff1", &CBiquadCoefficients::outputCoeff1},
                                                  {"outputCoeff2", &CBiquadCoefficients::outputCoeff2}};
constexpr TField<CMonoQuadCoefficients> MonoQuad[] = {{"inputCoeff0", &CMonoQuadCoefficients::inputCoeff0},
                                                      {"inputCoeff1", &CMonoQuadCoefficients::inputCoeff1},
                                                      {"outputCoeff1", &CMonoQuadCoefficients::outputCoeff1}};

constexpr const auto& GetFields(const CBiquadCoefficients&) { return Biquad; }
constexpr const auto& GetFields(const CMonoQuadCoefficients&) { return MonoQuad; }

constexpr const char* InvSampleRate = "invSampleRate";

// Returns false for a missing number even in an incremental read; the callers add that exception
// themselves.
bool ReadNumber(const Serialization::IReadDataStream& stream, const char* name, double& value,
                double missing) {
    if (stream.ReadDouble(name, value)) return true;
    if (!stream.IsIncremental()) value = missing;
    return false;
}

// From 0 to 1.
double GetTurns(std::complex<double> number) {
    // std::arg stays within half a turn in either direction, so a quarter turn backwards, -0.25,
    // becomes 0.75.
    const double turns = std::arg(number) / Turn;
    return turns < 0 ? turns + 1 : turns;
}

} // namespace

template <class Coefficients>
bool TFrequencyResponse<Coefficients>::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = true;
    for (const auto& field : GetFields(*this))
        written &= stream.WriteDouble(field.name, this->*field.value);
    // The write stands before && so that it takes place even after a failed field.
    return stream.WriteDouble(InvSampleRate, invSampleRate) && written;
}

template <class Coefficients>
bool TFrequencyResponse<Coefficients>::DeSerialize(const Serialization::IReadDataStream& stream) {
    const Coefficients missing;
    bool read = true;
    for (const auto& field : GetFields(*this))
        read &= ReadNumber(stream, field.name, this->*field.value, missing.*field.value);
    return (ReadNumber(stream, InvSampleRate, invSampleRate, 0) && read) || stream.IsIncremental();
}

template <class Coefficients>
auto TFrequencyResponse<Coefficients>::GetFraction(double frequency) const -> std::optional<CFraction> {
    const double position = frequency * invSampleRate;
    if (position > 0.5) return {};
    // The positive angle makes this the conjugate of a delay by one sample: magnitudes stay the
    // same, and a lag comes out as a positive phase. At 12000 Hz and 48000 samples per second the
    // position is 0.25 and the delay is i.
    const std::complex<double> delay = std::polar(1.0, Turn * position);
    CFraction fraction{this->inputCoeff0 + this->inputCoeff1 * delay, 1.0 - this->outputCoeff1 * delay};
    // First-order coefficients lack these members, so the branch has to be discarded at compile
    // time.
    if constexpr (std::is_same_v<Coefficients, CBiquadCoefficients>) {
        fraction.numerator += this->inputCoeff2 * delay * delay;
        fraction.denominator -= this->outputCoeff2 * delay * delay;
    }
    return fraction;
}

template <class Coefficients>
double TFrequencyResponse<Coefficients>::GetGain(double frequency) const {
    const std::optional<CFraction> fraction = GetFraction(frequency);
    return fraction ? std::abs(fraction->numerator) / std::abs(fraction->denominator) : 0;
}

template <class Coefficients>
double TFrequencyResponse<Coefficients>::GetPhaseShift(double frequency) const {
    const std::optional<CFraction> fraction = GetFraction(frequency);
    // With inputCoeff1 = 1 and the other coefficients 0, a section just delays by one sample; at
    // position 0.25 that gives 0.25 - 0 = 0.25 turns.
    return fraction ? GetTurns(fraction->numerator) - GetTurns(fraction->denominator) : 0;
}

template class TFrequencyResponse<CBiquadCoefficients>;
template class TFrequencyResponse<CMonoQuadCoefficients>;

void CFilterCascadeGainResponse::SetSampleRate(double sampleRate) {
    // Sections added to biquads later are not reached, so the vector has to get its size first.
    const double inverse = sampleRate == 0 ? 0 : 1 / sampleRate;
    oddFilter.invSampleRate = inverse;
    for (CBiquadGain& biquad : biquads)
        biquad.invSampleRate = inverse;
}

double CFilterCascadeGainResponse::Apply(double frequency) const {
    // An unused odd stage is skipped rather than multiplied in, because its default coefficients
    // are zero and would make the whole gain 0.
    double gain = useOddStage ? oddFilter.Apply(frequency) : 1;
    for (const CBiquadGain& biquad : biquads)
        gain *= biquad.Apply(frequency);
    return gain;
}

bool CFilterCascadeGainResponse::Serialize(Serialization::IWriteDataStream& stream) const {
    // The braced list carries out all three writes before AllTrue looks at the results, so one
    // failure does not hold back the others.
    return Math::AllTrue({stream.WriteObject("biquads", Serialization::TVectorSerializer(biquads, "filter")),
                          stream.WriteBool("useOddStage", useOddStage),
                          stream.WriteObject("oddFilter", oddFilter)});
}

bool CFilterCascadeGainResponse::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    Serialization::TDynamicVectorDeSerializer<decltype(biquads)> reader(biquads, "filter");
    const bool sections = stream.ReadObject("biquads", reader);
    const bool flag = stream.ReadBool("useOddStage", useOddStage);
    if (!flag && !incremental) useOddStage = false;
    // The odd filter is read at the front of the condition, so that an earlier failure cannot skip
    // it.
    return (stream.ReadObject("oddFilter", oddFilter) && sections && flag) || incremental;
}

// Zero and negative magnitudes bypass the logarithm and give the lower limit. The upper limit is
// applied last, so limits of 10 and 5 give 5 for any magnitude.
double CTodBFunction::Apply(double magnitude) const {
    // What is no number counts as silence, too.
    const double dB = magnitude > 0 ? std::max(Math::FunctionsLibrary::TodB(magnitude), mindB_) : mindB_;
    return std::min(dB, maxdB_);
}

bool CTodBFunction::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool written = stream.WriteDouble("mindB", mindB_);
    return stream.WriteDouble("maxdB", maxdB_) && written;
}

bool CTodBFunction::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool read = ReadNumber(stream, "mindB", mindB_, 0);
    return (ReadNumber(stream, "maxdB", maxdB_, 0) && read) || stream.IsIncremental();
}

} // namespace Brisk::Audio::DSP::Functions
