/*
 * Wraps a GDI region handle, made from a rectangle or taken from elsewhere, so that the framework
 * can combine, move, copy and measure it. Combining with a rectangle goes through a temporary
 * region that frees itself. With a null handle, changes do nothing and the bounds come out empty.
 */
#include "gui/graphics/Region.h"

#include "platform/win32/gui/graphics/Geometry.h"

#include <iterator>

namespace Brisk::Graphics {

namespace {

HRGN ToRegion(NativeHandle handle) { return static_cast<HRGN>(handle); }

void Combine(NativeHandle region, const Core::C2DRectangle& rectangle, int mode) {
    if (!region) return;
    const CSimple2DRegion other(rectangle);
    CombineRgn(ToRegion(region), ToRegion(region), ToRegion(other.GetSystemRegion()), mode);
}

} // namespace

std::vector<Core::C2DRectangle> GetRectangles(HRGN region) {
    // The first call only tells the size in bytes, header included; 0 means failure and leaves the
    // buffer empty.
    std::vector<char> buffer(GetRegionData(region, 0, nullptr));
    std::vector<Core::C2DRectangle> rectangles;
    const auto* const data = reinterpret_cast<const RGNDATA*>(buffer.data());
    if (buffer.empty() ||
        !GetRegionData(region, static_cast<DWORD>(buffer.size()), reinterpret_cast<RGNDATA*>(buffer.data())))
        return rectangles;
    const auto* const first = reinterpret_cast<const RECT*>(data->Buffer);
    std::transform(first, first + data->rdh.nCount, std::back_inserter(rectangles), ToRectangle);
    return rectangles;
}

CSimple2DRegion::CSimple2DRegion(const Core::C2DRectangle& rectangle) : owned_(true) {
    const RECT r = ToRect(rectangle);
    region_ = CreateRectRgnIndirect(&r);
}

CSimple2DRegion::CSimple2DRegion(NativeHandle region, bool owned) : region_(region), owned_(owned) {}

CSimple2DRegion::~CSimple2DRegion() {
    // A handle that was only lent is left to its owner.
    if (region_ && owned_) DeleteObject(region_);
}

Core::C2DRectangle CSimple2DRegion::GetBounds() const {
    RECT box{};
    // Covers both failure, which is 0, and an empty region, which is 1.
    if (GetRgnBox(ToRegion(region_), &box) <= NULLREGION) return {};
    return ToRectangle(box);
}

bool CSimple2DRegion::IsEmpty() const { return GetBounds().IsEmpty(); }

ISimple2DRegion* CSimple2DRegion::Clone() const {
    // CombineRgn needs an existing region to write to, so the copy starts with one of its own. The
    // caller has to delete the copy.
    auto* const copy = new CSimple2DRegion(Core::C2DRectangle());
    if (region_) CombineRgn(ToRegion(copy->region_), ToRegion(region_), nullptr, RGN_COPY);
    return copy;
}

void CSimple2DRegion::Intersect(const Core::C2DRectangle& rectangle) { Combine(region_, rectangle, RGN_AND); }
void CSimple2DRegion::UnionRectangle(const Core::C2DRectangle& rectangle) {
    Combine(region_, rectangle, RGN_OR);
}

void CSimple2DRegion::Offset(Core::C2DVector offset) {
    if (region_) OffsetRgn(ToRegion(region_), offset.dx, offset.dy);
}

Core::C2DRectangle CSimple2DRegion::GetIntersectionBounds(const Core::C2DRectangle& rectangle) const {
    if (!region_) return {};
    const CSimple2DRegion common(rectangle);
    // Written to the temporary, so region_ stays as it is. A region from 0 to 100 both ways and a
    // rectangle at 50, 50 of size 100 by 100 give 50, 50 with size 50 by 50.
    CombineRgn(ToRegion(common.region_), ToRegion(common.region_), ToRegion(region_), RGN_AND);
    return common.GetBounds();
}

} // namespace Brisk::Graphics
