/*
 * Draws curves, grids, rulers and paths of two curves into small pictures and compares the exact
 * pixels. Each fixture builds a widget on its own curve or parameter info, then changes sampling,
 * zoom or style through the viewer and looks at the graphics again. Values without a number, huge
 * counts and extreme zooms are tried as well, where drawing has to come to an end. Hit tests and
 * change events are held against what the pictures show.
 */
#include "gui/graphs/CurveGraph.h"
#include "gui/graphs/Grid.h"
#include "gui/graphs/Ruler.h"
#include "gui/graphs/XYCurvesGraph.h"

#include "gui/graphics/Font.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/widgets/Graphs.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <map>

namespace {

using namespace Brisk;
using namespace Brisk::DataModel;
using namespace Brisk::DataModel::GUIWidgets;
using Graphics::CRows;

constexpr Graphics::CRGBColor White(255, 255, 255), Red(255, 0, 0), Green(0, 255, 0);
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

double Identity(double x) { return x; }

// Smooth lines are nearly white, or share their colour with a neighbour.
CRows ShowSmooth(Graphics::I2DGraphics& graphics) {
    CRows rows = Show(graphics);
    for (std::string& row : rows)
        std::replace(row.begin(), row.end(), '?', 'w');
    return rows;
}

// With 5 by 5 pixels the identity crosses exactly one pixel per column, so the expected pictures
// can be written by hand. The curve must outlive the widget built on it.
struct CurveGraph : testing::Test {
    CurveGraph() {
        graphics.SetSize({5, 5});
        graphics.SetColor(White);
    }

    CTestCurve curve{Identity};
    CGUICurveViewer widget{curve};
    CCurveGraphics& graphics = widget.GetGraphics();
};

TEST_F(CurveGraph, DrawsALineBothWays) {
    const CRows rising = {"....w", "...w.", "..w..", ".w...", "w...."};
    // Turning the value axis round mirrors the picture, so the falling line has the rising rows in
    // reverse order.
    const CRows falling(rising.rbegin(), rising.rend());
    for (const bool antiAlias : {false, true}) {
        graphics.SetAntiAlias(antiAlias);
        widget.GetViewer().SetViewFlag(false);
        EXPECT_EQ(ShowSmooth(graphics), rising);
        widget.GetViewer().SetViewFlag(true);
        EXPECT_EQ(ShowSmooth(graphics), falling);
    }
    EXPECT_FALSE(widget.IsMouseSensitive());
}

TEST_F(CurveGraph, SamplesTheAxis) {
    widget.GetViewer().GetXAxisConfig().SetPositionsCount(3);
    // Only the exact value 0.5 gives 1, so the peak appears only if the second of three positions
    // is sampled precisely there.
    curve.Set([](double x) { return x == 0.5 ? 1 : 0; });
    EXPECT_EQ(Show(graphics), CRows({"..w..", "..w..", ".w.w.", ".w.w.", "w...w"}));
    // A single position makes no line.
    widget.GetViewer().GetXAxisConfig().SetPositionsCount(1);
    EXPECT_EQ(Show(graphics), CRows(5, "....."));

    widget.GetViewer().GetXAxisConfig().SetPositionsCount(-1);
    curve.Set([](double) { return 0; });
    // Five pixels at a rate of 0.4 give two samples, just enough for a line, and at 0.2 one, which
    // is too few. Zero and negative rates draw nothing. The huge rate gives a sample count that no
    // int can hold and must still draw the full line.
    const std::pair<float, std::string> rates[] = {
        {0.4F, "wwwww"}, {0.2F, "....."}, {0, "....."}, {-1, "....."}, {1e30F, "wwwww"}};
    for (const auto& [rate, row] : rates) {
        graphics.SetSampleRate(rate);
        EXPECT_EQ(Show(graphics).back(), row) << rate;
    }
}

TEST_F(CurveGraph, DrawsBarsFromTheDefaultValue) {
    // Bars start at the default of 0.5, which is the middle row. The first column goes down from
    // there and the last one up, while the column in the middle has the default itself and stays
    // empty.
    curve.GetInfo().SetYInfo(MakeAxis(0, 1, 0.5));
    graphics.SetGraphStyle(CCurveGraphics::Bars);
    EXPECT_EQ(Show(graphics), CRows({"....w", "...ww", "ww.ww", "ww...", "w...."}));
    widget.GetViewer().SetViewFlag(true);
    // With the flag set, bars reach from the upper or lower edge to the falling curve, and the
    // middle row is left free.
    EXPECT_EQ(Show(graphics), CRows({"www..", ".ww..", ".....", "..ww.", "..www"}));
    // Hits follow the bars in the two pictures: column 1 is filled at the top here, column 3 is
    // not.
    EXPECT_TRUE(graphics.HitTest({1, 0}));
    EXPECT_FALSE(graphics.HitTest({3, 0}));
    widget.GetViewer().SetViewFlag(false);
    EXPECT_TRUE(graphics.HitTest({0, 3}));
    EXPECT_FALSE(graphics.HitTest({0, 1}));
}

TEST_F(CurveGraph, HitsNearTheLine) {
    graphics.SetSize({50, 50});
    // At column 20 the line passes row 49 - 20 = 29. Hits reach two rows above it and one row
    // below it.
    const std::pair<int, bool> rows[] = {{26, false}, {27, true}, {30, true}, {31, false}};
    for (const auto& [y, hit] : rows)
        EXPECT_EQ(graphics.HitTest({20, y}), hit) << y;
}

// A gate, a spectrum with empty bands.
TEST_F(CurveGraph, EndsWhereTheFunctionHasNoNumber) {
    curve.Set([](double x) { return x < 0.5 ? NaN : 1; });
    // The columns at x = 0 and 0.25 have no value. The line starts at 0.5 without a stroke leading
    // to it from the edge.
    EXPECT_EQ(Show(graphics).front(), "..www");
    EXPECT_FALSE(graphics.HitTest({0, 2}));
    const double infinity = std::numeric_limits<double>::infinity();
    // Unlike a missing number, an infinite value has a direction: the line has to run off through
    // the bottom at the left and the top at the right, and pass the middle in between.
    curve.Set([&](double x) { return x == 0 ? -infinity : x == 1 ? infinity : 0.5; });
    for (const bool antiAlias : {false, true}) {
        graphics.SetAntiAlias(antiAlias);
        // The pass before ended with bars, so the style is set again each time.
        graphics.SetGraphStyle(CCurveGraphics::Curve);
        const CRows rows = ShowSmooth(graphics);
        EXPECT_NE(rows.back().substr(0, 2), "..");
        EXPECT_NE(rows.front().substr(3), "..");
        EXPECT_EQ(rows[2][2], 'w');
        graphics.SetGraphStyle(CCurveGraphics::Bars);
        EXPECT_EQ(ShowSmooth(graphics).front(), "....w");
    }
}

TEST_F(CurveGraph, DrawsAndHitsNothingWithoutRoom) {
    // A line needs at least two pixels each way. The picture stays at 5 by 5, so strokes outside
    // the graph would be seen.
    for (const Core::C2DSize size : {Core::C2DSize(1, 5), {5, 1}, {0, 5}}) {
        graphics.SetSize(size);
        const CRows rows = Graphics::Draw({5, 5}, [&](auto& surface) { graphics.Draw(surface, nullptr); });
        EXPECT_EQ(rows, CRows(5, "....."));
        EXPECT_FALSE(graphics.HitTest({0, 0}));
    }
}

TEST_F(CurveGraph, TellsWhatChanged) {
    CEventLog log;
    log.Watch(graphics.GetChangeEvents(), 'c');
    const Graphics::CWatcher watcher(graphics);
    widget.GetViewer().GetXAxisConfig().SetZoom(3);
    EXPECT_EQ(log.Take(), "c");
    EXPECT_EQ(watcher.invalid.size(), 1U);
    // Zoom 3 on a width of 5 hides 5 * (3 - 1) = 10 pixels. After the resize to 120 it is 240,
    // which is why a new size counts as a change too.
    EXPECT_EQ(graphics.GetXExtraPixels(), 10);
    EXPECT_EQ(graphics.GetYExtraPixels(), 0);
    graphics.SetSize({120, 5});
    EXPECT_EQ(log.Take(), "c");
    EXPECT_EQ(graphics.GetXExtraPixels(), 240);
    curve.Set(Identity);
    EXPECT_EQ(watcher.invalid.back(), Core::C2DRectangle(0, 0, 120, 5));
    // The resize added no invalid area of its own; the second one comes from the new curve and
    // covers the whole graph.
    EXPECT_EQ(watcher.invalid.size(), 2U);
}

// Which columns or rows have lines, by colour.
using CLines = std::map<char, std::vector<int>>;

// Indices come out in rising order, and background pixels are skipped. A colour that does not
// occur has no entry, so reading it with at() throws and fails the test.
CLines GetLines(const std::string& pixels) {
    CLines lines;
    for (size_t i = 0; i < pixels.size(); ++i)
        if (pixels[i] != '.') lines[pixels[i]].push_back(static_cast<int>(i));
    return lines;
}

// On 101 pixels, 11 positions lie exactly 10 apart. Both axes share one parameter info, so a
// change to it moves the lines of both.
struct Grid : testing::Test {
    Grid() {
        graphics.SetSize({101, 101});
        graphics.SetOriginColor(Red);
        graphics.SetColor(White);
        graphics.SetSubdivColor(Green);
        widget.GetXConfig().SetPositionsCount(11);
        widget.GetYConfig().SetPositionsCount(11);
    }
    CLines GetColumns() {
        graphics.SetShowXLines(true);
        graphics.SetShowYLines(false);
        // With the horizontal lines off, any single row crosses all the vertical ones; the middle
        // one is taken.
        return GetLines(Show(graphics)[50]);
    }
    CLines GetRows() {
        graphics.SetShowXLines(false);
        graphics.SetShowYLines(true);
        std::string pixels;
        for (const std::string& row : Show(graphics))
            pixels += row[50];
        return GetLines(pixels);
    }

    Objects::CParamInfo info = MakeAxis(0, 1);
    CGUIGrid widget{info, info};
    CGridGraphics& graphics = widget.GetGraphics();
};

TEST_F(Grid, MarksThePositionsFromTheOrigin) {
    EXPECT_EQ(GetColumns(), CLines({{'r', {0}}, {'w', {10, 20, 30, 40, 50, 60, 70, 80, 90, 100}}}));
    // Values grow upwards, so the origin at 0 is in the last row.
    EXPECT_EQ(GetRows(), CLines({{'r', {100}}, {'w', {0, 10, 20, 30, 40, 50, 60, 70, 80, 90}}}));

    CTestCurve curve(Identity, MakeAxis(0, 10, 5, EParamType::Integer));
    CGUICurveGridViewer viewer(curve);
    viewer.GetGraphics().SetSize({11, 3});
    viewer.GetGraphics().SetShowYLines(false);
    viewer.GetGraphics().SetColor(White);
    viewer.GetGraphics().SetOriginColor(Red);
    // Eleven integers on eleven pixels fill the row, and the default of 5 puts the origin line in
    // the middle.
    EXPECT_EQ(Show(viewer.GetGraphics())[0], "wwwwwrwwwww");
}

TEST_F(Grid, SubdividesTheEdges) {
    // Moves the lines to 45, 55, 65 and so on: the view begins half a position later.
    widget.GetXConfig().SetPositionsCount(21);
    widget.GetXConfig().SetZoom(2);
    widget.GetXConfig().SetOffset(0.55);
    info.SetDefault(0.55);
    graphics.SetXSubdivCount(4);
    const CLines columns = GetColumns();
    EXPECT_EQ(columns.at('r'), std::vector<int>({55}));
    EXPECT_EQ(columns.at('w'), std::vector<int>({5, 15, 25, 35, 45, 65, 75, 85, 95}));
    const std::vector<int>& green = columns.at('g');
    // Subdivisions must also fill the pieces before the first and behind the last full line, where
    // only one of the two neighbouring positions is in view.
    EXPECT_EQ(std::vector<int>(green.begin(), green.begin() + 5), std::vector<int>({0, 2, 4, 7, 9}));
    EXPECT_EQ(std::vector<int>(green.end() - 3, green.end()), std::vector<int>({93, 97, 99}));
}

TEST_F(Grid, HasALineForEachPixelOfAContinuousAxis) {
    widget.GetXConfig().SetPositionsCount(-1);
    // Each column has a line; the origin takes the one at 0, so 100 are left for the plain colour.
    EXPECT_EQ(GetColumns().at('w').size(), 100U);
    widget.GetXConfig().SetPositionsCount(1);
    EXPECT_EQ(GetColumns(), CLines({{'r', {0}}}));
    widget.GetYConfig().SetPositionsCount(1);
    EXPECT_EQ(GetRows(), CLines());
}

// What kept a host busy for ever.
TEST_F(Grid, AlwaysEnds) {
    graphics.SetXSubdivCount(std::numeric_limits<int>::max());
    // Lines closer than a pixel are cut down to one per pixel. They cover the lines of the
    // positions too, and only the origin stays visible.
    EXPECT_EQ(GetColumns().at('g').size(), 100U);
    graphics.SetXSubdivCount(0);
    widget.GetXConfig().SetPositionsCount(std::numeric_limits<int>::max());
    EXPECT_EQ(GetColumns().at('w').size(), 100U);
    // From far outside, where a step is too small to be added.
    graphics.SetXSubdivCount(std::numeric_limits<int>::max());
    widget.GetXConfig().SetOffset(0.5);
    for (const double zoom : {1e3, 1e9, 1e15, 1e20}) {
        widget.GetXConfig().SetZoom(zoom);
        // The picture is not compared: that the call returns is the check. At such zooms a step
        // added to the position may be lost in rounding, and a loop that waits for the position to
        // advance would not end.
        GetColumns();
    }
    graphics.SetXSubdivCount(0);
    widget.GetXConfig().SetZoom(1);

    // The logarithm of a default of 0 is infinite.
    info = MakeAxis(20, 20000);
    widget.GetXConfig().SetLogarithmic(true);
    widget.GetXConfig().SetPositionsCount(4);
    // Four positions on a logarithmic axis are still evenly spaced, a third of 100 pixels apart,
    // and the origin is held at the left edge.
    EXPECT_EQ(GetColumns(), CLines({{'r', {0}}, {'w', {33, 67, 100}}}));

    graphics.SetSize({1, 101});
    EXPECT_EQ(Show(graphics)[50], ".");
}

// Labels cannot be written down as letters, so the expected picture is drawn with the same font
// and text straight onto a surface and compared with the ruler's. This checks where texts are, not
// how they look.
struct Ruler : testing::Test {
    // The same texts, with their corners at these points.
    CRows DrawTexts(const std::vector<std::pair<int, Core::C2DPoint>>& texts) {
        // The canvas has the ruler's present size, so the ruler must be sized before this is
        // called.
        return Graphics::Draw(graphics.GetSize(), [&](Graphics::IDrawSurface& surface) {
            surface.SetColor(White);
            surface.SetTransparentTextBackground(true);
            surface.SetFont(Graphics::GetDefaultFontInterface());
            for (const auto& [value, corner] : texts)
                surface.DrawText(std::to_string(value).c_str(), corner);
        });
    }
    static int GetWidth(int value) {
        return Graphics::MeasureTextOnSurface(std::to_string(value).c_str(), {}, 0,
                                              &Graphics::GetDefaultFontInterface(), nullptr)
            .width;
    }
    void Prepare(int orientation, Core::C2DSize size) {
        graphics.SetOrientation(orientation);
        graphics.SetSize(size);
        graphics.SetTextColor(White);
        graphics.GetDataToText().SetTextTemplate("{value}");
        graphics.GetDataToText().SetValueFormat("%.0f");
        // Comes last: it replaces the height given by the size above.
        graphics.FitHeightToText();
    }

    Objects::CParamInfo info = MakeAxis(0, 4, 2, EParamType::Integer);
    CGUIRuler widget{info};
    CGUIRulerGraphics& graphics = widget.GetGraphics();
};

TEST_F(Ruler, WritesTheValuesAlongTheAxis) {
    Prepare(CGUIRulerGraphics::Horizontal, {201, 0});
    EXPECT_GT(graphics.GetSize().height, 5);
    graphics.SetCenteredLabels(false);
    EXPECT_EQ(Show(graphics),
              DrawTexts({{0, {0, 0}}, {1, {50, 0}}, {2, {100, 0}}, {3, {150, 0}}, {4, {200, 0}}}));
    graphics.SetCenteredLabels(true);
    graphics.SetMargin(10);
    std::vector<std::pair<int, Core::C2DPoint>> texts;
    for (int i = 0; i <= 4; ++i)
        texts.push_back({i, {10 + 45 * i - GetWidth(i) / 2, 0}});
    EXPECT_EQ(Show(graphics), DrawTexts(texts));
    widget.GetViewer().SetPositionsCount(1);
    EXPECT_EQ(Show(graphics), DrawTexts({}));
}

TEST_F(Ruler, WritesUpwardsAtTheRight) {
    Prepare(CGUIRulerGraphics::Vertical, {30, 0});
    // The height of a line of text has to be read before the ruler is stretched to 101 pixels.
    const int height = graphics.GetSize().height;
    graphics.SetSize({30, 101});
    std::vector<std::pair<int, Core::C2DPoint>> texts;
    for (int i = 0; i <= 4; ++i)
        texts.push_back({i, {29 - GetWidth(i), 101 - 25 * i - height / 2}});
    EXPECT_EQ(Show(graphics), DrawTexts(texts));
}

TEST_F(Ruler, AlwaysEnds) {
    Prepare(CGUIRulerGraphics::Horizontal, {50, 0});
    info = MakeAxis(20, 20000);
    widget.GetViewer().SetLogarithmic(true);
    // A few positions, a continuous axis and more positions than could be visited one by one: the
    // ruler must finish in each case and still write something.
    for (const int count : {4, -1, std::numeric_limits<int>::max()}) {
        widget.GetViewer().SetPositionsCount(count);
        EXPECT_NE(Show(graphics), DrawTexts({})) << count;
    }
}

TEST(XYCurvesGraph, DrawsThePathOfTwoCurves) {
    CTestCurve x(Identity), y([](double t) { return t < 0.5 ? 0 : 1; });
    CXYCurvesViewer widget(x, y);
    CXYCurvesGraphics& graphics = widget.GetGraphics();
    graphics.SetSize({5, 3});
    graphics.SetColor(White);
    graphics.SetPositionsCount(5);
    // Without a style set, the five samples are single points. The curve style below joins them,
    // which adds the pixel in the middle row.
    EXPECT_EQ(Show(graphics), CRows({"..www", ".....", "ww..."}));
    graphics.SetGraphStyle(CXYCurvesGraphics::Curve);
    EXPECT_EQ(Show(graphics), CRows({"..www", "..w..", "ww..."}));
    graphics.SetPositionsCount(2);
    // Two positions sample only t = 0 and t = 1, so the step between them becomes a plain
    // diagonal.
    EXPECT_EQ(Show(graphics), CRows({"....w", "..ww.", "ww..."}));
    graphics.SetPositionsCount(1);
    EXPECT_EQ(Show(graphics), CRows(3, "....."));
    graphics.SetPositionsCount(5);
    x.Set([](double t) { return t == 0.25 ? NaN : t; });
    // The missing sample takes away both strokes that touch it. The point at t = 0 has no
    // neighbour left to be joined with and disappears as well.
    EXPECT_EQ(Show(graphics), CRows({"..www", ".....", "....."}));

    // What a zoom hides lies on the axes of the values.
    widget.GetXViewer().GetYAxisConfig().SetZoom(3);
    EXPECT_EQ(graphics.GetXExtraPixels(), 10);
}

} // namespace
