/*
 * Loads skins with a 3D view and checks them from outside: through exposed parameters and actions,
 * mouse clicks, the log of a fake script engine and the messages of a load. Scene begins a view; a
 * test may add attributes to it and then closes it with Content or with children of its own.
 * Drawing is driven by hand with gui.Run() or gui.RunUntil().
 */
#include "tests/skin/model/FakeScripts.h"
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

using DataModel::Objects::ICaptureParam;

// Ends inside the start tag of the view, so its users must add the closing bracket.
constexpr const char* Scene =
    "<PARAM id='p' type='integer' max='4'/><FORMULA_CURVE id='line' formula='x'/>"
    "<FORMULA_SURFACE id='slope' formula='x'/>"
    "<VIEW_3D id='view' width='100' height='80' transform.rx='30' transform.tz='-3' x_ratio='0.5' ";
constexpr const char* Content =
    "<GRID_3D id='grid' x_param_info_id='p.info' y_param_info_id='p.info' z_param_info_id='p.info'>"
    "  <COLOR_SURFACE_3D id='surface' surface_id='slope' draw_style='wireframe'/></GRID_3D>"
    "<XY_CURVES_3D id='curves' x_curve_id='line' y_curve_id='line' visible='false' opacity='0.5'/>"
    "</VIEW_3D>";

TEST_F(ElementTest, View3DLetsTheSkinReachWhatItShows) {
    ASSERT_TRUE(Load(std::string(Scene) + ">" + Content +
                     "<EXPOSED_OBJECTS object_ids='view.*;grid.*;surface.*;curves.*'/>"));
    EXPECT_EQ(window->GetSize(), Core::C2DSize(100, 80));
    // `value` is expected after loading, `written` is then set and `read` must come back. The last
    // two differ for draw_style, which holds whole numbers: wireframe reads as 1, and 2.9 comes
    // back as 2.
    const struct {
        const char* id;
        double value;
        double written;
        double read;
    } properties[] = {
        {"view.x_ratio", 0.5, 2, 2},
        {"view.y_ratio", 1, 0.25, 0.25},
        {"view.transform.rx", 30, -45, -45},
        {"view.transform.rz", 0, 90, 90},
        {"view.transform.tx", 0, 1, 1},
        {"view.transform.tz", -3, -2, -2},
        {"grid.visible", 1, 0, 0},
        {"surface.draw_style", 1, 2.9, 2},
        {"surface.opacity", 1, 0.25, 0.25},
        {"curves.visible", 0, 1, 1},
        {"curves.positions_count", 1024, 9, 9},
        {"curves.opacity", 0.5, 1, 1},
    };
    for (const auto& property : properties) {
        SCOPED_TRACE(property.id);
        EXPECT_NEAR(GetParam(property.id), property.value, 1e-5);
        SetParam(property.id, property.written);
        EXPECT_NEAR(GetParam(property.id), property.read, 1e-5);
    }
    gui.Run();
    EXPECT_STRNE(Find<DataModel::Objects::IConstCaptureString>("view.version")->GetValue(), "");

    // A right click in the view brings back the viewpoint of the skin: the table left rx at -45
    // and tz at -2, and 30 and -3 from Scene return.
    gui.Click(*window, {50, 40}, CGui::Button::Right);
    EXPECT_NEAR(GetParam("view.transform.rx"), 30, 1e-5);
    EXPECT_EQ(GetParam("view.transform.tz"), -3);
}

TEST_F(ElementTest, View3DKeepsItsViewpointIfTold) {
    // Nobody else needs to ask for it.
    ASSERT_TRUE(Load(std::string(Scene) + "persistent_viewpoint='true'>" + Content));
    EXPECT_TRUE(Find<ICaptureParam>("view.transform.ry"));
    EXPECT_FALSE(Find<ICaptureParam>("view.x_ratio"));
    for (const bool isSaved : {false, true}) {
        // EXPOSED_OBJECTS is there in both rounds, so that SetParam reaches ry without the
        // setting, too. The second load of the same skin keeps 70 or falls back to 0, for Scene
        // sets no ry.
        const std::string skin = std::string(Scene) + (isSaved ? "persistent_viewpoint='true'>" : ">") +
                                 Content + "<EXPOSED_OBJECTS object_ids='view.*'/>";
        ASSERT_TRUE(Load(skin));
        SetParam("view.transform.ry", 70);
        ASSERT_TRUE(Load(skin));
        EXPECT_NEAR(GetParam("view.transform.ry"), isSaved ? 70 : 0, 1e-5);
    }
}

TEST_F(ElementTest, ScriptsDrawIn3D) {
    std::string calls;
    CFakeScriptEngineFactory scripts(calls);
    CSkinModelFactory::GetExtensions().scriptEngineFactory = &scripts;
    ASSERT_TRUE(Load("<VIEW_3D width='100' height='80'>"
                     "  <GL_SCRIPT_OBJECT_3D id='art' render_script='draw'/></VIEW_3D>"
                     "<EXPOSED_OBJECTS object_ids='art.*'/>"));
    const auto isDrawn = [&] { return calls.find("art:draw;") != std::string::npos; };
    EXPECT_TRUE(gui.RunUntil(isDrawn));
    calls.clear();
    Find<DataModel::Objects::IConstAction>("art.Invalidate")->Execute();
    EXPECT_TRUE(gui.RunUntil(isDrawn));
    SetParam("art.visible", 0);
    gui.Run();
    // Emptied after Run, when the hiding has been processed; from here neither Invalidate nor a
    // redraw of the window may run the script.
    calls.clear();
    Find<DataModel::Objects::IConstAction>("art.Invalidate")->Execute();
    window->InvalidateAll();
    gui.Run();
    EXPECT_FALSE(isDrawn());
    EXPECT_FALSE(Load("<VIEW_3D><GL_SCRIPT_OBJECT_3D id='art' render_script=''/></VIEW_3D>"));
    window->Destroy();
    // The extensions keep a plain pointer to the local `scripts`, so it must be taken out before
    // the test returns.
    CSkinModelFactory::GetExtensions().scriptEngineFactory = nullptr;
}

TEST_F(ElementTest, ObjectsIn3DLeaveWithTheirItem) {
    ASSERT_TRUE(Load(std::string(Scene) +
                     "><COLLECTION id='list' count='2'><FORMULA_CURVE id='$item_id$.c' formula='x*2'/>"
                     "<XY_CURVES_3D x_curve_id='$item_id$.c' y_curve_id='line'>"
                     "  <COLOR_SURFACE_3D surface_id='slope'/></XY_CURVES_3D></COLLECTION></VIEW_3D>"
                     "<EXPOSED_OBJECTS object_ids='list.count'/>"));
    // From 2 items the list goes down to 1, up to 3, to none and back to 1. The window is redrawn
    // after each step, so an object left behind by a removed item would still be drawn.
    for (const int count : {1, 3, 0, 1}) {
        SetParam("list.count", count);
        gui.Run();
        window->InvalidateAll();
        gui.Run();
    }
}

TEST_F(ElementTest, ObjectsIn3DNeedAView) {
    const std::string outside = "Cannot create 3D Object outside of a 3D Viewer\n";
    for (const char* const element : {"XY_CURVES_3D", "COLOR_SURFACE_3D", "GRID_3D", "GL_SCRIPT_OBJECT_3D"})
        EXPECT_EQ(GetMessages("<ROW><" + std::string(element) + "/></ROW>"), outside);
    // The inner view is refused while the grid beside it is accepted; the grid after the outer
    // view is outside again.
    EXPECT_EQ(GetMessages("<ROW><VIEW_3D><VIEW_3D/><GRID_3D/></VIEW_3D><GRID_3D/></ROW>"),
              "Cannot instantiate a 3D viewer within another\n" + outside);
    EXPECT_EQ(GetMessages("<VIEW_3D><GL_SCRIPT_OBJECT_3D/><GRID_3D/></VIEW_3D>"),
              "no script engine available, cannot use script.\n");
}

} // namespace
} // namespace Brisk::AppEngine
