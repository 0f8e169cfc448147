/*
 * Checks functions that give the gain or phase of filter sections at a frequency, the gain of a
 * cascade of them, and the dB value of a magnitude. The reference comes from running a pulse
 * through the recursion itself. Further tests cover defaults, storing, creation by class id and
 * incomplete data. Sections need the inverse sample rate as well as their coefficients before a
 * frequency has its proper meaning.
 */
#include "core/runtime/ObjectFactory.h"
#include "extensions/dsp/FrequencyResponse.h"
#include "tests/core/serialization/TestStreams.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Brisk::Audio::DSP::Functions {
namespace {

using Serialization::CMemDataObject;
using Serialization::CTestStream;

constexpr double SampleRate = 48000;
constexpr double Pi = 3.14159265358979323846;

// What a section does to a sine, found by running one pulse through it.
std::complex<double> Measure(const CBiquadCoefficients& c, double frequency) {
    // The pulse response summed against a rotating phasor is the frequency response. 2000 steps
    // are enough for the sections used here: their poles have magnitudes of about 0.63 and 0.6, so
    // the tail dies out.
    std::complex<double> sum = 0;
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    for (int n = 0; n < 2000; ++n) {
        const double x = n == 0;
        // The output coefficients are added, not subtracted, so stored signs must follow this
        // form.
        const double y = c.inputCoeff0 * x + c.inputCoeff1 * x1 + c.inputCoeff2 * x2 + c.outputCoeff1 * y1 +
                         c.outputCoeff2 * y2;
        x2 = std::exchange(x1, x);
        y2 = std::exchange(y1, y);
        sum += y * std::polar(1.0, -2 * Pi * frequency / SampleRate * n);
    }
    return sum;
}

TEST(FrequencyResponse, IsWhatTheFilterDoes) {
    const CBiquadCoefficients second{0.3, 0.2, -0.1, 0.9, -0.4};
    const CMonoQuadCoefficients first{0.4, 0.3, 0.6};
    CBiquadGain biquadGain;
    CBiquadPhaseShift biquadPhase;
    CMonoQuadGain monoGain;
    CMonoQuadPhaseShift monoPhase;
    biquadGain.SetCoefficients(second);
    biquadPhase.SetCoefficients(second);
    monoGain.SetCoefficients(first);
    monoPhase.SetCoefficients(first);
    CFilterCascadeGainResponse cascade;
    cascade.biquads.SetSize(2, false);
    cascade.biquads[0] = cascade.biquads[1] = biquadGain;
    cascade.oddFilter = monoGain;
    // Comes after the stages are copied in, as it writes the inverse rate into each of them.
    cascade.SetSampleRate(SampleRate);
    biquadGain.invSampleRate = biquadPhase.invSampleRate = monoGain.invSampleRate = monoPhase.invSampleRate =
        1 / SampleRate;

    // Between 0 and 1 turn, as whole turns do not count.
    const auto wrap = [](double turns) { return turns - std::floor(turns + 1e-9); };
    // The small offset in wrap keeps a phase of -1e-12 near 0 instead of moving it to almost 1,
    // while -0.25 becomes 0.75.
    for (const double frequency : {0.0, 100.0, 5000.0, 12000.0, 23999.0}) {
        const std::complex<double> a = Measure(second, frequency);
        const std::complex<double> b = Measure({0.4, 0.3, 0, 0.6, 0}, frequency);
        EXPECT_NEAR(biquadGain.Evaluate(frequency), std::abs(a), 1e-9) << frequency;
        EXPECT_NEAR(monoGain.Evaluate(frequency), std::abs(b), 1e-9) << frequency;
        // The phase is a lag in turns, hence the minus sign and the division by 2 pi.
        EXPECT_NEAR(wrap(biquadPhase.Evaluate(frequency)), wrap(-std::arg(a) / (2 * Pi)), 1e-8) << frequency;
        EXPECT_NEAR(wrap(monoPhase.Evaluate(frequency)), wrap(-std::arg(b) / (2 * Pi)), 1e-8) << frequency;
        cascade.useOddStage = false;
        // Two equal biquads multiply to the squared magnitude, which is what std::norm returns.
        EXPECT_NEAR(cascade.Evaluate(frequency), std::norm(a), 1e-9) << frequency;
        cascade.useOddStage = true;
        EXPECT_NEAR(cascade.Evaluate(frequency), std::norm(a) * std::abs(b), 1e-9) << frequency;
    }
    // Half the sample rate still counts.
    EXPECT_GT(biquadGain.Evaluate(24000), 0);
    EXPECT_EQ(biquadGain.Evaluate(24001), 0);
    EXPECT_EQ(monoPhase.Evaluate(24001), 0);
    // An inverse rate of 0 puts every frequency at 0 Hz, where the gain is (0.4 + 0.3) / (1 -
    // 0.6).
    monoGain.invSampleRate = 0;
    EXPECT_DOUBLE_EQ(monoGain.Evaluate(20000), 0.7 / 0.4);
}

TEST(FrequencyResponse, StartsAsDescribed) {
    EXPECT_EQ(CBiquadGain().Evaluate(1000), 1);
    EXPECT_EQ(CBiquadPhaseShift().Evaluate(1000), 0);
    EXPECT_EQ(CMonoQuadGain().Evaluate(1000), 0);
    // No biquads give an empty product of 1. The odd stage must start switched off, as its default
    // gain of 0 would make this 0.
    EXPECT_EQ(CFilterCascadeGainResponse().Evaluate(1000), 1);
}

TEST(FrequencyResponse, IsStored) {
    CFilterCascadeGainResponse cascade;
    cascade.biquads.SetSize(1, false);
    cascade.biquads[0].SetCoefficients({1, 2, 3, 4, 5});
    cascade.useOddStage = true;
    cascade.oddFilter.SetCoefficients({6, 7, 8});
    cascade.SetSampleRate(0.5);
    EXPECT_EQ(ToText(cascade),
              R"(<?xml version="1.0" encoding="UTF-8"?><R useOddStage="1"><biquads filterCount="1">)"
              R"(<filter0 inputCoeff0="1" inputCoeff1="2" inputCoeff2="3" outputCoeff1="4" outputCoeff2="5" )"
              R"(invSampleRate="2"/></biquads>)"
              R"(<oddFilter inputCoeff0="6" inputCoeff1="7" outputCoeff1="8" invSampleRate="2"/></R>)");
    CMemDataObject stored;
    cascade.Serialize(stored);
    for (const char* classId :
         {CBiquadGain::ClassId, CBiquadPhaseShift::ClassId, CMonoQuadGain::ClassId,
          CMonoQuadPhaseShift::ClassId, CTodBFunction::ClassId, CFilterCascadeGainResponse::ClassId}) {
        const std::unique_ptr<Math::IFunction> restored(Runtime::CreateObject<Math::IFunction>(classId));
        ASSERT_TRUE(restored) << classId;
        EXPECT_STREQ(restored->GetTypeId(), classId);
        // Compares addresses, which works because the list holds these same pointers.
        if (classId != CFilterCascadeGainResponse::ClassId) continue;
        EXPECT_TRUE(restored->DeSerialize(stored));
        EXPECT_EQ(ToText(*restored), ToText(cascade));
    }
}

TEST(FrequencyResponse, ReadsWhatIsMissing) {
    CBiquadGain gain;
    gain.SetCoefficients({2, 2, 2, 2, 2});
    EXPECT_TRUE(gain.DeSerialize(CTestStream(true)));
    EXPECT_EQ(gain.inputCoeff1, 2);
    // A failed read puts the defaults back instead of keeping the 2s.
    EXPECT_FALSE(gain.DeSerialize(CTestStream(false)));
    EXPECT_EQ(ToText(gain), ToText(CBiquadGain()));

    Serialization::CXmlDataObject stream("R", 0);
    ASSERT_TRUE(
        stream.LoadFromText(R"(<R useOddStage="0"><biquads filterCount="3"><filter0 inputCoeff0="2"/>)"
                            R"(</biquads><oddFilter/></R>)"));
    CFilterCascadeGainResponse cascade;
    // Three filters are announced but one is present. The read fails, yet all three exist and the
    // two without data keep a gain of 1, so the result is 2 * 1 * 1.
    EXPECT_FALSE(cascade.DeSerialize(stream));
    EXPECT_EQ(cascade.biquads.GetSize(), 3);
    EXPECT_EQ(cascade.Evaluate(0), 2);
}

TEST(TodBFunction, KeepsItsLimits) {
    const CTodBFunction function;
    // The result is 20 * log10 held between -200 and 200, so 1e-20 gives -200 instead of -400.
    // Zero, negative values and NaN take the lower limit.
    const std::pair<double, double> cases[] = {{1, 0},        {10, 20},    {0, -200},           {-1, -200},
                                               {1e-20, -200}, {1e20, 200}, {std::nan(""), -200}};
    for (const auto& [magnitude, dB] : cases)
        EXPECT_EQ(function.Evaluate(magnitude), dB) << magnitude;
    CTodBFunction crossed(10, -10);
    // When the limits cross, the second one wins: 0 dB comes out as -10.
    EXPECT_EQ(crossed.Evaluate(1), -10);
    EXPECT_FALSE(crossed.DeSerialize(CTestStream(false)));
    // 60 dB is cut to 0 here, so a failed read does not bring back the 200 of the default
    // constructor.
    EXPECT_EQ(crossed.Evaluate(1000), 0);
}

} // namespace
} // namespace Brisk::Audio::DSP::Functions
