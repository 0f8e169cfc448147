/*
 * Tests the plug-in slots from the outside, through the parameters and strings of the skin, the
 * menu, the dialogs and the editor windows, with small VST modules as plug-ins. A test usually
 * loads the slots, sets a plug-in and compares texts such as the map "3:0 - 4:1". Menus and
 * dialogs hold up the call that opens them, so their answers are arranged beforehand. Changes that
 * a slot takes up later, such as those of a plug-in's parameters, need messages to run, which is
 * what RunUntil is for.
 */
#include "core/serialization/MemDataObject.h"
#include "core/system/Clipboard.h"
#include "hosting/slot/PluginFormat.h"
#include "tests/hosting/slot/SlotFixture.h"
#include "tests/plugin-gui/Controls.h"

#include <atomic>
#include <limits>
#include <thread>

namespace Brisk::Audio::PluginHost {
namespace {

using GUI::EKeyCode;

TEST_F(SlotTest, FollowsItsProperty) {
    ASSERT_TRUE(LoadSlots());
    EXPECT_EQ(GetText("name3"), "No Plug-in");
    SetPlugin("3", "Effect");
    EXPECT_EQ(GetText("name3"), "Test Effect");
    EXPECT_EQ(GetParam("loaded3"), 1);
    // The user's name goes before the plug-in's own.
    SetText("custom3", "Mine");
    EXPECT_EQ(GetText("name3"), "Mine");
    SetParam("bypass3", 1);
    EXPECT_TRUE(GetPlugin("3")->GetProcessor().IsBypassed());

    // The value stays in the property without a plug-in. That is an error, and the bypass that was
    // on goes off.
    SetPlugin("3", "Missing");
    EXPECT_EQ(GetText("name3"), "Plug-In Missing!");
    EXPECT_EQ(GetParam("loaded3"), 0);
    EXPECT_EQ(GetParam("bypass3"), 0);
    EXPECT_EQ(GetParam("error3"), 1);
    // An empty slot is no error, so this clears the flag as well as the user's name.
    GetSlot("3").RemovePlugin();
    EXPECT_EQ(GetText("name3"), "No Plug-in");
    EXPECT_EQ(GetParam("error3"), 0);
    EXPECT_EQ(GetText("custom3"), "");
}

// "Load VST..." is the first item of an empty slot.
TEST_F(SlotTest, LoadsAPluginFromItsMenu) {
    ASSERT_TRUE(LoadSlots());
    // The menu choice and the answer to the file dialog must both be waiting before the click,
    // which runs through all of it.
    const auto load = [&](const std::string& file, const std::function<void()>& next) {
        gui.ChooseFromMenu(0);
        ChooseFile(file, next);
        gui.Click(*window, {50, 25});
    };
    bool isRefused = false;
    // The second dialog is the refusal. It must have opened, and the slot stays empty.
    load("NoPlugin", [&] {
        isRefused = true;
        gui.PressKey(EKeyCode::Return);
    });
    EXPECT_TRUE(isRefused);
    EXPECT_FALSE(GetValue("3"));

    SetText("custom3", "Old");
    // Control a belongs to slot 3 and b to slot 4. A new plug-in in slot 3 frees only a, which
    // gives "- 4:1".
    GetProperty("map").SetValue(MakeMap({{3, 0}, {4, 1}}));
    load("Shell", [&] {
        const GUI::IWidget& dialog = *gui.GetActiveWindow()->GetContentWidget();
        // The module holds several plug-ins and asks for one; the second has the ID 102.
        GUI::FindControls<GUI::Widgets::CDropDownList>(dialog)[0]->SetSelectedIndex(1);
        gui.PressKey(EKeyCode::Return);
    });
    ASSERT_TRUE(GetPlugin("3"));
    EXPECT_EQ(dynamic_cast<VSTHost::CVSTPluginAdapter*>(GetPlugin("3"))->GetUniqueID(), 102);
    EXPECT_EQ(GetText("custom3"), "");
    EXPECT_EQ(GetMap(), "- 4:1");
    // A plug-in from the menu shows its editor at once, while one that arrives through the
    // property does not.
    EXPECT_EQ(GetParam("show3"), 1);
}

TEST_F(SlotTest, ShowsTheEditorWhereTheSkinSays) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    const auto getSize = [&] { return GetPlugin("3")->GetEditor()->GetSize(); };
    // A closed editor has no size, which is how this test tells whether it is open.
    EXPECT_EQ(getSize(), Core::C2DSize());
    SetText("custom3", "Mine");
    SetParam("x3", 150);
    SetParam("y3", 160);
    SetParam("show3", 1);
    EXPECT_EQ(getSize(), Core::C2DSize(400, 300));
    // Position and parameters follow each other both ways. Centering writes the new place into x3,
    // so it is no longer 150; below, setting x3 moves the window, and moving the window sets x3
    // and y3.
    GetSlot("3").CenterEditor();
    gui.Run();
    GUI::IWindow* const editor = gui.GetActiveWindow();
    ASSERT_TRUE(editor);
    EXPECT_STREQ(editor->GetTitle(), "Host: Mine / Test Effect");
    EXPECT_EQ(GetParam("x3"), editor->GetPosition().x);
    EXPECT_NE(GetParam("x3"), 150);
    SetParam("x3", 150);
    EXPECT_EQ(editor->GetPosition().x, 150);
    editor->SetPosition({170, 180});
    gui.Run();
    EXPECT_EQ(GetParam("x3"), 170);
    EXPECT_EQ(GetParam("y3"), 180);
    // This one grows with every idle call.
    EXPECT_TRUE(gui.RunUntil([&] { return getSize().width > 402; }));
    EXPECT_EQ(editor->GetClientSize(), getSize());

    // The next plug-in opens in the same place.
    SetText("custom3", "");
    SetPlugin("3", "Effect");
    EXPECT_EQ(getSize(), Core::C2DSize(400, 300));
    EXPECT_EQ(editor->GetPosition(), Core::C2DPoint(170, 180));
    EXPECT_STREQ(editor->GetTitle(), "Host: Test Effect");
    // Hiding keeps the position for the next time; removing the plug-in puts x3 and y3 back to
    // their default of 9999999.
    SetParam("show3", 0);
    EXPECT_EQ(getSize(), Core::C2DSize());
    SetParam("show3", 1);
    GetSlot("3").RemovePlugin();
    EXPECT_EQ(GetParam("show3"), 0);
    EXPECT_EQ(GetParam("x3"), 9999999);
    EXPECT_EQ(GetParam("y3"), 9999999);
}

TEST_F(SlotTest, EditorMayClaimAnySize) {
    const VSTHost::CTestModule module("Effect");
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    SetParam("show3", 1);
    GetSlot("3").CenterEditor();
    gui.Run();
    GUI::IWindow* const editor = gui.GetActiveWindow();
    ASSERT_TRUE(editor);
    constexpr int32_t Max = std::numeric_limits<int32_t>::max();
    // Negative, empty and huge sizes only have to leave the window usable. The last one is
    // sensible, and must be what the window has in the end.
    const Core::C2DSize sizes[] = {{-5, -5}, {0, 300}, {-Max, Max}, {Max, Max}, {300, 200}};
    for (const Core::C2DSize& size : sizes) {
        module.AskHost(audioMasterSizeWindow, size.width, size.height);
        gui.Run();
    }
    EXPECT_EQ(editor->GetClientSize(), Core::C2DSize(300, 200));
}

// An editor runs messages, and in one of them the host takes the plug-in away.
TEST_F(SlotTest, EditorMayLoseItsPluginAtWork) {
    const VSTHost::CTestModule module("Effect");
    // Once while the editor opens, and once while it is already running.
    for (const int32_t request : {effEditOpen, effEditIdle}) {
        ASSERT_TRUE(LoadSlots());
        SetPlugin("3", "Effect");
        bool isAsked = false;
        module.GetState().onRequest = [&](int32_t opcode) {
            // The flag is set before the plug-in goes, so a further request, also one during the
            // removal, does not remove it again.
            if (opcode == request && !std::exchange(isAsked, true)) GetSlot("3").RemovePlugin();
        };
        SetParam("show3", 1);
        EXPECT_TRUE(gui.RunUntil([&] { return isAsked; }));
        // The function refers to variables of this turn, so it must not outlive them.
        module.GetState().onRequest = nullptr;
        EXPECT_FALSE(GetPlugin("3"));
    }
}

// A plug-in without an editor gets one from a skin, if there is somebody to make it.
TEST_F(SlotTest, ShowsAGenericEditor) {
    struct CEditor : Plugin::IPluginEditor {
        explicit CEditor(std::string& events) : log(events) {}
        // Shows in the log when the owner lets go of the editor.
        ~CEditor() override { log += "gone;"; }
        Core::C2DSize GetSize() const override { return isOpen ? Core::C2DSize(200, 100) : Core::C2DSize(); }
        Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChanged; }
        bool Open(void*) override {
            log += isBroken ? "refuses;" : "opens;";
            // A refusal leaves it closed, so that a later Close writes nothing.
            return isOpen = !isBroken;
        }
        void Close() override {
            if (std::exchange(isOpen, false)) log += "closes;";
        }
        void Idle() override { ++idles; }

        std::string& log;
        bool isOpen = false;
        bool isBroken = false;
        int idles = 0;
        mutable Core::CEventProvider sizeChanged;
    };
    std::string log;
    CEditor* editor = nullptr;
    bool isBroken = false;
    // Set before LoadSlots, which copies the surroundings. The plain pointer in editor is good
    // only while the slot keeps what it got here.
    surroundings.makeEditor = [&](Plugin::IAudioPlugin&, const char* skin) {
        log += std::string(skin) + ";";
        auto made = std::make_unique<CEditor>(log);
        made->isBroken = isBroken;
        editor = made.get();
        return made;
    };
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Instrument");
    SetParam("show3", 1);
    EXPECT_EQ(std::exchange(log, ""), "generic.xml;opens;");
    EXPECT_TRUE(gui.RunUntil([&] { return editor->idles > 0; }));
    // Hiding does not destroy the editor: it closes and opens again without asking for another, as
    // the skin's name is not in the log a second time.
    SetParam("show3", 0);
    SetParam("show3", 1);
    EXPECT_EQ(std::exchange(log, ""), "closes;opens;");
    isBroken = true;
    SetPlugin("3", "Instrument");
    // The old editor closes and goes before the next is made.
    EXPECT_EQ(std::exchange(log, ""), "closes;gone;generic.xml;refuses;");
    gui.Run();
    // One that refused to open gets no idle calls, and below it goes without a "closes;".
    EXPECT_EQ(editor->idles, 0);
    window->Destroy();
    EXPECT_EQ(log, "gone;");
}

TEST_F(SlotTest, SlotsShareTheControls) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    SetPlugin("4", "Effect");
    // Half of the way from the middle to the lower end: 0.25 of 0 to 1 becomes -1 + 0.25 * 2 =
    // -0.5 on control b.
    GetPluginParam("3", 1).SetValue(0.25);
    GetSlot("3").MapAllParameters();
    EXPECT_EQ(GetMap(), "3:0 3:1");
    EXPECT_EQ(GetText("message"), "Tone mapped to Control b");
    EXPECT_EQ(GetParam("b"), -0.5);
    // Only c is left, so parameter 0 of slot 4 gets it and parameter 1 goes without, which the
    // message tells.
    GetSlot("4").MapAllParameters();
    EXPECT_EQ(GetMap(), "3:0 3:1 4:0");
    EXPECT_EQ(GetText("message"), "Not enough controls for all parameters.");
    EXPECT_EQ(GetText("a_name") + GetText("b_name") + GetText("c_name"), "LevelToneLevel");
    // Control b has no such parameter in the slots' description, so only a and c can count.
    EXPECT_EQ(GetParam("a_on") + GetParam("c_on"), 2);

    // What is mapped leaves.
    EXPECT_TRUE(GetSlot("3").MapParameter(0));
    EXPECT_EQ(GetMap(), "- 3:1 4:0");
    EXPECT_EQ(GetText("a_name"), "free");
    EXPECT_EQ(GetParam("a_on"), 0);
    // Takes the first free control, which is a since the call above.
    EXPECT_TRUE(GetSlot("4").MapParameter(1));
    EXPECT_EQ(GetMap(), "4:1 3:1 4:0");
    // All three controls are taken, so the next call changes nothing and opens a dialog.
    gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Return); });
    GetSlot("3").MapParameterAndReport(0);
    EXPECT_EQ(GetMap(), "4:1 3:1 4:0");
    // -1 frees whatever this slot has mapped, and leaves the entry of slot 3.
    GetSlot("4").MapParameterAndReport(-1);
    EXPECT_EQ(GetMap(), "- 3:1 -");

    // The control follows the plug-in, unless the user has it.
    auto& control = *Find<ICaptureParam>("b");
    // 0.75 becomes -1 + 0.75 * 2 = 0.5. The control follows only when messages run, so the test
    // waits.
    GetPluginParam("3", 1).SetValue(0.75);
    EXPECT_TRUE(gui.RunUntil([&] { return control.GetValue() == 0.5; }));
    // Holding the plug-in's parameter holds the control too, until it is released.
    GetPluginParam("3", 1).BeginCapture();
    EXPECT_TRUE(gui.RunUntil([&] { return control.IsCaptured(); }));
    GetPluginParam("3", 1).SetValue(1);
    GetPluginParam("3", 1).EndCapture();
    EXPECT_TRUE(gui.RunUntil([&] { return !control.IsCaptured(); }));
    EXPECT_EQ(control.GetValue(), 1);
    control.BeginCapture();
    GetPluginParam("3", 1).SetValue(0);
    // Nothing is expected to happen, so there is no condition to wait for; this ends at the 21st
    // check.
    gui.RunUntil([n = 0]() mutable { return ++n > 20; });
    EXPECT_EQ(control.GetValue(), 1);
    control.EndCapture();
}

TEST_F(SlotTest, LearnsWhatTheUserTouches) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    GetSlot("3").ToggleLearnMode();
    GetPluginParam("3", 1).SetValue(0.25);
    EXPECT_TRUE(gui.RunUntil([&] { return GetMap() == "3:1"; })) << GetMap();
    // Parameter 1 is mapped already, so touching it again adds nothing. Only parameter 0 gets a
    // new entry.
    GetPluginParam("3", 1).SetValue(0.5);
    GetPluginParam("3", 0).SetValue(0.5);
    EXPECT_TRUE(gui.RunUntil([&] { return GetMap() != "3:1"; }));
    EXPECT_EQ(GetMap(), "3:1 3:0");
    // Frees both controls, so that a touch that is learned too late would show in the map.
    GetSlot("3").MapParameter(-1);
    // What was touched just before the plug-in goes means another parameter of the next one.
    GetPluginParam("3", 0).SetValue(0.25);
    SetPlugin("3", "Effect");
    gui.RunUntil([n = 0]() mutable { return ++n > 20; });
    EXPECT_EQ(GetMap(), "- -");
}

TEST_F(SlotTest, CutsAndPastes) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    SetText("custom3", "Mine");
    GetPluginParam("3", 0).SetValue(0.25);
    GetSlot("3").MapParameter(1);
    // Takes the mapping along. The table keeps its length, so a free entry remains.
    GetSlot("3").Cut();
    EXPECT_FALSE(GetValue("3"));
    EXPECT_EQ(GetMap(), "-");
    EXPECT_EQ(GetText("custom3"), "");

    GetSlot("4").PasteWithMap();
    ASSERT_TRUE(GetPlugin("4"));
    EXPECT_EQ(GetPluginParam("4", 0).GetValue(), 0.25);
    EXPECT_EQ(GetText("name4"), "Mine");
    // The mapping came from slot 3 as 3:1, and is written for the slot that it is pasted into.
    EXPECT_EQ(GetMap(), "4:1");
    EXPECT_EQ(GetParam("show4"), 1);

    // Only one of two finds a control.
    GetSlot("4").MapAllParameters();
    GetSlot("4").Copy();
    // Slot 4 holds a and b. Of the two copied entries, 3:0 gets c and the other finds nothing,
    // which opens a dialog.
    GetProperty("map").SetValue(MakeMap({{4, 0}, {4, 1}}));
    gui.WhenDialogOpens([&] { gui.PressKey(EKeyCode::Return); });
    GetSlot("3").PasteWithMap();
    EXPECT_EQ(GetMap(), "4:0 4:1 3:0");

    System::CClipboard::GetSystemClipboard()->Clear();
    // With nothing to paste, the plug-in that is there must stay.
    EXPECT_FALSE(GetSlot("3").Paste());
    EXPECT_TRUE(GetPlugin("3"));
}

TEST_F(SlotTest, IsSavedWithTheSkinAndFindsAMovedPlugin) {
    const std::string extension = std::string(".") + GetVSTFormat().fileExtension;
    const std::filesystem::path installed = folder.path / ("Here" + extension);
    // A copy in the test's own folder, which can be renamed without harm to the other tests.
    std::filesystem::copy_file(VSTHost::CTestModule("Effect").GetPath(), installed);
    surroundings.chosenFiles->Add(installed.string().c_str());
    ASSERT_TRUE(LoadSlots());
    VSTHost::CVSTPluginPropertyValue value;
    ASSERT_TRUE(value.LoadPlugin(installed.string().c_str(), 0));
    GetProperty("dsp.input_property3").SetValue(value);
    GetPluginParam("3", 0).SetValue(0.25);
    GetSlot("3").MapParameter(0);
    Serialization::CMemDataObject state;
    ASSERT_TRUE(window->Serialize(state));
    // Differs from the saved 0.25, so that restoring has something to undo.
    GetPluginParam("3", 0).SetValue(0.75);
    EXPECT_TRUE(window->DeSerialize(state));
    EXPECT_EQ(GetPluginParam("3", 0).GetValue(), 0.25);
    EXPECT_EQ(GetMap(), "3:0");

    value.LoadPlugin("", 0);
    window->Destroy();
    std::filesystem::rename(installed, folder.path / ("There" + extension));
    // The state arrives while no skin is loaded, and has to wait for the one that comes next. It
    // still names the old file, so the plug-in is missing.
    EXPECT_TRUE(window->DeSerialize(state));
    ASSERT_TRUE(LoadSlots());
    EXPECT_EQ(GetText("name3"), "Plug-In Missing!");
    bool isTold = false;
    gui.WhenDialogOpens([&] {
        isTold = true;
        gui.PressKey(EKeyCode::Return);
    });
    // Instead of an editor there is a dialog that tells of the missing plug-in, and show3 stays
    // off.
    GetSlot("3").ShowEditor(true, true);
    EXPECT_TRUE(isTold);
    EXPECT_EQ(GetParam("show3"), 0);

    // Another plug-in is refused first.
    SetText("folder", plugins.c_str());
    // Three dialogs in a row: the choice of the wrong plug-in, its refusal, and a second choice.
    // The folder changes in between, because each choice reads it when its dialog opens.
    ChooseFile("Chunk", [&] {
        SetText("folder", folder.path.string().c_str());
        gui.PressKey(EKeyCode::Return);
        ChooseFile("There");
    });
    GetSlot("3").Relocate();
    ASSERT_TRUE(GetPlugin("3"));
    // The saved parameters and the mapping were kept while the plug-in was missing, and apply to
    // the file that was found.
    EXPECT_EQ(GetPluginParam("3", 0).GetValue(), 0.25);
    EXPECT_EQ(GetMap(), "3:0");

    // The host may empty the slot while the user looks for the file.
    EXPECT_TRUE(window->DeSerialize(state));
    ASSERT_FALSE(GetPlugin("3"));
    gui.WhenDialogOpens([&] {
        // The slot is empty before the file is chosen, so that choice must not bring the plug-in
        // back.
        GetSlot("3").RemovePlugin();
        gui.TypeFileName(GetText("folder"), "There" + extension);
        gui.PressKey(EKeyCode::Return);
    });
    GetSlot("3").Relocate();
    EXPECT_FALSE(GetValue("3"));
}

// What a skin's own state brings knows neither the user's folder nor the host's audio.
TEST_F(SlotTest, GivesAStoredPluginItsSurroundings) {
    struct CPreferences : Runtime::INamedObjectsFactory {
        void* CreateObject(const char* name, const char*) override {
            if (std::strcmp(name, "vst_plugins_path") != 0) return nullptr;
            auto* const string = new DataModel::Objects::CCaptureString;
            string->SetValue(VSTHost::CTestModule::GetFolder().c_str());
            // The caller gets a plain void pointer, so this must be the address of the interface
            // and not that of the object, which may differ.
            return static_cast<ICaptureString*>(string);
        }
    };
    surroundings.preferences = std::make_shared<CPreferences>();
    surroundings.chosenFiles->Add(VSTHost::CTestModule::GetFolder().c_str());
    const VSTHost::CTestModule module("Effect");
    Serialization::CMemDataObject state;
    // Only a name, without folder or extension. The plug-in can be found just because the
    // preferences know the folder.
    state.WriteString("path", "Effect");
    VSTHost::CVSTPluginPropertyValue value;
    ASSERT_TRUE(value.DeSerialize(state));
    ASSERT_TRUE(LoadSlots());
    GetProperty("dsp.input_property3").SetValue(value);
    ASSERT_TRUE(GetPlugin("3"));
    EXPECT_EQ(GetText("name3"), "Test Effect");
    // 48000 and 512 are the defaults of the skin's dsp parameters; the value itself was never
    // given any.
    EXPECT_EQ(module.AskHost(audioMasterGetSampleRate), 48000);
    EXPECT_EQ(module.AskHost(audioMasterGetBlockSize), 512);

    // Also when the skin comes after its state.
    Serialization::CMemDataObject skin;
    ASSERT_TRUE(window->Serialize(skin));
    window->Destroy();
    ASSERT_TRUE(window->DeSerialize(skin));
    ASSERT_TRUE(LoadSlots());
    ASSERT_TRUE(GetPlugin("3"));
    EXPECT_EQ(module.AskHost(audioMasterGetSampleRate), 48000);
}

TEST_F(SlotTest, ConnectsMIDIPorts) {
    ASSERT_TRUE(LoadSlots());
    const auto getConnections = [&] {
        const auto* const table = static_cast<const CMIDIRoutingTable*>(
            GetProperty("midi").GetValue().GetConstInterface(CMIDIRoutingTable::ClassId));
        std::string text;
        for (const auto& c : table ? table->GetConnections() : CMIDIRoutingTable::Connections())
            text += std::to_string(c.sourceIndex) + ">" + std::to_string(c.destinationIndex) + "#" +
                    std::to_string(c.channel) + " ";
        return text;
    };
    CLoadAudioPluginAction& slot = GetSlot("3");
    GetSlot("4").ConnectMIDIInput({1, 2});
    // Port -1 stands for both inputs. The text comes out by source and then by slot, although slot
    // 4 was connected first.
    slot.ConnectMIDIInput({-1, 0});
    EXPECT_EQ(getConnections(), "0>3#0 1>3#0 1>4#2 ");
    // A slot has one connection for each port, so channel 5 replaces channel 0 there instead of
    // adding another.
    slot.ConnectMIDIInput({0, 5});
    slot.ConnectMIDIOutput(-1);
    EXPECT_EQ(getConnections(), "0>3#5 1>3#0 1>4#2 3>0#0 ");
    int changes = 0;
    // Counts what the property reports. This connection exists already and channel 6 is not
    // connected, so neither call may change the table.
    System::CCall count([&] { ++changes; });
    GetProperty("midi").GetValueChangedEvent().Connect(count);
    slot.ConnectMIDIInput({0, 5});
    slot.DisconnectMIDIInput({0, 6});
    EXPECT_EQ(changes, 0);
    GetProperty("midi").GetValueChangedEvent().DisconnectAll(&count);
    // All ports of slot 3, and here channel 0 also matches the connection with channel 5. Slot 4
    // keeps its own.
    slot.DisconnectMIDIInput({-1, 0});
    slot.DisconnectMIDIOutput(0);
    EXPECT_EQ(getConnections(), "1>4#2 ");
}

TEST_F(SlotTest, ChangesInThePluginAreStepsOfTheUser) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    ICaptureParam& param = GetPluginParam("3", 0);
    for (int i = 0; i < 9; ++i)
        param.SetValue(i / 10.0);
    // Nine values without a capture make a single report.
    EXPECT_EQ(std::exchange(changes, ""), "change;");
    param.BeginCapture();
    param.SetValue(0.5);
    GetPluginParam("3", 1).BeginCapture();
    // The other parameter is still held, so the step is not over. It is reported once, when the
    // last of them is released.
    param.EndCapture();
    EXPECT_EQ(changes, "");
    GetPluginParam("3", 1).EndCapture();
    EXPECT_EQ(std::exchange(changes, ""), "step;");
    GetSlot("3").ToggleTrackUndo();
    EXPECT_EQ(GetParam("undo"), 0);
    param.BeginCapture();
    param.SetValue(0.25);
    param.EndCapture();
    // Without undo tracking even a captured change is no step.
    EXPECT_EQ(changes, "change;");
}

TEST_F(SlotTest, MenuReachesThePlugin) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    GetSlot("3").MapParameter(0);
    // The path leads through the submenus, and has to be set before the click that opens the menu.
    const auto choose = [&](const std::vector<int>& path) {
        gui.ChooseFromMenu(path);
        gui.Click(*window, {50, 25});
    };
    choose({1});
    EXPECT_EQ(GetParam("bypass3"), 1);
    EXPECT_TRUE(GetPlugin("3")->GetProcessor().IsBypassed());
    const VSTHost::CTestModule module("Effect");
    // Clears what was asked until now, so that only the choice of the second program is found
    // below.
    module.TakeRequests({});
    choose({2, 1});
    EXPECT_EQ(module.TakeRequests({effSetProgram}), std::to_string(effSetProgram) + " 1;");

    // Behind the formats, "Paste", "Paste with Map", "No Plug-in" and a separator.
    const int params = 7 + static_cast<int>(GetPluginFormats().size()) + 4;
    choose({params, 5});
    EXPECT_EQ(GetMap(), "3:0 3:1");
    choose({params, 2});
    EXPECT_EQ(GetMap(), "- -");
    choose({params + 1, 1});
    const auto* const table = static_cast<const CMIDIRoutingTable*>(
        GetProperty("midi").GetValue().GetConstInterface(CMIDIRoutingTable::ClassId));
    // The choice connects both input ports, which makes two entries.
    ASSERT_TRUE(table && table->GetConnections().size() == 2);
    EXPECT_TRUE(table->GetConnections()[1] == CMIDIRoutingTable::MIDIConnection(0, 1, 1, 3, 0));
    gui.WhenDialogOpens([&] {
        gui.Type("New");
        gui.PressKey(EKeyCode::Return);
    });
    choose({params + 5});
    EXPECT_EQ(GetText("name3"), "New");

    // The host takes the plug-in away while the menu is open.
    System::CCall remove([&] {
        GetSlot("3").RemovePlugin();
        gui.ChooseFromMenu({params, 5});
    });
    bool isAsked = false;
    module.GetState().onRequest = [&](int32_t opcode) {
        // For the menu that is about to open.
        if (opcode == effGetProgramNameIndexed && !std::exchange(isAsked, true))
            window->GetSkinUI().GetSkinModel().GetThreadInvoker()->Post(&remove, false);
    };
    gui.Click(*window, {50, 25});
    module.GetState().onRequest = nullptr;
    EXPECT_FALSE(GetValue("3"));
    EXPECT_EQ(GetMap(), "- -");
}

TEST_F(SlotTest, ChangesTheChannelsOfThePlugin) {
    ASSERT_TRUE(LoadSlots());
    SetPlugin("3", "Effect");
    GetPluginParam("3", 0).SetValue(0.25);
    // Tells below whether the plug-in was left alone.
    const Plugin::IAudioPlugin* const old = GetPlugin("3");
    const auto edit = [&](const char* button) {
        gui.WhenDialogOpens([&, button] {
            using namespace GUI;
            IWindow& dialog = *gui.GetActiveWindow();
            EXPECT_STREQ(dialog.GetTitle(), "Test Effect Audio I/O");
            const int height = dialog.GetClientSize().height;
            const IWidget& content = *dialog.GetContentWidget();
            ASSERT_EQ(FindControls<Widgets::CDropDownListWidgetBase>(content).size(), 2u);
            // "2 Inputs"
            auto& inputs = *FindControls<Widgets::CDropDownListWidgetBase>(content)[0];
            EXPECT_EQ(inputs.GetItemsCount(), 4);
            // The last entry shows a list for each channel, which is why the dialog grows.
            inputs.GetEventsHandler().OnSelect(3);
            EXPECT_GT(dialog.GetClientSize().height, height);
            const auto channels = FindControls<Widgets::CDropDownList>(content);
            ASSERT_EQ(channels.size(), 2u);
            EXPECT_EQ(channels[1]->GetItemsCount(), 7) << "as many as the larger side of the host";
            // Entry 0 comes before the host's channels, so channel 1 is entry 2. With six outputs
            // on the host there are 1 + 6 = 7 entries, and the last, 6, means channel 5.
            EXPECT_EQ(channels[1]->GetSelectedIndex(), 2);
            channels[1]->SetSelectedIndex(6);
            channels[1]->GetEventsHandler().OnSelect(6);
            FindControl<Widgets::CButton>(content, button)->Click();
        });
        GetSlot("3").EditAudioIO();
    };
    edit("Cancel");
    EXPECT_EQ(GetPlugin("3"), old);
    edit("Ok");
    ASSERT_TRUE(GetPlugin("3"));
    EXPECT_EQ(GetPluginParam("3", 0).GetValue(), 0.25);
    // Reading from a clone also shows that the channel map is copied with the value.
    const std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> copy(GetValue("3")->Clone());
    const DSP::CProcessorIOMap& map = Runtime::GetInterface<IAudioPluginPropertyValue>(*copy)->GetIOMap();
    EXPECT_EQ(map.GetInputsCount(), 2);
    EXPECT_EQ(map.GetInputMap(1), 5);
    // The outputs were not edited, so they have no map of their own.
    EXPECT_EQ(map.GetOutputsCount(), -1);
}

// Whatever is open, the host may close the skin or end it.
TEST_F(SlotTest, SkinMayEndAtAnyTime) {
    using Slot = CLoadAudioPluginAction;
    // Each of these opens a dialog, given the plug-in and the map that are set up below.
    const std::function<void(Slot&)> operations[] = {
        &Slot::Rename, &Slot::EditAudioIO, [](Slot& slot) { slot.LoadPlugin(GetVSTFormat()); },
        [](Slot& slot) { slot.MapParameterAndReport(0); }, [](Slot& slot) { slot.ShowEditor(true, true); }};
    // First the window only closes its skin, then the window itself is destroyed.
    for (const bool dies : {false, true}) {
        for (const auto& operation : operations) {
            SCOPED_TRACE(&operation - operations);
            // The turn before may have destroyed the window.
            if (!window) window = std::make_unique<AppEngine::CGUISkinWindow>();
            window->SetShowReport(false);
            ASSERT_TRUE(LoadSlots());
            // ShowEditor, the last operation, opens a dialog only for a missing plug-in.
            SetPlugin("3", &operation == std::end(operations) - 1 ? "Missing" : "Effect");
            // Takes all three controls, so that mapping a parameter fails and has to be reported.
            GetProperty("map").SetValue(MakeMap({{4, 0}, {4, 0}, {4, 0}}));
            bool isOpen = false;
            gui.WhenDialogOpens([&] {
                isOpen = true;
                if (dies)
                    window.reset();
                else
                    window->Destroy();
                // The dialog outlives its skin here, and one of the two keys has to end it.
                gui.PressKey(EKeyCode::Return);
                gui.PressKey(EKeyCode::Escape);
            });
            // Owns the slot during the call, as the skin lets go of it in the middle.
            const std::shared_ptr<Slot> slot = slots["slot3"].lock();
            operation(*slot);
            EXPECT_TRUE(isOpen);
        }
    }
    // Also with editors on the screen.
    window = std::make_unique<AppEngine::CGUISkinWindow>();
    window->SetShowReport(false);
    ASSERT_TRUE(LoadSlots());
    for (const char* const slot : {"3", "4"}) {
        SetPlugin(slot, "Effect");
        // The touched parameter is still waiting to be learned when the window goes. The messages
        // that are left run afterwards, and must not reach the slots.
        GetSlot(slot).ToggleLearnMode();
        GetSlot(slot).ShowEditor(true, true);
        GetPluginParam(slot, 0).SetValue(0.5);
    }
    window.reset();
    gui.Run();
}

class SlotThreads : public SlotTest {};

// Plug-ins change their parameters on any thread, also while the slot lets go of them.
TEST_F(SlotThreads, HearsOfChangesFromOtherThreads) {
    ASSERT_TRUE(LoadSlots());
    // Turns 0, 2 and 4 replace the whole skin while the thread is busy, 1 and 3 only remove the
    // plug-in.
    for (int turn = 0; turn < 5; ++turn) {
        SetPlugin("3", "Effect");
        GetSlot("3").ToggleLearnMode();
        // The plug-in itself keeps its parameters while its thread runs.
        const DSP::TItemReference<IPluginHandle> kept(GetValue("3")->GetPlugin());
        ICaptureParam& param = GetPluginParam("3", 0);
        std::atomic<bool> ends{false};
        std::thread thread([&] {
            for (int i = 0; !ends; ++i) {
                param.BeginCapture();
                param.SetValue(i % 100 / 100.0);
                param.EndCapture();
                std::this_thread::sleep_for(std::chrono::microseconds(100));
            }
        });
        // Both the learned parameter and a report must have arrived, so the plug-in is taken away
        // while changes really come in.
        EXPECT_TRUE(gui.RunUntil([&] { return GetMap() == "3:0" && !changes.empty(); }));
        if (turn % 2)
            GetSlot("3").RemovePlugin();
        else
            ASSERT_TRUE(LoadSlots());
        ends = true;
        // The thread uses param, which lives as long as the plug-in, so it must end before kept
        // does.
        thread.join();
        GetSlot("3").RemovePlugin();
        // Otherwise the next turn would take the old reports for its own.
        changes.clear();
    }
}

} // namespace
} // namespace Brisk::Audio::PluginHost
