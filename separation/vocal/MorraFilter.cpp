/*
 * Processes audio in blocks: while the host plays in the mode Record, the input is recorded and
 * passed on; otherwise, if the host plays and a vocal is at hand, that vocal is mixed anew into
 * the output. DoProcess first sets the values for the block, then starts or ends the recording,
 * then handles the audio, and the later steps depend on the earlier ones. The mix works on the
 * difference between input and vocal, so the accompaniment is not stored. PublishOutputs brings a
 * finished recording into the output values and marks them as changed.
 */
#include "separation/vocal/MorraFilter.h"

#include "datamodel/EnumToText.h"
#include "datamodel/ParamValueToText.h"

#include <algorithm>
#include <cmath>

using namespace Brisk::Audio::DSP;
using namespace Brisk::DataModel::Objects;

namespace Morra {

namespace {

// All instances share these tables.

struct CInputParams : Brisk::CoreUtilities::TCollection<CParamInfo, IConstParamInfo> {
    CInputParams() {
        Emplace(EParamType::Integer, "Mode", "", "", new CEnumToText("Play;Record", 0), nullptr, 0, 1, 1);
        Emplace(EParamType::Real, "Gain", "dB", "", new CParamValueToText("%+.1f", false, "{value}"), nullptr,
                -12, 12, 0);
        Emplace(EParamType::Real, "Pan", "%", "", new CParamValueToText("%+.0f", false, "{value}"), nullptr,
                -60, 60, 0);
    }
};

struct CCustomProperties : Brisk::CoreUtilities::TCollection<CCustomPropertyInfo, IConstCustomPropertyInfo> {
    CCustomProperties(std::initializer_list<const char*> names) {
        for (const char* name : names)
            Emplace(name, "", nullptr, CAudioDataPropertyValue());
    }
};

// +6 dB gives 10^0.3, about 1.995. A difference in decibels turns into the factor between two
// gains in the same way.
double GetGainFactor(double decibels) { return std::pow(10.0, decibels * 0.05); }

int32_t GetMode(const IConstFilterProperties& properties) {
    return static_cast<int32_t>(properties.GetParamValues().GetValue(CMorraFilter::InputMode) + 0.5);
}

bool BringsVocal(const IConstFilterProperties& properties) {
    return properties.GetChangeFlags(PropertyCustom).GetAt(0).IsDirty();
}

// Hosts and stored states may hold any number; within these limits differences do not overflow.
int64_t LimitPosition(int64_t position) {
    // Two limited positions differ by at most 2^61, and the frames of a block added to that still
    // fit into 64 bits.
    constexpr int64_t Limit = int64_t{1} << 60;
    return std::clamp(position, -Limit, Limit);
}

// One channel of a block, for writing. Samples for a missing channel go nowhere.
class COutputChannel {
public:
    COutputChannel(IAudioStreams& outputs, int32_t index) {
        if (index >= outputs.GetCount()) return;
        IAudioStream& stream = outputs.GetAt(index);
        float* const data = stream.GetDataForWrite();
        if (!data) return;
        data_ = data;
        stride_ = stream.GetStride();
    }
    // The data_ of a copy would still point to nowhere_ of the original.
    COutputChannel(const COutputChannel&) = delete;
    COutputChannel& operator=(const COutputChannel&) = delete;

    float& operator[](int32_t frame) { return data_[frame * stride_]; }

private:
    float nowhere_ = 0;
    float* data_ = &nowhere_;
    std::ptrdiff_t stride_ = 0;
};

} // namespace

CMorraFilter::CMorraFilter() {
    outputValues_.SetSize(OutputCount, false);
    outputValues_[OutputRecordedAudio] = &recordedAudio_;
    outputValues_[OutputEmptyRecordedAudio] = &emptyRecordedAudio_;
    outputFlags_.SetCount(OutputCount);
}

// Delegates, so that outputValues_ points to this object's own audio and not to the other's.
// Recorder, recorded audio and separated audio are not copied.
CMorraFilter::CMorraFilter(const CMorraFilter& other) : CMorraFilter() {
    mode_ = other.mode_;
    vocal_ = other.vocal_;
    outputFlags_ = other.outputFlags_;
}

const IConstFilterProductInfo& CMorraFilter::GetProductInfo() const {
    static const CFilterProductInfo info("", "Orbit Quell", ProductVersion, ProductCopyright, "", 10, "");
    return info;
}

const IFilter::IParamsInfo& CMorraFilter::GetInputParamsInfo() const {
    static const CInputParams infos;
    return infos;
}

const IFilter::ICustomPropertiesInfo& CMorraFilter::GetInputCustomPropertiesInfo() const {
    // BringsVocal and SetInputProperties reach this property by index 0, so it has to stay first.
    static const CCustomProperties infos{"Separated Data"};
    return infos;
}

const IFilter::ICustomPropertiesInfo& CMorraFilter::GetOutputCustomPropertiesInfo() const {
    static const CCustomProperties infos{"Recorded Audio", "Empty Recorded Audio"};
    return infos;
}

const IProcessInfo& CMorraFilter::GetProcessInfo() const {
    static const CIOConfiguration configurations[] = {{1, 2, ""}, {2, 2, ""}};
    static const CProcessInfo info(2, configurations, 1);
    return info;
}

void CMorraFilter::SetInputProperties(const IConstFilterProperties& properties) {
    const IConstParamsValues& params = properties.GetParamValues();
    // Replaces the whole mix, so the steps of an earlier block do not go on. A pan of 30 % becomes
    // 0.3.
    vocal_ = {GetGainFactor(params.GetValue(InputGain)), params.GetValue(InputPan) * 0.01};
    mode_ = GetMode(properties);
    if (BringsVocal(properties)) separatedAudio_.SetVocal(properties.GetCustomPropertyValues().GetValue(0));
}

void CMorraFilter::OnInit(const CFilterInitInfo&) {
    recorder_.Prepare(sampleRate_, GetCurrentIOConfiguration().GetInputs().GetCount());
    separatedAudio_.Prepare(sampleRate_);
}

void CMorraFilter::OnReset() {
    if (recorder_.IsRecording()) recorder_.Finish();
}

void CMorraFilter::DoProcess(const CProcessContext& context) {
    // Has to come first: UpdateRecording decides by mode_, and ProcessAudio by whether that left a
    // recording running.
    if (context.variations) BeginVariations(*context.variations, context.frames);
    if (context.transport) UpdateRecording(*context.transport, context.frames);
    if (context.inputs && context.outputs)
        ProcessAudio(*context.inputs, *context.outputs, context.frames, context.transport);
    else if (context.outputs)
        ClearAudioStreams(*context.outputs);
    // The next block starts from the exact end values rather than from where the ramp arrived, and
    // with no steps left over.
    if (context.variations) SetInputProperties(context.variations->GetEndProperties());
}

// The gain moves linearly in decibels.
void CMorraFilter::BeginVariations(const IVariations& variations, int32_t frames) {
    const IConstFilterProperties& start = variations.GetStartProperties();
    const IConstFilterProperties& end = variations.GetEndProperties();
    // The values that come with another vocal are for that one, from its first sample on.
    if (BringsVocal(end)) return SetInputProperties(end);
    SetInputProperties(start);
    // The mode cannot move gradually, so that of the end holds for the whole block.
    mode_ = GetMode(end);
    // The steps divide by frames, and an empty block has nothing to spread the change over.
    if (frames < 1) return;
    const auto getStep = [&](EInput input) {
        return (end.GetParamValues().GetValue(input) - start.GetParamValues().GetValue(input)) / frames;
    };
    // From 0 to +6 dB in 100 frames, each frame adds 0.06 dB: a factor of about 1.00693, whose
    // 100th power is 1.995 again.
    vocal_.gainFactor = GetGainFactor(getStep(InputGain));
    vocal_.panStep = getStep(InputPan) * 0.01;
}

void CMorraFilter::UpdateRecording(const ITransportInfo& transport, int32_t frames) {
    const bool isWanted = mode_ == ModeRecord && transport.IsPlaying();
    const int64_t position = LimitPosition(transport.GetSamplePosition());
    const bool canGoOn = transport.IsPlaying() && recorder_.CanGoOn(position);
    // A block that ends before the recording does is no continuation: with the end at 48000, 512
    // frames at 47800 play on, at 47000 they do not.
    const bool playsOn = canGoOn && position + frames >= recorder_.GetEnd();
    if (recorder_.IsRecording() && !(isWanted && canGoOn)) EndRecording(playsOn);
    // Comes after the ending, so that a jump in the song can end one recording and start the next
    // in the same block.
    if (isWanted && !recorder_.IsRecording()) recorder_.Start(position);
}

// The editor answers a new recording with the mode Play. When the host plays on by then, what began meanwhile
// must not take the place of that recording.
void CMorraFilter::EndRecording(bool playsOn) {
    constexpr double ShortestSeconds = 1;
    // The answer is recognised by the mode Play, a host that plays on and a recording with frames
    // in recordedAudio_. Then 0.4 s are dropped, while 1 s is kept.
    const bool isAnswer = playsOn && mode_ == ModePlay && recordedAudio_.GetFrameCount() > 0;
    if (isAnswer && recorder_.GetSeconds() < ShortestSeconds)
        recorder_.Drop();
    else
        recorder_.Finish();
}

void CMorraFilter::ProcessAudio(const IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames,
                                const ITransportInfo* transport) {
    if (!transport || !transport->IsPlaying()) return PassThrough(inputs, outputs, frames);
    const int64_t position = LimitPosition(transport->GetSamplePosition());
    if (recorder_.IsRecording()) {
        recorder_.Write(inputs, position, frames);
        return PassThrough(inputs, outputs, frames);
    }
    const CAudioDataPropertyValue* separated = separatedAudio_.GetVocal();
    // An offline rendering can wait; in real time the input passes unchanged until the vocal is
    // there.
    if (!separated && transport->IsOffline()) separated = separatedAudio_.WaitForVocal();
    if (!separated) return PassThrough(inputs, outputs, frames);
    RemixVocal(*separated, inputs, outputs, frames, position);
}

// Hosts may give one buffer as input and output, so every sample of a frame is read before one is written.
template <class Mix>
void CMorraFilter::ForEachFrame(const IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames,
                                Mix mix) const {
    const CInputChannel leftInput(inputs, 0);
    const CInputChannel rightInput(inputs, recorder_.GetChannelCount() > 1 ? 1 : 0);
    COutputChannel leftOutput(outputs, 0);
    COutputChannel rightOutput(outputs, 1);
    for (int32_t n = 0; n < frames; ++n) {
        float left = leftInput[n];
        float right = rightInput[n];
        mix(n, left, right);
        leftOutput[n] = left;
        rightOutput[n] = right;
    }
}

void CMorraFilter::PassThrough(const IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames) const {
    ForEachFrame(inputs, outputs, frames, [](int32_t, float&, float&) {});
}

// The pan moves a part of the vocal from one side to the other.
void CMorraFilter::RemixVocal(const CAudioDataPropertyValue& separated, const IAudioStreams& inputs,
                              IAudioStreams& outputs, int32_t frames, int64_t position) const {
    const int64_t vocalFrames = separated.GetFrameCount();
    const int64_t offset = position - LimitPosition(separated.startSampleIndex);
    // A value without samples has no frames either, so the pointer taken below is not null. With
    // the vocal at 1000 and the block at 900, offset is -100: 100 frames pass unchanged before
    // frame 0 of the vocal.
    if (vocalFrames == 0 || offset >= vocalFrames || offset + frames <= 0)
        return PassThrough(inputs, outputs, frames);

    const float* const samples = separated.GetSamples()->data();
    // The separation may have more or fewer channels than the host gives now.
    const int64_t channels = separated.channelCount;
    const int64_t second = channels > 1 ? 1 : 0;
    // Nothing can move to a side that is not there.
    const bool canPan = outputs.GetCount() > 1;
    // A copy, since the ramp changes it frame by frame while vocal_ keeps the values of the
    // block's start.
    CVocalMix vocal = vocal_;
    ForEachFrame(inputs, outputs, frames, [&](int32_t n, float& left, float& right) {
        const int64_t frame = offset + n;
        if (frame >= 0 && frame < vocalFrames) {
            const double l = samples[frame * channels];
            const double r = samples[frame * channels + second];
            const double toLeft = canPan ? std::max(-vocal.pan, 0.0) : 0;
            const double toRight = canPan ? std::max(vocal.pan, 0.0) : 0;
            // left - l is what the input holds besides the vocal. At gain 1 and pan 0.5, l 0.4, r
            // 0.2, left 1.0 and right 0.5 give 0.5 * 0.4 + 0.6 = 0.8 on the left and 0.2 + 0.2 +
            // 0.3 = 0.7 on the right, so the sum stays 1.5.
            left = static_cast<float>(((1 - toRight) * l + toLeft * r) * vocal.gain + (left - l));
            right = static_cast<float>(((1 - toLeft) * r + toRight * l) * vocal.gain + (right - r));
        }
        // Outside the condition, so that the ramp also advances over frames without vocal.
        vocal.gain *= vocal.gainFactor;
        vocal.pan += vocal.panStep;
    });
}

void CMorraFilter::PublishOutputs() {
    if (!recorder_.Publish(recordedAudio_)) return;
    // Set before the description is copied, so that both outputs tell the same.
    recordedAudio_.take.isFollowed = recorder_.IsRecording();
    emptyRecordedAudio_.CopyDescription(recordedAudio_);
    // Without channels, listeners know that there is nothing to separate.
    if (recordedAudio_.GetFrameCount() == 0) emptyRecordedAudio_.channelCount = 0;
    for (int32_t i = 0; i < OutputCount; ++i)
        outputFlags_.GetAt(i).SetDirty();
}

} // namespace Morra
