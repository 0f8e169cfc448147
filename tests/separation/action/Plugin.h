/*
 * Runs the vocal filter inside a test host with a transport of its own, so that tests can play
 * songs through it and read the output. The constructor wires up and initializes the host, Play
 * moves the transport along block by block, and RenderSilence sends a block while it stands. A
 * test GUI hands out the connections to which a skin attaches.
 */
#pragma once

#include "separation/vocal/MorraFilter.h"
#include "tests/audio/TestTransport.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"

#include <optional>
#include <vector>

namespace Morra {

// A plug-in instance on its way through a song.
class CPlugin {
public:
    CPlugin() {
        Brisk::Audio::Plugin::CAudioPluginCreationInfo info;
        auto* const gui = new Brisk::Audio::Plugin::CTestGUI;
        info.gui = gui;
        host_.emplace(info, new CMorraFilter, settings_);
        host_->transport = &transport_;
        Initialize();
        connections = gui->connections;
    }
    void Initialize() { host_->Initialize(44100); }

    // Returns what comes out, interleaved. No block tells that the transport stops at the end.
    std::vector<float> Play(const std::vector<float>& song, int64_t position = 0) {
        // At 44100 Hz this is 10 ms. The loop reads whole blocks, so a song has to be a multiple
        // of 882 samples long: 22050 samples make 25 blocks.
        constexpr size_t BlockSize = 441;
        std::vector<float> output;
        transport_.playing = true;
        transport_.position = position;
        for (size_t first = 0; first < song.size(); first += 2 * BlockSize) {
            std::vector<float> left, right;
            for (size_t i = first; i < first + 2 * BlockSize; i += 2) {
                left.push_back(song[i]);
                right.push_back(song[i + 1]);
            }
            // Works in place: afterwards left and right hold the output.
            host_->Render(left.data(), right.data(), BlockSize);
            transport_.position += BlockSize;
            for (size_t i = 0; i < BlockSize; ++i)
                output.insert(output.end(), {left[i], right[i]});
        }
        transport_.playing = false;
        return output;
    }
    void RenderSilence() {
        std::vector<float> left(441), right(441);
        host_->Render(left.data(), right.data(), 441);
    }

    Brisk::Audio::Plugin::CGUIConnections connections;

private:
    // Declared before the host, which keeps a pointer to it, and so destroyed after it.
    Brisk::Audio::DSP::CTestTransport transport_;
    Brisk::Audio::Plugin::CTestSettings settings_;
    std::optional<Brisk::Audio::Plugin::CTestWrapper> host_;
};

} // namespace Morra
