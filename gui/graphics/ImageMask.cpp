/*
 * Computes new pictures from the pixels of images: grey levels, alpha, or colours under a mask. An
 * image does not give access to its pixels, so it is first drawn into a bitmap of 32 bits, which
 * is then read row by row. Intermediate bitmaps are freed here, while results are released to the
 * caller.
 */
#include "gui/graphics/ImageMask.h"

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Image.h"
#include "gui/graphics/PixelFormat.h"

#include <algorithm>
#include <memory>

namespace Brisk::Graphics {

namespace {

using CColorFormat = CDIB32BGRIterator;

// The format must fit the depth of the bitmap, which is not checked here. A bitmap without bits
// gives an empty view, which the callers test for. The view is writable even for a constant
// bitmap, so only write through it to a bitmap created for the result.
template <class Format>
TPixels<Format> GetPixels(const IBitmap& bitmap) {
    const Core::C2DSize size = bitmap.GetSize();
    if (!bitmap.GetBits()) return {};
    return TPixels<Format>(const_cast<void*>(bitmap.GetBits()), size.width, size.height);
}

// A grey bitmap of what `getLevel` makes of the image's pixels.
template <class Function>
ISharedBitmap* CreateGreyBitmapOf(const IImage& image, Function getLevel) {
    const Core::C2DSize size = image.GetSize();
    const CDIBBitmap colors(size, 32);
    DrawImageIntoBitmap(image, colors, {0, 0});
    auto grey = std::make_unique<CDIBBitmap>(size, 8);
    const auto source = GetPixels<CColorFormat>(colors);
    const auto target = GetPixels<CDIB8MonoIterator>(*grey);
    // The new bitmap is freed on this path, and the caller gets null.
    if (!source || !target) return nullptr;
    for (int y = 0; y < size.height; ++y)
        std::transform(source.GetRow(y), source.GetRow(y) + size.width, target.GetRow(y), getLevel);
    return grey.release();
}

uint8_t GetLevel(uint32_t pixel) { return GetGreyLevel(CColorFormat::ToColor(pixel)); }

} // namespace

// When no surface can be created, the bitmap stays as it was.
void DrawImageIntoBitmap(const IImage& image, const IBitmap& bitmap, Core::C2DPoint destination) {
    const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    if (surface) surface->DrawImagePart(image, {0, 0}, destination, image.GetSize());
}

// Both bitmaps take the size of the image, as ApplyMaskToBitmap needs equal sizes. A larger mask
// is cut off. The result of that function is never null, so it is used without a check.
ISharedImage* CombineImageWithMask(const IImage& image, const IImage& mask) {
    const CDIBBitmap colors(image.GetSize(), 32);
    const CDIBBitmap levels(image.GetSize(), 32);
    DrawImageIntoBitmap(image, colors, {0, 0});
    DrawImageIntoBitmap(mask, levels, {0, 0});
    const std::unique_ptr<CDIBBitmap> combined(ApplyMaskToBitmap(colors, levels));
    return combined->CreateImage();
}

CDIBBitmap* ApplyMaskToBitmap(const IBitmap& image, const IBitmap& mask) {
    auto result = std::make_unique<CDIBBitmap>(image.GetSize(), 32);
    const auto target = GetPixels<CColorFormat>(*result);
    const auto colors = GetPixels<CColorFormat>(image);
    const auto levels = GetPixels<CColorFormat>(mask);
    // Without access to the pixels the caller still gets a bitmap, into which nothing was
    // combined.
    if (!target || !colors || !levels) return result.release();
    const auto combine = [](uint32_t color, uint32_t mask) {
        const int level = GetLevel(mask);
        const CRGBColor c = CColorFormat::ToColor(color);
        // The level replaces the image's own alpha, and the colours are multiplied by it: at level
        // 51, red 200 becomes 200 * 51 / 255 = 40.
        return CColorFormat::Pack(level, c.red * level / 255, c.green * level / 255, c.blue * level / 255);
    };
    for (int y = 0; y < target.GetHeight(); ++y)
        std::transform(colors.GetRow(y), colors.GetRow(y) + target.GetWidth(), levels.GetRow(y),
                       target.GetRow(y), combine);
    return result.release();
}

ISharedBitmap* CreateGreyBitmap(const IImage& image) { return CreateGreyBitmapOf(image, GetLevel); }

ISharedBitmap* CreateAlphaMaskBitmap(const IImage& image) {
    // Alpha is the top byte of a pixel: 0x80FF0000 gives 128.
    return CreateGreyBitmapOf(image, [](uint32_t pixel) { return static_cast<uint8_t>(pixel >> 24); });
}

} // namespace Brisk::Graphics
