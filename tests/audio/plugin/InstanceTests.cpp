/*
 * Takes one plug-in instance from its making to its shutdown and checks what the filter, the GUI
 * and the host each see of it. The tests wrap a CMeterFilter, or a class made from it, in a
 * CTestWrapper, change something on one side, such as host.params or a MIDI event, and read the
 * effect on another. The fixture's settings are handed to the wrappers and outlive them, since
 * those are locals of the tests. The string story is shared by the model, the filter and the
 * takedown test, which empties it first.
 */
#include "core/runtime/ObjectFactory.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

using DataModel::Objects::IDynamicPropertyValue;

// Writes down when the plug-in loads and unloads its models, and when the filter dies.
std::string story;

// All three events are one object, and the three getters for models give null, so only Connect and
// UnloadLocal leave a trace.
class CTestModel : public virtual IAudioPluginModel {
public:
    bool IsEnabled() const override { return true; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return event_; }
    void Enable(bool) override {}
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }
    AppEngine::ISkinModel* GetLocalModel() const override { return nullptr; }
    AppEngine::ISkinModel* GetSharedModel() const override { return nullptr; }
    AppEngine::ISkinModel* GetGlobalModel() const override { return nullptr; }
    std::unique_ptr<Runtime::INamedObjectsFactory> CreateGlobalObjects() const override { return nullptr; }
    Core::IEventProvider& GetChangeEvent() const override { return event_; }
    Core::IEventProvider& GetFilteredChangeEvent() const override { return event_; }
    void GetLocalModelPath(char*&) const override {}
    void GetSharedModelPath(char*&) const override {}
    void GetGlobalModelPath(char*&) const override {}
    void Connect(const CGUIConnections* connections) override {
        // A null argument is the sign to let go of the models. Its text has no comma because it
        // has to be the last entry of the story.
        story += connections ? "models loaded, " : "models unloaded";
    }
    void UnloadLocal() override { story += "local model unloaded, "; }

private:
    // Mutable because const getters hand it out as a reference that is not const.
    mutable Core::CEventProvider event_;
};

// Makes models for one test only.
class CModelFactory : public virtual Runtime::IObjectFactory {
public:
    void* Create(const char*, const char*) override {
        // The cast has to come before the pointer turns into void*. The interface is a virtual
        // base, so its address can differ from that of the CTestModel, and whoever turns the void*
        // back into the interface needs that very address.
        return enabled ? static_cast<IAudioPluginModel*>(new CTestModel) : nullptr;
    }
    // Off except while the takedown test builds its host, so that plug-ins made by other tests get
    // no model from a factory that stays registered.
    static inline bool enabled = false;
};

class CMortalFilter : public DSP::CMeterFilter {
public:
    ~CMortalFilter() override { story += "filter deleted, "; }
};

struct Instance : testing::Test {
    CTestSettings settings;
    std::vector<float> left = std::vector<float>(64);
    std::vector<float> right = left;
};

TEST_F(Instance, TakesDownWhatUsesTheFilterFirst) {
    // Static because the factory is registered by its address and is not taken back at the end of
    // the test.
    static CModelFactory factory;
    Runtime::RegisterObjectFactory(IAudioPluginModel::ClassId, IAudioPluginModel::InterfaceId, &factory);
    CModelFactory::enabled = true;
    story.clear();
    CAudioPluginCreationInfo info;
    auto* const gui = new CTestGUI;
    info.gui = gui;
    {
        CTestWrapper host(info, new CMortalFilter, settings);
        // From here on the factory gives null, so the model that the story tells of was made while
        // the wrapper was built.
        CModelFactory::enabled = false;
        ASSERT_NE(gui->connections.GetOutputStrings(), nullptr);
        EXPECT_EQ(gui->connections.GetInputParams()->GetCount(), 2);
        EXPECT_STREQ(host.plugin.GetHostInputParamsInfo().GetAt(0).GetName(), "Bypass");
        // Nothing in info asked for work on the GUI thread, so there is no command to run there.
        EXPECT_EQ(gui->connections.GetGUIRefreshCommand(), nullptr);

        const std::unique_ptr<char[]> text(gui->connections.GetOutputStrings()->GetAt(0).CreateValue());
        EXPECT_NE(text, nullptr);
        // Keeps the object itself, as a GUI might, to see that it still answers after Shutdown:
        // with null instead of a text.
        const auto& strings = *gui->connections.GetOutputStrings();
        host.plugin.Shutdown();
        EXPECT_EQ(gui->connections.GetOutputStrings(), nullptr);
        EXPECT_EQ(strings.GetAt(0).CreateValue(), nullptr);
        EXPECT_EQ(host.plugin.GetFilter(), nullptr);
        // The local model goes while the filter is still alive, and the models are cut off only
        // after the filter is gone.
        EXPECT_EQ(story, "models loaded, local model unloaded, filter deleted, models unloaded");
    }
    // The wrapper's destructor has run by now. The same text as before shows that a shutdown done
    // by hand is not repeated.
    EXPECT_EQ(story, "models loaded, local model unloaded, filter deleted, models unloaded");
}

TEST_F(Instance, GivesTheFilterWhatChanged) {
    auto* const filter = new DSP::CMeterFilter;
    CTestWrapper host(filter, settings);
    host.Initialize();
    EXPECT_EQ(filter->inputsSet, 1);

    // Plays one block without sound and gives the kinds of property that changed as digits, so
    // "02" would mean kinds 0 and 2. Commit comes before FinishBlock, and a block without
    // variations gives an empty text.
    const auto next = [&] {
        host.plugin.BeginBlock();
        DSP::CFilterPropertiesVariations* const variations = host.plugin.GetBlockVariations(64);
        std::string changed;
        for (int32_t kind = 0; variations && kind < DSP::PropertyKindCount; ++kind)
            if (HasChanges(variations->GetEndProperties(), kind)) changed += std::to_string(kind);
        if (variations) variations->Commit();
        host.plugin.FinishBlock();
        return changed;
    };
    EXPECT_EQ(next(), "");
    host.params.GetAt(0).SetValue(1);
    EXPECT_EQ(next(), "") << "Bypass is not the filter's";
    host.params.GetAt(1).SetValue(0.5);
    EXPECT_EQ(next(), "0");
    host.plugin.ResetInputsToDefaults();
    // Functions are new objects each time; texts and properties are equal to the old ones.
    EXPECT_EQ(next(), "023");
    EXPECT_EQ(host.params.GetAt(0).GetValue(), 0);
    // The block before committed the reset, so the same changes are not reported twice.
    EXPECT_EQ(next(), "");

    host.Initialize();
    EXPECT_EQ(filter->inputsSet, 2) << "every time";
}

// A value that wants to know the sample rate.
class CRateValue : public DataModel::Objects::CEmptyDynamicPropertyValue, public virtual DSP::IAudioInit {
public:
    // Gives the pointer as IAudioInit before it becomes void*, since the caller can only turn it
    // back into the interface it asked for.
    void* GetInterface(const char* id) override {
        return std::strcmp(id, IAudioInit::InterfaceId) == 0 ? static_cast<IAudioInit*>(this) : nullptr;
    }
    const void* GetConstInterface(const char* id) const override {
        return const_cast<CRateValue*>(this)->GetInterface(id);
    }
    IDynamicPropertyValue* Clone() const override { return new CRateValue(*this); }
    // As far as others can tell, the rate makes no difference.
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        // The pointer turns into a bool: two values of this class are equal whatever their rates,
        // and a value of an unrelated class is not.
        return dynamic_cast<const CRateValue*>(&other);
    }
    void SetAudioInitConfig(const DSP::CAudioInitConfig& config) override { rate = config.sampleRate; }

    double rate = 0;
};

TEST_F(Instance, InitialisesCustomProperties) {
    CAudioPluginCreationInfo info;
    auto* const gui = new CTestGUI;
    info.gui = gui;
    CTestWrapper host(info, new DSP::CMeterFilter, settings);
    auto& property = gui->connections.GetInputCustomProperties()->GetAt(0);
    property.SetValue(CRateValue());
    // One rate would not show whether a value is told again. The second round passes only if 96000
    // replaces 44100, although IsEqual sees no difference between the two.
    for (const double rate : {44100.0, 96000.0}) {
        host.Initialize(rate);
        const std::unique_ptr<IDynamicPropertyValue> value(property.CreateValue());
        EXPECT_EQ(dynamic_cast<CRateValue&>(*value).rate, rate);
    }
}

TEST_F(Instance, AnswersControllersAndLeavesGesturesAlone) {
    CTestWrapper host(new DSP::CMeterFilter, settings);
    auto& bindings = host.plugin.GetMIDIController().GetInputCCSettings();
    MIDI::CMIDIEvent event;
    // 0xB0 is a control change and the low four bits are the channel counted from 0, so 0xB2 is
    // the channel that bindings and messages call 3.
    event.GetData()[0] = 0xB2;
    event.GetData()[1] = 1;
    event.GetData()[2] = 127;
    CMIDICCMessage message;
    auto& gain = host.params.GetAt(1);
    // Each row starts from a gain of 1. It ends at 2, the top of the range for a value of 127,
    // only where the binding is enabled, is of type CC and has channel 3 or 0, which takes every
    // channel.
    const struct {
        bool enabled;
        int32_t channel;
        EMIDICCSettingType type;
        double expected;
    } cases[] = {
        {false, 0, EMIDICCSettingType::CC, 1},  {true, 1, EMIDICCSettingType::CC, 1},
        {true, 3, EMIDICCSettingType::Note, 1}, {true, 3, EMIDICCSettingType::CC, 2},
        {true, 0, EMIDICCSettingType::CC, 2},
    };
    for (const auto& c : cases) {
        gain.SetValue(1);
        bindings.GetAt(1).SetMIDIEnabled(c.enabled);
        bindings.GetAt(1).SetChannel(c.channel);
        bindings.GetAt(1).SetType(c.type);
        // True even for the rows that move nothing: the answer says that the event is a
        // controller, not that a parameter followed it.
        EXPECT_TRUE(host.plugin.HandleMIDIEvent(event, message));
        EXPECT_EQ(gain.GetValue(), c.expected);
    }
    EXPECT_EQ(message.GetChannel(), 3);

    DataModel::CEventLog log;
    log.WatchCapture(gain);
    gain.SetValue(1);
    host.plugin.HandleMIDIEvent(event, message);
    // The first v is the SetValue above, from 2 to 1. The event then adds b, v and e, a whole
    // gesture around its one change.
    EXPECT_EQ(log.Take(), "vbve");
    gain.BeginCapture();
    event.GetData()[2] = 0;
    host.plugin.HandleMIDIEvent(event, message);
    // The b is the test's own BeginCapture. While that gesture is open, the controller changes the
    // value but neither begins nor ends one.
    EXPECT_EQ(log.Take(), "bv");
    event.GetData()[0] = 0x90;
    EXPECT_FALSE(host.plugin.HandleMIDIEvent(event, message));
}

TEST_F(Instance, SendsOutputsAsControlChanges) {
    auto* const filter = new DSP::CMeterFilter;
    CTestWrapper host(filter, settings);
    // The exchange sets the counter back, so each call tells only of the controllers sent during
    // its own 960 frames.
    const auto play = [&] {
        std::vector<float> block(960), other(block);
        host.Render(block.data(), other.data(), 960);
        return std::pair(std::exchange(host.sentCCs, 0), host.lastSentCC);
    };
    filter->level.SetValue(0, 1);
    host.Initialize();
    EXPECT_EQ(play().first, 0) << "not bound";
    // The level has been 1 since before the first block. Binding the output is enough to send it,
    // as 127, without a change of the value.
    host.plugin.GetMIDIController().GetOutputCCSettings().GetAt(0).SetMIDIEnabled(true);
    EXPECT_EQ(play(), std::pair(1, 127));
    EXPECT_EQ(play().first, 0) << "no change";
    filter->level.SetValue(0, 0.5);
    // Half of 127 is 63.5, which is rounded up to 64.
    EXPECT_EQ(play(), std::pair(1, 64));
    host.Initialize();
    EXPECT_EQ(play(), std::pair(1, 64)) << "after a new start in any case";
}

TEST_F(Instance, FollowsTheUsersSettings) {
    CTestWrapper first(new DSP::CMeterFilter, settings);
    CTestWrapper second(new DSP::CMeterFilter, settings);
    auto& changed = first.plugin.GetMIDIController().GetInputCCSettings();
    changed.GetAt(1).SetNumber(99);
    // The second instance was built before this change, so it has to be told of it; reading the
    // settings once in its constructor would not do.
    settings.GetDefaultSettings().SetInputCCSettings(changed);
    EXPECT_EQ(second.plugin.GetMIDIController().GetInputCCSettings().GetAt(1).GetNumber(), 99);
}

TEST_F(Instance, LeavesWorkToTheGUIThreadWhenAsked) {
    CAudioPluginCreationInfo info;
    info.options.guiThreadCustomProperties = true;
    auto* const gui = new CTestGUI;
    // Static because a local class cannot use the ordinary variables of the function around it.
    info.gui = gui;
    // The first value of the input dies with the refresh after its replacement.
    static int alive;
    struct CMortalValue : DataModel::Objects::CEmptyDynamicPropertyValue {
        CMortalValue() { ++alive; }
        // Goes through the default constructor so that clones are counted too. Otherwise the
        // destructor would take away more than was added.
        CMortalValue(const CMortalValue&) : CMortalValue() {}
        ~CMortalValue() override { --alive; }
        IDynamicPropertyValue* Clone() const override { return new CMortalValue(*this); }
        // Never equal, so the second SetValue below cannot be passed over as no change.
        bool IsEqual(const IDynamicPropertyValue&) const override { return false; }
    };
    alive = 0;
    CTestWrapper host(info, new DSP::CMeterFilter, settings);
    auto& property = gui->connections.GetInputCustomProperties()->GetAt(0);
    std::thread([&] {
        property.SetValue(CMortalValue());
        property.SetValue(CMortalValue());
    }).join();
    // Both temporaries are dead. What lives is the current value and the one it replaced, which
    // must not be deleted on the thread that set it.
    EXPECT_EQ(alive, 2);
    ASSERT_NE(gui->connections.GetGUIRefreshCommand(), nullptr);
    gui->connections.GetGUIRefreshCommand()->Execute();
    EXPECT_EQ(alive, 1);
}

} // namespace
} // namespace Brisk::Audio::Plugin
