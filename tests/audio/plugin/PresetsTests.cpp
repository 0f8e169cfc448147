/*
 * Checks how a plug-in lists, loads, steps through and writes presets, using real files in folders
 * made for each test. WritePreset puts small documents there, and CPlugin then builds an instance
 * that finds them; a file written later is listed after RefreshPresets. The tests load through the
 * lists, paths, MIDI or the history and compare the name and the gain, which tell the presets
 * apart. Describe turns a tree of folders into one string, so that nesting, order and numbers are
 * checked together.
 */
#include "audio/midi/MIDIEventFields.h"
#include "audio/plugin/PresetsManager.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <set>
#include <sstream>

namespace Brisk::Audio::Plugin {
namespace {

// A plug-in whose factory presets are F1 to F3. Presets hold the gain.
class Presets : public testing::Test {
protected:
    Presets() {
        for (const char* const name : {"F1", "F2", "F3"})
            WritePreset("factory", name, 0);
    }

    // The name goes into the document and into the file name. Of the two parameters only p1, the
    // gain, is written.
    void WritePreset(const std::string& folder, const std::string& name, double gain) {
        std::ostringstream text;
        text << "<Preset version=\"4\" progName=\"" << name << "\"><inputParams count=\"2\" p1=\"" << gain
             << "\"/></Preset>";
        CUserFolders::Write(user_.path / folder / (name + ".preset"), text.str());
    }

    // The order of the members matters: host needs settings and reads gui through MakeInfo while
    // it is being built, and presets refers into host.
    struct CPlugin {
        explicit CPlugin(const std::filesystem::path& folder, DSP::IFilter* filter = new DSP::CMeterFilter)
            : settings((folder / "factory/").string(), (folder / "user/").string()),
              host(MakeInfo(), filter, settings) {}

        CAudioPluginCreationInfo MakeInfo() const {
            CAudioPluginCreationInfo info;
            info.gui = gui;
            // Makes program changes wait for the refresh command, which SelectProgram runs.
            info.options.guiThreadProgramChanges = true;
            return info;
        }
        double GetGain() const { return host.params.GetAt(1).GetValue(); }
        // The caller owns the array. The string copies it before the temporary pointer frees it at
        // the end of the statement.
        std::string GetName() const { return std::unique_ptr<char[]>(presets.GetCurrentPresetName()).get(); }
        void SendMIDI(MIDI::EMIDIEventType type, int32_t data1, int32_t data2 = 0) {
            MIDI::CMIDIEvent event;
            CMIDICCMessage message;
            SetMIDIEventType(event, type);
            SetMIDIEventData1(event, data1);
            SetMIDIEventData2(event, data2);
            host.plugin.HandleMIDIEvent(event, message);
        }
        // Program changes wait for the GUI thread, which is this one.
        void SelectProgram(int32_t program) {
            SendMIDI(MIDI::EMIDIEventType::ProgramChange, program);
            // Without this the program would still be waiting when the test looks at the name.
            gui->connections.guiRefreshCommand->Execute();
        }

        CTestSettings settings;
        CTestGUI* gui = new CTestGUI;
        CTestWrapper host;
        CPresetsManager& presets = host.plugin.GetPresetsManager();
    };

    // "folder(sub-folder(presets) presets)"
    static std::string Describe(const IPresetsManager::IPresetsFolder& folder,
                                const IPresetsManager::IPresets& presets) {
        std::string text = folder.GetName() + std::string("(");
        for (int32_t i = 0; i < folder.GetFolders().GetCount(); ++i)
            text += Describe(folder.GetFolders().GetAt(i), presets) + " ";
        for (int32_t i = 0; i < folder.GetItems().GetCount(); ++i) {
            // Folders hold only numbers into the flat list of presets, so the list that belongs to
            // the folder must be passed along.
            const int32_t index = folder.GetItems().GetAt(i);
            text += std::to_string(index) + presets.GetAt(index).GetName() + " ";
        }
        // Takes off the space after the last entry. An empty folder ends in its bracket and stays
        // as "B()".
        if (text.back() == ' ') text.pop_back();
        return text + ")";
    }

    CUserFolders user_;
};

TEST_F(Presets, LinksInCirclesEnd) {
    WritePreset("user/A", "a", 0);
    std::error_code error;
    // Both links lead from A back to the folder above it, so following them would never end.
    for (const char* const link : {"user/A/1", "user/A/2"})
        std::filesystem::create_directory_symlink(user_.path / "user", user_.path / link, error);
    if (error) GTEST_SKIP() << "no links here";
    // This link makes no circle: B shows the preset of A a second time under its own number, while
    // the links back to the top appear in neither.
    std::filesystem::create_directory_symlink(user_.path / "user/A", user_.path / "user/B");
    CPlugin plugin(user_.path);
    EXPECT_EQ(Describe(plugin.presets.GetUserPresetsFolder(), plugin.presets.GetUserPresets()),
              "User Presets(A(0a) B(1a))");
}

TEST_F(Presets, FoldersAreNumberedDepthFirstAndBecomeBanks) {
    WritePreset("user/A", "a1", 0.1);
    WritePreset("user/A", "a2", 0.2);
    WritePreset("user/A/Deep", "d", 0.3);
    std::filesystem::create_directories(user_.path / "user/B");
    WritePreset("user", "u1", 0.4);
    // Missing from the list below because of its ending in capitals. Being empty would not keep it
    // out, as the empty damaged.preset of a later test is listed.
    CUserFolders::Write(user_.path / "user/u0.PRESET", "");
    CPlugin plugin(user_.path);
    EXPECT_EQ(Describe(plugin.presets.GetFactoryPresetsFolder(), plugin.presets.GetFactoryPresets()),
              "Factory Presets(0F1 1F2 2F3)");
    EXPECT_EQ(Describe(plugin.presets.GetUserPresetsFolder(), plugin.presets.GetUserPresets()),
              "User Presets(A(Deep(0d) 1a1 2a2) B() 3u1)");

    plugin.settings.GetDefaultSettings().SetProgramChangeChannel(0);
    // A bank of -1 selects none, so that of the last program stays.
    const struct {
        int32_t bank, program;
        const char* name;
        double gain;
    } cases[] = {{1, 2, "a2", 0.2}, {-1, 0, "d", 0.3}, {1, 3, "d", 0.3}, {2, 0, "d", 0.3}, {3, 0, "u1", 0.4},
                 {3, 1, "u1", 0.4}, {4, 0, "u1", 0.4}, {0, 1, "F2", 0},  {-1, 2, "F3", 0}, {0, 3, "F3", 0}};
    for (const auto& [bank, program, name, gain] : cases) {
        // Controller 32 is the low part of MIDI's bank select. It only chooses; the program change
        // that follows does the loading.
        if (bank >= 0) plugin.SendMIDI(MIDI::EMIDIEventType::ControlChange, 32, bank);
        plugin.SelectProgram(program);
        EXPECT_EQ(plugin.GetName(), name) << bank << " " << program;
        EXPECT_EQ(plugin.GetGain(), gain) << bank << " " << program;
    }
    plugin.presets.GetUserPresets().GetAt(1).Load();
    EXPECT_EQ(plugin.GetName(), "a1");
    // The last bank sent was 0, where program 2 is F3. Getting a2 shows that loading a1 from the
    // list has moved the bank to A.
    plugin.SelectProgram(2);
    EXPECT_EQ(plugin.GetName(), "a2");
}

TEST_F(Presets, SteppingGoesRound) {
    WritePreset("user", "u", 0.4);
    CPlugin plugin(user_.path);
    EXPECT_EQ(plugin.GetName(), "Default Settings");
    // The default settings are not in the list, so the first step goes to its start. The user's
    // presets follow the factory's, and after the last comes the first again.
    for (const char* const name : {"F1", "F2", "F3", "u", "F1"}) {
        plugin.presets.NextPreset();
        EXPECT_EQ(plugin.GetName(), name);
    }
    plugin.presets.PreviousPreset();
    EXPECT_EQ(plugin.GetName(), "u");

    // Has neither folder, so there is nothing to step to and the state stays.
    CPlugin none(user_.path / "nowhere");
    none.presets.NextPreset();
    none.presets.PreviousPreset();
    EXPECT_EQ(none.GetName(), "Default Settings");
}

TEST_F(Presets, ASavedPresetIsListedAndLoads) {
    // SavePreset does not make the folder, so it has to be there.
    std::filesystem::create_directories(user_.path / "user");
    CPlugin plugin(user_.path);
    const std::string path = (user_.path / "user" / "Mine.preset").string();
    // Whoever still shows the old list may use it.
    IPresetsManager::IPresets& oldList = plugin.presets.GetUserPresets();
    plugin.host.params.GetAt(1).SetValue(0.6);
    EXPECT_TRUE(plugin.presets.SavePreset(path.c_str()));
    EXPECT_EQ(plugin.GetName(), "Mine");
    // Saving put a new list in place. The old one is still alive and unchanged, so a menu that
    // shows it does not end up with wrong numbers.
    EXPECT_EQ(oldList.GetCount(), 0);
    ASSERT_EQ(plugin.presets.GetUserPresets().GetCount(), 1);
    plugin.host.params.GetAt(1).SetValue(0.1);
    EXPECT_TRUE(plugin.presets.GetUserPresets().GetAt(0).Load());
    EXPECT_EQ(plugin.GetGain(), 0.6);
}

TEST_F(Presets, KnowsWhichFileTheStateBelongsTo) {
    CPlugin plugin(user_.path);
    const auto getFile = [&] {
        return std::string(std::unique_ptr<char[]>(plugin.presets.GetCurrentPresetFile()).get());
    };
    const std::string saved = (user_.path / "saved.preset").string();
    const std::string loaded = (user_.path / "factory/F1.preset").string();
    Serialization::IHistoryManager& history = *plugin.gui->connections.history;
    EXPECT_EQ(getFile(), "");
    EXPECT_TRUE(plugin.presets.SavePreset(saved.c_str()));
    EXPECT_EQ(getFile(), saved);
    // Stores the state while it belongs to the saved file, so that Undo has something to go back
    // to. The file name must come back with it.
    history.StoreState();
    EXPECT_TRUE(plugin.presets.LoadPreset(loaded.c_str()));
    EXPECT_EQ(getFile(), loaded);
    history.StoreState();
    history.Undo();
    EXPECT_EQ(getFile(), saved);

    // As the host does.
    Serialization::CMemDataObject state;
    EXPECT_TRUE(plugin.host.plugin.SaveState(state) && plugin.host.plugin.LoadState(state));
    // A state that comes from the host belongs to no file, even if it was saved a moment ago while
    // one was current.
    EXPECT_EQ(getFile(), "");
}

TEST_F(Presets, FailuresAreReportedAndChangeNothing) {
    WritePreset("user", "good", 0.4);
    const std::string good = (user_.path / "user/good.preset").string();
    const std::string stored = CUserFolders::Read(good);
    CPlugin plugin(user_.path);
    plugin.host.params.GetAt(1).SetValue(0.6);
    // Sorts before "good", so it is number 0 of the user's presets below.
    const std::string damaged = (user_.path / "user/damaged.preset").string();
    CUserFolders::Write(damaged, "");
    plugin.presets.RefreshPresets();
    // From no text at all to a document cut off after 70 characters, one into its closing tag.
    // There the gain of 0.4 is complete and must still not be taken over.
    for (const std::string& text :
         {std::string(), std::string("no document"), std::string("<Preset/>"), stored.substr(0, 70)}) {
        CUserFolders::Write(damaged, text);
        EXPECT_FALSE(plugin.presets.LoadPreset(damaged.c_str())) << text;
        EXPECT_FALSE(plugin.presets.GetUserPresets().GetAt(0).Load()) << text;
    }
    EXPECT_FALSE(plugin.presets.LoadPreset((user_.path / "missing.preset").string().c_str()));
    EXPECT_FALSE(plugin.presets.LoadPreset(nullptr));
    // Neither the gain set by hand nor the name was touched by the loads that failed.
    EXPECT_EQ(plugin.GetGain(), 0.6);
    EXPECT_EQ(plugin.GetName(), "Default Settings");
    // Whoever steps gets past it.
    plugin.presets.PreviousPreset();
    EXPECT_EQ(plugin.GetName(), "good");
    // The damaged preset stands between "good" and F3. Its load fails, so the step goes on to the
    // next one.
    plugin.presets.PreviousPreset();
    EXPECT_EQ(plugin.GetName(), "F3");

    plugin.gui->canSave = false;
    EXPECT_FALSE(plugin.presets.SavePreset(good.c_str()));
    // The file still has its old contents, so a state that cannot be saved does not cost the user
    // the preset that was there.
    EXPECT_EQ(CUserFolders::Read(good), stored);
    plugin.gui->canSave = true;
    EXPECT_FALSE(plugin.presets.SavePreset((user_.path / "missing/x.preset").string().c_str()));
    EXPECT_FALSE(plugin.presets.SavePreset(nullptr));
}

TEST_F(Presets, TheUsersDefaultComesFirstThenTheFactorysThenNone) {
    std::filesystem::create_directories(user_.path / "user");
    WritePreset("factory", "Default", 0.2);
    // A default in a sub-folder does not count: the gain after the start is the factory's 0.2, not
    // 0.3.
    WritePreset("user/Sub", "Default", 0.3);
    CPlugin plugin(user_.path);
    plugin.host.Initialize(48000, 64, true);
    EXPECT_EQ(plugin.GetGain(), 0.2);
    plugin.host.params.GetAt(1).SetValue(0.6);
    EXPECT_TRUE(plugin.presets.SaveDefaultPreset());
    plugin.host.params.GetAt(1).SetValue(0.7);
    plugin.presets.LoadDefaultPreset();
    // Now the user's own default of 0.6 goes before the factory's 0.2, until it is deleted.
    EXPECT_EQ(plugin.GetGain(), 0.6);
    plugin.presets.DeleteDefaultPreset();
    plugin.presets.LoadDefaultPreset();
    EXPECT_EQ(plugin.GetGain(), 0.2);

    CPlugin none(user_.path / "nowhere");
    none.host.params.GetAt(1).SetValue(0.6);
    none.presets.LoadDefaultPreset();
    // Without any default file the parameters go back to their built-in values, here 1, rather
    // than keeping 0.6.
    EXPECT_EQ(none.GetGain(), 1);
}

TEST_F(Presets, PresetsOfTheFilterReplaceFactoryFiles) {
    // The order of the members matters: list takes the addresses of gain and none, and presets is
    // built from list.
    struct CFilter : DSP::CMeterFilter {
        const DSP::ILegacyPresets& GetLegacyPresets() const override { return presets; }
        const double gain = 0.5;
        const double none = 0;
        const DSP::CLegacyPreset list[7] = {{0, "Half", nullptr, 1, &gain}, {0, "Empty", nullptr, 0, nullptr},
                                            {1, "Any", nullptr, 1, &gain},  {1, nullptr, nullptr, 1, &none},
                                            {0, "1/2", nullptr, 1, &gain},  {0, "half 2", nullptr, 1, &gain},
                                            {0, "HALF", nullptr, 1, &gain}};
        const DSP::CLegacyPresets presets{7, list};
    };
    CPlugin plugin(user_.path, new CFilter);
    IPresetsManager::IPresets& presets = plugin.presets.GetFactoryPresets();
    // The files F1 to F3 are gone from the list. The fourth entry has no name and shows as a bare
    // 3, and "41/2" is number 4 with the name "1/2".
    EXPECT_EQ(Describe(plugin.presets.GetFactoryPresetsFolder(), presets),
              "Factory Presets(0Half 1Empty 2Any 3 41/2 5half 2 6HALF)");
    plugin.host.params.GetAt(0).SetValue(1);
    EXPECT_TRUE(presets.GetAt(0).Load());
    // Loading a preset of the filter also takes back the Bypass set above.
    EXPECT_EQ(plugin.host.params.GetAt(0).GetValue(), 0);
    EXPECT_EQ(plugin.GetGain(), 0.5);
    presets.GetAt(2).Load();
    const double random = plugin.GetGain();
    // Entries that begin with 1 vary by chance: with 0.5 the gain lands somewhere else, and with
    // 0, as in the next one, it stays where it is.
    EXPECT_NE(random, 0.5);
    presets.GetAt(3).Load();
    EXPECT_EQ(plugin.GetGain(), random);
    presets.GetAt(1).Load();
    // An entry without values gives 0, not the parameter's default of 1.
    EXPECT_EQ(plugin.GetGain(), 0);

    plugin.presets.WriteFactoryPresets();
    // Writing the files must leave the current state as it was.
    EXPECT_EQ(plugin.GetGain(), 0);
    EXPECT_TRUE(plugin.presets.LoadPreset((user_.path / "user/Factory/Half.preset").string().c_str()));
    EXPECT_EQ(plugin.GetGain(), 0.5);
    EXPECT_EQ(plugin.GetName(), "Half");
    // Expects five files of seven presets, as the two that vary by chance are not written. The
    // slash becomes an underscore. "HALF" clashes with "Half" when case is ignored, and "half 2"
    // has taken the next name, so it becomes "HALF 3".
    std::set<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(user_.path / "user/Factory"))
        files.insert(file.path().stem().string());
    EXPECT_EQ(files, (std::set<std::string>{"1_2", "Empty", "HALF 3", "Half", "half 2"}));
}

TEST_F(Presets, TheUserGetsFactoryPresetsAsFiles) {
    // The user's own file has the name of a factory preset but a gain of 0.2. It must stay as it
    // is, while F1 and F3 are written next to it.
    WritePreset("user/Factory", "F2", 0.2);
    const std::string own = CUserFolders::Read(user_.path / "user/Factory/F2.preset");
    CPlugin plugin(user_.path);
    plugin.presets.WriteFactoryPresets();
    for (const std::string name : {"F1", "F3"}) {
        const std::string file = (user_.path / "user/Factory" / (name + ".preset")).string();
        EXPECT_TRUE(plugin.presets.LoadPreset(file.c_str()));
        EXPECT_EQ(plugin.GetName(), name);
        EXPECT_EQ(plugin.GetGain(), 0);
    }
    EXPECT_EQ(CUserFolders::Read(user_.path / "user/Factory/F2.preset"), own);

    std::filesystem::remove_all(user_.path / "factory");
    std::filesystem::remove_all(user_.path / "user");
    // With no factory presets left there is nothing to write, so not even the folder is made.
    CPlugin(user_.path).presets.WriteFactoryPresets();
    EXPECT_FALSE(std::filesystem::exists(user_.path / "user/Factory"));
}

} // namespace
} // namespace Brisk::Audio::Plugin
