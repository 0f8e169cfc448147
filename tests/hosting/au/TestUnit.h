#pragma once

#include "hosting/au/AUPluginAdapter.h"
#include "platform/macos/CFText.h"
#include "sdk/au/ComponentEntryPoint.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Brisk::Audio::AUHost {

// An Audio Unit that a test describes, and that writes down what its host does. It multiplies its input with
// parameter 0, which starts as 1.
struct CTestUnit {
    struct CParam {
        AudioUnitParameterUnit unit = kAudioUnitParameterUnit_Generic;
        float min = 0;
        float max = 1;
        float initial = 1;
        UInt32 flags = 0;
        const char* unitName = nullptr;
    };

    OSType type = FourCC("aufx");
    OSType subType = FourCC("Test");
    UInt32 inputBuses = 1;
    UInt32 outputBuses = 1;
    // Without any, the formats of the buses count, which are stereo.
    std::vector<AUChannelInfo> channels;
    Float64 latency = 0;
    Float64 tail = 0;
    bool bypassesItself = true;
    std::vector<CParam> params{CParam()};
    // The names of the first parameter's values.
    std::vector<const char*> valueNames;
    // One without a name is missing in the list.
    std::vector<AUPreset> presets;
    // Only its level.
    bool savesState = true;
    // The bundle and the classes in it.
    std::vector<std::string> view;

    bool refusesFormat = false;
    OSStatus initResult = noErr;
    OSStatus renderResult = noErr;
    // Asks for its input without a place for it, and for so many frames more than it needs.
    bool hasNoInputBuffers = false;
    UInt32 excessFrames = 0;
    // Instead of the number that it got with its output, if it is not 0.
    UInt32 outputBuffers = 0;
    // Runs before each block.
    std::function<void()> onRender = [] {};

    // What happened.
    int instances = 0;
    int initialized = 0;
    int starts = 0;
    // The frames and the sample time of each call.
    std::vector<UInt32> blocks;
    std::vector<double> times;
    std::string midi;
    SInt32 preset = -1;
    UInt32 maxFrames = 0;
    AudioUnitRenderActionFlags inputFlags = 0;
    // The last sample of its input.
    float excess = 0;

    // The host's functions.
    AURenderCallbackStruct input{};
    AUMIDIOutputCallbackStruct midiOutput{};
    HostCallbackInfo host{};
};

// Installs the unit as long as it lives.
class CInstalledUnit {
public:
    explicit CInstalledUnit(CTestUnit& unit, const char* name = "Vendor: Test Unit");
    CInstalledUnit(const CInstalledUnit&) = delete;
    CInstalledUnit& operator=(const CInstalledUnit&) = delete;
    ~CInstalledUnit() { UnregisterComponent(component_); }

    CAUIdentity GetIdentity() const { return {unit_.type, unit_.subType, FourCC("Make")}; }
    std::unique_ptr<CAUPluginAdapter> Load() const { return CAUPluginAdapter::Create(GetIdentity()); }

private:
    const CTestUnit& unit_;
    Component component_;
};

} // namespace Brisk::Audio::AUHost
