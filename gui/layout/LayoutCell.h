#pragma once

#include "core/Dirty.h"
#include "gui/graphics/2DGraphics.h"
#include "gui/layout/LayoutOptions.h"

#include <utility>

// Arranges widgets in a tree of cells. Sizes travel up: each cell computes its natural size from its content
// (UpdateSize). Positions travel down: each group places its children inside itself (Layout). A change climbs
// only as far as sizes change; the first cell that keeps its size places its subtree anew.
//
// Listeners hear of at most one new size and one new position of a cell for each pass, when all cells are
// placed. They may change cells, but neither insert nor remove any. GUI thread only.
namespace Brisk::Layout {

class IGroupLayoutCell;

class ILayoutCell : public virtual Graphics::I2DSize {
public:
    // SetSize proposes a size: fixed dimensions stay, the limits hold.

    virtual void RemoveAllCells() = 0;

    // These two are for the owner of the tree, and lay it out from its root.
    virtual void LayoutAt(Core::C2DPoint position) = 0;
    virtual void LayoutAtCurrentPosition() = 0;

    // Takes the natural size, when the content changed.
    virtual void UpdateSize() = 0;
    // Places the cell with its content. The first position is in the coordinates of the root or of the
    // nearest widget around the cell; the second, which is published, counts from the content of the parent.
    virtual void Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) = 0;

    virtual bool HasParent() const = 0;
    // For groups only: they call it for each child that comes or goes. Both live as long as the child stays.
    virtual void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) = 0;
    // The cell lives on, even when the parent owned it.
    virtual void DetachFromParent() = 0;

    // Whether the cell takes part in its parent's layout.
    virtual void SetDisplay(bool display) = 0;
    virtual bool GetDisplay() const = 0;
    // Whether all cells around it do, too.
    virtual bool IsDisplayed() const = 0;

    // An inactive cell only remembers that something changed, and catches up when it becomes active. Groups
    // pass the flag down. New cells are inactive.
    virtual void SetLayoutActive(bool active) = 0;
    virtual bool IsLayoutActive() const = 0;
    // Something about the cell changed; every setter ends here.
    virtual void Relayout() = 0;

    // Holds back the events for size and position; at the end they tell once what changed meanwhile. Returns
    // the previous state.
    virtual bool SetNotifyEvents(bool notify) = 0;
    virtual Core::C2DPoint GetPosition() const = 0;
    virtual Core::IEventProvider& GetPositionChangedEvent() const = 0;

    // From now on the layout leaves the size alone. The last two take one dimension of the size.
    virtual void SetFixedSize(Core::C2DSize size) = 0;
    virtual void SetFixedHeight(Core::C2DSize size) = 0;
    virtual void SetFixedWidth(Core::C2DSize size) = 0;
    // Negative for no limit, as at first. The minimum wins.
    virtual void SetMaxSize(Core::C2DSize size) = 0;
    virtual Core::C2DSize GetMaxSize() const = 0;
    virtual void SetMinSize(Core::C2DSize size) = 0;
    virtual Core::C2DSize GetMinSize() const = 0;
    // Moves what the cell places from where the layout puts it.
    virtual Core::C2DVector GetOffset() const = 0;
    virtual void SetOffset(Core::C2DVector offset) = 0;
};

using CAlignment = std::pair<Core::Align::EHAlign, Core::Align::EVAlign>;

// A cell that arranges others.
class IGroupLayoutCell : public virtual ILayoutCell {
public:
    // The new child goes to the insertion point and keeps its own activity. With mode 1 the group destroys
    // it. Returns the group's own copy of the options; null when nothing was inserted. A cell that has a
    // parent leaves it first.
    virtual ILayoutOptions* InsertCell(ILayoutCell* cell, const CLayoutOptions& options,
                                       int ownershipMode) = 0;
    // The child is destroyed when the group owns it and `destroy` is set. Moves the insertion point to the
    // end.
    virtual void RemoveCell(ILayoutCell* cell, bool destroy) = 0;
    // Null for the beginning.
    virtual void SetInsertAfter(ILayoutCell* cell) = 0;
    virtual ILayoutCell* GetInsertAfter() const = 0;

    // Whether the dimension follows the content, as at first, or the preferred size.
    virtual void SetAutoWidth(bool automatic) = 0;
    virtual void SetAutoHeight(bool automatic) = 0;
    virtual void SetPreferredSize(Core::C2DSize size) = 0;

    // Where the content lies in a cell that is larger; top left at first.
    virtual void SetInternalAlignment(CAlignment alignment) = 0;
    virtual void SetInternalHAlign(Core::Align::EHAlign align) = 0;
    virtual Core::Align::EHAlign GetInternalHAlign() const = 0;
    virtual void SetInternalVAlign(Core::Align::EVAlign align) = 0;
    virtual Core::Align::EVAlign GetInternalVAlign() const = 0;

    virtual void SetHMargin(int32_t margin) = 0;
    virtual int32_t GetHMargin() const = 0;
    virtual void SetVMargin(int32_t margin) = 0;
    virtual int32_t GetVMargin() const = 0;
};

// What all cells have in common. A cell that is destroyed leaves its parent.
class CLayoutCell : public virtual ILayoutCell {
public:
    CLayoutCell() { dirty_.SetDirty(); }
    CLayoutCell(const CLayoutCell&) = delete;
    CLayoutCell& operator=(const CLayoutCell&) = delete;
    ~CLayoutCell() override;

    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    void SetSize(Core::C2DSize size) override;

    void LayoutAt(Core::C2DPoint position) override;
    void LayoutAtCurrentPosition() override { LayoutAt(layoutPosition_); }

    bool HasParent() const override { return parent_; }
    void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) override;
    void DetachFromParent() override;

    void SetDisplay(bool display) override;
    bool GetDisplay() const override { return display_; }
    bool IsDisplayed() const override;

    void SetLayoutActive(bool active) override;
    bool IsLayoutActive() const override { return layoutActive_; }
    void Relayout() override;

    bool SetNotifyEvents(bool notify) override;
    Core::C2DPoint GetPosition() const override { return position_; }
    Core::IEventProvider& GetPositionChangedEvent() const override { return positionChangedEvent_; }

    void SetFixedSize(Core::C2DSize size) override;
    void SetFixedHeight(Core::C2DSize size) override;
    void SetFixedWidth(Core::C2DSize size) override;
    void SetMaxSize(Core::C2DSize size) override { SetAndRelayout(maxSize_, size); }
    Core::C2DSize GetMaxSize() const override { return maxSize_; }
    void SetMinSize(Core::C2DSize size) override { SetAndRelayout(minSize_, size); }
    Core::C2DSize GetMinSize() const override { return minSize_; }
    Core::C2DVector GetOffset() const override { return offset_; }
    void SetOffset(Core::C2DVector offset) override;

protected:
    // A size was set from outside.
    virtual void OnImposedSizeChanged();

    // Stores and publishes the position; part of every Layout.
    void SetLayoutPosition(Core::C2DPoint position);

    template <class T>
    void SetAndRelayout(T& member, const T& value) {
        if (member == value) return;
        member = value;
        Relayout();
    }

    Core::CDirty dirty_;
    Core::C2DPoint layoutPosition_;
    bool fixedWidth_ = false;
    bool fixedHeight_ = false;

private:
    void ImposeSize(Core::C2DSize size);
    // Lays the cell out where it is.
    void PlaceAgain() { Layout(layoutPosition_, position_); }

    Core::C2DVector offset_;
    Core::C2DPoint position_;
    Core::C2DSize size_;
    Core::C2DPoint publishedPosition_;
    Core::C2DSize publishedSize_;
    IGroupLayoutCell* parent_ = nullptr;
    ILayoutOptions* options_ = nullptr;
    mutable Core::CEventProvider sizeChangedEvent_;
    mutable Core::CEventProvider positionChangedEvent_;
    bool notifyEvents_ = true;
    bool layoutActive_ = false;
    bool display_ = true;
    // The parent has to arrange its children anew.
    bool parentStale_ = false;
    Core::C2DSize maxSize_{-1, -1};
    Core::C2DSize minSize_{-1, -1};
};

// Keeps a place among the cells of a group or table, for those that come later. Takes no room and no column.
class CPlaceMark : public CLayoutCell {
public:
    void RemoveAllCells() override {}
    void UpdateSize() override {}
    void Layout(Core::C2DPoint, Core::C2DPoint) override {}
    void SetDisplay(bool) override {}
    bool GetDisplay() const override { return false; }
    bool IsDisplayed() const override { return false; }
    void Relayout() override {}
};

} // namespace Brisk::Layout
