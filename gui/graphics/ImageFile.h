#pragma once

#include "gui/graphics/GraphicsHandle.h"

namespace Brisk::Graphics {

// Both decode an image file into a new object of the system that the caller releases; null when the file
// cannot be read. `hasAlpha` may be null; it tells whether some pixel is not opaque.

// An image of any format that the system knows, or PNG.
NativeHandle LoadImageFromFile(const char* path, bool* hasAlpha);
// A bitmap of 32 bits per pixel.
NativeHandle LoadPNGFile(const char* path, bool* hasAlpha);

} // namespace Brisk::Graphics
