#pragma once

#include "gui/graphics/DrawSurfaceBase.h"
#include "platform/win32/WindowsApi.h"

#include <functional>
#include <string>
#include <vector>

namespace Brisk::Graphics {

inline COLORREF ToColorRef(CRGBColor color) { return RGB(color.red, color.green, color.blue); }

// Draws on any context of Windows. What the framework sets, such as colour and font, is selected into the
// context only while something is drawn with it.
class CDrawSurface : public CDrawSurfaceBase {
public:
    // Takes over the context; a memory context brings its bitmap along.
    explicit CDrawSurface(HDC context) : context_(context) {}
    ~CDrawSurface() override;

    NativeHandle GetSystemContext() const override { return context_; }
    NativeHandle ReleaseSystemContext() override;

    void SetColor(CRGBColor color) override { state_.color = color; }
    void SetPenStyle(int style) override { state_.penStyle = style; }
    void DrawLine(Core::C2DPoint from, Core::C2DPoint to) override;
    void DrawPolyline(const Core::C2DPoint* points, int count) override;
    void DrawPoint(Core::C2DPoint point) override;
    void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) override;
    using CDrawSurfaceBase::DrawPolyline;
    void DrawPoint(Core::C2DFloatPoint point) override;
    void SetFillColor(CRGBColor color) override { state_.fillColor = color; }
    void FillRect(const Core::C2DRectangle& rectangle) override;

    // The first of each three replaces what lies below, also where the picture is transparent.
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
    // A text with an angle starts in the corner of the rectangle, whatever the format.
    void DrawTextInRect(const char* text, const Core::C2DRectangle& rectangle,
                        const CTextFormat& format) override;

    void OffsetOrigin(Core::C2DVector offset) override;
    Core::C2DPoint GetOrigin() const override;
    Core::C2DRectangle GetClipRect() const override;
    void ClipToRect(const Core::C2DRectangle& rectangle) override;
    void SaveState() override;
    void RestoreState() override;

protected:
    // Draws on a context in a colour; may leave anything selected but must not keep it.
    using CDrawing = std::function<void(HDC context, COLORREF color)>;

    HDC GetContext() const { return context_; }
    CRGBColor GetColor() const { return state_.color; }
    bool HasSolidPen() const { return state_.penStyle == PS_SOLID; }
    // The drawing, in the colour of the surface, touches nothing outside the area.
    virtual void DrawInColor(const Core::C2DRectangle& area, const CDrawing& draw);
    // The bitmap below when its pixels have alpha, else null.
    virtual HBITMAP GetAlphaBitmap() const { return nullptr; }
    Core::C2DSize GetRawTextSize(const char* text) const override;

private:
    struct CState {
        CRGBColor color;
        CRGBColor fillColor;
        int penStyle = PS_SOLID;
    };
    class CPicture;

    void CopyPart(HBITMAP bitmap, Core::C2DRectangle source, Core::C2DPoint destination);
    void BlendPart(HBITMAP bitmap, Core::C2DRectangle source, Core::C2DPoint destination, int opacity);
    void DrawScaled(HBITMAP bitmap, Core::C2DRectangle source, const Core::C2DRectangle& destination);
    bool FillWithScaled(HBITMAP bitmap, const Core::C2DRectangle& source, Core::C2DSize size) const;
    void PutText(const char* text, Core::C2DPoint position);
    NativeHandle GetNativeFont() const;

    HDC context_;
    CState state_;
    std::vector<CState> savedStates_;
};

} // namespace Brisk::Graphics
