/*
 * Drives a plug-in's editor as a host and its user would: a test writes a skin, opens the editor,
 * clicks or runs actions, and reads the model back through the probe. The probe finds objects only
 * while a skin is linked; otherwise GetParam gives -1000. Much of the work is posted to the GUI's
 * thread, so results are mostly checked after gui.Run. EditorThreads is the same fixture under a
 * second name, for tests in which other threads call the plug-in.
 */
#include "audio/plugin/PresetsManager.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/plugin-gui/EditorFixture.h"

#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

using Core::C2DSize;
using Serialization::CMemDataObject;

using EditorThreads = EditorTest;

// A text of the stored state.
std::string ReadText(const CAudioPluginSkinGUI& editor, const char* name) {
    CMemDataObject state;
    char* text = nullptr;
    editor.Serialize(state);
    const bool isThere = state.ReadString(name, text);
    // ReadString hands over an array that must be deleted here. The returned string is built
    // before that happens. A missing value and a stored empty one both give an empty text.
    const std::unique_ptr<char[]> owned(text);
    return isThere ? text : "";
}

TEST_F(EditorTest, OpensAgainAsItWasClosed) {
    EXPECT_FALSE(plugin->editor->Open(nullptr));
    ASSERT_TRUE(Open());
    // The row is 50 + 50 + 1 wide, the last being the probe's button, and as high as its highest
    // button, 20.
    EXPECT_EQ(plugin->editor->GetSize(), C2DSize(101, 20));
    EXPECT_EQ(GetParam("tab"), 0);
    SetTab(5);
    plugin->editor->Close();
    // Closing unlinks the probe, so -1000 means that the model of the skin is gone. The 5 comes
    // back below because the parameter is persistent.
    EXPECT_EQ(GetParam("tab"), -1000);
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetParam("tab"), 5);
    // Into another window of the host, without a new start.
    CGui other;
    // No Close comes first: the editor is still open in the first window and has to move with its
    // value.
    EXPECT_TRUE(plugin->editor->Open(other.GetHostView()));
    EXPECT_EQ(GetParam("tab"), 5);
    // The other window is a local and goes before the fixture's plug-in, so the editor leaves it
    // here.
    plugin->editor->Close();
}

// Nor with each undo, or each time the song is opened.
TEST_F(EditorTest, WhatASkinMakesOfThePlugInsValuesDoesNotGrowWithEachWindow) {
    TemporaryFolder::Write(folder.path / "local.model",
                           "<MODEL id='own'><STRING id='a' default='a' persistent='true' exposed='true'/>"
                           "<CURVE id='c' y_default='1' persistent='true' exposed='true'/></MODEL>");
    // The links write to the very objects they read: "a" and "b" give "ab", and two curves of 1
    // give 2. If such a result were stored as the plug-in's own value, the next window would join
    // it once more and it would grow.
    TemporaryFolder::Write(
        folder.path / "Skins/default.xml",
        "<SKIN><STRING id='b' default='b' persistent='true'/><CURVE id='d' y_default='1' persistent='true'/>"
        "<STRING_MULTI_LINK from='own.a;b' to='own.a;b'/><CURVE_MULTI_LINK from='own.c;d' to='own.c;d'/>"
        "<INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/>"
        "<ACTION id='probe' type='probe' ids='own.a own.c'/></SKIN>");
    CMemDataObject song;
    for (int i = 0; i < 6; ++i) {
        SCOPED_TRACE(i);
        // Rounds 0 and 3 start with a new plug-in, and round 3 loads what round 2 saved. The old
        // one is deleted first, so that two plug-ins don't share the probe.
        if (i % 3 == 0) {
            plugin = nullptr;
            plugin = std::make_unique<CPlugin>(settings, probe);
            if (i > 0) plugin->host.plugin.LoadState(song);
        }
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetText("own.a"), "ab");
        const auto* const curve = probe.Find<DataModel::Objects::IConstCaptureCurve>("own.c");
        ASSERT_TRUE(curve);
        EXPECT_EQ(curve->GetValue().Evaluate(1), 2);
        // Odd rounds save and load without a window, even rounds with one. For the odd ones the
        // Close at the end finds the editor closed already.
        if (i % 2) plugin->editor->Close();
        plugin->host.plugin.SaveState(song);
        plugin->host.plugin.LoadState(song);
        gui.Run();
        plugin->editor->Close();
    }
}

TEST_F(EditorTest, WhatTheUserChangesCanBeUndone) {
    // Written before Open, which loads it. Each action that the test looks up must be among these
    // ids, because Find dereferences what the probe returns without a check.
    WriteSkin("Skins/default.xml", "Undo Redo current_preset.modified");
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetParam("current_preset.modified"), 0);
    EXPECT_FALSE(Find("Undo").IsEnabled());
    // Inside the first button, which reaches from 0 to 50 and counts the parameter up by one.
    Click(10, 10);
    EXPECT_EQ(GetParam("tab"), 1);
    EXPECT_EQ(GetParam("current_preset.modified"), 1);
    Run("Undo");
    EXPECT_EQ(GetParam("tab"), 0);
    // Undo takes back the mark of unsaved changes together with the value.
    EXPECT_EQ(GetParam("current_preset.modified"), 0);
    Run("Redo");
    EXPECT_EQ(GetParam("tab"), 1);
    EXPECT_FALSE(Find("Redo").IsEnabled());
}

TEST_F(EditorTest, SavesAndLoadsPresets) {
    WriteSkin("Skins/default.xml",
              "SavePreset LoadPreset NextPreset SaveAsDefaultPreset OpenPresetsMenu current_preset.modified "
              "current_preset.name dsp.input1");
    ASSERT_TRUE(Open());
    const auto& gain = plugin->host.params.GetAt(1);
    // Has to be called before the action: Run returns only when the dialog is over, so the key
    // must be waiting for it.
    const auto confirm = [&] { gui.WhenDialogOpens([&] { gui.PressKey(GUI::EKeyCode::Return); }); };

    Click(10, 10);
    plugin->host.params.GetAt(1).SetValue(0.25);
    confirm();
    Run("SavePreset");
    EXPECT_EQ(GetParam("current_preset.modified"), 0);
    const std::filesystem::path file = folder.path / "User/Presets/Default Settings.preset";
    std::string text = TemporaryFolder::Read(file);
    ASSERT_NE(text, "");
    // Turns the saved file into a preset called "Quiet"; 16 is the length of "Default Settings".
    // With the first file removed, "Quiet" is the only user preset and so entry 0 of the menu.
    std::filesystem::remove(file);
    text.replace(text.find("Default Settings"), 16, "Quiet");
    TemporaryFolder::Write(folder.path / "User/Presets/Quiet.preset", text);

    // Both values now differ from the saved 1 and 0.25, so only a real load can bring those back.
    SetTab(0);
    plugin->host.params.GetAt(1).SetValue(1);
    gui.ChooseFromMenu(0);
    Run("OpenPresetsMenu");
    EXPECT_EQ(gain.GetValue(), 0.25);
    EXPECT_EQ(GetParam("tab"), 1);
    EXPECT_TRUE(gui.RunUntil([&] { return GetText("current_preset.name") == "Quiet"; }));

    // A file that cannot be read changes nothing, the mark of unsaved changes included.
    Click(10, 10);
    EXPECT_EQ(GetParam("current_preset.modified"), 1);
    // "Damaged" sorts before "Quiet" and so becomes entry 0, which is chosen below.
    TemporaryFolder::Write(folder.path / "User/Presets/Damaged.preset", "<Pre");
    bool isTold = false;
    gui.WhenDialogOpens([&] {
        isTold = true;
        gui.PressKey(GUI::EKeyCode::Return);
    });
    gui.ChooseFromMenu(0);
    Run("OpenPresetsMenu");
    EXPECT_TRUE(isTold);
    EXPECT_EQ(GetParam("current_preset.modified"), 1);
    EXPECT_EQ(gain.GetValue(), 0.25);
    EXPECT_STREQ(
        std::unique_ptr<char[]>(plugin->host.plugin.GetPresetsManager().GetCurrentPresetName()).get(),
        "Quiet");

    // A preset that cannot be saved does not look saved.
    std::filesystem::remove_all(folder.path / "User/Presets");
    confirm();
    Run("SaveAsDefaultPreset");
    EXPECT_EQ(GetParam("current_preset.modified"), 1);
}

TEST_F(EditorTest, CancelledDialogsChangeNothing) {
    WriteSkin("Skins/default.xml", "SavePreset LoadPreset current_preset.modified");
    ASSERT_TRUE(Open());
    Click(10, 10);
    int dialogs = 0;
    // Arms itself again before it closes the dialog, so an unexpected second one, such as an error
    // report, is closed and counted instead of blocking the test. The handler left over from the
    // first action also serves the second. A std::function, because the lambda refers to itself.
    const std::function<void()> cancel = [&] {
        ++dialogs;
        gui.WhenDialogOpens(cancel);
        gui.PressKey(GUI::EKeyCode::Escape);
    };
    gui.WhenDialogOpens(cancel);
    for (const char* const action : {"SavePreset", "LoadPreset"}) {
        dialogs = 0;
        Run(action);
        EXPECT_EQ(dialogs, 1) << action << " reports an error";
        EXPECT_EQ(GetParam("current_preset.modified"), 1) << action;
        EXPECT_EQ(GetParam("tab"), 1) << action;
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder.path / "User/Presets"));
}

// The message loop would be busy for ever.
TEST_F(EditorTest, PresetsThatAskForTheNextOneEnd) {
    // The link from "alive" changes the count of the list, and that change runs NextPreset.
    // Loading a preset can set this off again, so that each load asks for the next.
    TemporaryFolder::Write(
        folder.path / "Skins/default.xml",
        "<SKIN><INVISIBLE_ACTION_BUTTON width='20' height='20' action_id='NextPreset'/>"
        "<COLLECTION id='list' max_count='1'/><PARAM_LINK from='alive' to='list.count'/>"
        "<ACTION_TRIGGER event_id='list.count.value_changed' action_id='NextPreset'/></SKIN>");
    IPresetsManager& presets = plugin->host.plugin.GetPresetsManager();
    // Gives NextPreset a file to load.
    ASSERT_TRUE(presets.SavePreset((folder.path / "User/Presets/a.preset").string().c_str()));
    int loads = 0;
    System::CCall count([&] { ++loads; });
    presets.GetProgramChangedEvent().Connect(count);
    // Opening the editor starts the first chain and a click the second: a chain that was stopped
    // must not keep the user from starting another. The cast gives both branches the type void.
    for (int click = 0; click < 2; ++click) {
        loads = 0;
        click ? Click(10, 10) : static_cast<void>(Open());
        EXPECT_TRUE(gui.RunUntil([&] { return loads >= 16; }));
        const auto runOften = [&] {
            for (int i = 0; i < 100; ++i)
                gui.Run();
            return loads;
        };
        // Both calls return the running total, so they are equal only if no load came during the
        // later hundred runs. It doesn't matter which argument is evaluated first.
        EXPECT_EQ(runOften(), runOften());
    }
    // The plug-in outlives this local call object, so its event has to let go of it.
    presets.GetProgramChangedEvent().DisconnectAll(&count);
}

TEST_F(EditorTest, APresetHasASkinOfItsOwn) {
    WriteSkin("Skins/default.xml", "OpenMenu Undo");
    WriteSkin("User/Skins/tall/main.xml", "OpenMenu Undo", "OpenMenu", 60);
    ASSERT_TRUE(Open());
    int resizes = 0;
    System::CCall resized([&] { ++resizes; });
    plugin->editor->GetSizeChangedEvent().Connect(resized);
    // "Preset Skin": Default, a line, Tall, a line, "Use Global Skin".
    gui.ChooseFromMenu({2, 2});
    Run("OpenMenu");
    EXPECT_EQ(plugin->editor->GetSize(), C2DSize(101, 60));
    EXPECT_GT(resizes, 0);
    EXPECT_TRUE(plugin->editor->IsPresetModified());
    // The path is stored with a placeholder for the user's skin folder, not as the absolute path
    // of this test's folder.
    EXPECT_EQ(ReadText(*plugin->editor, "skinFile"), "%USER_SKINS_PATH%/tall/main.xml");
    Run("Undo");
    EXPECT_EQ(plugin->editor->GetSize(), C2DSize(101, 20));
    EXPECT_FALSE(plugin->editor->IsPresetModified());

    // Entries count from 0 and include the lines: Tall is 2, and "Use Global Skin", chosen next,
    // is 4. The latter leaves the preset without a skin of its own, so the stored name is empty.
    gui.ChooseFromMenu({2, 2});
    Run("OpenMenu");
    gui.ChooseFromMenu({2, 4});
    Run("OpenMenu");
    EXPECT_EQ(plugin->editor->GetSize(), C2DSize(101, 20));
    EXPECT_EQ(ReadText(*plugin->editor, "skinFile"), "");
    plugin->editor->GetSizeChangedEvent().DisconnectAll(&resized);
}

// The user is told, and gets the next best skin.
TEST_F(EditorTest, ASkinWithFaultsGivesWayToAnother) {
    TemporaryFolder::Write(folder.path / "Skins/broken.xml", "<SKIN><ROW>");
    ASSERT_TRUE(Open());
    CMemDataObject state;
    state.WriteInt("version", 1);
    state.WriteBool("useDefault", false);
    state.WriteString("skinFile", "%FACTORY_SKINS_PATH%/broken.xml");
    Answer(TakeGlobalSkin);
    SetTab(3);
    // Succeeds although the skin is broken, because the file is tried only in gui.Run, which then
    // uses up the four answers.
    EXPECT_TRUE(plugin->editor->DeSerialize(state));
    // No dialog in the middle of the host's call.
    EXPECT_EQ(answers.size(), 4u);
    gui.Run();
    EXPECT_TRUE(answers.empty());
    // The state has no value for the parameter, so the 3 from before the load is carried over to
    // the global skin.
    EXPECT_EQ(GetParam("tab"), 3);

    // A new song has none of its own, also when the global one is gone.
    plugin.reset();
    settings.GetDefaultSettings().SetSkinFile((folder.path / "gone.xml").string().c_str());
    plugin = std::make_unique<CPlugin>(settings, probe);
    // One answer fewer than in TakeGlobalSkin: the global skin is itself the missing one, so
    // "Loading global skin" isn't reported.
    Answer({GUI::EKeyCode::Return, GUI::EKeyCode::Return, GUI::EKeyCode::Escape});
    EXPECT_TRUE(Open());
    EXPECT_TRUE(answers.empty());
    EXPECT_EQ(GetParam("tab"), 0);
    EXPECT_EQ(ReadText(*plugin->editor, "skinFile"), "");
}

// Asks the user something that keeps this thread waiting, and lets the host act meanwhile.
void ActWhileAsking(CGui& gui, const std::function<void()>& ask, const std::function<void()>& act) {
    // A timer, for what is posted now would wait until a menu has closed.
    System::ITimerProvider& timers = gui.GetParent().GetTimerProvider();
    bool hasActed = false;
    // Stops its own timer first, so that the host acts once even if act runs a message loop.
    System::CCall host([&] {
        timers.StopTimer(&host, false);
        act();
        hasActed = true;
    });
    timers.StartTimer(100, &host);
    ask();
    // If ask returned before the timer fired, this waits for it. The timer refers to locals of
    // this function, so it must not fire after the return.
    EXPECT_TRUE(gui.RunUntil([&] { return hasActed; }));
    gui.Run();
}

// In a menu, in a dialog and in the report of a skin the host goes on, and may take the plug-in away.
TEST_F(EditorTest, ThePlugInMayGoWhileTheUserIsAsked) {
    WriteSkin("Skins/default.xml", "OpenMenu LoadPreset Undo");
    // The first three actions take the plug-in away, on this thread or another, and the next round
    // makes a new one. The last only closes the editor.
    const std::function<void()> hostActions[] = {[&] { plugin.reset(); }, [&] { EndPluginElsewhere(); },
                                                 [&] {
                                                     plugin->editor->Close();
                                                     EndPluginElsewhere();
                                                 },
                                                 [&] { plugin->editor->Close(); }};
    for (const auto& act : hostActions) {
        for (const std::string action : {"OpenMenu", "LoadPreset"}) {
            SCOPED_TRACE(action);
            if (!plugin) plugin = std::make_unique<CPlugin>(settings, probe);
            ASSERT_TRUE(Open());
            // The menu closes with the editor, without the user.
            if (action == "LoadPreset") gui.WhenDialogOpens([&] { gui.PressKey(GUI::EKeyCode::Escape); });
            ActWhileAsking(
                gui, [&] { Find(action).Execute(); }, act);
            EXPECT_EQ(GetParam("tab"), -1000);
        }
    }
    TemporaryFolder::Write(folder.path / "Skins/default.xml", "<SKIN>");
    gui.WhenDialogOpens([&] {
        plugin.reset();
        gui.PressKey(GUI::EKeyCode::Return);
    });
    // The broken skin is reported inside this call, and the handler deletes the plug-in meanwhile.
    // Open has to come back with false although its editor is gone. The last host action above
    // left a plug-in for this.
    EXPECT_FALSE(plugin->editor->Open(gui.GetHostView()));
    EXPECT_FALSE(plugin);
}

// What else opens menus: a parameter, a skin's own menu, and the setup of a control.
TEST_F(EditorTest, EveryMenuClosesWithIt) {
    // Each text completes an "<INVISIBLE_" tag and gives the button at the left edge that the
    // click hits.
    for (const std::string button :
         {"PARAM_MENU_BUTTON param_id='tab'", "ACTION_BUTTON action_id='menu.Popup'",
          "ACTION_BUTTON action_id='Show_dsp.input1_ControlSetup'"}) {
        SCOPED_TRACE(button);
        TemporaryFolder::Write(folder.path / "Skins/default.xml",
                               "<SKIN><PARAM id='tab' type='integer' max='9'/><ROW><INVISIBLE_" + button +
                                   " width='50' height='20'/><WIDGET width='50' height='20'>"
                                   "<POPUP_MENU id='menu'><MENU_ITEM name='Item'/></POPUP_MENU>"
                                   "</WIDGET></ROW></SKIN>");
        ASSERT_TRUE(Open());
        // True only while Click is running. If no menu held Click up, the timer would fire after
        // it and find false here.
        bool isOpen = false;
        ActWhileAsking(
            gui,
            [&] {
                isOpen = true;
                Click(10, 10);
                isOpen = false;
            },
            [&] {
                EXPECT_TRUE(isOpen);
                // No key is pressed and no entry chosen, so Click returns only because closing the
                // editor ends the menu.
                plugin->editor->Close();
            });
    }
}

// Where the host could delete the plug-in that it is calling.
TEST_F(EditorTest, NoDialogOpensInTheMiddleOfAHostsCall) {
    // Whenever "alive" changes "p", the trigger opens a box. That happens on opening, where the
    // first handler answers it, and again when the state is loaded.
    TemporaryFolder::Write(folder.path / "Skins/default.xml",
                           "<SKIN><WIDGET width='20' height='20'/><PARAM id='p' max='1'/>"
                           "<ACTION id='box' type='DisplayMessageBox' message='?'/>"
                           "<PARAM_LINK from='alive' to='p'/>"
                           "<ACTION_TRIGGER action_id='box' event_id='p.value_changed'/></SKIN>");
    gui.WhenDialogOpens([&] { gui.PressKey(GUI::EKeyCode::Return); });
    ASSERT_TRUE(Open());
    CMemDataObject state;
    plugin->host.plugin.SaveState(state);
    // Tells the handler whether LoadState is still running. The box has to wait for gui.Run, where
    // deleting the plug-in no longer pulls it from under its caller.
    bool isInCall = true;
    gui.WhenDialogOpens([&] {
        EXPECT_FALSE(isInCall);
        plugin.reset();
        gui.PressKey(GUI::EKeyCode::Return);
    });
    plugin->host.plugin.LoadState(state);
    isInCall = false;
    gui.Run();
    EXPECT_FALSE(plugin);
}

// Hosts save and load on whatever thread they like.
TEST_F(EditorThreads, SaveAndLoad) {
    ASSERT_TRUE(Open());
    // Joins at once, so the GUI's thread is blocked during the work. A save or load that waited
    // for that thread would hang here.
    const auto onThread = [](const std::function<void()>& work) { std::thread(work).join(); };
    CMemDataObject first, second;
    SetTab(4);
    gui.Run();
    onThread([&] { plugin->editor->Serialize(first); });
    SetTab(7);
    onThread([&] { plugin->editor->DeSerialize(first); });
    // The GUI hasn't run since the load, so the load may not have reached the model yet. The saved
    // state must hold the loaded 4 all the same, not the 7; the end of the test relies on it.
    onThread([&] { plugin->editor->Serialize(second); });
    gui.Run();
    EXPECT_EQ(GetParam("tab"), 4);

    // Closed before it came to that.
    SetTab(8);
    // The load is still waiting when the editor closes. It must not be lost: the next window shows
    // 4, not the 8 set before.
    onThread([&] { plugin->editor->DeSerialize(second); });
    plugin->editor->Close();
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetParam("tab"), 4);
}

// A skin gets the values that came with it, also when they come while the last skin still gets its own.
TEST_F(EditorThreads, BringASkinWithItsValues) {
    WriteSkin("Skins/default.xml", "current_preset.modified");
    const std::string other = (folder.path / "Skins/other.xml").string();
    TemporaryFolder::Write(other, "<SKIN><PARAM id='own' max='9' persistent='true'/>"
                                  "<PARAM_TEXT param_id='own'/><ACTION id='probe' type='probe' ids='own'/>"
                                  "<INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/></SKIN>");
    ASSERT_TRUE(Open());
    CMemDataObject first, second;
    // The first state belongs to the default skin, the second to the other skin with "own" at 5.
    plugin->editor->Serialize(first);
    plugin->editor->Close();
    plugin->editor->SetSkinFile(other.c_str());
    ASSERT_TRUE(Open());
    probe.Find<DataModel::Objects::ICaptureParam>("own")->SetValue(5);
    plugin->editor->Serialize(second);
    plugin->editor->DeSerialize(first);
    gui.Run();

    // Makes the next load of the first state change current_preset.modified. That event comes
    // while the state is being applied, and its handler has another thread load the second state
    // at that very moment.
    first.WriteBool("changedSincePresetLoaded", true);
    System::CCall loadOther([&] { std::thread([&] { plugin->editor->DeSerialize(second); }).join(); });
    probe.Find<DataModel::Objects::IConstCaptureParam>("current_preset.modified")
        ->GetValueChangedEvent()
        .Connect(loadOther);
    plugin->editor->DeSerialize(first);
    gui.Run();
    // -1000 would mean that the first skin stayed, and another value that the second came without
    // its own.
    EXPECT_EQ(GetParam("own"), 5);
}

// The GUI's thread does nothing here but wait for the others.
TEST_F(EditorThreads, SaveWholeStatesWithoutTheGUI) {
    constexpr int Count = 200;
    ASSERT_TRUE(Open());
    CAudioPluginInternalsBase& state = plugin->host.plugin;
    CMemDataObject presets[2];
    // The presets differ in both halves: 0 with 3, and 1 with 4. A state saved in the middle of a
    // load would show as a mixture such as 0 with 4.
    for (int i = 0; i < 2; ++i) {
        plugin->host.params.GetAt(1).SetValue(i);
        SetTab(i + 3);
        EXPECT_TRUE(state.SaveState(presets[i]));
    }
    const auto describe = [](const CMemDataObject& saved) {
        Serialization::CXmlDataObject text("Preset", 0);
        saved.WriteTo(text);
        return ToText(text);
    };
    std::atomic<bool> isOver{false};
    std::thread loader([&] {
        for (int i = 0; !isOver; ++i)
            state.LoadState(presets[i % 2]);
    });
    int mixed = 0;
    std::thread saver([&] {
        for (int i = 0; i < Count; ++i) {
            CMemDataObject saved;
            EXPECT_TRUE(state.SaveState(saved));
            const std::string text = describe(saved);
            // Only this thread counts, and the total is read after the join, so a plain int will
            // do.
            if (text != describe(presets[0]) && text != describe(presets[1])) ++mixed;
        }
        isOver = true;
    });
    // The saver goes first because it sets the flag that ends the loader.
    saver.join();
    loader.join();
    EXPECT_EQ(mixed, 0);
}

// The box comes up in the middle of what carries a value from the plug-in to the skin.
TEST_F(EditorThreads, DoNotWaitForTheAnswerOfTheUser) {
    TemporaryFolder::Write(
        folder.path / "Skins/default.xml",
        "<SKIN><WIDGET width='20' height='20'/><ACTION id='box' type='DisplayMessageBox' message='?'/>"
        "<ACTION_TRIGGER action_id='box' event_id='dsp.input1.value_changed'/></SKIN>");
    // While the box is open the host does nothing more, closes the editor, opens it again, or
    // deletes the plug-in. Only the last needs a new plug-in, so it has to stay last.
    const std::function<void()> hostActions[] = {[] {}, [&] { plugin->editor->Close(); }, [&] { Open(); },
                                                 [&] { plugin.reset(); }};
    double value = 0;
    for (const auto& act : hostActions) {
        ASSERT_TRUE(Open());
        bool isAsked = false;
        gui.WhenDialogOpens([&] {
            isAsked = true;
            // The join keeps the GUI's thread inside the handler. If saving or loading waited for
            // the box to be answered, neither would ever end.
            std::thread([&] {
                CMemDataObject state;
                plugin->host.plugin.SaveState(state);
                plugin->host.plugin.LoadState(state);
            }).join();
            act();
            gui.PressKey(GUI::EKeyCode::Return);
        });
        // Goes through 0.25, 0.5, 0.75 and 1, so that each round brings a change that fires the
        // trigger.
        plugin->host.params.GetAt(1).SetValue(value += 0.25);
        EXPECT_TRUE(gui.RunUntil([&] { return isAsked; }));
        gui.Run();
    }
}

// The same while a preset brings the value.
TEST_F(EditorThreads, DoNotWaitForTheAnswerToAPreset) {
    TemporaryFolder::Write(
        folder.path / "Presets/first.preset",
        R"(<Preset version="4" progName="first"><inputParams count="2" p0="0" p1="0.5"/>)"
        R"(<GUI version="1" changedSincePresetLoaded="1"><skin version="2"><state version="3">)"
        R"(<params pCount="1"><p0 name="tab" value="5"/></params></state></skin></GUI></Preset>)");
    // The preset touches each of these: it sets the parameter to 5, the mark of changes, the name
    // "first" and an input to 0.5.
    for (const std::string source : {"tab", "current_preset.modified", "current_preset.name", "dsp.input1"}) {
        SCOPED_TRACE(source);
        TemporaryFolder::Write(
            folder.path / "Skins/default.xml",
            "<SKIN><PARAM id='tab' max='9' persistent='true'/><WIDGET width='20' height='20'/>"
            "<ACTION id='box' type='DisplayMessageBox' message='?'/>"
            "<ACTION_TRIGGER action_id='box' event_id='" +
                source + ".value_changed'/></SKIN>");
        // A new plug-in for each source. In the old one the values of the preset would already be
        // there, and loading them again need not change anything.
        plugin.reset();
        plugin = std::make_unique<CPlugin>(settings, probe);
        ASSERT_TRUE(Open());
        const auto load = [&] { plugin->host.plugin.GetPresetsManager().SelectProgram(0, 0); };
        bool isAsked = false;
        gui.WhenDialogOpens([&] {
            isAsked = true;
            // A second load of the same preset, while the box holds up the first.
            std::thread(load).join();
            gui.PressKey(GUI::EKeyCode::Return);
        });
        load();
        EXPECT_TRUE(gui.RunUntil([&] { return isAsked; }));
        gui.Run();
    }
}

TEST_F(EditorThreads, KeepASkinAsleepThatIsLoadedMeanwhile) {
    WriteSkin("Skins/default.xml", "alive");
    const auto onThread = [](const std::function<void()>& work) { std::thread(work).join(); };
    // There is no skin yet, so the editor has to remember this for the one that Open loads.
    // "alive" is then 0, not the -1000 of a missing skin, and becomes 1 after the model is
    // resumed.
    onThread([&] { plugin->editor->SuspendModel(); });
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetParam("alive"), 0);
    onThread([&] { plugin->editor->ResumeModel(); });
    gui.Run();
    EXPECT_EQ(GetParam("alive"), 1);
}

TEST_F(EditorThreads, LoadPresetsWhileTheUserWorks) {
    WriteSkin("Skins/default.xml", "Undo dsp.input1");
    WriteSkin("Skins/other.xml", "Undo dsp.input1", "OpenMenu", 60);
    ASSERT_TRUE(Open());
    CAudioPluginInternalsBase& state = plugin->host.plugin;
    // The first preset has the skin of height 20 and the value 3, the second the skin of height 60
    // and the value 6.
    CMemDataObject presets[2];
    SetTab(3);
    EXPECT_TRUE(state.SaveState(presets[0]));
    plugin->editor->SetSkinFile((folder.path / "Skins/other.xml").string().c_str());
    SetTab(6);
    EXPECT_TRUE(state.SaveState(presets[1]));

    std::atomic<bool> isOver{false};
    std::thread host([&] {
        for (int i = 0; i < 40; ++i) {
            state.LoadState(presets[i % 2]);
            CMemDataObject saved;
            EXPECT_TRUE(state.SaveState(saved));
        }
        isOver = true;
    });
    for (int i = 0; !isOver; ++i) {
        Click(10, 10);
        // Every fifth round, from i = 4 on, also closes and opens the editor, so that loads meet
        // it in either state.
        if (i % 5 == 4) {
            plugin->editor->Close();
            EXPECT_TRUE(Open());
        }
    }
    host.join();
    // The clicks change the parameter too, so only a last load without them gives a result that
    // can be checked: skin and value of the same preset.
    state.LoadState(presets[0]);
    gui.Run();
    EXPECT_EQ(plugin->editor->GetSize(), C2DSize(101, 20));
    EXPECT_EQ(GetParam("tab"), 3);
}

TEST_F(EditorThreads, AnotherThreadMayCloseTheEditor) {
    ASSERT_TRUE(Open());
    const auto close = [&] { std::thread([&] { plugin->editor->Close(); }).join(); };
    close();
    // The interface may be at work with it.
    EXPECT_TRUE(plugin->editor->GetNativeHandle());
    gui.Run();
    EXPECT_FALSE(plugin->editor->GetNativeHandle());
    ASSERT_TRUE(Open());
    close();
    // The GUI hasn't run since the close was asked for. The helper runs the message loop after
    // opening, and the old request must not close the new window there.
    ASSERT_TRUE(Open());
    EXPECT_TRUE(plugin->editor->GetNativeHandle());
}

// Each is a wish of the user, however many wait for a busy interface.
TEST_F(EditorTest, UndoesAsOftenAsTheUserWants) {
    constexpr int Count = 20;
    // Not the skin of WriteSkin, whose maximum of 9 would stop the count before 20 clicks.
    TemporaryFolder::Write(folder.path / "Skins/default.xml",
                           "<SKIN><PARAM id='tab' type='integer' max='99' persistent='true'/>"
                           "<INVISIBLE_PARAM_BUTTON param_id='tab' width='50' height='20'/>"
                           "<INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/>"
                           "<ACTION id='probe' type='probe' ids='tab Undo'/></SKIN>");
    ASSERT_TRUE(Open());
    for (int i = 0; i < Count; ++i)
        Click(10, 10);
    EXPECT_EQ(GetParam("tab"), Count);
    // Nothing runs between the calls, so all 20 can wait together. If they were merged into one,
    // 19 would be left.
    for (int i = 0; i < Count; ++i)
        Find("Undo").Execute();
    gui.Run();
    EXPECT_EQ(GetParam("tab"), 0);
}

} // namespace
} // namespace Brisk::Audio::Plugin
