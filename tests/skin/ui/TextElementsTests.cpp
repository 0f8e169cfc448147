/*
 * Checks the text elements of a skin: how large they are, how they push their neighbours, what
 * typing and dragging do to the bound objects and which colours they draw. Sizes are compared
 * between elements or with a measured text, not with fixed numbers, since they depend on the font.
 * Layout values such as a.width are read from the model through GetParam, which works because the
 * skins expose them.
 */
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

class TextTest : public ElementTest {
protected:
    Core::C2DSize GetSizeOf(const std::string& element, const std::string& attributes) {
        // EXPECT and not ASSERT, as a fatal assertion cannot leave a function that returns a
        // value.
        EXPECT_TRUE(Load("<STRING id='s' default='Hello wide and wonderful world'/><PARAM id='p'/>"
                         "<COLUMN><" +
                         element + " " + attributes + "/></COLUMN>"));
        return window->GetSize();
    }
    // Whether some pixel of the line has the colour.
    bool HasColor(int y, char letter) {
        // Needs a pixel of exactly the colour, so text tested this way has to be drawn without
        // smoothed edges.
        for (int x = 0; x < window->GetSize().width; ++x)
            if (gui.GetPixel(*window, {x, y}) == Graphics::GetPaint(letter)) return true;
        return false;
    }
};

TEST_F(TextTest, IsAsLargeAsWhatItShows) {
    const Core::C2DSize line = GetSizeOf("TEXT", "value='Hello wide and wonderful world'");
    EXPECT_GT(line.width, 100);
    EXPECT_GT(line.height, 5);
    const std::string broken = " multiline='true' word_break='true'";
    // The text is over 100 wide on one line, so a width of 60 is sure to break it.
    const Core::C2DSize lines =
        GetSizeOf("TEXT", "value='Hello wide and wonderful world' width='60'" + broken);
    EXPECT_EQ(lines.width, 60);
    EXPECT_GT(lines.height, line.height);

    const std::pair<const char*, std::string> others[] = {
        {"TEXT", "string_id='s' value='no'"},
        {"TEXT", "string_id='' value='Hello wide and wonderful world'"},
        {"TEXT_FIELD", "string_id='s'"},
        {"PARAM_TEXT", "param_id='p' content='Hello wide and wonderful world'"},
        {"PARAM_TEXT_CONTROL", "param_id='p' content='Hello wide and wonderful world'"}};
    for (const auto& [element, text] : others)
        for (const std::string& attributes : {text, text + " system_widget='true'"}) {
            SCOPED_TRACE(element + (" " + attributes));
            EXPECT_EQ(GetSizeOf(element, attributes), line);
            EXPECT_EQ(GetSizeOf(element, attributes + broken), line) << "no width, no break";
            EXPECT_EQ(GetSizeOf(element, attributes + broken + " width='60'"), lines);
            EXPECT_EQ(GetSizeOf(element, attributes + " width='70' height='7'"), Core::C2DSize(70, 7));
        }
}

TEST_F(TextTest, MovesItsNeighboursWhenItsTextChanges) {
    ASSERT_TRUE(Load("<STRING id='s'/><PARAM id='p' type='integer' max='2000000000'/>"
                     "<ROW spacing='4'><TEXT id='a' string_id='s'/>"
                     "<PARAM_TEXT id='b' param_id='p' content='{value}' value_format='.0'/>"
                     "<PARAM_TEXT_CONTROL id='c' param_id='p' content='{value}' "
                     "value_format='.0' system_widget='true'/></ROW>"
                     "<EXPOSED_OBJECTS object_ids='a.*;b.*;c.*'/>"));
    Graphics::CSharedFont font(Graphics::GetDefaultFont());
    font.SetWeight(400);
    const auto measure = [&](const std::string& text) {
        return Graphics::MeasureTextOnSurface(text.c_str(), {}, 0, &font, nullptr).width;
    };
    // The text length i * 7 % 10 runs 0, 7, 4, 1, 8 and so on, so it grows and shrinks in turn.
    // The number jumps between one digit and many: i = 2 gives 2, i = 3 gives 37037034, and the
    // largest, 99 * 12345678 = 1222222122, stays below the max of 'p'.
    for (int i = 0; i < 100; ++i) {
        const std::string text(static_cast<size_t>(i * 7 % 10), 'M');
        const int number = i % 3 ? i % 10 : i * 12345678;
        Find<DataModel::Objects::ICaptureString>("s")->SetValue(text.c_str());
        SetParam("p", number);
        const int numberWidth = measure(std::to_string(number));
        EXPECT_EQ(GetParam("a.width"), measure(text)) << text;
        EXPECT_EQ(GetParam("b.width"), numberWidth) << number;
        EXPECT_EQ(GetParam("c.width"), numberWidth) << number;
        // Nothing runs the event loop between the change and these checks, so the row has to be
        // laid out anew within SetValue. The 4 is the spacing of the row.
        EXPECT_EQ(GetParam("b.h_position"), GetParam("a.width") + 4);
        EXPECT_EQ(GetParam("c.h_position"), GetParam("b.h_position") + numberWidth + 4);
        EXPECT_EQ(window->GetSize().width, GetParam("c.h_position") + numberWidth);
    }
}

TEST_F(TextTest, TakesTheHeightOfItsLines) {
    const std::string text = "string_id='s' multiline='true' word_break='true' ";
    ASSERT_TRUE(Load("<STRING id='s' default='one'/><COLUMN width='200'><TEXT id='a' width='60' " + text +
                     "/><TEXT id='b' width='50%' " + text + "/><TEXT id='c' value='below'/></COLUMN>" +
                     "<EXPOSED_OBJECTS object_ids='a.*;b.*;c.*'/>"));
    const double line = GetParam("a.height");
    // The two numbers are the lines expected at a width of 60 and at 50% of 200, which is 100.
    // "wonder wonder" breaks in the narrow one alone, so 'c' is then pushed down by 2 + 1 = 3
    // lines.
    for (const auto& [words, narrow, wide] : {std::tuple("wonderful wonderful", 2, 2),
                                              {"one", 1, 1},
                                              {"wonder wonder", 2, 1},
                                              {"a\nb\nc", 3, 3}}) {
        Find<DataModel::Objects::ICaptureString>("s")->SetValue(words);
        EXPECT_EQ(GetParam("a.height"), narrow * line) << words;
        EXPECT_EQ(GetParam("b.height"), wide * line) << words;
        EXPECT_EQ(GetParam("c.v_position"), (narrow + wide) * line) << words;
    }
}

// It has another width with every text.
TEST_F(TextTest, MayShowItsOwnWidth) {
    // The shown number changes the width, which changes the number; loading has to come to an end
    // all the same.
    ASSERT_TRUE(Load("<PARAM id='p' max='1'/><PARAM_TEXT id='a' param_id='a.width' value_format='.0'/>"));
    EXPECT_GT(GetParam("a.width"), 0);
}

TEST_F(TextTest, TakesWhatIsTyped) {
    using DataModel::Objects::ICaptureString;
    ASSERT_TRUE(Load("<STRING id='s' default='a'/><PARAM id='p' max='9' default='2'/>"
                     "<TEXT_EDIT_BOX string_id='s' change_on_type='true'/>"
                     "<PARAM_TEXT_EDIT_BOX param_id='p' value_format='.0' content='{value}'/>"
                     "<TEXT_FIELD string_id='s' width='100' height='20'/>"));
    // Three rows of 20, so the clicks at y = 10, 30 and 50 below go to the first, second and third
    // field.
    EXPECT_EQ(window->GetSize(), Core::C2DSize(100, 60));
    gui.Click(*window, {50, 10});
    gui.PressKey(GUI::EKeyCode::Backspace);
    gui.Type("bc");
    EXPECT_STREQ(Find<ICaptureString>("s")->GetValue(), "bc");
    EXPECT_TRUE(window->GetSkinUI().IsCaptured());
    // The double click selects the old value, so typing replaces it. This field lacks
    // change_on_type and takes the number on Return, with its fraction, although it is shown
    // without one.
    gui.Click(*window, {50, 30}, CGui::Button::Left, 2);
    gui.Type("7.5");
    gui.PressKey(GUI::EKeyCode::Return);
    EXPECT_EQ(GetParam("p"), 7.5);
    gui.Click(*window, {50, 50});
    gui.Type("typed");
    gui.PressKey(GUI::EKeyCode::Return);
    EXPECT_STREQ(Find<ICaptureString>("s")->GetValue(), "typed");
    EXPECT_FALSE(window->GetSkinUI().IsCaptured());
}

TEST_F(TextTest, AFieldMayTakeTheFocusBackWhileAnotherGetsIt) {
    // The link answers a change of box.focus by setting it to 1, so the box asks for the focus
    // again even while losing it. That must neither loop nor keep the typed letter from the box.
    ASSERT_TRUE(
        Load("<STRING id='s'/><STRING id='t'/><TEXT_EDIT_BOX id='box' string_id='s' change_on_type='true'/>"
             "<TEXT_EDIT_BOX string_id='t'/><PARAM_LINK from='box.focus' to='box.focus' formula='1'/>"));
    gui.Click(*window, {20, 30});
    gui.Click(*window, {20, 10});
    gui.Type("a");
    EXPECT_STREQ(Find<DataModel::Objects::ICaptureString>("s")->GetValue(), "a");
    // Two that do come to rest.
    EXPECT_TRUE(
        Load("<STRING id='s'/><TEXT_EDIT_BOX id='a' string_id='s'/><TEXT_EDIT_BOX id='b' string_id='s'/>"
             "<PARAM_LINK from='a.focus' to='a.focus' formula='1'/>"
             "<PARAM_LINK from='b.focus' to='b.focus' formula='1'/>"));
}

TEST_F(TextTest, ChangesItsParameterAndItsColor) {
    const std::string model = "<PARAM id='p' max='100' default='50' persistent='true'/>";
    const std::string text = "<PARAM_TEXT_CONTROL param_id='p' content='MMMM' font_size='40' "
                             "font_weight='bold' font_quality='no_anti_alias' text_color='#FF0000' ";
    ASSERT_TRUE(Load(model + text +
                     "text_color_hover='#00FF00' text_color_disabled='#0000FF' "
                     "pixel_range='100' orientation='horizontal'/>"));
    const int middle = window->GetSize().height / 2;
    // Parks the mouse away from the text, so that the colour without hover shows first.
    gui.MoveMouse(gui.GetParent(), {390, 290});
    EXPECT_TRUE(HasColor(middle, 'r'));
    gui.MoveMouse(*window, {20, 20});
    EXPECT_TRUE(HasColor(middle, 'g'));
    gui.Press(*window, {20, 20});
    gui.Drag(*window, {40, 25});
    EXPECT_TRUE(HasColor(middle, 'g')) << "pushed as under the mouse";
    gui.Release(*window, {40, 25});
    // The drag goes 20 to the right, and with pixel_range 100 over a range of 100 that is 20
    // units: 50 + 20 = 70. The 5 downwards do not count, as the orientation is horizontal.
    EXPECT_EQ(GetParam("p"), 70);

    ASSERT_TRUE(Load(model + text + "text_color_disabled='#0000FF' enabled='false'/>"));
    EXPECT_TRUE(HasColor(middle, 'b'));
}

} // namespace
} // namespace Brisk::AppEngine
