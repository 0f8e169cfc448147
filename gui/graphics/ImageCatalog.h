#pragma once

#include "core/Geometry.h"

#include <memory>
#include <vector>

namespace Brisk::Graphics {

class IBitmap;
class IDrawSurface;
class ISharedBitmap;
class ISharedImage;

// An image as drawers show it, with the grey mask that tells where it takes the mouse. Holds shares of both.
class CImageElement {
public:
    // Without a mask the whole image takes the mouse.
    CImageElement(const ISharedImage& image, const ISharedBitmap* mouseMask);
    virtual ~CImageElement();
    CImageElement(const CImageElement&) = delete;
    CImageElement& operator=(const CImageElement&) = delete;

    virtual void Draw(IDrawSurface& surface, Core::C2DPoint destination) const;
    // Draws what the source rectangle and the image share at the destination.
    virtual void DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source,
                          Core::C2DPoint destination) const = 0;
    virtual bool IsTransparent() const = 0;

    const ISharedImage& GetImage() const { return *image_; }
    // Null without one.
    const IBitmap* GetMouseMask() const;

protected:
    Core::C2DRectangle Clip(const Core::C2DRectangle& source) const;

private:
    std::unique_ptr<const ISharedImage> image_;
    std::unique_ptr<const ISharedBitmap> mouseMask_;
};

// Counts as opaque, whatever its pixels say.
class CNormalImageElement : public CImageElement {
public:
    using CImageElement::CImageElement;

    void DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source,
                  Core::C2DPoint destination) const override;
    bool IsTransparent() const override { return false; }
};

class CAlphaImageElement : public CImageElement {
public:
    CAlphaImageElement(const ISharedImage& image, const ISharedBitmap* mouseMask, int opacity)
        : CImageElement(image, mouseMask), opacity_(opacity) {}

    void DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source,
                  Core::C2DPoint destination) const override;
    bool IsTransparent() const override { return true; }

private:
    int opacity_;
};

// Numbered images, one for each state of a widget. Slots can be empty; an empty slot or one that does not
// exist draws nothing, is transparent, has size (0, 0) and is never hit.
class CImageCatalog {
public:
    explicit CImageCatalog(int count) : elements_(static_cast<size_t>(count)) {}

    int GetCount() const { return static_cast<int>(elements_.size()); }
    // The catalog takes shares; the caller keeps its own. A slot that does not exist is ignored.
    void SetImage(int index, const ISharedImage& image, const ISharedBitmap* mouseMask);
    void SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mouseMask, int opacity);

    void DrawImage(int index, IDrawSurface& surface, const Core::C2DRectangle& source,
                   Core::C2DPoint destination) const;
    // Whether the point takes the mouse when the image lies at the origin given: where the mask is lighter
    // than the threshold (0 black to 1 white).
    bool HitTest(int index, Core::C2DPoint point, Core::C2DPoint origin, float threshold) const;
    bool IsTransparent(int index) const;
    Core::C2DSize GetImageSize(int index) const;
    // The extents of the widest and of the highest image.
    Core::C2DSize GetMaxImageSize() const;
    // For filled slots only.
    const ISharedImage& GetImage(int index) const { return Find(index)->GetImage(); }
    bool HasSameImage(int a, int b) const;

protected:
    const CImageElement* Find(int index) const;

    std::vector<std::unique_ptr<CImageElement>> elements_;

private:
    void SetElement(int index, std::unique_ptr<CImageElement> element);
};

class CDynamicImageCatalog : public CImageCatalog {
public:
    explicit CDynamicImageCatalog(int count = 0) : CImageCatalog(count) {}

    void SetCount(int count);
};

// The threshold with which images take the mouse.
inline constexpr float MouseMaskThreshold = 0.2f;

} // namespace Brisk::Graphics
