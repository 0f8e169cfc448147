#pragma once

#include "gui/graphs/ColorMapGraphics.h"
#include "gui/widgets/ViewerWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Shows a surface from above, its values as colours. Every drawing evaluates the surface at each cell that
// it shows.
class CGUISurfaceColorMapDrawer : public CColorMapGraphics {
public:
    // How the surface's X axis runs; its Y axis takes the other way. From the left and from the bottom.
    enum EOrientation : uint32_t { Horizontal, Vertical };

    // The viewer outlives the drawer.
    explicit CGUISurfaceColorMapDrawer(const Controls::ISurfaceViewer& viewer);

    void SetOrientation(uint32_t orientation) { SetAndInvalidate(orientation_, orientation); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    // Of the picture that is stretched over the drawing, what shows in the area.
    void FillCells(const CCellAxis& columns, const CCellAxis& rows, const Core::C2DRectangle& area);

    const Controls::ISurfaceViewer& viewer_;
    Graphics::CDIBBitmap bitmap_;
    uint32_t orientation_ = Horizontal;
};

using CGUISurfaceColorMap = TViewerWidget<Controls::CSurfaceViewer, CGUISurfaceColorMapDrawer>;

} // namespace Brisk::DataModel::GUIWidgets
