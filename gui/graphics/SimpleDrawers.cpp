#include "gui/graphics/SimpleDrawers.h"

#include "gui/graphics/DrawSurface.h"

namespace Brisk::Graphics {

void C2DRectangleGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    if (GetSize() == Core::C2DSize()) return;
    surface.SetTransparentTextBackground(true);
    surface.SetColor(color_);
    surface.SetPenStyle(0);
    surface.DrawRect(GetArea());
}

void CColorDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    surface.SetFillColor(color_);
    surface.FillRect(GetDrawArea(region));
}

} // namespace Brisk::Graphics
