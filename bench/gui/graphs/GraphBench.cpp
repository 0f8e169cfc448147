// Graphs draw themselves 20 times a second, in every open editor of the host. Beside them, what they cannot
// do without: the values of the curve, and copying as many pixels.
#include "datamodel/CaptureValues.h"
#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphs/CurveGraph.h"
#include "gui/graphs/CurveOverTimeColorMap.h"
#include "gui/graphs/SurfaceColorMap.h"
#include "math/FunctionsLibrary.h"

#include <benchmark/benchmark.h>
#include <cstring>
#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::DataModel;
using namespace Brisk::DataModel::GUIWidgets;

constexpr Core::C2DSize CurveSize(1000, 200), MapSize(400, 300);

// Sets both upper limits to 1 before the function, since the square stays between 0 and 1 for x
// between 0 and 1.
struct CCurve : Objects::CCaptureCurve {
    CCurve() {
        GetInfo().GetXInfo().SetMax(1);
        GetInfo().GetYInfo().SetMax(1);
        SetValue(Math::FunctionsLibrary::GetSquare());
    }
};

template <class Drawer>
void Draw(benchmark::State& state, Drawer& drawer) {
    // The bitmap takes its size from the drawer, so callers have to set the size before they call
    // this. Creating the bitmap and the surface is not timed.
    const Graphics::CDIBBitmap bitmap(drawer.GetSize());
    const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap.CreateDrawSurface());
    for (auto _ : state)
        drawer.Draw(*surface, nullptr);
}

void EvaluateCurve(benchmark::State& state) {
    const CCurve curve;
    const Controls::CCurveViewer viewer(curve);
    for (auto _ : state)
        for (int i = 0; i < CurveSize.width; ++i)
            benchmark::DoNotOptimize(viewer.GetCurvePosition(i / 999.0, false));
}
BENCHMARK(EvaluateCurve)->Unit(benchmark::kMicrosecond);

void DrawCurve(benchmark::State& state) {
    const CCurve curve;
    CGUICurveViewer widget(curve);
    widget.SetSize(CurveSize);
    widget.GetGraphics().SetColor({255, 255, 255});
    // The two arguments of the benchmark arrive in the order of ArgNames: range(0) is "smooth" and
    // range(1) is "bars".
    widget.GetGraphics().SetAntiAlias(state.range(0) != 0);
    widget.GetGraphics().SetGraphStyle(static_cast<int>(state.range(1)));
    Draw(state, widget.GetGraphics());
}
// The product of the two lists registers four runs, one for each combination.
BENCHMARK(DrawCurve)
    ->ArgNames({"smooth", "bars"})
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->Unit(benchmark::kMicrosecond);

void CopyPixels(benchmark::State& state) {
    Graphics::CDIBBitmap source(MapSize), target(MapSize);
    for (auto _ : state) {
        // 400 by 300 pixels of four bytes are 480,000 bytes, as many as the two map benchmarks
        // below draw on.
        std::memcpy(target.GetBits(), source.GetBits(),
                    static_cast<size_t>(MapSize.width * MapSize.height) * 4);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyPixels)->Unit(benchmark::kMicrosecond);

void DrawSurfaceMap(benchmark::State& state) {
    Objects::CCaptureSurface surface;
    // The three upper limits are set before the widget is built on the surface.
    surface.GetInfo().GetXInfo().SetMax(1);
    surface.GetInfo().GetYInfo().SetMax(1);
    surface.GetInfo().GetZInfo().SetMax(1);
    CGUISurfaceColorMap widget(surface);
    widget.SetSize(MapSize);
    widget.GetGraphics().SetHighColor({255, 200, 0});
    Draw(state, widget.GetGraphics());
}
BENCHMARK(DrawSurfaceMap)->Unit(benchmark::kMicrosecond);

// Replaces the elapsed time with a field that the benchmark moves itself. The map then advances by
// the same step in each iteration, however long the drawing takes.
struct CSteadyMap : CGUICurveOverTimeColorMapDrawer {
    using CGUICurveOverTimeColorMapDrawer::CGUICurveOverTimeColorMapDrawer;
    double GetElapsedTime() const override { return time; }
    double time = 0;
};

// A tick of the timer and the drawing after it.
void AdvanceCurveMap(benchmark::State& state) {
    const CCurve curve;
    const Controls::CCurveViewer viewer(curve);
    CSteadyMap map(viewer);
    map.SetSize(MapSize);
    const Graphics::CDIBBitmap bitmap(MapSize);
    const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap.CreateDrawSurface());
    for (auto _ : state) {
        // The time moves first, so that OnTimer and Draw both work with the new value. Without the
        // step the time would stand still between iterations.
        map.time += 50;
        map.OnTimer();
        map.Draw(*surface, nullptr);
    }
}
BENCHMARK(AdvanceCurveMap)->Unit(benchmark::kMicrosecond);

} // namespace
