/*
 * Draws through GDI into small bitmaps and device contexts and compares the result, as rows of
 * letters or as raw 32-bit values with their alpha byte. Most GDI calls know nothing of alpha, so
 * several checks ask what a surface leaves in that byte. A surface comes from the bitmap or
 * offscreen it draws on and belongs to the caller; where an offscreen is shown afterwards, an
 * inner scope closes its surfaces first. The later tests cover what surrounds drawing: scaling
 * through COM, giving handles back, loading picture files and creating system fonts.
 */
#include "../Picture.h"

#include "gui/graphics/Font.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/gui/graphics/Bitmaps.h"
#include "platform/win32/gui/graphics/Offscreen.h"
#include "platform/win32/gui/graphics/ScaleBitmap.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/win32/SystemObjects.h"

#include <gtest/gtest.h>

#include <objbase.h>

// What only Windows has: contexts that are no bitmaps of ours, and drawing without alpha.
namespace Brisk::Graphics {
namespace {

using Core::C2DFloatPoint;
using Core::C2DPoint;

// Copies the pixels as one block, so the bitmap must have 32 bits per pixel, where rows need no
// padding. The copy stays valid after the bitmap is drawn on again.
std::vector<uint32_t> GetPixels(IBitmap& bitmap) {
    const auto* const pixels = static_cast<const uint32_t*>(bitmap.GetBits());
    return {pixels, pixels + bitmap.GetSize().width * bitmap.GetSize().height};
}

TEST(SystemSurface, DrawsOffscreens) {
    const CDDBOffscreen offscreen({4, 2});
    {
        const std::unique_ptr<IDrawSurface> surface(offscreen.CreateDrawSurface());
        // A surface on a bare device context has no bitmap to offer, so callers must be ready for
        // null here.
        EXPECT_EQ(surface->GetBitmap(), nullptr);
        surface->SetFillColor(GetPaint('r'));
        surface->FillRect({0, 0, 4, 2});
        surface->SetColor(GetPaint('g'));
        // Integer lines include both ends: this one colours columns 0 and 1 and, with the point at
        // column 3, makes the row "ggrg".
        surface->DrawLine(C2DPoint(0, 1), C2DPoint(1, 1));
        surface->DrawPoint(C2DPoint(3, 1));
        surface->SetColor(GetPaint('b'));
        surface->SetPenStyle(2);
        // Float coordinates give a smooth line. Its ends mix blue with the red below and show as
        // '?', and pen style 2 leaves no gaps in it.
        surface->DrawLine(C2DFloatPoint(0, 0), C2DFloatPoint(3, 0));
    }
    // The offscreen is placed at (1, 1) in a picture of 5 by 3, so the untouched first row and
    // column prove the offset.
    const CRows shown = {".....", ".?bb?", ".ggrg"};
    EXPECT_EQ(Draw({5, 3}, [&](IDrawSurface& s) { s.DrawOffscreen(offscreen, {1, 1}); }), shown);
    EXPECT_EQ(Draw({5, 3}, [&](IDrawSurface& s) { s.BlendOffscreen(offscreen, {1, 1}, 255); }), shown);
    EXPECT_EQ(Draw({4, 2},
                   [&](IDrawSurface& s) {
                       s.DrawOffscreenScaled(offscreen, {0, 0, 4, 2});
                   }),
              CRows({"?bb?", "ggrg"}));
    // A blend with opacity 0 must leave the target fully transparent, not black.
    EXPECT_EQ(Draw({4, 2},
                   [&](IDrawSurface& s) {
                       s.BlendOffscreen(offscreen, {0, 0}, 0);
                   }),
              CRows({"....", "...."}));

    // One empty side is enough: no surface is made, and the size reads as the default one, not as
    // 0 by 5.
    const CDDBOffscreen empty({0, 5});
    EXPECT_EQ(empty.CreateDrawSurface(), nullptr);
    EXPECT_EQ(empty.GetSize(), Core::C2DSize());
}

TEST(SystemSurface, OffscreensShareABitmap) {
    const CRows white = {"ww", "ww"};
    const auto look = [](const IOffscreen& offscreen) {
        return Draw({2, 2}, [&](IDrawSurface& s) { s.DrawOffscreen(offscreen, {0, 0}); });
    };
    auto first = std::make_unique<COffscreen>(ToBitmap(SystemBitmap::Create({2, 2}, 32)));
    const COffscreen second(*first);
    {
        // GDI lets a bitmap be selected into one device context at a time, so two open surfaces on
        // the same shared bitmap are the hard case. What the second one draws must show through
        // the first offscreen too.
        const std::unique_ptr<IDrawSurface> surface(first->CreateDrawSurface());
        const std::unique_ptr<IDrawSurface> other(second.CreateDrawSurface());
        other->SetFillColor(GetPaint('w'));
        other->FillRect({0, 0, 2, 2});
    }
    EXPECT_EQ(look(*first), white);
    // The shared bitmap has to outlive the offscreen that was first given it, for as long as the
    // copy uses it.
    first.reset();
    EXPECT_EQ(look(second), white);
}

TEST(SystemSurface, OffscreensOfADeviceCanBeResized) {
    CDDBOffscreen offscreen({2, 2});
    const NativeHandle bitmap = offscreen.GetSystemBitmap();
    offscreen.Resize({2, 2});
    // Asking for the present size must keep the same bitmap handle, and with it the contents; only
    // a real change may replace it.
    EXPECT_EQ(offscreen.GetSystemBitmap(), bitmap);
    offscreen.Resize({3, 1});
    EXPECT_EQ(offscreen.GetSize(), Core::C2DSize(3, 1));
    offscreen.Resize({3, 0});
    EXPECT_EQ(offscreen.CreateDrawSurface(), nullptr);
}

// Where one pixel is lit, it is the one that was meant.
TEST(SystemSurface, SpreadsPointsWithoutABitmap) {
    const CDDBOffscreen offscreen({5, 5});
    const std::unique_ptr<IDrawSurface> surface(offscreen.CreateDrawSurface());
    const auto context = static_cast<HDC>(surface->GetSystemContext());
    const auto draw = [&](C2DFloatPoint point) {
        surface->SetFillColor({0, 0, 0});
        surface->FillRect({0, 0, 5, 5});
        surface->SetColor({255, 255, 255});
        surface->DrawPoint(point);
        // Packs place and brightness of a lit pixel into one number, 1000 * (10 * x + y) + level,
        // so 21254 is column 2, row 1, level 254. Drawing is white on black, which makes the red
        // channel enough.
        std::vector<int> levels;
        for (int y = 0; y < 5; ++y)
            for (int x = 0; x < 5; ++x)
                if (const int level = GetRValue(GetPixel(context, x, y)))
                    levels.push_back(1000 * (10 * x + y) + level);
        return levels;
    };
    EXPECT_EQ(draw({2, 1}), std::vector<int>({21254}));
    // The point is shared by four pixels according to its distance from them. Columns 2 and 3 get
    // half each, rows 1 and 2 get three quarters and one quarter: 0.375 and 0.125 of full
    // brightness, which come out as 94 and 30.
    EXPECT_EQ(draw({2.5f, 1.25f}), std::vector<int>({21094, 31094, 22030, 32030}));
    // The outermost pixels take no part.
    EXPECT_EQ(draw({0, 2}), std::vector<int>());
}

// Each drawing call aims at its own pixel of a row of six, except the last, which goes over the
// point at column 1. The fill, the black offscreen and the 8-bit bitmap have no alpha of their own
// and must end opaque. The last bitmap does have alpha, and copying its empty pixel makes column 1
// transparent again. Columns 4 and 5 are never touched and stay 0.
TEST(SystemSurface, GivesAlphaToWhatItDraws) {
    CDIBBitmap bitmap({6, 1});
    const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    surface->SetFillColor({1, 2, 3});
    surface->FillRect({0, 0, 1, 1});
    surface->SetColor({1, 2, 3});
    surface->DrawPoint(C2DPoint(1, 0));
    const CDDBOffscreen offscreen({1, 1});
    surface->DrawOffscreen(offscreen, {2, 0});
    const CDIBBitmap grey({1, 1}, 8);
    surface->BlendBitmapPart(grey, {0, 0}, {3, 0}, {1, 1}, 255);
    surface->DrawBitmapPart(CDIBBitmap({1, 1}), {0, 0}, {1, 0}, {1, 1});
    EXPECT_EQ(GetPixels(bitmap), std::vector<uint32_t>({0xFF010203, 0, 0xFF000000, 0xFF000000, 0, 0}));
}

TEST(SystemSurface, WritesTransparentText) {
    CDIBBitmap bitmap({60, 30});
    const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    CFont font;
    font.SetFaceName("DejaVu Sans");
    font.SetHeight(20);
    surface->SetFont(font);
    surface->SetColor({0, 0, 0});
    surface->DrawText("Oo", {5, 5});
    int opaque = 0, translucent = 0;
    for (const uint32_t pixel : GetPixels(bitmap)) {
        // Black text keeps the colour bits at 0 whatever the alpha is, so coverage may appear in
        // the top byte only.
        EXPECT_EQ(pixel & 0xFFFFFF, 0u);
        opaque += pixel >> 24 == 255;
        // Empty pixels are left out, or the background would count as translucent and the check
        // could not fail.
        translucent += pixel && pixel >> 24 < 255;
    }
    EXPECT_GT(opaque, 10);
    EXPECT_GT(translucent, 10);
    EXPECT_EQ(GetPixels(bitmap)[0], 0u);
}

// Texts of stored documents and of Windows look the same.
TEST(SystemSurface, ReadsBothEncodings) {
    const CDIBBitmap bitmap({2, 2});
    const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    const Core::C2DSize size = surface->GetTextSize("\xC3\x96");
    // A lone 0xD6 is not valid UTF-8, so this text has to be read in the other encoding and still
    // measure the same.
    EXPECT_EQ(surface->GetTextSize("\xD6"), size);
    // Rules out that the sizes above agree merely because nothing was measured.
    EXPECT_LT(size.width, surface->GetTextSize("\xC3\x96\xC3\x96").width);
}

TEST(SystemSurface, DrawsDashedLines) {
    CDIBBitmap bitmap({40, 1});
    const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    surface->SetColor(GetPaint('r'));
    surface->SetPenStyle(2);
    surface->DrawLine(C2DPoint(0, 0), C2DPoint(40, 0));
    const std::string row = ToRows(bitmap)[0];
    const auto dots = std::count(row.begin(), row.end(), 'r');
    // The length of the dashes is left open; between 11 and 29 of the 40 pixels prove that there
    // are both dashes and gaps.
    EXPECT_GT(dots, 10);
    EXPECT_LT(dots, 30);
    // Gaps must stay transparent and dashes fully opaque, with nothing in between.
    for (const uint32_t pixel : GetPixels(bitmap))
        EXPECT_TRUE(pixel == 0 || pixel == 0xFFFF0000) << pixel;
}

TEST(SystemSurface, StaysInsideAClipWithHoles) {
    const CRows rows = Draw({6, 2}, [](IDrawSurface& s) {
        // Takes columns 2 and 3 out of the clip, as the right edge is exclusive. Both the line and
        // the fill cross the hole and must leave it empty, even if they write pixels without GDI.
        ExcludeClipRect(static_cast<HDC>(s.GetSystemContext()), 2, 0, 4, 2);
        s.SetColor(GetPaint('r'));
        s.DrawLine(C2DPoint(0, 0), C2DPoint(5, 0));
        s.SetFillColor(GetPaint('g'));
        s.FillRect({1, 1, 4, 1});
    });
    EXPECT_EQ(rows, CRows({"rr..rr", ".g..g."}));
}

TEST(SystemSurface, ScalesSmoothlyWithCOM) {
    const auto source = MakeBitmap({"brg", "bww"});
    CDIBBitmap target({2, 4});
    const auto scale = [&] {
        // Only the middle column of the source, red above white, is scaled. Blue and green beside
        // it must not bleed into the edges.
        return ScaleBitmap(ToBitmap(source->GetSystemBitmap()), {1, 0, 1, 2},
                           ToBitmap(target.GetSystemBitmap()));
    };
    EXPECT_FALSE(scale());
    // S_OK also tells that COM was not yet running on this thread, since a repeated call returns
    // S_FALSE. The refusal above depends on that.
    ASSERT_EQ(CoInitialize(nullptr), S_OK);
    EXPECT_TRUE(scale());
    CoUninitialize();
    const CRows rows = ToRows(target);
    EXPECT_EQ(rows.front(), "rr");
    EXPECT_EQ(rows.back(), "ww");
}

TEST(SystemSurface, GivesItsObjectsBack) {
    const auto image = MakeImage({"rg", "by"});
    const CDDBOffscreen offscreen({2, 2});
    const auto draw = [&] {
        const CDIBBitmap bitmap({4, 4});
        const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
        CFont font;
        surface->SetFont(font);
        surface->DrawText("x", {0, 0});
        surface->SetPenStyle(1);
        surface->DrawLine(C2DPoint(0, 0), C2DPoint(3, 3));
        surface->FillRect({0, 0, 4, 4});
        surface->BlendImagePart(*image, {0, 0}, {0, 0}, {2, 2}, 255);
        surface->DrawOffscreen(offscreen, {0, 0});
        // The surface is owned by the caller; creating and deleting one without drawing must not
        // leak a context either.
        delete offscreen.CreateDrawSurface();
    };
    // A first round lets objects that are made once and kept come into being before the count.
    // After that, ten more rounds may not add a single one.
    draw();
    const auto before = CountObjects();
    for (int i = 0; i < 10; ++i)
        draw();
    EXPECT_EQ(CountObjects(), before);
}

std::string MakeBMP(char bitsPerPixel, const std::string& pixels) {
    // The length is given because the text contains zero bytes. With the 24 zeros below, the
    // headers take 54 bytes, and the size field expects 8 bytes of pixels after them.
    std::string file("BM\x3E\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\2\0\0\0\1\0\0\0\1\0\0\0", 30);
    file[28] = bitsPerPixel;
    return file + std::string(24, '\0') + pixels;
}

TEST(SystemImage, LoadsBMPFiles) {
    const TemporaryFolder folder;
    const struct {
        std::string content;
        bool hasAlpha;
        std::vector<uint32_t> pixels;
    } cases[] = {
        {MakeBMP(24, std::string("\0\0\xFF\xFF\0\0\0\0", 8)), false, {0xFFFF0000, 0xFF0000FF}},
        {MakeBMP(32, std::string("\xFF\xFF\xFF\x80\1\2\3\xFF", 8)), true, {0x80808080, 0xFF030201}},
    };
    for (const auto& c : cases) {
        const std::string path = (folder.path / "picture.bmp").string();
        TemporaryFolder::Write(path, c.content);
        // Starts with the wrong answer, so a loader that leaves the flag unwritten fails.
        bool hasAlpha = !c.hasAlpha;
        const CSharedImage image(SystemImage::LoadFile(path.c_str(), hasAlpha));
        EXPECT_EQ(hasAlpha, c.hasAlpha);
        CDIBBitmap bitmap({2, 1});
        const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
        surface->DrawImagePart(image, {0, 0}, {0, 0}, {2, 1});
        EXPECT_EQ(GetPixels(bitmap), c.pixels);
    }
}

TEST(SystemFont, KeepsEveryAttribute) {
    CFontDescription description;
    description.SetFaceName("\xCE\xA9 name that is longer than thirty-one characters");
    description.SetWidth(7);
    description.SetHeight(20);
    description.SetQuality(3);
    description.SetWeight(600);
    description.SetItalic(true);
    description.SetUnderline(true);
    description.SetStrikeOut(true);
    // Windows keeps angles in tenths of a degree, so 45.04 comes back as 45.
    description.SetEscapement(45.04f);
    const CFont font(SystemFont::Create(description));
    EXPECT_NEAR(font.GetEscapement(), 45, 0.001);
    CFontDescription expected(description);
    // A system font name holds 31 characters and a terminator. The first character takes two bytes
    // in UTF-8, so 31 characters are 32 bytes here.
    expected.SetFaceName(std::string(description.GetFaceName(), 32).c_str());
    expected.SetEscapement(font.GetEscapement());
    EXPECT_TRUE(font == expected);
}

} // namespace
} // namespace Brisk::Graphics
