/*
 * Tests the MIDI and skin settings the way a user reaches them: through the menus, dialogs and
 * parameter windows of an open editor. The fixture opens the editor on a small skin, and its
 * helpers queue a menu choice and the work inside the dialog before the action runs. Results are
 * read from the MIDI controller, from the serialized state, which tells whether the preset still
 * follows the global input settings, and from a second instance. Changes that arrive later, such
 * as received controllers, are awaited by letting the GUI run.
 */
#include "gui/widgets/ParamText.h"
#include "plugin-gui/Form.h"
#include "tests/plugin-gui/Controls.h"
#include "tests/plugin-gui/EditorFixture.h"

#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

using namespace GUI;
using namespace GUI::Widgets;
using DataModel::GUIWidgets::CGUIParamTextControl;

// In the menu of the editor.
constexpr int PresetSettingsItem = 7;
constexpr int GlobalSettingsItem = 8;

class SettingsTest : public EditorTest {
protected:
    SettingsTest() {
        // These are the actions and parameters that the tests run and read by name. The skin is
        // written before Open, which has to find it.
        WriteSkin("Skins/default.xml",
                  "OpenMenu Undo ResetPresetMIDISettings midi.last_message.cc midi.input1.cc "
                  "Show_dsp.input1_ControlSetup Show_dsp.output0_ControlSetup");
        EXPECT_TRUE(Open());
    }

    CMIDIController& GetMIDI() { return plugin->host.plugin.GetMIDIController(); }
    // Of the parameter "Gain".
    CMIDICCSetting& GetInput() { return GetMIDI().GetInputCCSettings().GetAt(1); }
    // Puts a message in the place of the last one received. Tests then let the GUI run until its
    // effect shows.
    void Receive(int channel, int number) {
        CMIDICCMessage received;
        received.SetChannel(channel);
        received.SetNumber(number);
        GetMIDI().GetLastCCMessage().CopyFrom(received, false);
    }
    // Asks the state that a host would save. A missing key counts as not global, because ReadBool
    // has to succeed and the value has to be true.
    bool UsesGlobalInput() {
        Serialization::CMemDataObject state;
        bool usesGlobal = false;
        plugin->host.plugin.Serialize(state);
        return state.ReadBool("MIDIInputDefault", usesGlobal) && usesGlobal;
    }

    IWidget& GetDialog() { return *gui.GetActiveWindow()->GetContentWidget(); }
    void ClickButton(const char* text) { gui.Click(*FindControl<CButton>(GetDialog(), text), {5, 5}); }
    // The field is an index from 0 in the order that FindControls returns, and it must exist. The
    // old text is selected first, so that the typed text replaces it.
    void Type(size_t field, const char* text) {
        CTextEditBoxBase& box = *FindControls<CTextEditBoxBase>(GetDialog())[field];
        box.SetFocus(true);
        box.SelectAll();
        gui.Type(text);
    }
    void ShowPage(int tab) {
        FindControls<CTabWidget>(GetDialog())[0]->SetCurrentTab(tab);
        gui.Run();
    }
    // Returns when the dialog has closed.
    void RunDialog(int menuItem, const std::function<void()>& act) {
        // The choice and the act are both queued first, because Run comes back only after the
        // dialog has closed.
        gui.ChooseFromMenu(menuItem);
        gui.WhenDialogOpens(act);
        Run("OpenMenu");
    }
};

TEST_F(SettingsTest, AParameterLearnsItsController) {
    EXPECT_TRUE(UsesGlobalInput());
    const auto choose = [&](int item) {
        gui.ChooseFromMenu(item);
        Run("Show_dsp.input1_ControlSetup");
    };
    // The first item starts the learning, which also gives the preset input settings of its own.
    choose(0);
    EXPECT_TRUE(GetInput().IsMIDIEnabled());
    EXPECT_FALSE(UsesGlobalInput());
    Receive(3, 7);
    EXPECT_TRUE(gui.RunUntil([&] { return GetInput().GetNumber() == 7 && GetInput().GetChannel() == 3; }));

    // The same item once more ends the learning: controller 8 arrives, but the parameter stays
    // with 7.
    choose(0);
    Receive(4, 8);
    // Waits until the message has got through. Checked earlier, the number would still be 7 in
    // either case.
    EXPECT_TRUE(gui.RunUntil([&] { return GetParam("midi.last_message.cc") == 8; }));
    EXPECT_EQ(GetInput().GetNumber(), 7);
    EXPECT_TRUE(GetInput().IsMIDIEnabled());
    choose(1);
    EXPECT_FALSE(GetInput().IsMIDIEnabled());
    EXPECT_EQ(GetInput().GetNumber(), 7);

    const CMIDICCSetting& output = GetMIDI().GetOutputCCSettings().GetAt(0);
    // The item toggles, so the test compares with the state before instead of a fixed value.
    const bool wasEnabled = output.IsAutomationEnabled();
    gui.ChooseFromMenu(2);
    Run("Show_dsp.output0_ControlSetup");
    EXPECT_NE(output.IsAutomationEnabled(), wasEnabled);
}

TEST_F(SettingsTest, AParameterHasAWindowForItsController) {
    const auto open = [&](const char* action) {
        gui.ChooseFromMenu(3);
        Run(action);
    };
    open("Show_dsp.output0_ControlSetup");
    // The window of this output has one check box more than that of the input opened next.
    EXPECT_EQ(FindControls<CCheckBoxBase>(GetDialog()).size(), 3u);
    open("Show_dsp.input1_ControlSetup");
    EXPECT_EQ(FindControls<CCheckBoxBase>(GetDialog()).size(), 2u);
    EXPECT_STREQ(gui.GetActiveWindow()->GetTitle(), "\"Gain\" - MIDI & Automation Setttings");
    EXPECT_TRUE(UsesGlobalInput());

    // It shows what happens elsewhere.
    std::thread([&] { GetInput().SetChannel(9); }).join();
    // The text is awaited, since the change comes from another thread.
    EXPECT_TRUE(gui.RunUntil([&] {
        return FindControls<CTextEditBoxBase>(GetDialog())[0]->GetTextValue().GetValue() == std::string("9");
    }));

    // The range of the controller, which is a step that can be undone.
    CForm& form = *FindControls<CForm>(GetDialog())[0];
    const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> child(
        form.GetLightWidget()->GetChildren());
    // Among the children of the form, the limits are the parameter texts: the minimum first, the
    // maximum second.
    std::vector<ILightWidget*> limits;
    for (child->First(); !child->IsDone(); child->Next())
        if (dynamic_cast<CGUIParamTextControl*>(&child->Current())) limits.push_back(&child->Current());
    ASSERT_EQ(limits.size(), 2u);
    const Core::C2DPoint max = limits[1]->GetPosition() + Core::C2DVector(20, 5);
    EXPECT_EQ(GetInput().GetMax(), 2);
    // Dragging down by 25 takes 0.5 from the maximum, from 2 to 1.5. That is an edit of the
    // preset, so it stops following the global settings.
    gui.Press(form, max);
    gui.Drag(form, max + Core::C2DVector(0, 25));
    gui.Release(form, max + Core::C2DVector(0, 25));
    EXPECT_DOUBLE_EQ(GetInput().GetMax(), 1.5);
    EXPECT_FALSE(UsesGlobalInput());
    Run("Undo");
    EXPECT_EQ(GetInput().GetMax(), 2);

    // Closing it ends the learning.
    const auto getLearnButton = [&] { return FindControls<CCheckBoxBase>(GetDialog())[1]; };
    // The button is looked up anew each time, since the window that held the last one is destroyed
    // in between.
    gui.Click(*getLearnButton(), {5, 5});
    EXPECT_TRUE(getLearnButton()->IsChecked());
    gui.GetActiveWindow()->Destroy();
    open("Show_dsp.input1_ControlSetup");
    EXPECT_FALSE(getLearnButton()->IsChecked());

    // What is being typed when the editor closes is not lost.
    Type(1, "33");
    // The text box still has the focus here, and no key has confirmed the 33.
    plugin->editor->Close();
    EXPECT_EQ(GetInput().GetNumber(), 33);
    EXPECT_FALSE(gui.GetActiveWindow());
}

TEST_F(SettingsTest, ThePresetTakesWhatTheUserAccepts) {
    const int oldNumber = GetInput().GetNumber();
    // Makes the same changes each time and leaves the dialog by the given button, so that Cancel
    // and Ok differ in nothing else.
    const auto edit = [&](const char* button) {
        RunDialog(PresetSettingsItem, [&] {
            ShowPage(1);
            gui.Click(*FindControls<CCheckBoxBase>(GetDialog())[0], {5, 5});
            Type(4, "55");
            ClickButton(button);
        });
    };
    edit("Cancel");
    EXPECT_EQ(GetInput().GetNumber(), oldNumber);
    EXPECT_TRUE(UsesGlobalInput());
    EXPECT_FALSE(plugin->editor->IsPresetModified());

    edit("Ok");
    EXPECT_EQ(GetInput().GetNumber(), 55);
    EXPECT_FALSE(UsesGlobalInput());
    EXPECT_TRUE(plugin->editor->IsPresetModified());
    // One step.
    Run("Undo");
    // The number and the switch to own settings come back together, and no second step is left to
    // undo.
    EXPECT_EQ(GetInput().GetNumber(), oldNumber);
    EXPECT_TRUE(UsesGlobalInput());
    EXPECT_FALSE(Find("Undo").IsEnabled());

    edit("Ok");
    Run("ResetPresetMIDISettings");
    EXPECT_EQ(GetInput().GetNumber(), oldNumber);
    EXPECT_TRUE(UsesGlobalInput());
}

TEST_F(SettingsTest, AllInstancesTakeWhatTheUserAccepts) {
    // The height of 60 shows up in the size of the editor, which tells that this skin is in use.
    const std::string skin = WriteSkin("User/Skins/tall.xml", "OpenMenu", "OpenMenu", 60);
    RunDialog(GlobalSettingsItem, [&] {
        Type(0, skin.c_str());
        ShowPage(1);
        Type(4, "55");
        ClickButton("Ok");
    });
    EXPECT_EQ(GetInput().GetNumber(), 55);
    EXPECT_EQ(plugin->editor->GetSize(), Core::C2DSize(101, 60));
    // A second instance on the same settings starts with the accepted number, without any dialog
    // of its own.
    CPlugin other(settings, probe);
    EXPECT_EQ(other.host.plugin.GetMIDIController().GetInputCCSettings().GetAt(1).GetNumber(), 55);

    // The page that was closed last comes first.
    int tab = -1;
    // The tab stays -1 unless the dialog opens, so the check below would fail then too.
    RunDialog(GlobalSettingsItem, [&] {
        tab = FindControls<CTabWidget>(GetDialog())[0]->GetCurrentTab();
        gui.PressKey(EKeyCode::Escape);
    });
    EXPECT_EQ(tab, 1);
}

TEST_F(SettingsTest, TheUserHearsThatTheyCouldNotBeSaved) {
    // A folder in the place of the file makes saving fail.
    std::filesystem::create_directory(folder.path / "global.pref");
    bool isTold = false;
    RunDialog(GlobalSettingsItem, [&] {
        // Has to be set before the click on Ok, which brings up the message.
        gui.WhenDialogOpens([&] {
            isTold = true;
            gui.PressKey(EKeyCode::Return);
        });
        ClickButton("Ok");
    });
    EXPECT_TRUE(isTold);
}

TEST_F(SettingsTest, ThePresetFollowsTheGlobalSettingsUntilItHasItsOwn) {
    CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting> global;
    global.SetSize(GetMIDI().GetInputCCSettings().GetCount());
    IAudioPluginDefaultSettings& defaults = settings.GetDefaultSettings();
    defaults.GetInputCCSettings(global);
    const auto isShown = [&](int number) {
        return gui.RunUntil([&] { return GetParam("midi.input1.cc") == number; });
    };
    // Two rounds, because the preset has to follow the second change as well as the first.
    for (const int number : {55, 66}) {
        global.GetAt(1).SetNumber(number);
        defaults.SetInputCCSettings(global);
        EXPECT_TRUE(isShown(number));
        EXPECT_TRUE(UsesGlobalInput());
    }
    // A change through the skin's parameter belongs to the preset and parts it from the global
    // settings. The reset then leads to 66, the last global number.
    probe.Find<DataModel::Objects::ICaptureParam>("midi.input1.cc")->SetValue(77);
    EXPECT_TRUE(gui.RunUntil([&] { return !UsesGlobalInput(); }));
    EXPECT_EQ(GetInput().GetNumber(), 77);
    Run("ResetPresetMIDISettings");
    EXPECT_TRUE(isShown(66));
    EXPECT_TRUE(UsesGlobalInput());
}

// Wherever it lies: accepting it for the preset is the user's choice, also when it was there already.
TEST_F(SettingsTest, ThePresetKeepsWhatWasTheGlobalSkin) {
    IAudioPluginDefaultSettings& defaults = settings.GetDefaultSettings();
    defaults.SetSkinFile(WriteSkin("elsewhere.xml", "OpenMenu", "OpenMenu", 60).c_str());
    plugin.reset();
    plugin = std::make_unique<CPlugin>(settings, probe);
    ASSERT_TRUE(Open());
    RunDialog(PresetSettingsItem, [&] {
        gui.Click(*FindControls<CCheckBoxBase>(GetDialog())[0], {5, 5});
        ClickButton("Ok");
    });
    Serialization::CMemDataObject state;
    ASSERT_TRUE(plugin->host.plugin.Serialize(state));
    plugin.reset();
    // The default goes back to the other skin, so that the height of 60 can only come from the
    // saved state.
    defaults.SetSkinFile((folder.path / "Skins/default.xml").string().c_str());
    plugin = std::make_unique<CPlugin>(settings, probe);
    plugin->host.plugin.DeSerialize(state);
    ASSERT_TRUE(Open());
    EXPECT_EQ(plugin->editor->GetSize(), Core::C2DSize(101, 60));
}

TEST_F(SettingsTest, TheHostMayCloseTheEditorBehindADialog) {
    // The editor closes while its own dialog is open. RunDialog still has to return, and the
    // preset takes nothing from the dialog.
    RunDialog(PresetSettingsItem, [&] {
        ShowPage(1);
        plugin->editor->Close();
    });
    EXPECT_FALSE(plugin->editor->IsPresetModified());
    ASSERT_TRUE(Open());
    // Here the whole instance goes, so nothing after this may touch the plug-in.
    RunDialog(GlobalSettingsItem, [&] { plugin.reset(); });
    EXPECT_FALSE(plugin);
}

} // namespace
} // namespace Brisk::Audio::Plugin
