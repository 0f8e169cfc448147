/*
 * Paints colour scales and colour maps into pictures of a few pixels and compares them letter by
 * letter, with red for the lowest value, yellow for the middle and green for the highest. The
 * fixtures own the parameter, curve or surface behind a widget and change it between pictures to
 * see what the drawing follows. Besides the colours, the tests count function evaluations and
 * watch events and invalidated areas. The map over time is driven by a clock that the test sets,
 * so lines fall due at exact moments.
 */
#include "gui/graphs/ColorScale.h"
#include "gui/graphs/CurveOverTimeColorMap.h"
#include "gui/graphs/SurfaceColorMap.h"

#include "gui/graphics/Region.h"
#include "tests/core/system/Fakes.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/widgets/Graphs.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using namespace Brisk;
using namespace Brisk::DataModel;
using namespace Brisk::DataModel::GUIWidgets;
using Graphics::CRows;

// The way from red to green leads through yellow, so 0, 0.5 and 1 show as r, y and g.
template <class Drawer>
void Paint(Drawer& drawer) {
    drawer.SetLowColor({255, 0, 0});
    drawer.SetHighColor({0, 255, 0});
}

// The widget is built from the parameter info and follows later changes to it, so the info is
// declared first and destroyed last.
struct ColorScale : testing::Test {
    ColorScale() { Paint(scale); }

    Objects::CParamInfo info = MakeAxis(10, 20);
    CGUIColorScaleViewer widget{info};
    CColorScaleGraphics& scale = widget.GetGraphics();
};

TEST_F(ColorScale, ShowsTheColorOfEachValue) {
    // Nothing has set a size yet, and drawing must cope with that.
    EXPECT_NO_FATAL_FAILURE(Graphics::Draw({1, 1}, [&](auto& surface) { scale.Draw(surface, nullptr); }));
    scale.SetSize({3, 2});
    EXPECT_EQ(Show(scale), CRows({"ryg", "ryg"}));
    widget.GetViewer().SetReverse(true);
    EXPECT_EQ(Show(scale), CRows({"gyr", "gyr"}));
    widget.GetViewer().SetReverse(false);
    scale.SetOrientation(CColorScaleGraphics::Vertical);
    scale.SetSize({1, 3});
    // Upright, the highest value is at the top.
    EXPECT_EQ(Show(scale), CRows({"g", "y", "r"}));

    scale.SetOrientation(CColorScaleGraphics::Horizontal);
    scale.SetSize({12, 1});
    widget.GetViewer().SetPositionsCount(3);
    // Three positions over 12 pixels give each a band of 4 in one flat colour, without blending.
    EXPECT_EQ(Show(scale), CRows({"rrrryyyygggg"})) << "bands";
    info.SetType(EParamType::Integer);
    // The number of positions now comes close to the limit of int; every pixel must still get a
    // colour.
    info.SetMax(std::numeric_limits<int>::max());
    EXPECT_EQ(Show(scale)[0].find('.'), std::string::npos) << "as many positions as there are integers";
}

// The surface rises along x at y = 0 and is at its highest elsewhere, so a picture tells the two
// axes apart. Counting the evaluations shows how much work a drawing costs.
struct SurfaceColorMap : testing::Test {
    SurfaceColorMap() {
        Paint(map);
        map.SetSize({3, 2});
    }

    int evaluations = 0;
    CTestSurface surface{[this](double x, double y) {
        ++evaluations;
        return y == 0 ? x : 1;
    }};
    CGUISurfaceColorMap widget{surface};
    CGUISurfaceColorMapDrawer& map = widget.GetGraphics();
};

TEST_F(SurfaceColorMap, ShowsTheSurfaceFromAbove) {
    EXPECT_EQ(Show(map), CRows({"ggg", "ryg"}));
    map.SetOrientation(CGUISurfaceColorMapDrawer::Vertical);
    map.SetSize({2, 3});
    for (Controls::IParamViewerConfig* axis :
         {&widget.GetViewer().GetXAxisConfig(), &widget.GetViewer().GetYAxisConfig()})
        axis->SetPositionsCount(axis == &widget.GetViewer().GetXAxisConfig() ? 3 : 2);
    // Turned upright, the axes change places: x climbs from bottom to top in three rows and y runs
    // from left to right.
    EXPECT_EQ(Show(map), CRows({"gg", "yg", "rg"}));

    map.SetOrientation(CGUISurfaceColorMapDrawer::Horizontal);
    map.SetSize({9, 2});
    EXPECT_EQ(Show(map), CRows({"ggggggggg", "rrryyyggg"})) << "a column for each position";
    // Others are as fine as the sample rate says, and smooth.
    widget.GetViewer().GetXAxisConfig().SetPositionsCount(-1);
    map.SetSize({6, 2});
    EXPECT_EQ(Show(map).back(), "r????g");
    map.SetSampleRate(0.5F);
    map.SetSize({6, 4});
    evaluations = 0;
    Show(map);
    // Half a sample per pixel turns 6 by 4 pixels into 3 by 2 samples.
    EXPECT_EQ(evaluations, 3 * 2);

    // A part that is painted again looks as before, and costs no more than it is large.
    map.SetSampleRate(1);
    map.SetSize({60, 40});
    const CRows whole = Show(map);
    const Core::C2DRectangle area(20, 10, 5, 4);
    evaluations = 0;
    const CRows part = Graphics::Draw(map.GetSize(), [&](auto& target) {
        const Graphics::CSimple2DRegion region(area);
        map.Draw(target, &region);
    });
    // The area has 5 by 4 pixels. Three more samples each way are allowed for blending at its
    // borders, against 2400 for the whole map.
    EXPECT_LE(evaluations, 8 * 7);
    for (size_t y = 0; y < whole.size(); ++y)
        for (size_t x = 0; x < whole[y].size(); ++x)
            EXPECT_EQ(part[y][x],
                      area.Contains({static_cast<int>(x), static_cast<int>(y)}) ? whole[y][x] : '.');
}

TEST_F(SurfaceColorMap, RepaintsForTheSurfaceOnly) {
    const Graphics::CWatcher watcher(map);
    CEventLog log;
    log.Watch(map.GetSettingsChangedEvent(), 's');
    log.Watch(map.GetExtraPixelsChangedEvent(), 'x');
    map.SetLowColor({0, 0, 255});
    map.SetLowColor({0, 0, 255});
    map.SetAntiAlias(true);
    // One event is for the new colour and one for anti-aliasing; setting the same colour again is
    // silent. None of this invalidates the picture, though the next drawing uses the new colour.
    EXPECT_EQ(log.Take(), "ss");
    EXPECT_TRUE(watcher.invalid.empty());
    EXPECT_EQ(Show(map).back().front(), 'b');
    widget.GetViewer().GetXAxisConfig().SetZoom(3);
    EXPECT_EQ(log.Take(), "x");
    // At zoom 3, the full axis is three times the 3 visible pixels wide, which leaves 6 hidden.
    EXPECT_EQ(map.GetXExtraPixels(), 6);
    EXPECT_EQ(watcher.invalid.size(), 1U);
}

// Its time runs when the test says so.
struct CTimedMap : CGUICurveOverTimeColorMapDrawer {
    using CGUICurveOverTimeColorMapDrawer::CGUICurveOverTimeColorMapDrawer;
    double GetElapsedTime() const override { return time; }
    double time = 0;
};

// Four lines, 10 ms each; the curve rises from 0 to its level.
struct CurveOverTimeColorMap : testing::Test {
    CurveOverTimeColorMap() {
        Paint(map);
        map.SetDuration(40);
        map.SetSize({4, 2});
    }
    // The clock moves first, so that the timer call already sees the new time. Times add up over
    // calls until a test sets the clock back.
    void Run(double time) {
        map.time += time;
        map.OnTimer();
    }
    void SetLevel(double level) {
        // The level is captured by value, since the curve keeps calling the function after this
        // method has returned.
        curve.Set([=](double x) { return x * level; });
    }

    CTestCurve curve{[](double x) { return x; }};
    Controls::CCurveViewer viewer{curve};
    CTimedMap map{viewer};
};

TEST_F(CurveOverTimeColorMap, AddsTheNewestLineAtTheEnd) {
    EXPECT_EQ(Show(map), CRows({"....", "...."}));
    Run(10);
    // One column is added at the right, with x running from bottom to top.
    EXPECT_EQ(Show(map), CRows({"...g", "...r"}));
    SetLevel(0.5);
    Run(10);
    EXPECT_EQ(Show(map), CRows({"..gy", "..rr"}));
    SetLevel(0);
    Run(4);
    // Only 4 of the next 10 ms have passed, and the 6 ms below complete the line.
    EXPECT_EQ(Show(map), CRows({"..gy", "..rr"})) << "not due";
    Run(6);
    SetLevel(1);
    Run(20);
    // At 50 ms two lines are due at once. The one for 40 ms was never sampled and becomes yellow,
    // half way between red at 30 ms and green at 50 ms.
    EXPECT_EQ(Show(map), CRows({"yryg", "rrrr"})) << "the missed line lies between its neighbours";

    map.SetPaused(true);
    Run(20);
    EXPECT_EQ(Show(map), CRows({"yryg", "rrrr"}));
    map.SetPaused(false);
    // Going on after a pause starts with an empty map, so no false history bridges the gap.
    EXPECT_EQ(Show(map), CRows({"....", "...."}));
}

// The interface may stand still for a while, behind a dialog of the host.
TEST_F(CurveOverTimeColorMap, ShowsTheNewestLineAfterAnyPause) {
    // The map holds four lines. The pauses are as long as that, a multiple, no multiple, and far
    // longer, and must neither leave a gap nor lose the newest line.
    for (const double lines : {4, 8, 11, 1000000}) {
        SetLevel(0);
        Run(10);
        SetLevel(1);
        Run(lines * 10);
        EXPECT_EQ(Show(map).front().back(), 'g') << lines;
        EXPECT_EQ(Show(map).front().find('.'), std::string::npos) << lines;
    }
}

TEST_F(CurveOverTimeColorMap, RunsDownwardsToo) {
    map.SetOrientation(CGUICurveOverTimeColorMapDrawer::Vertical);
    map.SetSize({3, 4});
    map.time = 0;
    Run(10);
    EXPECT_EQ(Show(map), CRows({"...", "...", "...", "ryg"}));
    viewer.GetXAxisConfig().SetPositionsCount(2);
    map.SetSize({4, 4});
    // The clock goes back to 0 with the new size, so 20 ms bring two lines. Two positions over
    // four pixels make each value two pixels wide.
    map.time = 0;
    Run(20);
    EXPECT_EQ(Show(map), CRows({"....", "....", "rryy", "rrgg"}));
}

TEST_F(CurveOverTimeColorMap, NeedsTwoLinesAndTwoPositions) {
    // One column leaves room for one line, and one row for one position. The picture keeps its 4
    // by 4 pixels, so anything painted outside the map would show.
    for (const Core::C2DSize size : {Core::C2DSize(1, 4), {4, 1}, {0, 0}}) {
        map.SetSize(size);
        map.time = 0;
        Run(1000);
        EXPECT_EQ(Graphics::Draw({4, 4}, [&](auto& surface) { map.Draw(surface, nullptr); }),
                  CRows(4, "...."));
    }
}

TEST(CurveOverTimeColorMapWidget, RunsWithItsTimer) {
    System::CManualTimers timers;
    CTestCurve curve([](double x) { return x; });
    {
        CGUICurveOverTimeColorMap widget(timers, curve);
        widget.SetSize({4, 4});
        EXPECT_EQ(timers.GetPeriod(), 50);
        const Graphics::CWatcher watcher(widget.GetGraphics());
        timers.Tick();
        EXPECT_EQ(watcher.invalid.size(), 1U);
        curve.Set([](double) { return 0; });
        // A changed curve does not repaint by itself; its values are picked up at the next tick.
        EXPECT_EQ(watcher.invalid.size(), 1U);
    }
    // The widget is gone by now and must have stopped its timer, or a later tick would reach a
    // destroyed object.
    EXPECT_EQ(timers.GetPeriod(), -1);
}

} // namespace
