/*
 * Pins down the integer arithmetic of rectangles given by an origin and a size: the far edge lies
 * outside, an intersection is the same in either order, and a subtraction acts only if the rest is
 * a single rectangle.
 */
#include "core/Geometry.h"

#include <gtest/gtest.h>
#include <limits>

namespace {

using namespace Brisk::Core;

TEST(Rectangle, IntersectsAndContains) {
    const C2DRectangle rectangle(2, 3, 10, 20);
    const struct {
        C2DRectangle other, expected;
    } cases[] = {
        {{4, 5, 2, 2}, {4, 5, 2, 2}},     {{0, 0, 5, 5}, {2, 3, 3, 2}},       {{12, 3, 4, 4}, {12, 3, 0, 4}},
        {{30, 40, 5, 5}, {30, 40, 0, 0}}, {{-5, 10, 100, 1}, {2, 10, 10, 1}},
    };
    for (const auto& c : cases) {
        // Rectangles that only touch or lie apart still give an origin, with a size of 0: the case
        // at 12 starts where 2 + 10 ends, so its width is 0.
        EXPECT_EQ(rectangle.Intersection(c.other), c.expected);
        EXPECT_EQ(c.other.Intersection(rectangle), c.expected);
    }
    EXPECT_TRUE(rectangle.Contains({2, 3}));
    EXPECT_TRUE(rectangle.Contains({11, 22}));
    EXPECT_FALSE(rectangle.Contains({12, 3}));
    EXPECT_FALSE(rectangle.Contains({2, 23}));

    // Far corners beyond the range of a coordinate.
    constexpr int32_t max = std::numeric_limits<int32_t>::max();
    // 10 + max does not fit into 32 bits, so the far corner must not be computed in that type; the
    // clipped size is max - 10.
    EXPECT_EQ(C2DRectangle(10, 10, max, max).Intersection({0, 0, max, max}),
              C2DRectangle(10, 10, max - 10, max - 10));
}

TEST(Rectangle, CoversBothOfItsCorners) {
    EXPECT_EQ(C2DRectangle::FromCorners({3, 3}, {3, 3}), C2DRectangle(3, 3, 1, 1));
    C2DRectangle reversed = C2DRectangle::FromCorners({5, 1}, {2, 4});
    EXPECT_EQ(reversed, C2DRectangle(5, 1, -2, 4));
    reversed.Normalize();
    EXPECT_EQ(reversed, C2DRectangle(3, 1, 2, 4));
}

TEST(Rectangle, SubtractsOnlyBandsThatReachAnEdge) {
    const C2DRectangle rectangle(10, 10, 20, 20);
    const struct {
        C2DRectangle other, expected;
    } cases[] = {
        {{10, 5, 20, 10}, {10, 15, 20, 15}},
        {{0, 25, 50, 5}, {10, 10, 20, 15}},
        {{5, 10, 10, 20}, {15, 10, 15, 20}},
        {{25, 0, 10, 50}, {10, 10, 15, 20}},
        // Inside, at a corner, beside.
        {{10, 15, 20, 5}, rectangle},
        {{5, 5, 10, 10}, rectangle},
        {{10, 0, 20, 10}, rectangle},
        {{30, 10, 5, 20}, rectangle},
    };
    for (const auto& c : cases) {
        C2DRectangle rest = rectangle;
        // {10, 5, 20, 10} spans the full width and covers the rows up to 14, so the 15 rows from
        // 15 on remain.
        rest.Subtract(c.other);
        EXPECT_EQ(rest, c.expected) << "minus " << c.other.origin.x << "," << c.other.origin.y;
    }
    C2DRectangle covered = rectangle;
    covered.Subtract({0, 0, 100, 100});
    EXPECT_EQ(covered.size, C2DSize(20, 0));
}

} // namespace
