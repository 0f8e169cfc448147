/*
 * Checks the value that holds a plug-in in a slot: when it initialises the plug-in, how copies
 * share it, and which interfaces it answers. A bare plug-in wraps the fixture's processor, whose
 * log records the settings of each Init, and a flag tells whether the plug-in still exists. Tests
 * change the map or the audio settings and then take the log, so both the number of
 * initialisations and their contents count. The last test checks the search for a matching channel
 * configuration on its own.
 */
#include "hosting/AudioPluginPropertyValue.h"
#include "tests/hosting/TestPlugin.h"

#include <gtest/gtest.h>

#include <cstring>

namespace Brisk::Audio::PluginHost {
namespace {

using DataModel::Objects::CEmptyDynamicPropertyValue;
using DSP::CAudioInitConfig;
using Plugin::CTestProcessor;

// Owns neither the processor nor the flag, so both must outlive it. That lets a test read the log
// and see the destruction after the plug-in is gone.
class CTestPlugin : public virtual Plugin::IAudioPlugin {
public:
    CTestPlugin(CTestProcessor& processor, bool& alive) : processor_(processor), alive_(alive) {
        alive_ = true;
    }
    ~CTestPlugin() override { alive_ = false; }
    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return info_; }
    Plugin::IAudioProcessor& GetProcessor() override { return processor_; }
    Plugin::IPluginEditor* GetEditor() override { return nullptr; }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return presets_; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }

private:
    DSP::CFilterProductInfo info_{"", "", "", "", "", 0, ""};
    CoreUtilities::TCollection<Plugin::IPreset, Plugin::IPreset, Containers::IVector<Plugin::IPreset>>
        presets_;
    CTestProcessor& processor_;
    bool& alive_;
};

// A slot value without a format.
class CTestValue : public CAudioPluginPropertyValue {
public:
    using CAudioPluginPropertyValue::SetLoadedPlugin;
    // Declaring the copy constructor takes away the implicit default one, so it is asked for here.
    CTestValue() = default;
    CTestValue(const CTestValue&) = default;
    Core::CCharString GetPluginName() const override { return {}; }
    bool LoadStoredPlugin(System::CChosenFiles*) override { return false; }
    void ConnectPreferences(Runtime::INamedObjectsFactory&) override {}
    void DisconnectPreferences() override {}
    // Copies through the base class, which is what makes the clone hold the same plug-in and its
    // own map.
    IDynamicPropertyValue* Clone() const override { return new CTestValue(*this); }
    const char* GetTypeId() const override { return ""; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }
};

// The processor stays here while plug-ins around it come and go, so one log can cover several
// loads.
class SlotValue : public testing::Test {
protected:
    void Load(CTestValue& value) { value.SetLoadedPlugin(std::make_unique<CTestPlugin>(processor_, alive_)); }
    // Empties the log as it reads it, so each check sees only the initialisations since the last
    // one.
    std::string TakeLog() { return std::exchange(processor_.log, {}); }

    static CAudioInitConfig MakeConfig(int32_t inputs, int32_t outputs) {
        CAudioInitConfig config;
        config.sampleRate = 48000;
        config.maxBlockSize = 64;
        config.inputsCount = inputs;
        config.outputsCount = outputs;
        config.inputBussesCount = config.outputBussesCount = 1;
        return config;
    }

    CTestProcessor processor_;
    bool alive_ = false;
};

TEST_F(SlotValue, InitialisesThePluginWithEveryChange) {
    CTestValue value;
    Load(value);
    DSP::CProcessorIOMap map;
    map.SetInputsCount(1);
    // The map is kept although nothing can be initialised yet; its single input shows up once the
    // sample rate arrives.
    value.SetIOMap(map);
    EXPECT_EQ(TakeLog(), "") << "without a sample rate";

    value.SetAudioInitConfig(MakeConfig(-1, 6));
    // Repeating the same settings must not initialise the plug-in again, so the log holds one
    // entry. In it the map sets 1 input, the 6 outputs of the host come down to the 2 of the
    // plug-in, and -1 says that no configuration fits 1/2.
    value.SetAudioInitConfig(MakeConfig(-1, 6));
    EXPECT_EQ(TakeLog(), "again 48000 64 -1 1/2;");
    value.SetIOMap(map);
    // Setting the equal map before this adds no entry. Without a table the inputs are open again,
    // -1, and the 2/2 configuration at index 0 fits.
    value.SetIOMap(DSP::CProcessorIOMap());
    EXPECT_EQ(TakeLog(), "again 48000 64 0 -1/2;");
    map.SetInputsCount(0);
    value.SetIOMap(map);
    EXPECT_EQ(TakeLog(), "again 48000 64 -1 0/2;");
    // A newly loaded plug-in is initialised at once with the settings and map already held, and as
    // "new", so it starts from its defaults.
    Load(value);
    EXPECT_EQ(TakeLog(), "new 48000 64 -1 0/2;");
}

TEST_F(SlotValue, CopiesShareThePlugin) {
    CTestValue value;
    Load(value);
    {
        const std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> copy(value.Clone());
        EXPECT_TRUE(copy->IsEqual(value));
        // Only the map of the original changes, which shows that the copy has one of its own.
        value.GetIOMap().SetInputsCount(1);
        EXPECT_FALSE(copy->IsEqual(value));
        EXPECT_EQ(Runtime::GetInterface<Plugin::IAudioPlugin>(*copy), value.GetPlugin()->Get());
        // The copy still holds the plug-in, so it lives on until the end of this block destroys
        // the copy.
        value.SetLoadedPlugin(nullptr);
        EXPECT_TRUE(alive_);
        EXPECT_FALSE(copy->IsEqual(value));
    }
    EXPECT_FALSE(alive_);
    EXPECT_FALSE(value.IsEqual(value)) << "two values without a plug-in may stand for different ones";
    EXPECT_FALSE(value.IsEqual(CEmptyDynamicPropertyValue()));
}

TEST_F(SlotValue, AnswersWhatItHasByItself) {
    CTestValue value;
    EXPECT_EQ(Runtime::GetInterface<IAudioPluginPropertyValue>(value), &value);
    EXPECT_EQ(Runtime::GetInterface<CAudioPluginPropertyValue>(value), &value);
    EXPECT_EQ(Runtime::GetInterface<DSP::IAudioInit>(value), &value);
    EXPECT_EQ(Runtime::GetInterface<Plugin::IPreferencesConnect>(value), &value);
    EXPECT_EQ(Runtime::GetInterface<Plugin::IMetadataConnect>(value), &value);
    // The plug-in is answered only when one is loaded, and the map only once it is custom, as the
    // output count below makes it.
    EXPECT_FALSE(Runtime::GetInterface<Plugin::IAudioPlugin>(value));
    EXPECT_FALSE(Runtime::GetInterface<DSP::CProcessorIOMap>(value));
    EXPECT_FALSE(value.GetInterface(nullptr));
    value.GetIOMap().SetOutputsCount(1);
    EXPECT_EQ(Runtime::GetInterface<DSP::CProcessorIOMap>(value), &value.GetIOMap());
}

// Metadata with a policy that halves the sample rate.
class CMetadata : public virtual Runtime::INamedObjectsFactory {
public:
    // Makes the policy for its own name and interface and gives null for everything else. The cast
    // comes before the pointer turns into void*, because the caller takes it back as that
    // interface and a virtual base may lie at another address.
    void* CreateObject(const char* name, const char* interfaceId) override {
        struct CHalfRate : public virtual DSP::IAudioInitConfig {
            CAudioInitConfig GetConfig(const DSP::IProcessInfo&,
                                       const CAudioInitConfig& requested) const override {
                CAudioInitConfig config = requested;
                config.sampleRate /= 2;
                return config;
            }
        };
        const bool known = std::strcmp(name, "AudioInitConfig") == 0 &&
                           std::strcmp(interfaceId, DSP::IAudioInitConfig::InterfaceId) == 0;
        return known ? static_cast<DSP::IAudioInitConfig*>(new CHalfRate) : nullptr;
    }
};

TEST_F(SlotValue, LetsTheMetadataChangeTheSettings) {
    CTestValue value;
    Load(value);
    CMetadata metadata;
    value.ConnectMetadata(metadata);
    value.SetAudioInitConfig(MakeConfig(2, 2));
    // Disconnecting adds no entry of its own: the log still holds the one at 48000 / 2. The next
    // settings reach the plug-in with the full rate.
    value.DisconnectMetadata();
    EXPECT_EQ(TakeLog(), "again 24000 64 0 2/2;");
    value.SetAudioInitConfig(MakeConfig(1, 2));
    EXPECT_EQ(TakeLog(), "again 48000 64 -1 1/2;");
}

TEST(FindClosestIOConfiguration, PrefersChannelsToBuses) {
    const DSP::CIOConfiguration mono(1, 1, "Mono");
    DSP::CIOConfiguration pairs(4, 2, "Two pairs");
    // Gives this configuration the same channels as "Quad", so only the number of input buses
    // tells the two apart.
    pairs.GetInputBuses().SetSize(2);
    const DSP::CIOConfiguration stereo(2, 2, "Stereo");
    const DSP::CIOConfiguration quad(4, 2, "Quad");
    const DSP::CIOConfiguration all[] = {mono, pairs, stereo, quad};
    const DSP::CProcessInfo info(4, all, 0);
    // A request lists inputs, outputs, input buses and output buses, with -1 for any number of
    // channels. Fewer inputs than asked for will do, but not fewer outputs: 3/2 finds the stereo
    // one at index 2, while 9/9 finds nothing.
    const struct {
        int32_t request[4];
        int32_t index;
    } cases[] = {
        {{1, 1, 1, 1}, 0},   {{2, 2, 1, 1}, 2}, {{4, 2, 1, 1}, 3}, {{4, 2, 2, 1}, 1},
        {{-1, -1, 2, 1}, 1}, {{3, 2, 1, 1}, 2}, {{2, 1, 1, 1}, 0}, {{9, 9, 2, 1}, -1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FindClosestIOConfiguration(info, c.request[0], c.request[1], c.request[2], c.request[3]),
                  c.index)
            << c.request[0] << "/" << c.request[1] << " on " << c.request[2];
    const DSP::CIOConfiguration few[] = {mono, stereo};
    // Mono has too few outputs for 1/2 and stereo needs one input too many, so neither is taken.
    EXPECT_EQ(FindClosestIOConfiguration(DSP::CProcessInfo(2, few, 0), 1, 2, 1, 1), -1);
}

} // namespace
} // namespace Brisk::Audio::PluginHost
