/*
 * Drives the filter through CHost and checks its two jobs. In the mode Record it collects the
 * input by transport position, passes the audio through, and brings out a recording and its
 * description once the take has ended. In the mode Play it changes gain and pan of the vocal
 * contained in the mix. Recordings and converted vocals are finished outside the block that asks
 * for them, so the tests wait for them or render offline.
 */
#include "separation/vocal/MorraFilter.h"

#include "tests/separation/vocal/Host.h"
#include "tests/support/AudioThreadWatch.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

using Brisk::DataModel::Objects::CEmptyDynamicPropertyValue;
using namespace Brisk::Audio::DSP;

namespace Morra {
namespace {

using Channels = CHost::Channels;
using Samples = CHost::Samples;

// The generator starts from its fixed default seed, so each run hears the same noise, and two
// calls of the same shape return the same samples. Values go from -1 to 1 in steps of 0.0001.
Channels MakeNoise(size_t channels, size_t frames) {
    std::minstd_rand random;
    Channels noise(channels, std::vector<float>(frames));
    for (auto& channel : noise)
        for (float& sample : channel)
            sample = static_cast<float>(random() % 20001) / 10000 - 1;
    return noise;
}

// Frame by frame, as left 0, right 0, left 1, right 1. The first channel sets the length, so no
// other may be shorter.
Samples Interleave(const Channels& channels) {
    Samples samples;
    for (size_t n = 0; n < channels[0].size(); ++n)
        for (const auto& channel : channels)
            samples.push_back(channel[n]);
    return samples;
}

// The rate is fixed at 44100; a test with another rate sets it afterwards.
CAudioDataPropertyValue MakeVocal(const Channels& channels, int64_t start) {
    CAudioDataPropertyValue vocal;
    vocal.sampleRate = 44100;
    vocal.startSampleIndex = start;
    vocal.channelCount = static_cast<uint32_t>(channels.size());
    vocal.EditSamples() = Interleave(channels);
    return vocal;
}

TEST(MorraFilterThreads, RecordsASongWithTheSilenceOfAJump) {
    constexpr int64_t Start = -1000;
    constexpr size_t JumpAt = 40000;
    constexpr size_t Jump = 12345;
    const Samples song = Interleave(MakeNoise(2, 100000));

    CHost host;
    // The second round uses the same host, so nothing of the first recording may remain in it.
    for (int round = 0; round < 2; ++round) {
        host.position = Start;
        host.playing = true;
        std::minstd_rand random;
        for (size_t first = 0; first < song.size() / 2;) {
            // The blocks before the jump are cut to end exactly at 40000, so this is met once a
            // round. Position moves by 12345 while the song itself goes on without a break.
            if (first == JumpAt) host.position += Jump;
            const size_t end = first < JumpAt ? JumpAt : song.size() / 2;
            // Blocks of 1 to 1000 frames, so their borders fall at irregular places.
            const size_t frames = std::min<size_t>(end - first, random() % 1000 + 1);
            Samples block(song.begin() + static_cast<std::ptrdiff_t>(2 * first),
                          song.begin() + static_cast<std::ptrdiff_t>(2 * (first + frames)));
            const Samples input = block;
            CAudioStream streams[2];
            // Both channels lie in one interleaved buffer: each starts at its own index and takes
            // every second sample.
            for (int32_t i = 0; i < 2; ++i)
                streams[i].SetBuffer(block.data(), static_cast<int32_t>(block.size()), i, 2);
            CAudioStreams channels(2, streams);
            host.Process(channels, channels, static_cast<int32_t>(frames));
            // Recording must hand the audio on bit for bit, even in place.
            ASSERT_EQ(block, input);
            first += frames;
        }
        // Nothing may come out while the song still plays. The stopped block ends the take, and it
        // is then published once.
        EXPECT_FALSE(host.Publish());
        host.Stop();
        host.WaitForRecording();
        EXPECT_FALSE(host.Publish());

        Samples expected = song;
        // The skipped frames become zeros: 2 * 12345 samples, put in after the 2 * 40000 that were
        // played before.
        expected.insert(expected.begin() + 2 * JumpAt, 2 * Jump, 0.0f);
        EXPECT_TRUE(host.GetRecording() == expected);
        for (int32_t i = 0; i < 2; ++i) {
            EXPECT_EQ(host.GetOutput(i).sampleRate, 44100);
            EXPECT_EQ(host.GetOutput(i).startSampleIndex, Start);
            EXPECT_EQ(host.GetOutput(i).channelCount, 2u);
        }
        // The second output shares the describing fields with the first but carries no samples.
        EXPECT_EQ(host.GetOutput(1).GetFrameCount(), 0);
    }
}

// What is much faster than real time or skips minutes goes through both threads.
TEST(MorraFilterThreads, KeepsUpWithAFastHost) {
    // One minute at 44100, or 2646000 frames, between two passes of a song of 20 seconds.
    constexpr size_t Jump = 44100 * 60;
    Channels song = MakeNoise(2, 44100 * 20);
    CHost host;
    host.Process(song);
    host.position += Jump;
    host.Process(song);
    host.Stop();
    host.WaitForRecording();
    const Samples part = Interleave(song);
    const Samples& recording = host.GetRecording();
    ASSERT_EQ(recording.size(), 2 * part.size() + 2 * Jump);
    EXPECT_TRUE(std::equal(part.begin(), part.end(), recording.begin()));
    // Compared from the back, as the second pass has to end exactly where the recording ends.
    EXPECT_TRUE(std::equal(part.rbegin(), part.rend(), recording.rbegin()));
    EXPECT_TRUE(std::all_of(recording.begin() + static_cast<std::ptrdiff_t>(part.size()),
                            recording.end() - static_cast<std::ptrdiff_t>(part.size()),
                            [](float sample) { return sample == 0; }));
}

TEST(MorraFilterThreads, TheAudioThreadNeitherAllocatesNorWaits) {
    Channels song = MakeNoise(2, 44100);
    // Made before the watch begins, together with the song. Stop would allocate its own silence,
    // which is why the stopped block is sent by hand below.
    Channels silence(2, std::vector<float>(64));
    CHost host;
    const AudioThreadWatch watch;
    host.Process(song, 64);
    host.playing = false;
    host.Process(silence, 0, 64);
    // Turns without sleeping and without a test macro, so that the loop adds nothing to the
    // counts.
    while (!host.Publish())
        ;
    // Taken before the first expectation, which may itself allocate.
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
    EXPECT_EQ(counts.locks, 0);
    EXPECT_EQ(host.GetRecording().size(), 88200u);
}

TEST(MorraFilter, RecordsWhenTransportAndModeSaySo) {
    struct Step {
        bool playing;
        int mode;
        // How far the host jumps before the block of 100 frames.
        int64_t jump;
        // Frames of the recording that comes out, -1 for none.
        int64_t published;
    };
    // Mode 1 records and 0 does not. In the second run the blocks cover 0 to 200, then 50 to 250
    // after the jump back by 150, so 250 frames come out. The host that rounds covers 0 to 100, 99
    // to 199 and 200 to 300, and its one missing frame does not end the take. Seen from the first
    // block, the host that stands still covers the same 100 frames three times.
    const std::vector<Step> runs[] = {
        {{false, 1, 0, -1}, {true, 1, 0, -1}, {true, 1, 0, -1}, {false, 1, 0, 200}, {false, 1, 0, -1}},
        // Back to where it has been, and on past the end; and far back.
        {{true, 1, 0, -1}, {true, 1, 0, -1}, {true, 1, -150, -1}, {true, 1, 0, -1}, {false, 1, 0, 250}},
        {{true, 1, 0, -1}, {true, 1, -(int64_t{1} << 50), -1}, {false, 1, 0, 100}},
        // A host that rounds its position.
        {{true, 1, 0, -1}, {true, 1, -1, -1}, {true, 1, 1, -1}, {false, 1, 0, 300}},
        // A host that stands still.
        {{true, 1, 0, -1}, {true, 1, -100, -1}, {true, 1, -100, -1}, {false, 1, 0, 100}},
        // The mode ends it, and no later block adds to it.
        {{true, 1, 0, -1}, {true, 0, 0, 100}, {false, 0, 0, -1}, {true, 0, 0, -1}, {false, 1, 0, -1}},
        {{true, 0, 0, -1}, {false, 0, 0, -1}, {false, 1, 0, -1}},
        // The mode and the transport change together.
        {{true, 1, 0, -1}, {false, 0, 0, 100}},
        // What is too short to mean it does not take the place of a recording.
        {{true, 1, 0, -1}, {false, 1, 0, 100}, {true, 1, 0, -1}, {true, 0, 0, -1}, {false, 0, 0, -1}},
        // Farther than anyone jumps in a song.
        {{true, 1, 0, -1}, {true, 1, int64_t{1} << 50, 100}, {false, 1, 0, 100}},
    };
    for (const auto& steps : runs) {
        SCOPED_TRACE(&steps - runs);
        CHost host;
        for (const Step& step : steps) {
            Channels block = MakeNoise(2, 100);
            const Channels input = block;
            host.playing = step.playing;
            host.position += step.jump;
            // Set for each step, so the mode arrives with the very block whose transport state it
            // belongs to.
            host.Change(CMorraFilter::InputMode, step.mode);
            host.Process(block);
            EXPECT_EQ(block, input);
            if (step.published < 0) {
                EXPECT_FALSE(host.Publish());
                continue;
            }
            // A step with a number has to bring its recording before the next step. The jump of 1
            // << 50 ends a take while the host still plays, so that run publishes twice.
            host.WaitForRecording();
            EXPECT_EQ(host.GetOutput(0).GetFrameCount(), step.published);
        }
    }
}

// At any sample rate.
TEST(MorraFilter, FollowsJumpsOfMoreThanAnHour) {
    // The limit lies between these two and counts in seconds. The low rate keeps the recording
    // small: 5999 seconds give 5999200 frames with both blocks. After the longer jump each block
    // is a take of its own, with 100 frames.
    for (const auto& [seconds, isRecorded] : {std::pair(5999, true), std::pair(6001, false)}) {
        CHost host(1000);
        Channels block(2, std::vector<float>(100, 0.5f));
        host.Process(block);
        host.position += 1000 * seconds;
        host.Process(block);
        host.Stop();
        host.WaitForRecording();
        EXPECT_EQ(host.GetOutput(0).GetFrameCount(), isRecorded ? 1000 * seconds + 200 : 100);
    }
}

TEST(MorraFilter, RecordsWhatIsNoNumberAsSilence) {
    CHost host;
    Channels block{{0.5f, NAN, INFINITY, -0.5f}, {-INFINITY, 1, 0.25f, NAN}};
    host.Process(block);
    host.Stop();
    host.WaitForRecording();
    // Interleaved, so the second frame is the NaN on the left and the 1 on the right. The bad
    // sample becomes 0 and its neighbour stays.
    EXPECT_EQ(host.GetRecording(), (Samples{0.5f, 0, 0, 1, 0, 0.25f, -0.5f, 0}));
}

// However soon the next one begins.
TEST(MorraFilterThreads, AFinishedRecordingArrivesWhileTheNextRuns) {
    CHost host;
    Channels song = MakeNoise(2, 44100 * 5);
    host.Process(song);
    host.Stop();
    // The next take begins at once, likely before the first has been finished, and must not cut or
    // mix with it.
    host.playing = true;
    host.position = 0;
    host.Process(song, 0, 1000);
    host.WaitForRecording();
    EXPECT_TRUE(host.GetRecording() == Interleave(song));
    // Tells that another take had already begun when this one came out. The last take has none
    // after it.
    EXPECT_TRUE(host.GetOutput(1).take.isFollowed);
    host.Process(song, 1000, 1000);
    host.Stop();
    host.WaitForRecording();
    EXPECT_EQ(host.GetOutput(0).GetFrameCount(), 2000);
    EXPECT_FALSE(host.GetOutput(1).take.isFollowed);
}

TEST(MorraFilter, AnInterruptionEndsTheRecording) {
    CHost host;
    Channels song = MakeNoise(2, 500);
    host.Process(song);
    // Neither Reset nor Init sends a stopped block, yet both have to end the take that is running.
    host.filter.Reset();
    host.WaitForRecording();
    EXPECT_EQ(host.GetOutput(0).GetFrameCount(), 500);

    host.Process(song);
    host.Init(96000, 1);
    host.WaitForRecording();
    // The take keeps the rate and channels it was recorded with, not those of the Init that ended
    // it.
    EXPECT_EQ(host.GetOutput(0).GetFrameCount(), 500);
    EXPECT_EQ(host.GetOutput(0).sampleRate, 44100);
    EXPECT_EQ(host.GetOutput(0).channelCount, 2u);
}

TEST(MorraFilter, DescribesTheRecording) {
    const struct {
        float sample;
        int64_t jump;
        bool hasGaps;
        bool isSilent;
    } cases[] = {{0.5f, 0, false, false}, {0.5f, 100, true, false}, {3e-5f, 0, false, true}};
    for (const auto& c : cases) {
        CHost host;
        Channels block(2, std::vector<float>(100, c.sample));
        host.position = 1000;
        host.Process(block);
        host.position += c.jump;
        host.Process(block);
        host.Stop();
        host.WaitForRecording();
        const CAudioDataPropertyValue& description = host.GetOutput(1);
        EXPECT_EQ(description.startSampleIndex, 1000);
        // Two blocks of 100 frames from 1000 on end at 1200, or at 1300 with the jump of 100. The
        // end is thus one past the last frame.
        EXPECT_EQ(description.take.endSampleIndex, 1200 + c.jump);
        EXPECT_EQ(description.take.hasGaps, c.hasGaps);
        EXPECT_EQ(description.take.isSilent, c.isSilent);
    }
}

// The vocal is all that gain and pan move, and only where there is one.
TEST(MorraFilter, RemixesTheVocal) {
    constexpr size_t Frames = 3000;
    // With blocks of 500 the vocal begins inside the second block and ends at 2200, inside the
    // fifth, so neither border meets that of a block.
    constexpr size_t VocalStart = 700;
    constexpr size_t VocalFrames = 1500;
    struct Case {
        double gain;
        double pan;
        // Of the left and right vocal in the left output, then in the right one.
        double left[2];
        double right[2];
    };
    // 12 dB down is 10^(-12/20), or 0.251189. Pan -60 moves 60 percent of the right vocal to the
    // left output and leaves 40 percent on the right; the left vocal stays. Gain multiplies each
    // weight, as the last case shows.
    const Case cases[] = {
        {0, 0, {1, 0}, {0, 1}},
        {-12, 0, {0.251189, 0}, {0, 0.251189}},
        {12, 0, {3.981072, 0}, {0, 3.981072}},
        {0, -60, {1, 0.6}, {0, 0.4}},
        {0, 60, {0.4, 0}, {0.6, 1}},
        {-12, 30, {0.7 * 0.251189, 0}, {0.3 * 0.251189, 0.251189}},
    };
    for (const size_t inputs : {2u, 1u})
        for (const size_t vocalChannels : {2u, 1u})
            for (const Case& c : cases) {
                SCOPED_TRACE(testing::Message()
                             << inputs << " " << vocalChannels << " " << c.gain << " " << c.pan);
                const Channels mix = MakeNoise(inputs, Frames);
                const Channels vocal = MakeNoise(vocalChannels, VocalFrames);
                CHost host(44100, static_cast<int32_t>(inputs));
                host.position = 1000000;
                host.SetSeparatedData(MakeVocal(vocal, host.position + static_cast<int64_t>(VocalStart)));
                // Sent at once, as a ramp in the first block would not match the constant weights
                // expected below.
                host.Set(CMorraFilter::InputMode, CMorraFilter::ModePlay);
                host.Set(CMorraFilter::InputGain, c.gain);
                host.Set(CMorraFilter::InputPan, c.pan);

                // A mono input lies in the buffer of the first output.
                Channels output = mix;
                // A mono mix gets a silent second buffer, so the right output is correct only if
                // the filter fills it from the single input.
                output.resize(2, std::vector<float>(Frames));
                for (size_t first = 0; first < Frames; first += 500) {
                    CAudioStream streams[2];
                    for (size_t i = 0; i < 2; ++i)
                        streams[i].SetBuffer(output[i].data() + first, 500);
                    CAudioStreams in(static_cast<int32_t>(inputs), streams);
                    CAudioStreams out(2, streams);
                    host.Process(in, out, 500);
                }
                for (size_t n = 0; n < Frames; ++n) {
                    // With one channel front and back are the same, so mono counts as equal left
                    // and right. The vocal is read in the same way.
                    const double x[] = {mix.front()[n], mix.back()[n]};
                    if (n < VocalStart || n >= VocalStart + VocalFrames) {
                        // Outside the vocal the mix has to pass exactly, not just closely.
                        ASSERT_EQ(output[0][n], x[0]) << n;
                        ASSERT_EQ(output[1][n], x[1]) << n;
                        continue;
                    }
                    const double l = vocal.front()[n - VocalStart];
                    const double r = vocal.back()[n - VocalStart];
                    // The mix already contains the vocal, so the filter takes it out once and adds
                    // it back with its weights. At gain 0 and pan 0 the two cancel and the mix
                    // remains. The tolerance is for float rounding.
                    ASSERT_NEAR(output[0][n], x[0] - l + c.left[0] * l + c.left[1] * r, 2e-6) << n;
                    ASSERT_NEAR(output[1][n], x[1] - r + c.right[0] * l + c.right[1] * r, 2e-6) << n;
                }
            }
}

TEST(MorraFilter, MovesGainAndPanWithinABlock) {
    // Mix and vocal are the same ones, so the output shows the weights alone.
    const Channels ones(2, std::vector<float>(400, 1.0f));
    CHost host;
    host.SetSeparatedData(MakeVocal(ones, 0));
    host.Set(CMorraFilter::InputMode, CMorraFilter::ModePlay);
    Channels mix = ones;
    // Gain moves from 0 to 12 dB over the 200 frames. The ramp is even in dB, so halfway the gain
    // is 6 dB.
    host.Change(CMorraFilter::InputGain, 12);
    host.Process(mix, 0, 200);
    // Gain falls from 12 to 0 dB while pan rises to 50, both within these 100 frames. At frame 250
    // they stand at 6 dB and 25, so the left keeps 0.75 and the right gets 1.25, each times the
    // gain.
    host.Change(CMorraFilter::InputGain, 0);
    host.Change(CMorraFilter::InputPan, 50);
    host.Process(mix, 200, 100);
    // Has no change of its own, so it stays at the values the ramps ended with: half of the left
    // vocal has moved to the right.
    host.Process(mix, 300, 100);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_EQ(mix[i][0], 1);
        EXPECT_NEAR(mix[i][100], std::pow(10, 6 / 20.0), 1e-5);
    }
    EXPECT_NEAR(mix[0][250], std::pow(10, 6 / 20.0) * 0.75, 1e-5);
    EXPECT_NEAR(mix[1][250], std::pow(10, 6 / 20.0) * 1.25, 1e-5);
    EXPECT_NEAR(mix[0][399], 0.5, 1e-6);
    EXPECT_NEAR(mix[1][399], 1.5, 1e-6);
}

TEST(MorraFilter, PlaysAVocalWithTheValuesThatComeWithIt) {
    CHost host;
    host.Set(CMorraFilter::InputMode, CMorraFilter::ModePlay);
    Channels mix(2, std::vector<float>(200, 1.0f));
    // Vocal and gain arrive in one block. Here the gain must not ramp as it does above, or the
    // vocal would be heard too loud at first: the first sample already has to be at -12 dB.
    host.ChangeSeparatedData(MakeVocal(mix, 0));
    host.Change(CMorraFilter::InputGain, -12);
    host.Process(mix);
    for (const float sample : mix[0])
        ASSERT_NEAR(sample, 0.251189f, 1e-6);
}

// The same tones at both rates, from a position that only one of them has.
TEST(MorraFilterThreads, PlaysAVocalOfAnotherSampleRate) {
    constexpr double Seconds = 0.5;
    // Time comes from the absolute sample index, so the tones are in phase at equal times whatever
    // the rate.
    const auto makeTones = [](double rate, int64_t start) {
        Channels tones(2);
        for (int64_t n = start; n < start + static_cast<int64_t>(Seconds * rate); ++n) {
            const double time = static_cast<double>(n) / rate * 2 * 3.14159265358979;
            tones[0].push_back(static_cast<float>(0.4 * std::sin(440 * time) + 0.3 * std::sin(9000 * time)));
            tones[1].push_back(static_cast<float>(0.5 * std::sin(1234 * time)));
        }
        return tones;
    };
    for (const auto& [recorded, played] :
         {std::pair(44100, 48000), {44100, 96000}, {48000, 44100}, {96000, 44100}, {44100, 44100}}) {
        SCOPED_TRACE(testing::Message() << recorded << " " << played);
        CAudioDataPropertyValue vocal = MakeVocal(makeTones(recorded, 100001), 100001);
        vocal.sampleRate = recorded;
        // The vocal arrives while the host still has the recorded rate, and the Init below changes
        // it. The filter has to convert a vocal it already holds.
        CHost host(recorded);
        host.SetSeparatedData(vocal);
        host.Set(CMorraFilter::InputMode, CMorraFilter::ModePlay);
        host.Set(CMorraFilter::InputGain, -12);
        host.Init(played, 2);
        // A position just after the start of the vocal: at 48000 it begins at 108844.63, which
        // gives 108845.
        const auto start = static_cast<int64_t>(100001.0 / recorded * played + 1);
        const Channels mix = makeTones(played, start);

        // A host in real time hears the mix until the vocal is ready, one that renders to a file waits.
        Channels output = mix;
        host.position = start;
        host.Process(output);
        // Only equal rates need no conversion, so only there is the gain heard in the first block.
        EXPECT_EQ(output == mix, recorded != played);
        output = mix;
        host.position = start;
        // The same position is played again, and now the block must not return before the
        // converted vocal is there.
        host.isOffline = true;
        host.Process(output);
        for (size_t i = 0; i < 2; ++i)
            for (size_t n = 500; n < mix[i].size() - 500; ++n)
                ASSERT_NEAR(output[i][n], 0.251189 * mix[i][n], 1e-3) << n;
    }
}

TEST(MorraFilter, PassesThroughWithoutAVocalOrATransport) {
    // Has samples but no channels, so there is no whole frame to play.
    CAudioDataPropertyValue noChannels = MakeVocal(MakeNoise(2, 500), 0);
    noChannels.channelCount = 0;
    const CAudioDataPropertyValue vocal = MakeVocal(MakeNoise(2, 500), 0);
    struct Case {
        const Brisk::DataModel::Objects::IDynamicPropertyValue& value;
        bool hasTransport;
        bool playing;
        int64_t position = 0;
    };
    for (const Case& c :
         {Case{CEmptyDynamicPropertyValue(), true, true}, Case{noChannels, true, true},
          Case{CAudioDataPropertyValue(), true, true}, Case{CAudioDataPropertyValue(), true, true, -100},
          Case{vocal, false, true}, Case{vocal, true, false}}) {
        CHost host;
        // A playable vocal comes first, so an empty value has to take it away again and not merely
        // fail to add one.
        host.SetSeparatedData(vocal);
        host.SetSeparatedData(c.value);
        host.Set(CMorraFilter::InputMode, CMorraFilter::ModePlay);
        host.Set(CMorraFilter::InputGain, -12);
        host.hasTransport = c.hasTransport;
        host.playing = c.playing;
        host.position = c.position;
        Channels mix = MakeNoise(2, 500);
        const Channels input = mix;
        host.Process(mix);
        EXPECT_EQ(mix, input);
    }
}

// Every block holds a number that stands for its sample rate and layout. Buffers have their exact size, for
// the sanitizer to see each access beyond them.
TEST(MorraFilterThreads, SurvivesAnyHost) {
    const double rates[] = {44100, 48000, 192000};
    std::minstd_rand random;
    CHost host;
    host.SetSeparatedData(MakeVocal(MakeNoise(2, 3000), 1000));
    size_t rate = 0;
    int32_t inputs = 2;
    // From 1 to 6, one number for each pair of rate and layout. It is never 0, as 0 stands for
    // silence.
    const auto getMark = [&] { return static_cast<float>(rate * 2) + static_cast<float>(inputs); };
    // The ends of the 64-bit range are where sums of position and length overflow.
    const int64_t farPositions[] = {std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max(),
                                    int64_t{1} << 40};
    int recordings = 0;
    for (int block = 0; block < 12000; ++block) {
        if (random() % 50 == 0) {
            rate = random() % 3;
            inputs = static_cast<int32_t>(random() % 2 + 1);
            host.Init(rates[rate], inputs);
        }
        if (random() % 20 == 0) host.playing = !host.playing;
        if (random() % 10 == 0) host.position = static_cast<int64_t>(random() % 6000);
        if (random() % 100 == 0) host.position = farPositions[random() % 3];
        if (random() % 20 == 0) host.Change(CMorraFilter::InputMode, random() % 4 == 0 ? 0 : 1);
        if (random() % 20 == 0) host.Change(CMorraFilter::InputGain, static_cast<double>(random() % 25) - 12);

        // Zero frames are among the possible lengths.
        const auto frames = static_cast<int32_t>(random() % 700);
        const int32_t stride = static_cast<int32_t>(random() % 2) + 1;
        const bool shared = random() % 2 == 0;
        std::vector<std::vector<float>> buffers(
            4, std::vector<float>(static_cast<size_t>(frames * stride), getMark()));
        CAudioStream in[2];
        CAudioStream out[2];
        for (size_t i = 0; i < 2; ++i) {
            in[i].SetBuffer(buffers[i].data(), frames * stride, 0, stride);
            // Crossed when shared.
            out[i].SetBuffer(buffers[shared ? 1 - i : i + 2].data(), frames * stride, 0, stride);
        }
        CAudioStreams inputStreams(inputs, in);
        // There may be no output at all, or fewer outputs than inputs.
        CAudioStreams outputStreams(static_cast<int32_t>(random() % 3), out);
        const int64_t position = host.position;
        // An empty block goes first and takes the collected changes with it, so a ramp has to cope
        // with having no length.
        host.Process(inputStreams, outputStreams, 0);
        host.position = position;
        // Moving the position past the largest 64-bit number would overflow in the host itself, so
        // that block is left out.
        if (position < std::numeric_limits<int64_t>::max() - frames)
            host.Process(inputStreams, outputStreams, frames);
        // Few recordings last long enough to come out by themselves.
        if (block % 500 == 499) {
            Channels end(static_cast<size_t>(inputs), std::vector<float>(64, getMark()));
            host.Change(CMorraFilter::InputMode, CMorraFilter::ModeRecord);
            host.playing = true;
            host.position = 0;
            host.Process(end);
            host.Stop();
            host.WaitForRecording();
        } else if (!host.Publish()) {
            continue;
        }

        ++recordings;
        const CAudioDataPropertyValue& recording = host.GetOutput(0);
        // Works the mark out again from what the recording says about itself. A rate that is not
        // in the list gives index 3, and so a mark no block has used.
        const auto described = std::find(std::begin(rates), std::end(rates), recording.sampleRate) - rates;
        const float mark = static_cast<float>(described * 2) + static_cast<float>(recording.channelCount);
        const Samples& samples = host.GetRecording();
        // Zeros are allowed, as skipped positions are recorded as silence. Any other number would
        // come from a block with another rate or layout, or from an output.
        const auto foreign = std::find_if(samples.begin(), samples.end(),
                                          [=](float sample) { return sample != 0 && sample != mark; });
        ASSERT_TRUE(foreign == samples.end()) << *foreign << " in " << mark;
    }
    EXPECT_GT(recordings, 0);
}

} // namespace
} // namespace Morra
