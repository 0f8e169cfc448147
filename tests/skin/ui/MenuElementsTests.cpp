/*
 * Loads small skins with buttons and popup menus, then works them with simulated clicks and menu
 * choices to see which actions run and at which moment. The fixture registers three actions that
 * append a letter to one shared string, and the tests compare that string after each step. One of
 * these actions destroys the window while it runs, so tests that use it must check or expect a
 * closed window afterwards.
 */
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/ElementFixture.h"

// What runs actions: buttons and menus.
namespace Brisk::AppEngine {
namespace {

class ActionTest : public ElementTest {
protected:
    // With actions that write their letter.
    bool LoadActions(const std::string& content) {
        // The order matters: the old skin is closed first, and the actions must be in the model
        // before Load, as the content refers to them by id.
        window->Destroy();
        runs.clear();
        for (auto& [id, command] : actions) {
            // The binding is a reference, so this is the address of the fixture's own member and
            // not of a copy local to the loop.
            auto* const action = new DataModel::Objects::CAction(&command, false);
            action->GetInfo().SetName(id);
            window->GetSkinUI().GetSkinModel().AddAction(id, action, 1);
        }
        return Load(content);
    }

    std::string runs;
    // Expects the capture to be held while it runs, also when a release starts it or when it is
    // chosen from a menu that a button opened.
    std::pair<const char*, System::CCall> actions[3] = {{"a", System::CCall([&] {
                                                             runs += "a";
                                                             EXPECT_TRUE(window->GetSkinUI().IsCaptured());
                                                         })},
                                                        {"b", System::CCall([&] { runs += "b"; })},
                                                        {"end", System::CCall([&] {
                                                             runs += "e";
                                                             window->Destroy();
                                                         })}};
};

TEST_F(ActionTest, ButtonsRunThem) {
    WritePicture("button.png", 'r', {40, 20});
    WritePicture("button_pushed.png", 'g', {40, 20});
    // whenReleased is the whole string after the release, not what the release adds: with
    // execute_on_mouse_down the press gives "a" and it stays "a". 'TRUE' in capitals does not
    // count as true, and action_id wins over action.
    const struct {
        const char* attributes;
        const char* whenPressed;
        const char* whenReleased;
    } cases[] = {
        {"action_id='a'", "", "a"},
        {"action_id='a' action='b'", "", "b"},
        {"action_id='a' execute_on_mouse_down='true'", "a", "a"},
        {"action_id='a' execute_on_mouse_down='TRUE'", "", "a"},
        {"action_id='end'", "", "e"},
        {"action_id='end' execute_on_mouse_down='true'", "e", "e"},
    };
    for (const char* const element :
         {"IMAGE_ACTION_BUTTON image='button.png' ", "INVISIBLE_ACTION_BUTTON width='40' height='20' "})
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(element) + c.attributes);
            ASSERT_TRUE(LoadActions(std::string("<") + element + c.attributes +
                                    " id='button'/><EXPOSED_OBJECTS object_ids='button.pushed'/>"));
            EXPECT_EQ(window->GetSize(), Core::C2DSize(40, 20));
            gui.Press(*window, {10, 10});
            EXPECT_EQ(runs, c.whenPressed);
            // 'end' on mouse down has already destroyed the window, so there is nothing left to
            // release or look at.
            if (!window->IsCreated()) continue;
            EXPECT_EQ(GetParam("button.pushed"), 1);
            // The second letter tells IMAGE from INVISIBLE: the first shows its green pushed
            // picture, the second draws nothing.
            EXPECT_EQ(Look({{10, 10}}), element[1] == 'M' ? "g" : ".");
            gui.Release(*window, {10, 10});
            EXPECT_EQ(runs, c.whenReleased);
            // Also asked after 'end' has closed the window on release.
            EXPECT_FALSE(window->GetSkinUI().IsCaptured());
        }
}

TEST_F(ActionTest, MenusOfferThem) {
    const std::string menu =
        "<PARAM id='on' max='1' default='0.5'/>"
        "<WIDGET width='50' height='20'><POPUP_MENU id='menu' name='Choose'>"
        "  <MENU_ITEM name='text' checked_param_id='on'/>"
        "  <MENU_ITEM action_id='a'/>"
        "  <MENU_ITEM name='more' action_id='none'><MENU_ITEM action_id='b' checked_param_id='on'/>"
        "    <MENU_ITEM name='deep'><MENU_ITEM action_id='b'/></MENU_ITEM></MENU_ITEM>"
        "  <MENU_ITEM action_id='end'/>"
        "</POPUP_MENU></WIDGET>"
        "<INVISIBLE_ACTION_BUTTON width='50' height='20' action_id='menu.Popup'/>";
    ASSERT_TRUE(LoadActions(menu));
    EXPECT_STREQ(Find<DataModel::Objects::IConstAction>("menu.Popup")->GetInfo().GetName(), "Choose");
    // Places count from 0 in the top menu, where the submenu takes one place: 'a' is 1, 'more' is
    // 2 and 'end' is 3. -1 chooses nothing. 3 has to come last because it destroys the window.
    const std::pair<int, const char*> choices[] = {{1, "a"}, {0, ""}, {-1, ""}, {3, "e"}};
    for (const auto& [item, expected] : choices) {
        runs.clear();
        SetParam("on", item);
        // Set before the click, because the menu opens and is answered inside it.
        gui.ChooseFromMenu(item);
        gui.Click(*window, {20, 30});
        EXPECT_EQ(runs, expected) << item;
    }
    EXPECT_FALSE(window->IsCreated());

    // Items are also reached by their place in the skin.
    EXPECT_FALSE(LoadActions("<WIDGET><POPUP_MENU><MENU_ITEM action_id='none'/></POPUP_MENU></WIDGET>"));
    // 'a' exists, but as an action and not as a parameter.
    EXPECT_FALSE(
        LoadActions("<WIDGET><POPUP_MENU><MENU_ITEM name='x' checked_param_id='a'/></POPUP_MENU></WIDGET>"));
    EXPECT_EQ(GetMessages("<MENU_ITEM/>"), "Cannot instantiate a menu item outside of a menu\n");
    // One message only: the item after the inner menu still belongs to the outer one.
    EXPECT_EQ(GetMessages("<POPUP_MENU><POPUP_MENU/><MENU_ITEM/></POPUP_MENU>"),
              "Cannot instantiate a popup menu within another\n");
}

// The menu does not keep what went with an item of a collection.
TEST_F(ActionTest, MenusLetGoOfItems) {
    ASSERT_TRUE(LoadActions(
        "<COLLECTION id='list' count='1'>"
        "  <PARAM id='$item_id$.on' type='boolean'/><TIMER id='$item_id$.timer'/>"
        "  <ACTION id='$item_id$.open' type='OpenUrl' url=''/></COLLECTION>"
        "<EXPOSED_OBJECTS object_ids='list.count;list[*;*'/>"
        "<WIDGET width='50' height='20'><POPUP_MENU id='menu'>"
        "  <MENU_ITEM action_id='list[0].open' checked_param_id='list[0].on'/></POPUP_MENU></WIDGET>"
        "<INVISIBLE_ACTION_BUTTON width='50' height='20' action_id='menu.Popup'/>"));
    SetParam("list[0].on", 1);
    // Removes item 0, and with it both the action and the parameter that the menu item refers to.
    SetParam("list.count", 0);
    gui.Run();
    // Nothing is expected after this: the test is that the menu can still open without reaching
    // for the removed objects.
    gui.ChooseFromMenu(-1);
    gui.Click(*window, {20, 30});
}

} // namespace
} // namespace Brisk::AppEngine
