/*
 * Turns the graph tags of a skin into widgets; the table at the end pairs each tag with its
 * creator and the id attributes that go with it. A creator makes its widget on a fallback object
 * of the model, binds it by the id attributes, reads the axis configuration and the look, and ends
 * in AddSkinWidget, mostly by way of AddGraph or AddZoomedGraph. The creators do not stop at a bad
 * attribute: ok carries the outcome of configurations and published values to the return value,
 * and the widget is handed over all the same.
 */
#include "gui/graphs/ColorScale.h"
#include "gui/graphs/CurveGraph.h"
#include "gui/graphs/CurveOverTimeColorMap.h"
#include "gui/graphs/Grid.h"
#include "gui/graphs/Ruler.h"
#include "gui/graphs/SurfaceColorMap.h"
#include "gui/graphs/XYCurvesGraph.h"
#include "skin/ui/ControlAttributes.h"
#include "skin/ui/SkinUIElementsHandler.h"
#include "skin/ui/UIElements.h"

// Graphs of curves and surfaces, and the scales and grids around them. None of them changes what it shows.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Attributes = Containers::IConstNamedAttributes;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using DataModel::TCaptureValueWrapper;
using DataModel::Objects::EParamType;

// The result is a position in this list and goes to the drawers as their pen style, so the order
// of the names matters. "dash_dot", for example, gives 3.
int ReadPenStyle(const Attributes& attributes, const char* name) {
    static constexpr const char* Styles[] = {"solid", "dash", "dot", "dash_dot", "dash_dot_dot"};
    for (int i = 0; i < 5; ++i)
        if (AttributeEquals(attributes, name, Styles[i])) return i;
    // A value that matches no name is drawn solid, without a message.
    return 0;
}

// Callers change the drawer only when this is true, so any other value leaves the orientation that
// the drawer was made with.
bool IsVertical(const Attributes& attributes) {
    return AttributeEquals(attributes, "orientation", "vertical");
}

// Smoothing is on unless it is refused: a misspelt value leaves it on.
bool ReadAntiAlias(const Attributes& attributes) {
    return !AttributeEquals(attributes, "anti_alias", "false");
}

// Last step for graphs whose size comes from the attributes alone. The drawer gets the size before
// the widget is handed over, and the same size goes to the skin with its follow flags. RULER does
// not come here, because it can take its size from its text.
template <class Widget>
bool AddGraph(CSkinUIElementsHandler& ui, Widget* widget, const Attributes& attributes) {
    const CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    widget->GetGraphics().SetSize(size.size);
    return ui.AddSkinWidget(widget, attributes, false, size);
}

// Also tells the skin by how much the zoomed axes are longer than the drawing.
template <class Widget>
bool AddZoomedGraph(CSkinUIElementsHandler& ui, Widget* widget, const Attributes& attributes) {
    CZoomedGraphics& drawer = widget->GetGraphics();
    // Each Publish stands before "&& ok", so the second value is still published when the first
    // one failed.
    bool ok = true;
    for (const auto& [name, get] : {std::pair("x_extra_pixels", &CZoomedGraphics::GetXExtraPixels),
                                    std::pair("y_extra_pixels", &CZoomedGraphics::GetYExtraPixels)})
        ok = ui.Publish(attributes, {name, EParamType::Integer, 0, Unlimited}, [&, get = get] {
            // The value reads the drawer by its address and is given the drawer's change events,
            // so it can follow later zooming. The copy "get = get" is there because a C++17 lambda
            // cannot capture a structured binding directly.
            return new DataModel::TConstCaptureValueWrapper(&drawer, get, &drawer.GetChangeEvents());
        }) && ok;
    // The call comes before "&& ok" on purpose. The other way round a failed publish would skip
    // it, and a widget made with new would reach nobody.
    return AddGraph(ui, widget, attributes) && ok;
}

// Assigns ok outright, so callers may leave it uninitialised but must combine later results with
// it and not overwrite it. The caller must pass the returned pointer on to AddGraph or
// AddZoomedGraph.
template <class Widget>
Widget* CreateCurveWidget(CSkinUIElementsHandler& ui, const Attributes& attributes, bool& ok) {
    // The constructor needs a curve before the id attribute has been looked at; the fallback fills
    // that place.
    auto* const widget = new Widget(ui.GetModel().GetFallbackCurve());
    ui.BindConstCurve(widget->GetViewer(), attributes);
    ok = ui.ReadCurveViewerConfig(widget->GetViewer(), attributes);
    return widget;
}

// Same contract as CreateCurveWidget, for widgets that need only the description of a parameter
// and not its value.
template <class Widget>
Widget* CreateParamInfoWidget(CSkinUIElementsHandler& ui, const Attributes& attributes, bool& ok) {
    auto* const widget = new Widget(ui.GetModel().GetFallbackParam().GetInfo());
    ui.BindParamInfo(widget->GetViewer(), attributes);
    ok = ui.ReadViewerConfig(widget->GetViewer(), attributes);
    return widget;
}

// The axis decides which attributes are read: a vertical ruler looks at "v_margin" and
// "text_v_align", a horizontal one at "h_margin" and "text_h_align". The margin argument is used
// when the attribute is missing.
bool ReadLabels(CSkinUIElementsHandler& ui, CGUIRulerGraphics& drawer, const Attributes& attributes,
                bool isVertical, int margin) {
    drawer.SetTextColor(
        CSkinUIElementsHandler::ReadColor(attributes, "color", ui.GetElementState().textColor));
    drawer.SetMargin(GetIntAttribute(attributes, isVertical ? "v_margin" : "h_margin", margin));
    drawer.SetCenteredLabels(
        AttributeEquals(attributes, isVertical ? "text_v_align" : "text_h_align", "center"));
    drawer.SetFont(*ui.GetElementState().font);
    return ui.GetModelFactory().ReadValueFormat(drawer.GetDataToText(), attributes);
}

// The steps depend on each other: the labels set the font, the font gives the fitted height, and
// only then can the drawer be asked for the size that the attributes left open.
bool BeginRuler(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    bool ok;
    auto* const ruler = CreateParamInfoWidget<CGUIRuler>(ui, attributes, ok);
    CGUIRulerGraphics& drawer = ruler->GetGraphics();
    const bool isVertical = IsVertical(attributes);
    if (isVertical) drawer.SetOrientation(CGUIRulerGraphics::Vertical);
    // The plain "margin" is the default for the one of the axis. A horizontal ruler with margin 5
    // and h_margin 3 gets 3, with margin 5 alone it gets 5, and with neither it gets 0.
    ReadLabels(ui, drawer, attributes, isVertical, GetIntAttribute(attributes, "margin", 0));
    drawer.FitHeightToText();

    CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
    // Only a dimension that follows is replaced by that of the drawer; a given one stays as it is.
    if (size.followsWidth) size.size.width = drawer.GetSize().width;
    if (size.followsHeight) size.size.height = drawer.GetSize().height;
    // The height is settled now, either given or fitted to the text, so the skin is told that it
    // no longer follows. The flag of the width is passed on unchanged.
    size.followsHeight = false;
    drawer.SetSize(size.size);
    return ui.AddSkinWidget(ruler, attributes, false, size) && ok;
}

// The ruler class already fixes the axis, so it is a template argument and "orientation" is not
// read. Nor is the plain "margin": the default here is 0.
template <class Ruler, bool IsVertical>
bool BeginCurveRuler(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    bool ok;
    auto* const ruler = CreateCurveWidget<Ruler>(ui, attributes, ok);
    ReadLabels(ui, ruler->GetGraphics(), attributes, IsVertical, 0);
    return AddGraph(ui, ruler, attributes) && ok;
}

// Shared by the colour scale and the colour maps, so that the same attributes give both the same
// colours and a scale can be matched to its map. Without "high_color" the upper end is white.
template <class Drawer>
void ReadValueColors(Drawer& drawer, const Attributes& attributes) {
    drawer.SetLowColor(CSkinUIElementsHandler::ReadColor(attributes, "low_color", {}));
    drawer.SetHighColor(CSkinUIElementsHandler::ReadColor(attributes, "high_color", {255, 255, 255}));
    if (IsVertical(attributes)) drawer.SetOrientation(Drawer::Vertical);
}

// Uses AddGraph and not AddZoomedGraph, so a colour scale publishes no extra pixels.
bool BeginColorScale(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    bool ok;
    auto* const scale = CreateParamInfoWidget<CGUIColorScaleViewer>(ui, attributes, ok);
    ReadValueColors(scale->GetGraphics(), attributes);
    return AddGraph(ui, scale, attributes) && ok;
}

// Colours fall back in a chain: subdivisions take "color", and "color" takes the text colour. The
// origin skips the middle step. With only "color" set to red, lines and subdivisions are red while
// the origin keeps the text colour. Pen styles have no such chain; each is solid by itself.
void ReadGridLines(CSkinUIElementsHandler& ui, CGridGraphics& grid, const Attributes& attributes) {
    const Graphics::CRGBColor textColor = ui.GetElementState().textColor;
    const Graphics::CRGBColor color = CSkinUIElementsHandler::ReadColor(attributes, "color", textColor);
    grid.SetOriginColor(CSkinUIElementsHandler::ReadColor(attributes, "origin_color", textColor));
    grid.SetOriginPenStyle(ReadPenStyle(attributes, "origin_pen_style"));
    grid.SetColor(color);
    grid.SetPenStyle(ReadPenStyle(attributes, "pen_style"));
    grid.SetSubdivColor(CSkinUIElementsHandler::ReadColor(attributes, "subdiv_color", color));
    grid.SetSubdivPenStyle(ReadPenStyle(attributes, "subdiv_pen_style"));
    grid.SetXSubdivCount(GetIntAttribute(attributes, "x_subdiv_count", 0));
    grid.SetYSubdivCount(GetIntAttribute(attributes, "y_subdiv_count", 0));
}

// Either axis may be left out. Both start on the same fallback information, since the constructor
// wants one for each.
bool BeginGrid(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    const auto& fallback = ui.GetModel().GetFallbackParam().GetInfo();
    auto* const grid = new CGUIGrid(fallback, fallback);
    bool ok = true;
    // Returns whether the axis is connected, not whether its attributes were good; faults go into
    // ok. The two must stay apart, because a missing axis is no error.
    const auto readAxis = [&](const char* prefix, DataModel::Controls::CParamViewerConfig& axis) {
        // The prefix makes the name, so "x_" looks for "x_param_info_id". Without it the rest of
        // that axis is not read at all.
        if (!attributes.GetValue((std::string(prefix) + "param_info_id").c_str())) return false;
        ui.BindParamInfo(axis, attributes, prefix);
        ok = ui.ReadViewerConfig(axis, attributes, prefix) && ok;
        return true;
    };
    const bool hasX = readAxis("x_", grid->GetXConfig());
    const bool hasY = readAxis("y_", grid->GetYConfig());
    // An unconnected axis still has the fallback information; its lines would show divisions that
    // belong to nothing in the skin.
    if (!hasX) grid->GetGraphics().SetShowXLines(false);
    if (!hasY) grid->GetGraphics().SetShowYLines(false);
    // Only a warning: ok is untouched, and the grid is added with neither set of lines.
    if (!hasX && !hasY)
        ui.GetModelFactory().Warn("GRID, not connected to any parameter information (x or y)");
    ReadGridLines(ui, grid->GetGraphics(), attributes);
    return AddZoomedGraph(ui, grid, attributes) && ok;
}

// One curve supplies both axes, so no direction has to be hidden as in BeginGrid.
bool BeginCurveGrid(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    bool ok;
    auto* const grid = CreateCurveWidget<CGUICurveGridViewer>(ui, attributes, ok);
    ReadGridLines(ui, grid->GetGraphics(), attributes);
    return AddZoomedGraph(ui, grid, attributes) && ok;
}

// The attribute sets the starting value before the same property is published, where 0 is Off and
// 1 is On. The result is that of the publishing alone.
template <class Drawer>
bool ReadLine(CSkinUIElementsHandler& ui, Drawer& drawer, const Attributes& attributes) {
    drawer.SetColor(CSkinUIElementsHandler::ReadColor(attributes, "color", ui.GetElementState().textColor));
    drawer.SetPenStyle(ReadPenStyle(attributes, "pen_style"));
    drawer.SetAntiAlias(ReadAntiAlias(attributes));
    return ui.Publish(attributes, {"anti_alias", EParamType::Boolean, 0, 1, "Off;On"}, [&] {
        return new TCaptureValueWrapper(&drawer, &Drawer::IsAntiAlias, &Drawer::SetAntiAlias);
    });
}

bool BeginCurveGraph(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    bool ok;
    auto* const graph = CreateCurveWidget<CGUICurveViewer>(ui, attributes, ok);
    CCurveGraphics& drawer = graph->GetGraphics();
    // Any other style keeps the one the drawer starts with.
    if (AttributeEquals(attributes, "graph_style", "bargraph")) drawer.SetGraphStyle(CCurveGraphics::Bars);
    drawer.SetSampleRate(Containers::GetFloatAttribute(attributes, "sample_rate", 1));
    ok = ReadLine(ui, drawer, attributes) && ok;
    return AddZoomedGraph(ui, graph, attributes) && ok;
}

// Two curves are bound, one for each coordinate. The ids use the prefixes "x_" and "y_", but the
// viewer settings use "x_curve." and "y_curve.".
bool BeginXYCurvesGraph(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    const auto& fallback = ui.GetModel().GetFallbackCurve();
    auto* const graph = new CXYCurvesViewer(fallback, fallback);
    ui.BindConstCurve(graph->GetXViewer(), attributes, "x_");
    ui.BindConstCurve(graph->GetYViewer(), attributes, "y_");
    bool ok = ui.ReadCurveViewerConfig(graph->GetXViewer(), attributes, "x_curve.");
    ok = ui.ReadCurveViewerConfig(graph->GetYViewer(), attributes, "y_curve.") && ok;

    CXYCurvesGraphics& drawer = graph->GetGraphics();
    if (AttributeEquals(attributes, "graph_style", "curve")) drawer.SetGraphStyle(CXYCurvesGraphics::Curve);
    drawer.SetPositionsCount(GetIntAttribute(attributes, "positions_count", 1024));
    ok = ReadLine(ui, drawer, attributes) && ok;
    // The value is the number of the style, so the names must stay in the order of the drawer's
    // constants: 0 for dots, 1 for a curve.
    ok = ui.Publish(attributes, {"graph_style", EParamType::Integer, 0, 1, "Dots;Curve"}, [&] {
        return new TCaptureValueWrapper(&drawer, &CXYCurvesGraphics::GetGraphStyle,
                                        &CXYCurvesGraphics::SetGraphStyle);
    }) && ok;
    ok = ui.Publish(attributes, {"positions_count", EParamType::Integer, 0, Unlimited}, [&] {
        return new TCaptureValueWrapper(&drawer, &CXYCurvesGraphics::GetPositionsCount,
                                        &CXYCurvesGraphics::SetPositionsCount);
    }) && ok;
    return AddZoomedGraph(ui, graph, attributes) && ok;
}

// Unlike ReadLine it publishes nothing: smoothing of a map is fixed by the skin file.
template <class Drawer>
void ReadColorMap(Drawer& drawer, const Attributes& attributes) {
    ReadValueColors(drawer, attributes);
    drawer.SetAntiAlias(ReadAntiAlias(attributes));
    drawer.SetSampleRate(Containers::GetFloatAttribute(attributes, "sample_rate", 1));
}

bool BeginCurveOverTimeColorMap(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    using CDrawer = CGUICurveOverTimeColorMapDrawer;
    ISkinModel& model = ui.GetModel();
    // The model must have a timer provider by now, as the pointer is dereferenced unchecked.
    auto* const map = new CGUICurveOverTimeColorMap(*model.GetTimerProvider(), model.GetFallbackCurve());
    ui.BindConstCurve(map->GetViewer(), attributes);
    // The X axis is the time.
    bool ok = ui.ReadViewerConfig(map->GetViewer().GetXAxisConfig(), attributes, "y_");
    // The axes move up by one letter: the curve's own X is configured with "y_", and its values,
    // shown as colours, with "z_".
    ok = ui.ReadViewerConfig(map->GetViewer().GetYAxisConfig(), attributes, "z_") && ok;

    CDrawer& drawer = map->GetGraphics();
    ReadColorMap(drawer, attributes);
    // Five seconds of history unless the skin says otherwise.
    drawer.SetDuration(GetIntAttribute(attributes, "duration_ms", 5000));
    drawer.SetPaused(AttributeEquals(attributes, "paused", "true"));
    ok = ui.Publish(attributes, {"paused", EParamType::Boolean, 0, 1, "running;paused"}, [&] {
        return new TCaptureValueWrapper(&drawer, &CDrawer::IsPaused, &CDrawer::SetPaused);
    }) && ok;
    return AddZoomedGraph(ui, map, attributes) && ok;
}

bool BeginSurfaceColorMap(CSkinUIElementsHandler& ui, const Attributes& attributes) {
    auto* const map = new CGUISurfaceColorMap(ui.GetModel().GetFallbackSurface());
    ui.BindConstSurface(map->GetViewer(), attributes);
    const bool ok = ui.ReadSurfaceViewerConfig(map->GetViewer(), attributes);
    ReadColorMap(map->GetGraphics(), attributes);
    return AddZoomedGraph(ui, map, attributes) && ok;
}

// Nothing refers to this object again; its constructor does the work during static initialisation.
// Several id attributes are separated by semicolons. The two curve scales share one function and
// differ only in its template arguments.
const CUIElements elements{{"RULER", BeginRuler, "param_info_id"},
                           {"COLOR_SCALE", BeginColorScale, "param_info_id"},
                           {"GRID", BeginGrid, "x_param_info_id;y_param_info_id;z_param_info_id"},
                           {"CURVE_GRAPH", BeginCurveGraph, "curve_id"},
                           {"XY_CURVES_GRAPH", BeginXYCurvesGraph, "x_curve_id;y_curve_id"},
                           {"CURVE_GRID", BeginCurveGrid, "curve_id"},
                           {"CURVE_XSCALE", BeginCurveRuler<CGUIXCurveRuler, false>, "curve_id"},
                           {"CURVE_YSCALE", BeginCurveRuler<CGUIYCurveRuler, true>, "curve_id"},
                           {"CURVE_OVER_TIME_COLOR_MAP", BeginCurveOverTimeColorMap, "curve_id"},
                           {"SURFACE_COLORMAP_2DPLOT", BeginSurfaceColorMap, "surface_id"}};

} // namespace
} // namespace Brisk::AppEngine
