/*
 * Joins, moves and cuts regions and checks them by their bounds, with and without a system region
 * behind them.
 */
#include "gui/graphics/Region.h"

#include <gtest/gtest.h>

#include <memory>

namespace Brisk::Graphics {
namespace {

using Core::C2DRectangle;

TEST(Region, IsAUnionOfRectangles) {
    CSimple2DRegion region(C2DRectangle(0, 0, 10, 10));
    region.UnionRectangle({20, 0, 5, 5});
    EXPECT_EQ(region.GetBounds(), C2DRectangle(0, 0, 25, 10));
    // Only the first rectangle reaches into this area: the second ends at y 5.
    EXPECT_EQ(region.GetIntersectionBounds({5, 5, 100, 100}), C2DRectangle(5, 5, 5, 5));
    EXPECT_EQ(region.GetBounds(), C2DRectangle(0, 0, 25, 10));

    const std::unique_ptr<ISimple2DRegion> copy(region.Clone());
    copy->Offset({3, -2});
    EXPECT_EQ(copy->GetBounds(), C2DRectangle(3, -2, 25, 10));
    // Between the two rectangles.
    copy->Intersect({14, 0, 5, 5});
    // The parts now span x 3 to 13 and 23 to 28. The cut at 14 to 19 lies within the bounds but
    // touches neither.
    EXPECT_TRUE(copy->IsEmpty());
    EXPECT_EQ(copy->GetBounds(), C2DRectangle());
    // The clone was moved and cut on its own.
    EXPECT_FALSE(region.IsEmpty());
}

TEST(Region, WithoutASystemRegionIsEmpty) {
    CSimple2DRegion region(nullptr, true);
    region.UnionRectangle({0, 0, 5, 5});
    region.Offset({1, 1});
    region.Intersect({0, 0, 5, 5});
    EXPECT_TRUE(region.IsEmpty());
    EXPECT_EQ(region.GetIntersectionBounds({0, 0, 5, 5}), C2DRectangle());
    const std::unique_ptr<ISimple2DRegion> copy(region.Clone());
    EXPECT_TRUE(copy->IsEmpty());
}

} // namespace
} // namespace Brisk::Graphics
