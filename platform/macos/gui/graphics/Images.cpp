/*
 * Loads pictures with ImageIO and answers questions about their size and depth. A handle is a
 * plain CGImageRef, and the caller of LoadFile owns one reference, to be given back through
 * Release.
 */
#include "gui/graphics/SystemGraphics.h"
#include "platform/macos/Released.h"
#include "platform/macos/gui/graphics/BitmapContext.h"

#include <cstring>

namespace Brisk::Graphics::SystemImage {

void Release(NativeHandle image) {
    if (image) CGImageRelease(ToImage(image));
}

Core::C2DSize GetSize(NativeHandle image) { return GetImageSize(ToImage(image)); }

int GetBitsPerPixel(NativeHandle image) {
    return image ? static_cast<int>(CGImageGetBitsPerPixel(ToImage(image))) : 0;
}

NativeHandle LoadFile(const char* path, bool& hasAlpha) {
    hasAlpha = false;
    if (!path || !*path) return nullptr;
    const TReleased<CFURLRef> url(CFURLCreateFromFileSystemRepresentation(
        nullptr, reinterpret_cast<const uint8_t*>(path), static_cast<CFIndex>(std::strlen(path)), false));
    if (!url) return nullptr;
    const TReleased<CGImageSourceRef> source(CGImageSourceCreateWithURL(url.get(), nullptr));
    if (!source) return nullptr;
    TReleased<CGImageRef> image(CGImageSourceCreateImageAtIndex(source.get(), 0, nullptr));
    // A file that could not be decoded counts as 0 bits, so it leaves below as null, with hasAlpha
    // false.
    const int bitsPerPixel = GetBitsPerPixel(image.get());
    // Judged by the depth in the file, before any conversion: a picture of 24 bits reports false
    // although it is redrawn in a context of 32.
    hasAlpha = bitsPerPixel == 32;
    if (bitsPerPixel != 24) return image.release();
    // Packed colours would be converted at each drawing.
    const Core::C2DSize size = GetImageSize(image.get());
    const TReleased<CGContextRef> context(CreateBitmapContext(size, 32));
    // Without a context the packed picture is still usable, only slower to draw.
    if (!context) return image.release();
    CGContextDrawImage(context.get(), CGRectMake(0, 0, size.width, size.height), image.get());
    return CreateImageFromBitmapContext(context.get());
}

} // namespace Brisk::Graphics::SystemImage
