#pragma once

#include "gui/graphics/ImageGraphics.h"
#include "gui/light/LightWidgetBase.h"

#include <array>

namespace Brisk::DataModel::GUIWidgets {

// A frame of any size from nine images, numbered row by row: the corners keep their size, the edges between
// them and the centre fill what is left. An empty part shows nothing.
class CImageGroupBoxGraphics : public Graphics::C2DGraphicsBase {
public:
    static constexpr int PartCount = 9;

    CImageGroupBoxGraphics();

    // Parts are laid out when the size is set, so the images go first. The drawer takes shares; the mask may
    // be null, the opacity runs from 0 to 255.
    void SetPartImage(int part, const Graphics::ISharedImage& image,
                      const Graphics::ISharedBitmap* mouseMask);
    void SetPartAlphaImage(int part, const Graphics::ISharedImage& image,
                           const Graphics::ISharedBitmap* mouseMask, int opacity);
    // How edges and centre fill their place: CImageGraphics::Repeat, the default, or Stretch.
    void SetFillMode(unsigned mode);

    void SetSize(Core::C2DSize size) override;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override;

private:
    struct CPart {
        Graphics::CImageGraphics drawer;
        Core::C2DPoint position;
    };

    std::array<CPart, PartCount> parts_;
    unsigned fillMode_ = Graphics::CImageGraphics::Normal;
};

// Decoration that leaves the mouse to what lies below and inside.
class CGUIImageGroupBox : public GUI::CLightWidget {
public:
    CGUIImageGroupBox();
    ~CGUIImageGroupBox() override { DisconnectGraphics(); }

    using CLightWidget::GetGraphics;
    CImageGroupBoxGraphics& GetGraphics() override { return graphics_; }

private:
    CImageGroupBoxGraphics graphics_;
};

} // namespace Brisk::DataModel::GUIWidgets
