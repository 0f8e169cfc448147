/*
 * Draws one image, kept in slot 0 of a catalog, once, in tiles or stretched. Stretched images and
 * small tiles are first drawn into a bitmap that is kept from one Draw to the next. The setters
 * only mark this bitmap as stale; UpdatePrepared rebuilds it at the next draw that needs it, or
 * when another size is asked for.
 */
#include "gui/graphics/ImageGraphics.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Image.h"

#include <algorithm>
#include <utility>

namespace Brisk::Graphics {

// Fills the slot with an empty image, since GetImage must not be called on an empty slot. As an
// alpha image it makes the drawer transparent from the start.
CImageGraphics::CImageGraphics() { catalog_.SetAlphaImage(0, CSharedImage(), nullptr, 255); }

void CImageGraphics::SetImage(const ISharedImage& image, const ISharedBitmap* mouseMask) {
    catalog_.SetImage(0, image, mouseMask);
    preparedStale_ = true;
}

void CImageGraphics::SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mouseMask, int opacity) {
    catalog_.SetAlphaImage(0, image, mouseMask, opacity);
    preparedStale_ = true;
}

void CImageGraphics::SetDrawMode(unsigned mode) {
    // A stretched image and a block of tiles may have the same size, so the size check in
    // UpdatePrepared would not notice the change.
    preparedStale_ = true;
    SetAndInvalidate(drawMode_, mode);
}

void CImageGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawArea(region);
    switch (drawMode_) {
    case Stretch:
        // Prepared at the full size and not at that of the area, so that the area serves as source
        // and destination alike.
        UpdatePrepared(GetSize());
        DrawPrepared(surface, area, area.origin);
        break;
    case Repeat:
        DrawTiles(surface, area);
        break;
    default:
        catalog_.DrawImage(0, surface, area, area.origin);
    }
}

// The grid is fixed at coordinate 0, not at the area, so areas drawn separately fit together. With
// tiles 64 wide, an area from 70 to 150 gets 58 pixels from column 6 of the tile at 70, then 22
// from column 0 at 128. Both extents of the tile must be above 0, or the remainder divides by zero
// and the loops cannot advance.
template <class DrawTile>
void CImageGraphics::ForEachTile(const Core::C2DRectangle& area, Core::C2DSize tile, DrawTile&& draw) {
    // The remainder of a negative number is negative or zero in C++; the second step lifts it: -10
    // with an extent of 64 gives -10, then 54.
    const auto getStart = [](int position, int extent) { return (position % extent + extent) % extent; };
    const int right = static_cast<int>(area.GetRight());
    const int bottom = static_cast<int>(area.GetBottom());
    for (int y = area.origin.y; y < bottom;) {
        const int top = getStart(y, tile.height);
        const int height = std::min(bottom - y, tile.height - top);
        for (int x = area.origin.x; x < right;) {
            const int left = getStart(x, tile.width);
            const int width = std::min(right - x, tile.width - left);
            draw(Core::C2DRectangle(left, top, width, height), Core::C2DPoint(x, y));
            x += width;
        }
        y += height;
    }
}

void CImageGraphics::DrawTiles(IDrawSurface& surface, const Core::C2DRectangle& area) {
    const Core::C2DSize tile = GetImageSize();
    if (tile.width <= 0 || tile.height <= 0) return;
    // Each call costs more than the pixels of a small image, so several of them make a larger tile.
    constexpr int MinTile = 64;
    // The smallest whole multiple that reaches 64: 20 becomes 20 * (83 / 20) = 80, while 64 and
    // 100 stay as they are.
    const auto enlarge = [](int extent) { return extent * ((MinTile + extent - 1) / extent); };
    const Core::C2DSize block(enlarge(tile.width), enlarge(tile.height));
    if (block == tile)
        return ForEachTile(area, tile, [&](const Core::C2DRectangle& source, Core::C2DPoint destination) {
            catalog_.DrawImage(0, surface, source, destination);
        });
    UpdatePrepared(block);
    ForEachTile(area, block, [&](const Core::C2DRectangle& source, Core::C2DPoint destination) {
        DrawPrepared(surface, source, destination);
    });
}

void CImageGraphics::DrawPrepared(IDrawSurface& surface, const Core::C2DRectangle& source,
                                  Core::C2DPoint destination) const {
    // Blends with 255 because a block of tiles already took on the element's opacity when it was
    // filled; a second time would make it fainter.
    if (IsTransparent())
        surface.BlendBitmapPart(prepared_, source.origin, destination, source.size, 255);
    else
        surface.DrawBitmapPart(prepared_, source.origin, destination, source.size);
}

void CImageGraphics::UpdatePrepared(Core::C2DSize size) {
    if (size != prepared_.GetSize()) {
        ResizeBitmap(prepared_, size);
        preparedStale_ = true;
    }
    if (!std::exchange(preparedStale_, false)) return;
    // Else the old image would show through the new one.
    prepared_.Clear();
    const std::unique_ptr<IDrawSurface> surface(prepared_.CreateDrawSurface());
    if (!surface) return;
    // The opacity of the element does not apply to a stretched image, that of the pixels does.
    if (drawMode_ == Stretch)
        return surface->DrawImageScaled(catalog_.GetImage(0), {{0, 0}, GetImageSize()}, {{0, 0}, size});
    // Reached from DrawTiles alone, whose block is a whole multiple of an image with positive
    // extents. The block therefore ends on full tiles and repeats without a seam.
    ForEachTile({{0, 0}, size}, GetImageSize(),
                [&](const Core::C2DRectangle& source, Core::C2DPoint destination) {
                    catalog_.DrawImage(0, *surface, source, destination);
                });
}

bool CImageGraphics::HitTest(Core::C2DPoint point) const {
    if (drawMode_ == Stretch) return true;
    if (drawMode_ == Repeat) {
        const Core::C2DSize tile = GetImageSize();
        if (tile.width <= 0 || tile.height <= 0) return false;
        // Folds the point back into the first tile, as the mask covers one image only: x = 70 with
        // tiles 20 wide tests column 10.
        point = {point.x % tile.width, point.y % tile.height};
    }
    return catalog_.HitTest(0, point, {0, 0}, MouseMaskThreshold);
}

} // namespace Brisk::Graphics
