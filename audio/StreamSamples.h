#pragma once

#include "audio/AudioStream.h"

#include <type_traits>

namespace Brisk::Audio::DSP {

// Walks over the samples of a stream, one at a time. A stream without data reads as silence and takes
// nothing. Audio thread.
template <class T>
class TStreamSamples {
public:
    TStreamSamples(T* data, int32_t stride) : sample_(data ? data : &zero_), stride_(data ? stride : 0) {}
    TStreamSamples(const TStreamSamples&) = delete;
    TStreamSamples& operator=(const TStreamSamples&) = delete;

    T& Next() {
        T& sample = *sample_;
        sample_ += stride_;
        return sample;
    }

private:
    std::remove_const_t<T> zero_ = 0;
    T* sample_;
    int32_t stride_;
};

class CInputSamples : public TStreamSamples<const float> {
public:
    explicit CInputSamples(const IAudioStream& stream)
        : TStreamSamples(stream.GetData(), stream.GetStride()) {}
};

class COutputSamples : public TStreamSamples<float> {
public:
    explicit COutputSamples(IAudioStream& stream)
        : TStreamSamples(stream.GetDataForWrite(), stream.GetStride()) {}
};

} // namespace Brisk::Audio::DSP
