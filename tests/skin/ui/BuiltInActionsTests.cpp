/*
 * Runs the actions that open file, folder and message dialogs, each through a button in a small
 * skin. The answer to the dialog is set first, then a click on the button opens it, and the answer
 * presses a key or destroys the window. The tests then look at the string or parameter that
 * received the result, and at whether skins with unknown ids load.
 */
#include "core/system/ChosenFiles.h"
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/SkinFixture.h"

namespace Brisk::AppEngine {
namespace {

using DataModel::Objects::ICaptureString;

// The types of ACTION that every skin has, run by a button.
class BuiltInActionTest : public SkinTest {
protected:
    // The additional elements come after the action that refers to them, so ids are used here
    // before they are declared.
    bool LoadAction(const std::string& attributes, const std::string& more = "") {
        return Load("<ACTION id='run' " + attributes + "/>" + more +
                    "<INVISIBLE_ACTION_BUTTON action_id='run' width='40' height='20'/>");
    }
    // Runs it and answers the dialog that it opens.
    void Run(std::function<void()> answer) {
        // Has to be set before the click, which is what opens the dialog.
        gui.WhenDialogOpens(std::move(answer));
        gui.Click(*window, {10, 10});
    }
    void Run(GUI::EKeyCode key) {
        Run([this, key] { gui.PressKey(key); });
    }
};

TEST_F(BuiltInActionTest, DialogsChangeAPath) {
    TemporaryFolder::Write(folder.path / "some.file", "x");
    std::filesystem::create_directory(folder.path / "sub");
    const std::pair<const char*, const char*> cases[] = {{"DisplayFileOpenDialog", "some.file"},
                                                         {"DisplayFolderSelectDialog", "sub"}};
    for (const auto& [type, name] : cases) {
        SCOPED_TRACE(type);
        // The doubled slash makes the default differ from the plain path. Accepting the same file
        // or folder therefore still changes the value, and the event can be counted.
        ASSERT_TRUE(LoadAction(std::string("type='") + type + "' file_path_string_id='path'",
                               "<STRING id='path' default='" + folder.path.string() + "//" + name + "'/>"));
        auto* const path = Find<ICaptureString>("path");
        int changes = 0;
        System::CCall count([&] { ++changes; });
        path->GetValueChangedEvent().Connect(count);
        Run(GUI::EKeyCode::Return);
        EXPECT_EQ(path->GetValue(), (folder.path / name).string());
        EXPECT_EQ(changes, 1);
        // Cancelling must not touch the value, so the count stays at 1.
        Run(GUI::EKeyCode::Escape);
        EXPECT_EQ(changes, 1);
        // count lives only for this round of the loop and must not stay connected beyond it.
        path->GetValueChangedEvent().DisconnectAll(&count);
        // The window goes while its dialog is still open, and the dialog is accepted after that.
        // There is no value left to compare; the test only has to get through it.
        Run([&] {
            window->Destroy();
            gui.PressKey(GUI::EKeyCode::Return);
        });
        EXPECT_FALSE(LoadAction(std::string("type='") + type + "' file_path_string_id='none'"));
    }
}

// Code runs from there, so the dialog says what the folder is for.
TEST_F(BuiltInActionTest, OnlyAFolderForPluginsIsOne) {
    const std::string folderPath = folder.path.string();
    // Accepts the folder that is already the default and returns whether it now counts as a plugin
    // folder of this session.
    const auto choose = [&](const std::string& id) {
        EXPECT_TRUE(LoadAction("type='DisplayFolderSelectDialog' file_path_string_id='" + id + "'",
                               "<STRING id='" + id + "' default='" + folderPath + "'/>"));
        Run(GUI::EKeyCode::Return);
        EXPECT_EQ(Find<ICaptureString>(id.c_str())->GetValue(), folderPath);
        return System::CChosenFiles::PluginFoldersOfThisSession().Has(folderPath.c_str());
    };
    // The order matters: both calls choose the same folder and the set lasts for the session, so
    // the id that must not add it comes first.
    EXPECT_FALSE(choose("exports"));
    EXPECT_TRUE(choose("global.vst_plugins_path"));
}

TEST_F(BuiltInActionTest, MessageBoxesRunTheActionOfTheirButton) {
    const std::string more =
        "<PARAM id='result' min='-1' max='4' default='-1'/><PARAM id='on' type='boolean'/>"
        "<PARAM id='target' type='boolean'/>"
        "<ACTION id='yes' type='DisplayMessageBox' title='Next'/>";
    // Return presses button0, and its index 0 replaces the default of -1. The skin loads although
    // button3 names an unknown action, while at the end of this test the same on button0 makes
    // loading fail.
    ASSERT_TRUE(LoadAction("type='DisplayMessageBox' title='Title' message='Sure?' style='warning' "
                           "button0='Yes' button1='No' button3='Never' button3_action_id='unknown' "
                           "result_param_id='result'",
                           more));
    Run(GUI::EKeyCode::Return);
    EXPECT_EQ(GetParam("result"), 0);

    ASSERT_TRUE(LoadAction("type='DisplayMessageBox' button0='Yes' button0_action_id='yes' "
                           "result_param_id='result'",
                           more));
    int boxes = 0;
    // The answer to the first box prepares the answer to the second before it presses Return,
    // because button0 runs the action yes, which opens another box. The second answer destroys the
    // window while both actions are still under way.
    Run([&] {
        ++boxes;
        gui.WhenDialogOpens([&] {
            ++boxes;
            window->Destroy();
            gui.PressKey(GUI::EKeyCode::Return);
        });
        gui.PressKey(GUI::EKeyCode::Return);
    });
    EXPECT_EQ(boxes, 2);
    EXPECT_FALSE(window->IsCreated());

    EXPECT_FALSE(LoadAction("type='DisplayMessageBox' button0='Yes' button0_action_id='none'"));
}

} // namespace
} // namespace Brisk::AppEngine
