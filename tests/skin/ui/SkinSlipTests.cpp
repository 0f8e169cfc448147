/*
 * Feeds skins with mistakes or extreme values to the parser and the widgets, and checks which
 * messages come out and whether the skin still loads. GetPlacedMessages goes without the window:
 * it joins a log, a parser, skin data and an element handler by hand, so that exact texts with
 * their line numbers can be compared. The other tests need a living window and go through Load,
 * and one of them waits for the report dialog.
 */
#include "tests/skin/ui/ElementFixture.h"

// What the author of a skin gets wrong with widgets; see also SlipTests.cpp of the model.
namespace Brisk::AppEngine {
namespace {

class SkinSlips : public ElementTest {
protected:
    // Of the content of a skin, whose objects are connected.
    std::string GetPlacedMessages(const std::string& content) {
        TemporaryFolder::Write(file, "<SKIN>\n" + content + "</SKIN>");
        // The log is made first because parser, skin and handler get its address; locals die in
        // reverse order, so it outlives them.
        CSkinMessageLog log;
        CSkinParser parser(&log);
        parser.SetWarnOfSlips(true);
        CGUISkinData skin(nullptr, nullptr, &log);
        CSkinUIElementsHandler handler(&log, &parser, &skin, GUI::CResourcesManager::GetInstance());
        parser.RegisterElementBeginHandler("SKIN", new CIgnored);
        skin.GetSkinModel().GetExposure().AddExposed("*");
        parser.Parse(file.c_str());
        handler.BuildWidgets(true);
        std::string messages;
        for (const auto& entry : log.GetEntries())
            if (entry.type < 2) messages += entry.message.GetString() + std::string("\n");
        return messages;
    }

private:
    struct CIgnored : CSkinParser::BeginHandler {
        bool Execute(const Containers::IConstNamedAttributes&) override { return true; }
    };
};

TEST_F(SkinSlips, HaveAMessageWithTheirPlace) {
    WritePicture("knob.png", 'r', {4, 4});
    // Starts with the colon because the id goes in front of it: a missing param_id leaves nothing
    // there, while 'gian' gives "gian: Unknown identifier".
    const std::string unknown = ": Unknown identifier (object does not exist). (skin.xml, line 2: ";
    const std::pair<const char*, std::string> cases[] = {
        {"<IMAGE_PARAM_KNOB image='knob.png'/>", unknown + "IMAGE_PARAM_KNOB param_id)\n"},
        {"<IMAGE_PARAM_KNOB image='knob.png' param_id='gian'/>",
         "gian" + unknown + "IMAGE_PARAM_KNOB param_id)\n"},
        {"<GRID x_param_info_id='gain.inof'/>", "gain.inof" + unknown + "GRID x_param_info_id)\n"},
        {"<IMAGE_ACTION_BUTTON image='knob.png'/>", unknown + "IMAGE_ACTION_BUTTON action_id)\n"},
        {"<IMAGE image='konb.png'/>",
         "'" + (folder.path / "konb.png").string() + "': could not load image. (skin.xml, line 2: IMAGE)\n"},
        {"<COLLECTION id='c' count='2'>\n<WIDGET visible='False'/></COLLECTION>",
         "WIDGET: 'False' is an unknown value of visible, ignored (skin.xml, line 3: WIDGET)\n"},
        {"<IMGAE image='knob.png'/>", "Skipping 'IMGAE': unknown tag (skin.xml, line 2: IMGAE)\n"},
        {"<WIDGET visible='False' text_color='FF0000' width='wide'/>",
         "WIDGET: 'FF0000' is an unknown value of text_color, ignored (skin.xml, line 2: WIDGET)\n"
         "WIDGET: 'False' is an unknown value of visible, ignored (skin.xml, line 2: WIDGET)\n"
         "WIDGET: 'wide' is an unknown value of width, ignored (skin.xml, line 2: WIDGET)\n"},
        {"<WIDGET visible='true' width='50%' layout_type='column' h_align='center' text_color='#FF0000'/>",
         ""},
    };
    for (const auto& [content, messages] : cases)
        EXPECT_EQ(GetPlacedMessages(content), messages) << content;
}

// The user turns a knob, and the skin does not know how many rows that means.
TEST_F(SkinSlips, AreAlsoToldWhenTheyShowLater) {
    // Both links write to a.count, which is also the number FOREACH repeats them by, so the clash
    // shows when the count rises after loading.
    ASSERT_TRUE(Load("<PARAM id='one' max='9'/><PARAM id='two' max='9'/><COLLECTION id='a'/>"
                     "<FOREACH collection_id='a'><PARAM_LINK from='one' to='a.count'/>"
                     "<PARAM_LINK from='two' to='a.count'/></FOREACH>"
                     "<EXPOSED_OBJECTS object_ids='one;two;a.count'/>"));
    SetParam("one", 1);
    SetParam("two", 2);
    int reports = 0;
    // Has to be set before the count changes; Return answers the dialog so that the test can go
    // on.
    gui.WhenDialogOpens([&] {
        ++reports;
        gui.PressKey(GUI::EKeyCode::Return);
    });
    SetParam("a.count", 1);
    EXPECT_EQ(reports, 0) << "not in the middle of it";
    EXPECT_TRUE(gui.RunUntil([&] { return reports > 0; }));
    // Once is enough.
    SetParam("a.count", 1);
    gui.Run();
}

// What the skin before needed is none of its business.
TEST_F(SkinSlips, LoadWhateverWasShownBefore) {
    // Two widgets share an id, which is accepted here as nothing exposes it. The '*' of the skin
    // in between must not stay behind, or the third load would meet the twins with their ids
    // exposed.
    const std::string twins = "<WIDGET id='x'/><WIDGET id='x'/>";
    EXPECT_TRUE(Load(twins));
    EXPECT_TRUE(Load("<EXPOSED_OBJECTS object_ids='*'/>"));
    EXPECT_TRUE(Load(twins));
}

// Costs no more than what can be seen: otherwise this takes minutes.
TEST_F(SkinSlips, ExtremeNumbersEnd) {
    WritePicture("bar.png", 'r', {8, 8});
    const std::string model = "<PARAM id='p' type='integer' max='2147483647'/><PARAM id='q' max='1'/>"
                              "<STRING id='t' default='text'/>"
                              "<FORMULA_CURVE id='c' formula='x'/><FORMULA_SURFACE id='s' formula='x+y'/>";
    // The root is held to 100 by 100, so work in proportion to the visible part stays small even
    // at a width of 2147483647. The limits of a 32-bit int also try the arithmetic: negating
    // -2147483648 or adding 1 to 2147483647 overflows.
    for (const std::string element :
         {"RULER param_info_id='q.info' width='2147483647' height='20'",
          "RULER param_info_id='p.info' width='20' height='2147483647' orientation='vertical'",
          "CURVE_XSCALE curve_id='c' width='2147483647' height='20'",
          "GRID x_param_info_id='q.info' y_param_info_id='p.info' width='2147483647' height='2147483647' "
          "x_subdiv_count='2147483647'",
          "CURVE_GRID curve_id='c' width='2147483647' height='40' x_subdiv_count='9'",
          "SURFACE_COLORMAP_2DPLOT surface_id='s' width='50' height='50' sample_rate='100000'",
          "XY_CURVES_GRAPH x_curve_id='c' y_curve_id='c' width='50' height='50' positions_count='2147483647'",
          "CURVE_GRAPH curve_id='c' width='50' height='50' sample_rate='1e30'",
          "TEXT_EDIT_BOX string_id='t' width='50' height='20' font_size='2147483647'",
          "IMAGE_PARAM_SLIDER param_id='q' image='bar.png' thumb_image='bar.png' h_center='-2147483648' "
          "v_center='2147483647' thumb_h_center='2147483647' margin_before='-2147483648'",
          "IMAGE_PARAM_SLIDER param_id='q' image='bar.png' thumb_image='bar.png' orientation='horizontal' "
          "v_center='-2147483648' thumb_v_center='-2147483648' margin_after='2147483647'"})
        EXPECT_TRUE(Load(model + "<" + element + "/>", "width='100' height='100'")) << element;
}

} // namespace
} // namespace Brisk::AppEngine
