#pragma once

#include "gui/core/Widget.h"

namespace Brisk::GUI::Widgets {

// Shows a part of one larger widget, between the system's scroll bars.
class CScrollablePane : public CWidget {
public:
    CScrollablePane();
    ~CScrollablePane() override;
    bool Create(IWidget& parent) override;

    // Shows the top left corner of the widget, which must be created already. Null for none; with mode 1 the
    // pane destroys it.
    void SetContent(IWidget* content, int ownershipMode);
    void SetHasVerticalScroller(bool scroller);
    void SetHasHorizontalScroller(bool scroller);
    // How many pixels one step of the wheel or an arrow scrolls.
    void SetVerticalLineScroll(int pixels);
    void SetHorizontalLineScroll(int pixels);

    // As the keys do it: in a direction that has a bar, as far as there is content. Positive numbers show
    // what lies below or right.
    void ScrollVertically(int lines);
    void ScrollHorizontally(int lines);
    void ScrollPage(bool down);
    // Fits the bars to the content. The pane does so itself when the size of either changes.
    void UpdateScrollRanges();

    Graphics::I2DGraphics* GetGraphics() const override;
    IMouseTarget& GetMouseTarget() override;
    IKeyboardTarget& GetKeyboardTarget() override;
};

} // namespace Brisk::GUI::Widgets
