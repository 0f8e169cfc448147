#include "gui/graphics/ImageGraphics.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Image.h"

#include <algorithm>

namespace Brisk::Graphics {

CImageGraphics::CImageGraphics() { catalog_.SetAlphaImage(0, CSharedImage(), nullptr, 255); }

void CImageGraphics::SetImage(const ISharedImage& image, const ISharedBitmap* mouseMask) {
    catalog_.SetImage(0, image, mouseMask);
    stretchedStale_ = true;
}

void CImageGraphics::SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mouseMask, int opacity) {
    catalog_.SetAlphaImage(0, image, mouseMask, opacity);
    stretchedStale_ = true;
}

void CImageGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawArea(region);
    switch (drawMode_) {
    case Stretch:
        UpdateStretchCache();
        // The opacity of the element does not apply, that of the pixels does.
        if (IsTransparent())
            surface.BlendBitmapPart(stretched_, area.origin, area.origin, area.size, 255);
        else
            surface.DrawBitmapPart(stretched_, area.origin, area.origin, area.size);
        break;
    case Repeat:
        DrawTiles(surface, area);
        break;
    default:
        catalog_.DrawImage(0, surface, area, area.origin);
    }
}

void CImageGraphics::DrawTiles(IDrawSurface& surface, const Core::C2DRectangle& area) const {
    const Core::C2DSize tile = GetImageSize();
    if (tile.width <= 0 || tile.height <= 0) return;
    const auto getStart = [](int position, int extent) { return (position % extent + extent) % extent; };
    const int right = static_cast<int>(area.GetRight());
    const int bottom = static_cast<int>(area.GetBottom());
    for (int y = area.origin.y; y < bottom;) {
        const int top = getStart(y, tile.height);
        const int height = std::min(bottom - y, tile.height - top);
        for (int x = area.origin.x; x < right;) {
            const int left = getStart(x, tile.width);
            const int width = std::min(right - x, tile.width - left);
            catalog_.DrawImage(0, surface, {left, top, width, height}, {x, y});
            x += width;
        }
        y += height;
    }
}

void CImageGraphics::UpdateStretchCache() {
    const Core::C2DSize size = GetSize();
    if (size != stretched_.GetSize()) {
        ResizeBitmap(stretched_, size);
        stretchedStale_ = true;
    }
    if (!stretchedStale_) return;
    stretchedStale_ = false;
    // Else the old image would show through the new one.
    stretched_.Clear();
    const std::unique_ptr<IDrawSurface> surface(stretched_.CreateDrawSurface());
    if (surface) surface->DrawImageScaled(catalog_.GetImage(0), {{0, 0}, GetImageSize()}, {{0, 0}, size});
}

bool CImageGraphics::HitTest(Core::C2DPoint point) const {
    if (drawMode_ == Stretch) return true;
    if (drawMode_ == Repeat) {
        const Core::C2DSize tile = GetImageSize();
        if (tile.width <= 0 || tile.height <= 0) return false;
        point = {point.x % tile.width, point.y % tile.height};
    }
    return catalog_.HitTest(0, point, {0, 0}, MouseMaskThreshold);
}

} // namespace Brisk::Graphics
