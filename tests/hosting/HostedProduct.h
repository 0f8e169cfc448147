/*
 * Puts a hosted product through a short check: its parameters by name and order, a bypassed block,
 * and its state stored and loaded again. The plug-in has to be initialised by the caller.
 */
#pragma once

#include "core/serialization/XmlDataObject.h"
#include "hosting/AudioPlugin.h"

#include <gmock/gmock.h>

#include <cmath>

namespace Brisk::Audio::Plugin {

// For the product in a slot of its own kind, initialised for blocks of 512 frames.
inline void ExpectProductWorks(IAudioPlugin& plugin) {
    IAudioProcessor& processor = plugin.GetProcessor();
    std::vector<std::string> names;
    for (int32_t i = 0; i < processor.GetParameters().GetCount(); ++i)
        names.push_back(processor.GetParameters().GetAt(i).GetInfo().GetName());
    // The order matters too, because the steps below reach bypass as 0 and gain as 2.
    EXPECT_THAT(names, testing::ElementsAre("Bypass", "Mode", "Gain", "Pan"));

    // Bypassed it changes no sample.
    std::vector<float> song(512);
    for (size_t i = 0; i < song.size(); ++i)
        song[i] = std::sin(static_cast<float>(i) * 0.05f);
    std::vector<float> output[2] = {song, song};
    DSP::CAudioStream streams[] = {DSP::CAudioStream(output[0].data(), 512),
                                   DSP::CAudioStream(output[1].data(), 512)};
    DSP::CAudioStreams both(2, streams);
    DSP::CProcessContext context;
    // Input and output are the same memory, so a bypass that works in place has nothing to copy.
    context.inputs = context.outputs = &both;
    context.frames = 512;
    processor.GetParameters().GetAt(0).SetValue(1);
    processor.Process(context);
    EXPECT_EQ(output[0], song);
    EXPECT_EQ(output[1], song);

    // The whole state travels with the slot.
    processor.GetParameters().GetAt(2).SetValue(0.25);
    Serialization::CXmlDataObject stored("Slot", 0);
    ASSERT_TRUE(plugin.Serialize(stored));
    // Moves the gain away from the stored 0.25, so that finding 0.25 again proves it was loaded.
    processor.GetParameters().GetAt(2).SetValue(0.75);
    ASSERT_TRUE(plugin.DeSerialize(stored));
    EXPECT_FLOAT_EQ(static_cast<float>(processor.GetParameters().GetAt(2).GetValue()), 0.25f);
}

} // namespace Brisk::Audio::Plugin
