/*
 * Runs a processor on a host block with its channels rewired, and edits, compares and stores the
 * wiring. Each side keeps a list from pin to channel and, rebuilt from it after each change, the
 * reverse list from channel to pin. ProcessThroughMap turns the lists into stream pointers, calls
 * the processor once, and then fills the host outputs from its results or from the host inputs. An
 * automatic side has empty lists and gets the first host streams directly.
 */
#include "hosting/ProcessorIOMap.h"

#include "core/serialization/ContainerSerializer.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace Brisk::Audio::DSP {

namespace {

struct CRange {
    explicit CRange(const IAudioStream& stream) {
        const float* const data = stream.GetData();
        if (!data || stream.GetLength() < 1) return;
        first = data;
        // Inclusive: 4 samples at a stride of 2 end at first + 6.
        last = data + std::ptrdiff_t{stream.GetStride()} * (stream.GetLength() - 1);
    }
    bool IsEmpty() const { return !first; }

    const float* first = nullptr;
    const float* last = nullptr;
};

// Two closed ranges meet when neither begins after the other ends. Interleaved channels of one
// buffer meet as well, though they share no sample.
bool Overlap(const IAudioStream& a, const IAudioStream& b) {
    const CRange x(a);
    const CRange y(b);
    // Orders pointers into different buffers, too, for which a plain <= promises nothing.
    const std::less_equal<> notAfter;
    return !x.IsEmpty() && !y.IsEmpty() && notAfter(x.first, y.last) && notAfter(y.first, x.last);
}

// How many channels an automatic side connects.
int32_t CountConnected(int32_t limit, int32_t pluginCount, const IAudioStreams* host) {
    // With a limit of 4, a plug-in of 2 channels and a host of 1 the result is 1; without host
    // streams it is 2.
    const int32_t count = limit < 0 ? pluginCount : std::min(limit, pluginCount);
    return host ? std::min(count, host->GetCount()) : count;
}

bool Has(const IAudioStreams* streams, int32_t index) {
    return streams && index >= 0 && index < streams->GetCount();
}

} // namespace

int32_t CProcessorIOMap::CSide::GetChannel(int32_t pin) const {
    return pin >= 0 && pin < channels_.GetSize() ? channels_[pin] : -1;
}

int32_t CProcessorIOMap::CSide::GetPin(int32_t channel) const {
    return channel >= 0 && channel < static_cast<int32_t>(pins_.size()) ? pins_[static_cast<size_t>(channel)]
                                                                        : -1;
}

bool CProcessorIOMap::CSide::IsShared(int32_t channel, int32_t pin) const {
    const int32_t* const begin = channels_.begin();
    // Nothing ties the length of a loaded list to the count, so only pins within both are
    // searched.
    const int32_t* const end = begin + std::min(std::max(count_, 0), channels_.GetSize());
    for (const int32_t* found = std::find(begin, end, channel); found != end;
         found = std::find(found + 1, end, channel))
        if (found - begin != pin) return true;
    return false;
}

void CProcessorIOMap::CSide::StoreCount(int32_t count) {
    // Brings all negative counts to -1, the one value that IsCustom takes for automatic.
    count_ = std::max(count, -1);
    streams.SetCount(std::max(count, 0));
}

void CProcessorIOMap::CSide::SetCount(int32_t count) {
    if (count == count_) return;
    const int32_t old = channels_.GetSize();
    // Has to be asked before StoreCount changes the answer.
    const bool wasAutomatic = IsAutomatic();
    StoreCount(count);
    channels_.SetSize(std::max(count, 0), true);
    // From automatic, a count of 3 gives the channels 0, 1, 2; a further rise to 5 adds -1, -1.
    if (wasAutomatic)
        std::iota(channels_.begin(), channels_.end(), 0);
    else if (channels_.GetSize() > old)
        std::fill(channels_.begin() + old, channels_.end(), -1);
    UpdatePins();
}

void CProcessorIOMap::CSide::SetChannel(int32_t pin, int32_t channel) {
    if (pin < 0 || pin >= channels_.GetSize()) return;
    channels_[pin] = channel;
    UpdatePins();
}

void CProcessorIOMap::CSide::UpdatePins() {
    pins_.clear();
    for (int32_t pin = 0; pin < std::min(count_, channels_.GetSize()); ++pin) {
        const int32_t channel = channels_[pin];
        // Keeps a stray channel number from becoming a huge index, and with it a huge list.
        if (channel < 0 || channel >= MaxChannels) continue;
        const auto index = static_cast<size_t>(channel);
        if (index >= pins_.size()) pins_.resize(index + 1, -1);
        // Later pins overwrite earlier ones: the channels 0, 3, 0 give the pins 2, -1, -1, 1.
        pins_[index] = pin;
    }
}

bool CProcessorIOMap::CSide::operator==(const CSide& other) const {
    return count_ == other.count_ &&
           std::equal(channels_.begin(), channels_.end(), other.channels_.begin(), other.channels_.end());
}

bool CProcessorIOMap::CSide::WriteChannels(Serialization::IWriteDataStream& stream, const char* name,
                                           const char* item) const {
    return IsAutomatic() ||
           stream.WriteObject(name, Serialization::TVectorSerializer<decltype(channels_)>(channels_, item));
}

bool CProcessorIOMap::CSide::Read(const Serialization::IReadDataStream& stream, const char* countName,
                                  const char* name, const char* item) {
    int32_t count = 0;
    // A missing or excessive count leaves the present one in force, which then decides whether a
    // list is read.
    bool read = stream.ReadInt(countName, count) && count <= MaxChannels;
    if (read) StoreCount(count);
    if (IsAutomatic()) {
        channels_.SetSize(0, true);
    } else {
        Serialization::TDynamicVectorDeSerializer<decltype(channels_)> reader(channels_, item);
        read = stream.ReadObject(name, reader) && read;
    }
    UpdatePins();
    return read;
}

bool CProcessorIOMap::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = stream.WriteInt("inputsCount", GetInputsCount());
    // &= still calls the right side after a failure, so that one bad item does not hold back the
    // rest.
    written &= stream.WriteInt("outputsCount", GetOutputsCount());
    written &= inputs_.WriteChannels(stream, "inputsMap", "in");
    written &= outputs_.WriteChannels(stream, "outputsMap", "out");
    return written;
}

bool CProcessorIOMap::DeSerialize(const Serialization::IReadDataStream& stream) {
    bool read = inputs_.Read(stream, "inputsCount", "inputsMap", "in");
    read &= outputs_.Read(stream, "outputsCount", "outputsMap", "out");
    return read || stream.IsIncremental();
}

void CProcessorIOMap::ProcessThroughMap(Plugin::IAudioProcessor& processor, const CProcessContext& context,
                                        IAudioStreams& spare, int32_t inputLimit, int32_t outputLimit) {
    const IIOConfiguration& configuration = processor.GetCurrentIOConfiguration();
    IAudioStreams* const hostInputs = context.inputs;
    IAudioStreams* const hostOutputs = context.outputs;
    const int32_t inputCount = CountConnected(inputLimit, configuration.GetInputs().GetCount(), hostInputs);
    const int32_t outputCount =
        outputs_.IsAutomatic()
            ? CountConnected(outputLimit, configuration.GetOutputs().GetCount(), hostOutputs)
            : outputs_.GetCount();

    CEmptyStream silence(context.frames);
    // Takes what no host channel wants.
    CEmptyStream nowhere(context.frames);
    CProcessContext block = context;

    for (int32_t i = 0; i < inputs_.GetCount(); ++i) {
        const int32_t channel = inputs_.GetChannel(i);
        inputs_.streams.Set(i, Has(hostInputs, channel) ? hostInputs->GetAt(channel) : silence);
    }
    // Whether the plug-in still reads a host input while it writes this output of its own.
    const auto isInputOfAnother = [&](int32_t channel, int32_t output) {
        // An output may replace the input of its own number, but not one that another pin reads.
        // With the inputs on channels 1, 0 and output 0 on channel 0, input 1 still needs that
        // memory.
        return inputs_.IsAutomatic() ? channel < inputCount && channel != output
                                     : inputs_.IsShared(channel, output);
    };
    for (int32_t i = 0; i < outputs_.GetCount(); ++i) {
        const int32_t channel = outputs_.GetChannel(i);
        // Of several outputs on one channel only the last is heard, as GetPin names just that one.
        if (!Has(hostOutputs, channel) || outputs_.GetPin(channel) != i) {
            outputs_.streams.Set(i, nowhere);
            continue;
        }
        IAudioStream& output = hostOutputs->GetAt(channel);
        const bool isInTheWay = Has(hostInputs, channel) && isInputOfAnother(channel, i) &&
                                Overlap(hostInputs->GetAt(channel), output);
        // Spare streams are numbered by host channel, not by pin.
        outputs_.streams.Set(i, isInTheWay && Has(&spare, channel) ? spare.GetAt(channel) : output);
    }

    // Only gives the adapters something to refer to; a side that the host lacks stays null in the
    // block.
    CEmptyStreams none(0, context.frames);
    using CFirstStreams = Containers::TVectorAdapter<IAudioStream, IAudioStreams>;
    CFirstStreams firstInputs(hostInputs ? *hostInputs : none, 0, inputCount);
    CFirstStreams firstOutputs(hostOutputs ? *hostOutputs : none, 0, outputCount);
    if (hostInputs)
        block.inputs = inputs_.IsAutomatic() ? static_cast<IAudioStreams*>(&firstInputs) : &inputs_.streams;
    if (hostOutputs)
        block.outputs =
            outputs_.IsAutomatic() ? static_cast<IAudioStreams*>(&firstOutputs) : &outputs_.streams;
    processor.Process(block);

    for (int32_t i = 0; hostOutputs && i < hostOutputs->GetCount(); ++i) {
        IAudioStream& output = hostOutputs->GetAt(i);
        // An automatic side has no reverse list, so there the channel number is the pin. With 2
        // connected outputs, channels from 2 on get their host inputs.
        const int32_t pin = outputs_.IsAutomatic() ? i : outputs_.GetPin(i);
        const bool isConnected = pin >= 0 && pin < outputCount;
        // Automatic outputs were written in place. A mapped one is copied, which brings home what
        // went to a spare stream.
        if (!isConnected)
            CopyAudioStream(Has(hostInputs, i) ? hostInputs->GetAt(i) : silence, output, context.frames);
        else if (!outputs_.IsAutomatic())
            CopyAudioStream(outputs_.streams.GetAt(pin), output, context.frames);
    }
}

} // namespace Brisk::Audio::DSP
