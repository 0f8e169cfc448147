/*
 * Declares a C interface for drawing into bitmaps and layers, with small value types for geometry
 * and opaque handles for the rest. Usually a provider wraps bytes, an image wraps the provider,
 * and a context draws the image. Handles are counted: who gets one from a Create function or
 * retains one must release it. Changes to a context's state affect the drawing that follows, and
 * saving and restoring must be paired around temporary ones.
 */
#pragma once

#include <CoreFoundation/CoreFoundation.h>

// The part of Apple's CoreGraphics that our own code calls. Bitmap contexts and layers are drawn by cairo.
typedef double CGFloat;
typedef struct CGContext* CGContextRef;
typedef struct CGImage* CGImageRef;
typedef struct CGLayer* CGLayerRef;
typedef struct CGColorSpace* CGColorSpaceRef;
typedef struct CGDataProvider* CGDataProviderRef;

struct CGPoint {
    CGFloat x, y;
};
struct CGSize {
    CGFloat width, height;
};
// In a context the origin is the lower left corner, as y grows upwards; for cutting an image, it
// is counted from the top row.
struct CGRect {
    CGPoint origin;
    CGSize size;
};
// Maps x to a * x + c * y + tx and y to b * x + d * y + ty.
struct CGAffineTransform {
    CGFloat a, b, c, d, tx, ty;
};

inline CGPoint CGPointMake(CGFloat x, CGFloat y) { return {x, y}; }
inline CGSize CGSizeMake(CGFloat width, CGFloat height) { return {width, height}; }
inline CGRect CGRectMake(CGFloat x, CGFloat y, CGFloat width, CGFloat height) {
    return {{x, y}, {width, height}};
}
inline CGAffineTransform CGAffineTransformMake(CGFloat a, CGFloat b, CGFloat c, CGFloat d, CGFloat tx,
                                               CGFloat ty) {
    return {a, b, c, d, tx, ty};
}

typedef uint32_t CGBitmapInfo;
// The low five bits say where alpha is, the bits from 12 on the byte order; a value of each kind
// is combined with |. Without any flags the pixels are grey.
enum : CGBitmapInfo {
    kCGImageAlphaNone = 0,
    kCGImageAlphaPremultipliedFirst = 2,
    kCGImageAlphaNoneSkipFirst = 6,
    kCGBitmapByteOrder16Little = 1 << 12,
    kCGBitmapByteOrder32Little = 2 << 12,
};
enum CGColorRenderingIntent { kCGRenderingIntentDefault };

CGColorSpaceRef CGColorSpaceCreateDeviceGray();
CGColorSpaceRef CGColorSpaceCreateDeviceRGB();
void CGColorSpaceRelease(CGColorSpaceRef space);

// Gets back the info, data and size that were given at creation.
typedef void (*CGDataProviderReleaseDataCallback)(void* info, const void* data, size_t size);
CGDataProviderRef CGDataProviderCreateWithData(void* info, const void* data, size_t size,
                                               CGDataProviderReleaseDataCallback release);
void CGDataProviderRelease(CGDataProviderRef provider);

// Grey with 8 bits, or colours with 16 or 32, in the byte orders above.
CGImageRef CGImageCreate(size_t width, size_t height, size_t bitsPerComponent, size_t bitsPerPixel,
                         size_t bytesPerRow, CGColorSpaceRef space, CGBitmapInfo info,
                         CGDataProviderRef provider, const CGFloat* decode, bool interpolate,
                         CGColorRenderingIntent intent);
// Null when the rectangle and the image share nothing.
CGImageRef CGImageCreateWithImageInRect(CGImageRef image, CGRect rectangle);
// Parts cut from the image hold the data themselves and stay usable.
void CGImageRelease(CGImageRef image);
size_t CGImageGetWidth(CGImageRef image);
size_t CGImageGetHeight(CGImageRef image);
size_t CGImageGetBitsPerPixel(CGImageRef image);

typedef void (*CGBitmapContextReleaseDataCallback)(void* info, void* data);
// Null for missing data, for a side of 0 or above 32767, or when cairo refuses the layout; release
// is then not called. Otherwise it is called when the last reference to the context goes, so data
// must last until then.
CGContextRef CGBitmapContextCreateWithData(void* data, size_t width, size_t height, size_t bitsPerComponent,
                                           size_t bytesPerRow, CGColorSpaceRef space, CGBitmapInfo info,
                                           CGBitmapContextReleaseDataCallback release, void* releaseInfo);
// Null for contexts that are no bitmaps.
void* CGBitmapContextGetData(CGContextRef context);
size_t CGBitmapContextGetWidth(CGContextRef context);
size_t CGBitmapContextGetHeight(CGContextRef context);
size_t CGBitmapContextGetBitsPerPixel(CGContextRef context);

CGContextRef CGContextRetain(CGContextRef context);
void CGContextRelease(CGContextRef context);
void CGContextSaveGState(CGContextRef context);
// Without a matching save this does nothing.
void CGContextRestoreGState(CGContextRef context);
// This and the next two change the coordinates of what is drawn later, in addition to earlier
// changes; what is already drawn stays.
void CGContextTranslateCTM(CGContextRef context, CGFloat x, CGFloat y);
void CGContextScaleCTM(CGContextRef context, CGFloat x, CGFloat y);
void CGContextRotateCTM(CGContextRef context, CGFloat angle);
// Without the flip that cairo needs inside: the identity for a fresh context.
CGAffineTransform CGContextGetCTM(CGContextRef context);
void CGContextClipToRect(CGContextRef context, CGRect rectangle);
CGRect CGContextGetClipBoundingBox(CGContextRef context);
void CGContextSetRGBStrokeColor(CGContextRef context, CGFloat red, CGFloat green, CGFloat blue,
                                CGFloat alpha);
void CGContextSetRGBFillColor(CGContextRef context, CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha);
// Multiplies with the alpha of colours and applies to images and layers too.
void CGContextSetAlpha(CGContextRef context, CGFloat alpha);
void CGContextSetShouldAntialias(CGContextRef context, bool antialias);
void CGContextSetTextMatrix(CGContextRef context, CGAffineTransform matrix);
void CGContextSetTextPosition(CGContextRef context, CGFloat x, CGFloat y);
void CGContextFillRect(CGContextRef context, CGRect rectangle);
// Makes the pixels transparent, or black where the bitmap has no alpha.
void CGContextClearRect(CGContextRef context, CGRect rectangle);
void CGContextStrokeLineSegments(CGContextRef context, const CGPoint* points, size_t count);
void CGContextDrawImage(CGContextRef context, CGRect rectangle, CGImageRef image);

// Its context is no bitmap.
CGLayerRef CGLayerCreateWithContext(CGContextRef context, CGSize size, CFDictionaryRef);
void CGLayerRelease(CGLayerRef layer);
// Remains the layer's: retain it to keep it longer than the layer.
CGContextRef CGLayerGetContext(CGLayerRef layer);
// In whole units, so it may be larger than the size asked for.
CGSize CGLayerGetSize(CGLayerRef layer);
void CGContextDrawLayerAtPoint(CGContextRef context, CGPoint point, CGLayerRef layer);
// Stretches the layer to the rectangle, with the context's opacity.
void CGContextDrawLayerInRect(CGContextRef context, CGRect rectangle, CGLayerRef layer);
