#pragma once

#include "sdk/vst2/Interface.h"

#include <functional>
#include <string>
#include <vector>

// What a test sees of a test plug-in's module, through its function GetTestPlugin. It speaks of the newest
// instance.
struct CTestPluginState {
    struct CRequest {
        int32_t opcode;
        int32_t index;
        intptr_t value;
        float opt;
    };

    // With these a test calls the host as the plug-in.
    audioMasterCallback host;
    AEffect* effect;
    // Which plug-in of a shell the host asked for.
    intptr_t askedID;
    // While it was opened.
    intptr_t openingSampleRate;
    intptr_t openingBlockSize;

    std::vector<CRequest> requests;
    // Runs before the plug-in does what it is asked, if there is one.
    std::function<void(int32_t opcode)> onRequest;
    // Frames of each call.
    std::vector<int32_t> blocks;
    // Of the last block.
    std::vector<VstMidiEvent> events;
    VstTimeInfo time;
    VstSpeakerArrangement input;
    VstSpeakerArrangement output;
    // The chunk plug-in's state.
    std::string text;
    bool chunkIsPreset;
};
