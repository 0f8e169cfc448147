#pragma once

#include "gui/graphics/DrawSurface.h"

#include <memory>
#include <string>
#include <vector>

namespace Brisk::Graphics {

// What the surfaces of all systems do alike: many lines and points are made of single ones, pictures are
// drawn as a blend, and texts are measured line by line.
class CDrawSurfaceBase : public virtual IAdaptedDrawSurface {
public:
    CDrawSurfaceBase();
    ~CDrawSurfaceBase() override;
    CDrawSurfaceBase(const CDrawSurfaceBase&) = delete;
    CDrawSurfaceBase& operator=(const CDrawSurfaceBase&) = delete;

    using IDrawSurface::DrawLine;
    using IDrawSurface::DrawPoint;
    void DrawPolyline(const Core::C2DPoint* points, int count) override;
    void DrawPoints(const Core::C2DPoint* points, int count) override;
    void DrawRect(const Core::C2DRectangle& rectangle) override;
    void DrawPolyline(const Core::C2DFloatPoint* points, int count) override;
    void DrawPoints(const Core::C2DFloatPoint* points, int count) override;

    void SetFont(const IFont& font) override;
    void SetTransparentTextBackground(bool transparent) override { transparentText_ = transparent; }
    Core::C2DSize GetTextSize(const char* text) const override;
    Core::C2DSize GetTextSizeInRect(const char* text, const CTextFormat& format, int width) const override;

    IBitmap* GetBitmap() const override { return nullptr; }

protected:
    // Null before a font is set.
    const IFont* GetFont() const { return font_.get(); }
    bool HasTransparentText() const { return transparentText_; }
    // Whether the text has an angle. Such a text is one line.
    bool IsTurned() const;
    std::vector<std::string> GetLines(const char* text, const CTextFormat& format, int width) const;
    // Of one line that is not turned; (0, 0) for null.
    virtual Core::C2DSize GetRawTextSize(const char* text) const = 0;

private:
    std::unique_ptr<IFont> font_;
    bool transparentText_ = true;
};

} // namespace Brisk::Graphics
