#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"
#include "gui/graphics/RGBColor.h"
#include "gui/graphics/TextFormat.h"

namespace Brisk::Graphics {

class IBitmap;
class IDrawSurface;
class IFont;
class IImage;

// A drawing area of the system that is not on the screen.
class IOffscreen {
public:
    virtual ~IOffscreen() = default;
    virtual NativeHandle GetSystemBitmap() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    // The caller owns the surface. It is made to suit the reference surface when one is given.
    virtual IDrawSurface* CreateDrawSurface(IDrawSurface* reference = nullptr) const = 0;
};

// Where drawers draw: a window, a bitmap or anything else the system can draw on. Coordinates are pixels from
// the surface's origin, y grows downwards. Opacities run from 0 to 255. Texts are UTF-8; null draws nothing
// and measures (0, 0).
class IDrawSurface {
public:
    virtual ~IDrawSurface() = default;
    virtual NativeHandle GetSystemContext() const = 0;

    // The colour of lines, points and texts.
    virtual void SetColor(CRGBColor color) = 0;
    // 0 solid, 1 dash, 2 dot, 3 dash-dot, 4 dash-dot-dot, where the system has them.
    virtual void SetPenStyle(int style) = 0;
    // Lines in integers are made of whole pixels, those in floats are smooth.
    virtual void DrawLine(Core::C2DPoint from, Core::C2DPoint to) = 0;
    virtual void DrawPolyline(const Core::C2DPoint* points, int count) = 0;
    virtual void DrawPoint(Core::C2DPoint point) = 0;
    virtual void DrawPoints(const Core::C2DPoint* points, int count) = 0;
    // The outline, inside the rectangle.
    virtual void DrawRect(const Core::C2DRectangle& rectangle) = 0;
    virtual void DrawLine(Core::C2DFloatPoint from, Core::C2DFloatPoint to) = 0;
    virtual void DrawPolyline(const Core::C2DFloatPoint* points, int count) = 0;
    virtual void DrawPoint(Core::C2DFloatPoint point) = 0;
    virtual void DrawPoints(const Core::C2DFloatPoint* points, int count) = 0;
    virtual void SetFillColor(CRGBColor color) = 0;
    virtual void FillRect(const Core::C2DRectangle& rectangle) = 0;

    virtual void DrawImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                               Core::C2DSize size) = 0;
    virtual void BlendImagePart(const IImage& image, Core::C2DPoint source, Core::C2DPoint destination,
                                Core::C2DSize size, int opacity) = 0;
    virtual void DrawImageScaled(const IImage& image, const Core::C2DRectangle& source,
                                 const Core::C2DRectangle& destination) = 0;
    virtual void DrawBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                                Core::C2DSize size) = 0;
    virtual void BlendBitmapPart(const IBitmap& bitmap, Core::C2DPoint source, Core::C2DPoint destination,
                                 Core::C2DSize size, int opacity) = 0;
    virtual void DrawBitmapScaled(const IBitmap& bitmap, const Core::C2DRectangle& source,
                                  const Core::C2DRectangle& destination) = 0;
    virtual void DrawOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination) = 0;
    virtual void BlendOffscreen(const IOffscreen& offscreen, Core::C2DPoint destination, int opacity) = 0;
    virtual void DrawOffscreenScaled(const IOffscreen& offscreen, const Core::C2DRectangle& destination) = 0;
    // What another surface, or this one, shows there; also its transparent pixels replace what lies below.
    // macOS reads surfaces on bitmaps only.
    virtual void CopySurface(const IDrawSurface& surface, Core::C2DPoint source, Core::C2DPoint destination,
                             Core::C2DSize size) = 0;

    // One line with its top left corner at the point.
    virtual void DrawText(const char* text, Core::C2DPoint position) = 0;
    virtual void DrawTextInRect(const char* text, const Core::C2DRectangle& rectangle,
                                const CTextFormat& format) = 0;
    // The surface keeps a clone.
    virtual void SetFont(const IFont& font) = 0;
    // An opaque background has the fill colour.
    virtual void SetTransparentTextBackground(bool transparent) = 0;
    virtual Core::C2DSize GetTextSize(const char* text) const = 0;
    // A width of 0 means no limit.
    virtual Core::C2DSize GetTextSizeInRect(const char* text, const CTextFormat& format, int width) const = 0;

    virtual void OffsetOrigin(Core::C2DVector offset) = 0;
    virtual Core::C2DPoint GetOrigin() const = 0;
    virtual Core::C2DRectangle GetClipRect() const = 0;
    // What lies outside is not drawn until the state is restored.
    virtual void ClipToRect(const Core::C2DRectangle& rectangle) = 0;
    // Origin, clip, colours.
    virtual void SaveState() = 0;
    virtual void RestoreState() = 0;

    // The bitmap drawn on, which stays the surface's; null when it is none.
    virtual IBitmap* GetBitmap() const = 0;
};

// A surface over a context that somebody else made.
class IAdaptedDrawSurface : public virtual IDrawSurface {
public:
    // Gives the context back; nothing is drawn from then on.
    virtual NativeHandle ReleaseSystemContext() = 0;
};

// A surface that owns the caller's reference to the context until it is released; null for a null context.
IAdaptedDrawSurface* CreateDrawSurfaceForContext(NativeHandle context);

// The size of a text laid out in a width, with 0 for no limit. Works without a surface.
Core::C2DSize MeasureTextOnSurface(const char* text, const CTextFormat& format, int width, const IFont* font,
                                   IDrawSurface* surface);

} // namespace Brisk::Graphics
