/*
 * Draws lines and points straight into the pixels of a bitmap context and leaves most other
 * drawing to CDrawSurface. CreateBitmapSurface picks a TDIBSurface for the context's pixel format,
 * or a plain CBitmapSurface when the format is not known. Each call that draws lines or points
 * makes a CPen, which takes over the color, origin and clip of that moment. The pen moves the
 * points by the origin and hands itself, with its bounds, to the functions of LineDrawing.h.
 */
#include "platform/macos/graphics/BitmapSurface.h"

#include "gui/graphics/LineDrawing.h"
#include "gui/graphics/PixelFormat.h"
#include "platform/macos/graphics/BitmapContext.h"

#include <algorithm>

namespace Brisk::Graphics {

namespace {

int Round(double value) { return static_cast<int>(value + 0.5); }

// The pen of a bitmap surface. Allocates nothing.
template <class Format>
class TDIBSurface : public CBitmapSurface {
public:
    explicit TDIBSurface(CGContextRef context)
        : CBitmapSurface(context),
          pixels_(GetBitmapContextData(context), GetBitmapContextSize(context).width,
                  GetBitmapContextSize(context).height) {}

    void DrawLine(Core::C2DPoint from, Core::C2DPoint to) override {
        if (const CPen pen{*this}) pen.DrawLine(from, to);
    }
    void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) override {
        if (const CPen pen{*this}) pen.DrawLine(from, to);
    }
    void DrawPolyline(const Core::C2DPoint* points, int count) override { DrawLines(points, count); }
    void DrawPolyline(const Core::C2DFloatPoint* points, int count) override { DrawLines(points, count); }
    void DrawPoint(Core::C2DPoint point) override { DrawPoints(&point, 1); }
    void DrawPoint(Core::C2DFloatPoint point) override { DrawPoints(&point, 1); }
    void DrawPoints(const Core::C2DPoint* points, int count) override { DrawEach(points, count); }
    void DrawPoints(const Core::C2DFloatPoint* points, int count) override { DrawEach(points, count); }

    // The pixels belong to the context, so they are let go before it is handed over, and the base
    // class then detaches its bitmap for the same reason. A pen made afterwards stops before it
    // asks for an origin or a clip.
    NativeHandle ReleaseSystemContext() override {
        pixels_ = {};
        return CBitmapSurface::ReleaseSystemContext();
    }

private:
    // Where and with what the pen draws right now; what LineDrawing.h draws onto.
    class CPen {
    public:
        explicit CPen(const TDIBSurface& surface)
            : pixels_(surface.pixels_), color_(Format::FromColor(surface.GetColor())) {
            if (!pixels_) return;
            origin_ = surface.GetOrigin();
            Core::C2DRectangle clip = surface.GetClipRect();
            // The clip counts from the origin, so it is moved to the bitmap's own pixels before it
            // is cut to the bitmap's area.
            clip.Offset({origin_.x, origin_.y});
            clip = clip.Intersection({0, 0, pixels_.GetWidth(), pixels_.GetHeight()});
            // The bounds include their last pixel: a clip that starts at 10 with a width of 5
            // gives 10 to 14.
            bounds_ = {clip.origin.x, clip.origin.y, clip.origin.x + clip.size.width - 1,
                       clip.origin.y + clip.size.height - 1};
        }

        explicit operator bool() const { return !bounds_.IsEmpty(); }

        // Takes pixels of the bitmap, with the origin already added, and makes no test of its own:
        // DrawPoint compares with bounds_ first.
        void Set(int x, int y) const { pixels_.At(x, y) = color_; }
        void Blend(int x, int y, int coverage) const {
            auto& pixel = pixels_.At(x, y);
            pixel = Format::Blend(pixel, color_, coverage);
        }

        void DrawLine(Core::C2DPoint from, Core::C2DPoint to) const {
            // In 64 bits, as a coordinate near the limit of int would overflow when the origin is
            // added.
            const int64_t x = origin_.x, y = origin_.y;
            DrawPixelLine(*this, {from.x + x, from.y + y, to.x + x, to.y + y}, bounds_);
        }
        void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) const {
            const double x = origin_.x, y = origin_.y;
            DrawSmoothLine(*this, {from.x + x, from.y + y, to.x + x, to.y + y}, bounds_);
        }
        void DrawPoint(Core::C2DPoint point) const {
            const int64_t x = int64_t{point.x} + origin_.x, y = int64_t{point.y} + origin_.y;
            if (x >= bounds_.left && x <= bounds_.right && y >= bounds_.top && y <= bounds_.bottom)
                Set(static_cast<int>(x), static_cast<int>(y));
        }
        void DrawPoint(Core::C2DFloatPoint point) const {
            DrawSmoothPoint(*this, double{point.x} + origin_.x, double{point.y} + origin_.y, bounds_);
        }

    private:
        TPixels<Format> pixels_;
        typename Format::Pixel color_;
        Core::C2DPoint origin_;
        CPixelBounds bounds_;
    };

    // One pen serves all the lines, so color, origin and clip are read once. Three points give two
    // lines, fewer than two points give none.
    template <class Point>
    void DrawLines(const Point* points, int count) const {
        const CPen pen(*this);
        if (!pen) return;
        for (int i = 1; i < count; ++i)
            pen.DrawLine(points[i - 1], points[i]);
    }

    template <class Point>
    void DrawEach(const Point* points, int count) const {
        const CPen pen(*this);
        if (!pen) return;
        for (int i = 0; i < count; ++i)
            pen.DrawPoint(points[i]);
    }

    TPixels<Format> pixels_;
};

} // namespace

CBitmapSurface::CBitmapSurface(CGContextRef context) : CDrawSurface(context), bitmap_(context) {}

// The context's own y counts from the bottom.
Core::C2DPoint CBitmapSurface::GetOrigin() const {
    const NativeHandle context = GetSystemContext();
    if (!context) return {};
    const CGAffineTransform transform = CGContextGetCTM(ToContext(context));
    // With a bitmap 100 high and a ty of 80, the origin lies 100 - 80 = 20 rows below the top.
    return {Round(transform.tx), bitmap_.GetSize().height - Round(transform.ty)};
}

NativeHandle CBitmapSurface::ReleaseSystemContext() {
    bitmap_.Detach();
    return CDrawSurface::ReleaseSystemContext();
}

IAdaptedDrawSurface* CreateBitmapSurface(CGContextRef context) {
    // No surface has been made yet, so the reference to the context stays with the caller.
    if (!GetBitmapContextData(context)) return nullptr;
    IAdaptedDrawSurface* surface = nullptr;
    // Only the type of format matters: it picks the instance of TDIBSurface. When no format
    // matches, the plain surface draws its lines through CoreGraphics instead.
    const bool known = WithPixelFormat(GetBitmapContextBitsPerPixel(context), [&](auto format) {
        surface = new TDIBSurface<decltype(format)>(context);
    });
    return known ? surface : new CBitmapSurface(context);
}

} // namespace Brisk::Graphics
