#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"

#include <memory>

// What the portable bitmaps, images and fonts ask of the system. Each system implements these functions in
// its own folder, besides the surfaces (DrawSurface.h) and the regions (Region.h). All of them take null and
// then give nothing. GUI thread only.
namespace Brisk::Graphics {

class IDrawSurface;
class IFontDescription;

namespace SystemBitmap {

// A zeroed bitmap, rows from the top; null when a depth or a size cannot be had. The caller releases it.
NativeHandle Create(Core::C2DSize size, int bitsPerPixel);
void Release(NativeHandle bitmap);
Core::C2DSize GetSize(NativeHandle bitmap);
int GetBitsPerPixel(NativeHandle bitmap);
// The top row.
void* GetPixels(NativeHandle bitmap);
// A surface that keeps the pixels alive.
IDrawSurface* CreateDrawSurface(const std::shared_ptr<void>& bitmap);
// An image over the same pixels, which it keeps alive. The caller releases it.
NativeHandle CreateImage(const std::shared_ptr<void>& bitmap);

} // namespace SystemBitmap

namespace SystemImage {

// Any format but PNG; tells whether the image has alpha. The caller releases it.
NativeHandle LoadFile(const char* path, bool& hasAlpha);
void Release(NativeHandle image);
Core::C2DSize GetSize(NativeHandle image);
int GetBitsPerPixel(NativeHandle image);

} // namespace SystemImage

namespace SystemFont {

// The best match; the caller releases it.
NativeHandle Create(const IFontDescription& description);
void Release(NativeHandle font);
// Describes the font; one that is null leaves the description alone.
void GetDescription(NativeHandle font, IFontDescription& description);
// What the system writes its own controls in; the caller releases it.
NativeHandle CreateUIFont();
bool AddFile(const char* path);
void RemoveFile(const char* path);

} // namespace SystemFont

} // namespace Brisk::Graphics
