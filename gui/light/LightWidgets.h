#pragma once

#include "datamodel/CaptureValues.h"
#include "gui/graphics/ImageGraphics.h"
#include "gui/graphics/TextDrawer.h"
#include "gui/light/LightWidgetBase.h"

// Light widgets that only show something.
namespace Brisk::GUI::LightWidgets {

// Shows any drawer, which dies with the widget in mode 1.
class CGraphicsLightWidget : public CLightWidget {
public:
    CGraphicsLightWidget(Graphics::I2DGraphics* drawer, int ownershipMode) : drawer_(drawer, ownershipMode) {
        ConnectGraphics();
    }
    ~CGraphicsLightWidget() override { DisconnectGraphics(); }

    using CLightWidget::GetGraphics;
    Graphics::I2DGraphics& GetGraphics() override { return *drawer_.Get(); }

private:
    Core::TOwnership<Graphics::I2DGraphics> drawer_;
};

// Shows an image; its creator loads it into the drawer.
class CBitmapLightWidget : public CLightWidget {
public:
    CBitmapLightWidget() { ConnectGraphics(); }
    ~CBitmapLightWidget() override { DisconnectGraphics(); }

    using CLightWidget::GetGraphics;
    Graphics::CImageGraphics& GetGraphics() override { return drawer_; }

private:
    Graphics::CImageGraphics drawer_;
};

// Shows a text of its own, in the colours of the system and with the size of the text.
class CTextLightWidget : public CLightWidget {
public:
    explicit CTextLightWidget(bool transparentBackground);
    ~CTextLightWidget() override { DisconnectGraphics(); }

    DataModel::CCaptureText& GetText() { return text_; }
    using CLightWidget::GetGraphics;
    Graphics::CTextDrawer& GetGraphics() override { return drawer_; }

private:
    DataModel::CCaptureText text_;
    Graphics::CTextDrawer drawer_{text_};
};

} // namespace Brisk::GUI::LightWidgets
