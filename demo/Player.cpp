/*
 * Plays songs through the plug-in module as a host does and returns what comes out. Both ways of
 * playing set the mode and then share Play, which splits the interleaved samples into channels,
 * renders them while the transport runs and joins the output again. SetVocal belongs between the
 * two: it writes the vocal into the state that the module gives out and loads the state back.
 */
#include "demo/Player.h"

#include "audio/plugin/StateDocument.h"
#include "core/serialization/ContainerSerializer.h"
#include "separation/vocal/AudioDataPropertyValue.h"

#include <stdexcept>

using namespace Brisk::Serialization;

namespace {

constexpr int32_t BlockSize = 512;

VstHost::Settings GetSettings(VstTimeInfo& time) {
    VstHost::Settings settings;
    // Kept by address, so what Play later writes to the time reaches the host.
    settings.time = &time;
    settings.remembers = false;
    return settings;
}

// The module's custom properties, of which the vocal is the only one.
struct CustomProperties : ISerialize {
    bool Serialize(IWriteDataStream& stream) const override {
        return stream.WriteInt("count", 1) &&
               stream.WriteObject(CItemNames("obj").Item(0), CTypeSerializer(&vocal));
    }
    Morra::CAudioDataPropertyValue vocal;
};

} // namespace

Player::Player(int rate, int channels)
    : rate_(rate),
      channels_(channels),
      module_(VST_MODULE),
      host_(module_.FindEntryPoint(), GetSettings(time_)) {
    if (!host_.GetEffect() || !host_.SetChannels(channels, 2))
        throw std::runtime_error("The module refuses to play.");
}

WavFile Player::PlayAndRecord(const WavFile& song) {
    host_.SetParameter(Mode, 1);
    return Play(song);
}

void Player::SetVocal(const WavFile& vocal) {
    CustomProperties properties;
    properties.vocal.sampleRate = vocal.rate;
    properties.vocal.channelCount = static_cast<uint32_t>(vocal.channels);
    properties.vocal.startSampleIndex = 0;
    properties.vocal.EditSamples() = vocal.samples;

    Brisk::Audio::Plugin::CStateDocument state;
    Brisk::Core::CCharString text;
    // Starts from the module's present state, so that only the custom properties are replaced.
    const bool written = state.LoadFromText(host_.GetChunk().c_str()) &&
                         state.WriteObject("inputCustomProperties", properties) && state.SaveToText(text);
    // The closing zero belongs to the state.
    if (!written || !host_.SetChunk(std::string(text.GetString()) + '\0'))
        throw std::runtime_error("The module does not take the vocal.");
}

WavFile Player::PlayWithVocalAt(double gain, const WavFile& song) {
    host_.SetParameter(Mode, 0);
    // The parameter runs from 0 to 1: -12 dB becomes 0, 0 dB becomes 0.5 and 12 dB becomes 1.
    host_.SetParameter(Gain, static_cast<float>((gain + 12) / 24));
    return Play(song);
}

WavFile Player::Play(const WavFile& song) {
    VstHost::Audio input(static_cast<size_t>(channels_));
    for (size_t i = 0; i < song.samples.size(); ++i)
        input[i % input.size()].push_back(song.samples[i]);

    time_.samplePos = 0;
    time_.sampleRate = rate_;
    time_.flags = kVstTransportPlaying;
    host_.Start(static_cast<float>(rate_), BlockSize);
    const VstHost::Audio output = host_.Render(input, BlockSize);
    // A recording ends when the transport stops.
    time_.flags = 0;
    // One silent block more, so that the module gets to see the stopped transport before the host
    // stops.
    host_.Process(VstHost::Audio(input.size(), std::vector<float>(BlockSize)));
    host_.Stop();

    WavFile result = song;
    // Counts by the input's channels, so a mono song keeps the first output channel only. In
    // stereo, sample 5 is the third of the second channel.
    for (size_t i = 0; i < result.samples.size(); ++i)
        result.samples[i] = output[i % input.size()][i / input.size()];
    return result;
}
