/*
 * Implements the Audio Unit that the tests load. CInstalledUnit enters a CTestUnit in a map under
 * its subtype and registers a component; when the host opens that, the constructor of CUnit finds
 * its data by the same subtype. CUnit takes its behaviour from there and records there what the
 * host does. When rendering, it fetches input through the host's callback, multiplies it by
 * parameter 0 and returns received notes through the MIDI callback. CUnit holds just a reference,
 * so a CTestUnit has to outlive its instances.
 */
#include "tests/hosting/au/TestUnit.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace Brisk::Audio::AUHost {

namespace {

// By subtype, so that several can be installed at once.
std::map<OSType, CTestUnit*>& GetUnits() {
    static std::map<OSType, CTestUnit*> units;
    return units;
}

CFStringRef CopyText(const char* text) { return text ? MakeText(text) : nullptr; }

class CUnit : public AUMIDIEffectBase {
public:
    explicit CUnit(AudioUnit instance)
        : AUMIDIEffectBase(instance), unit_(*GetUnits().at(GetComponentDescription().componentSubType)) {
        // The elements have to exist before buses are counted and parameters are set on them.
        CreateElements();
        SetBusCount(kAudioUnitScope_Input, unit_.inputBuses);
        SetBusCount(kAudioUnitScope_Output, unit_.outputBuses);
        // With indexed parameters the position in params is also the parameter's ID, on which
        // GetParameterInfo relies.
        Globals().UseIndexedParameters(static_cast<UInt32>(unit_.params.size()));
        for (size_t i = 0; i < unit_.params.size(); ++i)
            Globals().SetParameter(static_cast<AudioUnitParameterID>(i), unit_.params[i].initial);
        ++unit_.instances;
        // Room for 16 notes, so that receiving them does not allocate on the audio thread.
        notes_.reserve(16);
    }
    ~CUnit() override { --unit_.instances; }

    OSStatus Dispatch(const ComponentParameters& request) override {
        // Recorded before the base class sees the request, so that blocks it refuses are counted
        // too. The arguments follow the unit in their usual order: 2 is the time stamp, 4 the
        // number of frames and 5 the buffer list.
        if (request.what == kAudioUnitRenderSelect) {
            unit_.blocks.push_back(static_cast<UInt32>(request.params[4]));
            unit_.times.push_back(reinterpret_cast<const AudioTimeStamp*>(request.params[2])->mSampleTime);
        }
        // The length has 32 bits but its slot may be wider, so the upper part is masked off.
        if (request.what == kMusicDeviceSysExSelect)
            unit_.midi += "sysex " + std::to_string(request.params[2] & 0xFFFFFFFF) + ";";
        const OSStatus result = AUMIDIEffectBase::Dispatch(request);
        // Spoils the buffer count once the rendering is done; 0 leaves it as it is.
        if (request.what == kAudioUnitRenderSelect && unit_.outputBuffers != 0)
            reinterpret_cast<AudioBufferList*>(request.params[5])->mNumberBuffers = unit_.outputBuffers;
        return result;
    }
    OSStatus Initialize() override {
        // Cleanup takes initialized down again, while starts only grows, so a restart can be told
        // from a unit that just kept running. Refused starts are counted as well.
        ++unit_.initialized;
        ++unit_.starts;
        return unit_.initResult != noErr ? unit_.initResult : AUMIDIEffectBase::Initialize();
    }
    void Cleanup() override { --unit_.initialized; }

    OSStatus GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                             UInt32& size, bool& writable) override {
        // A size of 0 means that the unit does not have the property. The size for the view is one
        // reference for the bundle and one for each class name.
        const std::pair<AudioUnitPropertyID, size_t> own[] = {
            {kAudioUnitProperty_BypassEffect, unit_.bypassesItself ? sizeof(UInt32) : 0},
            {kAudioUnitProperty_MIDIOutputCallback, sizeof(AUMIDIOutputCallbackStruct)},
            {kAudioUnitProperty_ParameterValueStrings, unit_.valueNames.empty() ? 0 : sizeof(CFArrayRef)},
            {kAudioUnitProperty_ParameterStringFromValue, sizeof(AudioUnitParameterStringFromValue)},
            {kAudioUnitProperty_ParameterValueFromString, sizeof(AudioUnitParameterValueFromString)},
            {kAudioUnitProperty_CocoaUI, unit_.view.size() * sizeof(CFTypeRef)}};
        for (const auto& [property, bytes] : own) {
            if (property != id) continue;
            size = static_cast<UInt32>(bytes);
            writable = true;
            return size > 0 ? OSStatus{noErr} : OSStatus{kAudioUnitErr_InvalidProperty};
        }
        return AUMIDIEffectBase::GetPropertyInfo(id, scope, element, size, writable);
    }

    OSStatus GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                         void* data) override {
        switch (id) {
        case kAudioUnitProperty_ParameterValueStrings: {
            // An array without callbacks does not retain its strings; names_ owns them. They last
            // until the names are asked for again or the unit goes, so the host has to copy the
            // text before that.
            const CFMutableArrayRef names = CFArrayCreateMutable(nullptr, 0, nullptr);
            names_.clear();
            for (const char* const name : unit_.valueNames)
                CFArrayAppendValue(names, names_.emplace_back(MakeText(name)).get());
            *static_cast<CFArrayRef*>(data) = names;
            return noErr;
        }
        case kAudioUnitProperty_ParameterStringFromValue: {
            auto& question = *static_cast<AudioUnitParameterStringFromValue*>(data);
            // Refusing small values makes the host find a text by itself, from the names or the
            // number.
            if (*question.inValue < 10) return kAudioUnitErr_InvalidParameterValue;
            question.outString = MakeText("a lot");
            return noErr;
        }
        case kAudioUnitProperty_ParameterValueFromString: {
            auto& question = *static_cast<AudioUnitParameterValueFromString*>(data);
            std::string text;
            if (!ReadText(question.inString, text) || text != "a lot")
                return kAudioUnitErr_InvalidParameterValue;
            question.outValue = 11;
            return noErr;
        }
        case kAudioUnitProperty_CocoaUI: {
            // The first entry of view is the path of the bundle, a directory; the class names
            // follow. There must be at least one entry, and GetPropertyInfo reports the property
            // as missing when there is none.
            const std::string& path = unit_.view.front();
            auto* const objects = static_cast<CFTypeRef*>(data);
            objects[0] =
                CFURLCreateFromFileSystemRepresentation(nullptr, reinterpret_cast<const UInt8*>(path.data()),
                                                        static_cast<CFIndex>(path.size()), true);
            for (size_t i = 1; i < unit_.view.size(); ++i)
                objects[i] = MakeText(unit_.view[i].c_str());
            return noErr;
        }
        default:
            return AUMIDIEffectBase::GetProperty(id, scope, element, data);
        }
    }

    OSStatus SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                         const void* data, UInt32 size) override {
        if (id == kAudioUnitProperty_StreamFormat && unit_.refusesFormat)
            return kAudioUnitErr_FormatNotSupported;
        // The callbacks are noted on the way to the base class, which still gets them. RenderBus
        // calls the input directly, so that it can ask for more frames than the block has or pass
        // null pointers.
        if (id == kAudioUnitProperty_SetRenderCallback) std::memcpy(&unit_.input, data, size);
        if (id == kAudioUnitProperty_HostCallbacks) std::memcpy(&unit_.host, data, size);
        // Answered here in full, like its entry in GetPropertyInfo.
        if (id == kAudioUnitProperty_MIDIOutputCallback) {
            std::memcpy(&unit_.midiOutput, data, size);
            return noErr;
        }
        if (id == kAudioUnitProperty_MaximumFramesPerSlice)
            unit_.maxFrames = *static_cast<const UInt32*>(data);
        return AUMIDIEffectBase::SetProperty(id, scope, element, data, size);
    }

    OSStatus GetParameterInfo(AudioUnitScope, AudioUnitParameterID id,
                              AudioUnitParameterInfo& info) override {
        const CTestUnit::CParam& param = unit_.params.at(id);
        info = {};
        // Fills the array to its last character, with no terminating zero, to test that the host
        // minds its size.
        std::fill(std::begin(info.name), std::end(info.name), 'x');
        info.flags = param.flags;
        if ((param.flags & kAudioUnitParameterFlag_HasCFNameString) != 0)
            info.cfNameString = MakeText("Größe");
        info.unitName = CopyText(param.unitName);
        info.unit = param.unit;
        info.minValue = param.min;
        info.maxValue = param.max;
        info.defaultValue = param.initial;
        return noErr;
    }

    Float64 GetLatency() override { return unit_.latency; }
    Float64 GetTailTime() override { return unit_.tail; }
    bool SupportsTail() override { return true; }
    UInt32 SupportedNumChannels(const AUChannelInfo** infos) override {
        // The host may ask for the number alone. The pointer leads into the vector of the
        // CTestUnit, which therefore must not change while it is in use.
        if (infos) *infos = unit_.channels.data();
        return static_cast<UInt32>(unit_.channels.size());
    }
    OSStatus GetPresets(CFArrayRef* presets) override {
        if (unit_.presets.empty()) return kAudioUnitErr_InvalidProperty;
        // Without a place for the result the question is merely whether there are presets.
        if (!presets) return noErr;
        // The array holds plain pointers into unit_.presets. A preset without a name becomes a
        // null entry, which is possible because no callbacks would try to retain it.
        const CFMutableArrayRef array = CFArrayCreateMutable(nullptr, 0, nullptr);
        for (const AUPreset& preset : unit_.presets)
            CFArrayAppendValue(array, preset.presetName ? &preset : nullptr);
        *presets = array;
        return noErr;
    }
    OSStatus NewFactoryPresetSet(const AUPreset& preset) override {
        const bool exists =
            std::any_of(unit_.presets.begin(), unit_.presets.end(),
                        [&](const AUPreset& other) { return other.presetNumber == preset.presetNumber; });
        if (!exists) return kAudioUnitErr_InvalidPropertyValue;
        unit_.preset = preset.presetNumber;
        return noErr;
    }

    OSStatus SaveState(CFPropertyListRef* state) override {
        if (!unit_.savesState) return kAudioUnitErr_InvalidProperty;
        AUMIDIEffectBase::SaveState(state);
        // Stored as a whole percentage, so 0.25 becomes 25 and comes back exactly, while anything
        // finer is cut off.
        const int percent = static_cast<int>(Globals().GetParameter(0) * 100);
        const TReleased<CFNumberRef> level(CFNumberCreate(nullptr, kCFNumberIntType, &percent));
        // The base class has just created this dictionary as a mutable one, which is what makes
        // the cast possible.
        CFDictionarySetValue(static_cast<CFMutableDictionaryRef>(const_cast<void*>(*state)), CFSTR("level"),
                             level.get());
        return noErr;
    }
    OSStatus RestoreState(CFPropertyListRef state) override {
        const OSStatus result = AUMIDIEffectBase::RestoreState(state);
        // When the base class refuses the state, the level is left alone.
        if (result != noErr) return result;
        int percent = 0;
        CFNumberGetValue(static_cast<CFNumberRef>(
                             CFDictionaryGetValue(static_cast<CFDictionaryRef>(state), CFSTR("level"))),
                         kCFNumberIntType, &percent);
        Globals().SetParameter(0, static_cast<float>(percent) / 100);
        return noErr;
    }

    OSStatus HandleMidiEvent(UInt8 status, UInt8, UInt8 data1, UInt8, UInt32 startFrame) override {
        unit_.midi += std::to_string(startFrame) + " " + std::to_string(data1) + ";";
        // Just note-ons are kept for an answer. The channel is passed separately, so the status
        // can be compared directly.
        if (status == 0x90) notes_.emplace_back(startFrame, data1);
        return noErr;
    }

    OSStatus RenderBus(AudioUnitRenderActionFlags&, const AudioTimeStamp& time, UInt32 bus,
                       UInt32 frames) override {
        unit_.onRender();
        // The frame counts from the start of this block; adding the sample time gives the position
        // on the host's clock, from which the host works out its own offset.
        for (const auto& [frame, note] : notes_)
            SendNote(static_cast<UInt8>(note + 12), time.mSampleTime + frame);
        // Cleared before a failure can return, so that the next bus or block does not send the
        // same notes again.
        notes_.clear();
        if (unit_.renderResult != noErr) return unit_.renderResult;
        AudioBufferList& output = GetOutput(bus).GetBufferList();
        // Silence first, for the channels that have no input to go with them.
        for (UInt32 i = 0; i < output.mNumberBuffers; ++i)
            std::fill_n(static_cast<float*>(output.mBuffers[i].mData), frames, 0.0f);
        if (NumberInputs() == 0) return noErr;

        // An output bus beyond the inputs uses the last input: with one input, bus 1 reads from 0.
        const UInt32 source = std::min(bus, NumberInputs() - 1);
        const UInt32 wanted = frames + unit_.excessFrames;
        AudioBufferList& input = input_.Get();
        input.mNumberBuffers = std::min(GetInput(source).NumberChannels(), MaxChannels);
        // Each channel has its own 4096 floats in memory_, so the frames wanted, with the excess,
        // must not be more than that. The size is in bytes, four for a sample.
        for (UInt32 i = 0; i < input.mNumberBuffers; ++i)
            input.mBuffers[i] = {1, wanted * 4, unit_.hasNoInputBuffers ? nullptr : &memory_[i * MaxFrames]};
        // Cleared, so that a silence flag found afterwards was set by the host.
        unit_.inputFlags = 0;
        unit_.input.inputProc(unit_.input.inputProcRefCon, &unit_.inputFlags, &time, source, wanted, &input);
        for (UInt32 i = 0; i < std::min(output.mNumberBuffers, input.mNumberBuffers); ++i) {
            // Read from the list again, because the host may have put in pointers of its own, and
            // must have done so where they were null.
            const auto* const samples = static_cast<const float*>(input.mBuffers[i].mData);
            std::transform(samples, samples + frames, static_cast<float*>(output.mBuffers[i].mData),
                           [gain = Globals().GetParameter(0)](float sample) { return sample * gain; });
            // The last sample asked for, which lies beyond the block when there are excess frames.
            unit_.excess = samples[wanted - 1];
        }
        return noErr;
    }

private:
    static constexpr UInt32 MaxChannels = 8;
    static constexpr UInt32 MaxFrames = 4096;

    void SendNote(UInt8 note, double sampleTime) const {
        const UInt8 data[] = {0x90, note, 100};
        AudioTimeStamp time{};
        time.mSampleTime = sampleTime;
        // The position counts only with this flag. The packet itself has time 0, so the time stamp
        // alone says when the note is.
        time.mFlags = kAudioTimeStampSampleTimeValid;
        MIDIPacketList packets;
        MIDIPacketListAdd(&packets, sizeof packets, MIDIPacketListInit(&packets), 0, sizeof data, data);
        unit_.midiOutput.midiOutputCallback(unit_.midiOutput.userData, &time, 0, &packets);
    }

    CTestUnit& unit_;
    std::vector<TReleased<CFStringRef>> names_;
    std::vector<std::pair<UInt32, UInt8>> notes_;
    CAUBufferList input_{MaxChannels};
    std::vector<float> memory_ = std::vector<float>(MaxChannels * MaxFrames);
};

} // namespace

CInstalledUnit::CInstalledUnit(CTestUnit& unit, const char* name) : unit_(unit) {
    // Entered before the component can be opened. A second unit with the same subtype takes the
    // place of the first.
    GetUnits()[unit.subType] = &unit;
    const size_t length = std::strlen(name);
    // The name is a Pascal string: one byte for the length and then the characters, with no zero
    // at the end. "Test" would be 4 and its four letters. So a name may have at most 255
    // characters.
    const Handle text = NewHandle(static_cast<SInt32>(length) + 1);
    **text = static_cast<char>(length);
    std::copy_n(name, length, *text + 1);
    ComponentDescription description = {unit.type, unit.subType, FourCC("Make"), 0, 0};
    component_ = RegisterComponent(&description, &DispatchComponentRequest<CUnit>, 0, text, nullptr, nullptr);
    DisposeHandle(text);
}

} // namespace Brisk::Audio::AUHost
