/*
 * Follows a CVSTPluginPropertyValue, a slot that holds a plug-in, through saving, reading, missing
 * files and changed settings. The fixture copies test plug-ins into a temporary folder and acts as
 * the preferences that name this folder. Reading takes two steps: DeSerialize takes in the stored
 * state without loading from a path, and LoadStoredPlugin then loads if the file is installed or
 * chosen. If that fails the slot keeps the state, so that it can be saved again or given to a
 * plug-in that Relocate finds. The last tests cover threads and the state data by itself.
 */
#include "core/serialization/NamedValue.h"
#include "core/system/MessageLoop.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/wrappers/MTProxy.h"
#include "tests/hosting/EmptySlotValue.h"
#include "tests/hosting/vst/TestModule.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <atomic>
#include <cstring>
#include <filesystem>
#include <thread>

namespace Brisk::Audio::VSTHost {
namespace {

using DataModel::Objects::IDynamicPropertyValue;
using PluginHost::IAudioPluginPropertyValue;
using Serialization::CMemDataObject;
using Serialization::CTestStream;
using Serialization::CXmlDataObject;

// A user whose plug-ins lie in a folder of the test.
class VSTPluginPropertyValue : public testing::Test, public virtual Runtime::INamedObjectsFactory {
protected:
    // Marks the folder as chosen by the user, without which LoadStoredPlugin in Read would refuse
    // the plug-ins that lie in it.
    VSTPluginPropertyValue() { chosenFiles_.Add(folder_.path.string().c_str()); }

    void* CreateObject(const char* name, const char* interfaceId) override {
        // Both the name and the interface must match; for other requests the factory gives null.
        const bool known = std::strcmp(name, "vst_plugins_path_x64") == 0 &&
                           std::strcmp(interfaceId, DataModel::Objects::ICaptureString::InterfaceId) == 0;
        if (!known) return nullptr;
        auto* const string = new DataModel::Objects::CCaptureString;
        string->SetValue(folder_.path.string().c_str());
        // The caller gets a void pointer and turns it back into the interface it asked for, so the
        // conversion must start from exactly that interface. With several base classes the address
        // of the object itself could differ.
        return static_cast<DataModel::Objects::ICaptureString*>(string);
    }

    static std::string GetFile(const std::string& name) {
        return name + "." + CVSTPluginPropertyValue::GetVSTPluginExtension();
    }
    // Installs a test plug-in and gives its path.
    std::string Install(const char* plugin, const std::string& name) {
        const std::filesystem::path path = folder_.path / GetFile(name);
        std::filesystem::create_directories(path.parent_path());
        // The temporary module lives to the end of this statement, so its path stays valid during
        // the copy.
        std::filesystem::copy_file(CTestModule(plugin).GetPath(), path);
        return path.string();
    }
    std::unique_ptr<CVSTPluginPropertyValue> Make() {
        auto value = std::make_unique<CVSTPluginPropertyValue>();
        // The preferences come first, because the plug-in folder that stored paths refer to comes
        // from them.
        value->ConnectPreferences(*this);
        DSP::CAudioInitConfig config;
        config.sampleRate = 48000;
        value->SetAudioInitConfig(config);
        return value;
    }
    std::unique_ptr<CVSTPluginPropertyValue> Read(const Serialization::IReadDataStream& stream) {
        std::unique_ptr<CVSTPluginPropertyValue> value = Make();
        EXPECT_TRUE(value->DeSerialize(stream));
        EXPECT_FALSE(value->GetPlugin()) << "only the slot loads it";
        // Whether this succeeded is left to the caller, since some tests read slots whose plug-in
        // is missing.
        value->LoadStoredPlugin(&chosenFiles_);
        return value;
    }
    // Needs a loaded plug-in: neither the slot's pointer nor the parameter count is checked here.
    static DataModel::Objects::ICaptureParam& GetParam(const IAudioPluginPropertyValue& value) {
        return value.GetPlugin()->Get()->GetProcessor().GetParameters().GetAt(0);
    }

    TemporaryFolder folder_;
    System::CChosenFiles chosenFiles_;
};

TEST_F(VSTPluginPropertyValue, IsStoredWithItsPlugin) {
    const std::string path = Install("Effect", "Maker/Echo");
    const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
    // The ID 0 asks for no particular plug-in. The stored ID below is still the plug-in's own,
    // 1415934836, which is VstFourCC("Test").
    ASSERT_TRUE(value->LoadPlugin(path.c_str(), 0));
    GetParam(*value).SetValue(0.25);
    value->GetIOMap().SetInputsCount(1);
    const std::string text = ToText(*value);
    // The plug-in gives its name in the encoding of its time.
    EXPECT_EQ(text, R"(<?xml version="1.0" encoding="UTF-8"?><R type="vst" path="Maker/Echo" )"
                    R"(pluginID="1415934836" savedState="1" pluginName="Test Effect">)"
                    R"(<ioMap inputsCount="1" outputsCount="-1"><inputsMap inCount="1" in0="0"/></ioMap>)"
                    R"(<plugin1415934836 version="2" bypassed="0" uniqueID="1415934836" p0="0.25" p1="0.5" )"
                    "programNumber=\"0\" programName=\"Caf\xE9\"/></R>");

    CXmlDataObject stream("R", 0);
    ASSERT_TRUE(stream.LoadFromText(text.c_str()));
    const std::unique_ptr<CVSTPluginPropertyValue> read = Read(stream);
    ASSERT_TRUE(read->GetPlugin());
    EXPECT_EQ(GetParam(*read).GetValue(), 0.25);
    EXPECT_TRUE(read->GetIOMap() == value->GetIOMap());
    // What was read must be written again in exactly the same form, byte for byte.
    EXPECT_EQ(ToText(*read), text);
    // The same again goes into the loaded plug-in.
    Plugin::IAudioPlugin* const loaded = read->GetPlugin()->Get();
    // Moves the parameter away from its stored value, so that the 0.25 below can come from nowhere
    // but the second reading.
    GetParam(*read).SetValue(1);
    EXPECT_TRUE(read->DeSerialize(stream));
    // The same address shows that the plug-in was kept and not loaded anew.
    EXPECT_EQ(read->GetPlugin()->Get(), loaded);
    EXPECT_EQ(GetParam(*read).GetValue(), 0.25);
}

TEST_F(VSTPluginPropertyValue, KeepsTheStateOfAMissingPlugin) {
    const std::string path = Install("Chunk", "Text");
    CMemDataObject stored;
    {
        // Lives in a block of its own, so the slot and its plug-in are gone before the file is
        // renamed.
        const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
        ASSERT_TRUE(value->LoadPlugin(path.c_str(), 0));
        CMemDataObject state;
        state.WriteInt("version", 2);
        state.WriteBool("bypassed", true);
        // Must be the ID of the loaded plug-in, or the state would be refused.
        state.WriteInt("uniqueID", VstFourCC("Chnk"));
        state.WriteData("chunk", "old", 3);
        EXPECT_TRUE(value->GetPlugin()->Get()->DeSerialize(state));
        value->Serialize(stored);
    }
    const std::string moved = path + ".moved";
    std::filesystem::rename(path, moved);

    const std::unique_ptr<CVSTPluginPropertyValue> missing = Read(stored);
    EXPECT_FALSE(missing->GetPlugin());
    EXPECT_STREQ(missing->GetPluginName(), "Text");
    CMemDataObject again;
    missing->Serialize(again);
    // The slot could not load anything, but a project saved now must lose nothing of what it had.
    EXPECT_EQ(ToText(again), ToText(stored));

    // The clone takes the kept state along and is independent: relocating it leaves the original
    // without a plug-in.
    const std::unique_ptr<IDynamicPropertyValue> copy(missing->Clone());
    auto& relocated = dynamic_cast<CVSTPluginPropertyValue&>(*copy);
    // The two failed attempts must not use up the state, since the third one still has to deliver
    // the bypass and the chunk.
    EXPECT_FALSE(relocated.Relocate("/nowhere"));
    // The file loads, but its ID is VstFourCC("Test") while the state belongs to
    // VstFourCC("Chnk").
    EXPECT_FALSE(relocated.Relocate(CTestModule("Effect").GetPath())) << "another plug-in";
    EXPECT_FALSE(relocated.GetPlugin());
    ASSERT_TRUE(relocated.Relocate(moved.c_str()));
    EXPECT_FALSE(missing->GetPlugin());
    EXPECT_TRUE(relocated.GetPlugin()->Get()->GetProcessor().IsBypassed());
    CMemDataObject state;
    relocated.GetPlugin()->Get()->Serialize(state);
    // Four zeroed characters for three bytes of data leave a terminator for the text comparison.
    char chunk[4] = {};
    uint64_t size = 3;
    EXPECT_TRUE(state.ReadData("chunk", chunk, size));
    EXPECT_STREQ(chunk, "old");
}

TEST_F(VSTPluginPropertyValue, ReadsOldStates) {
    const CTestModule module("Chunk");
    const std::string path = Install("Chunk", "Text");
    // Version 1 numbered nothing and stored programs.
    CXmlDataObject stream("R", 0);
    // The old form is told by the missing version and by an element called just "plugin", without
    // an ID in its name.
    ASSERT_TRUE(stream.LoadFromText(R"(<R type="vst" path="Text" pluginID="0" savedState="1">)"
                                    R"(<plugin bypassed="0" uniqueID="1130917483" chunk="b2xk"/></R>)"));
    // The order matters: the first round finds the file, then it is removed for the second. The
    // old form has to be readable with and without its plug-in.
    for (const bool isMissing : {false, true}) {
        if (isMissing) std::filesystem::remove(path);
        const std::unique_ptr<CVSTPluginPropertyValue> value = Read(stream);
        EXPECT_EQ(value->GetPlugin() == nullptr, isMissing);
    }
    const std::unique_ptr<CVSTPluginAdapter> plugin = module.Load();
    CMemDataObject state;
    state.WriteBool("bypassed", false);
    state.WriteInt("uniqueID", plugin->GetUniqueID());
    state.WriteData("chunk", "old", 3);
    EXPECT_TRUE(plugin->DeSerialize(state));
    EXPECT_EQ(module.GetState().text, "old");
    // A complete state without a version counts as old, and its chunk goes to the plug-in as a
    // single program.
    EXPECT_TRUE(module.GetState().chunkIsPreset);
    // A step of the user after that, which is taken back.
    CTestStream changes(true);
    changes.WriteData("chunk", "now", 3);
    // This stream has no version either, but it holds changes and not a whole state. Its chunk
    // must not be taken for an old one.
    EXPECT_TRUE(plugin->DeSerialize(changes));
    EXPECT_FALSE(module.GetState().chunkIsPreset);
    state.WriteInt("version", 2);
    EXPECT_TRUE(plugin->DeSerialize(state));
    EXPECT_FALSE(module.GetState().chunkIsPreset);
    state.WriteInt("uniqueID", 1);
    state.WriteData("chunk", "bad", 3);
    // The ID belongs to another plug-in, so the state is refused before its chunk gets to this
    // one: the text below is still "old".
    EXPECT_FALSE(plugin->DeSerialize(state));
    EXPECT_EQ(module.GetState().text, "old");
}

TEST_F(VSTPluginPropertyValue, ForgetsTheStateOfAnotherPlugin) {
    const std::string path = Install("Effect", "Any");
    const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
    ASSERT_TRUE(value->LoadPlugin(path.c_str(), 0));
    // Another ID means another plug-in, so the old state must go although the load failed. The
    // name then comes from the file.
    EXPECT_FALSE(value->LoadPlugin("/nowhere/Other.vst", 7));
    EXPECT_STREQ(value->GetPluginName(), "Other");
    EXPECT_EQ(ToText(*value).find("uniqueID"), std::string::npos);
    // The same one that is gone for a while.
    ASSERT_TRUE(value->LoadPlugin(path.c_str(), 0));
    GetParam(*value).SetValue(0.25);
    // This load fails as well, but the ID is that of the plug-in in the slot. The state with its
    // 0.25 is therefore kept, and Relocate can hand it over.
    EXPECT_FALSE(value->LoadPlugin("/nowhere", VstFourCC("Test")));
    EXPECT_STREQ(value->GetPluginName(), "Test Effect");
    ASSERT_TRUE(value->Relocate(path.c_str()));
    EXPECT_EQ(GetParam(*value).GetValue(), 0.25);
}

TEST_F(VSTPluginPropertyValue, FindsAPluginOfAShell) {
    const std::string path = Install("Shell", "All");
    const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
    ASSERT_TRUE(value->LoadPlugin(path.c_str(), 102));
    CMemDataObject stored;
    value->Serialize(stored);
    // One file holds several plug-ins, so the path alone would not do. The ID in the stored state
    // picks 102 again on reading.
    EXPECT_TRUE(stored.HasValue("plugin102"));
    const std::unique_ptr<CVSTPluginPropertyValue> read = Read(stored);
    ASSERT_TRUE(read->GetPlugin());
    EXPECT_EQ(dynamic_cast<CVSTPluginAdapter*>(read->GetPlugin()->Get())->GetUniqueID(), 102);
}

// The user may have gone on to a newer version of the plug-in, or the file may be damaged.
TEST_F(VSTPluginPropertyValue, KeepsAPluginWhoseStateIsNotWhole) {
    const std::string path = Install("Effect", "Echo");
    const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
    ASSERT_TRUE(value->LoadPlugin(path.c_str(), 0));
    // Both values differ from the defaults, 1 and 0.5, so the cases below can tell a restored
    // value from one that fell back.
    value->GetPlugin()->Get()->GetProcessor().SetParameter(0, 0.25);
    value->GetPlugin()->Get()->GetProcessor().SetParameter(1, 0.75);
    const std::string whole = ToText(*value);
    // Each case cuts one attribute out of a whole state, or puts a damaged one in its place. A
    // lost or unreadable parameter falls back to its default, while the other one and the plug-in
    // itself stay.
    const struct {
        const char* missing;
        double level, tone;
        const char* damage = "";
    } cases[] = {{R"( p1="0.75")", 0.25, 0.5},
                 {R"( p0="0.25")", 1, 0.75},
                 {R"( p0="0.25")", 1, 0.75, R"( p0="loud")"},
                 {R"( programNumber="0")", 0.25, 0.75},
                 {R"( bypassed="0")", 0.25, 0.75},
                 {R"( savedState="1")", 0.25, 0.75}};
    for (const auto& [missing, level, tone, damage] : cases) {
        std::string text = whole;
        // If the stored form ever changes, the case fails here with its name, and not in the
        // replacement, which would throw for a position that was not found.
        ASSERT_NE(text.find(missing), std::string::npos) << missing;
        text.replace(text.find(missing), std::strlen(missing), damage);
        CXmlDataObject stream("R", 0);
        ASSERT_TRUE(stream.LoadFromText(text.c_str()));
        const std::unique_ptr<CVSTPluginPropertyValue> read = Read(stream);
        ASSERT_TRUE(read->GetPlugin()) << missing;
        auto& params = read->GetPlugin()->Get()->GetProcessor().GetParameters();
        EXPECT_EQ(params.GetAt(0).GetValue(), level) << missing;
        EXPECT_EQ(params.GetAt(1).GetValue(), tone) << missing;
    }
}

TEST_F(VSTPluginPropertyValue, LoadsOnlyWhatIsInstalledOrChosen) {
    const std::string installed = Install("Effect", "Maker/Echo");
    const TemporaryFolder elsewhere;
    // Forward slashes, as in stored paths, because the path is compared as text after it has been
    // written again.
    const std::string planted = (elsewhere.path / GetFile("Planted")).generic_string();
    std::filesystem::copy_file(installed, planted);
    const std::string name = planted.substr(0, planted.rfind('.'));
    // The first ".." leads from Maker back to the plug-in folder and the second one out of it,
    // into the other temporary folder next to it.
    const std::string wayOut = "Maker/../../" + elsewhere.path.filename().string() + "/Planted";
    const auto isLoaded = [&](const std::string& path) {
        CMemDataObject state;
        state.WriteString("path", path.c_str());
        const std::unique_ptr<CVSTPluginPropertyValue> value = Read(state);
        CMemDataObject again;
        value->Serialize(again);
        Core::CCharString written;
        EXPECT_TRUE(Serialization::ReadValue(again, "path", written));
        // The path must come back unchanged whether the plug-in was loaded or not, so that a
        // refusal does not spoil the project.
        EXPECT_STREQ(written, path.c_str());
        return value->GetPlugin() != nullptr;
    };
    EXPECT_TRUE(isLoaded("Maker/Echo"));
    EXPECT_FALSE(isLoaded(name));
    EXPECT_FALSE(isLoaded(wayOut));
    // The same absolute name that was refused above is accepted once the user has chosen the file.
    // The list holds it with its extension, the state without.
    chosenFiles_.Add(planted.c_str());
    EXPECT_TRUE(isLoaded(name));
}

// A skin can write the setting, too, and have him pick a folder for something else.
TEST_F(VSTPluginPropertyValue, LoadsFromAFolderThatTheUserPicked) {
    Install("Effect", "Echo");
    CMemDataObject state;
    state.WriteString("path", "Echo");
    // Does without Read, which would pass the fixture's list, where the folder is already allowed.
    const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
    ASSERT_TRUE(value->DeSerialize(state));
    System::CChosenFiles remembered;
    EXPECT_FALSE(value->LoadStoredPlugin(&remembered));
    // A folder picked for some other purpose is not enough. Permission comes with the list of
    // plug-in folders below.
    System::CChosenFiles::OfThisSession().Add(folder_.path.string().c_str());
    EXPECT_FALSE(value->LoadStoredPlugin(&remembered));
    System::CChosenFiles::PluginFoldersOfThisSession().Add(folder_.path.string().c_str());
    EXPECT_TRUE(value->LoadStoredPlugin(&remembered));
    // Success also enters the folder in the list that was passed in, so the caller must keep that
    // list for it to last.
    EXPECT_TRUE(remembered.Has(folder_.path.string().c_str())) << "in later sessions";
}

TEST_F(VSTPluginPropertyValue, TakesChanges) {
    const std::string path = Install("Effect", "Echo");
    const std::unique_ptr<CVSTPluginPropertyValue> value = Make();
    ASSERT_TRUE(value->LoadPlugin(path.c_str(), 0));
    Plugin::IAudioPlugin* const loaded = value->GetPlugin()->Get();
    // The argument makes this a stream of changes: what it does not mention stays as it is. While
    // it is empty the loaded plug-in must not even be replaced.
    CTestStream changes(true);
    EXPECT_TRUE(value->DeSerialize(changes));
    EXPECT_EQ(value->GetPlugin()->Get(), loaded);
    changes.WriteString("path", "Elsewhere");
    EXPECT_TRUE(value->DeSerialize(changes));
    // A new path drops the plug-in, but the name was not among the changes and remains.
    EXPECT_FALSE(value->GetPlugin());
    EXPECT_STREQ(value->GetPluginName(), "Test Effect");

    // Here the stream counts as complete, so a missing name means that there is none, and the name
    // is taken from the path.
    EXPECT_FALSE(value->DeSerialize(CTestStream(false)));
    EXPECT_STREQ(value->GetPluginName(), "Elsewhere") << "a complete stream without a name";
}

TEST_F(VSTPluginPropertyValue, StartsEmpty) {
    const auto value = PluginHost::CreateEmptySlotValue<CVSTPluginPropertyValue>();
    // A path outside of the folder stays whole.
    value->LoadPlugin(GetFile("/else/where/Echo").c_str(), 5);
    EXPECT_NE(ToText(*value).find(R"(path="/else/where/Echo")"), std::string::npos) << ToText(*value);
}

// It is saved on several threads at once, also when the user has just picked another folder.
TEST(VSTPluginPropertyValueThreads, FollowTheSetting) {
    using namespace DataModel::Objects;
    struct CSettings : public virtual Runtime::INamedObjectsFactory {
        // The thread starts in the body of the constructor, when the folder value already exists.
        CSettings() { thread.Start(); }
        void* CreateObject(const char*, const char*) override {
            using CProxy = DataModel::TCaptureValueMTProxy<const char*, IConstStringInfo>;
            return static_cast<ICaptureString*>(new CProxy(folder, nullptr, &thread));
        }
        System::CMessageLoop thread;
        // Declared after the thread and so destroyed before it. Changes to it are made on that
        // thread.
        CCaptureString folder;
    } settings;
    // Declared after the settings, so it is destroyed while their thread still exists.
    CVSTPluginPropertyValue value;
    value.ConnectPreferences(settings);
    std::atomic<bool> isOver{false};
    std::thread other([&] {
        // Reads the path without a pause, so that its calls fall into the changes made by the loop
        // below.
        while (!isOver)
            value.GetVSTPluginsPath();
    });
    for (int i = 0; i < 1000; ++i) {
        const std::string folder = "folder" + std::to_string(i);
        DataModel::TCall pick([&] { settings.folder.SetValue(folder.c_str()); });
        // The call object lies on the stack and its result is checked in the next line, so the
        // change must be done when Invoke returns.
        settings.thread.Invoke(&pick, false);
        EXPECT_STREQ(value.GetVSTPluginsPath(), folder.c_str());
    }
    // Has to come before the join, or the other thread would never leave its loop.
    isOver = true;
    other.join();
}

TEST(VSTStateData, HoldsWhatItRead) {
    CMemDataObject state;
    state.WriteInt("version", 2);
    state.WriteBool("bypassed", true);
    state.WriteInt("uniqueID", 5);
    state.WriteDouble("p0", 0.5);
    // p1 is left out on purpose: reading has to go on past the gap and still find p2.
    state.WriteDouble("p2", 0.5);
    state.WriteInt("programNumber", 1);
    CVSTStateData data;
    // A program number needs its name, so the state is refused until the name is added below.
    EXPECT_FALSE(data.DeSerialize(state)) << "without a program name";
    state.WriteString("programName", "One");
    EXPECT_TRUE(data.DeSerialize(state));
    EXPECT_TRUE(data.GetData().HasValue("p2")) << "one that is damaged does not end them";
    CMemDataObject written;
    data.Serialize(written);
    EXPECT_THAT(ToText(written), testing::HasSubstr("programName"));

    CTestStream changes(true);
    changes.WriteDouble("p0", 0.75);
    // Changes are merged into the data held so far: p0 gets its new value, and the ID, which the
    // changes do not mention, stays.
    EXPECT_TRUE(data.DeSerialize(changes));
    double value = 0;
    EXPECT_TRUE(data.GetData().ReadDouble("p0", value));
    EXPECT_EQ(value, 0.75);
    EXPECT_TRUE(data.GetData().HasValue("uniqueID"));
}

} // namespace
} // namespace Brisk::Audio::VSTHost
