// A large skin drawn whole, as after each change of its size, beside copying as many pixels. Meters and
// curves repaint 20 times a second, in every open editor of the host.
#include "core/Value.h"
#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Font.h"
#include "gui/graphics/Image.h"
#include "gui/graphics/ImageGraphics.h"
#include "gui/graphics/MultiImageDrawer.h"
#include "gui/graphics/TextDrawer.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <cstring>
#include <deque>
#include <memory>
#include <vector>

namespace {

using namespace Brisk;
using namespace Brisk::Graphics;

constexpr Core::C2DSize SkinSize(1000, 700);

// Every second pixel column is half transparent.
std::unique_ptr<ISharedImage> MakeImage(Core::C2DSize size, bool alpha) {
    // The pixels are written as 32-bit values straight into the bitmap's memory. As i runs through
    // all rows, odd i means odd columns only while the width is even, as 1000 and 60 are; an odd
    // width would give a chequered pattern. The addition belongs to the opaque case alone and
    // raises the lowest byte from 0x40 to at most 0x7F, so nothing carries into the next colour.
    CDIBBitmap bitmap(size);
    auto* const pixels = static_cast<uint32_t*>(bitmap.GetBits());
    for (int i = 0; i < size.width * size.height; ++i)
        pixels[i] = alpha && i % 2 ? 0x80402010 : 0xFF404040 + static_cast<uint32_t>(i % 64);
    return std::unique_ptr<ISharedImage>(bitmap.CreateImage());
}

// Draws what `place` puts at 10 times 10 places.
template <class Draw>
void ForEachPlace(IDrawSurface& surface, Draw draw) {
    for (int i = 0; i < 100; ++i) {
        // Integer division gives the row: i = 37 lands at (700, 210). The last place is (900,
        // 630), so cells of 100 by 70 cover the skin exactly.
        const Core::C2DVector place(i % 10 * 100, i / 10 * 70);
        surface.OffsetOrigin(place);
        draw(i);
        // Offsets add up, so each one is taken back before the next place is set.
        surface.OffsetOrigin(-place);
    }
}

void CopyPixels(benchmark::State& state) {
    CDIBBitmap source(SkinSize), target(SkinSize);
    // 700,000 pixels of four bytes are 2,800,000 bytes per copy.
    const size_t size = static_cast<size_t>(SkinSize.width * SkinSize.height) * 4;
    for (auto _ : state) {
        std::memcpy(target.GetBits(), source.GetBits(), size);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyPixels)->Unit(benchmark::kMicrosecond);

void DrawBackground(benchmark::State& state) {
    CImageGraphics background;
    background.SetImage(*MakeImage(SkinSize, false), nullptr);
    background.FitSizeToImage();
    const CDIBBitmap target(SkinSize);
    const std::unique_ptr<IDrawSurface> surface(target.CreateDrawSurface());
    for (auto _ : state)
        background.Draw(*surface, nullptr);
}
BENCHMARK(DrawBackground)->Unit(benchmark::kMicrosecond);

void DrawKnobs(benchmark::State& state) {
    CMultiFilmStripDrawer knob;
    knob.GetCatalog().SetCount(1);
    // The strip holds 64 frames of 60 by 60 pixels one above the other, 3840 pixels high. The
    // frame count set below has to match this height.
    knob.GetCatalog().SetAlphaImage(0, *MakeImage({60, 60 * 64}, true), nullptr, 255);
    knob.SetFrameCount(64);
    knob.UpdateSize();
    const CDIBBitmap target(SkinSize);
    const std::unique_ptr<IDrawSurface> surface(target.CreateDrawSurface());
    for (auto _ : state)
        ForEachPlace(*surface, [&](int i) {
            // The 100 places show frames 0 to 63 and then 0 to 35, so neighbouring knobs differ.
            knob.SetFrame(i % 64);
            knob.Draw(*surface, nullptr);
        });
}
BENCHMARK(DrawKnobs)->Unit(benchmark::kMicrosecond);

void DrawTexts(benchmark::State& state) {
    Core::TValue<const char*> text("Vocal gain +3.5 dB");
    CTextDrawer drawer(text);
    drawer.SetTransparentBackground(true);
    drawer.SetFittingMode(static_cast<int>(state.range(0)));
    // The size is fixed at 70 by 20, which stays within one cell of ForEachPlace, so the texts do
    // not overlap.
    drawer.SetAutoSize(false);
    drawer.SetSize({70, 20});
    const CDIBBitmap target(SkinSize);
    const std::unique_ptr<IDrawSurface> surface(target.CreateDrawSurface());
    for (auto _ : state)
        ForEachPlace(*surface, [&](int) { drawer.Draw(*surface, nullptr); });
}
BENCHMARK(DrawTexts)->Arg(CTextDrawer::None)->Arg(CTextDrawer::Ellipsis)->Unit(benchmark::kMicrosecond);

void SetTexts(benchmark::State& state) {
    Core::TValue<const char*> text("");
    CTextDrawer drawer(text);
    // The two texts alternate, and a pass ends with the one that the next does not begin with, so
    // all 100 calls change the value.
    for (auto _ : state)
        for (int i = 0; i < 100; ++i)
            text.SetValue(i % 2 ? "-12.5 dB" : "+3.0 dB");
}
BENCHMARK(SetTexts)->Unit(benchmark::kMicrosecond);

void DrawCurves(benchmark::State& state) {
    std::vector<Core::C2DFloatPoint> points;
    for (int x = 0; x < 1000; ++x)
        points.emplace_back(static_cast<float>(x), 350 + 300 * std::sin(static_cast<float>(x) * 0.02f));
    const CDIBBitmap target(SkinSize);
    const std::unique_ptr<IDrawSurface> surface(target.CreateDrawSurface());
    surface->SetColor({255, 255, 255});
    for (auto _ : state)
        for (int i = 0; i < 10; ++i)
            surface->DrawPolyline(points.data(), static_cast<int>(points.size()));
}
BENCHMARK(DrawCurves)->Unit(benchmark::kMicrosecond);

} // namespace
