/*
 * Checks that audio processing neither allocates, releases nor locks. The first test proves that
 * the watch really counts such calls; the second drives a filter through bypass, property changes,
 * MIDI and output publishing for many random blocks. Whatever needs memory is set up before the
 * watch starts.
 */
#include "audio/FilterBypassManager.h"
#include "core/system/CriticalSection.h"
#include "tests/audio/DelayFilter.h"
#include "tests/support/AudioThreadWatch.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using namespace Brisk;
using namespace Brisk::Audio::DSP;

TEST(AudioThreadWatch, SeesAllocationsAndLocks) {
    System::CCriticalSection lock;
    const AudioThreadWatch watch;
    // TryLock does not wait, so it must not count as a lock.
    lock.TryLock();
    lock.Unlock();
    EXPECT_EQ(watch.GetCounts().locks, 0);
    lock.Lock();
    lock.Unlock();
    EXPECT_EQ(watch.GetCounts().locks, 1);
    EXPECT_EQ(watch.GetCounts().allocations, 0);
    // The volatile pointers keep the compiler from removing the pairs of allocation and release.
    // One new and one malloc make the 2 expected below.
    int* volatile number = new int;
    delete number;
    void* volatile memory = std::malloc(1);
    std::free(memory);
    EXPECT_EQ(watch.GetCounts().allocations, 2);
    // Some sanitizers report a release twice.
    EXPECT_GE(watch.GetCounts().releases, 2);
}

TEST(AudioThread, NeitherAllocatesNorWaits) {
    constexpr int32_t MaxBlock = 512;
    CDelayFilter filter(300, 1000);
    CFilterInitInfo info;
    info.maxBlockSize = MaxBlock;
    filter.Init(info, 48000);
    CFilterBypassManager manager;
    manager.Init(48000, filter, MaxBlock);
    manager.SetFadeTime(10);
    CFilterPropertiesVariations variations;
    variations.Resize(filter, 1);
    variations.ResetToDefaults(filter, 1);
    COutputDataSync sync;
    sync.SetRefreshRate(50);
    sync.SetSampleRate(48000);

    std::vector<float> buffer(2 * MaxBlock);
    CAudioStream streams[2];
    CAudioStreams channels(2, streams);
    CoreUtilities::TCollection<Audio::MIDI::CMIDIEvent, Audio::MIDI::IConstMIDIEvent> events;
    events.Emplace();
    CDummyMidiTarget target;
    using Text = Core::MTRefCountItem<const char*, Core::CCharString>;
    // Made before the watch starts, so that the loop only passes on existing strings.
    IStringItem* const texts[] = {new Text("one"), new Text("two")};

    // The generator has its default seed, so each run sees the same sequence.
    std::minstd_rand random;
    int publications = 0;
    const AudioThreadWatch watch;
    for (int block = 0; block < 10000; ++block) {
        // From 1 to 512 frames, never more than the size announced to the filter.
        const auto frames = static_cast<int32_t>(random() % MaxBlock + 1);
        // Both channels share the buffer, interleaved: channel i starts at i and takes every
        // second sample.
        for (int32_t i = 0; i < 2; ++i)
            streams[i].SetBuffer(buffer.data(), 2 * frames, i, 2);
        for (float& sample : buffer)
            sample = static_cast<float>(random() % 1000) / 1000;
        CProcessContext context;
        // Input and output are the same streams, so processing happens in place.
        context.inputs = context.outputs = &channels;
        context.frames = frames;
        context.midiEvents = &events;
        context.midiOutput = &target;
        if (random() % 3 == 0) {
            IFilterProperties& end = variations.GetEndProperties();
            end.GetParamValues().SetValue(0, static_cast<double>(random() % 3));
            end.GetChangeFlags(PropertyParam).GetAt(0).SetDirty();
            end.GetStringValues().SetValue(0, texts[random() % 2]);
            end.GetChangeFlags(PropertyString).GetAt(0).SetDirty();
            // Comes after the end values were set and before processing; Commit follows once the
            // block is done.
            variations.ComputeVariations(frames);
            context.variations = &variations;
        }
        if (random() % 20 == 0) manager.SetBypass(random() % 2 == 0);
        if (random() % 4 == 0)
            manager.ProcessSilentInput(context);
        else
            manager.Process(context);
        if (context.variations) variations.Commit();
        sync.AddSamples(static_cast<uint32_t>(frames));
        if (!sync.IsDue()) continue;
        sync.Reset();
        filter.UpdateOutputs();
        filter.PublishOutputs();
        ++publications;
    }
    // Taken before the checks, whose own work must not count.
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
    EXPECT_EQ(counts.locks, 0);
    // At least this many, to prove that the loop really reached publishing. At 50 per second, one
    // is due about every 48000 / 50 = 960 frames.
    EXPECT_GT(publications, 1000);
    EXPECT_GT(filter.events, 1000);

    // Gives up the references to the texts, so that the Release below is the last one and returns
    // 0.
    variations.ReleaseValues();
    for (IStringItem* text : texts)
        EXPECT_EQ(text->Release(), 0);
}

} // namespace
