#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/light/LightWidgetBase.h"

namespace Brisk::GUI {

// Draws a light widget with its subtree: its own drawing first, then the children from the bottom up. A
// layered widget keeps the result as a picture; one that is partly transparent uses the same picture to
// blend.
class CLightWidget::CRecursiveGraphics : public virtual Graphics::I2DGraphics {
public:
    explicit CRecursiveGraphics(CLightWidget& owner);
    ~CRecursiveGraphics() override;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    // Of the whole subtree, visible or not.
    bool HitTest(Core::C2DPoint point) const override;
    // Brings every invalidation of the widget and of what lies below it.
    CInvalidateEvent& GetInvalidateEvent() const override { return invalidateEvent_; }
    bool IsTransparent() const override { return GetOwnGraphics().IsTransparent(); }
    void SetSize(Core::C2DSize size) override { owner_.GetGraphics().SetSize(size); }
    Core::C2DSize GetSize() const override { return GetOwnGraphics().GetSize(); }
    Core::IEventProvider& GetSizeChangedEvent() const override {
        return GetOwnGraphics().GetSizeChangedEvent();
    }

    void SetLayered(bool layered);
    bool IsLayered() const { return layered_; }
    // The picture no longer shows what the subtree looks like.
    void SetStale() { stale_ = true; }

private:
    const Graphics::I2DGraphics& GetOwnGraphics() const { return std::as_const(owner_).GetGraphics(); }
    void OnOwnerInvalidated(const Core::C2DRectangle& rectangle);
    void DrawContent(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion& region);
    void UpdateLayer(const Graphics::ISimple2DRegion& region);

    CLightWidget& owner_;
    mutable Core::TArgEventProvider<const Core::C2DRectangle&> invalidateEvent_;
    Core::TArgCommand<CRecursiveGraphics, const Core::C2DRectangle&> ownerInvalidated_{
        this, &CRecursiveGraphics::OnOwnerInvalidated};
    bool layered_ = false;
    std::unique_ptr<Graphics::IBitmap> layer_;
    bool stale_ = true;
};

} // namespace Brisk::GUI
