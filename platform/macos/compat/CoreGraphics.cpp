/*
 * Draws into bitmaps and layers through cairo, keeping Apple's coordinates, in which y grows
 * upwards. A context flips cairo's axis once at creation; pictures are flipped again when drawn so
 * that they stand upright. Pixel memory that cairo can use directly is wrapped, other layouts go
 * through a 32-bit copy that the conversion functions fill and read back. Colours and opacity wait
 * in the context's own stack of states until a drawing call hands them to cairo, and that stack
 * must move in step with cairo's. Images share the memory of their provider, and cropped images
 * share it further.
 */
#include "platform/macos/compat/GraphicsObjects.h"

#include <cmath>
#include <limits>

// Holds nothing: grey and RGB spaces are alike, and the pixel layout comes from the depth and the
// bitmap flags instead.
struct CGColorSpace : CFObject {};

namespace {

// Cairo's limit.
constexpr size_t MaxExtent = 32767;

// Ties a new surface to its destroy function, so that it is given up on each way out.
CairoSurface Hold(cairo_surface_t* surface) { return {surface, cairo_surface_destroy}; }

// Gives cairo's 32-bit form, with alpha in the top byte, then red, green and blue. Alpha is set to
// 255 throughout, as none of these layouts carries any.
uint32_t ReadPixel(const std::byte* row, int x, int bitsPerPixel) {
    const auto bytes = reinterpret_cast<const uint8_t*>(row);
    const auto pack = [](uint32_t red, uint32_t green, uint32_t blue) {
        return 0xFF000000u | red << 16 | green << 8 | blue;
    };
    switch (bitsPerPixel) {
    case 8:
        return pack(bytes[x], bytes[x], bytes[x]);
    case 16: {
        const uint32_t pixel = reinterpret_cast<const uint16_t*>(row)[x];
        // Five bits per channel, red highest; the top bit is ignored. A channel of 31 becomes 248,
        // and WritePixel shifts it back to 31, so a round trip keeps the colour.
        return pack((pixel >> 10 & 31) << 3, (pixel >> 5 & 31) << 3, (pixel & 31) << 3);
    }
    default:
        // Three bytes per pixel, in the order red, green, blue.
        return pack(bytes[3 * x], bytes[3 * x + 1], bytes[3 * x + 2]);
    }
}

// The alpha of the colour is dropped. Depths other than 8 are written as 16 bits with the top bit
// clear: FF8000 gives 31 << 10 | 16 << 5 | 0, which is 7E00.
void WritePixel(std::byte* row, int x, int bitsPerPixel, uint32_t color) {
    const uint32_t red = color >> 16 & 255, green = color >> 8 & 255, blue = color & 255;
    // Green counts double and the weights add up to 4, so a grey read by ReadPixel comes back
    // unchanged. Pure green gives 510 / 4 = 127.
    if (bitsPerPixel == 8)
        row[x] = static_cast<std::byte>((red + 2 * green + blue) / 4);
    else
        reinterpret_cast<uint16_t*>(row)[x] =
            static_cast<uint16_t>(red >> 3 << 10 | green >> 3 << 5 | blue >> 3);
}

// Calls function (row in memory, row of the copy) for each row.
template <class Function>
void ForEachRow(const CPixelMemory& pixels, cairo_surface_t* copy, Function function) {
    unsigned char* const data = cairo_image_surface_get_data(copy);
    const int stride = cairo_image_surface_get_stride(copy);
    // The two sides have strides of their own, as cairo may pad its rows differently. The offsets
    // are widened before multiplying so that they do not overflow an int.
    for (int y = 0; y < pixels.height; ++y)
        function(pixels.data + static_cast<size_t>(y) * pixels.rowBytes,
                 reinterpret_cast<uint32_t*>(data + static_cast<ptrdiff_t>(y) * stride));
}

} // namespace

// Cairo must finish its own work before the pixels are written behind its back, and must be told
// afterwards, or it may go on using what it had cached.
void CPixelMemory::CopyTo(cairo_surface_t* copy) const {
    cairo_surface_flush(copy);
    ForEachRow(*this, copy, [this](std::byte* row, uint32_t* target) {
        for (int x = 0; x < width; ++x)
            target[x] = ReadPixel(row, x, bitsPerPixel);
    });
    cairo_surface_mark_dirty(copy);
}

// The opposite of CopyTo. The flush brings pending drawing into the pixels before they are read;
// the copy is not changed, so nothing is marked dirty.
void CPixelMemory::CopyFrom(cairo_surface_t* copy) const {
    cairo_surface_flush(copy);
    ForEachRow(*this, copy, [this](std::byte* row, const uint32_t* source) {
        for (int x = 0; x < width; ++x)
            WritePixel(row, x, bitsPerPixel, source[x]);
    });
}

// A native layout gives a surface on the very memory, which must outlive it, and drawing lands
// there at once. Any other layout gives a separate surface with the present pixels, and drawing
// there does not reach the memory until CopyFrom is called.
CairoSurface CPixelMemory::CreateSurface() const {
    if (IsNative())
        return Hold(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(data),
                                                        hasAlpha ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24,
                                                        width, height, static_cast<int>(rowBytes)));
    CairoSurface copy = Hold(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height));
    CopyTo(copy.get());
    return copy;
}

// Creating the cairo context reads the member surface, so surface has to be declared before cairo
// in the class.
CGContext::CGContext(CairoSurface target, int surfaceHeight)
    : surface(std::move(target)), cairo(cairo_create(surface.get()), cairo_destroy), height(surfaceHeight) {
    // Puts the origin at the bottom left: with a height of 100, y = 0 lands on cairo's 100 and y =
    // 100 on its 0. The translation must come before the scaling, or it would be flipped too.
    cairo_translate(cairo.get(), 0, height);
    cairo_scale(cairo.get(), 1, -1);
    cairo_set_line_width(cairo.get(), 1);
}

// Cairo has to let go first, because its surface may lie on the caller's pixels and the callback
// may free them.
CGContext::~CGContext() {
    cairo.reset();
    surface.reset();
    if (release) release(releaseInfo, pixels.data);
}

// The two opacities multiply: a colour with alpha 0.5 in a state with alpha 0.5 is drawn with
// 0.25.
void CGContext::SetSource(const CColor& color) const {
    cairo_set_source_rgba(cairo.get(), color.red, color.green, color.blue, color.alpha * states.back().alpha);
}

// Maps the source, whose rows run downwards, onto the target. A source of 10 by 20 drawn to origin
// (5, 0) and size 20 by 40 is scaled by 2 and -2, so its top left corner lands on (5, 40) and its
// bottom right on (25, 0).
void CGContext::DrawSurface(cairo_surface_t* source, int width, int sourceHeight, CGRect target) const {
    const double alpha = states.back().alpha;
    cairo_t* const cr = cairo.get();
    cairo_save(cr);
    // Pictures stand upright in Apple's coordinates: their top row has the largest y.
    cairo_translate(cr, target.origin.x, target.origin.y + target.size.height);
    cairo_scale(cr, target.size.width / width, -target.size.height / sourceHeight);
    cairo_set_source_surface(cr, source, 0, 0);
    // Else the borders of scaled pictures fade.
    cairo_pattern_set_extend(cairo_get_source(cr), CAIRO_EXTEND_PAD);
    // Bounds the drawing to the picture, which the padding would otherwise extend without end.
    cairo_rectangle(cr, 0, 0, width, sourceHeight);
    if (alpha >= 1) {
        cairo_fill(cr);
    } else {
        // Painting with alpha covers the whole clip and ignores paths, so the rectangle becomes
        // the clip until the restore.
        cairo_clip(cr);
        cairo_paint_with_alpha(cr, alpha);
    }
    cairo_restore(cr);
}

CGColorSpaceRef CGColorSpaceCreateDeviceGray() { return new CGColorSpace; }
CGColorSpaceRef CGColorSpaceCreateDeviceRGB() { return new CGColorSpace; }
void CGColorSpaceRelease(CGColorSpaceRef space) { space->Release(); }

CGDataProviderRef CGDataProviderCreateWithData(void* info, const void* data, size_t size,
                                               CGDataProviderReleaseDataCallback release) {
    // Keeps the pointer and not a copy, so the bytes must stay in place while images use them.
    auto* const provider = new CGDataProvider;
    provider->info = info;
    provider->data = data;
    provider->size = size;
    provider->release = release;
    return provider;
}

void CGDataProviderRelease(CGDataProviderRef provider) { provider->Release(); }

CGImageRef CGImageCreate(size_t width, size_t height, size_t, size_t bitsPerPixel, size_t bytesPerRow,
                         CGColorSpaceRef, CGBitmapInfo info, CGDataProviderRef provider, const CGFloat*, bool,
                         CGColorRenderingIntent) {
    if (width == 0 || height == 0 || width > MaxExtent || height > MaxExtent) return nullptr;
    // The data must hold all rows in full: 100 rows of 400 bytes need 40000.
    if (provider->size < height * bytesPerRow) return nullptr;
    auto* const image = new CGImage;
    // The image holds the provider from here on, so the caller may release its own reference.
    image->provider = TRetained<CGDataProvider>(provider);
    // The cast drops const because bitmaps use the same structure. The mask separates the alpha
    // kind from the byte order: 2002 in hexadecimal gives 2, which has alpha, and 2006 gives 6,
    // which has none.
    image->pixels = {static_cast<std::byte*>(const_cast<void*>(provider->data)),
                     static_cast<int>(width),
                     static_cast<int>(height),
                     static_cast<int>(bitsPerPixel),
                     bytesPerRow,
                     (info & 31) == kCGImageAlphaPremultipliedFirst};
    return image;
}

// Here y counts from the top row downwards, unlike in contexts. The rectangle is cut to the image
// and its edges lose their fractions, so a left edge of 2.7 becomes 2.
CGImageRef CGImageCreateWithImageInRect(CGImageRef image, CGRect rectangle) {
    const CPixelMemory& whole = image->pixels;
    const int left = static_cast<int>(std::max(rectangle.origin.x, 0.0));
    const int top = static_cast<int>(std::max(rectangle.origin.y, 0.0));
    const int right =
        static_cast<int>(std::min<double>(rectangle.origin.x + rectangle.size.width, whole.width));
    const int bottom =
        static_cast<int>(std::min<double>(rectangle.origin.y + rectangle.size.height, whole.height));
    if (right <= left || bottom <= top) return nullptr;
    auto* const part = new CGImage;
    // No pixels are copied: the part holds the same provider, so it may outlive the image it was
    // cut from.
    part->provider = image->provider;
    part->pixels = whole;
    // With 16 bits per pixel and 64 bytes per row, left 3 and top 2 give 128 + 6 = 134 bytes. The
    // row length stays that of the whole, so that each step still reaches the next row.
    part->pixels.data +=
        static_cast<size_t>(top) * whole.rowBytes + static_cast<size_t>(left * whole.bitsPerPixel / 8);
    part->pixels.width = right - left;
    part->pixels.height = bottom - top;
    return part;
}

void CGImageRelease(CGImageRef image) { image->Release(); }
size_t CGImageGetWidth(CGImageRef image) { return static_cast<size_t>(image->pixels.width); }
size_t CGImageGetHeight(CGImageRef image) { return static_cast<size_t>(image->pixels.height); }
size_t CGImageGetBitsPerPixel(CGImageRef image) { return static_cast<size_t>(image->pixels.bitsPerPixel); }

CGContextRef CGBitmapContextCreateWithData(void* data, size_t width, size_t height, size_t,
                                           size_t bytesPerRow, CGColorSpaceRef, CGBitmapInfo info,
                                           CGBitmapContextReleaseDataCallback release, void* releaseInfo) {
    // Where this function returns null no context exists to run the callback, so the memory
    // remains the caller's to free.
    if (!data || width == 0 || height == 0 || width > MaxExtent || height > MaxExtent) return nullptr;
    // The flags alone decide the depth: none at all means 8 bits, the 32-bit byte order 32,
    // anything else 16.
    const int bits = info == kCGImageAlphaNone ? 8 : info & kCGBitmapByteOrder32Little ? 32 : 16;
    const CPixelMemory pixels{static_cast<std::byte*>(data),
                              static_cast<int>(width),
                              static_cast<int>(height),
                              bits,
                              bytesPerRow,
                              (info & 31) == kCGImageAlphaPremultipliedFirst};
    CairoSurface surface = pixels.CreateSurface();
    // Cairo reports failure by a surface in an error state, not by null, for instance when it does
    // not accept the row length.
    if (cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS) return nullptr;
    auto* const context = new CGContext(std::move(surface), pixels.height);
    context->pixels = pixels;
    context->release = release;
    context->releaseInfo = releaseInfo;
    return context;
}

void* CGBitmapContextGetData(CGContextRef context) { return context->pixels.data; }
size_t CGBitmapContextGetWidth(CGContextRef context) { return static_cast<size_t>(context->pixels.width); }
size_t CGBitmapContextGetHeight(CGContextRef context) { return static_cast<size_t>(context->pixels.height); }
size_t CGBitmapContextGetBitsPerPixel(CGContextRef context) {
    return static_cast<size_t>(context->pixels.bitsPerPixel);
}

CGContextRef CGContextRetain(CGContextRef context) {
    context->Retain();
    return context;
}

void CGContextRelease(CGContextRef context) { context->Release(); }

// Colours, opacity and antialiasing are in our stack, the matrix and the clip in cairo's, so both
// must be pushed.
void CGContextSaveGState(CGContextRef context) {
    context->states.push_back(context->states.back());
    cairo_save(context->cairo.get());
}

void CGContextRestoreGState(CGContextRef context) {
    // The first state has to stay, as drawing reads the last one. A cairo_restore without its save
    // would also put cairo into an error state in which it draws no more.
    if (context->states.size() < 2) return;
    context->states.pop_back();
    cairo_restore(context->cairo.get());
}

void CGContextTranslateCTM(CGContextRef context, CGFloat x, CGFloat y) {
    cairo_translate(context->cairo.get(), x, y);
}
void CGContextScaleCTM(CGContextRef context, CGFloat x, CGFloat y) {
    cairo_scale(context->cairo.get(), x, y);
}
void CGContextRotateCTM(CGContextRef context, CGFloat angle) { cairo_rotate(context->cairo.get(), angle); }

CGAffineTransform CGContextGetCTM(CGContextRef context) {
    cairo_matrix_t m;
    cairo_get_matrix(context->cairo.get(), &m);
    // Takes the flip out again: y is measured from the other edge, so its factors change sign and
    // its offset becomes height minus y0. A fresh context of height 100 has yy = -1 and y0 = 100,
    // which gives the identity.
    return {m.xx, -m.yx, m.xy, -m.yy, m.x0, context->height - m.y0};
}

void CGContextClipToRect(CGContextRef context, CGRect r) {
    cairo_rectangle(context->cairo.get(), r.origin.x, r.origin.y, r.size.width, r.size.height);
    // Intersects with the present clip, so it can shrink but not grow until an earlier state is
    // restored.
    cairo_clip(context->cairo.get());
}

CGRect CGContextGetClipBoundingBox(CGContextRef context) {
    double left, top, right, bottom;
    cairo_clip_extents(context->cairo.get(), &left, &top, &right, &bottom);
    // In the user coordinates of the moment. What cairo calls top is the smaller y, hence the
    // lower edge here and the origin of the result.
    return CGRectMake(left, top, right - left, bottom - top);
}

void CGContextSetRGBStrokeColor(CGContextRef context, CGFloat red, CGFloat green, CGFloat blue,
                                CGFloat alpha) {
    // Merely noted; SetSource combines it with the opacity in force at the time of drawing.
    context->states.back().stroke = {red, green, blue, alpha};
}
void CGContextSetRGBFillColor(CGContextRef context, CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha) {
    context->states.back().fill = {red, green, blue, alpha};
}
void CGContextSetAlpha(CGContextRef context, CGFloat alpha) { context->states.back().alpha = alpha; }
void CGContextSetShouldAntialias(CGContextRef context, bool antialias) {
    context->states.back().antialias = antialias;
}
// The text matrix and position lie outside the states, so restoring a state does not bring them
// back.
void CGContextSetTextMatrix(CGContextRef context, CGAffineTransform matrix) { context->textMatrix = matrix; }
void CGContextSetTextPosition(CGContextRef context, CGFloat x, CGFloat y) { context->textPosition = {x, y}; }

void CGContextFillRect(CGContextRef context, CGRect r) {
    const CDrawing cairo(context);
    context->SetSource(context->states.back().fill);
    cairo_rectangle(cairo, r.origin.x, r.origin.y, r.size.width, r.size.height);
    cairo_fill(cairo);
}

void CGContextClearRect(CGContextRef context, CGRect r) {
    const CDrawing cairo(context);
    cairo_save(cairo);
    // Erases whatever the colour and opacity are. The operator belongs to cairo's state, so the
    // save and restore around it keep later drawing normal.
    cairo_set_operator(cairo, CAIRO_OPERATOR_CLEAR);
    cairo_rectangle(cairo, r.origin.x, r.origin.y, r.size.width, r.size.height);
    cairo_fill(cairo);
    cairo_restore(cairo);
}

void CGContextStrokeLineSegments(CGContextRef context, const CGPoint* points, size_t count) {
    const CDrawing cairo(context);
    context->SetSource(context->states.back().stroke);
    // Points go in pairs and an odd last one is skipped: 5 points give 2 lines. Adding to i,
    // rather than subtracting from count, keeps a count of 0 from wrapping round.
    for (size_t i = 0; i + 1 < count; i += 2) {
        cairo_move_to(cairo, points[i].x, points[i].y);
        cairo_line_to(cairo, points[i + 1].x, points[i + 1].y);
    }
    // All lines are stroked as one path, so places where translucent lines cross do not get
    // darker.
    cairo_stroke(cairo);
}

void CGContextDrawImage(CGContextRef context, CGRect rectangle, CGImageRef image) {
    const CDrawing cairo(context);
    const CairoSurface source = image->pixels.CreateSurface();
    context->DrawSurface(source.get(), image->pixels.width, image->pixels.height, rectangle);
}

CGLayerRef CGLayerCreateWithContext(CGContextRef context, CGSize size, CFDictionaryRef) {
    auto* const layer = new CGLayer;
    // Rounded up so that the content fits: a width of 10.2 becomes 11.
    layer->width = static_cast<int>(std::ceil(size.width));
    layer->height = static_cast<int>(std::ceil(size.height));
    CairoSurface surface = Hold(cairo_surface_create_similar(
        context->surface.get(), CAIRO_CONTENT_COLOR_ALPHA, layer->width, layer->height));
    auto* const own = new CGContext(std::move(surface), layer->height);
    layer->context = TRetained<CGContext>(own);
    // The layer now has its own reference, and the one from creation would keep the context alive
    // for good.
    own->Release();
    return layer;
}

void CGLayerRelease(CGLayerRef layer) { layer->Release(); }
CGContextRef CGLayerGetContext(CGLayerRef layer) { return layer->context.Get(); }
CGSize CGLayerGetSize(CGLayerRef layer) { return CGSizeMake(layer->width, layer->height); }

void CGContextDrawLayerAtPoint(CGContextRef context, CGPoint point, CGLayerRef layer) {
    // Uses the layer's own rounded size, so nothing is scaled by the drawing itself; point is the
    // lower left corner.
    CGContextDrawLayerInRect(context, {point, CGLayerGetSize(layer)}, layer);
}

void CGContextDrawLayerInRect(CGContextRef context, CGRect rectangle, CGLayerRef layer) {
    const CDrawing cairo(context);
    context->DrawSurface(layer->context->surface.get(), layer->width, layer->height, rectangle);
}
