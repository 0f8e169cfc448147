/*
 * Keeps a spectrogram in a bitmap whose lines form a ring. The timer calls OnTimer, which fits the
 * bitmap to the drawing, lets Advance sample the curve and write the lines that are due, and asks
 * for a redraw; Draw then puts the two parts of the ring in order of time. The grid, the cells,
 * the bitmap and the history must agree in size, so UpdateGeometry changes them together and
 * begins a new picture.
 */
#include "gui/graphs/CurveOverTimeColorMap.h"

#include "gui/graphics/DrawSurface.h"

#include <cmath>

namespace Brisk::DataModel::GUIWidgets {

CGUICurveOverTimeColorMapDrawer::CGUICurveOverTimeColorMapDrawer(const Controls::ICurveViewer& viewer)
    // The picture changes with the time, not with the curve.
    : CColorMapGraphics(viewer.GetXAxisConfig(), viewer.GetYAxisConfig(), {},
                        {&viewer.GetZoomChangedEvent()}),
      viewer_(viewer) {
    Restart();
}

void CGUICurveOverTimeColorMapDrawer::Restart() {
    watch_.Restart();
    bitmap_.Clear();
    // Sized by positions_, which must therefore be set before. The samples begin at 0, so the
    // first lines lead up from there.
    history_.assign(static_cast<size_t>(positions_.cells), {});
    consumedTime_ = 0;
    newestLine_ = -1;
}

template <class T>
void CGUICurveOverTimeColorMapDrawer::SetAndRestart(T& member, T value) {
    if (member == value) return;
    member = value;
    Restart();
    Invalidate();
}

void CGUICurveOverTimeColorMapDrawer::SetOrientation(uint32_t orientation) {
    SetAndRestart(orientation_, orientation);
}

void CGUICurveOverTimeColorMapDrawer::SetDuration(int32_t milliseconds) {
    SetAndRestart(duration_, milliseconds);
}

void CGUICurveOverTimeColorMapDrawer::SetPaused(bool paused) {
    if (paused == IsPaused()) return;
    running_ = !paused;
    // The watch runs on during a pause, which would otherwise count as time that is due.
    if (running_) Restart();
}

void CGUICurveOverTimeColorMapDrawer::UpdateGeometry() {
    const Core::C2DSize size = GetSize();
    const int lineCount = GetSampleCount(IsHorizontal() ? size.width : size.height);
    const int length = IsHorizontal() ? size.height : size.width;
    const CCellAxis positions(viewer_.GetXAxisConfig(), length, GetSampleCount(length));
    const Core::C2DSize grid = IsHorizontal() ? Core::C2DSize(lineCount, positions.pixels)
                                              : Core::C2DSize(positions.pixels, lineCount);
    // The cells can change while the grid stays: with 100 pixels, an axis that goes from 5
    // positions to 6 still has 100 pixels in the bitmap.
    if (grid == grid_ && positions.cells == positions_.cells) return;
    grid_ = grid;
    positions_ = positions;
    ResizeBitmap(bitmap_, grid);
    Restart();
}

void CGUICurveOverTimeColorMapDrawer::OnTimer() {
    if (IsPaused()) return;
    UpdateGeometry();
    // Advance divides by the positions less one and by the time per line, neither of which may be
    // 0.
    if (GetLineCount() < 2 || positions_.cells < 2 || duration_ < 1) return;
    Advance();
    Invalidate();
}

void CGUICurveOverTimeColorMapDrawer::WriteLine(const CColorCells& cells, int line, double age) const {
    const int last = positions_.pixels - 1;
    for (int i = 0; i <= last; ++i) {
        const CHistory& samples = history_[static_cast<size_t>(positions_.GetCell(i))];
        // Between the two samples: from 0.2 before to 0.8 now, an age of 0.25 gives 0.65.
        const double value = samples.latest + (samples.previous - samples.latest) * age;
        (IsHorizontal() ? cells.At(line, last - i) : cells.At(i, line)) = GetCellColor(GetGradient(), value);
    }
}

void CGUICurveOverTimeColorMapDrawer::Advance() {
    const int lineCount = GetLineCount();
    // From here on Draw shows the bitmap, even if no line is due yet.
    newestLine_ = std::max(newestLine_, 0);
    const double timePerLine = static_cast<double>(duration_) / lineCount;
    // To the nearest line, so the consumed time may run ahead by up to half a line. With 5000 ms
    // for 250 lines a line takes 20 ms: after 50 ms 3 lines are due and 60 ms are consumed, after
    // 100 ms 2 more.
    const double due = std::floor((GetElapsedTime() - consumedTime_) / timePerLine + 0.5);
    if (!(due >= 1)) return;
    // What is not a whole line yet stays for the next time.
    consumedTime_ += due * timePerLine;
    const CColorCells cells = GetColorCells(bitmap_);
    if (!cells) return;

    const double step = 1.0 / (positions_.cells - 1);
    double position = 0;
    for (CHistory& samples : history_) {
        samples = {samples.latest, viewer_.GetCurvePosition(position, true)};
        position += step;
    }
    // Wrapped as a double, because after a long pause between calls the sum may not fit into an
    // int.
    newestLine_ = static_cast<int>(std::fmod(newestLine_ + due, lineCount));
    // Lines that were missed lead from the last sampled one to the new one. After a long pause the ring has
    // no room for all of them.
    const int written = static_cast<int>(std::min<double>(due, lineCount));
    for (int i = 0; i < written; ++i)
        WriteLine(cells, (newestLine_ - i + lineCount) % lineCount, i / due);
}

void CGUICurveOverTimeColorMapDrawer::DrawLines(Graphics::IDrawSurface& surface, int line, int count,
                                                int from, int length) const {
    const Core::C2DSize size = GetSize();
    if (IsHorizontal())
        surface.DrawBitmapScaled(bitmap_, {line, 0, count, grid_.height}, {from, 0, length, size.height});
    else
        surface.DrawBitmapScaled(bitmap_, {0, line, grid_.width, count}, {0, from, size.width, length});
}

void CGUICurveOverTimeColorMapDrawer::Draw(Graphics::IDrawSurface& surface,
                                           const Graphics::ISimple2DRegion*) {
    UpdateGeometry();
    // Also after a change of size, which has just emptied the picture.
    if (newestLine_ == -1) return;
    const int length = IsHorizontal() ? GetSize().width : GetSize().height;
    const int newer = newestLine_ + 1;
    const int older = GetLineCount() - newer;
    const int newerLength = Round(newer * (static_cast<double>(length) / GetLineCount()));
    DrawLines(surface, 0, newer, length - newerLength, newerLength);
    if (older > 0) DrawLines(surface, newer, older, 0, length - newerLength);
}

CGUICurveOverTimeColorMap::CGUICurveOverTimeColorMap(System::ITimerProvider& timers,
                                                     const Objects::IConstCaptureCurve& curve)
    : TViewerWidget(curve), timers_(timers) {
    constexpr int Interval = 50;
    timers_.StartTimer(Interval, &timerCommand_);
}

// The command points to the drawer inside this widget, so the timer must stop before either is
// destroyed.
CGUICurveOverTimeColorMap::~CGUICurveOverTimeColorMap() { timers_.StopTimer(&timerCommand_, false); }

} // namespace Brisk::DataModel::GUIWidgets
