/*
 * Keeps a widget in step with the layout cell that stands for it. UpdateSize settles the preferred
 * size before the group works with it; Layout then stores the place, decides on showing, moves and
 * sizes the widget, and places the child cells last. What SetVisible asked for stays in visible_
 * and is combined with IsDisplayed, so a cell that is displayed again brings back only a widget
 * that was meant to show.
 */
#include "gui/layout/WidgetLayoutCell.h"

#include "gui/layout/LayoutMath.h"

#include <algorithm>

namespace Brisk::GUI {

CWidgetBaseLayoutCell::CWidgetBaseLayoutCell(IWidgetBase& widget, int32_t hMargin, int32_t vMargin,
                                             int32_t spacing, Layout::ELayoutType type)
    : CGroupLayoutCell(widget.GetSize(), hMargin, vMargin, spacing, type),
      widget_(widget),
      visible_(widget.IsVisible()) {
    autoWidth_ = autoHeight_ = false;
}

void CWidgetBaseLayoutCell::UpdateSize() {
    // The exchange lets the widget's size in once. A size given earlier through SetPreferredSize
    // has set the flag already and stays.
    if (!std::exchange(preferredSizeSet_, true)) {
        preferredSize_ = widget_.GetSize();
        dirty_.SetDirty();
    }
    CGroupLayoutCell::UpdateSize();
}

void CWidgetBaseLayoutCell::Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) {
    layoutPosition_ = layoutPosition;
    SetLayoutPosition(position);
    widget_.SetVisible(visible_ && IsDisplayed());
    // What it did may have given the cell another place.
    widget_.SetPosition(Layout::Move(GetWidgetPosition(layoutPosition_), GetOffset()));
    const Core::C2DSize size = GetSize();
    // A layout short of room can give a negative size: {-4, 10} becomes {0, 10}.
    widget_.SetSize({std::max(size.width, 0), std::max(size.height, 0)});
    // The offset moved the widget, and the children with it.
    PlaceCells({});
}

void CWidgetBaseLayoutCell::SetPreferredSize(Core::C2DSize size) {
    preferredSizeSet_ = true;
    CGroupLayoutCell::SetPreferredSize(size);
}

void CWidgetBaseLayoutCell::SetVisible(bool visible) {
    visible_ = visible;
    widget_.SetVisible(visible && IsDisplayed());
}

Core::C2DSize CWidgetLayoutCell::GetFrameSize() const {
    const Core::C2DSize size = widget_.GetSize();
    const Core::C2DRectangle client = widget_.GetClientRect();
    // What is left right of and below the client area: a widget of 100 x 50 with a client area of
    // 94 x 27 at (3, 20) gives {3, 3}.
    return {size.width - client.origin.x - client.size.width,
            size.height - client.origin.y - client.size.height};
}

Core::C2DPoint CWidgetLayoutCell::GetWidgetPosition(Core::C2DPoint layoutPosition) const {
    Core::C2DPoint position = layoutPosition;
    if (!widget_.GetNativeHandle()) return position;
    if (referenceWidget_) position += referenceWidget_->GetPositionInHost() - Core::C2DPoint();
    if (const IWidget* const parent = widget_.GetParent())
        position += Core::C2DPoint() - parent->GetClientRect().origin;
    return position;
}

} // namespace Brisk::GUI
