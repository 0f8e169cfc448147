/*
 * Draws lines, fills, pictures and text with GDI on a context that the surface owns. Polylines and
 * text pass through the virtual DrawInColor, which hands a callback the context and colour to use,
 * so that a surface with alpha can redirect them; a callback must use these and not context_ or
 * state_.color. Images, bitmaps and offscreens end in CopyPart, BlendPart or DrawScaled, which
 * read them through a CPicture. SaveState and RestoreState keep state_ and the context in step.
 */
#include "platform/win32/gui/graphics/DrawSurface.h"

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/Font.h"
#include "gui/graphics/Image.h"
#include "gui/graphics/LineDrawing.h"
#include "gui/graphics/PixelFormat.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/graphics/BitmapSurface.h"
#include "platform/win32/gui/graphics/Bitmaps.h"
#include "platform/win32/gui/graphics/Geometry.h"
#include "platform/win32/gui/graphics/ScaleBitmap.h"

#include <algorithm>
#include <cmath>

namespace Brisk::Graphics {

namespace {

// Keeps the state of a context over a drawing that changes it.
class CKeepState {
public:
    // Going back to the level that SaveDC returned also drops anything saved after it. Selected
    // objects, modes, origin and clip return together.
    explicit CKeepState(HDC context) : context_(context), level_(SaveDC(context)) {}
    ~CKeepState() { RestoreDC(context_, level_); }
    CKeepState(const CKeepState&) = delete;
    CKeepState& operator=(const CKeepState&) = delete;

private:
    const HDC context_;
    const int level_;
};

// What LineDrawing.h draws onto: a context whose pixels lie somewhere else.
struct CContextPixels {
    void Set(int x, int y) const { SetPixelV(context, x, y, ToColorRef(color)); }
    void Blend(int x, int y, int coverage) const {
        const COLORREF old = GetPixel(context, x, y);
        // GetPixel gives this outside the clip, where there is nothing to blend with.
        if (old == CLR_INVALID) return;
        SetPixelV(context, x, y,
                  RGB(BlendChannel(GetRValue(old), color.red, coverage),
                      BlendChannel(GetGValue(old), color.green, coverage),
                      BlendChannel(GetBValue(old), color.blue, coverage)));
    }

    HDC context;
    CRGBColor color;
};

// The last column and row belong to the bounds: x = 5 with a width of 10 ends at 14.
CPixelBounds ToBounds(const Core::C2DRectangle& r) {
    return {r.origin.x, r.origin.y, r.origin.x + r.size.width - 1, r.origin.y + r.size.height - 1};
}

// Alignment counts halves of the free space: with room 100 and extent 40, alignment 0 gives 0, 1
// gives 30 and 2 gives 60. A larger extent makes the offset negative.
int Align(int room, int extent, int alignment) { return (room - extent) * alignment / 2; }

void Blend(HDC target, const Core::C2DRectangle& to, HDC source, const Core::C2DRectangle& from, int opacity,
           bool hasAlpha) {
    // Without the clamp an opacity of 256 would wrap to 0 in the byte. With AC_SRC_ALPHA the
    // source colours must be premultiplied.
    const BLENDFUNCTION function = {AC_SRC_OVER, 0, static_cast<BYTE>(std::clamp(opacity, 0, 255)),
                                    static_cast<BYTE>(hasAlpha ? AC_SRC_ALPHA : 0)};
    AlphaBlend(target, to.origin.x, to.origin.y, to.size.width, to.size.height, source, from.origin.x,
               from.origin.y, from.size.width, from.size.height, function);
}

} // namespace

// A bitmap to draw from. Only our own have alpha; others become opaque for a surface that has it.
class CDrawSurface::CPicture {
public:
    // A plain copy of a bitmap without alpha would leave no usable alpha on a surface that has it,
    // so an opaque copy is read instead; if that cannot be made, the bitmap itself is. The order
    // of the fields matters: context_ is built from copy_ and destroyed before it, which deselects
    // the copy in time for its deletion.
    CPicture(HBITMAP bitmap, const CDrawSurface& surface)
        : hasAlpha_(SystemBitmap::GetBitsPerPixel(bitmap) == 32 && HasShareablePixels(bitmap)),
          copy_(bitmap && !hasAlpha_ && surface.GetAlphaBitmap() ? CreateOpaqueCopy(bitmap) : nullptr,
                SystemBitmap::Release),
          context_(copy_ ? ToBitmap(copy_.get()) : bitmap) {}

    explicit operator bool() const { return static_cast<bool>(context_); }
    HDC GetContext() const { return context_.Get(); }
    // Not always the bitmap passed in: it may be the opaque copy or a share made by
    // CBitmapContext.
    HBITMAP GetBitmap() const { return ToBitmap(GetCurrentObject(context_.Get(), OBJ_BITMAP)); }
    bool HasAlpha() const { return hasAlpha_ || copy_; }

private:
    const bool hasAlpha_;
    const std::unique_ptr<void, void (*)(NativeHandle)> copy_;
    const CBitmapContext context_;
};

CDrawSurface::~CDrawSurface() {
    if (!context_) return;
    if (const HWND window = WindowFromDC(context_)) {
        ReleaseDC(window, context_);
        return;
    }
    // Asked for while the context still exists, but released after it, because a selected bitmap
    // cannot be deleted.
    const HGDIOBJ bitmap = GetCurrentObject(context_, OBJ_BITMAP);
    DeleteDC(context_);
    SystemBitmap::Release(bitmap);
}

// The caller owns the context from here on, and the destructor finds nothing to free.
NativeHandle CDrawSurface::ReleaseSystemContext() { return std::exchange(context_, nullptr); }

// The area is not needed for drawing directly; CBitmapSurface sizes its scratch bitmap by it. The
// callback may change the context, whose state is put back afterwards.
void CDrawSurface::DrawInColor(const Core::C2DRectangle&, const CDrawing& draw) {
    if (!context_) return;
    const CKeepState keep(context_);
    draw(context_, ToColorRef(state_.color));
}

void CDrawSurface::DrawLine(Core::C2DPoint from, Core::C2DPoint to) {
    const Core::C2DPoint points[] = {from, to};
    DrawPolyline(points, 2);
}

void CDrawSurface::DrawPolyline(const Core::C2DPoint* points, int count) {
    if (count < 2) return;
    std::vector<POINT> corners;
    // Corners of the box around the points: (5, 9) and (2, 12) give (2, 9) and (5, 12).
    Core::C2DPoint first = points[0], last = points[0];
    for (int i = 0; i < count; ++i) {
        corners.push_back({points[i].x, points[i].y});
        first = {std::min(first.x, points[i].x), std::min(first.y, points[i].y)};
        last = {std::max(last.x, points[i].x), std::max(last.y, points[i].y)};
    }
    DrawInColor(Core::C2DRectangle::FromCorners(first, last), [&](HDC context, COLORREF color) {
        const HPEN pen = CreatePen(state_.penStyle, 1, color);
        const HGDIOBJ former = SelectObject(context, pen);
        // Keeps the gaps of a broken pen from being filled with the background colour.
        SetBkMode(context, TRANSPARENT);
        Polyline(context, corners.data(), count);
        // Windows leaves it out.
        if (HasSolidPen()) SetPixelV(context, corners.back().x, corners.back().y, color);
        SelectObject(context, former);
        DeleteObject(pen);
    });
}

void CDrawSurface::DrawPoint(Core::C2DPoint point) {
    if (context_) SetPixelV(context_, point.x, point.y, ToColorRef(state_.color));
}

void CDrawSurface::DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) {
    DrawSmoothLine(CContextPixels{context_, state_.color}, {from.x, from.y, to.x, to.y},
                   ToBounds(GetClipRect()));
}

void CDrawSurface::DrawPoint(Core::C2DFloatPoint point) {
    DrawSmoothPoint(CContextPixels{context_, state_.color}, point.x, point.y, ToBounds(GetClipRect()), false);
}

void CDrawSurface::FillRect(const Core::C2DRectangle& rectangle) {
    if (!context_ || rectangle.IsEmpty()) return;
    const RECT r = ToRect(rectangle);
    const HBRUSH brush = CreateSolidBrush(ToColorRef(state_.fillColor));
    ::FillRect(context_, &r, brush);
    DeleteObject(brush);
}

void CDrawSurface::CopyPart(HBITMAP bitmap, Core::C2DRectangle source, Core::C2DPoint destination) {
    const CPicture picture(bitmap, *this);
    // A null bitmap makes the picture false, so an image without a system image draws nothing.
    if (!context_ || !picture) return;
    BitBlt(context_, destination.x, destination.y, source.size.width, source.size.height,
           picture.GetContext(), source.origin.x, source.origin.y, SRCCOPY);
}

void CDrawSurface::BlendPart(HBITMAP bitmap, Core::C2DRectangle source, Core::C2DPoint destination,
                             int opacity) {
    const CPicture picture(bitmap, *this);
    if (!context_ || !picture) return;
    // Windows refuses a part that leaves the picture.
    const Core::C2DRectangle inside =
        source.Intersection(Core::C2DRectangle({0, 0}, SystemBitmap::GetSize(bitmap)));
    if (inside.IsEmpty()) return;
    // What is cut off at the left or top moves the destination as well: source x = -3 with width
    // 10 becomes x = 0 with width 7, and a destination of 20 becomes 23.
    Blend(context_, {destination + (inside.origin - source.origin), inside.size}, picture.GetContext(),
          inside, opacity, picture.HasAlpha());
}

void CDrawSurface::DrawScaled(HBITMAP bitmap, Core::C2DRectangle source,
                              const Core::C2DRectangle& destination) {
    const CPicture picture(bitmap, *this);
    source = source.Intersection(Core::C2DRectangle({0, 0}, SystemBitmap::GetSize(bitmap)));
    if (!context_ || !picture || source.IsEmpty() || destination.IsEmpty()) return;
    const Core::C2DPoint to = destination.origin;
    const Core::C2DSize size = destination.size;
    // StretchBlt does not blend by alpha, so this way is for surfaces without it. After HALFTONE
    // is set, Windows wants the brush origin set again.
    if (!GetAlphaBitmap()) {
        const CKeepState keep(context_);
        SetStretchBltMode(context_, HALFTONE);
        SetBrushOrgEx(context_, 0, 0, nullptr);
        StretchBlt(context_, to.x, to.y, size.width, size.height, picture.GetContext(), source.origin.x,
                   source.origin.y, source.size.width, source.size.height, SRCCOPY);
        return;
    }
    if (FillWithScaled(picture.GetBitmap(), source, size)) return;
    // This zeroes colour and alpha alike, and blending over zero leaves just the scaled picture
    // with its own alpha.
    PatBlt(context_, to.x, to.y, size.width, size.height, BLACKNESS);
    Blend(context_, destination, picture.GetContext(), source, 255, true);
}

// The best quality, for a picture that becomes the whole bitmap.
bool CDrawSurface::FillWithScaled(HBITMAP bitmap, const Core::C2DRectangle& source,
                                  Core::C2DSize size) const {
    const HBITMAP target = GetAlphaBitmap();
    RECT clip;
    // ScaleBitmap gets no context and so cannot follow a clip; one of several rectangles or of
    // another size is turned down. On false DrawScaled blends instead. The tests run in this order
    // because clip is unset until GetClipBox succeeds.
    return SystemBitmap::GetSize(target) == size && GetClipBox(context_, &clip) == SIMPLEREGION &&
           ToRectangle(clip).size == size && ScaleBitmap(bitmap, source, target);
}

void CDrawSurface::DrawImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                                 Core::C2DSize size) {
    CopyPart(GetImageBitmap(image.GetSystemImage()), {source, size}, destination);
}

void CDrawSurface::BlendImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                                  Core::C2DSize size, int opacity) {
    BlendPart(GetImageBitmap(image.GetSystemImage()), {source, size}, destination, opacity);
}

void CDrawSurface::DrawImageScaled(const IImage& image, const Core::C2DRectangle& source,
                                   const Core::C2DRectangle& destination) {
    DrawScaled(GetImageBitmap(image.GetSystemImage()), source, destination);
}

void CDrawSurface::DrawBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                                  Core::C2DSize size) {
    CopyPart(ToBitmap(bitmap.GetSystemBitmap()), {source, size}, destination);
}

void CDrawSurface::BlendBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                                   Core::C2DSize size, int opacity) {
    BlendPart(ToBitmap(bitmap.GetSystemBitmap()), {source, size}, destination, opacity);
}

void CDrawSurface::DrawBitmapScaled(const IBitmap& bitmap, const Core::C2DRectangle& source,
                                    const Core::C2DRectangle& destination) {
    DrawScaled(ToBitmap(bitmap.GetSystemBitmap()), source, destination);
}

void CDrawSurface::DrawOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination) {
    CopyPart(ToBitmap(offscreen.GetSystemBitmap()), {{0, 0}, offscreen.GetSize()}, destination);
}

void CDrawSurface::BlendOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination, int opacity) {
    BlendPart(ToBitmap(offscreen.GetSystemBitmap()), {{0, 0}, offscreen.GetSize()}, destination, opacity);
}

void CDrawSurface::DrawOffscreenScaled(const IOffscreen& offscreen, const Core::C2DRectangle& destination) {
    DrawScaled(ToBitmap(offscreen.GetSystemBitmap()), {{0, 0}, offscreen.GetSize()}, destination);
}

void CDrawSurface::CopySurface(const IDrawSurface& surface, Core::C2DPoint source, Core::C2DPoint destination,
                               Core::C2DSize size) {
    const auto from = static_cast<HDC>(surface.GetSystemContext());
    if (!context_ || !from) return;
    BitBlt(context_, destination.x, destination.y, size.width, size.height, from, source.x, source.y,
           SRCCOPY);
}

// Without a font of the framework it is the one that the context has.
NativeHandle CDrawSurface::GetNativeFont() const {
    const NativeHandle font = GetFont() ? GetFont()->GetNativeFont() : nullptr;
    return font ? font : GetCurrentObject(context_, OBJ_FONT);
}

// The height comes from the font, not the text, so an empty text still measures one line.
// DrawTextInRect uses that for its line height.
Core::C2DSize CDrawSurface::GetRawTextSize(const char* text) const {
    if (!text || !context_) return {};
    const std::wstring wide = System::GetWideText(text);
    const HGDIOBJ former = SelectObject(context_, GetNativeFont());
    SIZE size{};
    TEXTMETRICW metrics{};
    GetTextExtentPoint32W(context_, wide.c_str(), static_cast<int>(wide.size()), &size);
    GetTextMetricsW(context_, &metrics);
    SelectObject(context_, former);
    return {static_cast<int>(size.cx), static_cast<int>(metrics.tmHeight)};
}

void CDrawSurface::PutText(const char* text, Core::C2DPoint position) {
    const Core::C2DSize size = GetRawTextSize(text);
    // Letters may reach over their neighbours, and turned ones anywhere around the position.
    const int margin = IsTurned() ? size.width + size.height : size.height;
    // A text of 50 by 12 gets an area of 74 by 36; turned, the margin is 62 and the area 174 by
    // 136. Letters beyond it would be lost on a surface that draws through a scratch bitmap.
    const Core::C2DRectangle area(position.x - margin, position.y - margin, size.width + 2 * margin,
                                  size.height + 2 * margin);
    const std::wstring wide = System::GetWideText(text);
    DrawInColor(area, [&](HDC context, COLORREF color) {
        // The context may be a fresh one with default settings, so font, colour, background mode
        // and alignment are set here and not expected.
        const HGDIOBJ former = SelectObject(context, GetNativeFont());
        SetTextColor(context, color);
        SetBkMode(context, TRANSPARENT);
        SetTextAlign(context, TA_LEFT | TA_TOP);
        TextOutW(context, position.x, position.y, wide.c_str(), static_cast<int>(wide.size()));
        SelectObject(context, former);
    });
}

void CDrawSurface::DrawText(const char* text, Core::C2DPoint position) {
    if (!text || !context_) return;
    if (!HasTransparentText()) FillRect({position, GetRawTextSize(text)});
    PutText(text, position);
}

void CDrawSurface::DrawTextInRect(const char* text, const Core::C2DRectangle& rectangle,
                                  const CTextFormat& format) {
    if (!text || !context_) return;
    if (!HasTransparentText()) FillRect(rectangle);
    const Core::C2DPoint corner = rectangle.origin;
    if (IsTurned()) {
        // The text starts at its own top left corner, which lies somewhere on the edge of its bounds.
        constexpr double pi = 3.14159265358979323846;
        const double angle = GetFont()->GetEscapement() / 180 * pi;
        const double c = std::cos(angle), s = std::sin(angle);
        const Core::C2DSize size = GetRawTextSize(text);
        // On the screen y grows downwards, so the text runs along (c, -s) and its height along (s,
        // c). The sums are how far the turned box reaches left of and above the starting point, as
        // values of 0 or less.
        const double left = std::min(size.width * c, 0.0) + std::min(size.height * s, 0.0);
        const double top = std::min(-size.width * s, 0.0) + std::min(size.height * c, 0.0);
        // With c = 0, s = 1 and a size of 50 by 12, top is -50: the text starts 50 below the
        // corner and runs up to it. Adding 0.5 before the cast rounds to the nearest pixel.
        return PutText(text,
                       corner + Core::C2DVector(static_cast<int>(0.5 - left), static_cast<int>(0.5 - top)));
    }
    const bool isSingle = format.flags & CTextFormat::SingleLine;
    const int lineHeight = GetRawTextSize("").height;
    int y = corner.y;
    // Wrapped text starts at the top; a single line is placed by vAlign: height 40, line height 16
    // and alignment 1 move it down by 12.
    if (isSingle) y += Align(rectangle.size.height, lineHeight, static_cast<int>(format.vAlign));
    for (const std::string& line :
         isSingle ? std::vector<std::string>{text} : GetLines(text, format, rectangle.size.width)) {
        const int width = GetRawTextSize(line.c_str()).width;
        PutText(line.c_str(),
                {corner.x + Align(rectangle.size.width, width, static_cast<int>(format.hAlign)), y});
        // Nothing stops at the lower edge: further lines are drawn below the rectangle unless the
        // clip cuts them off.
        y += lineHeight;
    }
}

void CDrawSurface::OffsetOrigin(Core::C2DVector offset) {
    if (context_) OffsetViewportOrgEx(context_, offset.dx, offset.dy, nullptr);
}

Core::C2DPoint CDrawSurface::GetOrigin() const {
    POINT origin{};
    // Finds the pixel where the logical point (0, 0) lands; without a context it stays (0, 0).
    if (context_) LPtoDP(context_, &origin, 1);
    return {static_cast<int>(origin.x), static_cast<int>(origin.y)};
}

Core::C2DRectangle CDrawSurface::GetClipRect() const {
    RECT clip{};
    // Errors and an empty region both rank at or below NULLREGION and give an empty rectangle. For
    // a clip of several parts the result is the box around them, in logical coordinates.
    return context_ && GetClipBox(context_, &clip) > NULLREGION ? ToRectangle(clip) : Core::C2DRectangle();
}

void CDrawSurface::ClipToRect(const Core::C2DRectangle& rectangle) {
    const RECT r = ToRect(rectangle);
    if (context_) IntersectClipRect(context_, r.left, r.top, r.right, r.bottom);
}

void CDrawSurface::SaveState() {
    // Two stacks grow together: savedStates_ for state_, and that of the context for its origin
    // and clip.
    savedStates_.push_back(state_);
    if (context_) SaveDC(context_);
}

void CDrawSurface::RestoreState() {
    // A call without a matching SaveState does nothing, so it cannot undo a state that someone
    // else saved on the context.
    if (savedStates_.empty()) return;
    state_ = savedStates_.back();
    savedStates_.pop_back();
    if (context_) RestoreDC(context_, -1);
}

IAdaptedDrawSurface* CreateDrawSurfaceForContext(NativeHandle context) {
    if (!context) return nullptr;
    const auto native = static_cast<HDC>(context);
    // If this gives null the context is untouched, and the plain surface takes it over instead.
    IAdaptedDrawSurface* const surface = CreateBitmapSurface(native);
    return surface ? surface : new CDrawSurface(native);
}

} // namespace Brisk::Graphics
