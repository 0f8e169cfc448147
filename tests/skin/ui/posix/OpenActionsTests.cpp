/*
 * Clicks a button whose skin action opens an address or a folder, and compares what reaches the
 * system with what is expected. The tests load a skin, click at a point inside the 40 by 20 button
 * and ask `opener` what was opened. Take() also empties the record, so a check sees only what came
 * since the last one. A dialog keeps the click that opens it waiting, so the answer must be handed
 * to WhenDialogOpens before the click.
 */
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/SkinFixture.h"
#include "tests/support/posix/UrlOpener.h"

namespace Brisk::AppEngine {
namespace {

class OpenActions : public SkinTest {
protected:
    // A skin with a button that runs the action.
    bool LoadAction(const std::string& attributes) {
        // The string gives the cases a second source for the address: url_string_id='text' wins
        // over url.
        return Load("<STRING id='text' default='http://d.e/'/><ACTION id='run' " + attributes +
                    "/><INVISIBLE_ACTION_BUTTON action_id='run' width='40' height='20'/>");
    }

    const UrlOpener opener;
    const std::string inside = folder.path.string();
};

TEST_F(OpenActions, OpenPagesFoldersAndDocuments) {
    const std::string program = inside + "/run.sh";
    const std::string document = inside + "/Read me.PDF";
    const std::string note = inside + "/note.txt";
    const std::string archive = inside + "/skins.ZIP";
    // The files are all empty and written alike, so only their names tell a program from a
    // document; endings in capitals, .PDF and .ZIP, are among them.
    for (const std::string& written : {program, document, note, archive})
        TemporaryFolder::Write(written, "");
    // Links whose names say something else than their targets: start.desktop leads to a text and
    // opens, link.pdf leads to a script and is refused, and `folder` leads to an application
    // bundle.
    std::filesystem::create_symlink(note, inside + "/start.desktop");
    std::filesystem::create_symlink(program, inside + "/link.pdf");
    std::filesystem::create_directories(folder.path / "Some.app" / "Contents");
    std::filesystem::create_symlink(inside + "/Some.app", inside + "/folder");

    // The user is told, but not again and again.
    const std::string refused = "refused";
    // `opened` is the address or path in angle brackets, "nothing" when a click has no effect and
    // brings no dialog, or `refused` when a dialog must come up. A path may be replaced by its
    // folder: OpenDirectory with run.sh opens the folder around it.
    const struct {
        std::string attributes;
        std::string opened;
    } cases[] = {
        {"type='OpenUrl' url='http://a.b/c'", "<http://a.b/c>"},
        {"type='OpenUrl' url='HTTPS://a.b/c'", "<HTTPS://a.b/c>"},
        {"type='OpenUrl' url='mailto:a@b.c'", "<mailto:a@b.c>"},
        {"type='OpenUrl' url='http://a.b/c' url_string_id='text'", "<http://d.e/>"},
        {"type='OpenUrl' url='www.maker.com'", "<https://www.maker.com>"},
        {"type='OpenUrl' url='" + document + "'", "<" + document + ">"},
        {"type='OpenUrl' url='" + archive + "'", "<" + archive + ">"},
        {"type='OpenUrl' url='file://" + inside + "/Read%20me.PDF#page=2'", "<" + document + ">"},
        {"type='OpenUrl' url='FILE://localhost" + inside + "/'", "<" + inside + ">"},
        {"type='OpenUrl' url='mailto:a@b.c?Subject=x&amp;body=y'", "<mailto:a@b.c?Subject=x&body=y>"},
        // By what it is, not by the name of the link.
        {"type='OpenUrl' url='" + inside + "/start.desktop'", "<" + note + ">"},
        {"type='OpenUrl' url='" + inside + "/a' application='Finder'", "<" + inside + ">"},
        {"type='OpenDirectory' url='" + inside + "'", "<" + inside + ">"},
        {"type='OpenDirectory' url='" + program + "'", "<" + inside + ">"},
        {"type='OpenDirectory' url='file://" + program + "'", "<" + inside + ">"},
        {"type='OpenDirectory' url='" + inside + "/Some.app'", "<" + inside + ">"},
        // Programs, whatever they are called, and what other programs make of an address.
        {"type='OpenUrl' url='" + program + "'", refused},
        {"type='OpenUrl' url='" + inside + "/link.pdf'", refused},
        {"type='OpenUrl' url='" + inside + "/Some.app'", refused},
        {"type='OpenUrl' url='" + inside + "/Some.app/.'", refused},
        {"type='OpenUrl' url='" + inside + "/folder/'", refused},
        {"type='OpenUrl' url='file://" + program + "'", refused},
        {"type='OpenUrl' url='file://" + program + "/a' application='Finder'", "nothing"},
        {"type='OpenUrl' url='" + program + "/a' application='Finder'", "nothing"},
        {"type='OpenUrl' url='JavaScript:alert(1)'", refused},
        {"type='OpenUrl' url='http://a&#10;--help'", refused},
        {"type='OpenUrl' url='mailto:a@b.c?subject=x&amp;attach=/etc/passwd'", refused},
        {"type='OpenUrl' url='mailto:a@b.c?%61ttach=/etc/passwd'", refused},
        {"type='OpenUrl' url='smb://a/b'", refused},
        {"type='OpenUrl' url='file://server" + document + "'", refused},
        {"type='OpenUrl' url='file://" + inside + "/link%2Epdf'", refused},
        {"type='OpenUrl' url='--help'", refused},
        {"type='OpenUrl' url='" + program + "' application='sh'", refused},
        {"type='OpenUrl'", "nothing"},
        {"type='OpenDirectory'", "nothing"},
    };
    for (const auto& [attributes, opened] : cases) {
        SCOPED_TRACE(attributes);
        ASSERT_TRUE(LoadAction(attributes));
        // Run by code instead of by a click, the action must open nothing, whatever its address.
        Find<DataModel::Objects::IConstAction>("run")->Execute();
        EXPECT_EQ(opener.Take(), "nothing") << "without a click";
        bool isTold = false;
        if (opened == refused)
            gui.WhenDialogOpens([&] {
                isTold = true;
                gui.PressKey(GUI::EKeyCode::Return);
            });
        gui.Click(*window, {10, 10});
        EXPECT_EQ(isTold, opened == refused);
        // The second click gets no prepared answer, since the same refusal must not bring up a
        // second dialog.
        if (isTold) gui.Click(*window, {10, 10});
        EXPECT_EQ(opener.Take(), isTold ? "nothing" : opened);
    }
}

TEST_F(OpenActions, TheUserDecidesAboutApplications) {
    ASSERT_TRUE(LoadAction("type='OpenUrl' url='http://a' application='xdg-open'"));
    int questions = 0;
    for (const bool isWanted : {false, true}) {
        gui.WhenDialogOpens([&] {
            ++questions;
            // Return alone takes the default button, which declines; Tab moves to the other one
            // and Space presses it.
            if (isWanted) gui.PressKey(GUI::EKeyCode::Tab);
            gui.PressKey(isWanted ? GUI::EKeyCode::Space : GUI::EKeyCode::Return);
        });
        gui.Click(*window, {10, 10});
        EXPECT_EQ(opener.Take(), isWanted ? "<http://a>" : "nothing");
    }
    // One question for each click: the first no does not settle the second.
    EXPECT_EQ(questions, 2);
}

// What runs while a dialog is open is not what the user clicked for, but what he chooses in it is.
TEST_F(OpenActions, DialogsAreNoClick) {
    ASSERT_TRUE(Load("<ACTION id='open' type='OpenUrl' url='http://a'/>"
                     "<TIMER id='t' refresh_time_ms='1'/>"
                     "<ACTION_TRIGGER event_id='t.elapsed' action_id='open'/>"
                     "<ACTION id='ask' type='DisplayMessageBox' button0='Yes' button0_action_id='open'/>"
                     "<INVISIBLE_ACTION_BUTTON action_id='ask' width='40' height='20'/>"
                     "<EXPOSED_OBJECTS object_ids='t.enabled;ask'/>"));
    // `run` returns only when the dialog has closed, so the check inside the handler sees the time
    // while it is open, and the last one sees what the choice in it did.
    const auto ask = [&](auto run) {
        gui.WhenDialogOpens([&] {
            int ticks = 0;
            System::CCall tick([&] { ++ticks; });
            Find<Core::IEventProvider>("t.elapsed")->Connect(tick);
            SetParam("t.enabled", 1);
            // Three ticks give the trigger, which listens to the same event, its chance to open
            // the address.
            EXPECT_TRUE(gui.RunUntil([&] { return ticks > 2; }));
            SetParam("t.enabled", 0);
            // `tick` is a local of the handler and must not stay connected after it.
            Find<Core::IEventProvider>("t.elapsed")->DisconnectAll(&tick);
            EXPECT_EQ(opener.Take(), "nothing");
            gui.PressKey(GUI::EKeyCode::Return);
        });
        run();
        EXPECT_EQ(opener.Take(), "<http://a>");
    };
    ask([&] { gui.Click(*window, {10, 10}); });
    // No click started this dialog, yet the key pressed in it counts as one.
    ask([&] { Find<DataModel::Objects::IConstAction>("ask")->Execute(); });
}

} // namespace
} // namespace Brisk::AppEngine
