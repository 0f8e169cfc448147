/*
 * Holds an instance's parameters for the host and moves their values two ways: as packets to the
 * audio thread and as one chunk that hosts compare. Initialize keeps the host's objects, lets
 * EffectInit of the derived class do its setup, then turns on automation and posts the first
 * values. Later DispatchPackets sends what differs from the last post. After Uninitialize there is
 * no controller, and DispatchPackets answers AAX_Failed.
 */
#include "sdk/aax/EffectParameters.h"

AAX_Result AAX_CPacketDispatcher::Dispatch(AAX_IController& controller) {
    for (CPacket& packet : packets_) {
        const auto value = static_cast<float>(packet.parameter->GetValue());
        // Values lie from 0 to 1, so the initial -1 differs from them and the first dispatch posts
        // each packet.
        if (value == packet.posted) continue;
        const AAX_Result result = controller.PostPacket(packet.field, &value, sizeof value);
        // The failed packet keeps its old posted value, so the next dispatch tries it again.
        if (result != AAX_Ok) return result;
        packet.posted = value;
    }
    return AAX_Ok;
}

AAX_Result AAX_CEffectParameters::Initialize(AAX_IController& controller, AAX_ITransport* transport,
                                             AAX_IAutomationDelegate* automation) {
    return AAX_Guard([&] {
        controller_ = &controller;
        transport_ = transport;
        const AAX_Result result = EffectInit();
        if (result != AAX_Ok) return result;
        // Only now, so that an Update inside EffectInit reaches no delegate. It still counts as a
        // change for saved parameters.
        Automate(automation);
        return DispatchPackets();
    });
}

AAX_Result AAX_CEffectParameters::Uninitialize() {
    Automate(nullptr);
    controller_ = nullptr;
    transport_ = nullptr;
    return AAX_Ok;
}

void AAX_CEffectParameters::Automate(AAX_IAutomationDelegate* automation) {
    for (AAX_CParameterBase* parameter : parameters_)
        parameter->SetAutomationDelegate(automation);
}

// The order of the calls gives the index in GetParameter and, for saved parameters, the place of
// the value in the chunk.
void AAX_CEffectParameters::AddParameter(AAX_CParameterBase& parameter, bool isSaved) {
    parameters_.push_back(&parameter);
    if (!isSaved) return;
    savedParameters_.push_back(&parameter);
    parameter.SetChangeCounter(&changes_);
}

AAX_IParameter* AAX_CEffectParameters::GetParameter(int32_t index) const {
    return index >= 0 && index < GetParameterCount() ? parameters_[static_cast<size_t>(index)] : nullptr;
}

AAX_Result AAX_CEffectParameters::DispatchPackets() {
    return controller_ ? packets_.Dispatch(*controller_) : AAX_Failed;
}

AAX_Result AAX_CEffectParameters::GetNumberOfChunks(int32_t& count) const {
    count = 1;
    return AAX_Ok;
}

AAX_Result AAX_CEffectParameters::GetChunkIDFromIndex(int32_t index, uint32_t& id) const {
    if (index != 0) return AAX_Failed;
    id = ParametersChunk;
    return AAX_Ok;
}

std::vector<double> AAX_CEffectParameters::GetSavedValues() const {
    std::vector<double> values;
    for (const AAX_IParameter* parameter : savedParameters_)
        values.push_back(parameter->GetValue());
    return values;
}

AAX_Result AAX_CEffectParameters::GetChunkSize(uint32_t id, int32_t& size) {
    if (id != ParametersChunk) return AAX_Failed;
    // With three saved parameters, 56 bytes up to the data and 3 * 8 for the doubles make 80.
    size = static_cast<int32_t>(offsetof(AAX_CChunk, data) + savedParameters_.size() * sizeof(double));
    return AAX_Ok;
}

AAX_Result AAX_CEffectParameters::GetChunk(uint32_t id, AAX_CChunk& chunk) {
    if (id != ParametersChunk) return AAX_Failed;
    return AAX_Guard([&] {
        const std::vector<double> values = GetSavedValues();
        std::memcpy(chunk.data, values.data(), values.size() * sizeof(double));
        std::memset(chunk.name, 0, sizeof chunk.name);
        std::strcpy(chunk.name, "Parameters");
        return GetChunkSize(id, chunk.size);
    });
}

AAX_Result AAX_CEffectParameters::CompareActiveChunk(const AAX_CChunk& chunk, bool& isEqual) {
    isEqual = true;
    if (chunk.chunkID != ParametersChunk) return AAX_Ok;
    return AAX_Guard([&] {
        int32_t size = 0;
        GetChunkSize(ParametersChunk, size);
        const std::vector<double> values = GetSavedValues();
        // The size goes first: if it differs, memcmp does not run and can't read past a shorter
        // chunk.
        isEqual =
            chunk.size == size && std::memcmp(chunk.data, values.data(), values.size() * sizeof(double)) == 0;
        return AAX_Ok;
    });
}
