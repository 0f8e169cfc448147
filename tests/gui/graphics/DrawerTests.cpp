/*
 * Draws fills, outlines, images and film strips on small pictures and compares them as rows of
 * letters, together with hit tests and change notices. Drawers take their pictures from catalog
 * slots, which hold counted references, so the temporary images passed in may go at once. A drawer
 * paints from the origin within its size, and an optional region fills or cuts the result,
 * depending on the drawer. A watcher counts resizes and collects the rectangles reported as
 * invalid, which shows whether a change causes a redraw.
 */
#include "Picture.h"

#include "gui/graphics/ImageGraphics.h"
#include "gui/graphics/MultiImageDrawer.h"
#include "gui/graphics/Region.h"
#include "gui/graphics/SimpleDrawers.h"

#include <gtest/gtest.h>

namespace Brisk::Graphics {
namespace {

using Core::C2DRectangle;
using Core::C2DSize;

// Without an area the drawer gets a null region. Otherwise the region lives inside the lambda,
// just long enough for the Draw call.
CRows Show(I2DGraphics& drawer, C2DSize size, const C2DRectangle* area = nullptr) {
    return Draw(size, [&](IDrawSurface& surface) {
        const std::unique_ptr<CSimple2DRegion> region(area ? new CSimple2DRegion(*area) : nullptr);
        drawer.Draw(surface, region.get());
    });
}

TEST(Drawer, TellsItsChanges) {
    CColorDrawer drawer({1, 2, 3}, true);
    CWatcher watcher(drawer);
    drawer.SetSize({-3, -4});
    EXPECT_EQ(drawer.GetSize(), C2DSize());
    drawer.SetSize({2, 5});
    drawer.SetSize({2, 5});
    EXPECT_EQ(watcher.resizes, 2);
    // The colour it already has causes no redraw; a new one invalidates the whole 2 by 5 area.
    drawer.SetColor({1, 2, 3});
    EXPECT_TRUE(watcher.invalid.empty());
    drawer.SetColor({0, 0, 255});
    EXPECT_EQ(watcher.invalid, std::vector<C2DRectangle>{C2DRectangle(0, 0, 2, 5)});
}

TEST(SimpleDrawers, DrawTheirSizeOrTheRegion) {
    CColorDrawer fill(GetPaint('b'), false);
    fill.SetSize({2, 1});
    EXPECT_EQ(Show(fill, {4, 2}), CRows({"bb..", "...."}));
    const C2DRectangle area(1, 0, 3, 2);
    // For a plain fill the region replaces the size: columns 1 to 3 are coloured in both rows,
    // although the drawer is 2 by 1.
    EXPECT_EQ(Show(fill, {4, 2}, &area), CRows({".bbb", ".bbb"}));
    EXPECT_FALSE(fill.HitTest({0, 0}));

    C2DRectangleGraphics outline;
    EXPECT_EQ(Show(outline, {2, 1}), CRows({".."}));
    outline.SetSize({3, 3});
    EXPECT_EQ(Show(outline, {4, 3}), CRows({"www.", "w.w.", "www."}));
}

TEST(ImageCatalog, IgnoresSlotsThatDoNotExist) {
    CDynamicImageCatalog catalog(3);
    const auto image = MakeImage({"rg", "by"});
    const auto other = MakeImage({"r"});
    // Slots 0 and 1 take the image and the calls for -1 and 5 are ignored, so with the local
    // holder there are three references. Setting it once more must not add another.
    for (const int slot : {-1, 0, 1, 5})
        catalog.SetImage(slot, *image, nullptr);
    catalog.SetAlphaImage(2, *other, nullptr, 255);
    EXPECT_EQ(image->GetReferenceCount(), 3);
    catalog.SetImage(1, *image, nullptr);
    EXPECT_EQ(image->GetReferenceCount(), 3);

    EXPECT_TRUE(catalog.HasSameImage(0, 1));
    EXPECT_FALSE(catalog.HasSameImage(0, 2));
    EXPECT_FALSE(catalog.HasSameImage(0, 5));
    EXPECT_FALSE(catalog.IsTransparent(0));
    EXPECT_TRUE(catalog.IsTransparent(2));
    EXPECT_TRUE(catalog.IsTransparent(-1));
    EXPECT_EQ(catalog.GetImageSize(3), C2DSize());
    // The third argument is where the image lies: {2, 3} less {1, 2} is {1, 1}, inside 2 by 2,
    // while {3, 2} gives {2, 0}, one column too far.
    EXPECT_TRUE(catalog.HitTest(0, {2, 3}, {1, 2}, 0.2f));
    EXPECT_FALSE(catalog.HitTest(0, {3, 2}, {1, 2}, 0.2f));
    EXPECT_FALSE(catalog.HitTest(4, {0, 0}, {0, 0}, 0.2f));
    // Dropping slots 1 and 2 releases one reference to each image.
    catalog.SetCount(1);
    EXPECT_EQ(image->GetReferenceCount(), 2);
    EXPECT_EQ(other->GetReferenceCount(), 1);
}

TEST(ImageCatalog, MouseMaskDecidesTheHit) {
    const CDIBBitmap mask({2, 1}, 8);
    const std::unique_ptr<IRGBPixelAccess> access(mask.CreatePixelAccess());
    // The two greys lie on either side of the threshold: 50 misses and 51, which is a fifth of
    // 255, hits. Column 2 is inside the image but outside the narrower mask and misses too.
    access->SetPixel({0, 0}, {50, 50, 50});
    access->SetPixel({1, 0}, {51, 51, 51});
    CImageCatalog catalog(1);
    catalog.SetImage(0, *MakeImage({"rrr"}), &mask);
    const auto hit = [&](int x) { return catalog.HitTest(0, {x, 0}, {0, 0}, MouseMaskThreshold); };
    EXPECT_FALSE(hit(0));
    EXPECT_TRUE(hit(1));
    EXPECT_FALSE(hit(2));
    EXPECT_FALSE(hit(-1));
}

TEST(ImageGraphics, StartsEmpty) {
    CImageGraphics drawer;
    drawer.SetSize({2, 1});
    for (const unsigned mode : {CImageGraphics::Normal, CImageGraphics::Repeat, CImageGraphics::Stretch}) {
        drawer.SetDrawMode(mode);
        EXPECT_EQ(Show(drawer, {2, 1}), CRows({".."}));
        // With no image, Stretch still answers for its whole size; the other modes have nothing to
        // hit.
        EXPECT_EQ(drawer.HitTest({0, 0}), mode == CImageGraphics::Stretch);
    }
    EXPECT_TRUE(drawer.IsTransparent());
    drawer.FitSizeToImage();
    EXPECT_EQ(drawer.GetSize(), C2DSize());
}

TEST(ImageGraphics, DrawsOnceRepeatedOrStretched) {
    CImageGraphics drawer;
    drawer.SetImage(*MakeImage({"rgb", "yww"}), nullptr);
    drawer.SetSize({7, 5});
    EXPECT_EQ(Show(drawer, {5, 3}), CRows({"rgb..", "yww..", "....."}));
    const C2DRectangle area(1, 1, 5, 3);
    // An image is cut to the region and stays at the origin, so two pixels of its second row
    // remain.
    EXPECT_EQ(Show(drawer, {5, 3}, &area), CRows({".....", ".ww..", "....."}));

    drawer.SetDrawMode(CImageGraphics::Repeat);
    EXPECT_EQ(Show(drawer, {7, 5}), CRows({"rgbrgbr", "ywwywwy", "rgbrgbr", "ywwywwy", "rgbrgbr"}));
    // The pattern also starts at the origin and not at the region: row 1 begins with column 1 of
    // "yww".
    EXPECT_EQ(Show(drawer, {7, 5}, &area), CRows({".......", ".wwyww.", ".gbrgb.", ".wwyww.", "......."}));
    EXPECT_TRUE(drawer.HitTest({6, 4}));

    // Many small ones are drawn as fewer large ones.
    drawer.SetSize({200, 70});
    const C2DRectangle far(120, 60, 80, 10);
    const CRows tile{"rgb", "yww"};
    const CRows rows = Show(drawer, {200, 70}, &far);
    // Inside the region each pixel must be the tile's letter at its position modulo 3 and 2;
    // larger blocks joined out of step would break that. ASSERT stops at the first of up to 14,000
    // mismatches.
    for (size_t y = 0; y < 70; ++y)
        for (size_t x = 0; x < 200; ++x)
            ASSERT_EQ(rows[y][x], y < 60 || x < 120 ? '.' : tile[y % 2][x % 3]) << x << ", " << y;
    drawer.SetAlphaImage(*MakeImage({"r."}), nullptr, 255);
    // The new image must also replace whatever was put together from the old tile.
    EXPECT_EQ(Show(drawer, {5, 1}), CRows({"r.r.r"}));

    drawer.SetDrawMode(CImageGraphics::Stretch);
    drawer.SetImage(*MakeImage({"r"}), nullptr);
    EXPECT_EQ(Show(drawer, {3, 2}), CRows({"rrr", "rrr"}));
    // Nothing of the old picture shows through the new one.
    drawer.SetAlphaImage(*MakeImage({"."}), nullptr, 255);
    EXPECT_EQ(Show(drawer, {3, 2}), CRows({"...", "..."}));
}

TEST(MultiImageDrawer, ShowsTheImageOfTheState) {
    CMultiImageDrawer drawer;
    EXPECT_EQ(drawer.GetMaxImageSize(), C2DSize());
    drawer.GetCatalog().SetCount(3);
    drawer.GetCatalog().SetImage(0, *MakeImage({"rr"}), nullptr);
    drawer.GetCatalog().SetImage(1, *MakeImage({"g", "g"}), nullptr);
    drawer.UpdateSize();
    // The width comes from "rr" and the height from the two rows of "g", so each image fits.
    EXPECT_EQ(drawer.GetSize(), C2DSize(2, 2));
    CWatcher watcher(drawer);
    drawer.SetImageIndex(1);
    drawer.SetImageIndex(1);
    // Choosing the same index again causes no second redraw.
    EXPECT_EQ(watcher.invalid.size(), 1u);
    EXPECT_EQ(Show(drawer, {2, 2}), CRows({"g.", "g."}));
    EXPECT_TRUE(drawer.HitTest({0, 1}));
    drawer.SetImageIndex(2);
    EXPECT_EQ(Show(drawer, {2, 2}), CRows({"..", ".."}));
    EXPECT_TRUE(drawer.IsTransparent());
    EXPECT_FALSE(drawer.HitTest({0, 0}));
}

TEST(FilmStripDrawer, ShowsOneFrame) {
    CMultiFilmStripDrawer drawer;
    drawer.GetCatalog().SetCount(3);
    const auto strip = MakeImage({"rg", "by", "w.", "rr"});
    drawer.GetCatalog().SetImage(0, *strip, nullptr);
    drawer.GetCatalog().SetImage(1, *strip, nullptr);
    drawer.GetCatalog().SetImage(2, *MakeImage({"b"}), nullptr);

    // Frames of uneven height start at 0, 1 and 2.
    drawer.SetFrameCount(3);
    drawer.UpdateSize();
    EXPECT_EQ(drawer.GetSize(), C2DSize(2, 1));
    drawer.SetFrame(2);
    EXPECT_EQ(Show(drawer, {2, 1}), CRows({"w."}));
    // A frame beyond the count shows nothing and cannot be hit.
    drawer.SetFrame(5);
    EXPECT_EQ(Show(drawer, {2, 1}), CRows({".."}));
    EXPECT_FALSE(drawer.HitTest({0, 0}));

    // Orientation 0 puts the frames side by side: two frames of 1 by 4, and frame 1 is the right
    // column.
    drawer.SetOrientation(0);
    drawer.SetFrameCount(2);
    drawer.UpdateSize();
    EXPECT_EQ(drawer.GetSize(), C2DSize(1, 4));
    drawer.SetFrame(1);
    EXPECT_EQ(Show(drawer, {1, 4}), CRows({"g", "y", ".", "r"}));

    CWatcher watcher(drawer);
    drawer.SetImageIndex(1);
    // Slots 0 and 1 hold the same strip, so the switch changes no pixel and needs no redraw.
    EXPECT_TRUE(watcher.invalid.empty());
    drawer.SetImageIndex(2);
    EXPECT_EQ(watcher.invalid.size(), 1u);
    drawer.SetFrameCount(0);
    drawer.UpdateSize();
    // With a count of 0 the whole strip is measured as one frame.
    EXPECT_EQ(drawer.GetSize(), C2DSize(2, 4));
}

} // namespace
} // namespace Brisk::Graphics
