/*
 * Checks what a bitmap stores, in which layout, and how long the pixels live. Colours go in
 * through a pixel access or a draw surface and are read back the same way, from the raw bits, or
 * as rows with one letter per pixel. Bitmaps, shares and images hold the same pixels by reference
 * count, so a change through one is seen through the others.
 */
#include "Picture.h"

#include <gtest/gtest.h>

namespace Brisk::Graphics {
namespace {

TEST(Bitmap, KeepsColoursAsWellAsItsDepthAllows) {
    // At 1 and 8 bits the channels come back as one grey, here equal to their mean: (30 + 60 + 90)
    // / 3 = 60. At 16 bits the low bits are lost, so 255 becomes 248 and 7 becomes 0.
    const struct {
        int bits;
        CRGBColor written, read;
    } cases[] = {
        {1, {30, 60, 90}, {60, 60, 60}}, {8, {30, 60, 90}, {60, 60, 60}}, {16, {255, 128, 7}, {248, 128, 0}},
        {24, {1, 2, 3}, {1, 2, 3}},      {32, {1, 2, 3}, {1, 2, 3}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.bits);
        // An odd width, so that rows are padded.
        const CDIBBitmap bitmap({5, 3}, c.bits);
        const std::unique_ptr<IRGBPixelAccess> access(bitmap.CreatePixelAccess());
        ASSERT_TRUE(access);
        EXPECT_EQ(access->GetPixel({4, 2}), CRGBColor());
        access->SetPixel({4, 1}, c.written);
        EXPECT_EQ(access->GetPixel({4, 1}), c.read);
        // The start of the next row and the pixel to the left stay untouched; a wrong row length
        // or too wide a write would show here.
        EXPECT_EQ(access->GetPixel({0, 2}), CRGBColor());
        EXPECT_EQ(access->GetPixel({3, 1}), CRGBColor());
    }
}

TEST(Bitmap, HasRowsFromTheTopAndPremultipliedAlpha) {
    CDIBBitmap bitmap({2, 2});
    const std::unique_ptr<IRGBPixelAccess> access(bitmap.CreatePixelAccess());
    access->SetPixel({1, 0}, {1, 2, 3});
    const auto* pixels = static_cast<const uint32_t*>(bitmap.GetBits());
    // With a width of 2, index 1 is {1, 0} and index 3 is {1, 1}. SetPixel also makes the pixel
    // opaque: alpha 0xFF stands above red 1, green 2 and blue 3.
    EXPECT_EQ(pixels[1], 0xFF010203u);
    EXPECT_EQ(pixels[3], 0u);
    bitmap.Clear();
    EXPECT_EQ(pixels[1], 0u);
}

TEST(Bitmap, WithoutPixelsGivesNothing) {
    // An empty side, a negative side, an unsupported depth and two sizes too large: 100000 by
    // 100000 pixels of 4 bytes need 40,000,000,000 bytes, more than 32 bits can count.
    const struct {
        Core::C2DSize size;
        int bits;
    } cases[] = {
        {{0, 5}, 32}, {{5, -1}, 32}, {{4, 4}, 7}, {{2000000000, 2000000000}, 32}, {{100000, 100000}, 32}};
    for (const auto& c : cases) {
        CDIBBitmap bitmap(c.size, c.bits);
        EXPECT_EQ(bitmap.GetSize(), Core::C2DSize());
        EXPECT_EQ(bitmap.GetBitsPerPixel(), c.bits);
        EXPECT_EQ(bitmap.GetBits(), nullptr);
        EXPECT_EQ(bitmap.CreatePixelAccess(), nullptr);
        EXPECT_EQ(bitmap.CreateDrawSurface(), nullptr);
        EXPECT_EQ(bitmap.CreateImage(), nullptr);
        bitmap.Clear();
    }
}

TEST(Bitmap, PixelsLiveAsLongAsAnyHolder) {
    auto bitmap = MakeBitmap({"rg"});
    EXPECT_EQ(bitmap->GetReferenceCount(), 1);
    const std::unique_ptr<ISharedBitmap> share(bitmap->Share());
    std::unique_ptr<ISharedImage> image(bitmap->CreateImage());
    std::unique_ptr<IDrawSurface> surface(bitmap->CreateDrawSurface());
    // The bitmap, the share and the image count; the surface does not, so it relies on another
    // holder to keep the pixels.
    EXPECT_EQ(share->GetReferenceCount(), 3);
    bitmap.reset();
    surface->SetFillColor(GetPaint('b'));
    surface->FillRect({0, 0, 1, 1});
    EXPECT_EQ(ToRows(*share), CRows({"bg"}));
    EXPECT_EQ(Draw({2, 1},
                   [&](IDrawSurface& s) {
                       s.DrawImagePart(*image, {0, 0}, {0, 0}, {2, 1});
                   }),
              CRows({"bg"}));
    image.reset();
    EXPECT_EQ(share->GetReferenceCount(), 1);
}

TEST(Bitmap, ResizesOnlyToAnotherSize) {
    auto bitmap = MakeBitmap({"rg"});
    // The same size keeps the picture, another one starts clear, and an empty one gives up the
    // pixels.
    ResizeBitmap(*bitmap, {2, 1});
    EXPECT_EQ(ToRows(*bitmap), CRows({"rg"}));
    ResizeBitmap(*bitmap, {3, 1});
    EXPECT_EQ(ToRows(*bitmap), CRows({"..."}));
    ResizeBitmap(*bitmap, {0, 10});
    EXPECT_EQ(bitmap->GetBits(), nullptr);
}

} // namespace
} // namespace Brisk::Graphics
