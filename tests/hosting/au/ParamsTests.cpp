/*
 * Checks how the parameters of a hosted Audio Unit look to the host: name, unit, type and range,
 * the way between values and text, and the thread on which changes are reported. The tests
 * describe parameters in a CTestUnit, install it with CInstalledUnit, load it as a
 * CAUPluginAdapter and read the result from the processor's parameter list. CListener collects the
 * events of one parameter in a string, so one comparison covers their order as well as their
 * number.
 */
#include "tests/hosting/au/TestUnit.h"
#include "tests/support/Gui.h"

#include <gmock/gmock.h>

#include <thread>

namespace Brisk::Audio::AUHost {
namespace {

using DataModel::Objects::EParamType;
using DataModel::Objects::ICaptureParam;
using DataModel::Objects::IConstParamInfo;

TEST(AUHostParamAdapter, IsDescribedByTheUnit) {
    constexpr UInt32 Named = kAudioUnitParameterFlag_HasCFNameString | kAudioUnitParameterFlag_CFNameRelease;
    const struct {
        CTestUnit::CParam param;
        // Without a CFString the unit fills its fixed name array with 'x' and leaves no
        // terminating zero, so reading has to stop at the end of the array, after 52 characters.
        std::string name;
        const char* unit;
        EParamType type;
        // Of the middle position.
        double middle;
    } cases[] = {
        {{kAudioUnitParameterUnit_Decibels, -20, 20, 5}, std::string(52, 'x'), "dB", EParamType::Real, 0},
        {{kAudioUnitParameterUnit_Boolean, 0, 1, 1}, std::string(52, 'x'), "", EParamType::Boolean, 0},
        {{kAudioUnitParameterUnit_MIDIController, 0, 9, 1, Named}, "Größe", "MIDI", EParamType::Integer, 5},
        {{kAudioUnitParameterUnit_CustomUnit, 0, 8, 1, Named, "Öre"}, "Größe", "Öre", EParamType::Real, 4},
        {{kAudioUnitParameterUnit_Ratio, 1, 100, 1, kAudioUnitParameterFlag_DisplayLogarithmic},
         std::string(52, 'x'),
         "Ratio",
         EParamType::Real,
         10},
        {{static_cast<AudioUnitParameterUnit>(99), 0, 100, 1, kAudioUnitParameterFlag_DisplayLogarithmic},
         std::string(52, 'x'),
         "",
         EParamType::Real,
         50},
    };
    CTestUnit unit;
    // The unit comes with parameters of its own; without them the index of a parameter is the
    // index of its case.
    unit.params.clear();
    for (const auto& c : cases)
        unit.params.push_back(c.param);
    const std::unique_ptr<CAUPluginAdapter> plugin = CInstalledUnit(unit).Load();
    auto& params = plugin->GetProcessor().GetParameters();
    ASSERT_EQ(params.GetCount(), static_cast<int32_t>(std::size(cases)));
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        const auto& [param, name, unitText, type, middle] = cases[i];
        const IConstParamInfo& info = params.GetAt(i).GetInfo();
        EXPECT_EQ(info.GetName(), name);
        EXPECT_STREQ(info.GetUnit(), unitText);
        EXPECT_EQ(info.GetType(), type) << i;
        EXPECT_EQ(info.GetMin(), param.min);
        EXPECT_EQ(info.GetMax(), param.max);
        EXPECT_EQ(info.GetDefault(), param.initial);
        // A linear range has its arithmetic middle, 0 for -20 to 20, and the integers 0 to 9 give
        // 5 instead of 4.5. The logarithmic flag asks for the geometric middle, sqrt(1 * 100) =
        // 10. A range that starts at 0 has no logarithm there, so it stays linear and gives 50.
        EXPECT_NEAR(info.GetPositionMapper().PositionToValue(0.5), middle, 1e-6) << i;
    }
}

TEST(AUHostParamAdapter, ShowsValuesAsTheUnitDoes) {
    CTestUnit unit;
    unit.params = {{kAudioUnitParameterUnit_Indexed, 1, 12, 1}};
    unit.valueNames = {"One", "Two", "Three"};
    std::unique_ptr<CAUPluginAdapter> plugin = CInstalledUnit(unit).Load();
    const IConstParamInfo& info = plugin->GetProcessor().GetParameters().GetAt(0).GetInfo();
    const auto& converter = info.GetValueToText();
    // The name is found by the value less the minimum, cut towards zero: 3.9 gives 2, the third
    // name, and 0.5 gives 0, the first. 0 gives -1 and 4.2 gives 3, both outside the three names.
    // The unit itself words only values from 10 up, so these two become plain numbers.
    const std::pair<double, const char*> cases[] = {{2, "Two"}, {0.5, "One"}, {3.9, "Three"},
                                                    {0, "0"},   {4.2, "4"},   {11, "a lot"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(GetValueText(converter, value), text);
    double value = 0;
    // The unit understands just "a lot"; "7" is refused there and read as a number, and "none" is
    // neither.
    EXPECT_TRUE(converter.TextToValue("a lot", value));
    EXPECT_EQ(value, 11);
    EXPECT_TRUE(converter.TextToValue("7", value));
    EXPECT_EQ(value, 7);
    EXPECT_FALSE(converter.TextToValue("none", value));
    EXPECT_FALSE(converter.TextToValue(nullptr, value));

    // Copies of the description may live longer than the unit.
    const DataModel::Objects::CParamInfo copy(info);
    EXPECT_EQ(GetValueText(copy.GetValueToText(), 2), "Two");
    plugin.reset();
    EXPECT_EQ(GetValueText(copy.GetValueToText(), 2), "2");
    EXPECT_FALSE(copy.GetValueToText().TextToValue("7", value));
}

// Writes down what a parameter tells.
class CListener {
public:
    explicit CListener(ICaptureParam& param) : param_(param) {
        param.GetBeginCaptureEvent().Connect(begin_);
        param.GetValueChangedEvent().Connect(change_);
        param.GetEndCaptureEvent().Connect(end_);
    }

    std::string log;

private:
    // A question mark in the log betrays an event that arrives while the capture state says the
    // opposite.
    void Begin() { log += param_.IsCaptured() ? "begin;" : "?"; }
    void Change() { log += std::to_string(static_cast<int>(param_.GetValue() * 100)) + ";"; }
    void End() { log += param_.IsCaptured() ? "?" : "end;"; }

    ICaptureParam& param_;
    // The commands keep the address of the listener, so it has to stay where it was built.
    Core::TCommand<CListener> begin_{this, &CListener::Begin};
    Core::TCommand<CListener> change_{this, &CListener::Change};
    Core::TCommand<CListener> end_{this, &CListener::End};
};

// Whoever changes it, on whichever thread.
TEST(AUHostParamAdapterThreads, TellsItsListenersOnTheGUIThread) {
    CGui gui;
    CTestUnit unit;
    // Stays installed for the whole test, because the unit is loaded a second time below.
    const CInstalledUnit installed(unit);
    std::unique_ptr<CAUPluginAdapter> plugin = installed.Load();
    ICaptureParam& param = plugin->GetProcessor().GetParameters().GetAt(0);
    CListener listener(param);
    // An end without a beginning, a second beginning and repeated values must leave no trace. The
    // changes to 0.5 and 0.25 merge into one event, which reads the value when it arrives: "25;".
    param.EndCapture();
    param.BeginCapture();
    param.BeginCapture();
    param.SetValue(0.5);
    param.SetValue(0.25);
    param.SetValue(0.25);
    param.EndCapture();
    EXPECT_EQ(listener.log, "");
    ASSERT_TRUE(gui.RunUntil([&] { return listener.log.find("end") != std::string::npos; }));
    EXPECT_EQ(std::exchange(listener.log, {}), "begin;25;end;");

    std::thread([&] { plugin->GetProcessor().SetParameter(0, 0.75); }).join();
    // The other parameter changes too, which must not reach this listener.
    plugin->GetProcessor().SetParameter(1, 0.5);
    ASSERT_TRUE(gui.RunUntil([&] { return !listener.log.empty(); }));
    EXPECT_EQ(std::exchange(listener.log, {}), "75;");

    // Nothing arrives any more.
    param.SetValue(1);
    // The change to 1 is still waiting when the plugin goes. From here on param refers to nothing,
    // so a late event would make the listener read a destroyed parameter. The event of the next
    // plugin shows that the GUI loop has run since.
    plugin.reset();
    const std::unique_ptr<CAUPluginAdapter> next = installed.Load();
    CListener nextListener(next->GetProcessor().GetParameters().GetAt(0));
    next->GetProcessor().SetParameter(0, 0.5);
    ASSERT_TRUE(gui.RunUntil([&] { return !nextListener.log.empty(); }));
    EXPECT_EQ(nextListener.log, "50;");
    EXPECT_EQ(listener.log, "");
}

} // namespace
} // namespace Brisk::Audio::AUHost
