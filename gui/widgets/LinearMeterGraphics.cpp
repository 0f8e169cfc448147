/*
 * Lays out, draws and hit-tests a bar and its thumb. GetMeasures collects sizes, margins and
 * centres, and GetBarOrigin and GetThumbOrigin turn them into the two top left corners that
 * drawing, hit tests and invalidation share. OnPositionChanged copies the viewer's position into
 * the bar, and the thumb takes its place from that copy. Coordinates are computed in 64 bits and
 * narrowed at the end, so extreme margins do not overflow on the way.
 */
#include "gui/widgets/LinearMeterGraphics.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/widgets/ParamGesture.h"

#include <algorithm>

namespace Brisk::DataModel::GUIWidgets {

namespace {

// Centres and margins come from skin files and may be anything.
Core::C2DPoint MakePoint(int64_t x, int64_t y) {
    // Leaves room for further 32-bit additions: a coordinate of 3000000000 becomes 16777216.
    constexpr int64_t Far = 1 << 24;
    return {static_cast<int32_t>(std::clamp(x, -Far, Far)), static_cast<int32_t>(std::clamp(y, -Far, Far))};
}

Core::C2DVector FromOrigin(Core::C2DPoint point) { return point - Core::C2DPoint(); }

void DrawAt(Graphics::IDrawSurface& surface, Core::C2DPoint origin, Graphics::I2DDrawer& drawer) {
    surface.OffsetOrigin(FromOrigin(origin));
    drawer.Draw(surface, nullptr);
    surface.OffsetOrigin(-FromOrigin(origin));
}

bool HitTestAt(Core::C2DPoint point, Core::C2DPoint origin, const Graphics::I2DDrawer& drawer) {
    return drawer.HitTest(point + -FromOrigin(origin));
}

} // namespace

Core::C2DSize CMultiBitmapLinearDrawer::GetMaxImageSize() const {
    const Core::C2DSize unlit = unlit_.GetMaxImageSize();
    const Core::C2DSize lit = lit_.GetMaxImageSize();
    return {std::max(unlit.width, lit.width), std::max(unlit.height, lit.height)};
}

int64_t CMultiBitmapLinearDrawer::GetCourse() const {
    const Core::C2DSize size = GetSize();
    // Zero or negative when the margins cover the whole bar, so callers must be ready for that.
    return int64_t{horizontal_ ? size.width : size.height} - marginBefore_ - marginAfter_;
}

void CMultiBitmapLinearDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    const int64_t length = horizontal_ ? size.width : size.height;
    const int64_t start = marginBefore_;
    const int64_t end = length - marginAfter_;
    // A bar of 100 with two margins of 10 has a course of 80. At position 0.25, reached is 10 + 20
    // = 30: when not reversed, 0 to 30 is lit and 30 to 100 is unlit, the end cap included, as the
    // position is not 1.
    const int64_t reached = start + static_cast<int64_t>(static_cast<float>(GetCourse()) * position_ + 0.5);

    // From the start of the bar to its end.
    const struct {
        int64_t from;
        int64_t to;
        bool lit;
    } pieces[] = {{0, start, position_ != 0},
                  {start, reached, true},
                  {reached, end, false},
                  {end, length, position_ == 1}};
    for (const auto& piece : pieces) {
        // Margins may be negative or longer than the bar, so the pieces are cut to its length.
        const auto from = static_cast<int32_t>(std::clamp<int64_t>(piece.from, 0, length));
        const auto to = static_cast<int32_t>(std::clamp<int64_t>(piece.to, 0, length));
        if (from >= to) continue;
        // Vertical pieces count from the bottom but y from the top: in a height of 100, the piece
        // from 10 to 30 covers y 70 to 90.
        const Core::C2DRectangle area = horizontal_
                                            ? Core::C2DRectangle(from, 0, to - from, size.height)
                                            : Core::C2DRectangle(0, size.height - to, size.width, to - from);
        (piece.lit != reversed_ ? lit_ : unlit_).DrawImage(imageIndex_, surface, area, area.origin);
    }
}

bool CMultiBitmapLinearDrawer::HitTest(Core::C2DPoint point) const {
    const Core::C2DSize size = unlit_.GetImageSize(imageIndex_);
    const bool lit = horizontal_
                         ? point.x < Round(static_cast<float>(size.width) * position_)
                         : point.y >= size.height - Round(static_cast<float>(size.height) * position_);
    return (lit ? lit_ : unlit_).HitTest(imageIndex_, point, {}, Graphics::MouseMaskThreshold);
}

CLinearMeterGraphicsBase::CLinearMeterGraphicsBase(const Controls::IParamViewer& viewer, int stateCount)
    : viewer_(viewer) {
    bar_.GetUnlitCatalog().SetCount(stateCount);
    bar_.GetLitCatalog().SetCount(stateCount);
    thumb_.GetCatalog().SetCount(stateCount);
    // The listeners report only later changes, so the present position is fetched here.
    OnPositionChanged();
}

CLinearMeterSize CLinearMeterGraphicsBase::GetMeasures() const {
    CLinearMeterSize measures;
    measures.trackCentre = barCentre_;
    measures.thumbCentre = thumbCentre_;
    measures.track = bar_.GetSize();
    measures.thumb = thumb_.GetMaxImageSize();
    measures.marginBefore = bar_.GetMarginBefore();
    measures.marginAfter = bar_.GetMarginAfter();
    measures.horizontal = bar_.IsHorizontal();
    return measures;
}

// At the left or top end of its way, the thumb's centre lies one margin inside the bar; a thumb
// that sticks out further pushes the bar inwards. Across the bar, the two centres are lined up.
// Horizontally, a thumb centre of (8, 10), a bar centre y of 4 and a margin of 3 give (5, 6).
Core::C2DPoint CLinearMeterGraphicsBase::GetBarOrigin() const {
    const CLinearMeterSize measures = GetMeasures();
    const Core::C2DPoint bar = measures.GetTrackCentre();
    const Core::C2DPoint thumb = measures.GetThumbCentre();
    const bool horizontal = bar_.IsHorizontal();
    const int64_t x = int64_t{thumb.x} - (horizontal ? bar_.GetMarginBefore() : bar.x);
    const int64_t y = int64_t{thumb.y} - (horizontal ? bar.y : bar_.GetMarginAfter());
    return MakePoint(std::max<int64_t>(0, x), std::max<int64_t>(0, y));
}

// With the numbers of GetBarOrigin and a course of 81 pixels, position 0 gives x = 5 - 8 + 3 = 0
// and position 1 gives 80. Vertically 1 - position is used, as the bar fills towards the top.
Core::C2DPoint CLinearMeterGraphicsBase::GetThumbOrigin() const {
    const CLinearMeterSize measures = GetMeasures();
    const Core::C2DPoint bar = measures.GetTrackCentre();
    const Core::C2DPoint thumb = measures.GetThumbCentre();
    const Core::C2DPoint origin = GetBarOrigin();
    // From the first pixel of the course to the last.
    const auto course = static_cast<float>(bar_.GetCourse() - 1);
    const float position = bar_.GetPosition();
    if (bar_.IsHorizontal())
        return MakePoint(int64_t{origin.x} - thumb.x + bar_.GetMarginBefore() + Round(course * position),
                         std::max<int64_t>(0, int64_t{bar.y} - thumb.y));
    return MakePoint(std::max<int64_t>(0, int64_t{bar.x} - thumb.x),
                     int64_t{origin.y} - thumb.y + bar_.GetMarginAfter() + Round(course * (1 - position)));
}

void CLinearMeterGraphicsBase::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    DrawAt(surface, GetBarOrigin(), bar_);
    DrawAt(surface, GetThumbOrigin(), thumb_);
}

bool CLinearMeterGraphicsBase::HitTest(Core::C2DPoint point) const {
    return HitTestAt(point, GetBarOrigin(), bar_) || IsThumbAt(point);
}

bool CLinearMeterGraphicsBase::IsThumbAt(Core::C2DPoint point) const {
    return HitTestAt(point, GetThumbOrigin(), thumb_);
}

bool CLinearMeterGraphicsBase::IsTransparent() const {
    const Core::C2DSize whole = ComputeSize();
    const Core::C2DSize bar = bar_.GetSize();
    // A thumb that reaches beyond the bar leaves strips that neither image paints, so even opaque
    // images make a transparent whole.
    return bar_.IsTransparent() || whole.width > bar.width || whole.height > bar.height;
}

void CLinearMeterGraphicsBase::SetSize(Core::C2DSize size) {
    C2DGraphicsBase::SetSize(size);
    bar_.SetSize(GetMeasures().ComputeTrackSize(size));
}

void CLinearMeterGraphicsBase::InvalidateBar() { invalidateEvent_.Notify({GetBarOrigin(), bar_.GetSize()}); }

void CLinearMeterGraphicsBase::InvalidateThumb() {
    invalidateEvent_.Notify({GetThumbOrigin(), thumb_.GetMaxImageSize()});
}

void CLinearMeterGraphicsBase::OnPositionChanged() {
    // GetThumbOrigin reads the bar's position, so this marks the old place and the call after
    // SetPosition the new one. Without it, parts of the old thumb outside the bar would not be
    // repainted.
    InvalidateThumb();
    bar_.SetPosition(static_cast<float>(viewer_.GetPosition()));
    bar_.SetReversed(viewer_.IsReverse());
    InvalidateThumb();
    InvalidateBar();
}

// Nothing moves here, so one invalidation of the thumb is enough, unlike in OnPositionChanged.
void CLinearMeterGraphicsBase::SetImageIndex(int index) {
    bar_.SetImageIndex(index);
    thumb_.SetImageIndex(index);
    InvalidateThumb();
    InvalidateBar();
}

} // namespace Brisk::DataModel::GUIWidgets
