#pragma once

#include "core/Lifetime.h"
#include "gui/layout/CellList.h"

namespace Brisk::Layout {

enum class ELayoutType : int32_t {
    // Side by side.
    Horizontal,
    // One under the other.
    Vertical,
    // On top of each other.
    Stack
};

// What groups and tables have in common: margins, a preferred size, the place of the content.
class CBaseGroupLayoutCell : public CLayoutCell, public virtual IGroupLayoutCell {
public:
    void UpdateSize() override;
    void Relayout() override;

    void SetAutoWidth(bool automatic) override { SetAndRelayout(autoWidth_, automatic); }
    void SetAutoHeight(bool automatic) override { SetAndRelayout(autoHeight_, automatic); }
    virtual void SetAutoSize(bool automatic);
    void SetPreferredSize(Core::C2DSize size) override { SetAndRelayout(preferredSize_, size); }
    void SetInternalAlignment(CAlignment alignment) override {
        SetAndRelayout(internalAlignment_, alignment);
    }
    void SetInternalHAlign(Core::Align::EHAlign align) override {
        SetAndRelayout(internalAlignment_.first, align);
    }
    Core::Align::EHAlign GetInternalHAlign() const override { return internalAlignment_.first; }
    void SetInternalVAlign(Core::Align::EVAlign align) override {
        SetAndRelayout(internalAlignment_.second, align);
    }
    Core::Align::EVAlign GetInternalVAlign() const override { return internalAlignment_.second; }
    void SetHMargin(int32_t margin) override { SetAndRelayout(margins_.width, margin); }
    int32_t GetHMargin() const override { return margins_.width; }
    void SetVMargin(int32_t margin) override { SetAndRelayout(margins_.height, margin); }
    int32_t GetVMargin() const override { return margins_.height; }

protected:
    CBaseGroupLayoutCell(Core::C2DSize preferredSize, Core::C2DSize margins)
        : margins_(margins), preferredSize_(preferredSize) {}

    // Stores the size of the content with its margins. Without `recurse` the children keep the sizes that
    // this group gave them; with it they take their natural ones first.
    virtual void ComputeContentSize(bool recurse) = 0;

    // The size of a child as it counts for the content.
    static Core::C2DSize GetContentSize(const CCellList::CEntry& child, bool recurse);
    // Both return whether the child got another size.
    static bool Resize(ILayoutCell& child, Core::C2DSize size);
    // To what it has before free room is shared out.
    static bool PrepareSize(const CCellList::CEntry& child, Core::C2DSize room);
    // What the cell needs around its content.
    virtual Core::C2DSize GetFrameSize() const { return {}; }
    Core::C2DSize GetInnerSize() const;

    // Renewed before children are placed. A widget that moves or hides may change anything, also remove
    // children: when a watch is over somebody else has placed them all, or will.
    Core::CLifetime placement_;

    Core::TCommand<ILayoutCell> relayout_{this, &ILayoutCell::Relayout};
    Core::C2DSize margins_;
    Core::C2DSize preferredSize_;
    CAlignment internalAlignment_{Core::Align::EHAlign::Left, Core::Align::EVAlign::Top};
    bool autoWidth_ = true;
    bool autoHeight_ = true;
    Core::C2DSize contentSize_;
};

// Arranges its children in a row, a column or a stack.
//
// Free room goes to the children with a flex, in proportion; when room is missing they shrink. With reflow a
// row continues in further lines, a column in further columns. Lines are separated by the margin.
class CGroupLayoutCell : public CBaseGroupLayoutCell {
public:
    // The size is the preferred one, which counts when the size does not follow the content.
    CGroupLayoutCell(int32_t width, int32_t height, int32_t hMargin, int32_t vMargin, int32_t spacing,
                     ELayoutType type)
        : CGroupLayoutCell(Core::C2DSize(width, height), hMargin, vMargin, spacing, type) {}
    CGroupLayoutCell(Core::C2DSize size, int32_t hMargin, int32_t vMargin, int32_t spacing, ELayoutType type)
        : CBaseGroupLayoutCell(size, {hMargin, vMargin}), spacing_(spacing), type_(type) {}

    ILayoutOptions* InsertCell(ILayoutCell* cell, const CLayoutOptions& options, int ownershipMode) override;
    void RemoveCell(ILayoutCell* cell, bool destroy) override;
    // Children that are not owned are emptied, too.
    void RemoveAllCells() override;
    void SetInsertAfter(ILayoutCell* cell) override;
    ILayoutCell* GetInsertAfter() const override { return cells_.GetInsertAfter(); }

    void Layout(Core::C2DPoint layoutPosition, Core::C2DPoint position) override;
    void SetLayoutActive(bool active) override;
    bool SetNotifyEvents(bool notify) override;

    // Between neighbours.
    void SetSpacing(int32_t spacing) { SetAndRelayout(spacing_, spacing); }
    int32_t GetSpacing() const { return spacing_; }
    void SetLayoutType(ELayoutType type) { SetAndRelayout(type_, type); }
    ELayoutType GetLayoutType() const { return type_; }
    void SetReflow(bool reflow) { SetAndRelayout(reflow_, reflow); }
    bool GetReflow() const { return reflow_; }

protected:
    void ComputeContentSize(bool recurse) override;
    // The origin is where the group's own top left corner lies, moved by its offset.
    void PlaceCells(Core::C2DPoint origin);

private:
    struct CAxis;

    static const CAxis Horizontal;
    static const CAxis Vertical;

    // The axis along which the children of a row or column follow each other, and the other one.
    const CAxis& GetMainAxis() const;
    const CAxis& GetCrossAxis() const;

    Core::C2DSize ComputeStackSize(bool recurse) const;
    Core::C2DSize ComputeLineSize(bool recurse) const;
    Core::C2DSize ComputeReflowSize(bool recurse) const;
    int64_t GetReflowLimit() const;

    // Returns the sum of the weights; of a stack, the greatest.
    float ResizeByFractions();
    void ResizeByFlex(float flexSum);

    void PlaceStack(Core::C2DPoint origin) const;
    void PlaceLine(Core::C2DPoint origin) const;
    void PlaceReflow(Core::C2DPoint origin) const;
    void PlaceChild(ILayoutCell& child, Core::C2DPoint point, Core::C2DPoint origin) const;

    CCellList cells_{relayout_};
    int32_t spacing_;
    ELayoutType type_;
    bool reflow_ = false;
};

} // namespace Brisk::Layout
