/*
 * Declares a surface that owns a CoreGraphics context and implements the drawing interface on it.
 * It is also the base of CBitmapSurface, which replaces the origin, the bitmap and the release of
 * the context, and through that of TDIBSurface, which draws lines and points itself. These rely on
 * GetColor, GetOrigin and GetClipRect for the state that a line needs. Color, font and text
 * background are kept in fields beside the context.
 */
#pragma once

#include "gui/graphics/DrawSurface.h"

#include <ApplicationServices/ApplicationServices.h>

#include <memory>
#include <string>
#include <vector>

namespace Brisk::Graphics {

// Draws on any context of CoreGraphics whose origin is at the top left. Lines are smooth and as wide as the
// context says; pen styles have no effect.
class CDrawSurface : public virtual IAdaptedDrawSurface {
public:
    // Takes over one reference to the context.
    explicit CDrawSurface(CGContextRef context);
    ~CDrawSurface() override;
    // A copy would hold the same context, with only one reference between the two surfaces.
    CDrawSurface(const CDrawSurface&) = delete;
    CDrawSurface& operator=(const CDrawSurface&) = delete;

    NativeHandle GetSystemContext() const override { return context_; }
    // A derived class that holds something of the context has to drop it first and then call this
    // one, as CBitmapSurface does with its bitmap.
    NativeHandle ReleaseSystemContext() override;

    void SetColor(CRGBColor color) override;
    void SetPenStyle(int) override {}
    // The overloads for whole and for broken coordinates belong together: a derived class that
    // declares one hides the other from calls through its own type, so TDIBSurface overrides both.
    void DrawLine(Core::C2DPoint from, Core::C2DPoint to) override;
    void DrawPolyline(const Core::C2DPoint* points, int count) override;
    void DrawPoint(Core::C2DPoint point) override;
    void DrawPoints(const Core::C2DPoint* points, int count) override;
    void DrawRect(const Core::C2DRectangle& rectangle) override;
    void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) override;
    void DrawPolyline(const Core::C2DFloatPoint* points, int count) override;
    void DrawPoint(Core::C2DFloatPoint point) override;
    void DrawPoints(const Core::C2DFloatPoint* points, int count) override;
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

    void DrawText(const char* text, Core::C2DPoint position) override;
    // Several lines are never turned: a text with an angle is one line.
    void DrawTextInRect(const char* text, const Core::C2DRectangle& rectangle,
                        const CTextFormat& format) override;
    void SetFont(const IFont& font) override;
    void SetTransparentTextBackground(bool transparent) override { transparentText_ = transparent; }
    Core::C2DSize GetTextSize(const char* text) const override;
    Core::C2DSize GetTextSizeInRect(const char* text, const CTextFormat& format, int width) const override;

    void OffsetOrigin(Core::C2DVector offset) override;
    Core::C2DPoint GetOrigin() const override;
    // Counts from the origin, not from the corner of the context: TDIBSurface adds GetOrigin to it
    // before it cuts it to the bitmap. An override that breaks this would clip lines in the wrong
    // place.
    Core::C2DRectangle GetClipRect() const override;
    void ClipToRect(const Core::C2DRectangle& rectangle) override;
    void SaveState() override;
    void RestoreState() override;

    // Callers have to expect null, as a context need not have pixels; CBitmapSurface gives its
    // bitmap here.
    IBitmap* GetBitmap() const override { return nullptr; }

protected:
    // For derived classes that write pixels themselves. TDIBSurface asks for it whenever it makes
    // a pen, so a new color counts from the next call on.
    CRGBColor GetColor() const { return color_; }

private:
    // Named only, as DrawTurnedText takes it by reference and needs no definition here.
    class CTextLine;

    void StrokeLine(double x0, double y0, double x1, double y1);
    void DrawPart(CGImageRef image, Core::C2DRectangle source, Core::C2DRectangle destination, int opacity);
    void DrawBitmap(const IBitmap& bitmap, const Core::C2DRectangle& source,
                    const Core::C2DRectangle& destination, int opacity);
    bool IsTurned() const;
    Core::C2DSize GetRawTextSize(const char* text) const;
    std::vector<std::string> GetLines(const char* text, const CTextFormat& format, int width) const;
    void DrawTurnedText(const CTextLine& line, const Core::C2DRectangle& rectangle,
                        const CTextFormat& format);

    CGContextRef context_;
    std::vector<CRGBColor> savedColors_;
    CRGBColor color_;
    std::unique_ptr<IFont> font_;
    bool transparentText_ = true;
};

} // namespace Brisk::Graphics
