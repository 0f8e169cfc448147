#pragma once

#include "separation/vocal/MorraFilter.h"
#include "tests/audio/plugin/WrappedFilter.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <memory>
#include <thread>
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
// start on.
//
// All plug-ins of a process share the ranges of their parameters, so this wants one without others.
inline bool RecordsTheLastSong(const Brisk::Audio::Plugin::IPluginGUI& gui,
                               const std::function<void(const std::vector<std::vector<float>>&)>& play,
                               const std::function<void()>& pause) {
    constexpr size_t Frames = 44100;
    const auto& outputs =
        *dynamic_cast<const Brisk::Audio::Plugin::CTestGUI&>(gui).connections.outputCustomProperties;
    play({2, std::vector<float>(2 * Frames, 0.25f)});
    pause();
    play({2, std::vector<float>(Frames, 0.5f)});
    for (;; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        const std::unique_ptr<Brisk::DataModel::Objects::IDynamicPropertyValue> value(
            outputs.GetAt(CMorraFilter::OutputRecordedAudio).CreateValue());
        const auto* const recording = value ? CAudioDataPropertyValue::Find(*value) : nullptr;
        if (!recording || recording->GetFrameCount() != static_cast<int64_t>(Frames)) continue;
        return recording->startSampleIndex == 0 &&
               *recording->GetSamples() == std::vector<float>(2 * Frames, 0.5f);
    }
}

// Runs it in a process of its own.
inline void ExpectInNewProcess(bool (*check)()) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(check() ? 0 : 1), testing::ExitedWithCode(0), "");
}

} // namespace Morra
