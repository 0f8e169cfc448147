/*
 * Turns a dragged rectangle into zooms and offsets for two axes, while the base class keeps
 * writing where the mouse is. Pressing the left button opens a gesture on the four controls and
 * sets the anchor, dragging stretches the outline, and releasing works out the new view through
 * CAxis and closes the gesture. An interruption closes it without a new view. As any written
 * parameter may end the widget, the work is cut into steps that depend on lifetime_.
 */
#include "gui/graphs/XYZoomSelector.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphs/GraphPoints.h"
#include "gui/widgets/ParamGroup.h"

#include <algorithm>

namespace Brisk::DataModel::GUIWidgets {

using GUI::CMouseTarget;

CGUIXYZoomSelectorGraphics::CGUIXYZoomSelectorGraphics() {
    outline_.GetInvalidateEvent().Connect(outlineCommand_);
}

void CGUIXYZoomSelectorGraphics::OnOutlineInvalidated(const Core::C2DRectangle& rectangle) {
    Core::C2DRectangle moved = rectangle;
    // The outline knows nothing of its place on the pad: with position_ at (30, 40), its corner
    // (0, 0) becomes (30, 40).
    moved.Offset(position_ - Core::C2DPoint());
    invalidateEvent_.Notify(moved);
}

void CGUIXYZoomSelectorGraphics::SetSelection(const Core::C2DRectangle& selection) {
    const Core::C2DRectangle old(position_, outline_.GetSize());
    if (selection == old) return;
    // The place is set before the size, because a change of size may come back through
    // OnOutlineInvalidated, which adds position_. A mere move goes unnoticed by the outline, hence
    // the two notifications below.
    position_ = selection.origin;
    outline_.SetSize(selection.size);
    invalidateEvent_.Notify(old);
    invalidateEvent_.Notify(selection);
}

void CGUIXYZoomSelectorGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    surface.SaveState();
    surface.OffsetOrigin(position_ - Core::C2DPoint());
    outline_.Draw(surface, nullptr);
    surface.RestoreState();
}

// The view of one axis, over a length of the pad. Pixels run from the left or from the top, where the
// vertical axis has its high end.
class CGUIXYZoomSelectorMouseControl::CAxis {
public:
    CAxis(const Controls::IParamViewerConfig& view, Controls::IParamControl& zoom,
          Controls::IParamControl& offset, int length, bool downwards)
        : zoom_(zoom.GetControlledParam()),
          offset_(offset.GetControlledParam()),
          viewZoom_(view.GetZoom()),
          viewOffset_(view.GetOffset()),
          length_(length),
          downwards_(downwards) {}

    // To where the whole range of the axis ends.
    int Limit(int pixel) const {
        // How much of the whole range lies before pixel 0, in lengths of the view. With a zoom of
        // 4 and an offset of 0.5 it is 1.5, so for a last pixel of 100 the range runs from pixel
        // -150 to 250. Downwards the high end comes first, which turns the offset round.
        const double hidden = (viewZoom_ - 1) * (downwards_ ? 1 - viewOffset_ : viewOffset_);
        const int last = length_ - 1;
        const auto round = [](double distance) { return Round(LimitPixel(distance)); };
        return std::min(std::max(pixel, round(-hidden * last)), round((viewZoom_ - hidden) * last));
    }
    void SetZoom(int selected) const {
        // One selected pixel or none is a click and keeps the zoom. On a length of 400, 100
        // selected pixels multiply it by 4.
        zoom_.SetValue(viewZoom_ * (selected > 1 ? static_cast<double>(length_) / selected : 1));
    }
    // Brings the middle of the selection to that of the view, with the zoom that the parameter took.
    void SetOffset(int first, int selected) const {
        const double zoom = zoom_.GetValue();
        // At a zoom of 1 the whole range shows and there is nothing to move; the division below
        // would also be by zero.
        if (zoom == 1) return;
        const double middle = (first + selected / 2.0) / (length_ - 1);
        // The middle as a position in the whole range: the part hidden before the view plus the
        // part within it, both divided by the zoom of the view.
        const double position =
            (viewOffset_ * (viewZoom_ - 1) + (downwards_ ? 1 - middle : middle)) / viewZoom_;
        // Solves for the offset that puts this position in the middle. For a position of 0.75 and
        // a zoom of 2 it is (1.5 - 0.5) / 1 = 1, the upper half of the range.
        offset_.SetValue((position * zoom - 0.5) / (zoom - 1));
    }

private:
    Objects::ICaptureParam& zoom_;
    Objects::ICaptureParam& offset_;
    // Copies, since the skin binds the same parameters to the view: after SetZoom the view may
    // have changed, but the selection was made in the old one.
    const double viewZoom_;
    const double viewOffset_;
    const int length_;
    const bool downwards_;
};

CGUIXYZoomSelectorMouseControl::CGUIXYZoomSelectorMouseControl(GUI::IMouseTarget& next,
                                                               CGUIXYZoomSelector& owner)
    : CMouseCoordinatesMouseControl(next, owner.GetGraphics(), owner.GetXControl(), owner.GetYControl()),
      owner_(owner),
      interruption_(owner, this, &CGUIXYZoomSelectorMouseControl::EndGesture) {}

template <class Action>
bool CGUIXYZoomSelectorMouseControl::ForAll(Action&& action) {
    return ForEachControl(lifetime_,
                          {&owner_.GetXZoomControl(), &owner_.GetYZoomControl(), &owner_.GetXOffsetControl(),
                           &owner_.GetYOffsetControl()},
                          action);
}

// The other button may have ended the gesture. One that is open goes on.
void CGUIXYZoomSelectorMouseControl::ShowAll() {
    // Each stage runs only if the widget survived the one before.
    ForAll(BeginCapture) && ForAll(ResetToDefault) && ForAll(EndCapture);
}

// From where the drag began.
Core::C2DRectangle CGUIXYZoomSelectorMouseControl::GetSelection(Core::C2DPoint end) const {
    // The size may be negative at first: from (50, 50) to (20, 70) it is (-30, 20), which
    // Normalize turns into the origin (20, 50) and the size (30, 20).
    Core::C2DRectangle selection(anchor_, {end.x - anchor_.x, end.y - anchor_.y});
    selection.Normalize();
    return selection;
}

void CGUIXYZoomSelectorMouseControl::EndGesture() {
    // Cleared before the controls are told, as the widget may be gone afterwards.
    selecting_ = false;
    RunSteps(
        lifetime_, [&] { ForAll(EndCapture); },
        [&] {
            owner_.GetGraphics().SetSelection({anchor_, {}});
        });
}

void CGUIXYZoomSelectorMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    const auto begin = [&] {
        selecting_ = true;
        anchor_ = event.GetPosition();
        owner_.GetGraphics().SetSelection({anchor_, {}});
        ForAll(BeginCapture);
    };
    RunSteps(
        lifetime_,
        [&] {
            // A reset starts no selection, so releasing the button does not zoom.
            if (event.IsModifierDown(resetKey_))
                ShowAll();
            else
                begin();
        },
        [&] { CMouseTarget::OnLeftButtonDown(event); });
}

void CGUIXYZoomSelectorMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (selecting_) owner_.GetGraphics().SetSelection(GetSelection(event.GetPosition()));
    // Comes last, since it writes parameters and may end the widget. The next target gets the drag
    // as a move.
    OnMouseMove(event);
}

void CGUIXYZoomSelectorMouseControl::ZoomTo(Core::C2DPoint end) {
    const Core::C2DSize size = GetArea();
    if (size.width <= 1 || size.height <= 1) return;
    const CAxis x(owner_.GetXControl(), owner_.GetXZoomControl(), owner_.GetXOffsetControl(), size.width,
                  false);
    const CAxis y(owner_.GetYControl(), owner_.GetYZoomControl(), owner_.GetYOffsetControl(), size.height,
                  true);
    // The end may lie outside the pad as far as the axis goes on there. A selection longer than
    // the pad then lowers the zoom: 200 pixels on a length of 100 halve it.
    const Core::C2DRectangle selection = GetSelection({x.Limit(end.x), y.Limit(end.y)});
    // Zooms go before offsets, because SetOffset reads back the zoom that its parameter took.
    RunSteps(
        lifetime_, [&] { x.SetZoom(selection.size.width); }, [&] { y.SetZoom(selection.size.height); },
        [&] { x.SetOffset(selection.origin.x, selection.size.width); },
        [&] { y.SetOffset(selection.origin.y, selection.size.height); });
}

void CGUIXYZoomSelectorMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    const auto select = [&] {
        selecting_ = false;
        // The capture is begun again because the right button may have closed the gesture during
        // the drag.
        RunSteps(
            lifetime_, [&] { ForAll(BeginCapture); }, [&] { ZoomTo(event.GetPosition()); },
            [&] { ForAll(EndCapture); },
            [&] {
                owner_.GetGraphics().SetSelection({event.GetPosition(), {}});
            });
    };
    RunSteps(
        lifetime_,
        [&] {
            if (selecting_) select();
        },
        [&] { CMouseTarget::OnLeftButtonUp(event); });
}

// Unlike those of the left button, these events are not passed to the next target.
void CGUIXYZoomSelectorMouseControl::OnRightButtonDown(const GUI::IMouseEvent&) { ForAll(BeginCapture); }

void CGUIXYZoomSelectorMouseControl::OnRightButtonUp(const GUI::IMouseEvent&) {
    // A pad that was disabled while the button was down leaves the view as it is.
    if (owner_.IsEnabled()) ShowAll();
}

CGUIXYZoomSelector::CGUIXYZoomSelector(Objects::ICaptureParam& x, Objects::ICaptureParam& y,
                                       Objects::ICaptureParam& xZoom, Objects::ICaptureParam& xOffset,
                                       Objects::ICaptureParam& yZoom, Objects::ICaptureParam& yOffset)
    : x_(x), y_(y), xZoom_(xZoom), yZoom_(yZoom), xOffset_(xOffset), yOffset_(yOffset) {
    // Connected in the body, when the drawer and all controls have been constructed.
    ConnectGraphics();
}

} // namespace Brisk::DataModel::GUIWidgets
