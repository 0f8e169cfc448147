/*
 * Checks how channel counts are filled in, a default layout is picked, values are mapped through
 * MIDI bindings, program changes are held back and services are handed to a value. Where there is
 * a table, each row goes through the same function, in both directions for the mapped values. The
 * last test lets an object log the calls it receives, so that their order and number count as
 * well.
 */
#include "audio/plugin/AudioInit.h"
#include "audio/plugin/DeferredProgramChange.h"
#include "audio/plugin/WrapperServices.h"

#include <gtest/gtest.h>
#include <limits>

namespace Brisk::Audio::Plugin {
namespace {

using DataModel::Objects::CParamInfo;
using DataModel::Objects::EParamType;
using DataModel::Objects::EParamValueCurve;

TEST(WrapperServices, CompletesChannelCounts) {
    // A side with 0 channels takes the count of the other, so {3, 0} becomes 3 in and 3 out; with
    // 0 on both sides the answer is stereo. Counts that are both given stay, even when they
    // differ.
    const int32_t cases[][4] = {{0, 0, 2, 2}, {0, 1, 1, 1}, {3, 0, 3, 3}, {1, 2, 1, 2}};
    for (const auto& [inputs, outputs, expectedInputs, expectedOutputs] : cases) {
        int32_t in = 0, out = 0;
        GetIOConfigurationChannels(DSP::CIOConfiguration(inputs, outputs, ""), in, out);
        EXPECT_EQ(in, expectedInputs);
        EXPECT_EQ(out, expectedOutputs);
    }
}

TEST(WrapperServices, ChoosesTheDefaultLayout) {
    const DSP::CIOConfiguration layouts[] = {{1, 2, "mono"}, {2, 2, "stereo"}};
    for (const int32_t index : {-1, 0, 1, 2}) {
        // Only index 1 leads to an entry of the list. Index 0, -1 and 2, which is past the end,
        // give the process info itself, which is a layout too. Addresses are compared, as contents
        // would not tell which object came back.
        const DSP::CProcessInfo info(2, layouts, index);
        const DSP::IIOConfiguration* const expected =
            index == 1 ? &info.GetIOConfigurations().GetAt(1) : &info;
        EXPECT_EQ(&GetDefaultIOConfiguration(info), expected) << index;
    }
}

TEST(WrapperServices, MapsValuesThroughABinding) {
    const CParamInfo info(EParamType::Real, "", "", "", nullptr, nullptr, -10, 10, 0);
    constexpr auto Linear = EParamValueCurve::Linear;
    const struct {
        double min, max;
        EParamValueCurve curve;
        double normalized, plain;
    } cases[] = {
        {-10, 10, Linear, 0.25, -5}, {10, -10, Linear, 0.25, 5},
        {0, 10, Linear, 0.5, 5},     {0, 10, EParamValueCurve::Square, 0.5, 2.5},
        {-10, 10, Linear, 1, 10},    {10, 0, EParamValueCurve::Square, 0.5, 7.5},
    };
    CMIDICCSetting setting;
    // The plain value is min + curve(normalized) * (max - min), so a binding with min above max
    // runs backwards: 10 to 0 with Square at 0.5 gives 10 - 0.25 * 10 = 7.5.
    for (const auto& c : cases) {
        setting.SetMin(c.min);
        setting.SetMax(c.max);
        setting.SetCurve(c.curve);
        EXPECT_NEAR(NormalizedToPlainValue(c.normalized, info, setting), c.plain, 1e-12);
        EXPECT_NEAR(PlainToNormalizedValue(c.plain, info, setting), c.normalized, 1e-12);
    }

    // Outside of the binding's range, and in one without any length.
    setting.SetCurve(Linear);
    setting.SetMin(-5);
    setting.SetMax(5);
    EXPECT_EQ(PlainToNormalizedValue(-8, info, setting), 0);
    EXPECT_EQ(PlainToNormalizedValue(8, info, setting), 1);
    EXPECT_EQ(PlainToNormalizedValue(std::numeric_limits<double>::quiet_NaN(), info, setting), 1);
    setting.SetMax(-5);
    EXPECT_EQ(NormalizedToPlainValue(0.7, info, setting), -5);
    // With no length to divide by, the results fit the distance from -5 measured against the
    // parameter's own length of 20: 0 / 20 for -5, and 5 / 20 = 0.25 for 0.
    EXPECT_EQ(PlainToNormalizedValue(-5, info, setting), 0);
    EXPECT_EQ(PlainToNormalizedValue(0, info, setting), 0.25);
}

TEST(ProgramChange, TakesTheBankOfTheLastSelects) {
    struct Message {
        uint8_t status, data1, data2;
    };
    constexpr int32_t None = -100;
    const struct {
        const char* what;
        std::vector<Message> messages;
        int32_t channel;
        int32_t bank, program;
    } cases[] = {
        {"no bank", {{0xC0, 5, 0}}, 0, 7, 5},
        {"both halves", {{0xB0, 0, 1}, {0xB0, 32, 2}, {0xC0, 5, 0}}, 0, 130, 5},
        {"high half", {{0xB0, 0, 1}, {0xC0, 5, 0}}, 0, 1, 5},
        {"low half", {{0xB0, 32, 3}, {0xC0, 5, 0}}, 0, 3, 5},
        {"bank stays", {{0xB0, 32, 3}, {0xC0, 5, 0}, {0xC0, 6, 0}}, 0, 3, 6},
        // As sequencers begin a song.
        {"with its volume", {{0xC0, 5, 0}, {0xB0, 7, 100}}, 0, 7, 5},
        {"cancelled", {{0xC0, 5, 0}, {0xB0, 32, 1}}, 0, None, None},
        {"no channel", {{0xC0, 5, 0}}, -1, None, None},
        {"other channel", {{0xC1, 5, 0}}, 1, None, None},
        {"its channel", {{0xC1, 5, 0}, {0xB0, 1, 1}}, 2, 7, 5},
    };
    // Both halves together give 128 * 1 + 2 = 130, but one half alone is the whole bank: a high
    // half of 1 gives 1, not 128. Without a select, the 7 set beforehand stays. A bank select
    // after the program change drops it, while another controller such as volume does not. Channel
    // numbers count from 1: 2 accepts status 0xC1, 1 does not, and -1 accepts nothing.
    for (const auto& c : cases) {
        CDeferredProgramChange change;
        change.SetBank(7);
        MIDI::CMIDIEvent event;
        for (const Message& message : c.messages) {
            event.GetData()[0] = message.status;
            event.GetData()[1] = message.data1;
            event.GetData()[2] = message.data2;
            change.HandleEvent(event, c.channel);
        }
        CDeferredProgramChange::Program taken{None, None};
        EXPECT_EQ(change.Take(taken), c.bank != None) << c.what;
        EXPECT_EQ(taken.bank, c.bank) << c.what;
        EXPECT_EQ(taken.program, c.program) << c.what;
        EXPECT_FALSE(change.Take(taken)) << c.what;
    }
}

// A value that asks for all it can get.
class CCuriousValue : public DataModel::Objects::CEmptyDynamicPropertyValue,
                      public virtual DSP::IAudioInit,
                      public virtual DSP::ISampleRate,
                      public virtual IPreferencesConnect,
                      public virtual IMetadataConnect,
                      public virtual Runtime::INamedObjectsFactory {
public:
    void* GetInterface(const char* id) override {
        const std::string asked = id;
        // The cast matters: each interface is a different base of this object and can have its own
        // address, which the caller cannot work out from a void pointer.
        if (asked == IAudioInit::InterfaceId) return static_cast<IAudioInit*>(this);
        if (asked == ISampleRate::InterfaceId) return static_cast<ISampleRate*>(this);
        if (asked == IPreferencesConnect::InterfaceId) return static_cast<IPreferencesConnect*>(this);
        if (asked == IMetadataConnect::InterfaceId) return static_cast<IMetadataConnect*>(this);
        return nullptr;
    }
    void SetAudioInitConfig(const DSP::CAudioInitConfig& config) override {
        log += "init " + std::to_string(config.maxBlockSize) + ";";
    }
    void SetSampleRate(double value) override {
        rate = value;
        log += "rate;";
    }
    double GetSampleRate() const override { return rate; }
    void ConnectPreferences(Runtime::INamedObjectsFactory&) override { log += "preferences;"; }
    void DisconnectPreferences() override {}
    void ConnectMetadata(Runtime::INamedObjectsFactory&) override { log += "metadata;"; }
    void DisconnectMetadata() override {}
    void* CreateObject(const char*, const char*) override { return nullptr; }

    std::string log;
    double rate = 0;
};

TEST(AudioInit, GivesAValueWhatItAsksFor) {
    CCuriousValue value;
    DSP::CAudioInitConfig config;
    config.sampleRate = 48000;
    config.maxBlockSize = 64;
    // This info carries no metadata.
    const DataModel::Objects::CCustomPropertyInfo info;
    // The first call gives preferences, rate and block size, but no metadata, as info has none.
    // The second has no factory and finds the rate already at 48000, so only the init is repeated.
    // The third has no config and does nothing.
    InitCaptureObject(value, &info, &value, &config);
    InitCaptureObject(value, nullptr, nullptr, &config);
    InitCaptureObject(value, nullptr, nullptr, nullptr);
    EXPECT_EQ(value.log, "preferences;rate;init 64;init 64;");

    DataModel::Objects::CEmptyDynamicPropertyValue plain;
    EXPECT_FALSE(InitAudio(plain, config));
}

} // namespace
} // namespace Brisk::Audio::Plugin
