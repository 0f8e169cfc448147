#pragma once

#include "audio/plugin/HostBlock.h"
#include "core/CharString.h"
#include "core/Command.h"
#include "sdk/aax/EffectParameters.h"
#include "wrappers/aax/AAXPluginAlgo.h"

#include <atomic>

namespace BriskExt::AAXPlugin {

// A plug-in instance in an AAX host. The host's parameters are "Bypass", which its own bypass button works
// on, the filter's inputs, and then the outputs that the filter computes, named "OUT:...". The state is one
// chunk besides that of the parameters: the text of the document that all formats store. That alone is read
// back, as it has the parameters, too.
//
// The host's main thread; blocks go to the CAAXPluginAlgo, whose address is in the context of the instance.
class CAAXPluginParameters : public AAX_CEffectParameters {
public:
    // The custom data with the address of the Brisk::Audio::Plugin::IPluginGUI, which may be null.
    static constexpr uint32_t GUIData = AAX_FourCC("igui");

    // A new instance of the product.
    static ACF_IObject* Create();

    explicit CAAXPluginParameters(const Brisk::Audio::Plugin::CAudioPluginCreationInfo& info);
    ~CAAXPluginParameters() override;

    AAX_Result Uninitialize() override;
    void Release() override;

    AAX_Result GetNumberOfChunks(int32_t& count) const override;
    AAX_Result GetChunkIDFromIndex(int32_t index, uint32_t& id) const override;
    AAX_Result GetChunkSize(uint32_t id, int32_t& size) override;
    AAX_Result GetChunk(uint32_t id, AAX_CChunk& chunk) override;
    AAX_Result SetChunk(uint32_t id, const AAX_CChunk& chunk) override;
    AAX_Result CompareActiveChunk(const AAX_CChunk& chunk, bool& isEqual) override;

    AAX_Result GetCurveData(uint32_t type, const float* positions, int32_t count, float* values) override;
    AAX_Result GetCustomData(uint32_t id, int32_t size, void* data, int32_t& writtenSize) override;

protected:
    AAX_Result EffectInit() override;

private:
    // False when there is nothing to save any more.
    bool SerializeState(Brisk::Core::CCharString& text) const;
    void OnOutputsPublished() { algorithm_.UpdateOutputParams(); }
    void OnStateChanged() { CountChange(); }

    Brisk::Audio::Plugin::CAudioPluginInternals internals_;
    CAAXPluginParamsAdapter inputParams_;
    CAAXPluginConstParamsAdapter outputParams_;
    CAAXPluginAlgo algorithm_;
    const bool publishesOutputs_;
    // The host, and from Uninitialize on the thread of an open GUI, until it has ended the instance.
    std::atomic<int> users_{1};

    const uint32_t stateChunk_;
    // What the host has asked the size of and is about to fetch.
    Brisk::System::CCriticalSection chunkLock_;
    Brisk::Core::CCharString chunkText_;

    Brisk::Core::TCommand<CAAXPluginParameters> outputsPublished_{this,
                                                                  &CAAXPluginParameters::OnOutputsPublished};
    Brisk::Core::TCommand<CAAXPluginParameters> stateChanged_{this, &CAAXPluginParameters::OnStateChanged};

    const Brisk::Audio::Plugin::CShutdown shutdown_{internals_};
};

} // namespace BriskExt::AAXPlugin
