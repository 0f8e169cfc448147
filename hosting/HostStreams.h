#pragma once

#include "audio/Filter.h"

#include <vector>

namespace Brisk::Audio::DSP {

// The streams of a host's block as plain arrays, which is all that plug-ins take. Streams with gaps between
// their samples, and those that the host does not have, get a stand-in.
//
// Audio thread, but for Prepare. Allocates for a block longer than any before.
class CHostStreams {
public:
    // Makes room for the plug-in's inputs or outputs, whichever are more.
    void Prepare(int32_t channels, int32_t frames);

    // What the plug-in reads on its inputs, and where it writes its outputs: one pointer a channel, in
    // vectors that have the size for it. The host's only channel goes to all inputs, and what is missing is
    // silent. Plug-ins may take inputs for writable, but do not write. An output may be the memory of the
    // input of the same number.
    template <class Input>
    void GetChannels(const CProcessContext& context, std::vector<Input*>& inputs,
                     std::vector<float*>& outputs) {
        for (size_t i = 0; i < inputs.size(); ++i)
            inputs[i] = GetInput(context, static_cast<int32_t>(i));
        for (size_t i = 0; i < outputs.size(); ++i)
            outputs[i] = GetOutput(context, static_cast<int32_t>(i));
    }
    // After the plug-in has written the whole block: hands over what went to a stand-in.
    void FinishOutputs(const CProcessContext& context, int32_t pluginOutputs) const;

private:
    float* GetInput(const CProcessContext& context, int32_t index);
    float* GetOutput(const CProcessContext& context, int32_t index);

    CDynamicAudioStreams standIns_;
};

// Calls `send` for the MIDI events of a part of the block. The first and the last part also get those outside
// of the block. The time counts from the start of the part.
template <class Send>
void SendPartOfEvents(const CProcessContext& context, int32_t start, int32_t end, Send send) {
    for (int32_t i = 0; context.midiEvents && i < context.midiEvents->GetCount(); ++i) {
        const MIDI::IConstMIDIEvent& event = context.midiEvents->GetAt(i);
        const auto time = static_cast<int32_t>(event.GetTime());
        if ((start > 0 && time < start) || (end < context.frames && time >= end)) continue;
        send(event, time - start);
    }
}

} // namespace Brisk::Audio::DSP
