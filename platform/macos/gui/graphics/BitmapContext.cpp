/*
 * Makes bitmaps as Core Graphics bitmap contexts, and further contexts and images that share their
 * pixels without a copy. Formats translates a depth into the system's terms, and a depth that it
 * lacks ends in null. Lifetimes hang on release callbacks: the first context frees its pixels,
 * while a context or image over them holds a reference to its source until it goes itself.
 * SystemBitmap offers the same through plain handles.
 */
#include "platform/macos/gui/graphics/BitmapContext.h"

#include "gui/graphics/PixelFormat.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/macos/Released.h"
#include "platform/macos/gui/graphics/BitmapSurface.h"

#include <dlfcn.h>

#include <cstdlib>

namespace Brisk::Graphics {

namespace {

// How the system wants to hear of each depth.
struct CContextFormat {
    int bitsPerPixel;
    size_t bitsPerComponent;
    // Each call gives a new reference, which the caller has to release.
    CGColorSpaceRef (*createColorSpace)();
    CGBitmapInfo info;
};

// At 16 bits, three components of 5 bits leave one bit that is skipped. At 32 bits the colours are
// premultiplied by alpha, and little endian order puts blue first in memory and alpha last.
constexpr CContextFormat Formats[] = {
    {8, 8, CGColorSpaceCreateDeviceGray, kCGImageAlphaNone},
    {16, 5, CGColorSpaceCreateDeviceRGB, kCGBitmapByteOrder16Little | kCGImageAlphaNoneSkipFirst},
    {32, 8, CGColorSpaceCreateDeviceRGB, kCGBitmapByteOrder32Little | kCGImageAlphaPremultipliedFirst},
};

// Depths 1 and 24 are not found here; CreateBitmapContext replaces them before it asks.
const CContextFormat* FindFormat(int bitsPerPixel) {
    for (const CContextFormat& format : Formats)
        if (format.bitsPerPixel == bitsPerPixel) return &format;
    return nullptr;
}

// The system calls `release` with `owner` and the pixels when the context goes. The pixels must
// hold as many rows as the height, each of GetRowBytes bytes.
CGContextRef CreateContext(void* pixels, Core::C2DSize size, const CContextFormat& format,
                           CGBitmapContextReleaseDataCallback release, void* owner) {
    const TReleased<CGColorSpaceRef> space(format.createColorSpace());
    return CGBitmapContextCreateWithData(pixels, static_cast<size_t>(size.width),
                                         static_cast<size_t>(size.height), format.bitsPerComponent,
                                         static_cast<size_t>(GetRowBytes(size.width, format.bitsPerPixel)),
                                         space.get(), format.info, release, owner);
}

CGContextRef MakeDrawable(CGContextRef context, int height) {
    if (!context) return nullptr;
    // Text has a matrix of its own. It is flipped as well, or the letters would stand on their
    // heads once y grows downwards.
    CGContextSetTextMatrix(context, CGAffineTransformMake(1, 0, 0, -1, 0, 0));
    // Moves the origin to the top and then turns the axis: at a height of 100, y 10 lands on 90 as
    // the system counts.
    CGContextTranslateCTM(context, 0, height);
    CGContextScaleCTM(context, 1, -1);
    return context;
}

} // namespace

// The depth of the result may differ from the one asked for: 1 becomes 8 and 24 becomes 32.
CGContextRef CreateBitmapContext(Core::C2DSize size, int bitsPerPixel) {
    // The system draws neither on single bits nor on packed colours.
    const CContextFormat* const format = FindFormat(bitsPerPixel == 1    ? 8
                                                    : bitsPerPixel == 24 ? 32
                                                                         : bitsPerPixel);
    const int64_t bytes = format ? GetPixelBytes(size.width, size.height, format->bitsPerPixel) : 0;
    if (bytes == 0) return nullptr;
    void* const pixels = std::calloc(static_cast<size_t>(bytes), 1);
    if (!pixels) return nullptr;
    const CGContextRef context = CreateContext(
        pixels, size, *format, [](void*, void* data) { std::free(data); }, nullptr);
    // Without a context nobody else holds the pixels.
    if (!context) std::free(pixels);
    return context;
}

CGContextRef CreateDrawableBitmapContext(Core::C2DSize size, int bitsPerPixel) {
    return MakeDrawable(CreateBitmapContext(size, bitsPerPixel), size.height);
}

// The new context retains `bitmap` through its release callback, so the pixels last even if the
// caller gives up the first one. Flipping the axis here leaves the state of the first context
// alone.
CGContextRef CreateContextOverBitmap(CGContextRef bitmap) {
    void* const pixels = GetBitmapContextData(bitmap);
    const CContextFormat* const format = FindFormat(GetBitmapContextBitsPerPixel(bitmap));
    if (!pixels || !format) return nullptr;
    const Core::C2DSize size = GetBitmapContextSize(bitmap);
    const CGContextRef context = CreateContext(
        pixels, size, *format, [](void* owner, void*) { CGContextRelease(ToContext(owner)); },
        CGContextRetain(bitmap));
    // Gives back the reference taken for the callback.
    if (!context) CGContextRelease(bitmap);
    return MakeDrawable(context, size.height);
}

Core::C2DSize GetBitmapContextSize(CGContextRef context) {
    if (!context) return {};
    return {static_cast<int>(CGBitmapContextGetWidth(context)),
            static_cast<int>(CGBitmapContextGetHeight(context))};
}

int GetBitmapContextBitsPerPixel(CGContextRef context) {
    return context ? static_cast<int>(CGBitmapContextGetBitsPerPixel(context)) : 0;
}

void* GetBitmapContextData(CGContextRef context) {
    // The system has this function but does not declare it. It complains about contexts that are no bitmaps,
    // such as a window's, when they are asked for pixels.
    using GetType = int (*)(CGContextRef);
    constexpr int Bitmap = 4;
    // Looked up once. If the system lacks the function, the test is skipped and the context is
    // asked for its pixels directly.
    static const auto getType = reinterpret_cast<GetType>(dlsym(RTLD_DEFAULT, "CGContextGetType"));
    if (!context || (getType && getType(context) != Bitmap)) return nullptr;
    return CGBitmapContextGetData(context);
}

CGImageRef CreateImageFromBitmapContext(CGContextRef context, void* owner, void (*release)(void* owner)) {
    // Carries both values through the single pointer that the data provider passes to its
    // callback.
    struct CHold {
        void* owner;
        void (*release)(void* owner);
    };
    void* const pixels = GetBitmapContextData(context);
    const CContextFormat* const format = FindFormat(GetBitmapContextBitsPerPixel(context));
    if (!pixels || !format) {
        // The owner was handed over with the call, so it is released on failure too.
        release(owner);
        return nullptr;
    }
    const Core::C2DSize size = GetBitmapContextSize(context);
    const auto width = static_cast<size_t>(size.width);
    const auto height = static_cast<size_t>(size.height);
    const auto rowBytes = static_cast<size_t>(GetRowBytes(size.width, format->bitsPerPixel));
    const TReleased<CGDataProviderRef> provider(CGDataProviderCreateWithData(
        new CHold{owner, release}, pixels, height * rowBytes, [](void* info, const void*, size_t) {
            // Frees the holder once the owner has been released, which happens when the last user
            // of the provider is gone.
            const std::unique_ptr<CHold> hold(static_cast<CHold*>(info));
            hold->release(hold->owner);
        }));
    const TReleased<CGColorSpaceRef> space(format->createColorSpace());
    // The image retains the provider and the colour space, so both local references can end here.
    return CGImageCreate(width, height, format->bitsPerComponent, static_cast<size_t>(format->bitsPerPixel),
                         rowBytes, space.get(), format->info, provider.get(), nullptr, true,
                         kCGRenderingIntentDefault);
}

CGImageRef CreateImageFromBitmapContext(CGContextRef context) {
    if (!context) return nullptr;
    // The context is its own owner: the image holds one reference more, and the caller may release
    // the context first.
    return CreateImageFromBitmapContext(context, CGContextRetain(context),
                                        [](void* owner) { CGContextRelease(ToContext(owner)); });
}

Core::C2DSize GetImageSize(CGImageRef image) {
    if (!image) return {};
    return {static_cast<int>(CGImageGetWidth(image)), static_cast<int>(CGImageGetHeight(image))};
}

namespace SystemBitmap {

NativeHandle Create(Core::C2DSize size, int bitsPerPixel) {
    return CreateDrawableBitmapContext(size, bitsPerPixel);
}

void Release(NativeHandle bitmap) {
    if (bitmap) CGContextRelease(ToContext(bitmap));
}

Core::C2DSize GetSize(NativeHandle bitmap) { return GetBitmapContextSize(ToContext(bitmap)); }
int GetBitsPerPixel(NativeHandle bitmap) { return GetBitmapContextBitsPerPixel(ToContext(bitmap)); }
void* GetPixels(NativeHandle bitmap) { return GetBitmapContextData(ToContext(bitmap)); }

// The surface draws through a second context, which keeps the pixels by a reference of its own and
// not by the shared pointer.
IDrawSurface* CreateDrawSurface(const std::shared_ptr<void>& bitmap) {
    return CreateBitmapSurface(CreateContextOverBitmap(ToContext(bitmap.get())));
}

NativeHandle CreateImage(const std::shared_ptr<void>& bitmap) {
    if (!bitmap) return nullptr;
    // The owner is a copy of the shared pointer on the heap, so the bitmap stays in use until the
    // image is released.
    return CreateImageFromBitmapContext(
        ToContext(bitmap.get()), new std::shared_ptr<void>(bitmap),
        [](void* owner) { delete static_cast<std::shared_ptr<void>*>(owner); });
}

} // namespace SystemBitmap

} // namespace Brisk::Graphics
