/*
 * Drives the settings dialog of a plug-in as a user would, with clicks and keys, and checks the
 * objects it edits. The fixture owns these objects, and the dialog works on them directly, so
 * tests read results from the fixture and not from the dialog. Open shows the dialog on a page
 * without blocking, while the test of the return value uses ShowModal. Some input takes effect at
 * once, some is checked only after Destroy, and the same dialog can be opened again afterwards.
 */
#include "plugin-gui/PluginSettingsDialog.h"

#include "core/serialization/MemDataObject.h"
#include "datamodel/CaptureParam.h"
#include "tests/plugin-gui/Controls.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::Plugin {
namespace {

using namespace GUI;
using namespace GUI::Widgets;
using DataModel::Objects::CCaptureParam;
using DataModel::Objects::EParamType;
using DataModel::Objects::EParamValueCurve;

using CMIDICCSettings = CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting>;

// A user in front of the dialog of a plug-in with three inputs and two outputs.
struct SettingsDialog : testing::Test {
    // The dialog member already exists when this body runs, but its window is created only later,
    // so the parameters are in place by then.
    SettingsDialog() {
        Add(inputs, "Gain", "dB", -20, 20);
        Add(inputs, "Frequency", "Hz", 20, 20000);
        Add(inputs, "Shape", "", 0, 1);
        Add(outputs, "Level", "dB", -100, 0);
        Add(outputs, "Reduction", "dB", 0, 40);
        inputSettings.SetSize(3);
        outputSettings.SetSize(2);
        for (int i = 0; i < 3; ++i) {
            // Inputs start with the full range of their parameter: 20 to 20000 for the frequency.
            inputSettings.GetAt(i).SetMin(inputs.GetAt(i).GetInfo().GetMin());
            inputSettings.GetAt(i).SetMax(inputs.GetAt(i).GetInfo().GetMax());
        }
    }

    using CParams = CoreUtilities::TCollection<CCaptureParam, DataModel::Objects::IConstCaptureParam>;
    static void Add(CParams& params, const char* name, const char* unit, double min, double max) {
        auto& info = params.Emplace().GetInfo();
        info.SetName(name);
        info.SetUnit(unit);
        info.SetMin(min);
        info.SetMax(max);
    }

    // On a page.
    void Open(int tab) {
        ASSERT_TRUE(dialog.CreateOnParent(gui.GetParent()));
        FindControls<CTabWidget>(*dialog.GetContentWidget())[0]->SetCurrentTab(tab);
        dialog.BringToFront();
        gui.Run();
    }
    template <class Control>
    std::vector<Control*> Find() {
        // Searches the window anew on each call, and tests pick controls by position. On the page
        // of the inputs, field 0 is the common one, and fields 1 and 2 are channel and number of
        // the first parameter.
        return FindControls<Control>(*dialog.GetContentWidget());
    }
    std::vector<CCheckBoxBase*> FindLearnButtons() {
        std::vector<CCheckBoxBase*> found;
        for (CCheckBoxBase* const button : Find<CCheckBoxBase>())
            if (std::string(button->GetText()) == "Learn") found.push_back(button);
        return found;
    }
    void Click(IWidget& control) { gui.Click(control, {5, 5}); }
    void Type(CTextEditBoxBase& field, const char* text) {
        field.SetFocus(true);
        // With everything selected, the typed text replaces the old one instead of being added to
        // it.
        field.SelectAll();
        gui.Type(text);
    }
    void Receive(int channel, int number, int value) {
        // The message is put together apart and handed over in one call, so the shared one is not
        // set here field by field.
        CMIDICCMessage received;
        received.SetChannel(channel);
        received.SetNumber(number);
        received.SetValue(value);
        message.CopyFrom(received, false);
    }

    // The dialog gets references and pointers to the members above it. It has to stay the last
    // one, so that it is built after them and destroyed before them.
    CGui gui;
    CMIDICCMessage message;
    DataModel::CCaptureText skinFile{"Skins/default.xml"};
    CParams inputs;
    CParams outputs;
    CMIDICCSettings inputSettings;
    CMIDICCSettings outputSettings;
    Core::TValue<double> refreshRate{20};
    Core::TValue<bool> usesGlobalSkin{true};
    Core::TValue<bool> usesInputDefaults{false};
    CPluginSettingsDialog dialog{message,        skinFile,     inputs,          inputSettings,      outputs,
                                 outputSettings, &refreshRate, &usesGlobalSkin, &usesInputDefaults, nullptr};
};

std::string GetText(CTextEditBoxBase* field) { return field->GetTextValue().GetValue(); }

TEST_F(SettingsDialog, GivesAPresetASkinOfItsOwn) {
    Open(0);
    // Both the field for the file and the button beside it have to be enabled.
    const auto isEditable = [&] {
        return Find<CTextEditBoxBase>()[0]->IsEnabled() && Find<CButton>()[0]->IsEnabled();
    };
    EXPECT_FALSE(isEditable());
    Click(*Find<CCheckBoxBase>()[0]);
    EXPECT_FALSE(usesGlobalSkin.GetValue());
    EXPECT_TRUE(isEditable());
    Type(*Find<CTextEditBoxBase>()[0], "a.xml");
    // The file name arrives while the field still has the focus.
    EXPECT_STREQ(skinFile.GetValue(), "a.xml");

    EXPECT_EQ(GetText(Find<CTextEditBoxBase>()[1]), "20");
    Type(*Find<CTextEditBoxBase>()[1], "1000");
    dialog.Destroy();
    // The typed 1000 is above the limit and is stored as 500.
    EXPECT_EQ(refreshRate.GetValue(), 500);
}

TEST_F(SettingsDialog, LearnsOneControllerAtATime) {
    Open(1);
    const auto getBinding = [&](int i) {
        return std::make_pair(inputSettings.GetAt(i).GetChannel(), inputSettings.GetAt(i).GetNumber());
    };
    // A number of its own shows below whether the button alone changes the binding.
    inputSettings.GetAt(0).SetNumber(65);
    // There is nothing to learn yet.
    Click(*FindLearnButtons()[0]);
    // No controller has been moved so far, so the old number stays.
    EXPECT_EQ(getBinding(0), std::make_pair(0, 65));
    Receive(3, 7, 100);
    EXPECT_EQ(getBinding(0), std::make_pair(3, 7));
    EXPECT_EQ(GetText(Find<CTextEditBoxBase>()[1]), "3");
    EXPECT_EQ(GetText(Find<CTextEditBoxBase>()[2]), "7");

    // The controller that was moved before counts, too.
    Click(*FindLearnButtons()[1]);
    // Starting to learn for one parameter ends it for the other.
    EXPECT_FALSE(FindLearnButtons()[0]->IsChecked());
    // The last message, 3 and 7, is taken over at once, without waiting for a new one.
    EXPECT_EQ(getBinding(1), std::make_pair(3, 7));
    Receive(4, 8, 100);
    EXPECT_EQ(getBinding(1), std::make_pair(4, 8));
    EXPECT_EQ(getBinding(0), std::make_pair(3, 7));
    // A second click on the same button ends the learning, so the message after it changes
    // nothing.
    Click(*FindLearnButtons()[1]);
    Receive(5, 9, 100);
    EXPECT_EQ(getBinding(1), std::make_pair(4, 8));
}

TEST_F(SettingsDialog, SetsAFieldForAllParameters) {
    // The lists of the two pages are ordered differently, so each page has its own expected curve
    // and, below, its own index.
    const struct {
        int tab;
        CMIDICCSettings& settings;
        EParamValueCurve slow2;
    } pages[] = {{1, inputSettings, EParamValueCurve::Exp0}, {2, outputSettings, EParamValueCurve::Log0}};
    for (const auto& [tab, settings, slow2] : pages) {
        SCOPED_TRACE(tab);
        Open(tab);
        const auto choose = [&](size_t row, int index) {
            // The choice is registered first, as pressing the list opens its menu.
            gui.ChooseFromMenu(index);
            gui.Press(*Find<CDropDownListWidgetBase>()[row], {9, 9});
        };
        // Row 0 is the common row, whose choice goes to every parameter of the page.
        choose(0, tab == 1 ? 9 : 3);
        for (int i = 0; i < settings.GetCount(); ++i)
            EXPECT_EQ(settings.GetAt(i).GetCurve(), slow2);
        Type(*Find<CTextEditBoxBase>()[0], "12");
        // Destroy makes the typed channel count, and it lets the next round open the same dialog
        // on the other page.
        dialog.Destroy();
        for (int i = 0; i < settings.GetCount(); ++i)
            EXPECT_EQ(settings.GetAt(i).GetChannel(), 12);
    }
}

TEST_F(SettingsDialog, ChangesNothingThatTheUserOnlyLooksAt) {
    inputSettings.GetAt(0).SetChannel(5);
    // These values have decimals that a field might round. The checks at the end are exact, so
    // writing back a rounded text would be noticed.
    inputSettings.GetAt(1).SetMax(1234.56);
    refreshRate.SetValue(12.5);
    Open(0);
    for (const int tab : {0, 1}) {
        FindControls<CTabWidget>(*dialog.GetContentWidget())[0]->SetCurrentTab(tab);
        gui.Run();
        for (CTextEditBoxBase* const field : Find<CTextEditBoxBase>()) {
            // Each field gets the focus and loses it again, without anything being typed.
            field->SetFocus(true);
            gui.PressKey(EKeyCode::Tab);
        }
    }
    dialog.Destroy();
    EXPECT_EQ(inputSettings.GetAt(0).GetChannel(), 5);
    EXPECT_EQ(inputSettings.GetAt(1).GetMax(), 1234.56);
    EXPECT_EQ(refreshRate.GetValue(), 12.5);
}

TEST_F(SettingsDialog, LeavesTheGlobalSettingsAlone) {
    usesInputDefaults.SetValue(true);
    Open(1);
    const auto areEnabled = [&](bool enabled) {
        size_t count = 0;
        for (const IWidget* const control : Find<CWidget>())
            count += control->IsEnabled() == enabled;
        return count;
    };
    // Each row has a check box, two fields, a button and a list; the common one has three controls.
    EXPECT_EQ(areEnabled(false), 3u * 5 + 3);
    Click(*Find<CCheckBoxBase>()[0]);
    EXPECT_FALSE(usesInputDefaults.GetValue());
    EXPECT_EQ(areEnabled(false), 0u);
}

TEST_F(SettingsDialog, TellsHowItWasClosed) {
    const auto show = [&](const std::function<void()>& close) {
        // ShowModal returns only after the dialog has closed, so the action that closes it is
        // registered beforehand.
        gui.WhenDialogOpens(close);
        EXPECT_TRUE(dialog.CreateOnParent(gui.GetParent()));
        return dialog.ShowModal();
    };
    EXPECT_FALSE(show([&] { gui.PressKey(EKeyCode::Escape); }));
    EXPECT_FALSE(show([&] { Click(*FindControl<CButton>(*dialog.GetContentWidget(), "Cancel")); }));
    // What is being typed counts.
    EXPECT_TRUE(show([&] {
        FindControls<CTabWidget>(*dialog.GetContentWidget())[0]->SetCurrentTab(1);
        gui.Run();
        // The field still has the focus when Ok is clicked, and 77 must be stored all the same.
        Type(*Find<CTextEditBoxBase>()[2], "77");
        Click(*FindControl<CButton>(*dialog.GetContentWidget(), "Ok"));
    }));
    EXPECT_EQ(inputSettings.GetAt(0).GetNumber(), 77);

    Serialization::CMemDataObject state;
    // An empty state holds no page, which is reported as a failure.
    EXPECT_FALSE(dialog.DeSerialize(state));
    EXPECT_TRUE(dialog.Serialize(state));
    // -1 is no page, so the 1 below must come from the state. It is the page that was open last,
    // remembered after the window has closed.
    int32_t tab = -1;
    EXPECT_TRUE(state.ReadInt("tab", tab));
    EXPECT_EQ(tab, 1);
}

TEST(Form, FieldsGrowWithTheirFont) {
    CGui gui;
    DataModel::CCaptureText text("0");
    CTextEditBoxBase field(text);
    field.SetSize({40, 20});
    ASSERT_TRUE(field.Create(gui.GetParent()));
    Graphics::CFont font;
    // The order matters, as the same field is used twice. A height of 10 fits into the 20 it has,
    // and 40 then forces it to grow.
    for (const int height : {10, 40}) {
        font.SetHeight(height);
        field.SetFont(font);
        CForm::FitToFont(field);
        const Core::C2DSize size = field.GetSize();
        EXPECT_GE(size.height, height);
        // The width follows the height: 40 for the first font, at least 80 for the second.
        EXPECT_EQ(size.width, 2 * size.height);
        EXPECT_EQ(size.height == 20, height == 10);
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
