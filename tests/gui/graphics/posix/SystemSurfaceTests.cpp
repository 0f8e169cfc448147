/*
 * Draws through Core Graphics layers, which have no bitmap behind them, and loads files with the
 * system's decoder. CLayer supplies such an offscreen: a surface is made from its context,
 * painted, and the layer is then drawn onto a bitmap whose rows are compared. The decoder tests
 * build small BMP and TGA files byte by byte, one to be read and others to check the limit on
 * size.
 */
#include "../Picture.h"

#include "gui/graphics/SystemGraphics.h"
#include "platform/macos/Released.h"
#include "platform/macos/gui/graphics/BitmapContext.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

// What only the macOS side has: contexts that are no bitmaps, and the system's own decoder.
namespace Brisk::Graphics {
namespace {

class CLayer : public IOffscreen {
public:
    // The bitmap of one pixel is just the reference context that creating a layer asks for; the
    // layer has its own size.
    explicit CLayer(Core::C2DSize size)
        : bitmap_(CreateBitmapContext({1, 1}, 32)),
          layer_(CGLayerCreateWithContext(bitmap_.get(), CGSizeMake(size.width, size.height), nullptr)) {
        const CGContextRef context = CGLayerGetContext(layer_.get());
        // Core Graphics counts y upwards from the bottom. Moving by the height and flipping puts 0
        // at the top: with height 2, y 0 maps to 2 and y 2 to 0.
        CGContextTranslateCTM(context, 0, size.height);
        CGContextScaleCTM(context, 1, -1);
    }

    NativeHandle GetSystemBitmap() const override { return layer_.get(); }
    Core::C2DSize GetSize() const override {
        const CGSize size = CGLayerGetSize(layer_.get());
        return {static_cast<int>(size.width), static_cast<int>(size.height)};
    }
    IDrawSurface* CreateDrawSurface(IDrawSurface*) const override {
        // The layer owns its context, so the surface is given a reference of its own.
        return CreateDrawSurfaceForContext(CGContextRetain(CGLayerGetContext(layer_.get())));
    }

private:
    // Must be declared before layer_, whose initialiser uses it.
    TReleased<CGContextRef> bitmap_;
    TReleased<CGLayerRef> layer_;
};

TEST(SystemSurface, DrawsOffscreens) {
    const CLayer layer({3, 2});
    const std::unique_ptr<IDrawSurface> surface(layer.CreateDrawSurface(nullptr));
    EXPECT_EQ(surface->GetBitmap(), nullptr);
    surface->SetFillColor(GetPaint('r'));
    surface->FillRect({0, 0, 3, 1});
    surface->SetColor(GetPaint('g'));
    // Starts left of the layer, so what shows is columns 0 and 1 of the lower row.
    surface->DrawLine(Core::C2DFloatPoint(-1, 1), Core::C2DFloatPoint(1.5f, 1));
    surface->SetFillColor(GetPaint('b'));
    surface->SaveState();
    surface->ClipToRect({2, 0, 1, 1});
    // The clip leaves just the pixel at 2, 0 of this larger rectangle, which is why the picture
    // has a single b.
    surface->FillRect({0, 0, 3, 2});
    surface->RestoreState();

    EXPECT_EQ(Draw({5, 3},
                   [&](IDrawSurface& s) {
                       s.DrawOffscreen(layer, {1, 1});
                   }),
              CRows({".....", ".rrb.", ".gg.."}));
    EXPECT_EQ(Draw({3, 2},
                   [&](IDrawSurface& s) {
                       s.DrawOffscreenScaled(layer, {0, 0, 3, 2});
                   }),
              CRows({"rrb", "gg."}));
    // With opacity 0 nothing of the layer may appear.
    EXPECT_EQ(Draw({3, 2},
                   [&](IDrawSurface& s) {
                       s.BlendOffscreen(layer, {0, 0}, 0);
                   }),
              CRows({"...", "..."}));
}

TEST(SystemImage, DecodesOtherFormats) {
    const TemporaryFolder folder;
    const std::string path = (folder.path / "picture.bmp").string();
    // Two pixels of 24 bits, red and blue.
    std::string file("BM\x3E\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\2\0\0\0\1\0\0\0\1\0\x18\0", 30);
    // The zeros fill the header up to 54 bytes, 0x36, where the pixels begin. Each pixel is blue,
    // green, red, so 0 0 FF is red, and two bytes pad the row to eight.
    file += std::string(24, '\0') + std::string("\0\0\xFF\xFF\0\0\0\0", 8);
    TemporaryFolder::Write(path, file);
    // Starts as true to show that the loader clears it.
    bool hasAlpha = true;
    const CSharedImage image(SystemImage::LoadFile(path.c_str(), hasAlpha));
    EXPECT_FALSE(hasAlpha);
    EXPECT_EQ(image.GetBitsPerPixel(), 32);
    EXPECT_EQ(Draw({2, 1},
                   [&](IDrawSurface& s) {
                       s.DrawImagePart(image, {0, 0}, {0, 0}, {2, 1});
                   }),
              CRows({"rb"}));
}

TEST(SystemImage, RefusesPicturesThatTakeAllMemory) {
    const TemporaryFolder folder;
    const std::string path = (folder.path / "picture.tga").string();
    bool hasAlpha = false;
    // The size is the upper byte of a little-endian number: 0x0100 is 256 and 0x4000 is 16384. At
    // four bytes a pixel the larger picture would take 1 GiB.
    for (const char size : {'\x01', '\x40'}) {
        // 256 or 16384 pixels wide and high, all of them missing.
        const std::string side{'\0', size};
        TemporaryFolder::Write(path, std::string("\0\0\2\0\0\0\0\0\0\0\0\0", 12) + side + side +
                                         std::string("\x18\0", 2));
        const NativeHandle image = SystemImage::LoadFile(path.c_str(), hasAlpha);
        // The small one loads although its pixels are missing, so it is the size that decides
        // here.
        EXPECT_EQ(image != nullptr, size == '\x01');
        // No CSharedImage holds this handle, so it is released by hand.
        if (image) SystemImage::Release(image);
    }
}

} // namespace
} // namespace Brisk::Graphics
