#include "gui/graphics/MultiImageDrawer.h"

#include <algorithm>

namespace Brisk::Graphics {

void CMultiImageDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawArea(region);
    catalog_.DrawImage(imageIndex_, surface, area, area.origin);
}

bool CMultiImageDrawer::HitTest(Core::C2DPoint point) const {
    return catalog_.HitTest(imageIndex_, point, {0, 0}, MouseMaskThreshold);
}

void CMultiFilmStripDrawer::SetFrameCount(int count) { frameCount_ = std::max(count, 1); }

void CMultiFilmStripDrawer::SetImageIndex(int index) {
    if (index == imageIndex_) return;
    const bool same = catalog_.HasSameImage(index, imageIndex_);
    imageIndex_ = index;
    if (!same) Invalidate();
}

void CMultiFilmStripDrawer::UpdateSize() {
    Core::C2DSize size = catalog_.GetMaxImageSize();
    (orientation_ ? size.height : size.width) /= frameCount_;
    SetSize(size);
}

Core::C2DVector CMultiFilmStripDrawer::GetFrameOffset() const {
    const Core::C2DSize strip = catalog_.GetImageSize(imageIndex_);
    const auto getStart = [&](int64_t extent) { return static_cast<int32_t>(extent * frame_ / frameCount_); };
    return orientation_ ? Core::C2DVector(0, getStart(strip.height))
                        : Core::C2DVector(getStart(strip.width), 0);
}

void CMultiFilmStripDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawArea(region);
    catalog_.DrawImage(imageIndex_, surface, {area.origin + GetFrameOffset(), area.size}, area.origin);
}

bool CMultiFilmStripDrawer::HitTest(Core::C2DPoint point) const {
    return catalog_.HitTest(imageIndex_, point + GetFrameOffset(), {0, 0}, MouseMaskThreshold);
}

} // namespace Brisk::Graphics
