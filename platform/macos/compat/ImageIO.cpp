/*
 * Reads an image file with stb_image and hands its pixels to a CGImage. A source merely retains
 * the URL; the file is opened when the image is asked for. The size is checked before decoding,
 * and the pixel memory then belongs to a data provider that frees it.
 */
#include "platform/macos/compat/FoundationObjects.h"
#include "platform/macos/compat/GraphicsObjects.h"

#include <ImageIO/ImageIO.h>

#define STBI_FAILURE_USERMSG
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

// A small file may claim to be a picture that takes all memory. No strip of images comes near this.
constexpr int64_t MaxPixels = 1 << 25;

struct CGImageSource : CFObject {
    TRetained<const CFURLObject> url;
};

CGImageSourceRef CGImageSourceCreateWithURL(CFURLRef url, CFDictionaryRef) {
    auto* const source = new CGImageSource;
    source->url = TRetained<const CFURLObject>(url);
    return source;
}

CGImageRef CGImageSourceCreateImageAtIndex(CGImageSourceRef source, size_t index, CFDictionaryRef) {
    const char* const path = source->url->path.c_str();
    int width, height, channels;
    if (index > 0 || !stbi_info(path, &width, &height, &channels)) return nullptr;
    // Multiplied in 64 bits so that the product cannot overflow. 8192 x 4096 is exactly the limit
    // and still passes.
    if (static_cast<int64_t>(width) * height > MaxPixels) return nullptr;
    // Grey with alpha (2) grows to 4 channels, plain grey (1) to 3.
    const int kept = channels == 2 || channels == 4 ? 4 : 3;
    unsigned char* const data = stbi_load(path, &width, &height, &channels, kept);
    if (!data) return nullptr;
    if (kept == 4) {
        for (unsigned char* p = data; p < data + 4 * static_cast<size_t>(width) * static_cast<size_t>(height);
             p += 4) {
            // Premultiplies by alpha, rounding down: level 200 at alpha 128 gives 25600 / 255 =
            // 100.
            const auto multiply = [&](unsigned char level) {
                return static_cast<unsigned char>(level * p[3] / 255);
            };
            // Red and blue trade places, so red is kept before p[0] is overwritten. Alpha stays as
            // it is.
            const unsigned char red = multiply(p[0]);
            p[0] = multiply(p[2]);
            p[1] = multiply(p[1]);
            p[2] = red;
        }
    }
    const size_t rowBytes = static_cast<size_t>(width) * static_cast<size_t>(kept);
    const CGDataProviderRef provider = CGDataProviderCreateWithData(
        nullptr, data, rowBytes * static_cast<size_t>(height),
        [](void*, const void* pixels, size_t) { stbi_image_free(const_cast<void*>(pixels)); });
    const CGImageRef image = CGImageCreate(static_cast<size_t>(width), static_cast<size_t>(height), 8,
                                           static_cast<size_t>(kept) * 8, rowBytes, nullptr,
                                           kept == 4 ? kCGImageAlphaPremultipliedFirst : kCGImageAlphaNone,
                                           provider, nullptr, true, kCGRenderingIntentDefault);
    // The image has its own reference to the provider, so the pixels live as long as the image.
    CGDataProviderRelease(provider);
    return image;
}
