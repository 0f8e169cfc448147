#pragma once

#include "gui/graphics/2DGraphics.h"
#include "gui/graphics/Bitmap.h"
#include "gui/graphics/ImageCatalog.h"

namespace Brisk::Graphics {

// Draws one image, which is empty at first.
class CImageGraphics : public C2DGraphicsBase {
public:
    // How the image fills the drawing: once from the top left corner, side by side, or scaled.
    enum EDrawMode : unsigned { Normal, Repeat, Stretch };

    CImageGraphics();

    // Neither resizes nor invalidates: the owner does. The drawer takes shares.
    void SetImage(const ISharedImage& image, const ISharedBitmap* mouseMask);
    void SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mouseMask, int opacity);
    // An EDrawMode; other values draw as Normal.
    void SetDrawMode(unsigned mode);
    Core::C2DSize GetImageSize() const { return catalog_.GetImageSize(0); }
    void FitSizeToImage() { SetSize(GetImageSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override { return catalog_.IsTransparent(0); }

private:
    // Covers the area with tiles that start at the origin: their parts, and where these lie.
    template <class DrawTile>
    static void ForEachTile(const Core::C2DRectangle& area, Core::C2DSize tile, DrawTile&& draw);
    void DrawTiles(IDrawSurface& surface, const Core::C2DRectangle& area);
    void DrawPrepared(IDrawSurface& surface, const Core::C2DRectangle& source,
                      Core::C2DPoint destination) const;
    void UpdatePrepared(Core::C2DSize size);

    CImageCatalog catalog_{1};
    unsigned drawMode_ = Normal;
    // The image as it is drawn: stretched, or several side by side.
    CDIBBitmap prepared_;
    bool preparedStale_ = false;
};

} // namespace Brisk::Graphics
