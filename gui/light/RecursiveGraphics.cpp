/*
 * Paints a widget and then its children into a surface, passing each visible child the part of the
 * region that falls on it, in the child's own coordinates. Content goes straight to the surface
 * when the widget is opaque and not layered; otherwise it is drawn into a bitmap first and copied
 * from there. Invalidations of the owner mark that bitmap as stale, and the next Draw renews it.
 */
#include "gui/light/RecursiveGraphics.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Region.h"
#include "gui/light/Children.h"

#include <algorithm>
#include <optional>

namespace Brisk::GUI {

namespace {

constexpr int Opaque = 255;

// Rounds to the nearest step: 0.5 gives 128, and 0.001 gives 0, which Draw treats as invisible. An
// alpha that is not a number fails the comparison and gives 0 too.
int GetOpacity(float alpha) { return alpha > 0 ? static_cast<int>(std::min(alpha, 1.0f) * 255 + 0.5f) : 0; }

class CSavedState {
public:
    explicit CSavedState(Graphics::IDrawSurface& surface) : surface_(surface) { surface_.SaveState(); }
    CSavedState(const CSavedState&) = delete;
    CSavedState& operator=(const CSavedState&) = delete;
    ~CSavedState() { surface_.RestoreState(); }

private:
    Graphics::IDrawSurface& surface_;
};

} // namespace

CLightWidget::CRecursiveGraphics::CRecursiveGraphics(CLightWidget& owner) : owner_(owner) {
    owner_.GetInvalidatedRectEvent().Connect(ownerInvalidated_);
}

// The event belongs to the owner, which declares it before this object and so destroys it later;
// it is still there to disconnect from.
CLightWidget::CRecursiveGraphics::~CRecursiveGraphics() {
    owner_.GetInvalidatedRectEvent().DisconnectAll(&ownerInvalidated_);
}

void CLightWidget::CRecursiveGraphics::SetLayered(bool layered) {
    layered_ = layered;
    if (!layered) layer_.reset();
    SetStale();
}

void CLightWidget::CRecursiveGraphics::OnOwnerInvalidated(const Core::C2DRectangle& rectangle) {
    // Stale first, so that a listener that draws at once gets a new picture.
    SetStale();
    invalidateEvent_.Notify(rectangle);
}

void CLightWidget::CRecursiveGraphics::Draw(Graphics::IDrawSurface& surface,
                                            const Graphics::ISimple2DRegion* region) {
    const int opacity = GetOpacity(owner_.GetAlpha());
    if (!owner_.IsVisible() || opacity == 0) return;

    const Core::C2DRectangle area({}, GetSize());
    std::optional<Graphics::CSimple2DRegion> whole;
    if (!region || layered_) whole.emplace(area);
    const Graphics::ISimple2DRegion& drawn = region ? *region : *whole;
    // Undoes the clipping on every way out, the early returns included.
    const CSavedState state(surface);
    surface.ClipToRect(drawn.GetBounds());
    if (!layered_ && opacity == Opaque) {
        DrawContent(surface, drawn);
        return;
    }

    const Core::C2DRectangle part = drawn.GetIntersectionBounds(area);
    if (part.IsEmpty()) return;
    // What is kept must be whole.
    UpdateLayer(layered_ ? *whole : drawn);
    if (owner_.IsTransparent())
        surface.BlendBitmapPart(*layer_, part.origin, part.origin, part.size, opacity);
    else
        surface.DrawBitmapPart(*layer_, part.origin, part.origin, part.size);
}

void CLightWidget::CRecursiveGraphics::UpdateLayer(const Graphics::ISimple2DRegion& region) {
    const Core::C2DSize size = GetSize();
    if (!layer_ || layer_->GetSize() != size) {
        layer_ = std::make_unique<Graphics::CDIBBitmap>(size, 32);
        stale_ = true;
    }
    if (layered_ && !stale_) return;
    // Transparent places would otherwise keep showing the previous picture.
    if (owner_.IsTransparent()) layer_->Clear();
    const std::unique_ptr<Graphics::IDrawSurface> surface(layer_->CreateDrawSurface());
    if (!surface) return;
    // An invalidation that comes while the picture is drawn counts for the next one.
    stale_ = !layered_;
    DrawContent(*surface, region);
}

void CLightWidget::CRecursiveGraphics::DrawContent(Graphics::IDrawSurface& surface,
                                                   const Graphics::ISimple2DRegion& region) {
    owner_.GetGraphics().Draw(surface, &region);
    AnyChild(owner_, [&](ILightWidget& child) {
        if (!child.IsVisible()) return false;
        const Core::C2DVector offset = child.GetPosition() - Core::C2DPoint();
        // A copy for each child, because it is moved and cut. With the child at (10, 20), a region
        // starting at (15, 25) starts at (5, 5) for the child.
        const std::unique_ptr<Graphics::ISimple2DRegion> childRegion(region.Clone());
        childRegion->Offset(-offset);
        childRegion->Intersect({{}, child.GetSize()});
        if (childRegion->IsEmpty()) return false;
        surface.OffsetOrigin(offset);
        child.GetRecursiveGraphics().Draw(surface, childRegion.get());
        surface.OffsetOrigin(-offset);
        // False keeps AnyChild going to the next child; true would end the drawing there.
        return false;
    });
}

bool CLightWidget::CRecursiveGraphics::HitTest(Core::C2DPoint point) const {
    return GetOwnGraphics().HitTest(point) || AnyChild(owner_, [&](ILightWidget& child) {
               return child.GetRecursiveGraphics().HitTest(point + (Core::C2DPoint() - child.GetPosition()));
           });
}

} // namespace Brisk::GUI
