#include "hosting/HostStreams.h"

#include <algorithm>

namespace Brisk::Audio::DSP {

void CHostStreams::Prepare(int32_t channels, int32_t frames) {
    standIns_.SetSize(channels);
    for (CDynamicAudioStream& stream : standIns_.GetItems())
        stream.SetLength(frames);
}

float* CHostStreams::GetInput(const CProcessContext& context, int32_t index) {
    const int32_t count = context.inputs ? context.inputs->GetCount() : 0;
    const CEmptyStream silence(context.frames);
    const IAudioStream* source = &silence;
    if (index < count)
        source = &context.inputs->GetAt(index);
    else if (count == 1)
        source = &context.inputs->GetAt(0);
    if (index < count && source->GetData() && source->GetStride() == 1)
        return const_cast<float*>(source->GetData());

    CDynamicAudioStream& standIn = standIns_.GetAt(index);
    standIn.SetLength(context.frames);
    CopyAudioStream(*source, standIn, context.frames);
    return standIn.GetDataForWrite();
}

float* CHostStreams::GetOutput(const CProcessContext& context, int32_t index) {
    if (context.outputs && index < context.outputs->GetCount()) {
        IAudioStream& stream = context.outputs->GetAt(index);
        float* const data = stream.GetDataForWrite();
        if (data && stream.GetStride() == 1) return data;
    }
    CDynamicAudioStream& standIn = standIns_.GetAt(index);
    standIn.SetLength(context.frames);
    return standIn.GetDataForWrite();
}

void CHostStreams::FinishOutputs(const CProcessContext& context, int32_t pluginOutputs) const {
    if (!context.outputs) return;
    const int32_t count = std::min({pluginOutputs, context.outputs->GetCount(), standIns_.GetCount()});
    for (int32_t i = 0; i < count; ++i) {
        IAudioStream& stream = context.outputs->GetAt(i);
        if (stream.GetStride() != 1) CopyAudioStream(standIns_.GetAt(i), stream, context.frames);
    }
}

} // namespace Brisk::Audio::DSP
