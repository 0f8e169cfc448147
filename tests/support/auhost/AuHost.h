#pragma once

#include "platform/macos/Released.h"

#include <AudioToolbox/AudioToolbox.h>

#include <mutex>
#include <string>
#include <vector>

// A plug-in module, loaded as hosts load it.
class AuModule {
public:
    explicit AuModule(const std::string& path);
    ~AuModule();
    AuModule(const AuModule&) = delete;
    AuModule& operator=(const AuModule&) = delete;

    ComponentRoutine GetEntryPoint() const;

private:
    void* handle_;
};

// A host with one instance of an Audio Unit. It gives it audio and the time, and remembers what comes back.
class AuHost {
public:
    // Samples by channel.
    using Audio = std::vector<std::vector<float>>;
    using PropertyList = Brisk::TReleased<CFPropertyListRef>;

    struct MidiMessage {
        std::vector<UInt8> data;
        double time;
    };
    // What the host says about its time, at the start of each block. Render moves the sample on while it
    // plays.
    struct Time {
        double tempo = 0;
        double beat = 0;
        float numerator = 0;
        double cycleStart = 0;
        double cycleEnd = 0;
        double sample = 0;
        bool playing = false;
        // Of each group of questions.
        int questions[3] = {};
    };

    static constexpr OSType FourCC(const char (&text)[5]) {
        OSType code = 0;
        for (int i = 0; i < 4; ++i)
            code = code << 8 | static_cast<UInt8>(text[i]);
        return code;
    }

    explicit AuHost(ComponentRoutine entry, OSType type = FourCC("aumf"));
    ~AuHost();
    AuHost(const AuHost&) = delete;
    AuHost& operator=(const AuHost&) = delete;

    // Null when the plug-in refused; the result says why.
    AudioUnit Get() const { return unit_; }
    OSStatus GetOpenResult() const { return openResult_; }

    template <class T>
    OSStatus GetProperty(AudioUnitPropertyID id, T& value, AudioUnitScope scope = kAudioUnitScope_Global,
                         AudioUnitElement element = 0) const {
        UInt32 size = sizeof value;
        return AudioUnitGetProperty(unit_, id, scope, element, &value, &size);
    }
    template <class T>
    OSStatus SetProperty(AudioUnitPropertyID id, const T& value,
                         AudioUnitScope scope = kAudioUnitScope_Global, AudioUnitElement element = 0) const {
        return AudioUnitSetProperty(unit_, id, scope, element, &value, sizeof value);
    }
    // 0 without the property.
    UInt32 GetPropertySize(AudioUnitPropertyID id, AudioUnitScope scope = kAudioUnitScope_Global,
                           AudioUnitElement element = 0) const;
    void SetParameter(UInt32 id, float value) const;
    float GetParameter(UInt32 id) const;
    std::string GetParameterName(UInt32 id) const;
    // The text of a value, or of the current one.
    std::string GetParameterText(UInt32 id, const float* value = nullptr) const;

    // A copy of the class info, which the plug-in's module may leave behind.
    PropertyList GetState() const;
    OSStatus SetState(const PropertyList& state) const;

    // The result of the last step that failed, or 0.
    OSStatus Start(UInt32 inputs = 2, UInt32 outputs = 2, UInt32 blockSize = 512, double sampleRate = 44100,
                   bool interleaved = false);
    void Stop() const { AudioUnitUninitialize(unit_); }
    // One block, with new time, unless it is for another bus.
    Audio Process(const Audio& inputs, UInt32 bus = 0);
    Audio Render(const Audio& inputs, size_t blockSize);
    void SendMIDI(UInt8 status, UInt8 data1, UInt8 data2, UInt32 offset = 0) const;

    // Since the last call: gestures and changes of parameters, and changed properties.
    std::vector<AudioUnitEvent> TakeEvents();
    std::vector<AudioUnitPropertyID> TakeChanges();
    std::vector<MidiMessage> TakeMIDI();

    Time time;
    AudioTimeStamp stamp{};
    // What the last block said, and how it ended.
    AudioUnitRenderActionFlags flags = 0;
    OSStatus result = 0;
    // What happens when the plug-in asks for input.
    OSStatus inputResult = 0;
    AudioUnitRenderActionFlags inputFlags = 0;
    // Off for tests that count what the audio thread allocates.
    bool remembers = true;

private:
    void Connect();

    Component component_;
    AudioUnit unit_ = nullptr;
    OSStatus openResult_;
    AUEventListenerRef listener_ = nullptr;
    const Audio* inputs_ = nullptr;
    bool interleaved_ = false;

    // Events come on any thread.
    std::mutex lock_;
    std::vector<AudioUnitEvent> events_;
    std::vector<AudioUnitPropertyID> changes_;
    std::vector<MidiMessage> midi_;
};
