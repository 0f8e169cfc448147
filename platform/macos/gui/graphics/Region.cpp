/*
 * Keeps a region as a mutable HIShape and combines it with rectangles of whole pixels. Changes are
 * written into the shape behind the handle, even when this object does not own it. A null handle
 * counts as empty and stays so, whatever is added to it.
 */
#include "gui/graphics/Region.h"

#include "platform/macos/Released.h"
#include "platform/macos/gui/graphics/Geometry.h"

namespace Brisk::Graphics {

namespace {

HIMutableShapeRef ToShape(NativeHandle handle) { return static_cast<HIMutableShapeRef>(handle); }

} // namespace

CSimple2DRegion::CSimple2DRegion(const Core::C2DRectangle& rectangle) : owned_(true) {
    const CGRect rect = ToRect(rectangle);
    region_ = HIShapeCreateMutableWithRect(&rect);
}

// The handle must be a mutable shape, since ToShape casts without checking. If owned is true, the
// caller's reference passes to this object.
CSimple2DRegion::CSimple2DRegion(NativeHandle region, bool owned) : region_(region), owned_(owned) {}

CSimple2DRegion::~CSimple2DRegion() {
    if (region_ && owned_) CFRelease(region_);
}

Core::C2DRectangle CSimple2DRegion::GetBounds() const {
    if (IsEmpty()) return {};
    CGRect bounds;
    HIShapeGetBounds(ToShape(region_), &bounds);
    // The origin is cut towards zero while the size goes to the nearest pixel: a width of 10.4
    // gives 10, one of 10.6 gives 11.
    return {ToInt(bounds.origin.x), ToInt(bounds.origin.y), ToInt(bounds.size.width + 0.5),
            ToInt(bounds.size.height + 0.5)};
}

bool CSimple2DRegion::IsEmpty() const { return !region_ || HIShapeIsEmpty(ToShape(region_)); }

ISimple2DRegion* CSimple2DRegion::Clone() const {
    // The copy of a null region gets a real shape, so rectangles can be added to it, unlike to the
    // original.
    if (!region_) return new CSimple2DRegion(Core::C2DRectangle());
    return new CSimple2DRegion(HIShapeCreateMutableCopy(ToShape(region_)), true);
}

void CSimple2DRegion::Intersect(const Core::C2DRectangle& rectangle) {
    if (!region_) return;
    const CGRect rect = ToRect(rectangle);
    const TReleased<HIShapeRef> other(HIShapeCreateWithRect(&rect));
    HIShapeIntersect(ToShape(region_), other.get(), ToShape(region_));
}

void CSimple2DRegion::UnionRectangle(const Core::C2DRectangle& rectangle) {
    if (!region_) return;
    const CGRect rect = ToRect(rectangle);
    const TReleased<HIShapeRef> other(HIShapeCreateWithRect(&rect));
    HIShapeUnion(ToShape(region_), other.get(), ToShape(region_));
}

void CSimple2DRegion::Offset(Core::C2DVector offset) {
    if (region_) HIShapeOffset(ToShape(region_), offset.dx, offset.dy);
}

Core::C2DRectangle CSimple2DRegion::GetIntersectionBounds(const Core::C2DRectangle& rectangle) const {
    // The result goes into this temporary region, so region_ stays untouched. If the region spans
    // 0 to 10 on both axes and the rectangle 5 to 15, the bounds start at 5, 5 and measure 5 by 5.
    CSimple2DRegion common(rectangle);
    if (!region_ || !common.region_) return {};
    HIShapeIntersect(ToShape(common.region_), ToShape(region_), ToShape(common.region_));
    return common.GetBounds();
}

} // namespace Brisk::Graphics
