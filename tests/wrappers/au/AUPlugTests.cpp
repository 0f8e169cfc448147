/*
 * Drives the Audio Unit wrapper CAUPlug with the calls a host makes and checks its properties,
 * parameters, state, rendering, MIDI and threads. Host() builds a plug-in around a test filter and
 * a listening GUI; a test then acts as the host through AuHost, as the user through gui_ and as
 * the sound engine through filter_. A further call of Host() ends the instance before it, so a
 * state carried over must come from a saved property list. Rendering needs Start() first, and
 * events, changes and MIDI gather in the host until a Take call fetches them.
 */
#include "wrappers/au/AUPlug.h"

#include "sdk/au/ComponentEntryPoint.h"
#include "tests/audio/plugin/WrappedFilter.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/Program.h"
#include "tests/support/UserFolders.h"
#include "tests/support/auhost/AuHost.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>
#include <numeric>
#include <optional>
#include <thread>

namespace BriskExt::AUPlugin {
namespace {

using namespace Brisk::Audio;
using CFilter = DSP::CWrappedFilter;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// The tests that look for this value render ramps of 8 frames, which hold 1 to 8 and 1001 to 1008,
// so no real sample can be mistaken for it.
constexpr float Unwritten = 99;

// A host with a plug-in around the filter, and with the GUI through which the user moves parameters.
class CAUPlugTest : public testing::Test {
protected:
    // The order matters. The old plug-in goes first, as it owns the old filter and GUI. The new
    // pointers must all be set before emplace, because building the plug-in calls MakeInfo, which
    // reads them through current_. The optional reuses its storage, so a reference from an earlier
    // call now names the new instance.
    AuHost& Host(CFilter* filter = new CFilter, OSType type = AuHost::FourCC("aumf")) {
        host_.reset();
        filter_ = filter;
        gui_ = new Plugin::CListeningGUI;
        current_ = this;
        return host_.emplace(&DispatchComponentRequest<CPlug>, type);
    }
    // The parameters as the user's side sees them, in their own units. The gain runs to 2 here,
    // while the host sees 0 to 1: 0.5 here is 0.25 there. Valid only after Host().
    Plugin::IInputParams& UserParams() { return *gui_->connections.inputParams; }

    CUserFolders user_;
    // Owned by the plug-in.
    CFilter* filter_ = nullptr;
    Plugin::CListeningGUI* gui_ = nullptr;
    // Declared after user_, so the plug-in ends while the user folders still exist.
    std::optional<AuHost> host_;

private:
    // The component entry point makes a plug-in from nothing but its AudioUnit, so the filter and
    // the GUI cannot be arguments. MakeInfo fetches them from the current test instead.
    class CPlug : public CAUPlug {
    public:
        explicit CPlug(AudioUnit instance) : CAUPlug(instance, &MakeInfo) {}
    };
    static Plugin::CAudioPluginCreationInfo MakeInfo() {
        Plugin::CAudioPluginCreationInfo info;
        info.filter = current_->filter_;
        info.gui = current_->gui_;
        return info;
    }
    // Static because MakeInfo is passed as a plain function and has no test object of its own.
    // Host() sets it anew before each plug-in is built.
    static inline CAUPlugTest* current_ = nullptr;
};
using AUPlug = CAUPlugTest;
using AUPlugThreads = CAUPlugTest;

// Channel i counts up from 1 + 1000 * i, so sample 3 is 4 in the first channel and 1004 in the
// second. No sample is zero, which keeps a ramp apart from silence.
AuHost::Audio Ramp(size_t channels, size_t frames) {
    AuHost::Audio audio(channels, std::vector<float>(frames));
    for (size_t i = 0; i < channels; ++i)
        std::iota(audio[i].begin(), audio[i].end(), 1.0f + 1000.0f * static_cast<float>(i));
    return audio;
}

// Keeps the order of the events and drops those of other parameters, so a test can compare a whole
// gesture at once.
std::vector<int> GetTypes(const std::vector<AudioUnitEvent>& events, UInt32 id) {
    std::vector<int> types;
    for (const AudioUnitEvent& event : events)
        if (event.mArgument.mParameter.mParameterID == id)
            types.push_back(static_cast<int>(event.mEventType));
    return types;
}

TEST(AUVersion, HasAByteForEachField) {
    // The two digits after the dot in 3.15 become two fields, 1 and 5, and those in 3.05 become 0
    // and 5. The major number stays whole, so 12 gives 0x0C, and a fourth field is dropped.
    const std::pair<const char*, UInt32> cases[] = {{"3.0.1", 0x030001},   {"3.15", 0x030105},
                                                    {"3.05", 0x030005},    {"12", 0x0C0000},
                                                    {"1.2.3.4", 0x010203}, {"", 0}};
    for (const auto& [text, version] : cases)
        EXPECT_EQ(GetAUVersion(text), version) << text;
}

TEST_F(AUPlug, DescribesItsParameters) {
    const AuHost& host = Host();
    // A value passed along is only put into words, not set: 0.75 of a range up to 2 reads 1.50,
    // and the table below still finds the gain at 1.00.
    const float threeQuarters = 0.75f;
    EXPECT_EQ(host.GetParameterText(1, &threeQuarters), "1.50");
    const struct {
        UInt32 id;
        const char *name, *text;
        UInt32 unit;
        float initial;
    } cases[] = {{0, "Bypass", "Off", 2, 0},
                 {1, "Gain", "1.00", 26, 0.5f},
                 {2, "OUT:A name that is far too long", "0.00 dB", 26, 0}};
    for (const auto& [id, name, text, unit, initial] : cases) {
        EXPECT_EQ(host.GetParameterName(id), name);
        EXPECT_EQ(host.GetParameterText(id), text);
        AudioUnitParameterInfo info{};
        ASSERT_EQ(host.GetProperty(kAudioUnitProperty_ParameterInfo, info, kAudioUnitScope_Global, id), 0);
        // All three parameters have the same flags, the output one included.
        EXPECT_EQ(info.flags, 0x42A00000 | 0x20000000 | 0x80000000 | 0x08000010);
        EXPECT_STREQ(info.name, name);
        EXPECT_EQ(info.unit, unit);
        EXPECT_EQ(info.maxValue, 1);
        EXPECT_EQ(info.defaultValue, initial);
        // Whoever asks for the info releases its strings. A unit name need not be there.
        CFRelease(info.cfNameString);
        if (info.unitName) CFRelease(info.unitName);
    }
    AudioUnitParameterInfo beyond{};
    // The IDs run from 0 to 2, so 3 is the first that does not exist.
    EXPECT_EQ(host.GetProperty(kAudioUnitProperty_ParameterInfo, beyond, kAudioUnitScope_Global, 3),
              kAudioUnitErr_InvalidParameter);
}

TEST_F(AUPlug, CutsLongNamesOnlyInTheOldField) {
    // Static because a member function of a local class cannot use the automatic variables of the
    // function around it.
    static const std::string name(60, 'x');
    struct CNamed : CFilter {
        // The filter's own first parameter. The host knows it as number 1, since Bypass takes
        // number 0.
        CNamed() { inputParams_.GetAt(0).SetName(name.c_str()); }
    };
    const AuHost& host = Host(new CNamed);
    AudioUnitParameterInfo info{};
    host.GetProperty(kAudioUnitProperty_ParameterInfo, info, kAudioUnitScope_Global, 1);
    // The old field is an array of 52 characters, so 51 and the closing zero fit. The full 60 must
    // still come through the other way of asking.
    EXPECT_EQ(info.name, name.substr(0, 51));
    EXPECT_EQ(host.GetParameterName(1), name);
    CFRelease(info.cfNameString);
    CFRelease(info.unitName);
}

TEST_F(AUPlug, ReadsTypedValues) {
    const AuHost& host = Host();
    // Text that is no number, or no text at all, is a bad value, while an unknown parameter is a
    // bad element, unlike in the parameter info, where the same ID 3 gives InvalidParameter. A
    // question that fails leaves its outValue at 0.
    const struct {
        UInt32 id;
        const char* text;
        OSStatus status;
        float value;
    } cases[] = {{1, "1.5", 0, 0.75f},
                 {1, "no number", kAudioUnitErr_InvalidPropertyValue, 0},
                 {1, nullptr, kAudioUnitErr_InvalidPropertyValue, 0},
                 {3, "1", kAudioUnitErr_InvalidElement, 0}};
    for (const auto& [id, text, status, value] : cases) {
        const Brisk::TReleased<CFStringRef> typed(
            text ? CFStringCreateWithCString(nullptr, text, kCFStringEncodingUTF8) : nullptr);
        AudioUnitParameterValueFromString question = {id, typed.get(), 0};
        EXPECT_EQ(host.GetProperty(kAudioUnitProperty_ParameterValueFromString, question), status);
        EXPECT_EQ(question.outValue, value);
    }
}

TEST_F(AUPlug, TheHostRecordsWhatTheUserDoes) {
    AuHost& host = Host();
    auto& gain = UserParams().GetAt(1);
    // Outside a gesture the host can read the new value but gets no event to record.
    gain.SetValue(0.5);
    EXPECT_THAT(host.TakeEvents(), IsEmpty());
    EXPECT_EQ(host.GetParameter(1), 0.25f);

    // The second begin adds no event, and one end is enough to close the gesture. Captures are
    // thus not counted.
    gain.BeginCapture();
    gain.BeginCapture();
    gain.SetValue(1.3);
    gain.EndCapture();
    EXPECT_THAT(GetTypes(host.TakeEvents(), 1),
                ElementsAre(kAudioUnitEvent_BeginParameterChangeGesture, kAudioUnitEvent_ParameterValueChange,
                            kAudioUnitEvent_EndParameterChangeGesture));
    // The host's number has fewer digits than the user's.
    host.SetParameter(1, host.GetParameter(1));
    // 1.3 is 0.65 to the host, which a float holds only roughly. Turned back into the user's units
    // it would differ from the double 1.3, so a value equal to the one the host already reads must
    // not be written.
    EXPECT_EQ(gain.GetValue(), 1.3);
    // The NaN comes first: it must neither become the value nor keep the 0.25 after it from
    // counting.
    for (const float value : {std::nanf(""), 0.25f})
        host.SetParameter(1, value);
    EXPECT_EQ(gain.GetValue(), 0.5);
    EXPECT_EQ(AudioUnitSetParameter(host.Get(), 3, kAudioUnitScope_Global, 0, 1, 0),
              kAudioUnitErr_InvalidParameter);
}

// The host's switch, its parameter and the user's button show and do the same.
TEST_F(AUPlug, HasOneBypass) {
    AuHost& host = Host();
    host.Start();
    // At full gain the filter doubles its input, so sample 3 of the first channel is 8, or 4 when
    // bypassed. The initial gain of 1 would leave the sound alone and hide the difference.
    host.SetParameter(1, 1);
    const AuHost::Audio input = Ramp(2, 64);
    // The property starts as 2, which is neither on nor off, so a read that writes nothing is
    // noticed. TakeChanges must give exactly one entry, so each switch is told once, whichever
    // side it came from.
    const auto expect = [&](bool bypassed) {
        UInt32 property = 2;
        host.GetProperty(kAudioUnitProperty_BypassEffect, property);
        EXPECT_EQ(property, bypassed);
        EXPECT_EQ(host.GetParameter(0) > 0.5f, bypassed);
        EXPECT_EQ(UserParams().GetAt(0).GetValue() > 0.5, bypassed);
        EXPECT_EQ(host.Process(input)[0][3] == input[0][3], bypassed);
        EXPECT_THAT(host.TakeChanges(), ElementsAre(kAudioUnitProperty_BypassEffect));
    };
    host.SetProperty(kAudioUnitProperty_BypassEffect, UInt32{1});
    expect(true);
    UserParams().GetAt(0).SetValue(0);
    expect(false);
    // A host may set a switch to something between 0 and 1. 0.6 is above one half and counts as
    // on.
    host.SetParameter(0, 0.6f);
    expect(true);
    host.SetProperty(kAudioUnitProperty_BypassEffect, UInt32{0});
    expect(false);
}

// A pedal that switches the other way round does not turn the host's switch around.
TEST_F(AUPlug, HasOneBypassForAnyController) {
    AuHost& host = Host();
    auto& range = gui_->connections.midiController->GetInputCCSettings().GetAt(0);
    // With 1 as minimum and 0 as maximum, a value mapped through the controller's range comes out
    // reversed. The host's switch must therefore go by the parameter itself, where 1 stays
    // bypassed.
    range.SetMin(1);
    range.SetMax(0);
    host.Start();
    host.SetParameter(1, 1);
    const AuHost::Audio input = Ramp(2, 64);
    for (const bool bypassed : {true, false}) {
        host.SetProperty(kAudioUnitProperty_BypassEffect, UInt32{bypassed});
        UInt32 property = 2;
        host.GetProperty(kAudioUnitProperty_BypassEffect, property);
        EXPECT_EQ(property, bypassed);
        EXPECT_EQ(UserParams().GetAt(0).GetValue(), bypassed);
        EXPECT_EQ(host.Process(input)[0][3] == input[0][3], bypassed);
    }
}

// Hosts write back what they read.
TEST_F(AUPlug, AStateWithOtherControllersKeepsItsValues) {
    AuHost& host = Host();
    // So that the settings are in the state.
    gui_->connections.midiInputDefault->SetValue(false);
    // Halves the range through which the host sees the gain, from 2 to 1.
    gui_->connections.midiController->GetInputCCSettings().GetAt(1).SetMax(1);
    const AuHost::PropertyList state = host.GetState();

    AuHost& other = Host();
    EXPECT_EQ(other.GetParameter(1), 0.5f);
    EXPECT_EQ(other.SetState(state), 0);
    // The gain is still 1, but the range that came with the state ends at 1 instead of 2, so the
    // host now reads 1 where it read 0.5.
    EXPECT_EQ(other.GetParameter(1), 1);
    // Reading and writing must use the same range. With the old one on the way back, the gain
    // would jump from 1 to 2.
    other.SetParameter(1, other.GetParameter(1));
    EXPECT_EQ(UserParams().GetAt(1).GetValue(), 1);
}

TEST_F(AUPlug, FollowsTheHostsRamps) {
    AuHost& host = Host();
    host.Start();
    const auto schedule = [&](AudioUnitParameterID id, SInt32 start) {
        AudioUnitParameterEvent event = {kAudioUnitScope_Global, 0, id, kParameterEvent_Ramped, {}};
        // A ramp from 0 to 1 over 128 frames. Its start counts from the beginning of the next
        // block and may be negative for a ramp already under way.
        event.eventValues.ramp = {start, 128, 0, 1};
        return AudioUnitScheduleParameters(host.Get(), &event, 1);
    };
    // After a block of 64 frames the parameter has the ramp's value at the block's end: (64 - 0) /
    // 128 = 0.5, (64 + 64) / 128 = 1 and (64 - 32) / 128 = 0.25.
    for (const auto& [start, value] : {std::pair(0, 0.5f), std::pair(-64, 1.0f), std::pair(32, 0.25f)}) {
        EXPECT_EQ(schedule(1, start), 0);
        host.Process(Ramp(2, 64));
        EXPECT_EQ(host.GetParameter(1), value);
        EXPECT_EQ(UserParams().GetAt(1).GetValue(), 2 * value);
    }
    EXPECT_EQ(schedule(3, 0), kAudioUnitErr_InvalidParameter);
    // An immediate event needs no block: the value can be read as soon as it is scheduled.
    AudioUnitParameterEvent now = {kAudioUnitScope_Global, 0, 1, kParameterEvent_Immediate, {}};
    now.eventValues.immediate = {0, 0.75f};
    EXPECT_EQ(AudioUnitScheduleParameters(host.Get(), &now, 1), 0);
    EXPECT_EQ(host.GetParameter(1), 0.75f);
}

TEST_F(AUPlug, TheHostLearnsWhatElseThereIsToSave) {
    AuHost& host = Host();
    host.Start();
    // Drops what has gathered so far, so only the change of the string is seen next.
    host.TakeChanges();
    // Taken before the string changes, so setting it later really changes something, and yet
    // ClassInfo may be told only once.
    const AuHost::PropertyList state = host.GetState();
    gui_->connections.inputStrings->GetAt(0).SetValue("new");
    EXPECT_THAT(host.TakeChanges(), ElementsAre(kAudioUnitProperty_ClassInfo));
    // That the host sets it is told once, as with any property.
    EXPECT_EQ(host.SetState(state), 0);
    EXPECT_THAT(host.TakeChanges(),
                ElementsAre(kAudioUnitProperty_PresentPreset, kAudioUnitProperty_ClassInfo));
}

TEST_F(AUPlug, TheStateMovesBetweenInstances) {
    AuHost& host = Host();
    host.SetParameter(0, 1);
    host.SetParameter(1, 0.3f);
    // A value of the GUI's own, to show that the state holds more than parameters.
    gui_->value = 7;
    const AuHost::PropertyList state = host.GetState();
    const auto dictionary = static_cast<CFDictionaryRef>(state.get());
    const auto* const data =
        static_cast<CFDataRef>(CFDictionaryGetValue(dictionary, CFSTR("PLV_PluginState")));
    ASSERT_TRUE(data);
    const std::string document(reinterpret_cast<const char*>(CFDataGetBytePtr(data)),
                               static_cast<size_t>(CFDataGetLength(data)));
    // The first zero byte is also the last byte, so the document is one text with a closing zero
    // and none inside.
    EXPECT_EQ(document.find('\0'), document.size() - 1);

    // The first plug-in ends here, and gui_ now points to a new GUI. The 7 found below can only
    // have come from the state.
    AuHost& other = Host();
    EXPECT_EQ(other.SetState(state), 0);
    EXPECT_EQ(other.GetParameter(0), 1);
    EXPECT_EQ(other.GetParameter(1), 0.3f);
    EXPECT_EQ(gui_->value, 7);

    // What is missing or damaged changes nothing, and is no reason for the host to give up a song.
    const auto setDocument = [&](CFTypeRef value) {
        const Brisk::TReleased<CFTypeRef> owned(value);
        // Each case changes a deep copy, so the good state stays whole for the next one.
        const AuHost::PropertyList copy(
            CFPropertyListCreateDeepCopy(nullptr, state.get(), kCFPropertyListImmutable));
        const auto changed = static_cast<CFMutableDictionaryRef>(const_cast<void*>(copy.get()));
        CFDictionarySetValue(changed, CFSTR("PLV_PluginState"), value);
        return other.SetState(copy);
    };
    // Unlike the 0.3 in the state, so even a document that is loaded in part would show.
    other.SetParameter(1, 0.8f);
    const auto* const bytes = reinterpret_cast<const UInt8*>(document.data());
    const auto length = static_cast<CFIndex>(document.size());
    const int number = 5;
    // Half a document, an empty one and a number in place of data all count as success to the host
    // and leave the gain at 0.8.
    EXPECT_EQ(setDocument(CFDataCreate(nullptr, bytes, length / 2)), 0);
    EXPECT_EQ(setDocument(CFDataCreate(nullptr, bytes, 0)), 0);
    EXPECT_EQ(setDocument(CFNumberCreate(nullptr, kCFNumberIntType, &number)), 0);
    EXPECT_EQ(other.GetParameter(1), 0.8f);
    // Without its closing zero.
    EXPECT_EQ(setDocument(CFDataCreate(nullptr, bytes, length - 1)), 0);
    EXPECT_EQ(other.GetParameter(1), 0.3f);

    // The state was saved by a plug-in of type aumf, and one of type aumu refuses it. Unlike a
    // damaged document, a state of another type, or none at all, is reported as an error.
    const AuHost& instrument = Host(new CFilter, AuHost::FourCC("aumu"));
    EXPECT_EQ(instrument.SetState(state), kAudioUnitErr_InvalidPropertyValue);
    EXPECT_EQ(instrument.SetState(nullptr), kAudioUnitErr_InvalidPropertyValue);
}

TEST_F(AUPlug, ProcessesWhatTheHostGives) {
    // The same checks with one buffer per channel and with all channels in one buffer.
    for (const bool interleaved : {false, true}) {
        AuHost& host = Host();
        host.SetParameter(1, 1);
        ASSERT_EQ(host.Start(2, 2, 64, 44100, interleaved), 0);
        const AuHost::Audio input = Ramp(2, 64);
        const AuHost::Audio output = host.Process(input);
        for (size_t channel = 0; channel < 2; ++channel)
            EXPECT_EQ(output[channel][3], 2 * input[channel][3]);
        EXPECT_EQ(host.flags & kAudioUnitRenderAction_OutputIsSilence, 0u);

        // A level of 1e-11 counts as silence: the output is exactly zero and the filter is not run
        // at all, so its counter stands still.
        const int runs = filter_->runs;
        EXPECT_THAT(host.Process({std::vector<float>(64, 1e-11f), std::vector<float>(64)}), Each(Each(0)));
        EXPECT_EQ(filter_->runs, runs);
        // An input that fails, or is said to be silent, is silence.
        host.inputResult = -1;
        EXPECT_THAT(host.Process(input), Each(Each(0)));
        host.inputResult = 0;
        host.inputFlags = kAudioUnitRenderAction_OutputIsSilence;
        EXPECT_THAT(host.Process(AuHost::Audio(2, std::vector<float>(64))), Each(Each(0)));
        EXPECT_EQ(host.result, 0);
    }
}

TEST_F(AUPlug, RunsWithoutAnInput) {
    AuHost& host = Host();
    // An empty callback struct takes the input away. Rendering must still succeed and give
    // silence.
    host.SetProperty(kAudioUnitProperty_SetRenderCallback, AURenderCallbackStruct{}, kAudioUnitScope_Input);
    host.Start();
    EXPECT_THAT(host.Process(Ramp(2, 8)), Each(Each(0)));
    EXPECT_EQ(host.result, 0);
}

TEST_F(AUPlug, AgreesOnChannels) {
    const struct {
        UInt32 inputs, outputs;
        OSStatus status;
    } cases[] = {{1, 2, 0},
                 {2, 2, 0},
                 {2, 1, kAudioUnitErr_FormatNotSupported},
                 {6, 2, kAudioUnitErr_FormatNotSupported}};
    for (const auto& [inputs, outputs, status] : cases) {
        AuHost& host = Host();
        EXPECT_EQ(host.Start(inputs, outputs), status) << inputs;
        if (status != 0) continue;
        // The filter must have been switched to the layout the host asked for, not just be fed
        // fewer channels.
        EXPECT_EQ(filter_->GetCurrentIOConfiguration().GetInputs().GetCount(), static_cast<int32_t>(inputs));
        const AuHost::Audio output = host.Process(Ramp(inputs, 8));
        ASSERT_THAT(output, SizeIs(2));
        // One input has no room for two outputs.
        EXPECT_THAT(output, Each(Each(testing::Ne(Unwritten))));
        // The initial gain of 1 lets the first channel through unchanged, with one input as with
        // two.
        EXPECT_EQ(output[0], Ramp(1, 8)[0]);
        AudioStreamBasicDescription format{};
        host.GetProperty(kAudioUnitProperty_StreamFormat, format, kAudioUnitScope_Output);
        // Once started, the formats are fixed: even the one already in use cannot be set.
        EXPECT_EQ(host.SetProperty(kAudioUnitProperty_StreamFormat, format, kAudioUnitScope_Output),
                  kAudioUnitErr_PropertyNotWritable);
    }
    // The sides fit, but not together.
    AuHost& host = Host(new CFilter({{1, 1, "Mono"}, {2, 2, "Stereo"}}));
    EXPECT_EQ(host.Start(1, 2), kAudioUnitErr_FormatNotSupported);
    // A start that was refused does no lasting harm, and the same instance can start with a layout
    // it has.
    EXPECT_EQ(host.Start(1, 1), 0);
}

TEST_F(AUPlug, TakesTheSampleRateOfABus) {
    const AuHost& host = Host();
    // The rate set alone must also turn up in the stream format of the same bus, whose two
    // channels stay as they were.
    EXPECT_EQ(host.SetProperty(kAudioUnitProperty_SampleRate, Float64{96000}, kAudioUnitScope_Output), 0);
    Float64 rate = 0;
    EXPECT_EQ(host.GetProperty(kAudioUnitProperty_SampleRate, rate, kAudioUnitScope_Output), 0);
    EXPECT_EQ(rate, 96000);
    AudioStreamBasicDescription format{};
    EXPECT_EQ(host.GetProperty(kAudioUnitProperty_StreamFormat, format, kAudioUnitScope_Output), 0);
    EXPECT_EQ(format.mSampleRate, 96000);
    EXPECT_EQ(format.mChannelsPerFrame, 2u);
}

TEST_F(AUPlug, ListsItsLayouts) {
    const auto list = [&](CFilter* filter, const char(&type)[5]) {
        AUChannelInfo infos[8] = {};
        const AuHost& host = Host(filter, AuHost::FourCC(type));
        // The size of the property tells how many layouts there are. The array has room for eight.
        const UInt32 size = host.GetPropertySize(kAudioUnitProperty_SupportedNumChannels);
        host.GetProperty(kAudioUnitProperty_SupportedNumChannels, infos);
        std::vector<std::pair<int, int>> result;
        for (UInt32 i = 0; i < size / sizeof *infos; ++i)
            result.emplace_back(infos[i].inChannels, infos[i].outChannels);
        return result;
    };
    const auto stereo = std::pair(2, 2);
    EXPECT_THAT(list(new CFilter, "aumf"), ElementsAre(std::pair(1, 2), stereo));
    EXPECT_THAT(list(new CFilter({{2, 2, "Stereo"}}), "aufx"), ElementsAre(stereo));
    // An effect must have an input for the host to use, so a layout without one is offered with
    // two inputs and two outputs.
    EXPECT_THAT(list(new CFilter({{0, 2, "Generator"}}), "aufx"), ElementsAre(stereo));
    // An instrument lists no layouts.
    EXPECT_THAT(list(new CFilter({{2, 2, "Stereo"}}), "aumu"), IsEmpty());
}

// A filter with two outputs of two channels.
CFilter* MakeTwoBusFilter() {
    // Four output channels in all: Main takes two from channel 0 and Aux two from channel 2.
    DSP::CIOConfiguration two(2, 4, "Two");
    two.GetOutputBuses().SetSize(2);
    two.GetOutputBuses().GetAt(0) = DSP::CBusInfo("Main", 0, 2);
    two.GetOutputBuses().GetAt(1) = DSP::CBusInfo("Aux", 2, 2);
    return new CFilter({{2, 2, "One"}, two});
}

TEST_F(AUPlug, RunsOnceForAllOutputs) {
    AuHost& host = Host(MakeTwoBusFilter());
    ASSERT_EQ(host.Start(), 0);
    const auto getName = [&](UInt32 bus) {
        CFStringRef name = nullptr;
        host.GetProperty(kAudioUnitProperty_ElementName, name, kAudioUnitScope_Output, bus);
        char text[20] = "";
        CFStringGetCString(name, text, sizeof text, kCFStringEncodingUTF8);
        // The host gets its own reference to the name, so it is released once the text has been
        // copied.
        CFRelease(name);
        return std::string(text);
    };
    EXPECT_EQ(getName(0), "Main");
    EXPECT_EQ(getName(1), "Aux");
    const int runs = filter_->runs;
    // A host asks for each output in turn. The second request is for the same block and must be
    // served from the run made for the first, so two calls add one run.
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
    EXPECT_THAT(host.Process(Ramp(2, 8), 1), Each(Each(testing::Ne(Unwritten))));
    EXPECT_EQ(filter_->runs, runs + 1);
    EXPECT_EQ(host.flags, 0u);
}

TEST_F(AUPlug, AnOutputBeyondTheLayoutIsSilent) {
    // Here the two buses share the two channels, so the main output would have only one. The host
    // wants two, which only layout One gives, and One has nothing for a second output.
    DSP::CIOConfiguration two(2, 2, "Two");
    two.GetOutputBuses().SetSize(2);
    two.GetOutputBuses().GetAt(0) = DSP::CBusInfo("Left", 0, 1);
    two.GetOutputBuses().GetAt(1) = DSP::CBusInfo("Right", 1, 1);
    AuHost& host = Host(new CFilter({{2, 2, "One"}, two}));
    ASSERT_EQ(host.Start(), 0);
    host.Process(Ramp(2, 8));
    EXPECT_THAT(host.Process(Ramp(2, 8), 1), Each(Each(0)));
    EXPECT_EQ(host.flags, kAudioUnitRenderAction_OutputIsSilence);
    // The flag is still there when the host gives the next input.
    EXPECT_EQ(host.Process(Ramp(2, 8))[0], Ramp(1, 8)[0]);

    // A plug-in of type aumi handles MIDI and has no sound to give, so its output is cleared and
    // flagged as silent.
    AuHost& processor = Host(new CFilter, AuHost::FourCC("aumi"));
    ASSERT_EQ(processor.Start(), 0);
    EXPECT_THAT(processor.Process(Ramp(2, 8)), Each(Each(0)));
    EXPECT_EQ(processor.flags, kAudioUnitRenderAction_OutputIsSilence);
}

TEST_F(AUPlug, TellsTheFilterTheTime) {
    AuHost& host = Host();
    host.Start();
    host.time.tempo = 90;
    host.time.beat = 5;
    // The filter wants whole numbers: 2.5 is rounded to 3 below, and sample 44099.6 to 44100. The
    // time in seconds is still worked out from the unrounded position.
    host.time.numerator = 2.5f;
    host.time.cycleStart = 8;
    host.time.cycleEnd = 16;
    host.time.sample = 44099.6;
    host.time.playing = true;
    filter_->onTransport = [&](const DSP::ITransportInfo* transport) {
        // Everything is asked twice in one block, yet the count of questions after it must be one
        // each. The answers are kept for the length of a block.
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(transport->GetTempo(), 90);
            EXPECT_EQ(transport->GetPPQPosition(), 5);
            EXPECT_EQ(transport->GetTimeSigNumerator(), 3);
            EXPECT_EQ(transport->GetTimeSigDenominator(), 4);
            EXPECT_EQ(transport->GetBarStartPPQ(), 4);
            EXPECT_EQ(transport->GetLoopStartPPQ(), 8);
            EXPECT_EQ(transport->GetLoopEndPPQ(), 16);
            EXPECT_EQ(transport->GetSamplePosition(), 44100);
            EXPECT_EQ(transport->GetTimeInSeconds(), 44099.6 / 44100);
            EXPECT_TRUE(transport->IsPlaying());
            EXPECT_TRUE(transport->IsLooping());
            EXPECT_FALSE(transport->IsRecording());
            EXPECT_FALSE(transport->IsOffline());
            EXPECT_EQ(transport->GetSMPTEFrameRate(), 0);
        }
    };
    host.Process(Ramp(2, 8));
    EXPECT_THAT(host.time.questions, Each(1));

    // The host has no answer, and renders to a file.
    host.time.tempo = 0;
    EXPECT_EQ(host.SetProperty(kAudioUnitProperty_OfflineRender, UInt32{1}), 0);
    filter_->onTransport = [](const DSP::ITransportInfo* transport) {
        // The beat is still set to 5, so the 0 shows that a host without an answer gives the
        // filter neither its old beat nor a stray one.
        EXPECT_EQ(transport->GetPPQPosition(), 0);
        EXPECT_TRUE(transport->IsOffline());
    };
    host.Process(Ramp(2, 8));

    // An older host has fewer functions.
    host.time.tempo = 90;
    // Passes a single pointer instead of the whole struct of callbacks. The functions beyond the
    // given size must count as missing. The check set above still applies: the position stays 0
    // although the tempo is back.
    void* const user = &host;
    EXPECT_EQ(host.SetProperty(kAudioUnitProperty_HostCallbacks, user), 0);
    host.Process(Ramp(2, 8));

    // 24, 25, 30 drop, 30, 29.97, 29.97 drop, 60, 59.94, both with drop, 50, 23.98 and none.
    const int32_t rates[] = {1, 2, 6, 5, 3, 4, 10, 9, 10, 9, 0, 7, 0};
    host.stamp.mFlags = kAudioTimeStampSMPTETimeValid;
    // 20 of 80 subframes make an offset of 0.25. Divided as integers they would give 0.
    host.stamp.mSMPTETime.mSubframes = 20;
    host.stamp.mSMPTETime.mSubframeDivisor = 80;
    for (UInt32 type = 0; type < std::size(rates); ++type) {
        host.stamp.mSMPTETime.mType = type;
        filter_->onTransport = [&](const DSP::ITransportInfo* transport) {
            EXPECT_EQ(transport->GetSMPTEFrameRate(), rates[type]) << type;
            EXPECT_EQ(transport->GetSMPTEOffset(), 0.25);
        };
        host.Process(Ramp(2, 8));
    }
}

TEST_F(AUPlug, PassesMIDIThroughTheFilter) {
    AuHost& host = Host();
    host.Start();
    // A note for the third channel, 17 frames into the next block.
    host.SendMIDI(0x92, 60, 100, 17);
    host.Process(Ramp(2, 32));
    const auto sent = host.TakeMIDI();
    ASSERT_THAT(sent, SizeIs(1));
    EXPECT_THAT(sent[0].data, ElementsAre(0x92, 60, 100));
    // The offset within the block comes back as a time on the host's clock.
    EXPECT_EQ(sent[0].time, host.stamp.mSampleTime + 17);

    // A message belongs to one block and is not sent again with the next.
    host.Process(Ramp(2, 32));
    EXPECT_THAT(host.TakeMIDI(), IsEmpty());
    for (int i = 0; i < 3000; ++i)
        host.SendMIDI(0x90, 60, 100);
    host.Process(Ramp(2, 32));
    // There is room for 2048 messages in a block. Of the 3000 sent, the rest is dropped and the
    // block still renders.
    EXPECT_THAT(host.TakeMIDI(), SizeIs(2048));
}

TEST_F(AUPlug, ControllersMoveParametersAndOutputsMoveControllers) {
    AuHost& host = Host();
    Plugin::IMIDIController& midi = *gui_->connections.midiController;
    // Index 1 on the input side is the gain, and index 0 on the output side is the filter's level,
    // which the host knows as parameter 2.
    midi.GetInputCCSettings().GetAt(1).SetMIDIEnabled(true);
    midi.GetOutputCCSettings().GetAt(0).SetMIDIEnabled(true);
    const auto number = static_cast<UInt8>(midi.GetInputCCSettings().GetAt(1).GetNumber());
    filter_->level.SetValue(0, 1);
    host.Start();
    host.TakeEvents();
    host.Process(Ramp(2, 32));
    const auto sent = host.TakeMIDI();
    ASSERT_THAT(sent, SizeIs(1));
    EXPECT_EQ(sent[0].data[2], 127);
    EXPECT_EQ(host.GetParameter(2), 1);
    // A level that the filter moves can be read, but gives no event, since the host would
    // otherwise record it as the user's doing.
    EXPECT_THAT(host.TakeEvents(), IsEmpty());

    // No block is rendered between the message and the check, so the controller moves the
    // parameter at once.
    host.SendMIDI(0xB0, number, 127);
    EXPECT_EQ(host.GetParameter(1), 1);
    EXPECT_EQ(midi.GetLastCCMessage().GetNumber(), number);
}

TEST_F(AUPlug, ReportsLatencyAndTail) {
    AuHost& host = Host();
    // At 1000 samples a second a frame is a millisecond: a tail of 300 frames is 0.3 seconds, and
    // a latency of 100 is 0.1.
    ASSERT_EQ(host.Start(2, 2, 64, 1000), 0);
    const auto getSeconds = [&](AudioUnitPropertyID id) {
        Float64 seconds = -1;
        host.GetProperty(id, seconds);
        return seconds;
    };
    // A tail of -1 frames is reported as 86401 seconds, one more than a day has, and not as a
    // negative time.
    for (const auto& [frames, seconds] : {std::pair(0, 0.0), std::pair(-1, 86401.0), std::pair(300, 0.3)}) {
        filter_->SetTail(frames);
        host.Process(Ramp(2, 8));
        EXPECT_EQ(getSeconds(kAudioUnitProperty_TailTime), seconds);
    }
    EXPECT_EQ(getSeconds(kAudioUnitProperty_Latency), 0);
    filter_->SetLatency(100);
    for (int i = 0; i < 2; ++i)
        host.Process(Ramp(2, 8));
    // Two blocks with the new latency give one notice. The list covers the tails set above as
    // well, and they have added none.
    EXPECT_THAT(host.TakeChanges(), ElementsAre(kAudioUnitProperty_Latency));
    EXPECT_EQ(getSeconds(kAudioUnitProperty_Latency), 0.1);
}

TEST_F(AUPlug, OffersItsPropertiesAndRefusesOthers) {
    const AuHost& host = Host();
    Plugin::IPluginGUI* gui = nullptr;
    // The GUI is handed over as a bare pointer and still belongs to the plug-in.
    EXPECT_EQ(host.GetProperty(64000, gui), 0);
    EXPECT_EQ(gui, gui_);
    // This property has a size but no value: asking for its size works and reading it fails.
    EXPECT_EQ(host.GetPropertySize(1000), 4u);
    UInt32 reserved = 0;
    EXPECT_EQ(host.GetProperty(1000, reserved), kAudioUnitErr_InvalidProperty);
    EXPECT_EQ(host.GetPropertySize(64000, kAudioUnitScope_Input), 0u);

    CFArrayRef names = nullptr;
    ASSERT_EQ(host.GetProperty(kAudioUnitProperty_MIDIOutputCallbackInfo, names), 0);
    ASSERT_EQ(CFArrayGetCount(names), 1);
    char name[20] = "";
    CFStringGetCString(static_cast<CFStringRef>(CFArrayGetValueAtIndex(names, 0)), name, sizeof name,
                       kCFStringEncodingUTF8);
    EXPECT_STREQ(name, "MIDI Out");
    CFRelease(names);
    // Eight bytes are too few for a callback and its user data, so the value is refused instead of
    // being read past its end.
    EXPECT_EQ(host.SetProperty(kAudioUnitProperty_MIDIOutputCallback, UInt64{0}),
              kAudioUnitErr_InvalidParameter);
}

TEST_F(AUPlug, LoadsFactoryPresets) {
    struct CPresetFilter : CFilter {
        const DSP::ILegacyPresets& GetLegacyPresets() const override { return presets; }
        // A preset holds values in the parameter's own units. Full has the gain at 2, the end of
        // its range, which the host reads as 1.
        const double half = 0.5;
        const double full = 2;
        const DSP::CLegacyPreset list[2] = {{0, "Half", "", 1, &half}, {0, "Full", "", 1, &full}};
        const DSP::CLegacyPresets presets{2, list};
    };
    AuHost& host = Host(new CPresetFilter);
    const auto describe = [](const AUPreset& preset) {
        char name[20] = "";
        CFStringGetCString(preset.presetName, name, sizeof name, kCFStringEncodingUTF8);
        return std::to_string(preset.presetNumber) + name;
    };
    const auto getCurrent = [&] {
        AUPreset preset{};
        host.GetProperty(kAudioUnitProperty_PresentPreset, preset);
        // The name read with the preset belongs to the reader and is released when the text has
        // been made.
        const Brisk::TReleased<CFStringRef> name(preset.presetName);
        return describe(preset);
    };
    CFArrayRef presets = nullptr;
    ASSERT_EQ(host.GetProperty(kAudioUnitProperty_FactoryPresets, presets), 0);
    std::vector<std::string> names;
    for (CFIndex i = 0; i < CFArrayGetCount(presets); ++i)
        names.push_back(describe(*static_cast<const AUPreset*>(CFArrayGetValueAtIndex(presets, i))));
    EXPECT_THAT(names, ElementsAre("0Half", "1Full"));
    // Released only now, as the presets read above lie in memory reached through the array.
    CFRelease(presets);

    const auto load = [&](SInt32 number) {
        return host.SetProperty(kAudioUnitProperty_PresentPreset, AUPreset{number, nullptr});
    };
    // There are two presets, so number 2 does not exist. Refusing it leaves the current one as it
    // was.
    EXPECT_EQ(load(2), kAudioUnitErr_InvalidProperty);
    EXPECT_EQ(getCurrent(), "-1Untitled");
    EXPECT_EQ(load(1), 0);
    // The host gave only the number. The name comes from the filter's list.
    EXPECT_EQ(getCurrent(), "1Full");
    EXPECT_EQ(host.GetParameter(1), 1);
}

TEST_F(AUPlug, NothingIsThrownIntoTheHost) {
    AuHost& host = Host();
    // Takes whatever arguments the callback gets. The wrapper must catch the exception and turn it
    // into an error code, here memFullErr.
    const auto fail = [](auto...) { throw std::bad_alloc(); };
    host.Start();
    filter_->onTransport = fail;
    // Waits in the block that fails. It must not turn up in the next one.
    host.SendMIDI(0x90, 60, 100);
    host.Process(Ramp(2, 8));
    EXPECT_EQ(host.result, memFullErr);

    // What failed holds nothing up and leaves nothing over.
    filter_->onTransport = nullptr;
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
    EXPECT_THAT(host.TakeMIDI(), IsEmpty());
    // More frames than the host agreed on at the start.
    host.Process(Ramp(2, 1000));
    EXPECT_EQ(host.result, kAudioUnitErr_TooManyFramesToProcess);
    float sample = 0;
    // AudioBufferList is declared with a single buffer, so memory for two is laid out by hand: 8
    // bytes for the count and its padding, then the buffers.
    alignas(8) std::byte memory[8 + 2 * sizeof(AudioBuffer)];
    auto& small = *reinterpret_cast<AudioBufferList*>(memory);
    small.mNumberBuffers = 2;
    // Each buffer says that it has room for one sample, while eight frames are asked for. The
    // render must fail before it writes past them.
    small.mBuffers[0] = small.mBuffers[1] = {1, sizeof sample, &sample};
    EXPECT_EQ(AudioUnitRender(host.Get(), nullptr, &host.stamp, 0, 8, &small), paramErr);
    host.Stop();
    host.Process(Ramp(2, 8));
    EXPECT_EQ(host.result, kAudioUnitErr_Uninitialized);

    // The same time again is a new block after a new start.
    host.stamp.mSampleTime -= 8;
    host.Start();
    // If the time of the last block outlived the stop, this request would look like one for
    // another output of that block, and the filter would not run.
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
}

TEST_F(AUPlug, TellsOfEachBlockAndOfTheLastFailure) {
    AuHost& host = Host();
    std::vector<AudioUnitRenderActionFlags> phases;
    // A lambda without captures, as a C callback needs. The list arrives through the user data.
    const AURenderCallback remember = [](void* userData, AudioUnitRenderActionFlags* flags,
                                         const AudioTimeStamp*, UInt32, UInt32, AudioBufferList*) {
        static_cast<std::vector<AudioUnitRenderActionFlags>*>(userData)->push_back(*flags);
        return OSStatus{noErr};
    };
    AudioUnitAddRenderNotify(host.Get(), remember, &phases);
    host.Start();
    host.Process(Ramp(2, 8));
    host.Process(Ramp(2, 1000));
    constexpr auto Pre = kAudioUnitRenderAction_PreRender, Post = kAudioUnitRenderAction_PostRender;
    // The block that is too long gets both calls as well, and the second one carries the error
    // flag.
    EXPECT_THAT(phases, ElementsAre(Pre, Post, Pre, Post | kAudioUnitRenderAction_PostRenderError));
    // Reading the error also clears it, so the second read finds none.
    for (const OSStatus expected : {OSStatus{kAudioUnitErr_TooManyFramesToProcess}, OSStatus{noErr}}) {
        OSStatus error = -1;
        EXPECT_EQ(host.GetProperty(kAudioUnitProperty_LastRenderError, error), 0);
        EXPECT_EQ(error, expected);
    }
    // The callback is removed by function and user data together. The next block adds nothing to
    // the four entries.
    AudioUnitRemoveRenderNotify(host.Get(), remember, &phases);
    host.Process(Ramp(2, 8));
    EXPECT_EQ(phases.size(), 4u);

    const std::pair<SInt16, int> requests[] = {{kAudioUnitRenderSelect, 1},
                                               {kAudioUnitAddRenderNotifySelect, 1},
                                               {kMusicDeviceMIDIEventSelect, 1},
                                               {99, 0}};
    for (const auto& [request, answer] : requests)
        EXPECT_EQ(CallComponentCanDo(host.Get(), request), answer) << request;
}

TEST_F(AUPlug, TheAudioThreadAllocatesNothing) {
    AuHost& host = Host();
    // What the host itself keeps of each block would be counted as allocations too.
    host.remembers = false;
    host.Start();
    std::vector<float> samples(128, 0.5f);
    alignas(8) std::byte memory[8 + 2 * sizeof(AudioBuffer)];
    auto& buffers = *reinterpret_cast<AudioBufferList*>(memory);
    buffers.mNumberBuffers = 2;
    // Both channels lie in the one vector, the second from sample 64 on.
    for (int i = 0; i < 2; ++i)
        buffers.mBuffers[i] = {1, 64 * sizeof(float), &samples[static_cast<size_t>(64 * i)]};
    const auto render = [&](float gain) {
        host.SetParameter(1, gain);
        host.SendMIDI(0xB0, 1, 100);
        // The time must move on, or the plug-in would take the call for another output of the same
        // block and do no work.
        host.stamp.mSampleTime += 64;
        AudioUnitRender(host.Get(), nullptr, &host.stamp, 0, 64, &buffers);
    };
    // The first block comes before the watch starts, so only steady running is measured.
    render(0.1f);
    const AudioThreadWatch watch;
    for (const float gain : {0.2f, 0.3f, 0.4f})
        render(gain);
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
}

// A host's main thread may wait for its audio thread when it hears of a change.
TEST_F(AUPlugThreads, AListenerHoldsNobodyUp) {
    const AuHost& host = Host();
    const AudioUnitPropertyListenerProc onBypass = [](void* userData, AudioUnit, AudioUnitPropertyID,
                                                      AudioUnitScope, AudioUnitElement) {
        const auto& current = *static_cast<const AuHost*>(userData);
        // The listener waits for a thread that calls back into the plug-in. If the plug-in held a
        // lock while telling its listeners, that thread would wait for it and the join would never
        // return. The inner change calls the listener again with the parameter at 0, where the
        // condition ends the chain.
        if (current.GetParameter(0) > 0) std::thread([&] { current.SetParameter(0, 0); }).join();
    };
    AudioUnitAddPropertyListener(host.Get(), kAudioUnitProperty_BypassEffect, onBypass,
                                 const_cast<AuHost*>(&host));
    host.SetParameter(0, 1);
    EXPECT_EQ(host.GetParameter(0), 0);
}

TEST_F(AUPlugThreads, TheUserWorksWhileTheHostPlays) {
    struct CCounter : CFilter {
        // The counter is a plain int, used by the audio thread here and by the reset from the main
        // thread. The wrapper must therefore keep the filter's processing and its reset from
        // running at the same time.
        void DoProcess(const DSP::CProcessContext& context) override {
            ++blocks;
            CFilter::DoProcess(context);
        }
        void OnReset() override { blocks = 0; }
        int blocks = 0;
    };
    AuHost& host = Host(new CCounter);
    host.remembers = false;
    host.Start();
    std::atomic<bool> playing{true};
    std::thread audio([&] {
        const AuHost::Audio input = Ramp(2, 64);
        while (playing) {
            host.SetParameter(1, 0.25f);
            host.Process(input);
        }
    });
    auto& gain = UserParams().GetAt(1);
    // Each round mixes what a user and a host's main thread may do during playback: a gesture, the
    // bypass, saving and loading, a reset and some reading.
    for (int i = 0; i < 50; ++i) {
        gain.BeginCapture();
        gain.SetValue(i * 0.01);
        gain.EndCapture();
        host.SetProperty(kAudioUnitProperty_BypassEffect, UInt32{i % 2 != 0});
        EXPECT_EQ(host.SetState(host.GetState()), 0);
        AudioUnitReset(host.Get(), kAudioUnitScope_Global, 0);
        host.GetParameterText(1);
        Float64 latency = 0;
        host.GetProperty(kAudioUnitProperty_Latency, latency);
    }
    // The flag must fall before the join, or the loop never ends. Only EXPECT may stand between
    // the start of the thread and here: an ASSERT would leave the function, and destroying a
    // thread that is still joinable ends the process.
    playing = false;
    audio.join();
}

// On Linux this link names the file of the running program.
std::filesystem::path GetProgram() { return std::filesystem::read_symlink("/proc/self/exe"); }

TEST_F(AUPlug, HasChannelLayoutsInLive) {
    const AuHost& host = Host();
    const std::string program = GetProgram().filename().string();
    // The test runs under its own program's name, where the layouts must be missing, and again
    // from KnowsLiveByItsName under other names.
    if (program != "Live 12" && program != "live") {
        EXPECT_EQ(host.GetPropertySize(kAudioUnitProperty_AudioChannelLayout, kAudioUnitScope_Input), 0u);
        EXPECT_EQ(host.GetPropertySize(kAudioUnitProperty_SupportedChannelLayoutTags, kAudioUnitScope_Input),
                  0u);
        return;
    }
    for (const AudioUnitScope scope : {kAudioUnitScope_Input, kAudioUnitScope_Output}) {
        // Starts as 1, so that the 0 must have been written by the plug-in.
        AudioChannelLayoutTag tag = 1;
        EXPECT_EQ(host.GetProperty(kAudioUnitProperty_SupportedChannelLayoutTags, tag, scope), 0);
        EXPECT_EQ(tag, 0u);
        const auto getTag = [&] {
            AudioChannelLayout layout{};
            EXPECT_EQ(host.GetProperty(kAudioUnitProperty_AudioChannelLayout, layout, scope), 0);
            return layout.mChannelLayoutTag;
        };
        EXPECT_EQ(getTag(), kAudioChannelLayoutTag_Stereo);
        AudioChannelLayout layout{};
        // The low 16 bits of a tag hold its number of channels. This one says 2 and fits the
        // stream, while the tag for mono says 1 and is refused.
        layout.mChannelLayoutTag = kAudioChannelLayoutTag_DiscreteInOrder | 2;
        EXPECT_EQ(host.SetProperty(kAudioUnitProperty_AudioChannelLayout, layout, scope), 0);
        layout.mChannelLayoutTag = kAudioChannelLayoutTag_Mono;
        EXPECT_EQ(host.SetProperty(kAudioUnitProperty_AudioChannelLayout, layout, scope),
                  kAudioUnitErr_InvalidPropertyValue);
        // Claims far more descriptions than the struct that is passed has room for.
        layout.mNumberChannelDescriptions = 1000;
        EXPECT_EQ(host.SetProperty(kAudioUnitProperty_AudioChannelLayout, layout, scope),
                  kAudioUnitErr_InvalidPropertyValue);
        // The refused layouts have left the last good one in place.
        EXPECT_EQ(getTag(), kAudioChannelLayoutTag_DiscreteInOrder | 2);
    }
    // A layout goes with its number of channels.
    AudioStreamBasicDescription format{};
    host.GetProperty(kAudioUnitProperty_StreamFormat, format, kAudioUnitScope_Input);
    // The layout set above was made for two channels. With one channel it no longer fits, and the
    // mono layout takes its place.
    format.mChannelsPerFrame = 1;
    EXPECT_EQ(host.SetProperty(kAudioUnitProperty_StreamFormat, format, kAudioUnitScope_Input), 0);
    AudioChannelLayout layout{};
    host.GetProperty(kAudioUnitProperty_AudioChannelLayout, layout, kAudioUnitScope_Input);
    EXPECT_EQ(layout.mChannelLayoutTag, kAudioChannelLayoutTag_Mono);
}

TEST_F(AUPlug, KnowsLiveByItsName) {
    // The last name contains the word but is not the host's, so the child must find no layouts
    // there.
    for (const char* const name : {"Live 12", "live", "Alive"}) {
        const std::filesystem::path program = user_.path / name;
        std::error_code error;
        // A symbolic link would not do: the running program's path would lead to the file behind
        // it and give the old name. Where no hard link can be made, the program is copied.
        std::filesystem::create_hard_link(GetProgram(), program, error);
        if (error) std::filesystem::copy_file(GetProgram(), program);
        // The name of a process is settled when it starts, so the test above runs in a child,
        // alone by its filter. What it printed is shown if it fails.
        EXPECT_TRUE(RunProgram(program.string(), "--gtest_filter=AUPlug.HasChannelLayoutsInLive", user_.path))
            << name << user_.Read(user_.path / "output");
    }
}

} // namespace
} // namespace BriskExt::AUPlugin
