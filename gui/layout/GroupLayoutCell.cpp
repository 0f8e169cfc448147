/*
 * Computes the size of a group from its children and places them in it, as a row, column, stack or
 * several lines. UpdateSize asks the children for their natural sizes; Layout takes the group's
 * size as given, resizes the children by fractions and flex, and places them. contentSize_ links
 * the steps: it is computed anew when children were resized, since free room is the group's size
 * less the content. Rows and columns share their code through CAxis. Placing a child may set off
 * another layout or a removal, so the placing loops watch placement_ and stop when it was renewed.
 */
#include "gui/layout/GroupLayoutCell.h"

#include "gui/layout/LayoutMath.h"

#include <algorithm>

namespace Brisk::Layout {

void CBaseGroupLayoutCell::UpdateSize() {
    if (!dirty_.IsDirty()) return;
    ComputeContentSize(true);
    const Core::C2DSize frame = GetFrameSize();
    SetSize({autoWidth_ ? contentSize_.width + frame.width : preferredSize_.width,
             autoHeight_ ? contentSize_.height + frame.height : preferredSize_.height});
    dirty_.ClearDirty();
}

void CBaseGroupLayoutCell::Relayout() {
    // Ends the watch of a placement under way, whose loop then stops instead of going on over
    // children that may have changed.
    placement_.Renew();
    CLayoutCell::Relayout();
}

void CBaseGroupLayoutCell::SetAutoSize(bool automatic) {
    if (autoWidth_ == automatic && autoHeight_ == automatic) return;
    autoWidth_ = autoHeight_ = automatic;
    Relayout();
}

Core::C2DSize CBaseGroupLayoutCell::GetContentSize(const CCellList::CEntry& child, bool recurse) {
    if (!recurse) return child.cell->GetSize();
    child.cell->UpdateSize();
    Core::C2DSize size = child.cell->GetSize();
    // A size that is a fraction of the group's counts as nothing here, as the group's own size may
    // follow from the result.
    if (child.options.GetWidthFraction() >= 0) size.width = 0;
    if (child.options.GetHeightFraction() >= 0) size.height = 0;
    return size;
}

bool CBaseGroupLayoutCell::Resize(ILayoutCell& cell, Core::C2DSize size) {
    if (cell.GetSize() == size) return false;
    cell.SetSize(size);
    return true;
}

bool CBaseGroupLayoutCell::PrepareSize(const CCellList::CEntry& child, Core::C2DSize room) {
    const Core::C2DSize before = child.cell->GetSize();
    // Room is shared out from the natural sizes, however often the group is laid out.
    if (child.options.GetFlex() != 0) child.cell->UpdateSize();
    Core::C2DSize size = child.cell->GetSize();
    const float width = child.options.GetWidthFraction();
    const float height = child.options.GetHeightFraction();
    if (width >= 0) size.width = GetFraction(room.width, width);
    if (height >= 0) size.height = GetFraction(room.height, height);
    Resize(*child.cell, size);
    // Compared with the size before UpdateSize, as that may have changed it, which Resize would
    // not report.
    return size != before;
}

Core::C2DSize CBaseGroupLayoutCell::GetInnerSize() const {
    return ToSize(GetSize().width - int64_t{2} * margins_.width,
                  GetSize().height - int64_t{2} * margins_.height);
}

// One dimension of everything, so that rows and columns are the same code.
struct CGroupLayoutCell::CAxis {
    int32_t Core::C2DSize::*extent;
    int32_t Core::C2DPoint::*start;
    int32_t (*getAlign)(const CLayoutOptions&);
    int32_t (*getInternalAlign)(const CAlignment&);
    bool (CLayoutOptions::*hasPosition)() const;
    int32_t (CLayoutOptions::*getPosition)() const;
    float (CLayoutOptions::*getFraction)() const;

    bool HasPosition(const CLayoutOptions& options) const { return (options.*hasPosition)(); }
    int64_t GetPosition(const CLayoutOptions& options) const { return (options.*getPosition)(); }
    float GetFraction(const CLayoutOptions& options) const { return (options.*getFraction)(); }

    // What a child needs from edge to edge when it has the dimension for itself.
    int64_t GetNeed(const CLayoutOptions& options, int64_t size, int32_t margin) const {
        // A position counts from the group's edge and replaces the margin in front, not the one
        // behind. With size 50 and margin 5 a child needs 60, with position 20 it needs 75.
        return size + margin + (HasPosition(options) ? GetPosition(options) : margin);
    }

    // Where a child starts that has the dimension for itself.
    int64_t Align(const CLayoutOptions& options, int64_t size, int32_t room, int32_t margin,
                  int32_t origin) const {
        if (HasPosition(options)) return GetPosition(options) + origin;
        switch (getAlign(options)) {
        case 1:
            // Margins play no part in centring: 40 in a room of 100 starts at 30, and 140 at -20,
            // so that it sticks out equally on both sides.
            return origin + (room - size) / 2;
        case 2:
            return origin + room - size - margin;
        default:
            return int64_t{origin} + margin;
        }
    }
};

const CGroupLayoutCell::CAxis CGroupLayoutCell::Horizontal = {
    &Core::C2DSize::width,
    &Core::C2DPoint::x,
    [](const CLayoutOptions& options) { return static_cast<int32_t>(options.GetHAlign()); },
    [](const CAlignment& alignment) { return static_cast<int32_t>(alignment.first); },
    &CLayoutOptions::HasHPosition,
    &CLayoutOptions::GetHPosition,
    &CLayoutOptions::GetWidthFraction,
};

const CGroupLayoutCell::CAxis CGroupLayoutCell::Vertical = {
    &Core::C2DSize::height,
    &Core::C2DPoint::y,
    [](const CLayoutOptions& options) { return static_cast<int32_t>(options.GetVAlign()); },
    [](const CAlignment& alignment) { return static_cast<int32_t>(alignment.second); },
    &CLayoutOptions::HasVPosition,
    &CLayoutOptions::GetVPosition,
    &CLayoutOptions::GetHeightFraction,
};

const CGroupLayoutCell::CAxis& CGroupLayoutCell::GetMainAxis() const {
    return type_ == ELayoutType::Horizontal ? Horizontal : Vertical;
}

const CGroupLayoutCell::CAxis& CGroupLayoutCell::GetCrossAxis() const {
    return type_ == ELayoutType::Horizontal ? Vertical : Horizontal;
}

ILayoutOptions* CGroupLayoutCell::InsertCell(ILayoutCell* cell, const CLayoutOptions& options,
                                             int ownershipMode) {
    if (!cell) return nullptr;
    cell->DetachFromParent();
    CCellList::CEntry& entry = cells_.Insert(*cell, options, ownershipMode, *this);
    Relayout();
    return &entry.options;
}

void CGroupLayoutCell::RemoveCell(ILayoutCell* cell, bool destroy) {
    if (cells_.Remove(cell, destroy))
        Relayout();
    else
        cells_.InsertAtEnd();
}

void CGroupLayoutCell::RemoveAllCells() {
    cells_.ClearAll();
    Relayout();
}

void CGroupLayoutCell::SetInsertAfter(ILayoutCell* cell) {
    if (!cells_.InsertAfter(cell)) cells_.InsertAtEnd();
}

void CGroupLayoutCell::SetLayoutActive(bool active) {
    cells_.SetLayoutActive(active);
    CBaseGroupLayoutCell::SetLayoutActive(active);
}

bool CGroupLayoutCell::SetNotifyEvents(bool notify) {
    cells_.SetNotifyEvents(notify);
    return CBaseGroupLayoutCell::SetNotifyEvents(notify);
}

void CGroupLayoutCell::ComputeContentSize(bool recurse) {
    if (type_ == ELayoutType::Stack)
        contentSize_ = ComputeStackSize(recurse);
    else
        contentSize_ = reflow_ ? ComputeReflowSize(recurse) : ComputeLineSize(recurse);
}

// The margins are part of each child's need, so a stack without visible children has no size at
// all.
Core::C2DSize CGroupLayoutCell::ComputeStackSize(bool recurse) const {
    int64_t width = 0;
    int64_t height = 0;
    for (const CCellList::CEntry& child : cells_) {
        if (!child.cell->GetDisplay()) continue;
        const Core::C2DSize size = GetContentSize(child, recurse);
        width = std::max(width, Horizontal.GetNeed(child.options, size.width, margins_.width));
        height = std::max(height, Vertical.GetNeed(child.options, size.height, margins_.height));
    }
    return ToSize(width, height);
}

Core::C2DSize CGroupLayoutCell::ComputeLineSize(bool recurse) const {
    const CAxis& main = GetMainAxis();
    const CAxis& cross = GetCrossAxis();
    int64_t end = margins_.*main.extent;
    int64_t breadth = 0;
    bool empty = true;
    for (const CCellList::CEntry& child : cells_) {
        if (!child.cell->GetDisplay()) continue;
        const Core::C2DSize size = GetContentSize(child, recurse);
        const int64_t start = main.HasPosition(child.options) ? main.GetPosition(child.options) : end;
        end = start + size.*main.extent + spacing_;
        breadth = std::max(breadth, cross.GetNeed(child.options, size.*cross.extent, margins_.*cross.extent));
        empty = false;
    }
    // Spacing lies only between neighbours, so the last one goes. With margins 5, spacing 3 and
    // children of 20 and 30, end runs 5, 28, 61, then 58, and the content is 63 long.
    if (!empty) end -= spacing_;

    Core::C2DSize content;
    content.*main.extent = ToPixels(end + margins_.*main.extent);
    content.*cross.extent = ToPixels(breadth);
    return content;
}

Core::C2DSize CGroupLayoutCell::ComputeReflowSize(bool recurse) const {
    const CAxis& main = GetMainAxis();
    const CAxis& cross = GetCrossAxis();
    const int64_t margin = margins_.*cross.extent;
    const int64_t limit = GetReflowLimit();
    int64_t longest = 0;
    int64_t finished = 0;
    int64_t end = 0;
    int64_t breadth = 0;
    bool empty = true;
    for (const CCellList::CEntry& child : cells_) {
        if (!child.cell->GetDisplay()) continue;
        const Core::C2DSize size = GetContentSize(child, recurse);
        // The main margins are added at the end, so end starts from 0. With limit 100 and spacing
        // 5, two children of 40 move it to 45 and 90; a third would reach 130 and opens a line.
        // The first child never does, however long it is.
        if (!empty && size.*main.extent + end > limit) {
            longest = std::max(longest, end);
            finished += breadth + margin;
            end = breadth = 0;
        }
        const int64_t start = main.HasPosition(child.options) ? main.GetPosition(child.options) : end;
        end = start + size.*main.extent + spacing_;
        int64_t need = size.*cross.extent;
        if (cross.HasPosition(child.options)) need += cross.GetPosition(child.options) + margin;
        breadth = std::max(breadth, need);
        empty = false;
    }
    if (!empty) end -= spacing_;

    Core::C2DSize content;
    content.*main.extent = ToPixels(std::max(longest, end) + int64_t{2} * margins_.*main.extent);
    // Every finished line brought the margin that separates it from the next. Lines of 20 and 30
    // with margin 5 give 25 + 30 + 10 = 65.
    content.*cross.extent = ToPixels(finished + breadth + 2 * margin);
    return content;
}

int64_t CGroupLayoutCell::GetReflowLimit() const {
    const CAxis& main = GetMainAxis();
    const bool horizontal = type_ == ELayoutType::Horizontal;
    int64_t room = preferredSize_.*main.extent;
    // A dimension that follows the content cannot limit the lines it results from. The maximum is
    // used or, when that is negative, the size the group has now. A maximum of 200 with margins of
    // 10 leaves 180.
    if (horizontal ? autoWidth_ || fixedWidth_ : autoHeight_ || fixedHeight_) {
        const int32_t maximum = GetMaxSize().*main.extent;
        room = maximum >= 0 ? maximum : GetSize().*main.extent;
    }
    return room - int64_t{2} * margins_.*main.extent;
}

void CGroupLayoutCell::Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) {
    layoutPosition_ = layoutPosition;
    SetLayoutPosition(position);
    PlaceCells(Move(layoutPosition, GetOffset()));
}

void CGroupLayoutCell::PlaceCells(Core::C2DPoint origin) {
    // A placement of this group that is still running further out sees its watch end and leaves
    // the rest to this one.
    placement_.Renew();
    CEventsHold hold;
    // Held until the placing is over, also when a loop below returns early.
    hold.Add(cells_);
    const float flexSum = ResizeByFractions();
    // With reflow each line shares out its own free room later, in PlaceReflow.
    if (flexSum != 0 && !reflow_) ResizeByFlex(flexSum);
    if (type_ == ELayoutType::Stack)
        PlaceStack(origin);
    else if (reflow_)
        PlaceReflow(origin);
    else
        PlaceLine(origin);
}

float CGroupLayoutCell::ResizeByFractions() {
    const Core::C2DSize inner = GetInnerSize();
    float flexSum = 0;
    bool resized = false;
    for (const CCellList::CEntry& child : cells_) {
        if (!child.cell->GetDisplay()) continue;
        const float flex = child.options.GetFlex();
        // In a stack nobody competes for room, so each flex is measured against the greatest and
        // not the sum.
        flexSum = type_ == ELayoutType::Stack ? std::max(flexSum, flex) : flexSum + flex;
        resized |= PrepareSize(child, inner);
    }
    // Without recursion, which would ask for natural sizes again in place of those just given.
    if (resized) ComputeContentSize(false);
    return flexSum;
}

void CGroupLayoutCell::ResizeByFlex(float flexSum) {
    const Core::C2DSize inner = GetInnerSize();
    const CAxis& main = GetMainAxis();
    // Group 200 and content 140 leave 60, so weights 1 and 2 stand for 20 and 40. Content of 230
    // leaves -30, and the same children shrink.
    CShares shares(GetSize().*main.extent - contentSize_.*main.extent, flexSum);
    bool resized = false;
    for (const CCellList::CEntry& child : cells_) {
        const float flex = child.options.GetFlex();
        if (!child.cell->GetDisplay() || flex == 0) continue;
        Core::C2DSize size = child.cell->GetSize();
        if (type_ == ELayoutType::Stack) {
            // Goes the flex's part of the way to the inner size: from 40 towards 100 with flex 1,
            // where the greatest is 2, adds 30. The child with the greatest flex fills the stack
            // up to the margins, and one that is too big shrinks.
            size.width += Round(static_cast<float>(inner.width - size.width) * flex / flexSum);
            size.height += Round(static_cast<float>(inner.height - size.height) * flex / flexSum);
        } else {
            size.*main.extent += shares.Take(flex);
        }
        resized |= Resize(*child.cell, size);
    }
    if (resized) ComputeContentSize(false);
}

void CGroupLayoutCell::PlaceStack(Core::C2DPoint origin) const {
    const Core::CLifetime::CWatch placement(placement_);
    for (const CCellList::CEntry& child : cells_) {
        const Core::C2DSize size = child.cell->GetSize();
        PlaceChild(
            *child.cell,
            ToPoint(Horizontal.Align(child.options, size.width, GetSize().width, margins_.width, origin.x),
                    Vertical.Align(child.options, size.height, GetSize().height, margins_.height, origin.y)),
            origin);
        // The child may have left the list meanwhile, so the loop must not move on before this
        // check.
        if (placement.IsOver()) return;
    }
}

void CGroupLayoutCell::PlaceLine(Core::C2DPoint origin) const {
    const CAxis& main = GetMainAxis();
    const CAxis& cross = GetCrossAxis();
    // The content includes both margins, so only the room beyond it is free. With origin 0, size
    // 100, margin 5 and content 63, 37 are free; if all of it goes in front, the run starts at 42
    // and ends at 95.
    int64_t next = int64_t{origin.*main.start} + margins_.*main.extent +
                   GetAlignedStart(main.getInternalAlign(internalAlignment_),
                                   GetSize().*main.extent - contentSize_.*main.extent);
    const Core::CLifetime::CWatch placement(placement_);
    for (const CCellList::CEntry& child : cells_) {
        if (!child.cell->GetDisplay()) {
            child.cell->Layout({}, {});
            if (placement.IsOver()) return;
            continue;
        }
        const Core::C2DSize size = child.cell->GetSize();
        Core::C2DPoint point;
        point.*main.start = ToPixels(
            main.HasPosition(child.options) ? main.GetPosition(child.options) + origin.*main.start : next);
        point.*cross.start = ToPixels(cross.Align(child.options, size.*cross.extent, GetSize().*cross.extent,
                                                  margins_.*cross.extent, origin.*cross.start));
        PlaceChild(*child.cell, point, origin);
        if (placement.IsOver()) return;
        next = int64_t{point.*main.start} + size.*main.extent + spacing_;
    }
}

// Builds every line as a group of its own, so that the children lie in it as in any row or column.
void CGroupLayoutCell::PlaceReflow(Core::C2DPoint origin) const {
    struct CStandIn {
        ILayoutCell* child;
        const ILayoutCell* line;
        const ILayoutCell* cell;
    };
    const CAxis& main = GetMainAxis();
    const CAxis& cross = GetCrossAxis();
    const bool horizontal = type_ == ELayoutType::Horizontal;
    const int32_t limit = GetInnerSize().*main.extent;

    CGroupLayoutCell lines(GetSize(), margins_.width, margins_.height, margins_.*cross.extent,
                           horizontal ? ELayoutType::Vertical : ELayoutType::Horizontal);
    lines.SetAutoSize(false);
    lines.SetInternalAlignment(internalAlignment_);

    std::vector<CStandIn> standIns;
    CGroupLayoutCell* line = nullptr;
    int64_t end = 0;
    const Core::CLifetime::CWatch placement(placement_);
    for (const CCellList::CEntry& child : cells_) {
        if (!child.cell->GetDisplay()) {
            child.cell->Layout({}, {});
            if (placement.IsOver()) return;
            continue;
        }
        const Core::C2DSize size = child.cell->GetSize();
        // The same test as in ComputeReflowSize, but against the size that the group got in the
        // end.
        if (!line || size.*main.extent + end > limit) {
            Core::C2DSize lineSize;
            lineSize.*main.extent = limit;
            // As long as the limit, so that flex and alignment find the room left in the line;
            // across, it follows its children.
            line = new CGroupLayoutCell(lineSize, 0, 0, spacing_, type_);
            (horizontal ? line->autoWidth_ : line->autoHeight_) = false;
            line->SetInternalAlignment(internalAlignment_);
            lines.InsertCell(line, {}, 1);
            end = 0;
        }
        // Inserting the child itself would take it from this group. A cell of its size with its
        // options is resized and aligned in the same way.
        auto* const standIn = new CGroupLayoutCell(size, 0, 0, 0, ELayoutType::Vertical);
        standIn->SetAutoSize(false);
        line->InsertCell(standIn, child.options, 1);
        standIns.push_back({child.cell, line, standIn});
        end = (main.HasPosition(child.options) ? main.GetPosition(child.options) : end) + size.*main.extent +
              spacing_;
    }
    lines.LayoutAtCurrentPosition();

    for (const CStandIn& standIn : standIns) {
        const Core::C2DPoint inLine = standIn.cell->GetPosition();
        const Core::C2DPoint inGroup = standIn.line->GetPosition();
        standIn.child->SetSize(standIn.cell->GetSize());
        PlaceChild(*standIn.child,
                   ToPoint(int64_t{origin.x} + margins_.width + inGroup.x + inLine.x,
                           int64_t{origin.y} + margins_.height + inGroup.y + inLine.y),
                   origin);
        if (placement.IsOver()) return;
    }
}

// The child gets its place twice: in the coordinates of the origin, and relative to the corner
// inside the margins. A point of 42 with origin 10 and margin 5 becomes 27.
void CGroupLayoutCell::PlaceChild(ILayoutCell& child, Core::C2DPoint point, Core::C2DPoint origin) const {
    child.Layout(point, ToPoint(int64_t{point.x} - origin.x - margins_.width,
                                int64_t{point.y} - origin.y - margins_.height));
}

} // namespace Brisk::Layout
