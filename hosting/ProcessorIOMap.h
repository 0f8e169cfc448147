#pragma once

#include "hosting/AudioPlugin.h"

#include <vector>

namespace Brisk::Audio::DSP {

// Which channels of a slot a hosted plug-in works on. For each of its inputs the map names the host channel
// that feeds it, for each output the host channel that receives it, counted from 0; -1 stands for none. A
// side with a count of -1 is automatic: channels are connected in order.
//
// One thread at a time, which during processing is the audio thread; everything but Process and the getters
// allocates.
class CProcessorIOMap : public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{9CBE95AB-0FFA-4D53-BDC3-E36467C9CCC0}";

    // Host channels from here on are kept, but nothing can lead to them. Stored maps may be damaged.
    static constexpr int32_t MaxChannels = 4096;

    int32_t GetInputsCount() const { return inputs_.GetCount(); }
    int32_t GetOutputsCount() const { return outputs_.GetCount(); }
    // Leaving the automatic mode connects channels in order. Pins that are added later are not connected.
    void SetInputsCount(int32_t count) { inputs_.SetCount(count); }
    void SetOutputsCount(int32_t count) { outputs_.SetCount(count); }

    // -1 for a pin that the map does not have; setting one does nothing.
    int32_t GetInputMap(int32_t pluginInput) const { return inputs_.GetChannel(pluginInput); }
    int32_t GetOutputMap(int32_t pluginOutput) const { return outputs_.GetChannel(pluginOutput); }
    void SetInputMap(int32_t pluginInput, int32_t hostChannel) {
        inputs_.SetChannel(pluginInput, hostChannel);
    }
    void SetOutputMap(int32_t pluginOutput, int32_t hostChannel) {
        outputs_.SetChannel(pluginOutput, hostChannel);
    }

    // The other way round: the plug-in's pin on a host channel, the last one if there are several, or -1.
    int32_t GetReverseInputMap(int32_t hostChannel) const { return inputs_.GetPin(hostChannel); }
    int32_t GetReverseOutputMap(int32_t hostChannel) const { return outputs_.GetPin(hostChannel); }

    bool IsCustom() const { return GetInputsCount() != -1 || GetOutputsCount() != -1; }
    bool operator==(const CProcessorIOMap& other) const {
        return inputs_ == other.inputs_ && outputs_ == other.outputs_;
    }
    bool operator!=(const CProcessorIOMap& other) const { return !(*this == other); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    // Audio thread. Has the plug-in process one block of the host through the map. Host outputs that it does
    // not reach get the host input of the same number, or silence. The spare streams stand in for host
    // outputs whose memory is still to be read as an input. The limits are for automatic sides, -1 for none.
    void ProcessThroughMap(Plugin::IAudioProcessor& processor, const CProcessContext& context,
                           IAudioStreams& spare, int32_t inputLimit = -1, int32_t outputLimit = -1);

private:
    // What the plug-in is given in the place of the host's streams, set anew for each block.
    class CStreams : public virtual IAudioStreams {
    public:
        int32_t GetCount() const override { return streams_.GetSize(); }
        const IAudioStream& GetAt(int32_t index) const override { return *streams_[index]; }
        IAudioStream& GetAt(int32_t index) override { return *streams_[index]; }

        void SetCount(int32_t count) { streams_.SetSize(count, false); }
        void Set(int32_t index, IAudioStream& stream) { streams_[index] = &stream; }

    private:
        Core::TDynamicVector<IAudioStream*, Core::CStepGrowthStrategy> streams_;
    };

    class CSide {
    public:
        bool IsAutomatic() const { return count_ < 0; }
        int32_t GetCount() const { return count_; }
        int32_t GetChannel(int32_t pin) const;
        int32_t GetPin(int32_t channel) const;
        void SetCount(int32_t count);
        void SetChannel(int32_t pin, int32_t channel);
        // Whether a pin other than this one is on the channel, too.
        bool IsShared(int32_t channel, int32_t pin) const;
        bool operator==(const CSide& other) const;

        bool WriteChannels(Serialization::IWriteDataStream& stream, const char* name, const char* item) const;
        bool Read(const Serialization::IReadDataStream& stream, const char* countName, const char* name,
                  const char* item);

        CStreams streams;

    private:
        void StoreCount(int32_t count);
        void UpdatePins();

        int32_t count_ = -1;
        // By the plug-in's pin.
        Core::TDynamicVector<int32_t, Core::CStepGrowthStrategy> channels_;
        // By the host's channel.
        std::vector<int32_t> pins_;
    };

    CSide inputs_;
    CSide outputs_;
};

} // namespace Brisk::Audio::DSP
