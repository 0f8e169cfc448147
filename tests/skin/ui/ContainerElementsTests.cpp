/*
 * Loads small skins built from container elements and checks where their content lands, by reading
 * the pixels around pictures of known size. The fixture writes a red picture of 10 by 20 and a
 * green one of 20 by 10, tables of cases pair attributes with an expected place and window size,
 * and IsAt compares colours. The expected numbers follow from those two sizes, so changing a
 * picture means working out the tables again. Further tests cover error messages, mouse
 * sensitivity and pictures that are repeated, stretched or used as a frame.
 */
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

class ContainerTest : public ElementTest {
protected:
    ContainerTest() {
        WritePicture("first.png", 'r', {10, 20});
        WritePicture("second.png", 'g', {20, 10});
    }
    // Whether just this place has the colour, as far as its corners tell.
    bool IsAt(char letter, const Core::C2DRectangle& place) {
        const auto [x, y] = place.origin;
        // The last pixels inside the place: one that starts at 12 and is 20 wide ends at 31, and
        // its neighbour on the right is 32.
        const int right = x + place.size.width - 1, bottom = y + place.size.height - 1;
        std::vector<Core::C2DPoint> points = {{x, y}, {right, bottom}};
        // A neighbour outside the window has no pixel to read and is left out. Those that remain
        // catch an area of the same colour that is larger than the place.
        for (const Core::C2DPoint beside :
             {Core::C2DPoint(x - 1, y), {x, y - 1}, {right + 1, y}, {x, bottom + 1}})
            if (Core::C2DRectangle({}, window->GetSize()).Contains(beside)) points.push_back(beside);
        const std::string look = Look(points);
        // The first two letters belong to the place and must match. From the third on they belong
        // to the neighbours, where the letter must not turn up.
        return look.substr(0, 2) == std::string(2, letter) && look.find(letter, 2) == std::string::npos;
    }
};

// Sizes add up along the container and the larger one counts across it. The first row is 10 + 2 +
// 20 = 32 wide and 20 high, and the lower picture is centred at (20 - 10) / 2 = 5. Spare room is
// split around the content as well: a row 60 wide holding 30 starts at 15, which puts the second
// picture at 25.
TEST_F(ContainerTest, ArrangeTheirContent) {
    const struct {
        const char* element;
        const char* attributes;
        Core::C2DPoint second;
        Core::C2DSize size;
    } cases[] = {
        {"ROW", "spacing='2'", {12, 5}, {32, 20}},
        {"COLUMN", "margin='3' v_margin='1'", {3, 21}, {26, 32}},
        {"LAYER_STACK", "", {0, 5}, {20, 20}},
        {"CELL", "", {0, 20}, {20, 30}},
        {"CELL", "layout_type='horizontal'", {0, 20}, {20, 30}},
        {"CELL", "layout_type='row'", {10, 5}, {30, 20}},
        {"CELL", "layout_type='layer_stack'", {0, 5}, {20, 20}},
        {"WIDGET", "layout_type='row'", {10, 5}, {30, 20}},
        {"COLUMN", "width='100'", {40, 20}, {100, 30}},
        {"ROW", "height='50' width='60'", {25, 20}, {60, 50}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.element) + " " + c.attributes);
        ASSERT_TRUE(Load(std::string("<") + c.element + " " + c.attributes +
                         "><IMAGE image='first.png'/><IMAGE image='second.png'/></" + c.element + ">"));
        EXPECT_TRUE(IsAt('g', {c.second, {20, 10}}));
        EXPECT_EQ(window->GetSize(), c.size);
    }
}

// The columns are 30 and 20 wide and both rows are 20 high. A row's spare height is shared by flex
// on top of what it needs: of 200 - 40 = 160 the first row gets 120 and ends at 140, and the green
// picture lies 20 + 5 further down, at 165. A negative h_spacing falls back to spacing, and a
// height that can't be read counts as none.
TEST_F(ContainerTest, PlaceTheCellsOfATable) {
    const struct {
        const char* table;
        const char* row;
        const char* secondRow;
        Core::C2DPoint second;
        Core::C2DSize size;
    } cases[] = {
        {"", "", "", {30, 25}, {50, 40}},
        {"spacing='4' v_spacing='0' margin='5'", "", "", {39, 30}, {64, 50}},
        {"spacing='4' h_spacing='-1' v_margin='1'", "", "", {34, 30}, {54, 46}},
        {"height='200'", "height='25%'", "", {30, 55}, {50, 200}},
        {"height='200'", "height='30'", "height='40'", {30, 45}, {50, 200}},
        {"height='200'", "height='x%'", "", {30, 25}, {50, 200}},
        {"height='200'", "flex='3'", "flex='1'", {30, 165}, {50, 200}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.table) + ", " + c.row);
        ASSERT_TRUE(
            Load(std::string("<TABLE internal_v_align='top' ") + c.table + "><TABLE_ROW " + c.row +
                 "><WIDGET width='30' height='20'/><IMAGE image='first.png'/></TABLE_ROW><TABLE_ROW " +
                 c.secondRow +
                 "><IMAGE image='first.png'/><COLUMN><IMAGE image='second.png'/></COLUMN>"
                 "</TABLE_ROW></TABLE>"));
        EXPECT_TRUE(IsAt('g', {c.second, {20, 10}}));
        EXPECT_EQ(window->GetSize(), c.size);
    }
}

TEST_F(ContainerTest, TakeRowsFromCollections) {
    WritePicture("last.png", 'b', {10, 20});
    // The fixed rows before and after the collection show that its rows are inserted in place.
    // Each item has a string of its own through $item_id$, which its text element then refers to.
    ASSERT_TRUE(Load("<EXPOSED_OBJECTS object_ids='c.count'/><TABLE><TABLE_ROW><IMAGE image='first.png'/>"
                     "</TABLE_ROW><COLLECTION id='c' count='2'><TABLE_ROW height='12'>"
                     "<STRING id='$item_id$.s' default='Some text'/><IMAGE image='second.png'/>"
                     "<TEXT string_id='$item_id$.s'/></TABLE_ROW></COLLECTION>"
                     "<TABLE_ROW><IMAGE image='last.png'/></TABLE_ROW></TABLE>"));
    const int width = window->GetSize().width;
    EXPECT_GT(width, 50) << "as the text needs";
    // Starts with the count that is loaded, then grows, empties and refills the collection.
    for (const int count : {2, 5, 0, 1}) {
        SetParam("c.count", count);
        gui.Run();
        EXPECT_EQ(window->GetSize().height, 40 + count * 12);
        // The green pictures make the first column 20 wide, which centres the last picture at 5.
        // With no items the column shrinks to 10 and the picture starts at 0.
        EXPECT_TRUE(IsAt('b', {{count ? 5 : 0, 20 + count * 12}, {10, 20}})) << count;
    }
    EXPECT_EQ(window->GetSize().width, width);
}

TEST_F(ContainerTest, TellWhatIsWrong) {
    EXPECT_EQ(GetMessages("<ROW><TABLE_ROW><WIDGET width='5' height='5'/></TABLE_ROW></ROW>"),
              "Cannot TABLE_ROW element outside a TABLE element.\n");
    EXPECT_EQ(GetMessages("<LOAD_FONT/>"), "Cannot load font. \"file\" attribute missing.\n");
    EXPECT_EQ(GetMessages("<LOAD_FONT file='none.ttf'/>"),
              "Could not load font " + (folder.path / "none.ttf").string() + "\n");
    // A missing font makes the whole load fail, but the same fixture can load another skin right
    // after it.
    EXPECT_FALSE(Load("<LOAD_FONT file='none.ttf'/>"));
    ASSERT_TRUE(Load("<WIDGET width='5' height='5'/>"));
}

TEST_F(ContainerTest, LeaveTheMouseToWhatLiesBelow) {
    for (const auto& [attributes, value] :
         {std::pair("", 1), std::pair("mouse_sensitive='yes'", 1), std::pair("mouse_sensitive='true'", 0)}) {
        // The small widget is centred over the button and covers 10 to 29, so a click at 20 meets
        // both and one at 5 meets the button alone. Here 'yes' doesn't make the widget sensitive,
        // while 'true' does.
        ASSERT_TRUE(Load(std::string("<PARAM id='on' type='boolean'/><LAYER_STACK>"
                                     "<INVISIBLE_PARAM_BUTTON param_id='on' width='40' height='40'/>"
                                     "<WIDGET width='20' height='20' ") +
                         attributes + "/></LAYER_STACK>"));
        gui.Click(*window, {20, 20});
        EXPECT_EQ(GetParam("on"), value) << attributes;
        gui.Click(*window, {5, 5});
        // This click reaches the button in each case and flips the value that the first click left
        // behind.
        EXPECT_EQ(GetParam("on"), 1 - value) << "beside the widget";
    }
}

TEST_F(ContainerTest, ShowPictures) {
    WritePicture("two.png", Graphics::CRows(5, "rrrrrrrrrrgggggggggg"));
    const struct {
        const char* attributes;
        // At 5, 15, 25 and 35 pixels from the left.
        const char* look;
    } cases[] = {
        {"image='two.png'", "rgbb"},
        {"image='two.png' width='40'", "rgbb"},
        {"image='two.png' width='40' height='5' repeat='true'", "rgrg"},
        {"image='two.png' width='40' repeat='true'", "bbbb"},
        {"image='two.png' width='40' stretch='true'", "rrgg"},
        {"image='two.png' width='40' height='5' stretch='true' repeat='true'", "rrgg"},
        {"image='none.png' width='30'", "bbbb"},
    };
    // Repeating without a height shows nothing, because a tiled picture brings no size of its own.
    // Stretching wins when both are set, and a missing picture leaves the background visible
    // without failing the load.
    for (const auto& c : cases) {
        ASSERT_TRUE(Load(std::string("<ROW width='60' height='5' internal_h_align='left'><IMAGE ") +
                             c.attributes + "/></ROW>",
                         "background_color='#0000FF'"));
        EXPECT_EQ(Look({{5, 2}, {15, 2}, {25, 2}, {35, 2}}), c.look) << c.attributes;
    }
    // Tiles are as large as what lies on them.
    ASSERT_TRUE(Load("<IMAGE image='two.png' repeat='true'><WIDGET width='60' height='30'/></IMAGE>"));
    // Tiles are 20 wide, so 45 falls on pixel 5 of the third tile and 55 on pixel 15.
    EXPECT_EQ(Look({{45, 25}, {55, 25}}), "rg");
}

TEST_F(ContainerTest, FramesTheirContentWithPictures) {
    WritePicture("box.png", 'w', {4, 4});
    WritePicture("box_top_left.png", 'r', {4, 4});
    WritePicture("box_right.png", 'g', {4, 4});
    WritePicture("other.png", 'y', {2, 2});
    // Pictures for single parts are found by their suffix, parts without one use box.png, and
    // image_center names its picture directly. The margin of 6 on each side turns 28 by 18 into 40
    // by 30.
    ASSERT_TRUE(Load("<IMAGE_GROUP_BOX image='box.png' image_center='other.png' margin='6'>"
                     "<WIDGET width='28' height='18'/></IMAGE_GROUP_BOX>"));
    EXPECT_EQ(window->GetSize(), Core::C2DSize(40, 30));
    EXPECT_EQ(Look({{1, 1}, {20, 1}, {38, 1}, {1, 15}, {20, 15}, {38, 15}, {38, 28}}), "rwwwygw");
}

} // namespace
} // namespace Brisk::AppEngine
