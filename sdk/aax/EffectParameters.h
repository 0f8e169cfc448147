#pragma once

#include "sdk/aax/Object.h"
#include "sdk/aax/Parameter.h"

// Posts the values of parameters to the audio thread.
class AAX_CPacketDispatcher {
public:
    // A float in the data-in port of that number.
    void RegisterParameter(const AAX_IParameter& parameter, int32_t field) {
        packets_.push_back({&parameter, field});
    }
    // What changed since the last time.
    AAX_Result Dispatch(AAX_IController& controller);

private:
    struct CPacket {
        const AAX_IParameter* parameter;
        int32_t field;
        // No value at first.
        float posted = -1;
    };
    std::vector<CPacket> packets_;
};

// The plug-in's side of an instance: a plug-in derives from it, adds its parameters and packets, and replaces
// what it answers itself. The values of the parameters are a chunk, which hosts compare.
class AAX_CEffectParameters : public ACF_TObject<AAX_IEffectParameters> {
public:
    // Of the chunk with the parameters.
    static constexpr uint32_t ParametersChunk = AAX_FourCC("Pars");

    AAX_Result Initialize(AAX_IController& controller, AAX_ITransport* transport,
                          AAX_IAutomationDelegate* automation) override;
    AAX_Result Uninitialize() override;

    int32_t GetParameterCount() const override { return static_cast<int32_t>(parameters_.size()); }
    AAX_IParameter* GetParameter(int32_t index) const override;
    AAX_Result DispatchPackets() override;

    int32_t GetNumberOfChanges() const override { return changes_; }
    AAX_Result GetNumberOfChunks(int32_t& count) const override;
    AAX_Result GetChunkIDFromIndex(int32_t index, uint32_t& id) const override;
    AAX_Result GetChunkSize(uint32_t id, int32_t& size) override;
    AAX_Result GetChunk(uint32_t id, AAX_CChunk& chunk) override;
    // Equal for all chunks that are not those of this class.
    AAX_Result CompareActiveChunk(const AAX_CChunk& chunk, bool& isEqual) override;

    AAX_Result GetCurveData(uint32_t, const float*, int32_t, float*) override { return AAX_Unsupported; }
    AAX_Result GetCustomData(uint32_t, int32_t, void*, int32_t&) override { return AAX_Unsupported; }

protected:
    // The host is there, but knows no parameters yet: what changes them here is nothing to record.
    virtual AAX_Result EffectInit() = 0;

    // The parameter belongs to the derived class. Those that are not saved are no part of the chunk.
    void AddParameter(AAX_CParameterBase& parameter, bool isSaved);
    AAX_CPacketDispatcher& GetPacketDispatcher() { return packets_; }
    // Both until Uninitialize.
    AAX_IController& GetController() const { return *controller_; }
    AAX_ITransport* GetTransport() const { return transport_; }
    // Any thread.
    void CountChange() { ++changes_; }

private:
    std::vector<double> GetSavedValues() const;
    void Automate(AAX_IAutomationDelegate* automation);

    std::vector<AAX_CParameterBase*> parameters_;
    std::vector<const AAX_IParameter*> savedParameters_;
    AAX_CPacketDispatcher packets_;
    AAX_IController* controller_ = nullptr;
    AAX_ITransport* transport_ = nullptr;
    std::atomic<int32_t> changes_{0};
};
