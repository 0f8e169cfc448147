/*
 * Provides a processor for tests, which stands where a host expects a real plug-in. Init and
 * Process do the visible work: one adds a line to a log, the other hands the block to a function
 * that the test supplies. The members are public so that tests can fill and read them directly.
 */
#pragma once

#include "hosting/AudioPlugin.h"

#include <functional>
#include <string>

namespace Brisk::Audio::Plugin {

// A processor that runs a function over each block and writes down how it is initialised.
class CTestProcessor : public virtual IAudioProcessor {
public:
    explicit CTestProcessor(int32_t inputs = 2, int32_t outputs = 2) : info(inputs, outputs) {}

    const DSP::IProcessInfo& GetProcessInfo() const override { return info; }
    const DSP::IIOConfiguration& GetCurrentIOConfiguration() const override { return info; }
    int32_t GetTailSize() const override { return 0; }
    int32_t GetLatency() const override { return 0; }
    // Writes one entry per call, such as "again 48000 64 -1 1/2;": the kind of start, rate, block
    // size, configuration index and channels. The rate loses its fraction. The reported
    // configuration does not change with it.
    void Init(const CProcessorInitInfo& init, double sampleRate) override {
        log += (init.resetToDefaults ? "new " : "again ") + std::to_string(static_cast<int>(sampleRate)) +
               " " + std::to_string(init.maxBlockSize) + " " + std::to_string(init.ioConfigIndex) + " " +
               std::to_string(init.inputChannels) + "/" + std::to_string(init.outputChannels) + ";";
    }
    void Start() override {}
    // The function must be set before the first block, since calling an empty std::function
    // throws.
    void Process(const DSP::CProcessContext& context) override { process(context); }
    void Reset() override {}
    void Stop() override {}
    void SetBypass(bool) override {}
    bool IsBypassed() const override { return false; }
    IParameters& GetParameters() override { return parameters; }
    const IConstParameters& GetConstParameters() const override { return parameters; }
    void SetParameter(int32_t, double) override {}

    DSP::CProcessInfo info;
    std::function<void(const DSP::CProcessContext&)> process;
    std::string log;
    CoreUtilities::TCollection<DataModel::Objects::ICaptureParam, DataModel::Objects::ICaptureParam,
                               IParameters>
        parameters;
};

} // namespace Brisk::Audio::Plugin
