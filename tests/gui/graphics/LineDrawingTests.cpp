/*
 * Draws lines and points into a recorder instead of a bitmap and compares the coverage that each
 * pixel received. The drawing functions call Set for a full pixel and Blend for a partial one;
 * both end in Add, which also checks the bounds. So a test can either list the expected pixels or
 * just draw and let the recorder complain. The last test checks the blending arithmetic of the
 * pixel formats by itself.
 */
#include "gui/graphics/LineDrawing.h"

#include "gui/graphics/PixelFormat.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <map>

namespace Brisk::Graphics {
namespace {

using ::testing::ElementsAre;
using ::testing::Pair;

// One more than the largest coverage that Blend accepts, so a pixel set once differs from a pixel
// blended once.
constexpr int Unblended = 256;

// Remembers the coverage of each pixel and refuses those outside the bounds.
struct CCoverage {
    // The bounds include their right and bottom edges: the default covers 0 to 99 both ways.
    explicit CCoverage(CPixelBounds b = {0, 0, 99, 99}) : bounds(b) {}

    void Set(int x, int y) { Add(x, y, Unblended); }
    void Blend(int x, int y, int coverage) {
        EXPECT_TRUE(coverage >= 1 && coverage <= 255) << coverage;
        Add(x, y, coverage);
    }
    void Add(int x, int y, int coverage) {
        EXPECT_TRUE(bounds.Contains(x, y)) << x << ", " << y;
        // Summed and not overwritten, so a pixel that is set twice shows up as 512.
        pixels[{x, y}] += coverage;
    }

    CPixelBounds bounds;
    std::map<std::pair<int, int>, int> pixels;
};

// The map sorts by x and then by y, so expected pixels must be listed column by column.
auto At(int x, int y, int coverage = Unblended) { return Pair(Pair(x, y), coverage); }

TEST(PixelLine, IncludesBothEnds) {
    CCoverage line;
    DrawPixelLine(line, {2, 2, 5, 3}, line.bounds);
    EXPECT_THAT(line.pixels, ElementsAre(At(2, 2), At(3, 2), At(4, 3), At(5, 3)));
    CCoverage steep;
    DrawPixelLine(steep, {3, 5, 2, 2}, steep.bounds);
    // A steep line has one pixel for each row, with x rounded: at y 4 it is 2.67 and gives 3, at y
    // 3 it is 2.33 and gives 2.
    EXPECT_THAT(steep.pixels, ElementsAre(At(2, 2), At(2, 3), At(3, 4), At(3, 5)));
    CCoverage point;
    DrawPixelLine(point, {7, 7, 7, 7}, point.bounds);
    EXPECT_THAT(point.pixels, ElementsAre(At(7, 7)));
}

TEST(PixelLine, IsCutToTheBounds) {
    CCoverage line({0, 0, 4, 4});
    DrawPixelLine(line, {-10, 0, 10, 0}, line.bounds);
    EXPECT_THAT(line.pixels, ElementsAre(At(0, 0), At(1, 0), At(2, 0), At(3, 0), At(4, 0)));
}

TEST(Lines, StayInsideTheBoundsWhateverTheirEnds) {
    // Two such ends lie four times the int32 maximum apart, a distance that needs 64 bits.
    constexpr int64_t Max = 2 * int64_t{std::numeric_limits<int32_t>::max()};
    const int64_t whole[] = {-Max, -2147483648, -1, 0, 3, 12, 2147483647, Max};
    constexpr double Infinity = std::numeric_limits<double>::infinity();
    const double smooth[] = {-Infinity, -3e38, -0.5, 0, 3.3, 9.5, 12, 3e38, Infinity, std::nan("")};
    const CPixelBounds bounds{2, 3, 9, 8};
    // Takes each value for each of the four coordinates: 8 whole values make 4096 lines, 10 smooth
    // ones 10000.
    const auto forAll = [](const auto& values, auto draw) {
        for (const auto x0 : values)
            for (const auto y0 : values)
                for (const auto x1 : values)
                    for (const auto y1 : values)
                        draw(x0, y0, x1, y1);
    };
    // The check is in Add, which fails for a pixel outside these bounds.
    CCoverage coverage(bounds);
    forAll(whole, [&](auto... ends) { DrawPixelLine(coverage, {ends...}, bounds); });
    forAll(smooth, [&](auto... ends) { DrawSmoothLine(coverage, {ends...}, bounds); });
    for (const double x : smooth)
        for (const double y : smooth)
            DrawSmoothPoint(coverage, x, y, bounds);
    // Drawing nothing at all would satisfy the bounds too.
    EXPECT_FALSE(coverage.pixels.empty());
    // The left edge 5 lies beyond the right edge 4, so these bounds hold no pixel.
    DrawPixelLine(coverage, {0, 0, 9, 9}, CPixelBounds{5, 5, 4, 9});
}

TEST(SmoothLine, FadesAtItsEnds) {
    CCoverage line;
    DrawSmoothLine(line, {1, 5, 8, 5}, line.bounds);
    EXPECT_THAT(line.pixels, ElementsAre(At(1, 5, 127), At(2, 5), At(3, 5), At(4, 5), At(5, 5), At(6, 5),
                                         At(7, 5), At(8, 5, 127)));
}

TEST(SmoothLine, SharesItsColourBetweenNeighbours) {
    CCoverage between;
    DrawSmoothLine(between, {1, 5.5, 4, 5.5}, between.bounds);
    // Row 5.5 lies halfway between two rows, which share 255 as 128 and 127. The end pixels have
    // half of that, 63 each.
    EXPECT_THAT(between.pixels, ElementsAre(At(1, 5, 63), At(1, 6, 63), At(2, 5, 128), At(2, 6, 127),
                                            At(3, 5, 128), At(3, 6, 127), At(4, 5, 63), At(4, 6, 63)));
    CCoverage slanted;
    DrawSmoothLine(slanted, {5, 0, 6, 4}, slanted.bounds);
    // x grows by a quarter per row. At y 1 it is 5.25, so column 6 gets 63 and column 5 the other
    // 192.
    EXPECT_THAT(slanted.pixels, ElementsAre(At(5, 0, 127), At(5, 1, 192), At(5, 2, 128), At(5, 3, 64),
                                            At(6, 1, 63), At(6, 2, 127), At(6, 3, 191), At(6, 4, 127)));
}

TEST(SmoothPoint, SpreadsOverFourPixels) {
    CCoverage whole;
    DrawSmoothPoint(whole, 10, 10, whole.bounds);
    EXPECT_THAT(whole.pixels, ElementsAre(At(11, 11, 255)));
    CCoverage half;
    DrawSmoothPoint(half, 10.5, 10.5, half.bounds);
    // A quarter of 255 is 63.75, cut to 63 for each pixel.
    EXPECT_THAT(half.pixels, ElementsAre(At(10, 10, 63), At(10, 11, 63), At(11, 10, 63), At(11, 11, 63)));
    CCoverage border;
    DrawSmoothPoint(border, 98.5, 50.5, border.bounds);
    EXPECT_THAT(border.pixels, ElementsAre(At(98, 50, 63), At(98, 51, 63)));
}

TEST(PixelFormat, BlendsTowardsDarkAndLight) {
    // These three fit from + (to - from) * coverage / 256, rounded down: 255 * 255 / 256 gives
    // 254, and 100 - 100 / 256 gives 99.
    EXPECT_EQ(CDIB8MonoIterator::Blend(0, 255, 255), 254);
    EXPECT_EQ(CDIB8MonoIterator::Blend(255, 0, 255), 0);
    EXPECT_EQ(CDIB8MonoIterator::Blend(100, 0, 1), 99);
    EXPECT_EQ(CDIB32BGRIterator::Blend(0, 0xFFFF8000, 128), 0x807F4000u);
    EXPECT_EQ(CDIB32BGRIterator::Blend(0xFFFFFFFF, 0xFF000000, 128), 0xFE7F7F7Fu);
    const auto red = CDIB16BGRIterator::FromColor({255, 0, 0});
    // Red has five bits here: half of 31 is cut to 15, which reads back as 15 * 8 = 120.
    EXPECT_EQ(CDIB16BGRIterator::ToColor(CDIB16BGRIterator::Blend(red, 0, 128)), CRGBColor(120, 0, 0));
}

} // namespace
} // namespace Brisk::Graphics
