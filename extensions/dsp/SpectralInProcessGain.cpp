/*
 * Applies a separate gain to each of up to three frequency bands of a signal and provides the
 * responses as curves. OnInit derives the fade step from the sample rate. OnInputParamsChanged
 * turns parameter values into levels_, filter orders and fade directions, then has SetFrequencies
 * design the crossovers. PreProcess sends sample after sample through ProcessSample, which splits,
 * applies gains and fades, and recombines. PublishOutputs copies the same designs and the target
 * levels into responses_, whose functions are linked once and partly rewired later. Without a
 * positive sample rate, parameter changes are ignored.
 */
#include "extensions/dsp/SpectralInProcessGain.h"

#include "audio/StreamSamples.h"
#include "extensions/dsp/MultiBandParams.h"

#include <cmath>
#include <limits>
#include <string>

namespace Brisk::Audio::DSP::Filters {

using namespace DataModel::Objects;

namespace {

constexpr double MinFrequency = 20;
constexpr double MaxFrequency = 22000;
constexpr double MaxGain = 60;
constexpr double FadeSeconds = 0.01;
constexpr double FullTurn = 2 * 3.14159265358979323846;
// Of the sample rate. At half of it and above, the crossovers are unstable.
constexpr double HighestCrossover = 0.4999;

// The parameters: "Bands", then these for each band. The last band has no crossover.
enum EBandParam { Bypass = 1, Mute, Solo, Gain, Frequency, Slope, BandParamCount = Slope };

double GetBandValue(const IConstParamsValues& values, int32_t band, EBandParam param) {
    // Value 0 is "Bands", so the gain of band 0 is value 0 * 6 + 4 = 4 and that of band 1 is value
    // 10. The enumeration has to follow the order in which AddMultiBandParamsInfo adds its
    // entries.
    return values.GetValue(band * BandParamCount + param);
}
bool IsOn(const IConstParamsValues& values, int32_t band, EBandParam param) {
    return GetBandValue(values, band, param) > 0.5;
}

class CTemplates : public virtual IParamTemplates {
public:
    // A second template would shift the indexes behind Gain, so EBandParam would have to grow
    // along with it.
    int32_t GetCount() const override { return 1; }
    const IConstParamInfo& GetAt(int32_t) const override { return gain_; }

private:
    CParamInfo gain_{EParamType::Real, "Gain", "dB", "", nullptr, nullptr, -MaxGain, MaxGain, 0};
};

MultiBandParamsSettings GetSettings() {
    MultiBandParamsSettings settings;
    // EBandParam counts on all three switches being there.
    settings.bypassSwitch = settings.muteSwitch = settings.soloSwitch = true;
    settings.minFrequency = MinFrequency;
    settings.maxFrequency = MaxFrequency;
    settings.defaultDigits = 2;
    settings.slopeCount = Algorithm::MaxOrder;
    settings.defaultSlope = 4;
    return settings;
}

} // namespace

CSpectralInProcessGain::CResponses::CResponses() {
    // No later update needs more room.
    for (CCrossover& crossover : crossovers_) {
        crossover.lowPass.biquads.SetSize(Algorithm::MaxOrder / 2, false);
        // The same low-pass stands in both places, as Split sends the sample through it twice.
        crossover.low.SetFunction(0, &crossover.lowPass);
        crossover.low.SetFunction(1, &crossover.lowPass);
        crossover.high.SetFunction(0, &one_);
        crossover.high.SetFunction(1, &crossover.low);
    }
    sumDB_.SetFunction(0, &sum_);
    sumDB_.SetFunction(1, &toDB_);
    values.SetSize(1 + MaxBands, false);
    // The sum comes first; band i follows at index i + 1.
    values[0] = &sumDB_;
    for (int32_t i = 0; i < MaxBands; ++i) {
        CBand& band = bands_[static_cast<size_t>(i)];
        band.response.SetFunction(0, &band.level);
        band.dB.SetFunction(0, &band.response);
        band.dB.SetFunction(1, &toDB_);
        sum_.SetFunction(i, &band.response);
        values[i + 1] = &band.dB;
    }
    // A default splitter has one band and no crossover, so this copies no design but gives every
    // band a function in slots 1 and 2.
    Update({}, 0);
}

void CSpectralInProcessGain::CResponses::Update(const Algorithm::MultiBandSplitterProc& splitter,
                                                double sampleRate) {
    const int32_t count = splitter.GetCrossoverCount();
    for (int32_t i = 0; i < count; ++i) {
        const auto& designed = splitter.GetCrossover(i).lowPass;
        Functions::CFilterCascadeGainResponse& shown = crossovers_[static_cast<size_t>(i)].lowPass;
        // The sections must exist before SetSampleRate, which reaches just those in the vector.
        shown.biquads.SetSize(designed.GetSectionCount(), false);
        for (int32_t k = 0; k < designed.GetSectionCount(); ++k)
            shown.biquads[k].SetCoefficients(designed.GetSection(k));
        shown.useOddStage = designed.HasOddStage();
        shown.oddFilter.SetCoefficients(designed.GetOddStage());
        // A rate of 0 leaves the one set before in place.
        if (sampleRate != 0) shown.SetSampleRate(sampleRate);
    }
    for (int32_t i = 0; i < MaxBands; ++i) {
        // A band lies between the high side of the crossover below it and the low side of the one
        // above. With two bands, count is 1: band 0 gets one_ and the low side of crossover 0,
        // band 1 gets its high side and one_, and the unused band 2 gets none_ as its lower end.
        const Math::IFunction* lowerEnd = &one_;
        const Math::IFunction* upperEnd = &one_;
        if (i > 0 && i <= count) lowerEnd = &crossovers_[static_cast<size_t>(i - 1)].high;
        if (i < count) upperEnd = &crossovers_[static_cast<size_t>(i)].low;
        if (i > count) lowerEnd = &none_;
        CBand& band = bands_[static_cast<size_t>(i)];
        band.response.SetFunction(1, lowerEnd);
        band.response.SetFunction(2, upperEnd);
    }
}

CSpectralInProcessGain::CSpectralInProcessGain() {
    AddMultiBandParamsInfo(GetSettings(), inputParams_.GetItems(), CTemplates(), MaxBands);
    outputCurves_.SetSize(1 + MaxBands);
    curvesDirty_.SetSize(1 + MaxBands);
    for (int32_t i = 0; i < outputCurves_.GetCount(); ++i) {
        CCurveInfo& curve = outputCurves_.GetAt(i);
        curve.SetName(("band" + std::to_string(i + 1)).c_str());
        curve.SetXInfo(CParamInfo(EParamType::Real, "Frequency", "Hz", "", nullptr, nullptr, MinFrequency,
                                  MaxFrequency, MinFrequency));
        curve.SetYInfo(CParamInfo(EParamType::Real, "Gain", "dB", "", nullptr, nullptr, -MaxGain, MaxGain,
                                  i == 0 ? 0 : -MaxGain));
    }
}

const IConstFilterProductInfo& CSpectralInProcessGain::GetProductInfo() const {
    static const CFilterProductInfo info("Plover Audio", "Spectral Gain", "1.0",
                                         "Copyright Plover Audio. All rights reserved.", "Band Sculptor", 10,
                                         "");
    return info;
}

const IProcessInfo& CSpectralInProcessGain::GetProcessInfo() const {
    static const CProcessInfo info(1, 1);
    return info;
}

void CSpectralInProcessGain::OnInit(const CFilterInitInfo&) {
    // At 48000 Hz the step is 1/480, so the steps of 10 ms add up to 1.
    step_ = sampleRate_ > 0 ? 1 / (sampleRate_ * FadeSeconds) : 0;
}

// Serves for increments as well as for values: a difference in dB becomes a factor, and one in Hz
// becomes radians per sample. 12000 Hz at a rate of 48000 gives pi/2. The callers make sure that
// the sample rate is positive, as it is a divisor here.
CSpectralInProcessGain::CLevels CSpectralInProcessGain::ReadLevels(const IConstParamsValues& values) const {
    CLevels levels{};
    for (int32_t i = 0; i < MaxBands; ++i)
        levels.gains[static_cast<size_t>(i)] = Math::FunctionsLibrary::FromdB(GetBandValue(values, i, Gain));
    for (int32_t i = 0; i < MaxCrossovers; ++i)
        levels.frequencies[static_cast<size_t>(i)] =
            GetBandValue(values, i, Frequency) * FullTurn / sampleRate_;
    return levels;
}

void CSpectralInProcessGain::OnInputParamsChanged(const IConstParamsValues& values) {
    if (!(sampleRate_ > 0)) return;
    levels_ = ReadLevels(values);
    // Adding 0.5 before the cast rounds to the nearest number, and the clamp keeps it within the
    // arrays.
    activeBands_ = std::clamp(static_cast<int32_t>(values.GetValue(0) + 0.5), 1, MaxBands);
    splitter_.SetBandCount(activeBands_);
    for (int32_t i = 0; i < MaxCrossovers; ++i) {
        const auto slope = static_cast<int32_t>(GetBandValue(values, i, Slope) + 0.5);
        splitter_.SetCrossoverOrder(i, std::clamp(slope, 1, Algorithm::MaxOrder));
    }

    bool anySolo = false;
    // Solo on a band beyond the active ones must not silence the others.
    for (int32_t i = 0; i < activeBands_; ++i)
        anySolo |= IsOn(values, i, Solo);
    fading_ = false;
    for (int32_t i = 0; i < MaxBands; ++i) {
        const auto band = static_cast<size_t>(i);
        // Mute wins over solo on the same band.
        const bool silent = IsOn(values, i, Mute) || (anySolo && !IsOn(values, i, Solo));
        audible_[band].rises = !silent;
        processing_[band].rises = !silent && !IsOn(values, i, Bypass);
        fading_ |= i < activeBands_ && !(audible_[band].IsAtRest() && processing_[band].IsAtRest());
    }
    // This comes last because the designs depend on the orders and the number of crossovers set
    // above.
    SetFrequencies();
}

void CSpectralInProcessGain::SetFrequencies() {
    // A crossover can be set to 22000 Hz, which is above half of a sample rate of 32000 Hz; the
    // design then uses 15996.8 Hz. levels_ keeps the unlimited value, so a ramp goes on from
    // there.
    for (int32_t i = 0; i < splitter_.GetCrossoverCount(); ++i)
        splitter_.SetFrequency(
            i, std::min(levels_.frequencies[static_cast<size_t>(i)], HighestCrossover * FullTurn));
}

void CSpectralInProcessGain::PreProcess(IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames,
                                        const IConstFilterPropertiesVariations* variations) {
    if (inputs.GetCount() < 1 || outputs.GetCount() < 1) return;
    bool ramps = false;
    CLevels ramp{};
    if (variations) {
        SetInputProperties(variations->GetStartProperties());
        const auto& increments = variations->GetVariations(PropertyParam);
        // ReadLevels divides by the sample rate, hence the second condition.
        ramps = increments.GetCount() > 0 && sampleRate_ > 0;
        if (ramps) ramp = ReadLevels(increments.GetAt(0));
    }
    CInputSamples input(inputs.GetAt(0));
    COutputSamples output(outputs.GetAt(0));
    for (int32_t i = 0; i < frames; ++i) {
        const float sample = input.Next();
        output.Next() = ProcessSample(sample);
        // Stepping after the sample lets the first one use the start values.
        if (ramps) ApplyRamp(ramp);
    }
    if (variations) SetInputProperties(variations->GetEndProperties());
}

void CSpectralInProcessGain::ApplyRamp(const CLevels& ramp) {
    // Equal steps in dB are equal factors, so gains are multiplied where frequencies are added.
    for (size_t i = 0; i < MaxBands; ++i)
        levels_.gains[i] *= ramp.gains[i];
    for (size_t i = 0; i < MaxCrossovers; ++i)
        levels_.frequencies[i] += ramp.frequencies[i];
    // During a ramp the crossovers in use are designed anew for each sample.
    SetFrequencies();
}

float CSpectralInProcessGain::ProcessSample(float sample) {
    Algorithm::MultiBandSplitterProc::CBands bands{};
    splitter_.Split(sample, bands);
    for (size_t i = 0; i < static_cast<size_t>(activeBands_); ++i) {
        const double processed = levels_.gains[i] * bands[i];
        // Without a fade the whole gain applies, and neither fade value is looked at.
        if (!fading_) {
            bands[i] = processed;
            continue;
        }
        // Goes from the untouched band at 0 to the processed one at 1. A band of 0.4 with a gain
        // of 0.5 and a value of 0.25 gives 0.4 + 0.25 * (0.2 - 0.4) = 0.35, which an audible_
        // value of 0.5 then turns into 0.175.
        bands[i] += processing_[i].value * (processed - bands[i]);
        bands[i] *= audible_[i].value;
        processing_[i].Advance(step_);
        audible_[i].Advance(step_);
    }
    // A number that is normal as a double can be denormal as a float, so the check follows the
    // conversion.
    return Algorithm::FlushDenormal(static_cast<float>(splitter_.Recombine(bands)));
}

void CSpectralInProcessGain::PublishOutputs() {
    responses_.Update(splitter_, sampleRate_);
    for (int32_t i = 0; i < MaxBands; ++i) {
        const auto band = static_cast<size_t>(i);
        // The directions of the fades count, not their present values, so the curves show where a
        // fade will end. A bypassed band has level 1, a silent or unused one 0.
        double level = processing_[band].rises ? levels_.gains[band] : 1;
        if (!audible_[band].rises || i >= activeBands_) level = 0;
        responses_.SetLevel(i, level);
    }
    for (Core::CDirty& dirty : curvesDirty_.GetItems())
        dirty.SetDirty();
}

} // namespace Brisk::Audio::DSP::Filters
