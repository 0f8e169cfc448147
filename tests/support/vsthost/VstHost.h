#pragma once

#include "sdk/vst2/HostedEffect.h"

#include <functional>
#include <mutex>
#include <string>
#include <vector>

using VstEntryPoint = AEffect* (*)(audioMasterCallback host);

// A plug-in module, loaded as hosts load it.
class VstModule {
public:
    explicit VstModule(const std::string& path);
    ~VstModule();
    VstModule(const VstModule&) = delete;
    VstModule& operator=(const VstModule&) = delete;

    // Null when the module does not export the name.
    VstEntryPoint FindEntryPoint(const char* name = "VSTPluginMain") const;

private:
    void* handle_;
};

// A host with one plug-in instance. It answers the plug-in's requests and remembers them.
class VstHost {
public:
    struct Request {
        int32_t opcode;
        int32_t index;
        float opt;
    };
    // Samples by channel.
    using Audio = std::vector<std::vector<float>>;

    // What the host says about itself, to be set before the plug-in is made.
    struct Settings {
        intptr_t version = kVstVersion;
        // Null: the host has no time. Render moves it on while it plays.
        VstTimeInfo* time = nullptr;
        int32_t processLevel = kVstProcessLevelRealtime;
        // Off for tests that count what the audio thread allocates.
        bool remembers = true;
    };

    explicit VstHost(VstEntryPoint entry) : VstHost(entry, Settings()) {}
    VstHost(VstEntryPoint entry, const Settings& settings);
    ~VstHost();
    VstHost(const VstHost&) = delete;
    VstHost& operator=(const VstHost&) = delete;

    // Lets go of the plug-in before the host ends.
    void End() { effect_.Close(); }
    // What the host does inside of each request.
    std::function<void(int32_t opcode)> whenAsked;

    // Null when the plug-in refused.
    AEffect* GetEffect() const { return effect_.Get(); }

    intptr_t Send(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* ptr = nullptr,
                  float opt = 0) const {
        return effect_.Send(opcode, index, value, ptr, opt);
    }
    std::string GetText(int32_t opcode, int32_t index = 0) const { return effect_.GetText(opcode, index); }
    void SetParameter(int32_t index, float value) const { effect_.SetParameter(index, value); }
    float GetParameter(int32_t index) const { return effect_.GetParameter(index); }
    std::string GetChunk() const { return std::string(effect_.GetChunk()); }
    // True when the plug-in took it.
    bool SetChunk(std::string chunk) const;
    bool SetChannels(int32_t inputs, int32_t outputs) const;

    void Start(float sampleRate = 44100, int32_t blockSize = 512) const;
    void Stop() const;
    // One block, with as many channels as the plug-in has.
    Audio Process(const Audio& inputs) const;
    // The same over blocks of the given size.
    Audio Render(const Audio& inputs, int32_t blockSize) const;
    void SendMIDI(const std::vector<VstMidiEvent>& events) const;

    // What the plug-in asked with this opcode since the last call.
    std::vector<Request> TakeRequests(int32_t opcode);
    std::vector<VstMidiEvent> TakeMIDI();

private:
    static intptr_t Callback(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr,
                             float opt);
    intptr_t Answer(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt);

    Settings settings_;
    VstHostedEffect effect_;
    // Requests come on any thread.
    std::mutex lock_;
    std::vector<Request> requests_;
    std::vector<VstMidiEvent> midi_;
};
