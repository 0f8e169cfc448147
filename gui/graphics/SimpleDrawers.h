#pragma once

#include "gui/graphics/2DGraphics.h"
#include "gui/graphics/RGBColor.h"

namespace Brisk::Graphics {

// The outline of a rectangle. Never takes the mouse.
class C2DRectangleGraphics : public C2DGraphicsBase {
public:
    void SetColor(CRGBColor color) { SetAndInvalidate(color_, color); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return false; }
    bool IsTransparent() const override { return true; }

private:
    CRGBColor color_{255, 255, 255};
};

// A filled area, which takes the mouse everywhere or nowhere.
class CColorDrawer : public C2DGraphicsBase {
public:
    CColorDrawer(CRGBColor color, bool hit) : color_(color), hit_(hit) {}

    void SetColor(CRGBColor color) { SetAndInvalidate(color_, color); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return hit_; }
    bool IsTransparent() const override { return false; }

private:
    CRGBColor color_;
    bool hit_;
};

// Draws nothing. Gives a place a size, and the mouse something to hit.
class C2DEmptyGraphics : public C2DGraphicsBase {
public:
    explicit C2DEmptyGraphics(bool transparent = true, bool hit = true)
        : transparent_(transparent), hit_(hit) {}

    void Draw(IDrawSurface&, const ISimple2DRegion*) override {}
    bool HitTest(Core::C2DPoint point) const override { return hit_ && GetArea().Contains(point); }
    bool IsTransparent() const override { return transparent_; }

private:
    bool transparent_;
    bool hit_;
};

} // namespace Brisk::Graphics
