#pragma once

#include "core/Geometry.h"

namespace Brisk::Graphics {

class CDIBBitmap;
class IBitmap;
class IImage;
class ISharedBitmap;
class ISharedImage;

// The caller owns what these functions give.

void DrawImageIntoBitmap(const IImage& image, const IBitmap& bitmap, Core::C2DPoint destination);
// The image with the grey levels of the mask as its alpha. Where the mask does not reach it is transparent.
ISharedImage* CombineImageWithMask(const IImage& image, const IImage& mask);
// The same for two bitmaps of one size and 32 bits per pixel.
CDIBBitmap* ApplyMaskToBitmap(const IBitmap& image, const IBitmap& mask);
// The grey levels of an image, with 8 bits per pixel.
ISharedBitmap* CreateGreyBitmap(const IImage& image);
// The alpha of an image as grey levels.
ISharedBitmap* CreateAlphaMaskBitmap(const IImage& image);

} // namespace Brisk::Graphics
