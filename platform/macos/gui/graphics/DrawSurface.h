/*
 * Declares the surface that draws through CoreGraphics, wrapped around a single context whose
 * reference it takes over on construction. Callers give points and rectangles in the framework's
 * own types, while the private helpers work with doubles, CGImageRef and rectangles that carry
 * their own sizes. The current colour is kept twice, once in the context and once in this object,
 * so both copies have to change together, also across SaveState and RestoreState.
 */
#pragma once

#include "gui/graphics/DrawSurfaceBase.h"

#include <ApplicationServices/ApplicationServices.h>

#include <vector>

namespace Brisk::Graphics {

// Draws on any context of CoreGraphics whose origin is at the top left. Lines are smooth and as wide as the
// context says; pen styles have no effect.
class CDrawSurface : public CDrawSurfaceBase {
public:
    // Takes over one reference to the context.
    explicit CDrawSurface(CGContextRef context);
    ~CDrawSurface() override;

    // Only lends the context: no reference is added, so the caller must not release the handle.
    NativeHandle GetSystemContext() const override { return context_; }
    NativeHandle ReleaseSystemContext() override;

    void SetColor(CRGBColor color) override;
    void SetPenStyle(int) override {}
    void DrawLine(Core::C2DPoint from, Core::C2DPoint to) override;
    void DrawPoint(Core::C2DPoint point) override;
    void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) override;
    void DrawPoint(Core::C2DFloatPoint point) override;
    void SetFillColor(CRGBColor color) override;
    void FillRect(const Core::C2DRectangle& rectangle) override;

    void DrawImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                       Core::C2DSize size) override;
    void BlendImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                        Core::C2DSize size, int opacity) override;
    void DrawImageScaled(const IImage& image, const Core::C2DRectangle& source,
                         const Core::C2DRectangle& destination) override;
    void DrawBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                        Core::C2DSize size) override;
    void BlendBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                         Core::C2DSize size, int opacity) override;
    void DrawBitmapScaled(const IBitmap& bitmap, const Core::C2DRectangle& source,
                          const Core::C2DRectangle& destination) override;
    void DrawOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination) override;
    void BlendOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination, int opacity) override;
    void DrawOffscreenScaled(const IOffscreen& offscreen, const Core::C2DRectangle& destination) override;
    void CopySurface(const IDrawSurface& surface, Core::C2DPoint source, Core::C2DPoint destination,
                     Core::C2DSize size) override;

    void DrawText(const char* text, Core::C2DPoint position) override;
    // Several lines are never turned: a text with an angle is one line.
    void DrawTextInRect(const char* text, const Core::C2DRectangle& rectangle,
                        const CTextFormat& format) override;

    void OffsetOrigin(Core::C2DVector offset) override;
    Core::C2DPoint GetOrigin() const override;
    // CoreGraphics measures a clip in doubles and may place an empty one at infinity, which no int
    // can hold. ToInt in Geometry.h bounds such numbers at 1073741823 either way, so that the sum
    // of two, 2147483646, still fits.
    Core::C2DRectangle GetClipRect() const override;
    // A clip in CoreGraphics only shrinks within one graphics state. To get a wider one back, put
    // the call between SaveState and RestoreState.
    void ClipToRect(const Core::C2DRectangle& rectangle) override;
    void SaveState() override;
    void RestoreState() override;

protected:
    CRGBColor GetColor() const { return color_; }
    Core::C2DSize GetRawTextSize(const char* text) const override;

private:
    // Declared but not defined here, which is enough for the reference that DrawTurnedText takes.
    class CTextLine;

    // Doubles hold whole and fractional points alike. CoreGraphics centres a stroke on its path:
    // one of width 1 along x = 10 reaches from 9.5 to 10.5 and so half covers two columns.
    void StrokeLine(double x0, double y0, double x1, double y1);
    // The two rectangles have separate sizes, so a part of 10 by 10 can fill 20 by 20 as well as
    // its own size. Both are copies that the function may change.
    void DrawPart(CGImageRef image, Core::C2DRectangle source, Core::C2DRectangle destination, int opacity);
    void DrawBitmap(const IBitmap& bitmap, const Core::C2DRectangle& source,
                    const Core::C2DRectangle& destination, int opacity);
    // Takes exactly one line, which is why a text with an angle cannot be broken into several.
    void DrawTurnedText(const CTextLine& line, const Core::C2DRectangle& rectangle,
                        const CTextFormat& format);

    // A plain pointer counts no references, so the one taken over by the constructor must be given
    // back by hand.
    CGContextRef context_;
    std::vector<CRGBColor> savedColors_;
    // CoreGraphics has no call that reads the current colour back from a context, so GetColor
    // depends on this copy.
    CRGBColor color_;
};

} // namespace Brisk::Graphics
