/*
 * Changes the counts of collections in a loaded skin and checks the widgets that their items
 * bring. Where order matters, the items are pictures of one colour each, and sampling the window
 * along a line gives a string with a letter per picture. Other tests compare window sizes, click
 * on widgets inside items, record the heights of a layout or count the message boxes about faulty
 * items.
 */
#include "tests/core/system/Fakes.h"
#include "tests/skin/ui/ElementFixture.h"

// Collections in a skin: their items bring widgets.
namespace Brisk::AppEngine {
namespace {

class UICollectionTest : public ElementTest {
protected:
    // Each file is named after the letter that stands for its colour. The size of 10 by 10 fits
    // the sampling, which starts at 5, 5 in the middle of the first picture.
    UICollectionTest() {
        for (const char letter : {'r', 'g', 'b', 'w', 'y'})
            WritePicture(std::string(1, letter) + ".png", letter, {10, 10});
    }
    bool LoadItems(const std::string& content) {
        return Load(content + "<EXPOSED_OBJECTS object_ids='list.count;other.count;list[*;other[*'/>");
    }
    // What the pictures in a row or column show, a letter each.
    std::string LookAlong(Core::C2DVector step) {
        // Lets the window finish its pending work first, since the size read below decides how
        // many points are sampled.
        gui.Run();
        std::vector<Core::C2DPoint> points;
        const Core::C2DSize size = window->GetSize();
        // A window 50 wide and a step of 10 give the points 5, 15, 25, 35 and 45, so five letters.
        // The step must not be zero in both directions, or the loop would not end.
        for (Core::C2DPoint p(5, 5); p.x < size.width && p.y < size.height; p = p + step)
            points.push_back(p);
        return Look(points);
    }
};

TEST_F(UICollectionTest, ItemsComeWhereTheirElementStands) {
    const std::string items = "<COLLECTION id='list' count='1'><IMAGE image='r.png'/><IMAGE image='g.png'/>"
                              "</COLLECTION><COLLECTION id='other' count='1'><IMAGE image='b.png'/>"
                              "</COLLECTION>";
    // For a table whose items are whole rows, with one picture in each.
    const std::string rows =
        "<COLLECTION id='list' count='1'><TABLE_ROW><IMAGE image='r.png'/></TABLE_ROW>"
        "<TABLE_ROW><IMAGE image='g.png'/></TABLE_ROW></COLLECTION>"
        "<COLLECTION id='other' count='1'><TABLE_ROW><IMAGE image='b.png'/></TABLE_ROW></COLLECTION>";
    const std::string first = "<IMAGE image='w.png'/>", last = "<IMAGE image='y.png'/>";
    // The second value is the distance between neighbouring pictures: 10 without spacing, 12 in a
    // table with a spacing of 2.
    const std::pair<std::string, Core::C2DVector> places[] = {
        {"<ROW>" + first + items + last + "</ROW>", {10, 0}},
        {"<COLUMN>" + first + items + last + "</COLUMN>", {0, 10}},
        {"<WIDGET>" + first + items + last + "</WIDGET>", {0, 10}},
        {"<TABLE h_spacing='2'><TABLE_ROW>" + first + items + last + "</TABLE_ROW></TABLE>", {12, 0}},
        {"<TABLE v_spacing='2'><TABLE_ROW>" + first + "</TABLE_ROW>" + rows + "<TABLE_ROW>" + last +
             "</TABLE_ROW></TABLE>",
         {0, 12}},
    };
    for (const auto& [content, step] : places) {
        SCOPED_TRACE(content);
        ASSERT_TRUE(LoadItems(content));
        EXPECT_EQ(LookAlong(step), "wrgby");
        // The changes build on each other. After list.count 3 and other.count 2 there are three
        // times rg and two times b between w and y. The last one fills list again after both were
        // empty, which shows that an empty collection keeps its place.
        const struct {
            const char* count;
            int value;
            const char* look;
        } changes[] = {{"list.count", 3, "wrgrgrgby"}, {"other.count", 2, "wrgrgrgbby"},
                       {"list.count", 1, "wrgbby"},    {"list.count", 0, "wbby"},
                       {"other.count", 0, "wy"},       {"list.count", 1, "wrgy"}};
        for (const auto& change : changes) {
            SetParam(change.count, change.value);
            EXPECT_EQ(LookAlong(step), change.look);
        }
    }
}

TEST_F(UICollectionTest, ItemsHaveObjectsAndWidgetsOfTheirOwn) {
    // The same has to work with and without the attribute on the root element, so the file is
    // written here in full instead of through Load.
    for (const char* const root : {"", "light_mode='false'"}) {
        SCOPED_TRACE(root);
        window->Destroy();
        TemporaryFolder::Write(
            file, std::string("<SKIN ") + root +
                      "><ROW><COLLECTION id='list' count='2'>"
                      "<PARAM id='$item_id$.on' type='boolean'/><STRING id='$item_id$.text'/>"
                      "<INVISIBLE_PARAM_BUTTON param_id='$item_id$.on' width='20' height='20'/>"
                      "<TEXT_EDIT_BOX string_id='$item_id$.text' width='30' change_on_type='true'/>"
                      "</COLLECTION></ROW><EXPOSED_OBJECTS object_ids='list.count;list[*'/></SKIN>");
        ASSERT_TRUE(window->Open(gui.GetParent(), file.c_str(), true));
        // Item 1 comes from loading and item 2 is added now; both are tried below.
        SetParam("list.count", 3);
        gui.Run();
        for (const int i : {1, 2}) {
            const std::string item = "list[" + std::to_string(i) + "]";
            // An item is 50 wide, a button of 20 and a box of 30. For item 1 the button is hit at
            // 60 and the box at 85.
            gui.Click(*window, {50 * i + 10, 10});
            EXPECT_EQ(GetParam((item + ".on").c_str()), 1);
            gui.Click(*window, {50 * i + 35, 10});
            gui.Type("x");
            EXPECT_STREQ(Find<DataModel::Objects::ICaptureString>((item + ".text").c_str())->GetValue(), "x");
        }
        // Item 0 was not clicked, so a shared parameter would show here.
        EXPECT_EQ(GetParam("list[0].on"), 0);
        // The objects of an item go with it, and the window shrinks back to the width of one item.
        SetParam("list.count", 1);
        EXPECT_FALSE(Find<DataModel::Objects::ICaptureParam>("list[1].on"));
        EXPECT_EQ(window->GetSize(), Core::C2DSize(50, 20));
    }
}

TEST_F(UICollectionTest, ButtonsRemoveTheItemThatTheyAreIn) {
    // The count starts at its maximum of 3, so a click on any of the buttons takes it to 0 and
    // removes all items, including the one whose button is being clicked.
    ASSERT_TRUE(LoadItems("<ROW><COLLECTION id='list' count='3' max_count='3'>"
                          "<INVISIBLE_PARAM_BUTTON param_id='list.count' width='20' height='20'/>"
                          "</COLLECTION></ROW>"));
    // Behind the maximum comes 0.
    gui.Press(*window, {50, 10});
    // The release goes to the same point, 50, 10, which was in the third item. No capture may
    // remain for a button that is gone.
    gui.Release(*window, {50, 10});
    EXPECT_EQ(GetParam("list.count"), 0);
    EXPECT_FALSE(window->GetSkinUI().IsCaptured());
}

TEST_F(UICollectionTest, CollectionsMayFollowAndContainOthers) {
    ASSERT_TRUE(LoadItems("<ROW><COLLECTION id='list' count='2'><COLUMN internal_v_align='top'>"
                          "  <COLLECTION id='$item_id$.sub' item_name='sub' count='1'>"
                          "    <IMAGE image='g.png'/></COLLECTION></COLUMN></COLLECTION>"
                          "<FOREACH collection_id='list'><IMAGE image='b.png'/></FOREACH></ROW>"));
    // FOREACH has no count of its own and follows list: two items give gg, then bb.
    EXPECT_EQ(LookAlong({10, 0}), "ggbb");
    SetParam("list[1].sub.count", 2);
    // Item 1 now stacks two pictures, so the height is 20. The width stays at four columns of 10.
    EXPECT_EQ(window->GetSize(), Core::C2DSize(40, 20));
    SetParam("list.count", 3);
    // Three columns from the collection and three from FOREACH. The height shows that item 1 kept
    // its inner count of 2 when the outer one grew.
    EXPECT_EQ(window->GetSize(), Core::C2DSize(60, 20));
    SetParam("list.count", 1);
    EXPECT_EQ(LookAlong({10, 0}), "gb");

    // All in one row.
    ASSERT_TRUE(LoadItems("<ROW><COLLECTION id='list' count='1'><IMAGE image='r.png'/>"
                          "  <COLLECTION id='$item_id$.sub' item_name='sub' count='1'>"
                          "    <IMAGE image='g.png'/></COLLECTION></COLLECTION></ROW>"));
    // Inner items lie in the same row as outer ones, so item 0 has to grow in the middle: r and
    // ggg, then r and g for item 1.
    SetParam("list[0].sub.count", 3);
    SetParam("list.count", 2);
    EXPECT_EQ(LookAlong({10, 0}), "rgggrg");
    // Item 0 keeps its r without any g, and item 1 is not affected.
    SetParam("list[0].sub.count", 0);
    EXPECT_EQ(LookAlong({10, 0}), "rrg");
}

// Large skins would take for ever.
TEST_F(UICollectionTest, ItemsThatGoAreLaidOutOnce) {
    const auto item = [](const std::string& id) {
        return "<COLLECTION id='$item_id$." + id + "' count='3'><IMAGE image='r.png'/></COLLECTION>";
    };
    // list has no widgets itself; its count drives FOREACH. Each item brings two collections of
    // three pictures, 60 high, so the box starts at 180.
    ASSERT_TRUE(LoadItems("<WIDGET id='box'><COLLECTION id='list' count='3'/><FOREACH collection_id='list'>" +
                          item("upper") + item("lower") +
                          "</FOREACH></WIDGET><EXPOSED_OBJECTS object_ids='box.height'/>"));
    std::string heights;
    System::CCall note([&] { heights += std::to_string(static_cast<int>(GetParam("box.height"))) + " "; });
    auto& changes = Find<DataModel::Objects::IConstCaptureParam>("box.height")->GetValueChangedEvent();
    changes.Connect(note);
    SetParam("list.count", 1);
    changes.DisconnectAll(&note);
    // Going from three items to one must report the final height once, without heights in between
    // such as 120.
    EXPECT_EQ(heights, "60 ");
}

// One box for all of them, after the change is complete.
TEST_F(UICollectionTest, TellsOfFaultsInItems) {
    // The round that closes the window comes last, as nothing can be tried with it afterwards.
    for (const bool closes : {false, true}) {
        int boxes = 0;
        const auto answer = [&] {
            ++boxes;
            if (closes) window->Destroy();
            gui.PressKey(GUI::EKeyCode::Return);
        };
        gui.WhenDialogOpens(answer);
        // Two items with an unknown param_id are two faults, yet one box is expected and loading
        // succeeds.
        ASSERT_TRUE(LoadItems("<ROW><COLLECTION id='list' count='2'><IMAGE image='r.png'/>"
                              "<PARAM_TEXT param_id='none'/></COLLECTION></ROW>"));
        EXPECT_TRUE(gui.RunUntil([&] { return boxes == 1; }));
        // Gives a second box the chance to appear, which the check of the count further down would
        // notice.
        gui.Run();
        if (closes) break;
        gui.WhenDialogOpens(answer);
        SetParam("list.count", 4);
        // SetParam returns before the box opens; it appears only once the event loop runs.
        EXPECT_EQ(boxes, 1);
        EXPECT_TRUE(gui.RunUntil([&] { return boxes == 2; }));
    }
    EXPECT_FALSE(window->IsCreated());
    // Only the missing ids are reported, and nothing about the GRID inside.
    EXPECT_EQ(GetMessages("<ROW><FOREACH><GRID/></FOREACH><COLLECTION><GRID/></COLLECTION></ROW>"),
              "Cannot create \"foreach\" collection, collection_id field is empty.\n"
              "Cannot create collection, id field is empty.\n");
}

} // namespace
} // namespace Brisk::AppEngine
