/*
 * Lets the skin open a message box and, while that waits, closes, reopens or deletes the window as
 * a host might. The tests set a callback for the dialog before they cause it. The callback acts as
 * the host and then presses Return, after which the interrupted click or start runs to its end
 * with its window changed or gone. A last test replaces skins that contain tooltips.
 */
#include "tests/skin/ui/SkinFixture.h"

// Something that the skin started keeps the user waiting, and the host goes on meanwhile.
namespace Brisk::AppEngine {
namespace {

class SkinEnd : public SkinTest {
protected:
    enum class EHostAction { Close, Reopen, Delete };

    bool Open() { return window->Open(gui.GetParent(), file.c_str(), true); }
    void Act(EHostAction action) {
        // The pointer is empty after this, so the function has to leave before the calls below.
        if (action == EHostAction::Delete) return window.reset();
        window->Destroy();
        // Open is called only for Reopen and must succeed then. For Close both sides are false.
        EXPECT_EQ(action == EHostAction::Reopen && Open(), action == EHostAction::Reopen);
    }

    const std::string box = "<ACTION id='box' type='DisplayMessageBox' title='?' message='?' "
                            "result_param_id='answer'/><PARAM id='answer' max='9'/>"
                            "<EXPOSED_OBJECTS object_ids='answer*;saved'/>";
};

// However the click comes to the box, all that it went through is still there when the user answers.
TEST_F(SkinEnd, MayComeInTheMiddleOfAClick) {
    // The quote stays open here and in the trigger, so that each case can add its own id.
    const std::string button = "<INVISIBLE_PARAM_BUTTON width='20' height='20' param_id='";
    const std::string trigger = "<ACTION_TRIGGER action_id='box' event_id='";
    // The way from click to box gets longer: straight, by a changed value, by a link or
    // connection, and by the count of a collection. In the sixth case the button sits in the item
    // that its own click removes. In the last one the click creates the item whose link then sets
    // x and opens the box.
    const std::string cases[] = {
        "<INVISIBLE_ACTION_BUTTON width='20' height='20' action_id='box'/>",
        "<PARAM id='p' type='boolean'/>" + button + "p'/>" + trigger + "p.value_changed'/>",
        "<PARAM id='p' type='boolean'/><PARAM id='q' max='1'/><PARAM_LINK from='p' to='q'/>" + button +
            "p'/>" + trigger + "q.value_changed'/>",
        "<PARAM id='p' type='boolean'/><PARAM id='q' max='1'/><PARAM_CONNECTION id1='p' id2='q'/>" + button +
            "p'/>" + trigger + "q.value_changed'/>",
        "<COLLECTION id='c' max_count='2'/>" + button + "c.count'/>" + trigger + "c.count.value_changed'/>",
        "<COLLECTION id='c' count='1' max_count='1'>" + button + "c.count'/></COLLECTION>" + trigger +
            "c.count.value_changed'/>",
        "<PARAM id='p' type='boolean'/><COLLECTION id='c' max_count='1'><PARAM id='$item_id$.x' max='1'/>" +
            trigger + "$item_id$.x.value_changed'/><PARAM_LINK from='p' to='$item_id$.x'/></COLLECTION>" +
            button + "p'/><PARAM_LINK from='p' to='c.count'/>",
    };
    for (const std::string& content : cases)
        for (const EHostAction action : {EHostAction::Close, EHostAction::Reopen, EHostAction::Delete}) {
            SCOPED_TRACE(content + std::to_string(static_cast<int>(action)));
            // The round with Delete leaves no window behind.
            if (!window) window = std::make_unique<CGUISkinWindow>();
            window->SetShowReport(false);
            ASSERT_TRUE(Load(content + box));
            bool isAsked = false;
            gui.WhenDialogOpens([&] {
                isAsked = true;
                Act(action);
                // Needed even when the window is gone, because the box is still waiting for an
                // answer.
                gui.PressKey(GUI::EKeyCode::Return);
            });
            gui.Click(*window, {10, 10});
            EXPECT_TRUE(isAsked);
            // The answer is not for the skin that came instead.
            EXPECT_EQ(action == EHostAction::Reopen ? GetParam("answer") : 0, 0);
        }
}

// What the user saved in the skin survives a start that he never got to the end of.
TEST_F(SkinEnd, MayComeWhileTheSkinStarts) {
    const std::string content = box + "<PARAM id='saved' max='9' persistent='true'/>"
                                      "<ACTION_TRIGGER action_id='box' event_id='saved.value_changed'/>";
    const auto answer = [&] { gui.PressKey(GUI::EKeyCode::Return); };
    ASSERT_TRUE(Load(content));
    gui.WhenDialogOpens(answer);
    // Changing the value opens the box too, so an answer has to be ready.
    SetParam("saved", 7);
    for (const EHostAction action : {EHostAction::Close, EHostAction::Reopen}) {
        window->Destroy();
        gui.WhenDialogOpens([&] {
            // The new start restores 7 and asks again inside the first box, so its answer is
            // prepared before Act. The answer below then closes the outer box.
            if (action == EHostAction::Reopen) gui.WhenDialogOpens(answer);
            Act(action);
            answer();
        });
        EXPECT_EQ(Open(), action == EHostAction::Reopen);
        // This close must not replace the stored 7 with what the interrupted start left. The next
        // start shows whether it did.
        window->Destroy();
        gui.WhenDialogOpens(answer);
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetParam("saved"), 7);
    }
}

// A tooltip lies over a light widget that dies with its view.
TEST_F(SkinEnd, FreesTooltipsFirst) {
    for (const char* const root : {"", "light_mode='false'", "system_widget='true'"})
        for (const char* const content :
             {"<TOOLTIP text='x'/>", "<ROW><TOOLTIP text='x'/></ROW>",
              "<WIDGET width='20' height='20' system_widget='true'><TOOLTIP text='x'/></WIDGET>"}) {
            SCOPED_TRACE(std::string(root) + content);
            ASSERT_TRUE(Load(content, root));
            // The second load takes down the first view together with its tooltip, which is the
            // moment under test.
            ASSERT_TRUE(Load(content, root));
        }
}

} // namespace
} // namespace Brisk::AppEngine
