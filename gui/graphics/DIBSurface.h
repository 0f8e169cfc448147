#pragma once

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/LineDrawing.h"
#include "gui/graphics/PixelFormat.h"

namespace Brisk::Graphics {

// A surface on one of our bitmaps: lines and points are written into the pixels, so that they look the same
// on every system. Allocates nothing. `Base` is the system's surface. It offers
//
//   CRGBColor GetColor() const;
//   bool HasSolidPen() const;        the base itself draws lines of other styles
//   CPenArea GetPenArea() const;     with `origin`, `bounds` and IsVisible (x, y), all in pixels of the
//   bitmap
template <class Format, class Base>
class TDIBSurface : public Base {
public:
    // Whatever the base is made of keeps the pixels alive.
    template <class Context>
    TDIBSurface(Context context, const TPixels<Format>& pixels) : Base(context), pixels_(pixels) {}

    void DrawLine(Core::C2DPoint from, Core::C2DPoint to) override {
        if (!this->HasSolidPen()) return Base::DrawLine(from, to);
        if (const CPen pen{*this}) pen.DrawLine(from, to);
    }
    void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) override {
        if (const CPen pen{*this}) pen.DrawLine(from, to);
    }
    void DrawPolyline(const Core::C2DPoint* points, int count) override {
        if (!this->HasSolidPen()) return Base::DrawPolyline(points, count);
        DrawLines(points, count);
    }
    void DrawPolyline(const Core::C2DFloatPoint* points, int count) override { DrawLines(points, count); }
    void DrawPoint(Core::C2DPoint point) override { DrawPoints(&point, 1); }
    void DrawPoint(Core::C2DFloatPoint point) override { DrawPoints(&point, 1); }
    void DrawPoints(const Core::C2DPoint* points, int count) override { DrawEach(points, count); }
    void DrawPoints(const Core::C2DFloatPoint* points, int count) override { DrawEach(points, count); }

private:
    // Where and with what the pen draws right now; what LineDrawing.h draws onto.
    class CPen {
    public:
        explicit CPen(const TDIBSurface& surface)
            : pixels_(surface.pixels_),
              color_(Format::FromColor(surface.GetColor())),
              area_(surface.GetPenArea()) {}

        explicit operator bool() const { return !area_.bounds.IsEmpty(); }

        void Set(int x, int y) const {
            if (area_.IsVisible(x, y)) pixels_.At(x, y) = color_;
        }
        void Blend(int x, int y, int coverage) const {
            if (!area_.IsVisible(x, y)) return;
            auto& pixel = pixels_.At(x, y);
            pixel = Format::Blend(pixel, color_, coverage);
        }

        void DrawLine(Core::C2DPoint from, Core::C2DPoint to) const {
            const int64_t x = area_.origin.x, y = area_.origin.y;
            DrawPixelLine(*this, {from.x + x, from.y + y, to.x + x, to.y + y}, area_.bounds);
        }
        void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) const {
            const double x = area_.origin.x, y = area_.origin.y;
            DrawSmoothLine(*this, {from.x + x, from.y + y, to.x + x, to.y + y}, area_.bounds);
        }
        void DrawPoint(Core::C2DPoint point) const {
            const CPixelBounds& bounds = area_.bounds;
            const int64_t x = int64_t{point.x} + area_.origin.x, y = int64_t{point.y} + area_.origin.y;
            if (x >= bounds.left && x <= bounds.right && y >= bounds.top && y <= bounds.bottom)
                Set(static_cast<int>(x), static_cast<int>(y));
        }
        void DrawPoint(Core::C2DFloatPoint point) const {
            DrawSmoothPoint(*this, double{point.x} + area_.origin.x, double{point.y} + area_.origin.y,
                            area_.bounds);
        }

    private:
        TPixels<Format> pixels_;
        typename Format::Pixel color_;
        typename Base::CPenArea area_;
    };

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

// Of a surface: the pixels that a rectangular clip leaves of a bitmap.
inline CPixelBounds GetPenBounds(Core::C2DRectangle clip, Core::C2DPoint origin, Core::C2DSize bitmap) {
    clip.Offset({origin.x, origin.y});
    clip = clip.Intersection({{0, 0}, bitmap});
    return {clip.origin.x, clip.origin.y, clip.origin.x + clip.size.width - 1,
            clip.origin.y + clip.size.height - 1};
}

} // namespace Brisk::Graphics
