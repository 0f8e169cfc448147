/*
 * Runs the actions that keep objects in files and on the clipboard, with the dialogs answered by
 * keys. Each test loads a skin with the same few objects and the actions it needs, then calls Run,
 * which prepares the answers before the action starts, as the action returns only when its dialogs
 * are over. The number of dialogs tells whether the user got a message, and the values of a and b
 * tell whether anything was carried over.
 */
#include "core/system/Clipboard.h"
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/SkinFixture.h"

#include <fstream>
#include <sstream>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

// The file that the user chooses in a dialog, if any, and the key that ends it.
struct CAnswer {
    // When empty, nothing is typed and the dialog gets the key alone, which is how a message is
    // closed.
    std::string path;
    GUI::EKeyCode key = GUI::EKeyCode::Return;
};
const CAnswer confirm;
const CAnswer cancel{"", GUI::EKeyCode::Escape};

class ObjectActions : public SkinTest {
protected:
    // A skin whose actions the test runs.
    bool LoadActions(const std::string& actions) {
        return Load(
            "<PARAM id='a' max='9' default='1'/><PARAM id='b' max='9' default='2'/><STRING id='text'/>"
            "<GROUP id='group' object_ids='a;b'/><EXPOSED_OBJECTS object_ids='a;b;text;group'/>" +
            actions);
    }
    static std::string Action(const char* id, const char* type, const std::string& attributes) {
        return std::string("<ACTION id='") + id + "' type='" + type + "' " + attributes +
               "/><EXPOSED_OBJECTS object_ids='" + id + "'/>";
    }
    // Runs it and answers the dialogs that it opens one after the other. Returns how many there were.
    int Run(const char* id, const std::vector<CAnswer>& answers = {}) {
        size_t count = 0;
        // Waits for one dialog at a time. The handler waits for the next before it presses the
        // key, because that key may open it, such as a message about a bad file, before PressKey
        // returns. With two answers count goes from 0 to 2, and the last await does nothing.
        std::function<void()> await = [&] {
            if (count == answers.size()) return;
            gui.WhenDialogOpens([&] {
                const CAnswer& answer = answers[count++];
                if (!answer.path.empty()) gui.TypePath(answer.path);
                await();
                gui.PressKey(answer.key);
            });
        };
        await();
        Find<IConstAction>(id)->Execute();
        return static_cast<int>(count);
    }

    static std::string Read(const std::filesystem::path& path) {
        std::ostringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
};

TEST_F(ObjectActions, FilesKeepValues) {
    const auto saved = folder.path / "new";
    const std::string newFolder = "default_path='" + saved.string() + "' ";
    const std::string types = "file_types='*.xml;*.txt' ";
    ASSERT_TRUE(LoadActions(
        Action("save", "DisplayObjectSaveDialog",
               newFolder + types + "object_id='a' applicative_type='kind'") +
        Action("load", "DisplayObjectLoadDialog", types + "object_id='b'") +
        Action("loadOther", "DisplayObjectLoadDialog", types + "object_id='b' applicative_type='other'") +
        Action("loadText", "DisplayObjectLoadDialog", types + "object_id='text'") +
        Action("saveGroup", "DisplayObjectSaveDialog", newFolder + "object_id='group'") +
        Action("loadGroup", "DisplayObjectLoadDialog", "object_id='group'")));
    SetParam("a", 5);
    EXPECT_EQ(Run("save", {cancel}), 1);
    // is_empty throws for a folder that does not exist, so this also shows that the folder is
    // there, though the test has not made it.
    EXPECT_TRUE(std::filesystem::is_empty(saved));
    // The name is typed without an ending, and the file becomes value.xml, after the first of the
    // file types.
    EXPECT_EQ(Run("save", {CAnswer{(saved / "value").string()}}), 1);
    EXPECT_EQ(Read(saved / "value.xml"),
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Export applicative_type=\"kind\" "
              "data_type=\"{99671D9A-E4F3-4fd8-BCCD-6F28E23A6B3F}\" content=\"5\"/>\n");

    int pauses = 0;
    System::CCall count([&] { ++pauses; });
    // A load that succeeds turns alive off and on again, which makes the two changes counted below
    // and leaves it at 1.
    Find<ICaptureParam>("alive")->GetValueChangedEvent().Connect(count);
    EXPECT_EQ(Run("load", {CAnswer{(saved / "value.xml").string()}}), 1);
    EXPECT_EQ(GetParam("b"), 5);
    EXPECT_EQ(pauses, 2);
    EXPECT_EQ(GetParam("alive"), 1);

    // What does not fit is told, and changes nothing.
    TemporaryFolder::Write(saved / "empty.xml", "<Export/>");
    TemporaryFolder::Write(saved / "broken.xml", "<Export");
    const std::pair<const char*, const char*> cases[] = {
        {"loadOther", "value.xml"}, {"loadText", "value.xml"}, {"load", "empty.xml"}, {"load", "broken.xml"}};
    // Each makes two dialogs, one for the file and one for the message. loadOther wants another
    // applicative type than the file has, loadText would put the value of a parameter into a text,
    // and the last two files have no value or are cut short.
    for (const auto& [action, file] : cases)
        EXPECT_EQ(Run(action, {CAnswer{(saved / file).string()}, confirm}), 2) << action << file;
    EXPECT_EQ(GetParam("b"), 5);
    EXPECT_EQ(pauses, 2);

    EXPECT_EQ(Run("saveGroup", {CAnswer{(saved / "group").string()}}), 1);
    SetParam("a", 0);
    SetParam("b", 0);
    EXPECT_EQ(Run("loadGroup", {CAnswer{(saved / "group").string()}}), 1);
    EXPECT_EQ(GetParam("a") + GetParam("b"), 10);

    // The skin ends while the user chooses.
    gui.WhenDialogOpens([&] {
        // The window goes while Execute below is still waiting for its dialog. The key then ends
        // the dialog, and Execute has to return without its window.
        window->Destroy();
        gui.PressKey(GUI::EKeyCode::Escape);
    });
    Find<IConstAction>("load")->Execute();
    EXPECT_FALSE(window->IsCreated());
}

TEST_F(ObjectActions, TheClipboardKeepsValues) {
    System::IClipboard& clipboard = *System::CClipboard::GetSystemClipboard();
    clipboard.Clear();
    ASSERT_TRUE(LoadActions(Action("copy", "CopyObject", "object_id='a' applicative_type='kind'") +
                            Action("paste", "PasteObject", "object_id='b' applicative_type='kind'") +
                            Action("pasteAny", "PasteObject", "object_id='b'") +
                            Action("pasteOther", "PasteObject", "object_id='b' applicative_type='other'") +
                            Action("pasteText", "PasteObject", "object_id='text' applicative_type='kind'")));
    const auto isEnabled = [&](const char* id) {
        return GetParam((std::string(id) + ".enabled").c_str()) == 1;
    };
    EXPECT_FALSE(isEnabled("paste"));
    SetParam("a", 5);
    Run("copy");
    // The action looks from time to time.
    EXPECT_TRUE(gui.RunUntil([&] { return isEnabled("paste"); }));
    Run("paste");
    EXPECT_EQ(GetParam("b"), 5);

    // Those that find nothing of theirs are off. When they run all the same, they tell.
    const std::pair<const char*, int> cases[] = {{"pasteAny", 0}, {"pasteOther", 1}, {"pasteText", 1}};
    for (const auto& [action, messages] : cases) {
        SetParam("b", 0);
        EXPECT_FALSE(isEnabled(action)) << action;
        SetParam((std::string(action) + ".enabled").c_str(), 1);
        EXPECT_EQ(Run(action, std::vector<CAnswer>(static_cast<size_t>(messages))), messages) << action;
        EXPECT_EQ(GetParam("b"), messages ? 0 : 5) << action;
    }
    clipboard.Clear();
    EXPECT_TRUE(gui.RunUntil([&] { return !isEnabled("paste"); }));
}

// A user who hears nothing takes it for done.
TEST_F(ObjectActions, FailuresAreTold) {
    ASSERT_TRUE(LoadActions(Action("save", "DisplayObjectSaveDialog", "file_types='*.xml' object_id='a'") +
                            Action("load", "DisplayObjectLoadDialog", "object_id='a'") +
                            Action("copy", "CopyObject", "object_id='a'") +
                            Action("copyNothing", "CopyObject", "object_id='copy'") +
                            Action("paste", "PasteObject", "object_id='b'")));
    // With its ending the name has more characters than any system takes.
    const std::string tooLong = std::filesystem::absolute("/").string() + std::string(252, 'x');
    // The 252 letters and .xml make 256, one more than the 255 that common file systems allow, so
    // the file cannot be made and the second dialog is the message.
    EXPECT_EQ(Run("save", {CAnswer{tooLong}, confirm}), 2);
    TemporaryFolder::Write((folder.path / "a.xml").string(), "<Export content='abc'/>");
    SetParam("a", 5);
    EXPECT_EQ(Run("load", {CAnswer{(folder.path / "a.xml").string()}, confirm}), 2);
    EXPECT_EQ(GetParam("a"), 5);

    // What cannot be copied leaves the clipboard alone.
    Run("copy");
    // copyNothing names an action, which has no value to copy. The 5 from the copy before it must
    // still be there to paste.
    Run("copyNothing");
    EXPECT_TRUE(gui.RunUntil([&] { return GetParam("paste.enabled") == 1; }));
    Run("paste");
    EXPECT_EQ(GetParam("b"), 5);
}

TEST_F(ObjectActions, WithoutAnObjectTheSkinIsFaulty) {
    for (const char* const type :
         {"DisplayObjectLoadDialog", "DisplayObjectSaveDialog", "CopyObject", "PasteObject"}) {
        // The action loads with an object that exists, so the two failures after it come from the
        // id alone: one unknown, one left out.
        EXPECT_TRUE(LoadActions(Action("run", type, "object_id='a'"))) << type;
        EXPECT_FALSE(LoadActions(Action("run", type, "object_id='none'"))) << type;
        EXPECT_FALSE(LoadActions(Action("run", type, ""))) << type;
    }
}

} // namespace
} // namespace Brisk::AppEngine
