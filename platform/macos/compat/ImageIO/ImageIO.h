#pragma once

#include <CoreGraphics/CoreGraphics.h>

// The part of Apple's ImageIO that our own code calls.
typedef struct CGImageSource* CGImageSourceRef;

CGImageSourceRef CGImageSourceCreateWithURL(CFURLRef url, CFDictionaryRef options);
// 32 bits per pixel for images with alpha, otherwise 24; null when the file holds no image.
CGImageRef CGImageSourceCreateImageAtIndex(CGImageSourceRef source, size_t index, CFDictionaryRef options);
