#pragma once

#include "core/system/PreciseCPUWatch.h"
#include "core/system/ThreadInvoker.h"
#include "gui/graphs/ColorMapGraphics.h"
#include "gui/widgets/ViewerWidget.h"

#include <vector>

namespace Brisk::DataModel::GUIWidgets {

// Shows how a curve changes, as a spectrogram does: each line of cells is the curve at one moment, its values
// as colours. The newest line is at the right or at the bottom.
class CGUICurveOverTimeColorMapDrawer : public CColorMapGraphics {
public:
    // How time runs. The curve's X axis takes the other way, from the bottom or from the left.
    enum EOrientation : uint32_t { Horizontal, Vertical };

    // The viewer outlives the drawer.
    explicit CGUICurveOverTimeColorMapDrawer(const Controls::ICurveViewer& viewer);

    // These two begin a new picture.
    void SetOrientation(uint32_t orientation);
    // From the oldest line to the newest.
    void SetDuration(int32_t milliseconds);
    // Keeps the picture; going on begins a new one.
    void SetPaused(bool paused);
    bool IsPaused() const { return !running_; }

    // Adds the lines that are due. Called some times a second.
    void OnTimer();
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

protected:
    // Milliseconds since the picture began.
    virtual double GetElapsedTime() const { return watch_.GetElapsedMs(); }

private:
    // The last two samples at one position of the curve.
    struct CHistory {
        double previous = 0;
        double latest = 0;
    };

    bool IsHorizontal() const { return orientation_ == Horizontal; }
    int GetLineCount() const { return IsHorizontal() ? grid_.width : grid_.height; }
    void Restart();
    template <class T>
    void SetAndRestart(T& member, T value);
    void UpdateGeometry();
    void Advance();
    // `age` 0 takes the latest samples, 1 the previous ones.
    void WriteLine(const CColorCells& cells, int line, double age) const;
    // Stretches lines of the ring over a part of the drawing, in pixels along the time.
    void DrawLines(Graphics::IDrawSurface& surface, int line, int count, int from, int length) const;

    const Controls::ICurveViewer& viewer_;
    uint32_t orientation_ = Horizontal;
    int32_t duration_ = 5000;
    bool running_ = true;
    System::CPreciseCPUWatch watch_;
    // The part of the elapsed time that has its lines.
    double consumedTime_ = 0;
    // The lines form a ring; this is the newest one, -1 before the first.
    int newestLine_ = -1;
    CCellAxis positions_;
    // Lines and positions as they lie in the bitmap.
    Core::C2DSize grid_;
    std::vector<CHistory> history_;
    Graphics::CDIBBitmap bitmap_;
};

class CGUICurveOverTimeColorMap
    : public TViewerWidget<Controls::CCurveViewer, CGUICurveOverTimeColorMapDrawer> {
public:
    // The timers run on the GUI thread and outlive the widget.
    CGUICurveOverTimeColorMap(System::ITimerProvider& timers, const Objects::IConstCaptureCurve& curve);
    ~CGUICurveOverTimeColorMap() override;

private:
    System::ITimerProvider& timers_;
    Core::TCommand<CGUICurveOverTimeColorMapDrawer> timerCommand_{&GetGraphics(),
                                                                  &CGUICurveOverTimeColorMapDrawer::OnTimer};
};

} // namespace Brisk::DataModel::GUIWidgets
