#pragma once

#include "separation/vocal/MorraFilter.h"
#include "tests/audio/plugin/WrappedFilter.h"
#include "tests/separation/vocal/Host.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <memory>
#include <vector>

namespace Morra {

// The product's filter, for a wrapper and its host.
inline Brisk::Audio::Plugin::CAudioPluginCreationInfo MakeRecordingPlugin() {
    Brisk::Audio::Plugin::CAudioPluginCreationInfo info;
    info.filter = new CMorraFilter;
    info.gui = new Brisk::Audio::Plugin::CListeningGUI;
    return info;
}

// A host of any format that sends no block while its transport stands. It plays one song, and then another
// from the start: true when only that one comes out. `play` plays the left and right samples from the song's
// start on. Without `suspend` the host only stands still in between.
//
// All plug-ins of a process share the ranges of their parameters, so this wants one without others.
inline bool RecordsTheLastSong(const Brisk::Audio::Plugin::IPluginGUI& gui,
                               const std::function<void(const std::vector<std::vector<float>>&)>& play,
                               const std::function<void()>& suspend = {}) {
    constexpr size_t Frames = 44100;
    const auto& outputs =
        *dynamic_cast<const Brisk::Audio::Plugin::CTestGUI&>(gui).connections.outputCustomProperties;
    std::unique_ptr<Brisk::DataModel::Objects::IDynamicPropertyValue> value;
    const CAudioDataPropertyValue* recording = nullptr;
    const auto waitFor = [&](int64_t frames) {
        WaitForTake([&] {
            value.reset(outputs.GetAt(CMorraFilter::OutputRecordedAudio).CreateValue());
            recording = value ? CAudioDataPropertyValue::Find(*value) : nullptr;
            return recording && recording->GetFrameCount() == frames;
        });
    };
    play({2, std::vector<float>(2 * Frames, 0.25f)});
    suspend ? suspend() : waitFor(2 * Frames);
    play({2, std::vector<float>(Frames, 0.5f)});
    waitFor(Frames);
    return recording->startSampleIndex == 0 &&
           *recording->GetSamples() == std::vector<float>(2 * Frames, 0.5f);
}

// Runs it in a process of its own.
inline void ExpectInNewProcess(bool (*check)()) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(check() ? 0 : 1), testing::ExitedWithCode(0), "");
}

} // namespace Morra
