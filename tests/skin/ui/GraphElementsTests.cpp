/*
 * Loads one graph, grid or scale at a time on top of a small fixed model and checks its pixels,
 * labels and properties. LoadGraph joins the model, the element and optional further elements, and
 * sets yellow as the text colour, which lines take when they have no colour of their own. The
 * model has five positions on each axis, so in a graph of 41 pixels they lie 10 apart, and the
 * points in the tables are chosen on or between them. Elements that a test reads or changes by id
 * need an EXPOSED_OBJECTS element for it.
 */
#include "tests/datamodel/EventLog.h"
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

class GraphTest : public ElementTest {
protected:
    // An axis with five positions, a line that rises from 0 to 4, and a surface that rises along its X axis.
    static constexpr const char* Model =
        "<PARAM id='p' type='integer' max='4'/>"
        "<FORMULA_CURVE id='line' formula='x' x_type='integer' x_max='4' y_type='integer' y_max='4'/>"
        "<FORMULA_CURVE id='top' formula='4' x_type='integer' x_max='4' y_type='integer' y_max='4'/>"
        "<FORMULA_SURFACE id='slope' formula='x' x_type='integer' x_max='4' y_type='integer' y_max='4' "
        "z_type='integer' z_max='4'/>";
    bool LoadGraph(const std::string& element, const std::string& more = "") {
        // The inner parentheses make a std::string first. Without them two character pointers
        // would be added, which doesn't compile.
        return Load(Model + ("<" + element + "/>") + more, "text_color='#FFFF00'");
    }
};

TEST_F(GraphTest, ShowTheirObject) {
    // Positions 0 to 4 fall on pixels 0, 10, 20, 30 and 40, and one subdivision adds a line at 15.
    const std::string axes = "GRID width='41' height='41' x_param_info_id='p.info' y_param_info_id='p.info' ";
    const std::string grid = "CURVE_GRID width='41' height='41' curve_id='line' ";
    const std::string map = "SURFACE_COLORMAP_2DPLOT width='50' height='50' surface_id='slope' ";
    const std::string curve = "CURVE_GRAPH width='41' height='41' curve_id='line' anti_alias='false' ";
    const std::string path = "XY_CURVES_GRAPH width='41' height='41' x_curve_id='line' y_curve_id='line' ";
    const struct {
        std::string element;
        std::vector<Core::C2DPoint> points;
        const char* look;
    } cases[] = {
        // The origin, two lines of the X axis and what lies between them.
        {axes, {{0, 3}, {10, 3}, {20, 3}, {15, 3}}, "yyy."},
        {axes + "color='#00FF00' x_subdiv_count='1'", {{0, 3}, {10, 3}, {20, 3}, {15, 3}}, "yggg"},
        {axes + "origin_color='#FF0000' color='#00FF00' subdiv_color='#0000FF' x_subdiv_count='1'",
         {{0, 3}, {10, 3}, {20, 3}, {15, 3}},
         "rggb"},
        {"GRID width='41' height='41' y_param_info_id='p.info'", {{10, 3}, {3, 10}, {3, 15}}, ".y."},
        {grid, {{0, 3}, {10, 3}, {15, 3}}, "yy."},
        {grid + "color='#0000FF' y_subdiv_count='1'", {{3, 10}, {3, 15}}, "bb"},
        {"COLOR_SCALE width='50' height='20' param_info_id='p.info'", {{2, 5}, {47, 5}}, ".w"},
        {"COLOR_SCALE width='20' height='50' param_info_id='p.info' orientation='vertical' "
         "low_color='#FF0000' high_color='#0000FF'",
         {{5, 2}, {5, 47}},
         "br"},
        {curve, {{20, 20}, {20, 30}, {10, 30}}, "y.y"},
        {curve + "color='#00FF00'", {{20, 20}}, "g"},
        {curve + "orientation='vertical'", {{20, 20}, {30, 30}, {10, 30}}, "yy."},
        {curve + "graph_style='bargraph'", {{20, 30}, {20, 10}}, "y."},
        {path + "positions_count='3' anti_alias='false'", {{20, 20}, {10, 30}}, "y."},
        {path + "positions_count='3' anti_alias='false' graph_style='curve'", {{20, 20}, {10, 30}}, "yy"},
        {map, {{2, 25}, {47, 25}}, ".w"},
        {map + "orientation='vertical'", {{25, 47}, {25, 2}}, ".w"},
    };
    // In these pictures y counts from the top, so value 1 of the line lies at pixel 40 - 10 = 30
    // and the point (10, 30) is on it. With vertical orientation the axes swap and (30, 30) is on
    // it instead. Three positions of the path give the values 0, 2 and 4, which leaves (10, 30)
    // empty as dots and fills it as a curve. Colour without an origin colour leaves the origin in
    // the text colour.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.element);
        ASSERT_TRUE(LoadGraph(c.element));
        EXPECT_EQ(Look(c.points), c.look);
    }
}

TEST_F(GraphTest, DrawsACurveOverTime) {
    // The curve is 4 everywhere, the top of its range, so whatever has been drawn shows the high
    // colour.
    ASSERT_TRUE(LoadGraph("CURVE_OVER_TIME_COLOR_MAP id='map' width='50' height='50' curve_id='top' "
                          "duration_ms='200' high_color='#00FF00'",
                          "<EXPOSED_OBJECTS object_ids='map.paused'/>"));
    EXPECT_EQ(GetParam("map.paused"), 0);
    // Drawing takes time to cover the width, so this waits until a point near each side is filled.
    EXPECT_TRUE(gui.RunUntil([&] { return Look({{48, 25}, {10, 25}}) == "gg"; }));
    SetParam("map.paused", 1);
    EXPECT_EQ(GetParam("map.paused"), 1);
    // Loading again shows that the attribute alone can start it paused.
    ASSERT_TRUE(LoadGraph("CURVE_OVER_TIME_COLOR_MAP id='map' width='50' height='50' curve_id='top' "
                          "paused='true'",
                          "<EXPOSED_OBJECTS object_ids='map.paused'/>"));
    EXPECT_EQ(GetParam("map.paused"), 1);
}

// Whether there is any text in a column or row of the window.
TEST_F(GraphTest, ScalesWriteTheirLabels) {
    // Looks at 12 pixels from a start in steps, downwards with {0, 1} and to the right with {1,
    // 0}. Anything not transparent counts as text.
    const auto findText = [&](Core::C2DPoint from, Core::C2DVector step) {
        std::vector<Core::C2DPoint> points;
        for (int i = 0; i < 12; ++i)
            points.push_back({from.x + step.dx * i, from.y + step.dy * i});
        return Look(points).find_first_not_of('.') != std::string::npos;
    };
    // Labels begin at their position, or lie around it.
    const struct {
        const char* element;
        Core::C2DPoint before;
        bool hasTextBefore;
    } cases[] = {
        {"RULER param_info_id='p.info' width='200' h_margin='50' v_margin='7'", {44, 0}, false},
        {"RULER param_info_id='p.info' width='200' margin='50' text_h_align='center'", {47, 0}, true},
        {"CURVE_XSCALE curve_id='line' width='200' height='14' h_margin='50'", {44, 0}, false},
        {"CURVE_XSCALE curve_id='line' width='200' height='14' h_margin='50' text_h_align='center'",
         {47, 0},
         true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.element);
        ASSERT_TRUE(LoadGraph(c.element));
        EXPECT_EQ(window->GetSize().width, 200);
        EXPECT_GT(window->GetSize().height, 8);
        bool hasText = false;
        // Three columns just before the first position at 50. Labels that begin at their position
        // leave them empty, while a centred label reaches into them.
        for (int x = 0; x < 3; ++x)
            hasText = hasText || findText({c.before.x + x, 0}, {0, 1});
        EXPECT_EQ(hasText, c.hasTextBefore);
    }
    for (const char* const element :
         {"RULER param_info_id='p.info' orientation='vertical' ", "CURVE_YSCALE curve_id='line' "}) {
        SCOPED_TRACE(element);
        ASSERT_TRUE(LoadGraph(std::string(element) + "width='30' height='200' v_margin='20'"));
        bool isWritten = false;
        // The margin of 20 puts the lowest position near 180. Its label is searched for in a band
        // of rows, as the exact row depends on the font, and row 195 lies in the margin below it.
        for (int y = 170; y < 185; ++y)
            isWritten = isWritten || findText({0, y}, {1, 0});
        EXPECT_TRUE(isWritten);
        EXPECT_FALSE(findText({0, 195}, {1, 0}));
    }
}

TEST_F(GraphTest, LetTheSkinReachTheirProperties) {
    const struct {
        const char* element;
        const char* zoom;
    } zoomed[] = {
        {"GRID x_param_info_id='p.info' y_param_info_id='p.info'", "g.x_zoom"},
        {"CURVE_GRID curve_id='line'", "g.x_zoom"},
        {"CURVE_GRAPH curve_id='line'", "g.x_zoom"},
        {"XY_CURVES_GRAPH x_curve_id='line' y_curve_id='line'", "g.x_curve.y_zoom"},
        {"SURFACE_COLORMAP_2DPLOT surface_id='slope'", "g.x_zoom"},
    };
    for (const auto& c : zoomed) {
        SCOPED_TRACE(c.element);
        // The wildcard exposes all the properties of the graph, which the lookups by id below rely
        // on.
        ASSERT_TRUE(LoadGraph(c.element + std::string(" id='g' width='40' height='30'"),
                              "<EXPOSED_OBJECTS object_ids='g.*'/>"));
        DataModel::CEventLog log;
        // Watching starts before the zoom changes, so that the log holds the event this causes.
        log.WatchCapture(*Find<DataModel::Objects::IConstCaptureParam>("g.x_extra_pixels"));
        SetParam(c.zoom, 3);
        // Zoom 3 makes 40 pixels into 120, of which 80 don't fit. For the XY graph it is the Y
        // axis of its x_curve that runs along the width.
        EXPECT_EQ(GetParam("g.x_extra_pixels"), 80);
        EXPECT_EQ(GetParam("g.y_extra_pixels"), 0);
        EXPECT_EQ(log.Take(), "v");
        // Found as a constant parameter above but not as a writable one: the skin can read it but
        // can't set it.
        EXPECT_FALSE(Find<DataModel::Objects::ICaptureParam>("g.x_extra_pixels"));
    }

    ASSERT_TRUE(LoadGraph("XY_CURVES_GRAPH id='g' x_curve_id='line' y_curve_id='line'",
                          "<EXPOSED_OBJECTS object_ids='g.*'/>"));
    const struct {
        const char* id;
        double value;
        double written;
        double read;
        const char* text;
    } properties[] = {{"g.anti_alias", 1, 0, 0, "On"},
                      {"g.graph_style", 0, 1.9, 1, "Dots"},
                      {"g.positions_count", 1024, 12.9, 12, "1024"},
                      {"g.x_curve.orientation", 0, 1, 1, "horizontal"}};
    // The text is that of the value after loading, so it is compared before anything is written.
    // Writing then shows the rounding: 1.9 is read back as 1 and 12.9 as 12, both cut off instead
    // of rounded up.
    for (const auto& property : properties) {
        SCOPED_TRACE(property.id);
        ASSERT_EQ(GetParam(property.id), property.value);
        const auto& info = Find<DataModel::Objects::IConstCaptureParam>(property.id)->GetInfo();
        EXPECT_STREQ(GetValueText(info.GetValueToText(), property.value).GetString(), property.text);
        SetParam(property.id, property.written);
        EXPECT_EQ(GetParam(property.id), property.read);
    }
}

TEST_F(GraphTest, GridsNeedAnAxis) {
    EXPECT_EQ(GetMessages("<GRID/>"), "GRID, not connected to any parameter information (x or y)\n");
    // One axis is enough. The parameter needn't exist here, as nothing gets connected.
    EXPECT_EQ(GetMessages("<GRID y_param_info_id='p.info'/>"), "");
    // The object exists but is a parameter, not a curve, so linking fails.
    EXPECT_FALSE(LoadGraph("CURVE_GRAPH curve_id='p'"));
}

} // namespace
} // namespace Brisk::AppEngine
