/*
 * Runs the AAX plug-in in a simulated host and checks what passes between host, filter and GUI:
 * parameters, automation, state, audio, MIDI, time, latency and views. Host builds the chain:
 * CAAXPluginParameters takes over a filter and a CGUI, and AaxHost drives it through a component
 * that DescribeEffect made. Tests then act as the host through AaxHost, as the user through the
 * GUI's connections, and as the filter through filter_. Those raw pointers hold only until the
 * plug-in is replaced or destroyed.
 */
#include "wrappers/aax/AAXDescription.h"
#include "wrappers/aax/AAXPluginGUI.h"
#include "wrappers/aax/AAXPluginParameters.h"

#include "math/FunctionsLibrary.h"
#include "tests/audio/plugin/GUIThread.h"
#include "tests/audio/plugin/WrappedFilter.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/Gui.h"
#include "tests/support/UserFolders.h"
#include "tests/support/aaxhost/AaxHost.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <numeric>
#include <optional>
#include <thread>

namespace BriskExt::AAXPlugin {
namespace {

using namespace Brisk::Audio;
using CFilter = DSP::CWrappedFilter;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr uint32_t StateChunk = AAX_FourCC("ORB!");

// Remembers where it was opened.
class CGUI : public Plugin::CListeningGUI {
public:
    bool Open(void* view) override {
        // Every call counts as an opening, even one without a view, which fails and leaves the GUI
        // closed.
        parent = view;
        ++openings;
        return view;
    }
    void Close() override { parent = nullptr; }
    // A closed GUI has an empty size, so a real size seen by the host proves that the GUI was open
    // somewhere.
    Brisk::Core::C2DSize GetSize() const override { return parent ? size : Brisk::Core::C2DSize(); }
    void* GetNativeHandle() const override { return parent; }
    Brisk::Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent; }
    Brisk::Core::IEventProvider& GetStateChangedEvent() const override { return stateChangedEvent; }

    void* parent = nullptr;
    int openings = 0;
    Brisk::Core::C2DSize size{300, 200};
    // The getters are const but hand out a reference through which others connect, hence mutable.
    mutable Brisk::Core::CEventProvider sizeChangedEvent;
    mutable Brisk::Core::CEventProvider stateChangedEvent;
};

// Has a curve that hosts ask for.
class CCurveFilter : public CFilter {
public:
    CCurveFilter() {
        outputCurves_.SetSize(1);
        outputCurves_.GetAt(0).SetName("EQ");
        // One flag for the one curve; the two collections have to stay equally long.
        dirty_.SetSize(1);
    }
    const ICurvesValues& GetOutputCurvesValues() const override { return curves_; }
    IDirtyFlags& GetOutputCurvesDirty() override { return dirty_; }

private:
    struct CCurves : public virtual ICurvesValues {
        int32_t GetCount() const override { return 1; }
        const Brisk::Math::IFunction& GetValue(int32_t) const override {
            // The same function for any index. A square is easy to check: 1.5 gives 2.25.
            return Brisk::Math::FunctionsLibrary::GetSquare();
        }
    };
    CCurves curves_;
    Brisk::CoreUtilities::TDynamicCollection<Brisk::Core::CDirty, Brisk::Core::IDirty> dirty_;
};

// A host with a plug-in around the filter, and with the GUI through which the user moves parameters.
class CAAXPluginTest : public testing::Test {
protected:
    // Replaces the plug-in of an earlier call, so references and pointers from that call must not
    // be used for the old one afterwards. The filter passes to the plug-in. It needs a layout that
    // yields a component with the given inputs and two outputs.
    AaxHost& Host(AaxHost::Time* time = nullptr, CFilter* filter = new CFilter, int32_t inputs = 2) {
        // The old plug-in ends while the description that its component belongs to still exists;
        // emplace below destroys that description.
        host_.reset();
        filter_ = filter;
        gui_ = new CGUI;
        description_.emplace();
        // Described from the very filter that the plug-in gets, so that the components fit its
        // layouts.
        DescribeEffect(filter->GetProcessInfo(), filter->GetProductInfo(), CFormatOptions({}), *description_);
        Plugin::CAudioPluginCreationInfo info;
        info.filter = filter;
        info.gui = gui_;
        host_.emplace(AaxObject<AAX_IEffectParameters>(new CAAXPluginParameters(info)),
                      *description_->FindComponent(inputs, 2), time);
        EXPECT_EQ(host_->GetInitResult(), AAX_Ok);
        return *host_;
    }
    Plugin::IInputParams& UserParams() { return *gui_->connections.inputParams; }

    CUserFolders user_;
    // Owned by the plug-in.
    CFilter* filter_ = nullptr;
    CGUI* gui_ = nullptr;
    std::optional<AaxEffect> description_;
    // Declared last and so destroyed first, before the description and the user's folders.
    std::optional<AaxHost> host_;
};
using AAXPlugin = CAAXPluginTest;
using AAXPluginThreads = CAAXPluginTest;

// Sample i of channel c is 1000 * c + i + 1, so the second channel starts at 1001. No sample is
// zero, which tells passed audio from silence.
AaxHost::Audio Ramp(size_t channels, size_t frames) {
    AaxHost::Audio audio(channels, std::vector<float>(frames));
    for (size_t i = 0; i < audio.size(); ++i)
        std::iota(audio[i].begin(), audio[i].end(), 1.0f + 1000.0f * static_cast<float>(i));
    return audio;
}

std::string GetText(const AAX_IParameter& parameter, double value, int32_t size = 32) {
    // Filled with a visible letter, so that a text without its closing null would not compare
    // equal.
    std::string text(static_cast<size_t>(size), 'x');
    EXPECT_EQ(parameter.GetValueText(value, text.data(), size), AAX_Ok);
    return text.c_str();
}

TEST_F(AAXPlugin, ShowsItsParameters) {
    const AaxHost& host = Host();
    // The value is normalized and the text is not: the gain runs from 0 to 2, so 0.75 reads
    // "1.50".
    const struct {
        const char *id, *longName, *shortName;
        AAX_EParameterType type;
        int32_t steps;
        double value;
        const char* text;
    } cases[] = {{"MasterBypassID", "Bypass", "Bpss", AAX_Discrete, 2, 0.9, "On"},
                 {"Gain", "Gain", "Gain", AAX_Continuous, 1024, 0.75, "1.50"},
                 {"A name that is far too long", "OUT:A name that is far too long", "Anti", AAX_Continuous,
                  1024, 0.5, "0.50 dB"}};
    ASSERT_EQ(host.GetEffect().GetParameterCount(), 3);
    for (int32_t i = 0; i < 3; ++i) {
        const AAX_IParameter& parameter = *host.GetEffect().GetParameter(i);
        EXPECT_STREQ(parameter.GetIdentifier(), cases[i].id);
        EXPECT_STREQ(parameter.GetName(100), cases[i].longName);
        EXPECT_STREQ(parameter.GetName(4), cases[i].shortName);
        // A length of 0 gets the shortest name, not an empty one.
        EXPECT_STREQ(parameter.GetName(0), cases[i].shortName);
        EXPECT_EQ(parameter.GetType(), cases[i].type);
        EXPECT_EQ(parameter.GetNumberOfSteps(), cases[i].steps);
        EXPECT_EQ(parameter.GetValue(), parameter.GetDefaultValue());
        EXPECT_EQ(GetText(parameter, cases[i].value), cases[i].text);
    }
    const AAX_IParameter& output = *host.GetEffect().GetParameter(2);
    // Room for five characters holds four and the closing null, so "0.50 dB" is cut after the
    // number.
    EXPECT_EQ(GetText(output, 0.5, 5), "0.50");
    double value = 0;
    EXPECT_EQ(output.GetTextValue("0.25 dB", value), AAX_Ok);
    EXPECT_EQ(value, 0.25);
    EXPECT_EQ(output.GetTextValue("loud", value), AAX_Failed);
    EXPECT_EQ(host.GetEffect().GetParameter(3), nullptr);
}

TEST(AAXParameter, HasTheValuesOfItsKind) {
    using Brisk::DataModel::Objects::CParamInfo;
    using Brisk::DataModel::Objects::EParamType;
    // Integers have a step for each whole number from 0 to the rounded maximum: 2.4 gives 3 steps
    // and 2.6 gives 4. Halves round up, so 1.5 becomes 2. A switch takes its maximum only above
    // the middle: 0.5 of 1 gives 0, but 2.1 of 4 gives 4. Real values are not even limited to the
    // range, so 7 stays 7.
    const struct {
        EParamType type;
        double max;
        int32_t steps;
        double value, constrained;
    } cases[] = {{EParamType::Integer, 2, 3, 1.5, 2},   {EParamType::Integer, 2.4, 3, 1.4, 1},
                 {EParamType::Integer, 2.6, 4, 0.5, 1}, {EParamType::Boolean, 1, 2, 0.5, 0},
                 {EParamType::TwoState, 4, 2, 2.1, 4},  {EParamType::Real, 1, 1024, 7, 7}};
    Plugin::CMIDICCSetting setting;
    for (const auto& [type, max, steps, value, constrained] : cases) {
        setting.SetMax(max);
        const CParamInfo info(type, "Name", "", "", nullptr, nullptr, 0, max, 0);
        CAAXPluginParamAdapter adapter("", 1, info, setting);
        EXPECT_EQ(adapter.GetParameter().GetNumberOfSteps(), steps);
        EXPECT_EQ(adapter.GetParameter().GetTaper().ConstrainRealValue(value), constrained);
    }
}

TEST_F(AAXPlugin, TheHostRecordsWhatTheUserDoes) {
    AaxHost& host = Host();
    // Setting up the plug-in must not look like something that the user did.
    EXPECT_THAT(host.TakeAutomation(), IsEmpty());
    auto& gain = UserParams().GetAt(1);
    const auto takeKinds = [&] {
        std::vector<int> kinds;
        for (const AaxHost::Automation& entry : host.TakeAutomation()) {
            EXPECT_EQ(entry.identifier, "Gain");
            kinds.push_back(entry.kind);
        }
        return kinds;
    };
    using Automation = AaxHost::Automation;
    gain.SetValue(0.5);
    // The same value again adds nothing to the record. The first call, outside of any gesture,
    // brings its own touch and release.
    gain.SetValue(0.5);
    EXPECT_THAT(takeKinds(),
                ElementsAre(Automation::Touch, Automation::Request, Automation::Report, Automation::Release));
    // The user's 0.5 on a range of 0 to 2 is 0.25 for the host.
    EXPECT_EQ(host.GetParameter("Gain"), 0.25);

    // One touch for the whole gesture.
    gain.BeginCapture();
    // Beginnings are not counted: a second one adds no touch, and a single end releases.
    gain.BeginCapture();
    gain.SetValue(1.3);
    gain.SetValue(1.4);
    gain.EndCapture();
    EXPECT_THAT(takeKinds(), ElementsAre(Automation::Touch, Automation::Request, Automation::Report,
                                         Automation::Request, Automation::Report, Automation::Release));

    // Nothing that 32 bits can tell apart.
    host.SetParameter("Gain", 0.7 + 1e-11);
    // One step of 32 bits is about 2.3e-10 of the range. A change of 1e-11 is lost in that and
    // leaves the user's exact 1.4, while 1e-9 is about four steps and gets through.
    EXPECT_EQ(gain.GetValue(), 1.4);
    host.SetParameter("Gain", 0.7 + 1e-9);
    EXPECT_GT(gain.GetValue(), 1.4);
    // Not a number is refused instead of being stored.
    EXPECT_EQ(host.FindParameter("Gain")->Update(std::nan("")), AAX_Failed);
}

TEST_F(AAXPlugin, TheStateMovesBetweenInstances) {
    AaxHost& host = Host();
    host.SetParameter("MasterBypassID", 1);
    host.SetParameter("Gain", 0.3);
    // The GUI's own value, so that the state holds more than parameters.
    gui_->value = 7;
    const std::vector<char> chunk = host.GetChunk(StateChunk);
    const auto& record = *reinterpret_cast<const AAX_CChunk*>(chunk.data());
    // The size in the record covers the 61 bytes beside the text as well, not only the text.
    EXPECT_EQ(record.size, static_cast<int32_t>(AaxHost::GetText(chunk).size()) + 61);
    EXPECT_STREQ(record.name, "Plover Audio Plugin State");
    EXPECT_TRUE(host.IsActive(chunk));
    // The host has to learn that it may no longer be.
    const auto expectChange = [&](auto change) {
        const int32_t changes = host.GetEffect().GetNumberOfChanges();
        change();
        EXPECT_GT(host.GetEffect().GetNumberOfChanges(), changes);
    };
    // Here no parameter moves, so the count has to follow the GUI's event too.
    expectChange([&] { gui_->stateChangedEvent.Notify(); });
    expectChange([&] { UserParams().GetAt(1).SetValue(0.1); });

    // This ends the first instance. The chunk is a copy of its own and outlives it, as a saved
    // session would.
    AaxHost& other = Host();
    EXPECT_FALSE(other.IsActive(chunk));
    other.SetChunk(chunk);
    EXPECT_TRUE(other.IsActive(chunk));
    // Saving what was just loaded gives the same bytes, so nothing is lost or added on the way.
    EXPECT_EQ(other.GetChunk(StateChunk), chunk);
    EXPECT_EQ(other.GetParameter("MasterBypassID"), 1);

    // Cut, or without its end, which the host's memory need not have.
    for (const size_t size : {size_t{56}, size_t{60}, size_t{61}, chunk.size() / 2}) {
        std::vector<char> damaged(chunk.begin(), chunk.begin() + static_cast<std::ptrdiff_t>(size));
        // The record tells its true, shortened size, so the plug-in can know where the memory
        // ends.
        reinterpret_cast<AAX_CChunk*>(damaged.data())->size = static_cast<int32_t>(size);
        other.SetChunk(damaged);
        EXPECT_FALSE(other.IsActive(damaged)) << size;
        // A chunk that cannot be read leaves the earlier state in place rather than half of a new
        // one.
        EXPECT_TRUE(other.IsActive(chunk)) << size;
    }
}

TEST_F(AAXPlugin, HasAChunkOfItsParameters) {
    AaxHost& host = Host();
    const AAX_IEffectParameters& effect = host.GetEffect();
    int32_t count = 0;
    effect.GetNumberOfChunks(count);
    std::vector<uint32_t> ids(static_cast<size_t>(count));
    for (int32_t i = 0; i < count; ++i)
        EXPECT_EQ(effect.GetChunkIDFromIndex(i, ids[static_cast<size_t>(i)]), AAX_Ok);
    ASSERT_THAT(ids, ElementsAre(AAX_CEffectParameters::ParametersChunk, StateChunk));
    // Indexes run from 0 to count - 1, so count itself is the first one refused.
    EXPECT_NE(effect.GetChunkIDFromIndex(count, ids[0]), AAX_Ok);

    const std::vector<char> chunk = host.GetChunk(ids[0]);
    EXPECT_TRUE(host.IsActive(chunk));
    // An output is nothing to save.
    host.SetParameter(host.GetEffect().GetParameter(2)->GetIdentifier(), 0.7);
    EXPECT_TRUE(host.IsActive(chunk));
    host.SetParameter("Gain", 0.7);
    // An input does count, unlike the output above.
    EXPECT_FALSE(host.IsActive(chunk));
    host.SetChunk(chunk);
    EXPECT_EQ(host.GetParameter("Gain"), 0.7);
}

TEST_F(AAXPlugin, ProcessesWhatTheHostGives) {
    AaxHost& host = Host();
    host.SetParameter("Gain", 1);
    const AaxHost::Audio input = Ramp(2, 64);
    // On its way to the new gain.
    host.Process(input);
    // The gain's maximum of 1 means a factor of 2. The first block still glides there, so only the
    // second is exact: 1004 becomes 2008.
    EXPECT_EQ(host.Process(input)[1][3], 2 * input[1][3]);

    host.SetParameter("MasterBypassID", 1);
    EXPECT_EQ(host.Process(input), input);
    host.SetParameter("MasterBypassID", 0);
    // Counted after the loud blocks, so that any further run comes from the quiet ones.
    const int runs = filter_->runs;
    AaxHost::Audio quiet = {std::vector<float>(64, 1e-10f), std::vector<float>(64)};
    EXPECT_THAT(host.Process(quiet), Each(Each(0)));
    // Samples of 1e-10 count as silence: the output is exactly zero and the filter does not run.
    EXPECT_EQ(filter_->runs, runs);
    // One sample just above that, the last of the second channel, is enough, so every channel has
    // to be looked at to its end.
    quiet[1][63] = 2e-10f;
    host.Process(quiet);
    EXPECT_GT(filter_->runs, runs);

    // The host chooses the layout by the component.
    Host(nullptr, new CFilter, 1);
    // The filter was built with its default layouts; asking for a component with one input is what
    // makes it use the mono one.
    EXPECT_EQ(filter_->GetCurrentIOConfiguration().GetInputs().GetCount(), 1);
    EXPECT_NE(host_->Process(Ramp(1, 8))[1][0], 99);
}

TEST_F(AAXPlugin, FeedsTheSideChain) {
    DSP::CIOConfiguration layout(3, 2, "Ducker");
    layout.GetInputBuses().SetSize(2);
    // The main input is channel 0 alone and the side chain is channels 1 and 2, so the filter's
    // second input is the first channel of the side chain.
    layout.GetInputBuses().GetAt(0).SetChannels(0, 1);
    layout.GetInputBuses().GetAt(1).SetChannels(1, 2);
    AaxHost& host = Host(nullptr, new CFilter({layout}), 1);
    // The filter gives its second input on its second output.
    const AaxHost::Audio input = Ramp(2, 8);
    // As long as the host names no side chain, the filter hears silence there and its second
    // output stays zero.
    EXPECT_EQ(host.Process(input), (AaxHost::Audio{input[0], std::vector<float>(8)}));
    // The index of the side chain among the host's input channels, so the second ramp now reaches
    // the filter.
    host.sideChain = 1;
    EXPECT_EQ(host.Process(input), input);
}

// As when the product has a mono component beside those of the filter.
TEST_F(AAXPlugin, WritesOnlyWhatTheHostHas) {
    AaxEffect mono;
    // The temporary layout lives until the end of this statement, so it may be used only within
    // the call.
    DescribeEffect(DSP::CProcessInfo(1, std::vector{DSP::CIOConfiguration(1, 1, "Mono")}.data(), 0),
                   CFilter().GetProductInfo(), CFormatOptions({}), mono);
    Plugin::CAudioPluginCreationInfo info;
    // The filter has two outputs but the component one. The second must not be written, since the
    // host has no memory for it.
    info.filter = new CFilter({{2, 2, "Stereo"}});
    AaxHost host(AaxObject<AAX_IEffectParameters>(new CAAXPluginParameters(info)), *mono.components.at(0));
    EXPECT_EQ(host.Process(Ramp(1, 8)), Ramp(1, 8));
}

TEST_F(AAXPlugin, GivesItsInputWithoutOutputs) {
    // The layout has no outputs, yet Host finds a component with two. They then carry the input.
    AaxHost& host = Host(nullptr, new CFilter({{2, 0, "Meter"}}));
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
}

TEST_F(AAXPlugin, NothingIsThrownIntoTheHost) {
    AaxHost& host = Host();
    const AAX_CMIDIPacket note = {0, 3, {0x90, 60, 100, 0}, false};
    host.midiInput = {note};
    filter_->onTransport = [](auto...) { throw std::bad_alloc(); };
    // A block that fails comes out silent instead of ending the host.
    EXPECT_THAT(host.Process(Ramp(2, 8)), Each(Each(0)));

    // What failed holds nothing up and leaves nothing over.
    filter_->onTransport = nullptr;
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
    // The note that came with the failed block must not turn up in a later one.
    EXPECT_THAT(host.midiOutput, IsEmpty());

    gui_->canSave = false;
    int32_t size = 99;
    EXPECT_EQ(host.GetEffect().GetChunkSize(StateChunk, size), AAX_Failed);
    // The size is written even on failure, so a host that ignores the result does not reserve 99
    // bytes.
    EXPECT_EQ(size, 0);
    AAX_CChunk chunk{};
    EXPECT_EQ(host.GetEffect().GetChunk(StateChunk, chunk), AAX_Failed);
}

TEST_F(AAXPlugin, AnswersAfterItsEnd) {
    // A filter with a curve, because for any other AAX_Unsupported would say nothing about the
    // end.
    AaxHost& host = Host(nullptr, new CCurveFilter);
    // Taken while the plug-in still works, to have a valid chunk for the calls after its end.
    const std::vector<char> state = host.GetChunk(StateChunk);
    host.GetEffect().Uninitialize();
    EXPECT_THAT(host.Process(Ramp(2, 8)), Each(Each(0)));
    EXPECT_THAT(host.GetChunk(StateChunk), IsEmpty());
    host.SetChunk(state);
    EXPECT_FALSE(host.IsActive(state));
    float x = 1;
    EXPECT_EQ(host.GetEffect().GetCurveData(AAX_EQCurve, &x, 1, &x), AAX_Unsupported);
}

TEST_F(AAXPlugin, ShowsTheFiltersCurves) {
    AAX_IEffectParameters& effect = Host(nullptr, new CCurveFilter).GetEffect();
    const float x[] = {0, 1.5f, -2};
    float y[] = {9, 9, 9};
    for (const uint32_t type : {AAX_DynamicsCurve, AAX_FourCC("None")})
        EXPECT_EQ(effect.GetCurveData(type, x, 3, y), AAX_Unsupported);
    // A refused request leaves the host's values as they were.
    EXPECT_THAT(y, Each(9));
    EXPECT_EQ(effect.GetCurveData(AAX_EQCurve, x, 3, y), AAX_Ok);
    // Each x is squared as it is, even outside of 0 to 1: -2 gives 4.
    EXPECT_THAT(y, ElementsAre(0, 2.25f, 4));
}

TEST_F(AAXPlugin, TellsTheFilterTheTime) {
    // The host reads this object at each block, so changes below take effect at the next one. It
    // must outlive its use by the host.
    AaxHost::Time time;
    time.tempo = 90;
    time.playing = true;
    time.sample = 88200;
    time.tick = 4250;
    time.bar = {2, 2, 250};
    time.loop = {true, 1000, 9000};
    time.timeCode = {7, 40};
    AaxHost& host = Host(&time);
    const auto process = [&](const std::function<void(const DSP::ITransportInfo&)>& check) {
        // Refers to check, which ends with this call. A later block therefore needs a new call of
        // process, which replaces the function first.
        filter_->onTransport = [&](const DSP::ITransportInfo* transport) { check(*transport); };
        // Had the filter thrown or not run, the output would be silent.
        EXPECT_NE(host.Process(Ramp(2, 8))[0][0], 0);
    };
    process([](const DSP::ITransportInfo& transport) {
        EXPECT_EQ(transport.GetTempo(), 90);
        EXPECT_EQ(transport.GetTimeSigNumerator(), 3);
        EXPECT_EQ(transport.GetTimeSigDenominator(), 4);
        EXPECT_TRUE(transport.IsPlaying());
        EXPECT_TRUE(transport.IsLooping());
        EXPECT_EQ(transport.GetSamplePosition(), 88200);
        // 88200 samples at 44100 a second.
        EXPECT_EQ(transport.GetTimeInSeconds(), 2);
        EXPECT_EQ(transport.GetPPQPosition(), 4.25);
        // A thousand ticks are a quarter. Beat 2 and 250 ticks are 1.25 quarters into the bar, and
        // 4.25 - 1.25 = 3.
        EXPECT_EQ(transport.GetBarStartPPQ(), 3);
        EXPECT_EQ(transport.GetLoopStartPPQ(), 1);
        EXPECT_EQ(transport.GetLoopEndPPQ(), 9);
        EXPECT_EQ(transport.GetSMPTEFrameRate(), 7);
        EXPECT_EQ(transport.GetSMPTEOffset(), 40);
    });
    // Values on either side of the known rates. The offset means nothing without a rate, so it
    // becomes 0 as well.
    for (const int32_t unknown : {-1, 8}) {
        time.timeCode.frameRate = unknown;
        process([](const DSP::ITransportInfo& transport) {
            EXPECT_EQ(transport.GetSMPTEFrameRate(), 0);
            EXPECT_EQ(transport.GetSMPTEOffset(), 0);
        });
    }

    time.playing = false;
    // While stopped, the position comes from the ticks, not from the 88200 samples: 4.25 quarters
    // at 90 a minute are 2.8333 seconds, or 124950 samples. A tempo of 0 counts as 1, which gives
    // 255 seconds and avoids a division by zero.
    const std::pair<double, int64_t> positions[] = {{90, 124950}, {0, 11245500}};
    for (const auto& [tempo, sample] : positions) {
        time.tempo = tempo;
        process([&, expected = sample](const DSP::ITransportInfo& transport) {
            EXPECT_EQ(transport.GetSamplePosition(), expected);
        });
    }
    // The filter still gets a transport when the host's calls fail, but with zeros instead of
    // leftover values.
    time.fails = true;
    process([](const DSP::ITransportInfo& transport) {
        EXPECT_FALSE(transport.IsLooping());
        EXPECT_EQ(transport.GetTimeSigDenominator(), 0);
        EXPECT_EQ(transport.GetSamplePosition(), 0);
        EXPECT_EQ(transport.GetBarStartPPQ(), 0);
    });
}

TEST_F(AAXPlugin, AHostWithoutTimeIsNotAsked) {
    AaxHost& host = Host();
    // The filter gets a null pointer rather than a transport full of zeros.
    filter_->onTransport = [](const DSP::ITransportInfo* transport) { EXPECT_FALSE(transport); };
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
}

TEST_F(AAXPlugin, PassesMIDIThroughTheFilter) {
    AaxHost& host = Host();
    const AAX_CMIDIPacket note = {5, 3, {0x90, 60, 100, 0}, false};
    host.midiInput = {note};
    host.Process(Ramp(2, 8));
    ASSERT_THAT(host.midiOutput, SizeIs(1));
    EXPECT_EQ(host.midiOutput[0].timestamp, 5u);
    EXPECT_EQ(host.midiOutput[0].length, 3u);
    EXPECT_THAT(host.midiOutput[0].data, ElementsAre(0x90, 60, 100, 0));

    host.midiOutput.clear();
    host.midiInput.assign(3000, note);
    // Nobody promises that a packet has no more than it has room for.
    host.midiInput[0].length = 100;
    host.Process(Ramp(2, 8));
    // Of 3000 notes the first 2048 come through and the rest are dropped.
    EXPECT_THAT(host.midiOutput, SizeIs(2048));
    // The claimed length of 100 is cut to the four bytes that a packet holds.
    EXPECT_EQ(host.midiOutput[0].length, 4u);
}

TEST_F(AAXPlugin, ControllersMoveParametersAndOutputsMoveControllers) {
    AaxHost& host = Host();
    Plugin::IMIDIController& midi = *gui_->connections.midiController;
    midi.GetInputCCSettings().GetAt(1).SetMIDIEnabled(true);
    midi.GetOutputCCSettings().GetAt(0).SetMIDIEnabled(true);
    const auto number = static_cast<uint8_t>(midi.GetInputCCSettings().GetAt(1).GetNumber());
    const std::string output = host.GetEffect().GetParameter(2)->GetIdentifier();
    // Long enough for a publication.
    const auto play = [&](double level) {
        host.TakeAutomation();
        host.midiOutput.clear();
        filter_->level.SetValue(0, level);
        host.Render(Ramp(2, 4096), 1024);
    };
    play(1);
    ASSERT_THAT(host.midiOutput, SizeIs(1));
    EXPECT_EQ(host.midiOutput[0].data[2], 127);
    EXPECT_EQ(host.GetParameter(output), 1);
    // The output moved for the host, but without its automation enabled nothing is recorded.
    EXPECT_THAT(host.TakeAutomation(), IsEmpty());

    midi.GetOutputCCSettings().GetAt(0).SetAutomationEnabled(true);
    play(0.5);
    EXPECT_EQ(host.GetParameter(output), 0.5);
    // Touch, request, report and release, as for a change by the user.
    EXPECT_THAT(host.TakeAutomation(), SizeIs(4));

    // 0xB0 is a controller message on the first channel, and 127, its highest value, takes the
    // gain to 1.
    host.midiInput = {{0, 3, {0xB0, number, 127, 0}, false}};
    host.Process(Ramp(2, 8));
    EXPECT_EQ(host.GetParameter("Gain"), 1);
    EXPECT_EQ(midi.GetLastCCMessage().GetNumber(), number);
}

TEST_F(AAXPlugin, ReportsANewLatencyOnce) {
    AaxHost& host = Host();
    host.Process(Ramp(2, 64));
    filter_->SetLatency(100);
    host.Process(Ramp(2, 64));
    host.Process(Ramp(2, 64));
    // The first block reported nothing, and the third has no news, so the only report comes from
    // the block after the change.
    EXPECT_THAT(host.latencies, ElementsAre(100));
}

TEST_F(AAXPlugin, TheAudioThreadAllocatesNothing) {
    AaxHost::Time time;
    AaxHost& host = Host(&time);
    host.remembers = false;
    AaxHost::Audio audio = Ramp(2, 1024);
    // The same memory serves as input and output, so the blocks are processed in place.
    float* channels[] = {audio[0].data(), audio[1].data()};
    host.midiInput = {{0, 3, {0xB0, 1, 100, 0}, false}};
    AAX_IParameter& gain = *host.FindParameter("Gain");
    const auto render = [&](double value) {
        gain.Update(value);
        host.Process(channels, channels, 1024);
    };
    // One block before the watch, so that what is set up only once is not counted.
    render(0.1);
    const AudioThreadWatch watch;
    for (const double value : {0.2, 0.3, 0.4, 0.5})
        render(value);
    // Taken before the expectations, which may allocate themselves.
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
}

TEST_F(AAXPlugin, ShowsItsGUIInTheHostsView) {
    const CGui screen;
    AaxHost& host = Host();
    const auto make = [] { return AaxObject<AAX_IEffectGUI>(new CAAXPluginGUI); };
    const auto isSize = [&](float vertical, float horizontal) {
        // The host's size has the vertical part first, the GUI's the horizontal: {300, 200} is 200
        // by 300 here.
        return host.viewSize.vertical == vertical && host.viewSize.horizontal == horizontal;
    };
    host.OpenGUI(make(), screen.GetHostView(), NativeViewType);
    EXPECT_TRUE(isSize(200, 300));
    // Before that it was in a window that nobody sees.
    EXPECT_EQ(gui_->openings, 2);
    EXPECT_EQ(gui_->parent, screen.GetHostView());
    gui_->size = {30, 20};
    gui_->sizeChangedEvent.Notify();
    EXPECT_TRUE(isSize(20, 30));

    host.CloseGUI();
    EXPECT_EQ(gui_->parent, nullptr);
    gui_->size = {1, 1};
    gui_->sizeChangedEvent.Notify();
    // Once closed, the GUI's changes no longer reach the view, which keeps its last size.
    EXPECT_TRUE(isSize(20, 30));

    // A host may look at the size only, and with views of a kind that the plug-in does not know.
    host.OpenGUI(make(), screen.GetHostView(), AAX_EViewType{2});
    // The GUI stays out of a view of unknown kind. It still has to be open somewhere, since closed
    // it would have no size to tell.
    EXPECT_NE(gui_->parent, screen.GetHostView());
    EXPECT_TRUE(isSize(1, 1));
    // The screen ends with this test, before the fixture's host, so the GUI has to leave it here.
    host.CloseGUI();
    EXPECT_EQ(gui_->parent, nullptr);
}

TEST_F(AAXPlugin, HandsItsGUIOutInOnePiece) {
    AAX_IEffectParameters& effect = Host().GetEffect();
    void* gui = this;
    int32_t size = 9;
    // Four bytes are too few for a 64-bit pointer. The call has to fail without writing a part of
    // it.
    EXPECT_EQ(effect.GetCustomData(CAAXPluginParameters::GUIData, 4, &gui, size), AAX_Failed);
    EXPECT_EQ(size, 0);
    EXPECT_EQ(gui, this);
    EXPECT_EQ(effect.GetCustomData(0, sizeof gui, &gui, size), AAX_Unsupported);
}

TEST_F(AAXPluginThreads, TheUserWorksWhileTheHostPlays) {
    AaxHost& host = Host();
    std::atomic<bool> playing{true};
    // The host's automation and audio run here against the user, the bypass, the state and the
    // texts on the main thread. Nothing is compared, as the order is open; both sides only have to
    // finish without a crash or a deadlock.
    std::thread audio([&] {
        const AaxHost::Audio input = Ramp(2, 64);
        while (playing) {
            host.FindParameter("Gain")->Update(0.25);
            host.Process(input);
        }
    });
    auto& gain = UserParams().GetAt(1);
    for (int i = 0; i < 50; ++i) {
        gain.BeginCapture();
        gain.SetValue(i * 0.01);
        gain.EndCapture();
        host.SetParameter("MasterBypassID", i % 2);
        host.SetChunk(host.GetChunk(StateChunk));
        host.GetEffect().GetNumberOfChanges();
        GetText(*host.FindParameter("Gain"), 0.3);
    }
    // Must come before join, which would otherwise wait forever.
    playing = false;
    audio.join();
}

TEST_F(AAXPluginThreads, TheGUIEndsWhereItIsOpen) {
    // Needed only for the description that it leaves in description_; its plug-in is replaced
    // below.
    Host();
    Plugin::CGUIThread guiThread;
    Plugin::CAudioPluginCreationInfo info;
    info.filter = new CFilter;
    info.gui = guiThread.MakeGUI();
    // Destroys the first plug-in, so filter_ and gui_ point to nothing usable from here on.
    host_.emplace(AaxObject<AAX_IEffectParameters>(new CAAXPluginParameters(info)),
                  *description_->FindComponent(2, 2));
    guiThread.BeginWork();
    // The plug-in is destroyed on the test's thread, but its GUI has to end on the thread that it
    // was made on.
    host_.reset();
    EXPECT_EQ(guiThread.FinishWork(), Plugin::CGUIThread::EndsThere);
}

} // namespace
} // namespace BriskExt::AAXPlugin
