#pragma once

#include "core/2DSize.h"

namespace Brisk::Graphics {

class IDrawSurface;
class ISimple2DRegion;

class I2DSize : public virtual IConst2DSize {
public:
    virtual void SetSize(Core::C2DSize size) = 0;
};

class I2DDrawer {
public:
    virtual ~I2DDrawer() = default;
    // Draws at least what lies in the region, all without one. The region is in the drawer's coordinates.
    virtual void Draw(IDrawSurface& surface, const ISimple2DRegion* region) = 0;
    // Whether a point belongs to the drawing, and so takes the mouse.
    virtual bool HitTest(Core::C2DPoint point) const = 0;
};

// A drawing with a size: whatever is visible in the interface. It tells when it must be drawn again; whoever
// shows it listens and repaints. GUI thread only.
class I2DGraphics : public virtual I2DDrawer, public virtual I2DSize {
public:
    using CInvalidateEvent = Core::TIArgEventProvider<const Core::C2DRectangle&>;

    // Brings the rectangle that must be drawn again.
    virtual CInvalidateEvent& GetInvalidateEvent() const = 0;
    // What lies below can show through and must be drawn first.
    virtual bool IsTransparent() const = 0;
};

// The size and the events of a drawer.
class C2DGraphicsBase : public virtual I2DGraphics {
public:
    CInvalidateEvent& GetInvalidateEvent() const override { return invalidateEvent_; }
    // Negative extents become 0. Says nothing about drawing again: whoever shows the drawer does that.
    void SetSize(Core::C2DSize size) override;
    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }

protected:
    C2DGraphicsBase() = default;
    C2DGraphicsBase(const C2DGraphicsBase&) = delete;
    C2DGraphicsBase& operator=(const C2DGraphicsBase&) = delete;

    // The whole drawing must be drawn again.
    void Invalidate() { invalidateEvent_.Notify(GetArea()); }
    // Setters store a value and invalidate when it differs.
    template <class T>
    void SetAndInvalidate(T& member, const T& value) {
        if (!(member != value)) return;
        member = value;
        Invalidate();
    }

    Core::C2DRectangle GetArea() const { return {{0, 0}, GetSize()}; }
    // What Draw has to cover.
    Core::C2DRectangle GetDrawArea(const ISimple2DRegion* region) const;

    mutable Core::TArgEventProvider<const Core::C2DRectangle&> invalidateEvent_;

private:
    Core::C2DSize size_;
    mutable Core::CEventProvider sizeChangedEvent_;
};

} // namespace Brisk::Graphics
