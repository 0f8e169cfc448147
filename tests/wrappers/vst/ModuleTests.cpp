/*
 * Loads the built VST module and checks what a host and its saved songs rely on: identity, bypass,
 * state and sound. State is tested by moving chunks between instances, by refusing cut ones and by
 * a fixed saved song whose samples must come out exactly. The last test loads a second copy of the
 * module and unloads it again while an instance of the first lives on. Hosts are declared after
 * their module, so they are destroyed before it.
 */
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>

namespace {

constexpr int32_t Bypass = 0;
constexpr int32_t Gain = 2;

// The finished module as a host finds it.
class VSTModule : public testing::Test {
protected:
    VstEntryPoint GetEntryPoint() const { return module_.FindEntryPoint(); }

    CUserFolders user_;
    VstModule module_{VST_MODULE};
};

// Each channel has its own frequency and start, so a swap of the two cannot pass as unchanged.
VstHost::Audio MakeSong(int32_t frames) {
    VstHost::Audio song(2);
    for (int32_t n = 0; n < frames; ++n) {
        song[0].push_back(std::sin(static_cast<float>(n) * 0.05f));
        song[1].push_back(std::cos(static_cast<float>(n) * 0.03f));
    }
    return song;
}

TEST_F(VSTModule, IsTheProduct) {
    VstHost host(GetEntryPoint());
    ASSERT_TRUE(host.GetEffect());
    EXPECT_EQ(host.GetEffect()->uniqueID, VstFourCC("QUL3"));
    EXPECT_EQ(host.Send(effGetVendorVersion), 3001);
    EXPECT_EQ(host.Send(effGetPlugCategory), kPlugCategUnknown);
    EXPECT_EQ(host.GetText(effGetEffectName), "Orbit Quell 3");
    EXPECT_EQ(host.GetText(effGetProductString), "Orbit Quell 3");
    EXPECT_EQ(host.GetText(effGetVendorString), "Stellwerk");
    std::vector<std::string> names;
    // The order counts too: Bypass and Gain above are indices into this list.
    for (int32_t i = 0; i < host.GetEffect()->numParams; ++i)
        names.push_back(host.GetText(effGetParamName, i));
    EXPECT_THAT(names, testing::ElementsAre("Bypass", "Mode", "Gain", "Pan"));
}

TEST_F(VSTModule, BypassChangesNoSample) {
    const VstHost host(GetEntryPoint());
    host.SetParameter(Bypass, 1);
    host.Start();
    const VstHost::Audio song = MakeSong(5000);
    // Compared without tolerance, over nine full blocks of 512 frames and a rest of 392.
    EXPECT_EQ(host.Render(song, 512), song);
}

TEST_F(VSTModule, TheStateMovesBetweenInstances) {
    const VstHost first(GetEntryPoint());
    const VstHost second(GetEntryPoint());
    // Moves every parameter to the same value, so that the chunk differs from that of the
    // untouched second instance.
    for (int32_t i = 0; i < first.GetEffect()->numParams; ++i)
        first.SetParameter(i, 0.3f);
    const std::string chunk = first.GetChunk();
    EXPECT_NE(second.GetChunk(), chunk);
    EXPECT_TRUE(second.SetChunk(chunk));
    // Saving what was just loaded must give the same bytes, so hosts see no change where there is
    // none.
    EXPECT_EQ(second.GetChunk(), chunk);

    // Sets the gain apart from the chunk's, so that a cut chunk which is refused but partly
    // applied would show below.
    second.SetParameter(Gain, 0.8f);
    const std::string before = second.GetChunk();
    // Nothing, one byte, a third, and all but the last four bytes: each must be refused as a
    // whole.
    for (const size_t length : {size_t{0}, size_t{1}, chunk.size() / 3, chunk.size() - 4})
        EXPECT_FALSE(second.SetChunk(chunk.substr(0, length))) << length;
    EXPECT_EQ(second.GetChunk(), before);
}

// A song that was saved with the plug-in: eight frames of vocal at -4.8 dB, panned to the right.
constexpr char SavedState[] =
    R"(<?xml version="1.0" encoding="UTF-8"?>)"
    R"(<Preset version="4" progName="Default Settings" MIDIInputDefault="1" MIDIOutputDefault="1">)"
    R"(<inputParams count="4" p0="0" p1="0" p2="-4.7999997138977050781" p3="23.999998569488525391"/>)"
    R"(<inputStrings/><inputCurves/><inputSurfaces/>)"
    R"(<inputCustomProperties count="1"><obj0 isNull="0" type="{E535F1DD-F574-43A2-8027-E130735845CB}">)"
    R"(<Y29udGVudHtFNTM1RjFERC1GNTc0LTQzQTItODAyNy1FMTMwNzM1ODQ1Q0J9 sampleRate="44100" )"
    R"(startSampleIndex="0" refCounted="1" channelsCount="2" interleaved="0" audioDataSize="16" )"
    R"(audioData="MzMzv83MTL6amZk+zcxMP5qZmb7NzEw+MzMzP83MzL7NzMw9mpkZPwAAAL8AAAAAAAAAP5qZGb/NzMy9zczMPg=="/>)"
    R"(</obj0></inputCustomProperties></Preset>)";

// Songs move between systems: each must take this state, save the same again and play the same samples.
TEST_F(VSTModule, ASavedSongIsTheSameOnEverySystem) {
    VstTimeInfo time{};
    time.sampleRate = 44100;
    time.flags = kVstTransportPlaying;
    VstHost::Settings settings;
    settings.time = &time;
    const VstHost host(GetEntryPoint(), settings);
    // The closing zero belongs to the state.
    const std::string chunk(SavedState, sizeof SavedState);
    ASSERT_TRUE(host.SetChunk(chunk));
    // What the skin has to say comes behind it.
    const std::string song = chunk.substr(0, chunk.find("</Preset>"));
    EXPECT_EQ(host.GetChunk().substr(0, song.size()), song);

    // Two blocks of four frames play the eight frames of the vocal exactly once.
    constexpr int32_t BlockSize = 4;
    const VstHost::Audio input = {std::vector<float>(BlockSize, 0.5f), std::vector<float>(BlockSize, 0.25f)};
    host.Start(44100, BlockSize);
    // Equal to the last bit, so a change in the order or precision of the arithmetic fails here
    // even if nobody could hear it.
    EXPECT_EQ(host.Process(input),
              (VstHost::Audio{{0.893865943f, 0.331200302f, 0.668799698f, 0.106134072f},
                              {0.238238111f, -0.0482163653f, 0.123656318f, 0.51649791f}}));
    // On its way to another gain.
    time.samplePos = BlockSize;
    // The position is now 4, so this block takes frames 4 to 7 of the vocal. The gain changes
    // without a restart, which makes the expected samples depend on how it glides.
    host.SetParameter(Gain, 0.9f);
    EXPECT_EQ(host.Process(input),
              (VstHost::Audio{{0.443733424f, 0.669033825f, 0.500937581f, 0.448360056f},
                              {0.00907452218f, 0.145484373f, 0.217236757f, 0.600218594f}}));
}

// As with two formats of the product, or with two versions.
TEST_F(VSTModule, SharesTheProcessWithAnother) {
    const std::filesystem::path path = user_.path / "another.module";
    // A copy under its own path is loaded as a second module, where the same path would give the
    // one already loaded.
    std::filesystem::copy_file(VST_MODULE, path);
    const VstHost host(GetEntryPoint());
    {
        // Ends with this scope, after its host, while the first instance stays in use.
        const VstModule module(path.string());
        const VstHost other(module.FindEntryPoint());
        other.SetParameter(Gain, 0.3f);
        // Only the other's gain was set, so equal chunks would mean that the two share their
        // parameters.
        EXPECT_NE(host.GetChunk(), other.GetChunk());
        EXPECT_TRUE(host.SetChunk(other.GetChunk()));
    }
    // Read after the copy is unloaded, so the state must have been taken over in full. The gain
    // has to survive saving and loading as the same float.
    EXPECT_EQ(host.GetParameter(Gain), 0.3f);
    host.Start();
    // Processing has to work without the unloaded copy, so the first module must not use anything
    // that belonged to it.
    host.Render(MakeSong(1000), 100);
}

} // namespace
