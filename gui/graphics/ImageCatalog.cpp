/*
 * Keeps images in numbered slots and draws, measures and hit-tests them by number. Setting an
 * image wraps shares of it and of its mask in an element, whose class decides whether its pixels
 * are copied or blended. Lookups go through Find, which gives null for an empty slot as for a
 * number out of range, so the methods here need a single check for both.
 */
#include "gui/graphics/ImageCatalog.h"

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Image.h"
#include "gui/graphics/PixelFormat.h"

#include <algorithm>

namespace Brisk::Graphics {

CImageElement::CImageElement(const ISharedImage& image, const ISharedBitmap* mouseMask)
    : image_(image.Share()), mouseMask_(mouseMask ? mouseMask->Share() : nullptr) {}

// Defined here because the header only declares the image and bitmap types, while deleting them
// needs their full definitions.
CImageElement::~CImageElement() = default;

const IBitmap* CImageElement::GetMouseMask() const { return mouseMask_.get(); }

void CImageElement::Draw(IDrawSurface& surface, Core::C2DPoint destination) const {
    DrawPart(surface, {{0, 0}, image_->GetSize()}, destination);
}

// Cuts the source to the image, so that no draw call asks for pixels outside it. DrawPart puts the
// top left corner of the remaining part at the destination.
Core::C2DRectangle CImageElement::Clip(const Core::C2DRectangle& source) const {
    return Core::C2DRectangle({0, 0}, image_->GetSize()).Intersection(source);
}

void CNormalImageElement::DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source,
                                   Core::C2DPoint destination) const {
    const Core::C2DRectangle part = Clip(source);
    surface.DrawImagePart(GetImage(), part.origin, destination, part.size);
}

void CAlphaImageElement::DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source,
                                  Core::C2DPoint destination) const {
    const Core::C2DRectangle part = Clip(source);
    surface.BlendImagePart(GetImage(), part.origin, destination, part.size, opacity_);
}

const CImageElement* CImageCatalog::Find(int index) const {
    return index >= 0 && index < GetCount() ? elements_[static_cast<size_t>(index)].get() : nullptr;
}

// The former element is destroyed and gives up its shares. When the index is out of range, the new
// element is destroyed on return instead.
void CImageCatalog::SetElement(int index, std::unique_ptr<CImageElement> element) {
    if (index >= 0 && index < GetCount()) elements_[static_cast<size_t>(index)] = std::move(element);
}

void CImageCatalog::SetImage(int index, const ISharedImage& image, const ISharedBitmap* mouseMask) {
    SetElement(index, std::make_unique<CNormalImageElement>(image, mouseMask));
}

void CImageCatalog::SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mouseMask,
                                  int opacity) {
    SetElement(index, std::make_unique<CAlphaImageElement>(image, mouseMask, opacity));
}

void CImageCatalog::DrawImage(int index, IDrawSurface& surface, const Core::C2DRectangle& source,
                              Core::C2DPoint destination) const {
    if (const CImageElement* const element = Find(index)) element->DrawPart(surface, source, destination);
}

bool CImageCatalog::HitTest(int index, Core::C2DPoint point, Core::C2DPoint origin, float threshold) const {
    const CImageElement* const element = Find(index);
    if (!element) return false;
    // The difference of two points is an offset; adding it to the zero point gives a position
    // within the image.
    const Core::C2DPoint position = Core::C2DPoint() + (point - origin);
    const IBitmap* const mask = element->GetMouseMask();
    // With a mask, its size and not that of the image bounds the area that takes the mouse. The
    // check against it must come before the pixel is read.
    const Core::C2DSize size = mask ? mask->GetSize() : element->GetImage().GetSize();
    if (!Core::C2DRectangle({0, 0}, size).Contains(position)) return false;
    // Single precision: a level of 51 lies just above the threshold of 0.2.
    return !mask ||
           static_cast<float>(GetGreyLevel(GetBitmapPixel(*mask, position))) * 0.003921569f > threshold;
}

bool CImageCatalog::IsTransparent(int index) const {
    const CImageElement* const element = Find(index);
    return !element || element->IsTransparent();
}

Core::C2DSize CImageCatalog::GetImageSize(int index) const {
    const CImageElement* const element = Find(index);
    return element ? element->GetImage().GetSize() : Core::C2DSize();
}

// Width and height may come from different images: 10 x 40 and 30 x 5 give 30 x 40. Empty slots
// add nothing.
Core::C2DSize CImageCatalog::GetMaxImageSize() const {
    Core::C2DSize max;
    for (int i = 0; i < GetCount(); ++i) {
        const Core::C2DSize size = GetImageSize(i);
        max = {std::max(max.width, size.width), std::max(max.height, size.height)};
    }
    return max;
}

// Compares the system handles, so two shares of one picture are the same and equal pixels in two
// pictures are not. Two empty images do not count as the same.
bool CImageCatalog::HasSameImage(int a, int b) const {
    const CImageElement* const first = Find(a);
    const CImageElement* const second = Find(b);
    if (!first || !second) return false;
    const NativeHandle image = first->GetImage().GetSystemImage();
    return image && image == second->GetImage().GetSystemImage();
}

// Shrinking destroys the elements beyond the new count, growing adds empty slots, and a negative
// count leaves none.
void CDynamicImageCatalog::SetCount(int count) { elements_.resize(static_cast<size_t>(std::max(count, 0))); }

} // namespace Brisk::Graphics
