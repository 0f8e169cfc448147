#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"

#include <ApplicationServices/ApplicationServices.h>

// Bitmap contexts, which are the system's bitmaps here. Each owns its pixels, so whatever retains the context
// keeps them. The caller releases what the Create functions give.
namespace Brisk::Graphics {

// Zeroed; null for an unknown depth or a size that is empty or too large.
CGContextRef CreateBitmapContext(Core::C2DSize size, int bitsPerPixel);
// With its origin at the top left, as all drawing of ours expects it.
CGContextRef CreateDrawableBitmapContext(Core::C2DSize size, int bitsPerPixel);
// Another context over the same pixels, with a graphics state of its own.
CGContextRef CreateContextOverBitmap(CGContextRef bitmap);

// Null, 0 and null for a context that is null or no bitmap.
Core::C2DSize GetBitmapContextSize(CGContextRef context);
int GetBitmapContextBitsPerPixel(CGContextRef context);
void* GetBitmapContextData(CGContextRef context);

// An image over the same pixels. It retains them with `owner`, which it takes over and gives to `release`.
CGImageRef CreateImageFromBitmapContext(CGContextRef context, void* owner, void (*release)(void* owner));
CGImageRef CreateImageFromBitmapContext(CGContextRef context);

Core::C2DSize GetImageSize(CGImageRef image);

inline CGContextRef ToContext(NativeHandle handle) { return static_cast<CGContextRef>(handle); }
inline CGImageRef ToImage(NativeHandle handle) { return static_cast<CGImageRef>(handle); }

} // namespace Brisk::Graphics
