#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/LineDrawing.h"
#include "platform/win32/gui/graphics/DrawSurface.h"

namespace Brisk::Graphics {

// Draws on a memory context with one of our bitmaps. Windows knows no alpha when it fills or writes: with 32
// bits per pixel we add it.
class CBitmapSurface : public CDrawSurface {
public:
    explicit CBitmapSurface(HDC context);

    IBitmap* GetBitmap() const override { return &bitmap_; }
    NativeHandle ReleaseSystemContext() override;

    void FillRect(const Core::C2DRectangle& rectangle) override;
    void CopySurface(const IDrawSurface& surface, Core::C2DPoint source, Core::C2DPoint destination,
                     Core::C2DSize size) override;

protected:
    // What DIBSurface.h asks for.
    struct CPenArea {
        bool IsVisible(int x, int y) const {
            return !clipped || PtVisible(clipped, x - origin.x, y - origin.y);
        }

        Core::C2DPoint origin;
        CPixelBounds bounds;
        // Only when the clip is no rectangle.
        HDC clipped;
    };
    CPenArea GetPenArea() const;

    // Drawn on a scratch bitmap, whose levels say how much of the colour each pixel gets.
    void DrawInColor(const Core::C2DRectangle& area, const CDrawing& draw) override;
    HBITMAP GetAlphaBitmap() const override;

private:
    // In pixels of the bitmap.
    std::vector<Core::C2DRectangle> GetVisibleParts(Core::C2DRectangle area) const;
    // After Windows wrote there.
    void MakeOpaque(const Core::C2DRectangle& area) const;

    mutable CBitmapAdapter bitmap_;
    const bool hasAlpha_;
};

// Takes over the context. Null for one that has none of our bitmaps.
IAdaptedDrawSurface* CreateBitmapSurface(HDC context);

} // namespace Brisk::Graphics
