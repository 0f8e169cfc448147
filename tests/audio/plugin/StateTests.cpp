/*
 * Tests how the state of a plug-in is written to a Preset document, read back, undone and
 * announced by events. CPlugin joins a filter, a GUI without a window and a wrapper; tests alter
 * it with ChangeEverything, turn it into text with Save and feed text back with Load. Many
 * expectations compare whole texts, so a part that is lost, reordered or mixed with another state
 * shows up as a difference.
 */
#include "audio/plugin/PresetsManager.h"
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/XmlDataObject.h"
#include "math/Constant.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

using Brisk::DataModel::Objects::IDynamicPropertyValue;

// Knows the sample rate that it was made for.
class CRateValue : public virtual IDynamicPropertyValue, public virtual Brisk::Audio::DSP::IAudioInit {
public:
    static constexpr const char* ClassId = "{00000000-0000-0000-0000-00000000A0D1}";

    explicit CRateValue(int32_t initial = 0) : value(initial) {}

    void* GetInterface(const char* id) override {
        // With virtual bases the IAudioInit part need not lie at the object's own address, and a
        // void pointer carries no type, so the cast has to come first.
        if (std::strcmp(id, IAudioInit::InterfaceId) == 0) return static_cast<IAudioInit*>(this);
        return std::strcmp(id, ClassId) == 0 ? this : nullptr;
    }
    const void* GetConstInterface(const char* id) const override {
        return const_cast<CRateValue*>(this)->GetInterface(id);
    }
    IDynamicPropertyValue* Clone() const override { return new CRateValue(*this); }
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        // A null answer means another class, and so unequal. The way through void is needed
        // because static_cast cannot go down from a virtual base.
        const auto* const same = static_cast<const CRateValue*>(other.GetConstInterface(ClassId));
        return same && same->value == value && same->sampleRate == sampleRate;
    }
    const char* GetTypeId() const override { return ClassId; }
    bool Serialize(Brisk::Serialization::IWriteDataStream& stream) const override {
        return stream.WriteInt("value", value);
    }
    bool DeSerialize(const Brisk::Serialization::IReadDataStream& stream) override {
        return stream.ReadInt("value", value) || stream.IsIncremental();
    }
    void SetAudioInitConfig(const Brisk::Audio::DSP::CAudioInitConfig& config) override {
        sampleRate = config.sampleRate;
    }

    int32_t value;
    double sampleRate = 0;
};

} // namespace

template struct Brisk::Runtime::TStaticFactory<CRateValue, IDynamicPropertyValue>;

namespace Brisk::Audio::Plugin {
namespace {

using Math::CConstantBinaryFunction;
using Math::CConstantFunction;
using Serialization::CXmlDataObject;

// A plug-in with an input of every sort, an internal state and a GUI.
struct CPlugin {
    std::string Save() const {
        CXmlDataObject document("Preset", 0);
        EXPECT_TRUE(host.plugin.SaveState(document));
        return ToText(document);
    }
    // Must return void, as ASSERT_TRUE leaves by a plain return. That ends only this call, and the
    // test goes on.
    void Load(const std::string& text) {
        CXmlDataObject document("Preset", 0);
        ASSERT_TRUE(document.LoadFromText(text.c_str()));
        EXPECT_TRUE(host.plugin.LoadState(document));
    }

    // Moves the parts away from the values of a new plug-in, so that a forgotten part can be
    // noticed. 1.1 and 1.0 / 3 have no exact binary form and need enough digits in the text; the
    // string needs escaping in XML. Other tests rely on these numbers, such as 77 and the internal
    // state 5.
    void ChangeEverything() {
        host.params.GetAt(0).SetValue(1);
        host.params.GetAt(1).SetValue(1.1);
        connections.inputStrings->GetAt(0).SetValue("<a> & \"b\"\n\xC3\xA4");
        connections.inputCurves->GetAt(0).SetValue(CConstantFunction(0.1));
        connections.inputSurfaces->GetAt(0).SetValue(CConstantBinaryFunction(1.0 / 3));
        connections.inputCustomProperties->GetAt(0).SetValue(CRateValue(3));
        connections.midiInputDefault->SetValue(false);
        connections.midiController->GetInputCCSettings().GetAt(1).SetNumber(77);
        connections.midiOutputDefault->SetValue(false);
        connections.midiController->GetOutputCCSettings().GetAt(0).SetChannel(9);
        SetInternalState(5);
        gui->value = 6;
        host.plugin.GetPresetsManager().SetCurrentPreset("Loud & Clear", nullptr);
    }

    void SetInternalState(int32_t value) {
        Serialization::CMemDataObject state;
        state.WriteInt("value", value);
        filter->GetInternalState()->DeSerialize(state);
    }
    int32_t GetInternalState() const {
        Serialization::CMemDataObject state;
        int32_t value = 0;
        filter->GetInternalState()->Serialize(state);
        state.ReadInt("value", value);
        return value;
    }
    std::string GetText() const {
        // The temporary pointer lives until the end of the return statement, so the string is
        // copied before the array is freed.
        return std::unique_ptr<char[]>(connections.inputStrings->GetAt(0).CreateValue()).get();
    }
    double GetCurveValue() const {
        return std::unique_ptr<Math::IFunction>(connections.inputCurves->GetAt(0).CreateValue())
            ->Evaluate(0.25);
    }
    std::string GetPresetName() const {
        return std::unique_ptr<char[]>(connections.presetsManager->GetCurrentPresetName()).get();
    }

    CAudioPluginCreationInfo MakeInfo() const {
        CAudioPluginCreationInfo info;
        info.gui = gui;
        return info;
    }

    // The order of these members matters: MakeInfo reads gui while host is being constructed, and
    // settings must outlive host, whose destructor still shuts the plug-in down. Host takes over
    // the two raw pointers.
    CTestSettings settings;
    DSP::CMeterFilter* filter = new DSP::CMeterFilter(true);
    CTestGUI* gui = new CTestGUI;
    CTestWrapper host{MakeInfo(), filter, settings};
    CGUIConnections& connections = gui->connections;
};

// Compares the complete text of an untouched plug-in, which also pins the order of attributes and
// elements and the way numbers are written.
TEST(AudioPluginState, HasTheFormThatEveryFormatOfTheProductReads) {
    EXPECT_EQ(CPlugin().Save(),
              R"(<?xml version="1.0" encoding="UTF-8"?><Preset version="4" progName="Default Settings" )"
              R"(MIDIInputDefault="1" MIDIOutputDefault="1"><inputParams count="2" p0="0" p1="1"/>)"
              R"(<inputStrings count="1" s0="start"/><inputCurves count="1">)"
              R"(<obj0 isNull="0" type="{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}">)"
              R"(<Y29udGVudHs3MkUyRTQ3NS01MjQ4LTQxY2ItQkJFMi05RTFGMUU0QkFGMzB9 value="0"/></obj0>)"
              R"(</inputCurves><inputSurfaces count="1">)"
              R"(<obj0 isNull="0" type="{D21815E0-885C-4996-B493-90E08E953055}">)"
              R"(<Y29udGVudHtEMjE4MTVFMC04ODVDLTQ5OTYtQjQ5My05MEUwOEU5NTMwNTV9 value="0"/></obj0>)"
              R"(</inputSurfaces><inputCustomProperties count="1">)"
              R"(<obj0 isNull="0" type="{161949FE-1A10-44e5-80F6-0B946CA65F5B}">)"
              R"(<Y29udGVudHsxNjE5NDlGRS0xQTEwLTQ0ZTUtODBGNi0wQjk0NkNBNjVGNUJ9/></obj0>)"
              R"(</inputCustomProperties><internalDSPState value="0"/><GUI value="0"/></Preset>)");
}

TEST(AudioPluginState, IsTheSameAfterASecondProcessHadIt) {
    // In this style the child process starts the program anew and runs this test from its
    // beginning up to EXPECT_EXIT, so it inherits no objects from the parent's memory.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const CUserFolders user;
    CPlugin plugin;
    plugin.ChangeEverything();
    const std::string saved = plugin.Save();
    CUserFolders::Write(user.path / "first", saved);
    // std::_Exit runs no destructors, so the child tears down neither its plug-ins nor its user
    // folders. The comparison below decides whether the state survived.
    EXPECT_EXIT(
        {
            CPlugin second;
            second.Load(CUserFolders::Read(user.path / "first"));
            CUserFolders::Write(user.path / "second", second.Save());
            std::_Exit(0);
        },
        testing::ExitedWithCode(0), "");
    EXPECT_EQ(CUserFolders::Read(user.path / "second"), saved);
}

TEST(AudioPluginState, IsSavedWholeByWhoeverSavesAfterEachChange) {
    CPlugin plugin;
    plugin.ChangeEverything();
    const std::string changed = plugin.Save();
    std::string autosaved;
    // Saves from inside the event, so the text is complete only if the event follows the last
    // loaded part. Each event overwrites autosaved, and the last one counts.
    System::CCall autosave([&] { autosaved = plugin.Save(); });
    plugin.host.plugin.GetStateChangedEvent().Connect(autosave);
    plugin.Load("<Preset/>");
    EXPECT_EQ(autosaved, plugin.Save());
    plugin.Load(changed);
    EXPECT_EQ(autosaved, changed);
    plugin.host.plugin.ResetInputsToDefaults();
    EXPECT_EQ(autosaved, plugin.Save());
    // Declared later, autosave is destroyed before plugin, so it must be disconnected here.
    plugin.host.plugin.GetStateChangedEvent().DisconnectAll(&autosave);
}

TEST(AudioPluginState, GivesDefaultsForWhatOldDocumentsLack) {
    // Version 2 takes p1 of 0.5 but ignores the string and the internal state. Version 3 also
    // takes the string, and its 7 ends at 2. Version 4 also takes the internal state, 8. Without a
    // count the parameters stay unread, so 0.5 gives the default 1, while s0 is still read. An
    // unknown object type gives the default curve. Unlike the rest, an internal state that is not
    // read keeps the 5 from ChangeEverything.
    const struct {
        const char* text;
        double gain;
        const char* string;
        int32_t internalState;
        const char* name;
    } cases[] = {
        {"<Preset/>", 1, "start", 5, "Default"},
        {R"(<Preset version="2" progName="Old"><inputParams count="2" p0="0" p1="0.5"/>)"
         R"(<inputStrings count="1" s0="text"/><internalDSPState value="8"/></Preset>)",
         0.5, "start", 5, "Old"},
        {R"(<Preset version="3" progName="Old"><inputParams count="9" p0="0" p1="7"/>)"
         R"(<inputStrings count="1" s0="text"/><internalDSPState value="8"/></Preset>)",
         2, "text", 5, "Old"},
        {R"(<Preset version="4" progName="New"><inputParams count="1" p0="1"/>)"
         R"(<inputStrings count="1"/><internalDSPState value="8"/></Preset>)",
         1, "start", 8, "New"},
        {R"(<Preset version="4"><inputStrings s0="text"/></Preset>)", 1, "text", 5, "Default"},
        {R"(<Preset version="4"><inputParams p0="1" p1="0.5"/><inputCurves count="1">)"
         R"(<obj0 isNull="0" type="{nobody}"/></inputCurves></Preset>)",
         1, "start", 5, "Default"},
    };
    for (const auto& [text, gain, string, internalState, name] : cases) {
        CPlugin plugin;
        // On a new plug-in, a load that did nothing would look the same as one that applied the
        // defaults.
        plugin.ChangeEverything();
        plugin.Load(text);
        EXPECT_EQ(plugin.host.params.GetAt(1).GetValue(), gain) << text;
        EXPECT_EQ(plugin.GetText(), string) << text;
        EXPECT_EQ(plugin.GetCurveValue(), 0) << text;
        EXPECT_EQ(plugin.GetInternalState(), internalState) << text;
        EXPECT_EQ(plugin.GetPresetName(), name) << text;
        EXPECT_EQ(plugin.gui->value, 0) << text;
        // This flag starts out false, so it also shows that the GUI was asked to read, although no
        // case has data for it.
        EXPECT_TRUE(plugin.gui->readWhileSuspended);
        EXPECT_EQ(plugin.gui->suspended, 0);
    }
}

TEST(AudioPluginState, MIDISettingsFollowTheUsersDefaultsWhenItSaysSo) {
    CPlugin plugin;
    plugin.ChangeEverything();
    IMIDICCSetting& setting = plugin.connections.midiController->GetInputCCSettings().GetAt(1);
    // With the flag at 0 and no settings in the document, the 77 from ChangeEverything stays. With
    // the flag at 1, the 99 in the document is passed over and the result is 1.
    plugin.Load(R"(<Preset version="4" MIDIInputDefault="0"/>)");
    EXPECT_EQ(setting.GetNumber(), 77);
    plugin.Load(R"(<Preset version="4" MIDIInputDefault="1"><MIDIInputSettings settingCount="2">)"
                R"(<setting1 version="3" number="99"/></MIDIInputSettings></Preset>)");
    EXPECT_EQ(setting.GetNumber(), 1);
}

TEST(AudioPluginState, NewCustomPropertiesLearnAboutTheAudio) {
    CPlugin source, target;
    source.ChangeEverything();
    // The rate must be known before the load. The document holds the value 3 but no rate, and a
    // new object begins at 0, so 44100 has to arrive through SetAudioInitConfig.
    target.host.Initialize(44100);
    target.Load(source.Save());
    const std::unique_ptr<IDynamicPropertyValue> value(
        target.connections.inputCustomProperties->GetAt(0).CreateValue());
    const auto* const rateValue = static_cast<CRateValue*>(value->GetInterface(CRateValue::ClassId));
    ASSERT_TRUE(rateValue);
    EXPECT_EQ(rateValue->value, 3);
    EXPECT_EQ(rateValue->sampleRate, 44100);
}

TEST(AudioPluginState, CustomPropertiesTakeOnlyTheirOwnClass) {
    struct COther : DataModel::Objects::CEmptyDynamicPropertyValue {
        const char* GetTypeId() const override { return "{other}"; }
        IDynamicPropertyValue* Clone() const override { return new COther; }
    };
    struct CFilter : DSP::CMeterFilter {
        explicit CFilter(const IDynamicPropertyValue& type) {
            inputCustomProperties_.GetAt(0) = DataModel::Objects::CCustomPropertyInfo("", "", nullptr, type);
        }
    };
    CPlugin source;
    source.ChangeEverything();
    const std::string text = source.Save();
    CXmlDataObject state("Preset", 0);
    ASSERT_TRUE(state.LoadFromText(text.c_str()));
    for (const bool isOwn : {false, true}) {
        CTestSettings settings;
        auto* const gui = new CTestGUI;
        CAudioPluginCreationInfo info;
        info.gui = gui;
        // Both rounds load the same document, which holds a CRateValue. A slot made for COther
        // must not accept it, so the lookup below gives null there.
        CTestWrapper host(info, isOwn ? new CFilter(CRateValue()) : new CFilter(COther()), settings);
        host.plugin.LoadState(state);
        const std::unique_ptr<IDynamicPropertyValue> value(
            gui->connections.inputCustomProperties->GetAt(0).CreateValue());
        EXPECT_EQ(value->GetInterface(CRateValue::ClassId) != nullptr, isOwn);
    }
}

TEST(AudioPluginState, UndoBringsBackOnlyWhatChanged) {
    CPlugin plugin;
    plugin.ChangeEverything();
    Serialization::IHistoryManager& history = *plugin.connections.history;
    // The two stored states enclose three changes, so one Undo must turn 0.7 back into 0.1, 4 into
    // 3 and 0.3 into 1.1.
    history.StoreState();
    const std::string before = plugin.Save();
    plugin.connections.inputCurves->GetAt(0).SetValue(CConstantFunction(0.7));
    plugin.connections.inputCustomProperties->GetAt(0).SetValue(CRateValue(4));
    plugin.host.params.GetAt(1).SetValue(0.3);
    history.StoreState();
    // Not in the history, and so none of its business.
    plugin.connections.inputStrings->GetAt(0).SetValue("later");
    history.Undo();
    EXPECT_EQ(plugin.GetText(), "later");
    // Undo left this string alone, so it is put back by hand before the full texts are compared.
    plugin.connections.inputStrings->GetAt(0).SetValue("<a> & \"b\"\n\xC3\xA4");
    EXPECT_EQ(plugin.Save(), before);
}

TEST(AudioPluginState, IsSavedWhole) {
    CPlugin plugin;
    const std::string first = plugin.Save();
    plugin.ChangeEverything();
    const std::string second = plugin.Save();

    // Another thread saves while this one is in the middle of a load, and need not wait for it.
    std::string saved;
    // The handler runs inside the load and joins the other thread, so a save that waited for the
    // load would hang the test. The result must be the old state throughout, although parameter 1
    // is already changing from 1.1 to 1.
    System::CCall save([&] { std::thread([&] { saved = plugin.Save(); }).join(); });
    auto& event = plugin.host.params.GetAt(1).GetValueChangedEvent();
    event.Connect(save);
    plugin.Load(first);
    event.DisconnectAll(&save);
    EXPECT_EQ(saved, second);
    EXPECT_EQ(plugin.Save(), first);

    // The GUI comes last in the saved form. A save that just went on after this load would put p1
    // of 1 from the first state beside the GUI value 6 from the second.
    plugin.gui->whileSaving = [&] { plugin.Load(second); };
    EXPECT_EQ(plugin.Save(), second);
}

TEST(AudioPluginState, SaysWhenAPartCouldNotBeWritten) {
    CPlugin plugin;
    // The GUI now refuses to write. SaveState must report that, yet the other parts still have to
    // reach the document.
    plugin.gui->canSave = false;
    Serialization::CMemDataObject document;
    EXPECT_FALSE(plugin.host.plugin.SaveState(document));
    EXPECT_TRUE(document.HasValue("version"));
    EXPECT_TRUE(document.HasValue("inputCustomProperties"));
}

} // namespace
} // namespace Brisk::Audio::Plugin
