/*
 * Checks a filter that splits sound into up to three bands, applies gain, mute, solo and bypass to
 * each and adds them up again. The fixture keeps one property set and hands all of it to the
 * filter on each change, so Init has to come before Set. Measured pulse responses are compared
 * with the curves the filter publishes. Further tests cover fades, ramps, sample rates,
 * allocations while processing, and clones.
 */
#include "extensions/dsp/SpectralInProcessGain.h"
#include "tests/support/AudioThreadWatch.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>

namespace Brisk::Audio::DSP::Filters {
namespace {

constexpr int32_t Bands = 0;
// Of the first band; each further one has its parameters six places on.
constexpr int32_t Bypass = 1, Mute = 2, Solo = 3, Gain = 4, Frequency = 5, Slope = 6, Next = 6;

class SpectralInProcessGain : public testing::Test {
protected:
    void Init(double sampleRate = 48000) {
        sampleRate_ = sampleRate;
        CFilterInitInfo info;
        info.resetToDefaults = true;
        filter_.Init(info, sampleRate);
        values_.ResetToDefaults(filter_);
    }
    void Set(int32_t param, double value) {
        values_.GetParamValues().SetValue(param, value);
        filter_.SetInputProperties(values_);
    }
    std::vector<float> Run(std::vector<float> samples) {
        // The stream points into this function's own copy, which the filter overwrites and the
        // caller gets back. Filter state carries over from one call to the next.
        CAudioStream stream(samples.data(), static_cast<int32_t>(samples.size()));
        CAudioStreams streams(1, &stream);
        CProcessContext context;
        context.inputs = context.outputs = &streams;
        context.frames = stream.GetLength();
        filter_.Process(context);
        return samples;
    }
    // In dB, from the filter's answer to a pulse.
    double Measure(double frequency) {
        // Without this, the tail of earlier sound would add to the pulse response.
        filter_.Reset();
        std::vector<float> pulse(48000);
        pulse[0] = 1;
        std::complex<double> sum = 0;
        double n = 0;
        for (const float sample : Run(pulse))
            sum += static_cast<double>(sample) *
                   std::polar(1.0, -2 * 3.14159265358979 * frequency / sampleRate_ * n++);
        return 20 * std::log10(std::abs(sum));
    }
    double GetCurve(int32_t index, double frequency) {
        filter_.PublishOutputs();
        return filter_.GetOutputCurvesValues().GetValue(index).Evaluate(frequency);
    }

    CSpectralInProcessGain filter_;
    CFilterProperties values_;
    double sampleRate_ = 0;
};

TEST_F(SpectralInProcessGain, DescribesItself) {
    // One band count, three bands of four and two crossovers of two make 1 + 12 + 4 = 17, known
    // before Init.
    EXPECT_EQ(filter_.GetInputParamsInfo().GetCount(), 17);
    EXPECT_STREQ(filter_.GetInputParamsInfo().GetAt(Frequency + Next).GetName(), "Freq 2-3");
    EXPECT_STREQ(filter_.GetOutputCurvesInfo().GetAt(3).GetName(), "band4");
    EXPECT_STREQ(filter_.GetProductInfo().GetFullName(), "Spectral Gain");
    EXPECT_EQ(filter_.GetProcessInfo().GetInputs().GetCount(), 1);
}

TEST_F(SpectralInProcessGain, IsFlatWithoutGains) {
    Init();
    // The bands must add up to the input level for odd and even slopes alike. Only the magnitude
    // is compared, so the phase may turn.
    for (const int32_t bands : {1, 2, 3})
        for (const int32_t slope : {1, 4, 7, 10}) {
            Set(Bands, bands);
            Set(Slope, slope);
            Set(Slope + Next, slope);
            for (const double frequency : {50.0, 900.0, 9000.0})
                EXPECT_NEAR(Measure(frequency), 0, 0.01)
                    << bands << " bands, slope " << slope << ", " << frequency;
        }
}

TEST_F(SpectralInProcessGain, TheCurvesShowWhatItDoes) {
    Init();
    Set(Bands, 3);
    Set(Frequency, 300);
    Set(Gain, 6);
    Set(Gain + Next, -12);
    Set(Gain + 2 * Next, 3);
    // One frequency from each band. Curve 0 is the whole filter, and curves 1 to 3 are the single
    // bands.
    for (const double frequency : {30.0, 1000.0, 15000.0})
        EXPECT_NEAR(Measure(frequency), GetCurve(0, frequency), 0.1) << frequency;
    EXPECT_NEAR(GetCurve(1, 30), 6, 0.01);
    EXPECT_NEAR(GetCurve(2, 1000), -12, 0.2);
    EXPECT_NEAR(GetCurve(3, 15000), 3, 0.1);
    EXPECT_LT(GetCurve(1, 15000), -100);
    EXPECT_TRUE(filter_.GetOutputCurvesDirty().GetAt(2).IsDirty());

    Set(Bypass, 1);
    EXPECT_NEAR(GetCurve(1, 30), 0, 0.01);
    Set(Bands, 1);
    // A band that is not in use reads as -200 dB, a finite stand for silence.
    EXPECT_EQ(GetCurve(2, 1000), -200);
    EXPECT_EQ(GetCurve(3, 15000), -200);
}

TEST_F(SpectralInProcessGain, SwitchesFade) {
    Init();
    const std::vector<float> constant(480, 1);
    Set(Bands, 1);
    Set(Gain, 20);
    // 20 dB is a factor of 10, reached here from the first sample without a fade.
    EXPECT_FLOAT_EQ(Run(constant)[0], 10);
    Set(Mute, 1);
    const std::vector<float> fade = Run(constant);
    EXPECT_NEAR(fade[0], 10, 0.1);
    // The gain goes with the sound.
    EXPECT_NEAR(fade[240], (1 + 0.5 * 9) * 0.5, 0.1);
    EXPECT_NEAR(fade[479], 0, 0.05);
    EXPECT_EQ(Run(constant)[2], 0);
    Set(Mute, 0);
    // The fade happens in this block, so the next one shows the settled level.
    Run(constant);
    EXPECT_NEAR(Run(constant)[1], 10, 0.01);
    Set(Bypass, 1);
    Run(constant);
    EXPECT_NEAR(Run(constant)[1], 1, 0.01);
    // A band that is not in use cannot be alone.
    Set(Bypass, 0);
    Set(Solo + Next, 1);
    Run(constant);
    EXPECT_NEAR(Run(constant)[1], 10, 0.01);
    Set(Bands, 2);
    // A constant is 0 Hz and belongs to the first band, which the solo of the second now silences.
    // The long block lets the fade and the crossover filters settle.
    Run(std::vector<float>(48000, 1));
    EXPECT_NEAR(Run(constant)[1], 0, 0.01);
}

TEST_F(SpectralInProcessGain, StaysStableAtAnyRate) {
    for (const double sampleRate : {8000.0, 32000.0, 192000.0}) {
        Init(sampleRate);
        Set(Bands, 3);
        // This is above half the sample rate at 8000 and 32000 Hz, but not at 192000.
        Set(Frequency, 22000);
        Set(Frequency + Next, 22000);
        std::vector<float> noise(4000);
        for (size_t i = 0; i < noise.size(); ++i)
            noise[i] = static_cast<float>(i * 7919 % 101) / 50 - 1;
        // A NaN fails this comparison too, so both runaway and invalid output are caught.
        for (const float sample : Run(noise))
            ASSERT_LT(std::fabs(sample), 10) << sampleRate;
    }
}

TEST_F(SpectralInProcessGain, FollowsRampsWithoutAllocating) {
    Init();
    CFilterPropertiesVariations variations;
    variations.ResetToDefaults(filter_, 1);
    const auto change = [&](int32_t param, double value) {
        variations.GetEndProperties().GetParamValues().SetValue(param, value);
        variations.GetEndProperties().GetChangeFlags(PropertyParam).GetAt(param).SetDirty();
    };
    // The first block brings in the single band, so that the second one ramps the gain alone.
    change(Bands, 1);
    variations.ComputeVariations(100);

    std::vector<float> samples(100, 1);
    CAudioStream stream(samples.data(), 100);
    CAudioStreams streams(1, &stream);
    CProcessContext context;
    context.inputs = context.outputs = &streams;
    context.frames = 100;
    context.variations = &variations;
    // Starts once the buffers exist, and the counts are taken before the checks, so neither adds
    // to them.
    const AudioThreadWatch watch;
    filter_.Process(context);
    variations.Commit();
    // Processing in place has overwritten the input, so it is filled again.
    std::fill(samples.begin(), samples.end(), 1.0f);
    change(Gain, 20);
    variations.ComputeVariations(100);
    filter_.Process(context);
    variations.Commit();
    filter_.PublishOutputs();
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
    EXPECT_FLOAT_EQ(samples[0], 1);
    // The ramp is even in dB, 20 / 100 = 0.2 per sample: sample 50 is at 10 dB, a factor of 3.16,
    // and sample 99 at 19.8 dB.
    EXPECT_NEAR(samples[50], std::sqrt(10.0), 1e-4);
    EXPECT_NEAR(samples[99], std::pow(10, 0.99), 1e-4);
}

TEST_F(SpectralInProcessGain, CopiesWorkOnTheirOwn) {
    Init();
    Set(Bands, 1);
    Set(Gain, 20);
    const std::unique_ptr<IFilter> copy(filter_.Clone());
    Set(Gain, 0);
    filter_.PublishOutputs();
    // The clone publishes for itself and keeps its 20 dB after the original goes to 0.
    copy->PublishOutputs();
    EXPECT_NEAR(copy->GetOutputCurvesValues().GetValue(0).Evaluate(100), 20, 1e-9);
}

} // namespace
} // namespace Brisk::Audio::DSP::Filters
