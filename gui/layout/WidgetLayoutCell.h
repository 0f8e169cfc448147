#pragma once

#include "gui/core/LightWidget.h"
#include "gui/layout/GroupLayoutCell.h"

namespace Brisk::GUI {

// A cell that stands for a widget. Every layout moves, sizes, shows or hides the widget; the children of the
// cell are those of the widgets inside it, and lie in its coordinates. The size is the one that the widget
// had at the first layout, unless it is given or follows the content. The widget is not owned and outlives
// every layout.
class CWidgetBaseLayoutCell : public Layout::CGroupLayoutCell {
public:
    void UpdateSize() override;
    void Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) override;
    void SetPreferredSize(Core::C2DSize size) override;

    // The widget shows when the cell is displayed, too.
    virtual void SetVisible(bool visible);
    virtual bool IsVisible() const { return visible_; }

protected:
    CWidgetBaseLayoutCell(IWidgetBase& widget, int32_t hMargin, int32_t vMargin, int32_t spacing,
                          Layout::ELayoutType type);

    // From the coordinates of the layout to those of the widget's parent.
    virtual Core::C2DPoint GetWidgetPosition(Core::C2DPoint layoutPosition) const { return layoutPosition; }

private:
    IWidgetBase& widget_;
    bool preferredSizeSet_ = false;
    bool visible_;
};

class CLightWidgetLayoutCell : public CWidgetBaseLayoutCell {
public:
    CLightWidgetLayoutCell(ILightWidget& widget, int32_t hMargin, int32_t vMargin, int32_t spacing,
                           Layout::ELayoutType type)
        : CWidgetBaseLayoutCell(widget, hMargin, vMargin, spacing, type) {}
};

class CWidgetLayoutCell : public CWidgetBaseLayoutCell {
public:
    CWidgetLayoutCell(IWidget& widget, int32_t hMargin, int32_t vMargin, int32_t spacing,
                      Layout::ELayoutType type)
        : CWidgetBaseLayoutCell(widget, hMargin, vMargin, spacing, type), widget_(widget) {}

    // The widget in whose coordinates the cell is laid out, when that is not the native parent but a widget
    // inside it. Null for none.
    void SetReferenceWidget(const IWidgetBase* widget) { referenceWidget_ = widget; }

protected:
    Core::C2DSize GetFrameSize() const override;
    Core::C2DPoint GetWidgetPosition(Core::C2DPoint layoutPosition) const override;

private:
    IWidget& widget_;
    const IWidgetBase* referenceWidget_ = nullptr;
};

} // namespace Brisk::GUI
