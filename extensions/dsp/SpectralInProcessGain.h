#pragma once

#include "audio/BaseCoreDSPFilter.h"
#include "extensions/dsp/MultiBandSplitter.h"
#include "math/Constant.h"
#include "math/FunctionsAggregate.h"

#include <memory>

namespace Brisk::Audio::DSP::Filters {

// A gain for each of up to three frequency bands of a mono signal, with bypass, mute and solo, which fade.
// Its output curves show the response in dB: the first that of the whole, the others those of the bands.
class CSpectralInProcessGain : public CBaseCoreDSPFilter {
public:
    static constexpr int32_t MaxBands = Algorithm::MultiBandSplitterProc::MaxBands;

    CSpectralInProcessGain();

    IFilter* Clone() const override { return new CSpectralInProcessGain(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override;
    const IProcessInfo& GetProcessInfo() const override;

    void PublishOutputs() override;
    const ICurvesValues& GetOutputCurvesValues() const override { return responses_.values; }
    IDirtyFlags& GetOutputCurvesDirty() override { return curvesDirty_; }

protected:
    void OnInit(const CFilterInitInfo& info) override;
    void OnInputParamsChanged(const IConstParamsValues& values) override;
    void OnReset() override { splitter_.Clear(); }
    void OnSkipSamples(int32_t frames) override {
        if (frames > 0) OnReset();
    }
    void PreProcess(IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames,
                    const IConstFilterPropertiesVariations* variations) override;

private:
    static constexpr int32_t MaxCrossovers = MaxBands - 1;
    template <class T>
    using TBands = std::array<T, MaxBands>;

    // What ramps change from sample to sample: linear gains, and frequencies in radians per sample.
    struct CLevels {
        TBands<double> gains;
        std::array<double, MaxCrossovers> frequencies;
    };

    // A value from 0 to 1 on its way to one of the ends.
    struct CFade {
        void Advance(double step) { value = std::clamp(value + (rises ? step : -step), 0.0, 1.0); }
        bool IsAtRest() const { return rises && value == 1; }

        double value = 1;
        bool rises = true;
    };

    // The function objects behind the output curves. Copies of the filter make their own.
    class CResponses {
    public:
        CResponses();
        CResponses(const CResponses&) : CResponses() {}
        CResponses& operator=(const CResponses&) = delete;

        void Update(const Algorithm::MultiBandSplitterProc& splitter, double sampleRate);
        void SetLevel(int32_t band, double level) { bands_[static_cast<size_t>(band)].level.SetValue(level); }

        Containers::TPointersValueVector<Math::IFunction> values;

    private:
        using CProduct = Math::TFunctionsOperation<&Math::FunctionsLibrary::Product>;

        struct CCrossover {
            Functions::CFilterCascadeGainResponse lowPass;
            // It is passed twice.
            CProduct low{2};
            Math::TFunctionsOperation<&Math::FunctionsLibrary::Difference> high{2};
        };
        struct CBand {
            Math::CConstantFunction level{1};
            // The level and the two crossovers that limit the band.
            CProduct response{3};
            Math::CFunctionsComposition dB{2};
        };

        const Math::CConstantFunction one_{1};
        const Math::CConstantFunction none_{0};
        const Functions::CTodBFunction toDB_;
        std::array<CCrossover, MaxCrossovers> crossovers_;
        TBands<CBand> bands_;
        Math::TFunctionsOperation<&Math::FunctionsLibrary::Sum> sum_{MaxBands};
        Math::CFunctionsComposition sumDB_{2};
    };

    CLevels ReadLevels(const IConstParamsValues& values) const;
    void SetFrequencies();
    void ApplyRamp(const CLevels& ramp);
    float ProcessSample(float sample);

    Algorithm::MultiBandSplitterProc splitter_;
    int32_t activeBands_ = 1;
    CLevels levels_{{1, 1, 1}, {}};
    // Between a band without and with its gain, and between silence and the band.
    TBands<CFade> processing_;
    TBands<CFade> audible_;
    bool fading_ = false;
    // Of a fade, per sample.
    double step_ = 0;

    CResponses responses_;
    CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty> curvesDirty_;
};

} // namespace Brisk::Audio::DSP::Filters
