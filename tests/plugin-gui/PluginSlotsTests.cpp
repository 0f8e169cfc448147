/*
 * Tests skins that host other plug-ins, and the saving of everything such a skin holds. The first
 * test opens the editor of a hosted plug-in and follows a change back to the outer one. SavedSkin
 * then fills five objects of each kind with the values 1 to 5, and Describe turns them into a line
 * of digits in which a lost object stands out. SkinOfASong builds on it: it keeps the saved song
 * as text and compares it after each step in which the song's own skin could not be loaded. Its
 * helpers queue answers to dialogs before the call that opens them.
 */
#include "audio/plugin/PresetsManager.h"
#include "audio/plugin/StateDocument.h"
#include "math/Constant.h"
#include "tests/hosting/vst/TestModule.h"
#include "tests/plugin-gui/EditorFixture.h"

namespace Brisk::Audio::Plugin {
namespace {

using namespace DataModel::Objects;

// Skins host other plug-ins, and show those without an editor with a skin, too.
TEST_F(EditorTest, ASkinIsTheEditorOfAHostedPlugin) {
    // The unusual size of 177 by 133 is found again in the window of the hosted plug-in, which
    // proves that this skin made it.
    const std::string generic = (folder.path / "generic.xml").string();
    TemporaryFolder::Write(generic, "<SKIN><INVISIBLE_PARAM_BUTTON positions_count='2' param_id='dsp.input0' "
                                    "width='177' height='133'/></SKIN>");
    TemporaryFolder::Write(folder.path / "Skins/default.xml",
                           "<SKIN><PROPERTY id='slot' persistent='true'/><PARAM id='show' type='boolean'/>"
                           "<ROW><INVISIBLE_ACTION_BUTTON action_id='host' width='20' height='20'/>"
                           "<INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/></ROW>"
                           "<ACTION id='host' type='load_plugin_action' plugin_property_id='slot' "
                           "plugin_show_editor_param_id='show' generic_editor_skin_path='" +
                               generic + "'/><ACTION id='probe' type='probe' ids='slot show'/></SKIN>");
    ASSERT_TRUE(Open());
    // The lookup is a function, as the probe has to be asked again whenever the property is
    // needed.
    const auto find = [&] { return probe.Find<ICaptureCustomProperty>("slot"); };
    ASSERT_TRUE(find());
    const VSTHost::CTestModule module("Chunk");
    VSTHost::CVSTPluginPropertyValue value;
    value.SetAudioInitConfig({44100, 512});
    ASSERT_TRUE(value.LoadPlugin(module.GetPath(), 0));
    find()->SetValue(value);

    const auto show = [&] {
        // "Center Editor".
        gui.ChooseFromMenu(5);
        // The point lies in the host button, 20 by 20 at the start of the row. The menu choice has
        // to be waiting before this click.
        Click(10, 10);
        return gui.GetActiveWindow();
    };
    GUI::IWindow* const editor = show();
    ASSERT_TRUE(editor);
    EXPECT_EQ(editor->GetClientSize(), Core::C2DSize(177, 133));
    // What the user changes there is a change of this plug-in.
    int changes = 0;
    System::CCall changed([&] { ++changes; });
    plugin->editor->GetStateChangedEvent().Connect(changed);
    // The button there covers the whole skin and has two positions, so one click changes the
    // parameter of the hosted plug-in.
    gui.Click(*editor->GetContentWidget(), {10, 10});
    // The event may come some time after the click, so the message loop runs until it does.
    EXPECT_TRUE(gui.RunUntil([&] { return changes > 0; }));
    plugin->editor->GetStateChangedEvent().DisconnectAll(&changed);

    // The plug-in comes back with the skin, and both go together.
    plugin->editor->Close();
    // Closing the outer editor must take the window of the hosted plug-in with it.
    EXPECT_FALSE(gui.GetActiveWindow());
    ASSERT_TRUE(Open());
    EXPECT_TRUE(show());
    // Here the plug-in is destroyed while both windows are still open.
    plugin.reset();
}

// A skin with five objects of each kind that is saved. Of the plug-ins in its slots the parameters are
// stored.
class SavedSkin : public EditorTest {
protected:
    static constexpr int Count = 5;
    static constexpr const char* Kinds[] = {"slot", "param", "curve", "text", "item"};

    SavedSkin() {
        std::string objects, ids;
        for (int i = 0; i < Count; ++i) {
            // The string first closes the quote of the id, so one piece finishes the start tag of
            // each kind: "slot0' persistent='true'".
            const std::string n = std::to_string(i), end = n + "' persistent='true'";
            objects += "<PROPERTY id='slot" + end + "/><PARAM id='param" + end +
                       " max='9'/><CURVE id='curve" + end + "/><STRING id='text" + end +
                       "/><ACTION id='host" + n + "' type='load_plugin_action' plugin_property_id='slot" + n +
                       "'/><INVISIBLE_ACTION_BUTTON action_id='host" + n + "' width='9' height='9'/>";
            // The probe can only find objects whose ids it is given, so each kind of each index
            // goes into its list.
            for (const char* const kind : Kinds)
                ids += GetId(kind, i) + " ";
        }
        TemporaryFolder::Write(folder.path / "Skins/default.xml",
                               "<SKIN>" + objects +
                                   "<COLLECTION id='item' count='5' persistent='true'>"
                                   "<PARAM id='$item_id$.x' persistent='true' max='9'/></COLLECTION>"
                                   "<INVISIBLE_ACTION_BUTTON action_id='probe' width='9' height='9'/>"
                                   "<ACTION id='probe' type='probe' ids='" +
                                   ids + "'/></SKIN>");
    }

    // Members of the collection have ids of another form: index 1 gives "item[1].x", whereas a
    // slot gives "slot1".
    static std::string GetId(const std::string& kind, int index) {
        const std::string number = std::to_string(index);
        return kind == "item" ? "item[" + number + "].x" : kind + number;
    }
    // The first parameter of the plug-in in a slot, or null.
    ICaptureParam* FindHosted(const std::string& slot) const {
        // Each step may fail: the skin may lack the slot, its value may be no plug-in value, and
        // that value may hold no plug-in. All three give null.
        const auto* const property = probe.Find<ICaptureCustomProperty>(slot);
        const auto* const value =
            property ? Runtime::GetInterface<PluginHost::IAudioPluginPropertyValue>(property->GetValue())
                     : nullptr;
        return value && value->GetPlugin()
                   ? &value->GetPlugin()->Get()->GetProcessor().GetParameters().GetAt(0)
                   : nullptr;
    }

    void Fill() {
        const VSTHost::CTestModule module("Effect");
        // A hosted library is only loaded from a state once it is in this list, so the tests that
        // load the state again depend on this line.
        System::CChosenFiles((folder.path / "chosen.files").string()).Add(module.GetPath());
        for (int i = 0; i < Count; ++i) {
            VSTHost::CVSTPluginPropertyValue plugin;
            ASSERT_TRUE(plugin.LoadPlugin(module.GetPath(), 0));
            probe.Find<ICaptureCustomProperty>(GetId("slot", i))->SetValue(plugin);
            // Eighths are exact in binary. Describe can multiply by 8 and cut off the fraction:
            // slot 2 stores 0.375 and reads 3.
            FindHosted(GetId("slot", i))->SetValue((i + 1) / 8.0);
            probe.Find<ICaptureParam>(GetId("param", i))->SetValue(i + 1);
            probe.Find<ICaptureCurve>(GetId("curve", i))->SetValue(Math::CConstantFunction(i + 1));
            probe.Find<ICaptureString>(GetId("text", i))->SetValue(std::to_string(i + 1).c_str());
            probe.Find<ICaptureParam>(GetId("item", i))->SetValue(i + 1);
        }
    }
    // A digit for each object, in the order of the kinds; "-" for an empty slot.
    std::string Describe() const {
        // A complete skin gives "12345" five times. A missing plug-in leaves "-", a parameter back
        // at its default leaves 0, and an empty text leaves no digit at all, which makes its group
        // shorter.
        std::string all;
        for (int i = 0; i < Count; ++i) {
            const auto* const hosted = FindHosted(GetId("slot", i));
            all += hosted ? std::to_string(int(hosted->GetValue() * 8)) : "-";
        }
        const auto add = [&](const char* kind, auto read) {
            all += " ";
            for (int i = 0; i < Count; ++i)
                all += read(GetId(kind, i));
        };
        const auto readParam = [&](const std::string& id) { return std::to_string(int(GetParam(id))); };
        add("param", readParam);
        add("curve", [&](const std::string& id) {
            const auto* const curve = probe.Find<ICaptureCurve>(id);
            // The curves are constant, so the point of evaluation does not matter. A curve that
            // cannot be found gives -1.
            return std::to_string(curve ? int(curve->GetValue().Evaluate(0.5)) : -1);
        });
        add("text", [&](const std::string& id) { return GetText(id); });
        add("item", readParam);
        return all;
    }
};

TEST_F(SavedSkin, LosesNothingButTheDamagedRecord) {
    ASSERT_TRUE(Open());
    Fill();
    ASSERT_EQ(Describe(), "12345 12345 12345 12345 12345");
    const std::string preset = (folder.path / "saved.preset").string();
    ASSERT_TRUE(plugin->host.plugin.GetPresetsManager().SavePreset(preset.c_str()));
    // The file is overwritten in each round, so each damage starts from this copy and they never
    // add up.
    const std::string whole = TemporaryFolder::Read(preset);
    const struct {
        const char* id;
        const char* damaged;
        const char* description;
    } cases[] = {{"slot1", " type=", "1-345 12345 12345 12345 12345"},
                 {"param1", " value=", "12345 10345 12345 12345 12345"},
                 {"curve1", " type=", "12345 12345 10345 12345 12345"},
                 {"text1", " value=", "12345 12345 12345 1345 12345"},
                 {"item[1].x", " value=", "12345 12345 12345 12345 10345"}};
    for (const auto& [id, damaged, description] : cases) {
        // Each record is damaged twice: once in an attribute it needs, once in its name.
        for (const std::string& part : {std::string(damaged), " name=\"" + std::string(id)}) {
            SCOPED_TRACE(id + part);
            std::string text = whole;
            // The closing quote belongs to the search, so only the full id matches.
            const size_t record = text.find(" name=\"" + std::string(id) + '"');
            ASSERT_NE(record, std::string::npos);
            // Two characters are replaced by two: " value=" becomes " _alue=". The text stays
            // well-formed XML, and only this attribute is no longer known. The search starts at
            // the record, so an earlier one is not hit.
            text.replace(text.find(part, record), 2, " _");
            TemporaryFolder::Write(preset, text);
            plugin.reset();
            plugin = std::make_unique<CPlugin>(settings, probe);
            ASSERT_TRUE(Open());
            // Loading has to report success although one record is damaged.
            EXPECT_TRUE(plugin->host.plugin.GetPresetsManager().LoadPreset(preset.c_str()));
            gui.Run();
            EXPECT_EQ(Describe(), description);
        }
    }
}

// A song whose own skin gives way to the global one. The user may look at it like that, and save it, as often
// as he likes.
class SkinOfASong : public SavedSkin {
protected:
    // The skin moves there from where all songs have it.
    void MakeSong(const std::filesystem::path& file) {
        IPresetsManager& presets = plugin->host.plugin.GetPresetsManager();
        // This preset is saved before the skin changes. It is the one that the presets menu offers
        // later as its first entry.
        EXPECT_TRUE(presets.SavePreset((folder.path / "User/Presets/Other.preset").string().c_str()));
        file_ = file;
        Move(folder.path / "Skins/default.xml", file);
        // The new global skin has only buttons and none of the saved objects. While it shows, the
        // values of the song have no place in the skin and must survive elsewhere.
        WriteSkin("Skins/default.xml", "OpenMenu OpenPresetsMenu Undo");
        plugin->editor->SetSkinFile(file.string().c_str());
        ASSERT_TRUE(Open());
        Fill();
        // Saved with the song's own skin open and all its objects filled.
        song_ = Save();
    }
    static void Move(const std::filesystem::path& from, const std::filesystem::path& to) {
        std::filesystem::create_directories(to.parent_path());
        std::filesystem::rename(from, to);
    }
    std::string Save() const {
        CStateDocument state;
        Core::CCharString text;
        EXPECT_TRUE(plugin->host.plugin.SaveState(state) && state.SaveToText(text));
        return text.GetString();
    }
    // And answers the dialogs that come up then.
    void OpenSong(const std::vector<GUI::EKeyCode>& keys = {}) {
        plugin.reset();
        plugin = std::make_unique<CPlugin>(settings, probe);
        CStateDocument state;
        EXPECT_TRUE(state.LoadFromText(song_.c_str()) && plugin->host.plugin.LoadState(state));
        // The song is saved again before the editor opens. The comparisons are thus made with what
        // a loaded but unopened plug-in writes, and the next call starts from that text.
        song_ = Save();
        Answer(keys);
        EXPECT_TRUE(Open());
        // An answer left over means that a dialog that was expected did not come up.
        EXPECT_TRUE(answers.empty());
    }
    void ExpectToBeKept(const std::vector<GUI::EKeyCode>& keys) {
        // The second round loads what the first one saved, so a loss that only shows after saving
        // twice is found as well.
        for (int i = 0; i < 2; ++i) {
            OpenSong(keys);
            SetTab(i + 3);
            gui.Run();
            // EXPECT_TRUE reports just the failed comparison, while EXPECT_EQ would print both
            // whole states.
            EXPECT_TRUE(Save() == song_);
            plugin->editor->Close();
            EXPECT_TRUE(Save() == song_);
        }
        ASSERT_TRUE(Open());
        // Leaving the file dialog with Escape must not touch the state either.
        gui.WhenDialogOpens([&] { gui.PressKey(GUI::EKeyCode::Escape); });
        Choose(Load);
        EXPECT_TRUE(Save() == song_);
    }
    void Choose(const std::vector<int>& item, const char* menu = "OpenMenu") {
        gui.ChooseFromMenu(item);
        Run(menu);
    }
    void ChooseFile(const std::filesystem::path& file, const std::vector<GUI::EKeyCode>& keys = {}) {
        gui.WhenDialogOpens([&] {
            // make_preferred changes the path in place, so it works on a copy. The dialog gets the
            // separators of the platform.
            gui.TypePath(std::filesystem::path(file).make_preferred().string());
            gui.PressKey(GUI::EKeyCode::Return);
            // Queued only now, so that the keys go to the dialogs that follow and not to the file
            // dialog itself.
            Answer(keys);
        });
        Choose(Load);
    }

    // Another skin or preset for a while.
    void ExpectChangesToBeUndone() {
        const std::function<void()> changes[] = {[&] { Choose(Default); }, [&] { Choose(Global); },
                                                 [&] { Choose({0}, "OpenPresetsMenu"); }};
        for (const auto& change : changes) {
            SCOPED_TRACE(&change - changes);
            change();
            // Makes sure that the change took effect, as otherwise the check after Undo would
            // prove nothing.
            EXPECT_FALSE(Save() == song_);
            // Undo goes back to the skin that cannot be loaded, so the question about it comes up
            // again.
            Answer(TakeGlobalSkin);
            Run("Undo");
            EXPECT_TRUE(answers.empty());
            EXPECT_TRUE(Save() == song_);
        }
    }

    // "Preset Skin": Default, a line, "Use Global Skin", the skin that waits, "Load...".
    inline static const std::vector<int> Default = {2, 0}, Global = {2, 2}, Load = {2, 4};
    static constexpr const char* All = "12345 12345 12345 12345 12345";
    std::filesystem::path file_;
    std::string song_;
};

// One that this machine does not know is not loaded for the song alone.
TEST_F(SkinOfASong, WaitsUntilTheUserChoosesIt) {
    MakeSong(folder.path / "own.xml");
    // No keys are given: a skin that is not in the chosen list is passed over without a dialog.
    ExpectToBeKept({});
    const std::filesystem::path moved = folder.path / "moved/own.xml";
    Move(file_, moved);
    ChooseFile(moved);
    // The values come back from the song although the file now lies in another folder.
    EXPECT_EQ(Describe(), All);
    song_ = Save();
    // Having been chosen by hand, the skin now loads with the song and no dialog appears.
    OpenSong();
    EXPECT_EQ(Describe(), All);
}

// It may lie on a disk that is not there today.
TEST_F(SkinOfASong, WaitsUntilItCanBeLoaded) {
    MakeSong(folder.path / "disk/own.xml");
    // The file counts as chosen, so only its absence or its content can keep it from loading.
    System::CChosenFiles((folder.path / "chosen.files").string()).Add(file_.string().c_str());
    const std::string whole = TemporaryFolder::Read(file_);
    // The first case has no file at all, the second a file whose elements are never closed.
    for (const std::string damaged : {"", "<SKIN><ROW>"}) {
        SCOPED_TRACE(damaged);
        std::filesystem::remove_all(file_.parent_path());
        if (!damaged.empty()) TemporaryFolder::Write(file_, damaged);
        ExpectToBeKept(TakeGlobalSkin);
        if (damaged.empty()) {
            ExpectChangesToBeUndone();
        } else {
            using GUI::EKeyCode;
            // The broken file leads to three more dialogs after the one for the file. Escape in
            // the last of them leaves the song as it was.
            ChooseFile(file_, {EKeyCode::Return, EKeyCode::Return, EKeyCode::Escape});
            EXPECT_TRUE(Save() == song_);
        }
        // The whole skin is put back, which also prepares the next round. The song must then open
        // with all its values.
        TemporaryFolder::Write(file_, whole);
        OpenSong();
        EXPECT_EQ(Describe(), All);
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
