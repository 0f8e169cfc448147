#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"

namespace Brisk::Graphics {

// The part of a widget that must be drawn again, as a union of rectangles.
class ISimple2DRegion {
public:
    virtual ~ISimple2DRegion() = default;
    // (0, 0, 0, 0) for an empty region.
    virtual Core::C2DRectangle GetBounds() const = 0;
    virtual bool IsEmpty() const = 0;
    // The caller owns the copy.
    virtual ISimple2DRegion* Clone() const = 0;
    virtual void Intersect(const Core::C2DRectangle& rectangle) = 0;
    virtual void Offset(Core::C2DVector offset) = 0;
    // The bounds of what the rectangle and the region share.
    virtual Core::C2DRectangle GetIntersectionBounds(const Core::C2DRectangle& rectangle) const = 0;
};

// Keeps a region of the system. Without one it is empty and stays so.
class CSimple2DRegion : public virtual ISimple2DRegion {
public:
    explicit CSimple2DRegion(const Core::C2DRectangle& rectangle);
    // An owned region of the system is released with this object.
    CSimple2DRegion(NativeHandle region, bool owned);
    ~CSimple2DRegion() override;
    CSimple2DRegion(const CSimple2DRegion&) = delete;
    CSimple2DRegion& operator=(const CSimple2DRegion&) = delete;

    Core::C2DRectangle GetBounds() const override;
    bool IsEmpty() const override;
    ISimple2DRegion* Clone() const override;
    void Intersect(const Core::C2DRectangle& rectangle) override;
    void Offset(Core::C2DVector offset) override;
    Core::C2DRectangle GetIntersectionBounds(const Core::C2DRectangle& rectangle) const override;

    void UnionRectangle(const Core::C2DRectangle& rectangle);
    NativeHandle GetSystemRegion() const { return region_; }

private:
    NativeHandle region_;
    bool owned_;
};

} // namespace Brisk::Graphics
