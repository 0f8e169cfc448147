/*
 * Plays the part of a host for one filter, so that tests can feed it blocks and see what it
 * records. Change and ChangeSeparatedData collect new values, which either travel with the next
 * block as variations or, through Send, reach the filter at once. Process then runs the filter and
 * moves the transport on. Recordings come out some time after they end, so a test calls
 * WaitForRecording before it reads an output.
 */
#pragma once

#include "separation/vocal/MorraFilter.h"
#include "tests/audio/TestTransport.h"

#include <algorithm>
#include <chrono>
#include <memory>
#include <stdexcept>
#include <thread>
#include <vector>

namespace Morra {

// Throws when it does not come, which fails the test.
template <class Condition>
void WaitForTake(const Condition& isThere) {
    // The condition is asked before the clock, so a recording that is already there returns
    // without a pause. It runs once a round, which matters for Publish, as that clears the flags
    // it reads.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    for (; !isThere(); std::this_thread::sleep_for(std::chrono::milliseconds(1)))
        if (std::chrono::steady_clock::now() > end) throw std::runtime_error("no such recording has come");
}

// A host around one filter: hands it blocks, its transport and the user's values.
class CHost : public Brisk::Audio::DSP::CTestTransport {
public:
    using Channels = std::vector<std::vector<float>>;
    using Samples = CAudioDataPropertyValue::Samples;

    // The commit makes the defaults the starting point, so the first block carries no change.
    explicit CHost(double sampleRate = 44100, int32_t inputs = 2) {
        Init(sampleRate, inputs);
        values_.ResetToDefaults(filter, 1);
        values_.Commit();
    }
    ~CHost() override { values_.ReleaseValues(); }

    void Init(double sampleRate, int32_t inputs) {
        Brisk::Audio::DSP::CFilterInitInfo info;
        // The index is one less than the number of inputs: 0 for mono, 1 for stereo.
        info.ioConfigIndex = inputs - 1;
        filter.Init(info, sampleRate);
    }

    // The change comes with the next block, as a ramp.
    void Change(int32_t input, double value) {
        values_.GetEndProperties().GetParamValues().SetValue(input, value);
        values_.GetEndProperties().GetChangeFlags(Brisk::Audio::DSP::PropertyParam).GetAt(input).SetDirty();
        changed_ = true;
    }
    // At once.
    void Set(int32_t input, double value) {
        Change(input, value);
        Send();
    }
    void ChangeSeparatedData(const Brisk::DataModel::Objects::IDynamicPropertyValue& value) {
        using IValue = Brisk::DataModel::Objects::IDynamicPropertyValue;
        // The item owns a clone, so the caller's value may go away after the call. The reference
        // from new is given up below, once the values have the item.
        auto* const item =
            new Brisk::Core::MTRefCountItem<const IValue&, Brisk::Core::OwnedPtr<const IValue>>(
                value.Clone());
        auto& end = values_.GetEndProperties();
        end.GetCustomPropertyValues().SetValue(0, item);
        end.GetChangeFlags(Brisk::Audio::DSP::PropertyCustom).GetAt(0).SetDirty();
        item->Release();
        changed_ = true;
    }
    void SetSeparatedData(const Brisk::DataModel::Objects::IDynamicPropertyValue& value) {
        ChangeSeparatedData(value);
        Send();
    }

    // Moves the transport on while it plays.
    void Process(Brisk::Audio::DSP::IAudioStreams& inputs, Brisk::Audio::DSP::IAudioStreams& outputs,
                 int32_t frames) {
        Brisk::Audio::DSP::CProcessContext context;
        context.inputs = &inputs;
        context.outputs = &outputs;
        context.frames = frames;
        context.transport = hasTransport ? this : nullptr;
        // Variations are passed only when something changed. The commit after the block makes its
        // end values the start of the next, so a ramp does not run twice.
        if (changed_) {
            values_.ComputeVariations(frames);
            context.variations = &values_;
        }
        filter.Process(context);
        if (changed_) values_.Commit();
        changed_ = false;
        if (playing) position += frames;
    }
    // In place, from a frame of the channels on.
    void Process(Channels& channels, size_t first, int32_t frames) {
        // There is room for two channels and no more.
        Brisk::Audio::DSP::CAudioStream streams[2];
        const auto count = static_cast<int32_t>(channels.size());
        for (int32_t i = 0; i < count; ++i)
            streams[i].SetBuffer(channels[static_cast<size_t>(i)].data() + first, frames);
        Brisk::Audio::DSP::CAudioStreams block(count, streams);
        Process(block, block, frames);
    }
    // The last block may be shorter: 1000 frames go out as 512 and 488.
    void Process(Channels& channels, int32_t blockSize = 512) {
        for (size_t first = 0; first < channels[0].size(); first += static_cast<size_t>(blockSize))
            Process(channels, first, std::min(blockSize, static_cast<int32_t>(channels[0].size() - first)));
    }

    // One block with the transport stopped.
    void Stop() {
        // Stays off afterwards; a test that plays on has to set it again.
        playing = false;
        Channels silence(2, std::vector<float>(64));
        Process(silence);
    }
    // Whether the outputs bring something new.
    bool Publish() {
        filter.PublishOutputs();
        auto& flags = filter.GetOutputCustomPropertiesDirty();
        // Both outputs have to be new. Their flags are cleared either way, so a second call is
        // false until another recording arrives.
        const bool published = flags.GetAt(0).IsDirty() && flags.GetAt(1).IsDirty();
        flags.GetAt(0).ClearDirty();
        flags.GetAt(1).ClearDirty();
        return published;
    }
    // Goes on until they do, as a host does.
    void WaitForRecording() {
        WaitForTake([this] { return Publish(); });
    }
    // A value of another type throws instead of passing as an empty recording.
    const CAudioDataPropertyValue& GetOutput(int32_t index) const {
        return dynamic_cast<const CAudioDataPropertyValue&>(
            filter.GetOutputCustomPropertiesValues().GetValue(index));
    }
    const Samples& GetRecording() const { return *GetOutput(0).GetSamples(); }

    CMorraFilter filter;
    bool hasTransport = true;

private:
    // Hands over the end values without a block. The commit also takes in whatever Change had
    // collected, so nothing is left to ramp in the next block.
    void Send() {
        filter.SetInputProperties(values_.GetEndProperties());
        values_.Commit();
        changed_ = false;
    }

    Brisk::Audio::DSP::CFilterPropertiesVariations values_;
    bool changed_ = false;
};

} // namespace Morra
