/*
 * Feeds blocks of audio, MIDI and transport data to a plug-in's processor, as a host would. A test
 * derives from CBlockHost, supplies the processor, calls Init and then Run, which sends a counting
 * signal and returns what came out. Since each sample's value tells its position and channel,
 * swapped, lost or late samples show in the result. The free functions and CTransport serve tests
 * that need MIDI events or a playing host.
 */
#pragma once

#include "audio/BufferMIDITarget.h"
#include "hosting/AudioPlugin.h"
#include "tests/support/AudioThreadWatch.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

namespace Brisk::Audio::Plugin {

// Shows events as "time note".
inline std::string ToText(const Containers::IConstVector<MIDI::IConstMIDIEvent>& events) {
    std::string text;
    // The second byte of a note message is its number. Fractions of the time are cut off.
    for (int32_t i = 0; i < events.GetCount(); ++i)
        text += std::to_string(static_cast<int>(events.GetAt(i).GetTime())) + " " +
                std::to_string(events.GetAt(i).GetData()[1]) + ";";
    return text;
}

inline void AddNote(MIDI::CBufferMIDITarget& events, int32_t time, uint8_t note) {
    MIDI::CMIDIEvent event;
    event.GetData()[0] = 0x90;
    event.GetData()[1] = note;
    event.SetTime(time);
    events.SendEvent(event);
}

// Sample 96000, in a bar of 6/8 from beat 3 on.
struct CTransport : public virtual DSP::ITransportInfo {
    double GetTempo() const override { return tempo; }
    int32_t GetTimeSigNumerator() const override { return numerator; }
    int32_t GetTimeSigDenominator() const override { return 8; }
    bool IsPlaying() const override { return playing; }
    bool IsLooping() const override { return looping; }
    bool IsRecording() const override { return false; }
    // The position, time and beat agree at 48000 Hz: 96000 samples are 2 seconds, which at a tempo
    // of 120 are 4 beats.
    int64_t GetSamplePosition() const override { return 96000; }
    double GetTimeInSeconds() const override { return 2; }
    double GetPPQPosition() const override { return beat; }
    // A bar of 6/8 lasts 3 quarter notes, so this one runs from 3 to 6 and holds beat 4.
    double GetBarStartPPQ() const override { return 3; }
    double GetLoopStartPPQ() const override { return 1; }
    double GetLoopEndPPQ() const override { return 9; }
    int32_t GetSMPTEFrameRate() const override { return frameRate; }
    double GetSMPTEOffset() const override { return 1.5; }

    double tempo = 120;
    double beat = 4;
    int32_t numerator = 6;
    bool playing = true;
    bool looping = true;
    int32_t frameRate = 4;
};

// Processes while another thread has the plug-in send events; counts those that arrive.
inline int32_t CountEvents(IAudioProcessor& processor, std::thread sender) {
    MIDI::CBufferMIDITarget output(10000);
    DSP::CProcessContext context;
    context.frames = 16;
    context.midiOutput = &output;
    // Bypass and a parameter change all the while, so that events from the other thread meet
    // blocks of both kinds.
    for (int i = 0; i < 500; ++i) {
        processor.SetBypass(i % 2 == 0);
        processor.SetParameter(0, i % 3);
        processor.Process(context);
    }
    // The sender may finish after the last block of the loop. Once it has been joined, one more
    // block brings out the events that are still waiting.
    sender.join();
    processor.Process(context);
    return output.GetEvents().GetCount();
}

// A host whose signal counts its samples from 1; on each further input it is ten times louder.
class CBlockHost : public testing::Test {
public:
    using Channels = std::vector<std::vector<float>>;

    // Has to give the same processor each time, since Init and Run both ask for it anew.
    virtual IAudioProcessor& GetProcessor() = 0;

    void Init(int32_t maxBlockSize, int32_t inputs = -1, int32_t outputs = -1, int32_t configuration = -1) {
        CProcessorInitInfo info;
        info.maxBlockSize = maxBlockSize;
        info.inputChannels = inputs;
        info.outputChannels = outputs;
        info.ioConfigIndex = configuration;
        GetProcessor().Init(info, 48000);
    }

    // Interleaved with a stride of 2. Outputs start as -1.
    Channels Run(int32_t inputs, int32_t outputs, int32_t frames, int32_t stride = 1) {
        Channels in,
            out(static_cast<size_t>(outputs), std::vector<float>(static_cast<size_t>(frames * stride), -1));
        std::vector<DSP::CAudioStream> streams[2];
        for (int32_t i = 0; i < inputs; ++i) {
            in.emplace_back(static_cast<size_t>(frames * stride));
            // Samples in the gaps of a stride stay 0. With next_ at 1 and two frames, the first
            // input gets 1 and 2, the second 10 and 20, the third 20 and 40.
            for (int32_t n = 0; n < frames; ++n)
                in.back()[static_cast<size_t>(n * stride)] =
                    static_cast<float>((next_ + n) * (i == 0 ? 1 : 10 * i));
        }
        // The next block goes on counting where this one ends, so several calls make one unbroken
        // signal.
        next_ += frames;
        for (std::vector<float>& channel : in)
            streams[0].emplace_back(channel.data(), frames * stride, 0, stride);
        for (std::vector<float>& channel : out)
            streams[1].emplace_back(channel.data(), frames * stride, 0, stride);
        // The addresses are taken once both lists are complete, as a growing vector moves its
        // elements.
        DSP::CAudioStreams inputStreams(inputs, streams[0].data()), outputStreams(outputs, streams[1].data());
        // A negative count means no input streams at all, which is not the same as an empty set of
        // them.
        context_.inputs = inputs < 0 ? nullptr : &inputStreams;
        context_.outputs = &outputStreams;
        context_.frames = frames;
        GetProcessor().Process(context_);
        return out;
    }

    // A plug-in with two channels that halves its input gets what the host has, and the host its output.
    void ExpectStreamsArrive() {
        const struct {
            int32_t inputs;
            int32_t outputs;
            Channels result;
        } cases[] = {
            {2, 2, {{0.5f, 1}, {5, 10}}},
            {1, 2, {{0.5f, 1}, {0.5f, 1}}},         // one input for both
            {3, 3, {{0.5f, 1}, {5, 10}, {-1, -1}}}, // no plug-in output for the third
            {0, 2, {{0, 0}, {0, 0}}},
            {-1, 1, {{0, 0}}},
        };
        for (const auto& c : cases) {
            // Each case starts from sample 1 again, or the expected numbers would depend on the
            // cases before it.
            next_ = 1;
            EXPECT_EQ(Run(c.inputs, c.outputs, 2), c.result) << c.inputs << "/" << c.outputs;
        }
        next_ = 1;
        // Each buffer holds 4 floats with samples at 0 and 2. The -1 in between proves that the
        // gaps are not written to.
        EXPECT_EQ(Run(2, 2, 2, 2), (Channels{{0.5f, -1, 1, -1}, {5, -1, 10, -1}}));
    }

    // What the audio thread does in blocks of 512 frames, with and without bypass. There is one input, so
    // that the plug-in needs a copy for the second one.
    AudioThreadWatch::Counts WatchBlocks() {
        DSP::CDynamicAudioStreams streams;
        streams.SetSize(2);
        for (DSP::CDynamicAudioStream& stream : streams.GetItems())
            stream.SetLength(512);
        // Shows just the first of the two streams, so the input shares its memory with the first
        // output.
        Containers::TVectorAdapter<DSP::IAudioStream, DSP::IAudioStreams> first(streams, 0, 1);
        CTransport transport;
        MIDI::CBufferMIDITarget notes(4), output(16);
        AddNote(notes, 5, 60);
        DSP::CProcessContext context;
        context.inputs = &first;
        context.outputs = &streams;
        context.frames = 512;
        context.midiEvents = &notes.GetEvents();
        context.midiOutput = &output;
        context.transport = &transport;
        // Starts after the buffers and notes are made, so that their allocations stay out of the
        // counts.
        const AudioThreadWatch watch;
        // Covers going into bypass as well as coming back out of it.
        for (const bool bypass : {false, true, false}) {
            GetProcessor().SetBypass(bypass);
            GetProcessor().Process(context);
        }
        return watch.GetCounts();
    }

protected:
    // Kept between calls, so a test can add MIDI or a transport. Run replaces the streams and the
    // frame count, and its stream pointers hold just until it returns.
    DSP::CProcessContext context_;
    int32_t next_ = 1;
};

} // namespace Brisk::Audio::Plugin
