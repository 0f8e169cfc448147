#pragma once

#include "gui/graphics/2DGraphics.h"

#include <utility>

namespace Brisk::DataModel::GUIWidgets {

// A drawing made by another drawer, which the derived class tells what to show.
template <class Drawer>
class TWrappedGraphics : public Graphics::C2DGraphicsBase {
public:
    ~TWrappedGraphics() override { drawer_.GetInvalidateEvent().DisconnectAll(&forwardCommand_); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override {
        drawer_.Draw(surface, region);
    }
    bool HitTest(Core::C2DPoint point) const override { return drawer_.HitTest(point); }
    bool IsTransparent() const override { return drawer_.IsTransparent(); }
    void SetSize(Core::C2DSize size) override {
        drawer_.SetSize(size);
        C2DGraphicsBase::SetSize(size);
    }
    // To that of the images, for drawers that have some.
    void UpdateSize() {
        drawer_.UpdateSize();
        C2DGraphicsBase::SetSize(drawer_.GetSize());
    }

protected:
    template <class... Arguments>
    explicit TWrappedGraphics(Arguments&&... arguments) : drawer_(std::forward<Arguments>(arguments)...) {
        drawer_.GetInvalidateEvent().Connect(forwardCommand_);
    }

    Drawer drawer_;

private:
    using CEvent = Core::TArgEventProvider<const Core::C2DRectangle&>;
    Core::TArgCommand<CEvent, const Core::C2DRectangle&> forwardCommand_{&this->invalidateEvent_,
                                                                         &CEvent::Notify};
};

} // namespace Brisk::DataModel::GUIWidgets
