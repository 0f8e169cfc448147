/*
 * Draws lines, rectangles, images, layers and text on a Core Graphics context, and expects its y
 * axis to grow downwards. Images and layers are drawn by the system with y upwards, so the axis is
 * turned back around each of them. Text is laid out by CTextLine, which supplies the measures for
 * alignment and then draws itself. The surface owns one reference to its context; without a
 * context, drawing does nothing. The colour of lines and text is also kept in color_, and
 * savedColors_ follows the context's stack of states.
 */
#include "platform/macos/gui/graphics/DrawSurface.h"

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/Font.h"
#include "gui/graphics/Image.h"
#include "platform/macos/Released.h"
#include "platform/macos/gui/graphics/BitmapContext.h"
#include "platform/macos/gui/graphics/BitmapSurface.h"
#include "platform/macos/gui/graphics/Fonts.h"
#include "platform/macos/gui/graphics/Geometry.h"

#include <algorithm>
#include <cmath>

namespace Brisk::Graphics {

namespace {

constexpr double Pi = 3.14159265358979323846;

// Serves strokes and fills alike, depending on the system function passed in. Bytes become
// fractions, so 255 gives 1.0 and 51 gives 0.2; the colour is always opaque.
template <class SetColor>
void SetContextColor(CGContextRef context, CRGBColor color, SetColor setColor) {
    if (context) setColor(context, color.red / 255.0, color.green / 255.0, color.blue / 255.0, 1.0);
}

// Keeps the graphics state over a drawing that changes it.
class CKeepState {
public:
    // The context must not be null; the drawing methods test theirs before they come here.
    explicit CKeepState(CGContextRef context) : context_(context) { CGContextSaveGState(context); }
    ~CKeepState() { CGContextRestoreGState(context_); }
    // A copy would restore the state a second time.
    CKeepState(const CKeepState&) = delete;
    CKeepState& operator=(const CKeepState&) = delete;

private:
    CGContextRef context_;
};

// Alignment 0 gives the start, 1 the middle and 2 the end: with room 100 and extent 40 that is 0,
// 30 and 60. Text larger than its room gets a negative offset, so in the middle it sticks out
// equally on both sides.
double Align(double room, double extent, int alignment) { return (room - extent) * 0.5 * alignment; }

} // namespace

// One line of text, laid out by the system.
class CDrawSurface::CTextLine {
public:
    // Any step that fails leaves line_ null and the measures at 0. Such a line can still be
    // measured, but Draw needs one that tests true.
    CTextLine(const char* text, const IFont* font) {
        const NativeHandle native = text && font ? font->GetNativeFont() : nullptr;
        if (!native) return;
        const TReleased<CFStringRef> string(CFStringCreateWithCString(nullptr, text, kCFStringEncodingUTF8));
        if (!string) return;
        const int style = font->GetUnderline();
        const TReleased<CFNumberRef> underline(CFNumberCreate(nullptr, kCFNumberIntType, &style));
        // Makes the line take its colour from the context's fill colour at the time of drawing,
        // which is what Draw sets.
        const int on = 1;
        const TReleased<CFNumberRef> fromContext(CFNumberCreate(nullptr, kCFNumberIntType, &on));
        const void* keys[] = {kCTFontAttributeName, kCTUnderlineStyleAttributeName,
                              kCTForegroundColorFromContextAttributeName};
        const void* values[] = {native, underline.get(), fromContext.get()};
        // The dictionary retains its values, so the numbers made above may be released when the
        // constructor ends.
        const TReleased<CFDictionaryRef> attributes(CFDictionaryCreate(
            nullptr, keys, values, 3, &kCFTypeDictionaryKeyCallBacks, &kCFTypeDictionaryValueCallBacks));
        const TReleased<CFAttributedStringRef> attributed(
            CFAttributedStringCreate(nullptr, string.get(), attributes.get()));
        line_.reset(CTLineCreateWithAttributedString(attributed.get()));
        if (line_) width_ = CTLineGetTypographicBounds(line_.get(), &ascent_, &descent_, nullptr);
    }

    explicit operator bool() const { return line_ != nullptr; }
    double GetWidth() const { return width_; }
    double GetAscent() const { return ascent_; }
    double GetHeight() const { return ascent_ + descent_; }
    // Rounded up so that no part of the line is cut off: a width of 10.2 gives 11.
    Core::C2DSize GetSize() const { return {ToInt(std::ceil(width_)), ToInt(std::ceil(GetHeight()))}; }

    // With the left end of the baseline at the point.
    void Draw(CGContextRef context, const IFont& font, CRGBColor color, double x, double y) const {
        // Text needs the fill colour, which otherwise belongs to FillRect, so the former one has
        // to come back afterwards.
        const CKeepState keep(context);
        SetContextColor(context, color, CGContextSetRGBFillColor);
        CGContextSetShouldAntialias(context, font.GetQuality() != 3);
        CGContextSetTextPosition(context, x, y);
        CTLineDraw(line_.get(), context);
    }

private:
    TReleased<CTLineRef> line_;
    CGFloat width_ = 0;
    CGFloat ascent_ = 0;
    CGFloat descent_ = 0;
};

CDrawSurface::CDrawSurface(CGContextRef context) : context_(context) {}

CDrawSurface::~CDrawSurface() {
    if (context_) CGContextRelease(context_);
}

// Hands the surface's reference to the caller. The destructor then finds null and releases
// nothing.
NativeHandle CDrawSurface::ReleaseSystemContext() { return std::exchange(context_, nullptr); }

void CDrawSurface::SetColor(CRGBColor color) {
    // Remembered as well as set, because text is drawn with this colour as its fill.
    color_ = color;
    SetContextColor(context_, color, CGContextSetRGBStrokeColor);
}

// Lives only in the context, whose own saved states therefore cover it.
void CDrawSurface::SetFillColor(CRGBColor color) {
    SetContextColor(context_, color, CGContextSetRGBFillColor);
}

void CDrawSurface::StrokeLine(double x0, double y0, double x1, double y1) {
    const CGPoint ends[] = {CGPointMake(x0, y0), CGPointMake(x1, y1)};
    if (context_) CGContextStrokeLineSegments(context_, ends, 2);
}

void CDrawSurface::DrawLine(Core::C2DPoint from, Core::C2DPoint to) {
    // Coordinates name pixels, whose centres lie half a unit further. A horizontal line at y 3
    // runs along 3.5, so a pen one unit wide covers exactly the row from 3 to 4 instead of half of
    // two rows.
    StrokeLine(from.x + 0.5, from.y + 0.5, to.x + 0.5, to.y + 0.5);
}

void CDrawSurface::DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) {
    StrokeLine(from.x + 0.5, from.y + 0.5, to.x + 0.5, to.y + 0.5);
}

void CDrawSurface::DrawPoint(Core::C2DPoint point) {
    StrokeLine(point.x + 1, point.y + 0.5, point.x + 0.5, point.y + 0.5);
}

void CDrawSurface::DrawPoint(Core::C2DFloatPoint point) {
    StrokeLine(point.x + 1, point.y + 0.5, point.x + 0.5, point.y + 0.5);
}

void CDrawSurface::FillRect(const Core::C2DRectangle& rectangle) {
    if (context_) CGContextFillRect(context_, ToRect(rectangle));
}

// All images and bitmaps end up here. Unequal sizes of source and destination mean scaling.
void CDrawSurface::DrawPart(CGImageRef image, Core::C2DRectangle source, Core::C2DRectangle destination,
                            int opacity) {
    const Core::C2DRectangle whole({0, 0}, GetImageSize(image));
    if (source.size == destination.size) {
        // The system would stretch what is left of a part that leaves the image.
        const Core::C2DRectangle inside = whole.Intersection(source);
        // The destination shrinks along with the source. For an image of 10 by 10, a source at
        // (-2, 0) of 5 by 5 and a destination at (20, 20), what remains is 3 by 5 from (0, 0),
        // drawn at (22, 20).
        destination = {destination.origin + (inside.origin - source.origin), inside.size};
        source = inside;
    }
    if (!context_ || !image || source.IsEmpty() || destination.IsEmpty()) return;
    // Holds the cut out part until it is drawn, as `image` only points to it.
    TReleased<CGImageRef> part;
    if (source != whole) {
        part.reset(CGImageCreateWithImageInRect(image, ToRect(source)));
        if (!part) return;
        image = part.get();
    }
    const CKeepState keep(context_);
    if (opacity < 255) CGContextSetAlpha(context_, opacity / 255.0);
    // The system draws images upright in its own coordinates, where y grows upwards.
    CGContextTranslateCTM(context_, 0, destination.origin.y + destination.size.height);
    // After the move, y 0 is the lower edge of the destination. With a top of 20 and a height of 5
    // the origin lies at 25, and the image reaches from there up to 20.
    CGContextScaleCTM(context_, 1, -1);
    CGContextDrawImage(context_,
                       CGRectMake(destination.origin.x, 0, destination.size.width, destination.size.height),
                       image);
}

void CDrawSurface::DrawBitmap(const IBitmap& bitmap, const Core::C2DRectangle& source,
                              const Core::C2DRectangle& destination, int opacity) {
    // The image shares the bitmap's pixels and is needed only for this one drawing. A bitmap
    // without a context gives null, which DrawPart ignores.
    const TReleased<CGImageRef> image(CreateImageFromBitmapContext(ToContext(bitmap.GetSystemBitmap())));
    DrawPart(image.get(), source, destination, opacity);
}

void CDrawSurface::DrawImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                                 Core::C2DSize size) {
    BlendImagePart(image, source, destination, size, 255);
}

void CDrawSurface::BlendImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                                  Core::C2DSize size, int opacity) {
    DrawPart(ToImage(image.GetSystemImage()), {source, size}, {destination, size}, opacity);
}

void CDrawSurface::DrawImageScaled(const IImage& image, const Core::C2DRectangle& source,
                                   const Core::C2DRectangle& destination) {
    DrawPart(ToImage(image.GetSystemImage()), source, destination, 255);
}

void CDrawSurface::DrawBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                                  Core::C2DSize size) {
    BlendBitmapPart(bitmap, source, destination, size, 255);
}

void CDrawSurface::BlendBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                                   Core::C2DSize size, int opacity) {
    DrawBitmap(bitmap, {source, size}, {destination, size}, opacity);
}

void CDrawSurface::DrawBitmapScaled(const IBitmap& bitmap, const Core::C2DRectangle& source,
                                    const Core::C2DRectangle& destination) {
    DrawBitmap(bitmap, source, destination, 255);
}

void CDrawSurface::DrawOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination) {
    BlendOffscreen(offscreen, destination, 255);
}

void CDrawSurface::BlendOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination, int opacity) {
    const auto layer = static_cast<CGLayerRef>(offscreen.GetSystemBitmap());
    if (!context_ || !layer) return;
    const CKeepState keep(context_);
    if (opacity < 255) CGContextSetAlpha(context_, opacity / 255.0);
    // The same turn as in DrawPart: the origin goes to the lower edge of the layer, which is then
    // drawn upwards from 0.
    CGContextTranslateCTM(context_, 0, offscreen.GetSize().height + destination.y);
    CGContextScaleCTM(context_, 1, -1);
    CGContextDrawLayerAtPoint(context_, CGPointMake(destination.x, 0), layer);
}

void CDrawSurface::DrawOffscreenScaled(const IOffscreen& offscreen, const Core::C2DRectangle& destination) {
    const auto layer = static_cast<CGLayerRef>(offscreen.GetSystemBitmap());
    if (!context_ || !layer || destination.IsEmpty()) return;
    const CKeepState keep(context_);
    CGContextTranslateCTM(context_, 0, destination.origin.y + destination.size.height);
    CGContextScaleCTM(context_, 1, -1);
    CGContextDrawLayerInRect(
        context_, CGRectMake(destination.origin.x, 0, destination.size.width, destination.size.height),
        layer);
}

// Copies from the bitmap behind the other surface; a surface that has none copies nothing.
void CDrawSurface::CopySurface(const IDrawSurface& surface, Core::C2DPoint source, Core::C2DPoint destination,
                               Core::C2DSize size) {
    const IBitmap* const bitmap = surface.GetBitmap();
    if (!context_ || !bitmap) return;
    const Core::C2DPoint origin = surface.GetOrigin();
    // The source counts from the other surface's origin, the bitmap from its first pixel. With an
    // origin at (10, 10), the source (5, 0) means pixel (15, 10).
    const Core::C2DRectangle wanted(source + (origin - Core::C2DPoint()), size);
    const Core::C2DRectangle inside = wanted.Intersection({{0, 0}, bitmap->GetSize()});
    if (inside.IsEmpty()) return;
    // What was cut off at the left or top shifts the destination too. If the wanted part starts at
    // x -5, the copy starts 5 further right.
    destination = destination + (inside.origin - wanted.origin);
    // Taken out first: both may lie on the same pixels.
    const CDIBBitmap part(inside.size);
    const std::unique_ptr<IDrawSurface> partSurface(part.CreateDrawSurface());
    if (!partSurface) return;
    partSurface->DrawBitmapPart(*bitmap, inside.origin, {0, 0}, inside.size);
    // Drawing blends, so the old pixels are cleared first. Otherwise they would show through where
    // the copied part is transparent.
    CGContextClearRect(context_, ToRect({destination, inside.size}));
    DrawBitmapPart(part, {0, 0}, destination, inside.size);
}

// The position is the top left corner of the text, so the ascent is added to reach the baseline.
// The background, if wanted, takes the fill colour and covers just the measured size.
void CDrawSurface::DrawText(const char* text, Core::C2DPoint position) {
    const CTextLine line(text, GetFont());
    if (!line || !context_) return;
    if (!HasTransparentText()) FillRect({position, line.GetSize()});
    line.Draw(context_, *GetFont(), color_, position.x, position.y + line.GetAscent());
}

void CDrawSurface::DrawTextInRect(const char* text, const Core::C2DRectangle& rectangle,
                                  const CTextFormat& format) {
    if (!text || !GetFont() || !context_) return;
    if (!HasTransparentText()) FillRect(rectangle);
    // Turned text is drawn as one line; the flags for several lines are not looked at.
    if (IsTurned()) {
        DrawTurnedText(CTextLine(text, GetFont()), rectangle, format);
        return;
    }
    const double left = rectangle.origin.x;
    double top = rectangle.origin.y;
    // Holds `top` by reference, so a change to it after this point counts for the next line drawn.
    const auto draw = [&](const CTextLine& line) {
        const double x = left + Align(rectangle.size.width, line.GetWidth(), static_cast<int>(format.hAlign));
        if (line) line.Draw(context_, *GetFont(), color_, x, top + line.GetAscent());
    };
    if (format.flags & CTextFormat::SingleLine) {
        const CTextLine line(text, GetFont());
        top += Align(rectangle.size.height, line.GetHeight(), static_cast<int>(format.vAlign));
        draw(line);
        return;
    }
    const int lineHeight = GetRawTextSize("").height;
    // Several lines start at the top of the rectangle whatever vAlign says, but each is aligned
    // across the width by itself.
    for (const std::string& line : GetLines(text, format, rectangle.size.width)) {
        draw(CTextLine(line.c_str(), GetFont()));
        top += lineHeight;
    }
}

// The rectangle is the bounding box of a smaller one that is turned by the font's angle; in that one the text
// is aligned.
void CDrawSurface::DrawTurnedText(const CTextLine& line, const Core::C2DRectangle& rectangle,
                                  const CTextFormat& format) {
    if (!line) return;
    const double width = rectangle.size.width;
    const double height = rectangle.size.height;
    const double degrees = GetFont()->GetEscapement();
    const double angle = degrees / 180 * Pi;
    // The size of the bounding box does not depend on the direction of the turn, so absolute
    // values will do. The corner is chosen by quadrant further down.
    const double c = std::abs(std::cos(angle));
    const double s = std::abs(std::sin(angle));
    double innerHeight = line.GetHeight();
    double innerWidth = height / std::max(c, s) - innerHeight;
    // At half right angles every box of the right height would do: there it is as high as the text.
    if (std::abs(c - s) >= 1e-6) {
        // Solves width = w * c + h * s and height = w * s + h * c for the inner box. Text of 100
        // by 20 turned by 30 degrees has a bounding box of about 96.6 by 67.3, and from that these
        // lines get 100 and 20 back. Near half right angles the divisor goes to 0, hence the test.
        innerWidth = (width * c - height * s) / (c * c - s * s);
        innerHeight = (height * c - width * s) / (c * c - s * s);
    }

    const CKeepState keep(context_);
    CGContextTranslateCTM(context_, rectangle.origin.x, rectangle.origin.y);
    // Brings any angle into the range from 0 up to 360: -90 becomes 270 and 450 becomes 90.
    const double turn = std::fmod(std::fmod(degrees, 360) + 360, 360);
    // Puts the origin where the top left corner of the inner box touches the outer one. At 90
    // degrees that is the bottom left corner of the rectangle, at 180 the bottom right one and at
    // 270 the top right one.
    if (turn <= 90)
        CGContextTranslateCTM(context_, 0, s * innerWidth);
    else if (turn <= 180)
        CGContextTranslateCTM(context_, c * innerWidth, height);
    else if (turn <= 270)
        CGContextTranslateCTM(context_, width, height - s * innerWidth);
    else
        CGContextTranslateCTM(context_, width - c * innerWidth, 0);
    // With y downwards a positive angle would turn clockwise, so the sign is changed to turn the
    // text anticlockwise. This has to follow the move, which is measured along the sides of the
    // rectangle. From here on the text is aligned as if it were level.
    CGContextRotateCTM(context_, -angle);
    line.Draw(context_, *GetFont(), color_,
              Align(innerWidth, line.GetWidth(), static_cast<int>(format.hAlign)),
              Align(innerHeight, line.GetHeight(), static_cast<int>(format.vAlign)) + line.GetAscent());
}

// Gives 0 by 0 for a null text or when no font is set.
Core::C2DSize CDrawSurface::GetRawTextSize(const char* text) const {
    return CTextLine(text, GetFont()).GetSize();
}

void CDrawSurface::OffsetOrigin(Core::C2DVector offset) {
    if (context_) CGContextTranslateCTM(context_, offset.dx, offset.dy);
}

Core::C2DPoint CDrawSurface::GetOrigin() const {
    if (!context_) return {};
    const CGAffineTransform transform = CGContextGetCTM(context_);
    return {-Round(transform.tx), -Round(transform.ty)};
}

Core::C2DRectangle CDrawSurface::GetClipRect() const {
    if (!context_) return {};
    // The system gives the box in current coordinates: after OffsetOrigin by (10, 0) the same clip
    // starts 10 further left.
    const CGRect clip = CGContextGetClipBoundingBox(context_);
    return {ToInt(clip.origin.x), ToInt(clip.origin.y), ToInt(clip.size.width + 0.5),
            ToInt(clip.size.height + 0.5)};
}

void CDrawSurface::ClipToRect(const Core::C2DRectangle& rectangle) {
    // Narrows the clip that is in force; only RestoreState widens it again.
    if (context_) CGContextClipToRect(context_, ToRect(rectangle));
}

void CDrawSurface::SaveState() {
    // The context does not know color_, so it gets a stack of its own, kept in step with the
    // context's states.
    savedColors_.push_back(color_);
    if (context_) CGContextSaveGState(context_);
}

void CDrawSurface::RestoreState() {
    // A call without a matching SaveState is ignored, so it cannot take away a state that was
    // saved on the context elsewhere.
    if (savedColors_.empty()) return;
    color_ = savedColors_.back();
    savedColors_.pop_back();
    if (context_) CGContextRestoreGState(context_);
}

// Takes over one reference to the context. A bitmap gets the surface that can reach its pixels,
// any other context the plain one.
IAdaptedDrawSurface* CreateDrawSurfaceForContext(NativeHandle context) {
    if (!context) return nullptr;
    IAdaptedDrawSurface* const surface = CreateBitmapSurface(ToContext(context));
    return surface ? surface : new CDrawSurface(ToContext(context));
}

} // namespace Brisk::Graphics
