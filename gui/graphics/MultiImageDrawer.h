#pragma once

#include "gui/graphics/2DGraphics.h"
#include "gui/graphics/ImageCatalog.h"

namespace Brisk::Graphics {

// Shows one image of a catalog, such as the one for a widget's state. The owner fills the catalog and then
// calls UpdateSize.
class CMultiImageDrawer : public C2DGraphicsBase {
public:
    CDynamicImageCatalog& GetCatalog() { return catalog_; }
    void SetImageIndex(int index) { SetAndInvalidate(imageIndex_, index); }
    int GetImageIndex() const { return imageIndex_; }
    Core::C2DSize GetMaxImageSize() const { return catalog_.GetMaxImageSize(); }
    void UpdateSize() { SetSize(GetMaxImageSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override { return catalog_.IsTransparent(imageIndex_); }

private:
    CDynamicImageCatalog catalog_;
    int imageIndex_ = 0;
};

// Shows one frame of a film strip, an image with frames of one size in a row or column. A catalog holds the
// strips, one for each state of a widget. The owner fills it, sets the frames and then calls UpdateSize.
class CMultiFilmStripDrawer : public C2DGraphicsBase {
public:
    CDynamicImageCatalog& GetCatalog() { return catalog_; }
    // At least 1.
    void SetFrameCount(int count);
    int GetFrameCount() const { return frameCount_; }
    // 0: from left to right, otherwise from top to bottom.
    void SetOrientation(unsigned orientation) { orientation_ = orientation; }
    // Draws nothing again when both states show the same strip.
    void SetImageIndex(int index);
    int GetImageIndex() const { return imageIndex_; }
    void SetFrame(int frame) { SetAndInvalidate(frame_, frame); }
    // Takes the size of a frame.
    void UpdateSize();

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override { return catalog_.IsTransparent(imageIndex_); }

private:
    Core::C2DVector GetFrameOffset() const;

    CDynamicImageCatalog catalog_;
    int frameCount_ = 1;
    unsigned orientation_ = 1;
    int imageIndex_ = 0;
    int frame_ = 0;
};

} // namespace Brisk::Graphics
