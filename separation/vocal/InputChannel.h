#pragma once

#include "audio/AudioStream.h"

#include <cstddef>

namespace Morra {

// Audio thread. One channel of a block, for reading. The first channel stands in for one that the host does
// not have, and silence for one without samples.
class CInputChannel {
public:
    CInputChannel(const Brisk::Audio::DSP::IConstAudioStreams& inputs, int32_t index) {
        if (inputs.GetCount() < 1) return;
        const auto& stream = inputs.GetAt(index < inputs.GetCount() ? index : 0);
        if (!stream.GetData()) return;
        data_ = stream.GetData();
        stride_ = stream.GetStride();
    }
    float operator[](int32_t frame) const { return data_[frame * stride_]; }

private:
    static constexpr float Silence = 0;

    const float* data_ = &Silence;
    std::ptrdiff_t stride_ = 0;
};

} // namespace Morra
