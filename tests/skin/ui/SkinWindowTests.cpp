/*
 * Drives a skin window with simulated mouse and keys and compares the model, the pixels and the
 * events with what the skin text asks for. The usual path is Load, which closes the window, writes
 * the file and opens it again, then input through gui, then a look at an object through GetParam
 * or Find. Persistent values stay in the window across such reloads, and several tests build on
 * that. Local calls connected to the window's events are disconnected before a test ends, because
 * the window belongs to the fixture and outlives them.
 */
#include "core/serialization/MemDataObject.h"
#include "gui/core/GUIUtils.h"
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/SkinFixture.h"

namespace Brisk::AppEngine {
namespace {

using Serialization::CMemDataObject;
using Button = CGui::Button;

TEST_F(SkinTest, ClicksReachTheModel) {
    ASSERT_TRUE(Load("<PARAM id='on' type='boolean'/>"
                     "<TEST_BOX layout_type='row' spacing='10'>"
                     "  <TEST_BUTTON width='40' height='20' param_id='other'/>"
                     "  <TEST_BUTTON width='40' height='20' param_id='on'/>"
                     "</TEST_BOX><PARAM id='other' type='boolean'/>"));
    // 40 + 10 + 40 = 90: the button of 'other' covers x 0 to 40, that of 'on' 50 to 90.
    EXPECT_EQ(window->GetSize(), Core::C2DSize(90, 20));
    gui.Click(*window, {60, 10});
    EXPECT_EQ(GetParam("on"), 1);
    EXPECT_EQ(GetParam("other"), 0);
    // x = 45 is in the gap of 10 between the buttons, so neither parameter may change.
    gui.Click(*window, {45, 10});
    gui.Click(*window, {10, 10});
    EXPECT_EQ(GetParam("on"), 1);
    EXPECT_EQ(GetParam("other"), 1);
}

// Native and light widgets share the places of the layout, whatever they are in.
TEST_F(SkinTest, PlacesNativeWidgetsInsideLightOnes) {
    const std::string content = "<STRING id='text'/><TEST_BOX layout_type='row'>"
                                "<TEST_PANEL width='30' height='40' color='#FF0000'/>"
                                "<TEST_PANEL margin='10' color='#00FF00'>"
                                "  <TEST_EDIT string_id='text' width='60' height='20' change_on_type='true'/>"
                                "  <TEST_PANEL width='60' height='10' color='#0000FF' system_widget='true'/>"
                                "</TEST_PANEL></TEST_BOX>";
    for (const char* const root : {"", "light_mode='false'", "system_widget='true'"}) {
        SCOPED_TRACE(root);
        ASSERT_TRUE(Load(content, root));
        // The second panel is 60 wide plus a margin of 10 on both sides, 80, next to the first
        // with 30: 110. Its children stack to 20 + 10 high, with margins 50, which beats the 40 of
        // the first panel.
        EXPECT_EQ(window->GetSize(), Core::C2DSize(110, 50));
        EXPECT_EQ(gui.GetPixel(*window, {10, 20}), Graphics::CRGBColor(255, 0, 0));
        // The second panel starts at x = 30 and its content at 40, so (35, 5) shows the margin,
        // while (45, 35) is in the native panel, which covers y 30 to 40 below the edit box.
        EXPECT_EQ(gui.GetPixel(*window, {35, 5}), Graphics::CRGBColor(0, 255, 0));
        EXPECT_EQ(gui.GetPixel(*window, {45, 35}), Graphics::CRGBColor(0, 0, 255));
        gui.Click(*window, {60, 20});
        gui.Type("hello");
        EXPECT_STREQ(Find<DataModel::Objects::ICaptureString>("text")->GetValue(), "hello");
    }
}

TEST_F(SkinTest, KeepsSavedValuesFromOneSkinToTheNext) {
    const std::string saved = "<PARAM id='gain' max='10' default='3' persistent='true'/>";
    // Takes the state into a second window before that one opens a skin, so the value has to wait
    // there until 'gain' exists. A failed ASSERT leaves the lambda, not the test.
    const auto read = [&](double value) {
        CMemDataObject stored, state;
        EXPECT_TRUE(window->Serialize(stored));
        CGUISkinWindow copy;
        copy.SetShowReport(false);
        copy.DeSerialize(stored);
        EXPECT_TRUE(copy.Open(gui.GetParent(), file.c_str(), true));
        auto* const gain = ISkinDynamicObjectsDictionary::GetTypedObject<DataModel::Objects::ICaptureParam>(
            copy.GetSkinUI().GetSkinModel().GetAllObjects(), "gain", false);
        ASSERT_TRUE(gain);
        EXPECT_EQ(gain->GetValue(), value);
    };
    ASSERT_TRUE(Load(saved));
    EXPECT_EQ(GetParam("gain"), 3);
    SetParam("gain", 7);
    read(7);
    ASSERT_TRUE(Load(saved));
    EXPECT_EQ(GetParam("gain"), 7);

    // A skin with a fault has its objects for a while, but with the values of the file.
    EXPECT_FALSE(Load(saved + "<TEST_BUTTON param_id='nobody'/>"));
    EXPECT_FALSE(window->IsLoaded());
    // The box is left open, so the fault shows after 'gain' was read with its default of 3; that 3
    // must not replace the saved 7.
    EXPECT_FALSE(Load(saved + "<TEST_BOX>"));
    ASSERT_TRUE(Load(saved));
    EXPECT_EQ(GetParam("gain"), 7);

    // What a state does not hold gets its default; what a change does not hold stays.
    CMemDataObject empty;
    EXPECT_TRUE(window->DeSerialize(empty));
    EXPECT_EQ(GetParam("gain"), 3);
}

TEST_F(SkinTest, KeepsWhatTheUserIsTypingWhenItCloses) {
    const std::string skin = "<STRING id='name' persistent='true'/><TEST_BOX layout_type='row'>"
                             "<TEST_EDIT string_id='name' width='60' height='20'/></TEST_BOX>";
    ASSERT_TRUE(Load(skin));
    gui.Click(*window, {30, 10});
    gui.Type("me");
    // Without change_on_type and without Return, the text is still in the edit box here. Closing
    // has to hand it to the string before the persistent values are kept, or "me" is lost.
    ASSERT_TRUE(Load(skin));
    auto* const name = Find<DataModel::Objects::IConstCaptureString>("name");
    ASSERT_TRUE(name);
    EXPECT_STREQ(name->GetValue(), "me");
}

TEST_F(SkinTest, HostMaySaveOrCloseWhileTheReportIsOpen) {
    const std::string saved = "<PARAM id='gain' max='10' default='3' persistent='true'/>";
    ASSERT_TRUE(Load(saved));
    SetParam("gain", 7);
    window->SetShowReport(true);

    CMemDataObject stored;
    // Runs inside of Open, while the faulty skin is being reported. What is saved at this moment
    // must be the kept 7, not the default 3 of the new file. Return comes last because it ends the
    // dialog.
    gui.WhenDialogOpens([&] {
        window->Serialize(stored);
        gui.PressKey(GUI::EKeyCode::Return);
    });
    EXPECT_FALSE(Load(saved + "<TEST_BUTTON param_id='nobody'/>"));
    window->SetShowReport(false);
    window->DeSerialize(stored);
    ASSERT_TRUE(Load(saved));
    EXPECT_EQ(GetParam("gain"), 7);

    // false has to come first: the second round destroys the window object itself and leaves none
    // to open.
    for (const bool dies : {false, true}) {
        window->SetShowReport(true);
        gui.WhenDialogOpens([&] {
            if (dies)
                window.reset();
            else
                window->Destroy();
            gui.PressKey(GUI::EKeyCode::Return);
        });
        // A warning leaves the skin whole.
        CGUISkinWindow* const opened = window.get();
        // The plain pointer serves because window is null once the callback has reset it. Open is
        // still running at that moment and has to find its way back and return false, although
        // duplicate ids alone are no failure.
        opened->Destroy();
        TemporaryFolder::Write(file, "<SKIN><VARIABLE id='a'/><VARIABLE id='a'/></SKIN>");
        EXPECT_FALSE(opened->Open(gui.GetParent(), file.c_str(), true));
        EXPECT_TRUE(!window || !window->IsLoaded());
    }
}

TEST_F(SkinTest, ReloadsAfterSkinsThatBreakOffAnywhere) {
    const std::string good =
        "<PARAM id='on' type='boolean'/><TEST_BUTTON width='20' height='20' param_id='on'/>";
    // These endings stop inside a tag, leave elements open, close the root too often or, with
    // TEST_EDIT on 'on', bind a string field to a parameter. What the good part before them has
    // built must be gone, so that the next load starts anew.
    for (const char* const broken :
         {"<TEST_PANEL><TEST_BOX><COLLECTION id='c'><TEST_BOX", "<COLLECTION id='c'>", "<TEMPLATE id='t'><X>",
          "<REPEAT count='3'>", "</SKIN></SKIN>", "<MODEL><TEST_BOX>", "<TEST_EDIT string_id='on'/>"}) {
        SCOPED_TRACE(broken);
        EXPECT_FALSE(Load(good + broken));
        EXPECT_FALSE(window->IsCreated());
        ASSERT_TRUE(Load(good));
        EXPECT_EQ(window->GetSize(), Core::C2DSize(20, 20));
        gui.Click(*window, {10, 10});
        EXPECT_EQ(GetParam("on"), 1);
    }
    TemporaryFolder::Write(file, "<ROW/>");
    EXPECT_FALSE(window->Open(gui.GetParent(), file.c_str(), true));
    EXPECT_FALSE(window->Open(gui.GetParent(), (folder.path / "none.xml").string().c_str(), true));
}

struct CHistory : Serialization::CIncrementalHistoryManager {
    using CIncrementalHistoryManager::CIncrementalHistoryManager;
};

TEST_F(SkinTest, TellsOfGesturesThatChangeSavedValues) {
    // changes counts single changes of saved values, which are told later from the event loop;
    // states counts finished gestures that changed one.
    int changes = 0, states = 0;
    System::CCall countChange([&] { ++changes; }), countState([&] { ++states; });
    window->GetExtraEventProvider().Connect(countChange);
    window->GetStateChangedEvent().Connect(countState);
    CHistory history(window.get());
    window->SetHistory(&history);
    ASSERT_TRUE(Load("<PARAM id='saved' type='boolean' persistent='true'/><PARAM id='other' type='boolean'/>"
                     "<TEST_BOX layout_type='row'>"
                     "  <TEST_BUTTON width='20' height='20' param_id='saved'/>"
                     "  <TEST_BUTTON width='20' height='20' param_id='other'/></TEST_BOX>"));
    history.StoreState();

    // x = 30 is on the button of 'other', which is not persistent, so this gesture does not count.
    gui.Click(*window, {30, 10});
    EXPECT_EQ(states, 0);
    SetParam("saved", 1);
    SetParam("saved", 0);
    EXPECT_EQ(changes, 0) << "not inside of the code that changes the value";
    gui.Run();
    EXPECT_EQ(changes, 2);
    gui.Click(*window, {30, 10});
    EXPECT_EQ(states, 0) << "the change was before the gesture";
    EXPECT_FALSE(history.CanUndo());

    gui.Press(*window, {10, 10});
    gui.Release(*window, {10, 10});
    EXPECT_EQ(states, 1);
    ASSERT_TRUE(history.CanUndo());
    history.Undo();
    EXPECT_EQ(GetParam("saved"), 0);
    gui.Click(*window, {30, 10});
    EXPECT_EQ(states, 1) << "undoing is no change";

    Serialization::CMemDataObject stored;
    window->Serialize(stored);
    // The gesture begins on 'other', but 'saved' changes while the button is held. DeSerialize
    // then puts back the stored 0, so comparing the values at release would find no difference;
    // the change has to be remembered.
    gui.Press(*window, {30, 10});
    SetParam("saved", 1);
    window->DeSerialize(stored);
    gui.Release(*window, {30, 10});
    EXPECT_EQ(states, 2) << "a state that comes in between does not take away the gesture's change";
    window->GetExtraEventProvider().DisconnectAll(&countChange);
    window->GetStateChangedEvent().DisconnectAll(&countState);
}

TEST_F(SkinTest, RightClickRunsTheActionOfTheSkinOrTheOwner) {
    std::string runs;
    System::CCall own([&] { runs += "s"; }), command([&] { runs += "o"; });
    window->SetDefaultRightClickCommand(&command);
    const auto click = [&](const std::string& attributes) {
        // Closed first, because the action has to be in the model when Open looks up
        // right_click_action. Load closes the window once more, and the added action must survive
        // that.
        window->Destroy();
        window->GetSkinUI().GetSkinModel().AddAction("own", new DataModel::Objects::CAction(&own, false), 1);
        EXPECT_TRUE(Load("<TEST_PANEL width='50' height='50'/>", attributes));
        runs.clear();
        gui.Click(*window, {20, 20});
        gui.Click(*window, {20, 20}, Button::Right);
        // The plain left click adds nothing; the right click and the left click with Control each
        // run the command, hence two letters.
        gui.Click(*window, {20, 20}, Button::Left, 1, {GUI::EModifier::Control});
        return runs;
    };
    for (const std::string root : {"", "light_mode='false' "}) {
        EXPECT_EQ(click(root), "oo");
        EXPECT_EQ(click(root + "right_click_action='own'"), "ss");
        EXPECT_EQ(click(root + "right_click_action=''"), "");
    }
    // 'p' is a parameter and no action, so the skin fails; the owner's command must work again
    // afterwards.
    EXPECT_FALSE(Load("<PARAM id='p'/>", "right_click_action='p'"));
    EXPECT_EQ(click(""), "oo");
}

class SkinWindowThreads : public SkinTest {};

// All timers of the skin follow the priority, and do not outlive the skin.
TEST_F(SkinWindowThreads, RunsWhatIsPostedToTheModelWithEveryPriority) {
    for (const char* const priority : {"low", "normal", "high", "low"}) {
        SCOPED_TRACE(priority);
        ASSERT_TRUE(Load("", std::string("refresh_priority='") + priority + "'"));
        int runs = 0;
        System::CCall command([&] { ++runs; });
        window->GetSkinUI().GetSkinModel().GetThreadInvoker()->Post(&command, false);
        EXPECT_TRUE(gui.RunUntil([&] { return runs == 1; }));
        window->GetSkinUI().GetSkinModel().GetThreadInvoker()->Post(&command, false);
        // The second call is still waiting when the skin closes and must be dropped: command dies
        // with this round, and a late run would use it after that.
        window->Destroy();
        gui.Run();
        EXPECT_EQ(runs, 1);
    }
}

TEST_F(SkinTest, TellsBeforeLoadingWhatASkinNeeds) {
    TemporaryFolder::Write(file, "<SKIN><TEST_BUTTON param_id='dsp.gain' width='20' height='20'/></SKIN>");
    const ISkinModelExposure* const exposure = window->PreParseModel(file.c_str());
    ASSERT_TRUE(exposure);
    EXPECT_TRUE(exposure->IsExposed("dsp.gain"));
    EXPECT_FALSE(exposure->IsExposed("dsp.pan"));

    DataModel::Objects::CCaptureParam gain;
    gain.GetInfo().SetType(DataModel::Objects::EParamType::Boolean);
    gain.GetInfo().SetMax(1);
    // Has to be there before Open binds the button. The model gets the address of a local, so the
    // skin is closed below before gain goes out of scope.
    window->GetSkinUI().GetSkinModel().AddParam("dsp.gain", &gain, ExposeObject, 0);
    ASSERT_TRUE(window->Open(gui.GetParent(), file.c_str(), true));
    gui.Click(*window, {10, 10});
    EXPECT_EQ(gain.GetValue(), 1);
    window->Destroy();
    EXPECT_FALSE(window->PreParseModel((folder.path / "none.xml").string().c_str()));
}

TEST_F(SkinTest, RootSetsUpTheWindow) {
    EXPECT_STREQ(window->GetName(), "");
    int loaded = 0;
    // Adds 1 for a load and takes 1 away for a close. A total of 1 after Load also shows that its
    // Destroy, called with nothing open, sends no event.
    System::CCall count([&] { loaded += window->IsLoaded() ? 1 : -1; });
    window->GetLoadedEvent().Connect(count);
    ASSERT_TRUE(
        Load("<EXPOSED_OBJECTS object_ids='window.opacity;window.loaded;briskUI.widget'/>",
             "name='Nice' author='Me' comment='!' language_version='2' window.opacity='40%' width='70' "
             "background_color='#102030'"));
    EXPECT_EQ(loaded, 1);
    EXPECT_STREQ(window->GetName(), "Nice");
    EXPECT_STREQ(window->GetAuthor(), "Me");
    EXPECT_STREQ(window->GetComment(), "!");
    EXPECT_STREQ(window->GetLanguageVersion(), "2");
    EXPECT_STREQ(window->GetEngineVersion(), "1.9.5");
    EXPECT_EQ(GetParam("window.loaded"), 1);
    EXPECT_DOUBLE_EQ(GetParam("window.opacity"), 0.4);
    int changes = 0;
    System::CCall countChange([&] { ++changes; });
    window->GetOpacityChangedEvent().Connect(countChange);
    SetParam("window.opacity", 0.5);
    SetParam("window.opacity", 0.5);
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(GUI::GUIUtils::IsWindowOpaque(window->GetNativeWindow()));
    window->GetOpacityChangedEvent().DisconnectAll(&countChange);

    auto* const widget = window->GetSkinUI().GetSkinModel().GetAllObjects().Find("briskUI.widget");
    ASSERT_TRUE(widget);
    EXPECT_EQ(Runtime::GetInterface<GUI::IWidget>(*widget), window.get());
    window->Destroy();
    EXPECT_EQ(loaded, 0);
    window->GetLoadedEvent().DisconnectAll(&count);

    ASSERT_TRUE(Load(""));
    EXPECT_STREQ(window->GetName(), "");
    EXPECT_EQ(window->GetOpacity(), 1);
    EXPECT_TRUE(GUI::GUIUtils::IsWindowOpaque(window->GetNativeWindow()));
}

} // namespace
} // namespace Brisk::AppEngine
