/*
 * Ties a system image handle to a shared pointer and asks the system for the size and depth of
 * what it holds.
 */
#include "gui/graphics/Image.h"

#include "gui/graphics/SystemGraphics.h"

namespace Brisk::Graphics {

// The deleter also runs for a null handle, and an empty image counts one reference.
CImage::CImage(NativeHandle image) : image_(image, SystemImage::Release) {}

Core::C2DSize CImage::GetSize() const { return SystemImage::GetSize(image_.get()); }
int CImage::GetBitsPerPixel() const { return SystemImage::GetBitsPerPixel(image_.get()); }

} // namespace Brisk::Graphics
