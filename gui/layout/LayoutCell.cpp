/*
 * Keeps the size and position of one cell and decides how far a change spreads. Relayout measures
 * the cell, then hands over to the parent if its arrangement is stale, or else places the cell
 * again. SetSize applies the limits to a proposed size, while ImposeSize takes a size as given.
 */
#include "gui/layout/LayoutCell.h"

#include "gui/layout/LayoutMath.h"

#include <algorithm>

namespace Brisk::Layout {

namespace {

// The minimum comes last and so wins: extent 50 with maximum 30 and minimum 40 gives 40. A
// negative bound is skipped.
int32_t Limit(int32_t extent, int32_t minimum, int32_t maximum) {
    if (maximum >= 0) extent = std::min(extent, maximum);
    if (minimum >= 0) extent = std::max(extent, minimum);
    return extent;
}

} // namespace

CLayoutCell::~CLayoutCell() { DetachFromParent(); }

void CLayoutCell::SetSize(Core::C2DSize size) {
    if (fixedWidth_) size.width = size_.width;
    if (fixedHeight_) size.height = size_.height;
    size.width = Limit(size.width, minSize_.width, maxSize_.width);
    size.height = Limit(size.height, minSize_.height, maxSize_.height);
    size = ToSize(size.width, size.height);
    if (size == size_) return;
    size_ = size;
    dirty_.SetDirty();
    sizeChangedEvent_.Notify();
}

void CLayoutCell::LayoutAt(Core::C2DPoint position) {
    UpdateSize();
    Layout(position, {});
}

void CLayoutCell::SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) {
    parent_ = parent;
    options_ = options;
}

void CLayoutCell::DetachFromParent() {
    if (!parent_) return;
    // The options belong to the parent's record of this cell, so the pointer goes before the
    // record does. The `false` matters because the cell may already be in its destructor.
    options_ = nullptr;
    parent_->RemoveCell(this, false);
    parent_ = nullptr;
}

void CLayoutCell::SetDisplay(bool display) {
    if (display_ == display) return;
    display_ = display;
    // Set by hand, since a cell that was just hidden fails the display_ test in Relayout and the
    // parent would not hear of it.
    parentStale_ = true;
    Relayout();
}

bool CLayoutCell::IsDisplayed() const { return display_ && (!parent_ || parent_->IsDisplayed()); }

void CLayoutCell::SetLayoutActive(bool active) {
    layoutActive_ = active;
    if (active && dirty_.IsDirty()) Relayout();
}

void CLayoutCell::Relayout() {
    dirty_.SetDirty();
    if (!layoutActive_) return;

    const bool notified = SetNotifyEvents(false);
    const Core::C2DSize before = size_;
    UpdateSize();
    // What the parent imposes does not follow the content.
    if (options_ && options_->GetFlex() == 0) {
        // A cell 200 wide by fraction whose content asks for 80 returns to 200 here, so its width
        // gives the parent no reason to start again.
        Core::C2DSize size = size_;
        if (options_->GetWidthFraction() >= 0) size.width = before.width;
        if (options_->GetHeightFraction() >= 0) size.height = before.height;
        SetSize(size);
    }
    const bool parentStale = std::exchange(parentStale_, false) || (display_ && size_ != before);
    if (parent_ && parentStale)
        parent_->Relayout();
    else
        PlaceAgain();
    // Only the pass that switched the events off switches them on again, so a nested one publishes
    // nothing early.
    if (notified) SetNotifyEvents(true);
}

bool CLayoutCell::SetNotifyEvents(bool notify) {
    if (notify == notifyEvents_) return notify;
    notifyEvents_ = notify;
    sizeChangedEvent_.Enable(notify);
    positionChangedEvent_.Enable(notify);
    if (notify) {
        // A listener may start the next pass, which publishes anew.
        const bool moved = position_ != publishedPosition_;
        if (size_ != publishedSize_) sizeChangedEvent_.Notify();
        if (moved) positionChangedEvent_.Notify();
    } else {
        publishedPosition_ = position_;
        publishedSize_ = size_;
    }
    return !notify;
}

void CLayoutCell::SetFixedSize(Core::C2DSize size) {
    fixedWidth_ = fixedHeight_ = true;
    ImposeSize(size);
}

void CLayoutCell::SetFixedHeight(Core::C2DSize size) {
    fixedHeight_ = true;
    ImposeSize({size_.width, size.height});
}

void CLayoutCell::SetFixedWidth(Core::C2DSize size) {
    fixedWidth_ = true;
    ImposeSize({size.width, size_.height});
}

void CLayoutCell::SetOffset(Core::C2DVector offset) {
    offset = {ToPixels(offset.dx), ToPixels(offset.dy)};
    if (offset_ == offset) return;
    offset_ = offset;
    PlaceAgain();
}

void CLayoutCell::OnImposedSizeChanged() {
    dirty_.SetDirty();
    sizeChangedEvent_.Notify();
    // size_ already holds the new value when the cell catches up, so Relayout would see no
    // difference without this flag.
    if (!layoutActive_)
        parentStale_ = true;
    else if (parent_)
        parent_->Relayout();
    else
        PlaceAgain();
}

void CLayoutCell::SetLayoutPosition(Core::C2DPoint position) {
    if (position_ == position) return;
    position_ = position;
    positionChangedEvent_.Notify();
}

// Goes round SetSize, which would keep the old value of a dimension whose fixed flag the caller
// has just set.
void CLayoutCell::ImposeSize(Core::C2DSize size) {
    size = ToSize(size.width, size.height);
    if (size_ == size) return;
    size_ = size;
    OnImposedSizeChanged();
}

} // namespace Brisk::Layout
