/*
 * Keeps shapes as cairo regions, which are sets of whole-pixel rectangles. Each shape owns its
 * region; the Create functions give a new shape with one reference, and the others read or change
 * a region in place.
 */
#include "platform/macos/compat/Object.h"

#include <HIServices/HIShape.h>
#include <cairo.h>

#include <memory>

struct HIShape : CFObject {
    explicit HIShape(cairo_region_t* r) : region(r, cairo_region_destroy) {}
    const std::unique_ptr<cairo_region_t, void (*)(cairo_region_t*)> region;
};

namespace {

// Cairo combines into one of the two shapes.
template <class Combine>
OSStatus CombineShapes(HIShapeRef a, HIShapeRef b, HIMutableShapeRef result, Combine combine) {
    // Works on a copy because `result` may be `a` or `b`, and both must be read before it changes.
    const HIShape both(cairo_region_copy(a->region.get()));
    combine(both.region.get(), b->region.get());
    cairo_region_t* const target = result->region.get();
    // The region pointer is const, so its contents are replaced instead: subtracting it from
    // itself empties it, and the union fills it.
    cairo_region_subtract(target, target);
    cairo_region_union(target, both.region.get());
    return 0;
}

} // namespace

HIMutableShapeRef HIShapeCreateMutableWithRect(const CGRect* r) {
    // The casts cut off fractions one by one: x = 1.9 with width 3.9 becomes 1 and 3.
    const cairo_rectangle_int_t rectangle{static_cast<int>(r->origin.x), static_cast<int>(r->origin.y),
                                          static_cast<int>(r->size.width), static_cast<int>(r->size.height)};
    return new HIShape(cairo_region_create_rectangle(&rectangle));
}

HIShapeRef HIShapeCreateWithRect(const CGRect* rectangle) { return HIShapeCreateMutableWithRect(rectangle); }
HIMutableShapeRef HIShapeCreateMutableCopy(HIShapeRef shape) {
    return new HIShape(cairo_region_copy(shape->region.get()));
}

OSStatus HIShapeIntersect(HIShapeRef a, HIShapeRef b, HIMutableShapeRef result) {
    return CombineShapes(a, b, result, cairo_region_intersect);
}
OSStatus HIShapeUnion(HIShapeRef a, HIShapeRef b, HIMutableShapeRef result) {
    return CombineShapes(a, b, result, cairo_region_union);
}

OSStatus HIShapeOffset(HIMutableShapeRef shape, CGFloat x, CGFloat y) {
    // Fractions are lost here too: an offset of 0.6 moves nothing.
    cairo_region_translate(shape->region.get(), static_cast<int>(x), static_cast<int>(y));
    return 0;
}

CGRect* HIShapeGetBounds(HIShapeRef shape, CGRect* bounds) {
    cairo_rectangle_int_t extents;
    // One rectangle around the whole region, so it may cover pixels outside the shape.
    cairo_region_get_extents(shape->region.get(), &extents);
    *bounds = CGRectMake(extents.x, extents.y, extents.width, extents.height);
    return bounds;
}

Boolean HIShapeIsEmpty(HIShapeRef shape) { return cairo_region_is_empty(shape->region.get()); }
