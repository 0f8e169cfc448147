/*
 * Draws on small memory bitmaps and compares the result, mostly as rows of letters with one letter
 * per pixel, where a dot is a clear pixel. Draw makes a picture of the given size and hands its
 * surface to the lambda. Text is checked by counting the ink inside and outside an area instead,
 * as its exact pixels depend on the font. Coordinates are relative to the surface's origin, and
 * what falls outside the bitmap, the clip or the source is cut off without shifting the rest. The
 * text tests share one bitmap, surface and font, and call SetFont again after each change to the
 * font.
 */
#include "Picture.h"

#include "gui/graphics/Font.h"
#include "gui/graphics/FontManager.h"

#include <gtest/gtest.h>

#include <limits>

namespace Brisk::Graphics {
namespace {

using Core::C2DFloatPoint;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

TEST(DrawSurface, DrawsWithThePen) {
    EXPECT_EQ(Draw({6, 4},
                   [](IDrawSurface& s) {
                       s.SetColor(GetPaint('r'));
                       // The outline belongs to the size: it covers columns 0 to 3 and rows 0 to
                       // 2. The next rectangle has no width and leaves no trace.
                       s.DrawRect({0, 0, 4, 3});
                       s.DrawRect({1, 1, 0, 5});
                       s.SetColor(GetPaint('g'));
                       // The last two points lie one pixel beyond the right and the left edge and
                       // are dropped.
                       const C2DPoint points[] = {{5, 0}, {5, 3}, {6, 3}, {-1, 0}};
                       s.DrawPoints(points, 4);
                       s.SetColor(GetPaint('b'));
                       s.DrawPoint(C2DPoint(1, 1));
                   }),
              CRows({"rrrr.g", "rb.r..", "rrrr..", ".....g"}));
}

TEST(DrawSurface, RestoresOriginClipAndColours) {
    EXPECT_EQ(Draw({8, 4},
                   [](IDrawSurface& s) {
                       s.SetColor(GetPaint('r'));
                       s.SetFillColor(GetPaint('g'));
                       s.SaveState();
                       s.OffsetOrigin({2, 1});
                       s.ClipToRect({0, 0, 3, 2});
                       EXPECT_EQ(s.GetOrigin(), C2DPoint(2, 1));
                       // The clip is given and told relative to the origin. On the bitmap it
                       // covers columns 2 to 4 and rows 1 and 2, which is all that the far wider
                       // fill and line below may colour.
                       EXPECT_EQ(s.GetClipRect(), C2DRectangle(0, 0, 3, 2));
                       s.SetColor(GetPaint('b'));
                       s.SetFillColor(GetPaint('y'));
                       s.FillRect({-5, 0, 50, 1});
                       const C2DPoint line[] = {{-5, 1}, {50, 1}};
                       s.DrawPolyline(line, 2);
                       s.RestoreState();
                       EXPECT_EQ(s.GetClipRect(), C2DRectangle(0, 0, 8, 4));
                       s.FillRect({0, 0, 1, 1});
                       s.DrawPoint(C2DPoint(7, 3));
                       // There was one SaveState, so nothing is left to restore. The call must
                       // leave the surface usable, with its red pen.
                       s.RestoreState();
                       s.DrawPoint(C2DPoint(6, 3));
                   }),
              CRows({"g.......", "..yyy...", "..bbb...", "......rr"}));
}

// As a widget that is scrolled out of its parent is drawn: lines and fills must still meet.
TEST(DrawSurface, DrawsFromAnOriginOutside) {
    // One origin lies above and left of the bitmap, the other below and right of it. Subtracting
    // the offset cancels it: at 9, the local 1 - 9 = -8 lands on column 1, so both runs give the
    // same picture.
    for (const int offset : {-3, 9}) {
        SCOPED_TRACE(offset);
        EXPECT_EQ(Draw({4, 4},
                       [=](IDrawSurface& s) {
                           s.OffsetOrigin({offset, offset});
                           EXPECT_EQ(s.GetOrigin(), C2DPoint(offset, offset));
                           s.SetFillColor(GetPaint('b'));
                           s.FillRect({1 - offset, 1 - offset, 2, 2});
                           s.SetColor(GetPaint('r'));
                           s.DrawPoint(C2DPoint(1 - offset, 1 - offset));
                           // Both ends of a line are drawn, hence two red pixels in the last row.
                           s.DrawLine(C2DPoint(-offset, 3 - offset), C2DPoint(1 - offset, 3 - offset));
                       }),
                  CRows({"....", ".rb.", ".bb.", "rr.."}));
    }
}

// Each surface on a bitmap starts afresh.
TEST(DrawSurface, LeavesNoClipBehind) {
    const CDIBBitmap bitmap({2, 1});
    std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    surface->ClipToRect({0, 0, 0, 0});
    surface->OffsetOrigin({1, 1});
    EXPECT_TRUE(surface->GetClipRect().IsEmpty());
    surface->SetColor(GetPaint('r'));
    surface->DrawLine(C2DFloatPoint(0, 0), C2DFloatPoint(5, 5));
    // The new surface is made before reset deletes the old one, so for a moment both exist on the
    // bitmap. Even then the new one must not take over the empty clip or the moved origin.
    surface.reset(bitmap.CreateDrawSurface());
    surface->SetFillColor(GetPaint('g'));
    surface->FillRect({0, 0, 2, 1});
    EXPECT_EQ(ToRows(bitmap), CRows({"gg"}));
    EXPECT_EQ(ToRows(*surface->GetBitmap()), CRows({"gg"}));
}

TEST(DrawSurface, DrawsPartsOfPictures) {
    const CRows picture = {"rgb", "y.w"};
    const auto image = MakeImage(picture);
    const auto bitmap = MakeBitmap(picture);
    // The part is cut to the picture and the destination moves along. In the last case, source
    // column -1 does not exist, so column 0 lands on 1 + 1 = 2 and row 1, "y.w", fills columns 2
    // to 4. A width of 0, or a source that starts at column 3 of 3, draws nothing.
    const struct {
        C2DPoint source, destination;
        C2DSize size;
        CRows expected;
    } cases[] = {
        {{0, 0}, {1, 1}, {3, 2}, {"bbbbb", "brgbb", "bybwb"}},
        {{1, 0}, {0, 0}, {2, 1}, {"gbbbb", "bbbbb", "bbbbb"}},
        {{2, 1}, {4, 2}, {1, 1}, {"bbbbb", "bbbbb", "bbbbw"}},
        {{0, 0}, {0, 0}, {0, 2}, {"bbbbb", "bbbbb", "bbbbb"}},
        {{3, 0}, {0, 0}, {1, 1}, {"bbbbb", "bbbbb", "bbbbb"}},
        {{-1, 1}, {1, 0}, {5, 5}, {"bbybw", "bbbbb", "bbbbb"}},
    };
    for (const auto& c : cases) {
        // The blue ground shows through the clear pixel of the picture, as blending at 255 leaves
        // it as it was. Image and bitmap must give the same rows.
        const auto draw = [&](auto drawPart) {
            return Draw({5, 3}, [&](IDrawSurface& s) {
                s.SetFillColor(GetPaint('b'));
                s.FillRect({0, 0, 5, 3});
                drawPart(s);
            });
        };
        EXPECT_EQ(
            draw([&](IDrawSurface& s) { s.BlendImagePart(*image, c.source, c.destination, c.size, 255); }),
            c.expected);
        EXPECT_EQ(
            draw([&](IDrawSurface& s) { s.BlendBitmapPart(*bitmap, c.source, c.destination, c.size, 255); }),
            c.expected);
    }
}

TEST(DrawSurface, BlendsAndScalesPictures) {
    const auto image = MakeImage({"wr"});
    const CDIBBitmap target({4, 2});
    const std::unique_ptr<IDrawSurface> surface(target.CreateDrawSurface());
    surface->SetFillColor({0, 0, 0});
    surface->FillRect({0, 0, 4, 2});
    surface->BlendImagePart(*image, {0, 0}, {0, 0}, {1, 1}, 128);
    // White at 128 of 255 over black gives about 128; the tolerance of 1 allows for rounding.
    const CRGBColor grey = GetBitmapPixel(target, {0, 0});
    EXPECT_NEAR(grey.red, 128, 1);
    EXPECT_NEAR(grey.blue, 128, 1);
    // The source holds just the red pixel. Scaling must not mix in its white neighbour.
    surface->DrawImageScaled(*image, {1, 0, 1, 1}, {0, 0, 4, 2});
    EXPECT_EQ(ToRows(target), CRows({"rrrr", "rrrr"}));
}

TEST(DrawSurface, CopiesWhatAnotherShows) {
    // Source points count from the other surface's origin, so {-1, 0} is a valid one: it reads
    // column 0 and gives "gr". Unlike blending, a copy carries clear pixels over, so the dot of
    // "y.w" replaces the blue.
    const struct {
        C2DPoint source, destination;
        C2DSize size;
        CRows expected;
    } cases[] = {
        {{0, 0}, {1, 1}, {3, 2}, {"bbbbb", "brgbb", "by.wb"}},
        {{1, 1}, {0, 0}, {2, 1}, {".wbbb", "bbbbb", "bbbbb"}},
        {{-1, 0}, {0, 2}, {2, 1}, {"bbbbb", "bbbbb", "grbbb"}},
    };
    // The first column lies left of the origin.
    const auto picture = MakeBitmap({"grgb", ".y.w"});
    const std::unique_ptr<IDrawSurface> from(picture->CreateDrawSurface());
    from->OffsetOrigin({1, 0});
    for (const auto& c : cases)
        EXPECT_EQ(Draw({5, 3},
                       [&](IDrawSurface& s) {
                           s.SetFillColor(GetPaint('b'));
                           s.FillRect({0, 0, 5, 3});
                           s.CopySurface(*from, c.source, c.destination, c.size);
                       }),
                  c.expected);
    // What has no alpha is opaque.
    const CDIBBitmap flat({1, 1}, 16);
    const std::unique_ptr<IDrawSurface> flatSurface(flat.CreateDrawSurface());
    CDIBBitmap target({1, 1});
    std::unique_ptr<IDrawSurface>(target.CreateDrawSurface())
        ->CopySurface(*flatSurface, {0, 0}, {0, 0}, {1, 1});
    // The fourth byte of a 32-bit pixel is its alpha. The 16-bit source has none to copy, so it
    // has to be filled in.
    EXPECT_EQ(static_cast<const uint8_t*>(target.GetBits())[3], 255);

    // A surface can scroll itself.
    const auto bitmap = MakeBitmap({"rgbw."});
    const std::unique_ptr<IDrawSurface> surface(bitmap->CreateDrawSurface());
    // Source and destination overlap. Copying pixel by pixel from the left would spread the first
    // one and give "rrrrr".
    surface->CopySurface(*surface, {0, 0}, {1, 0}, {4, 1});
    EXPECT_EQ(ToRows(*bitmap), CRows({"rrgbw"}));
    // The other direction needs the other order: from the right, column 2 would be overwritten
    // before it is read, giving "wbwbw".
    surface->CopySurface(*surface, {2, 0}, {0, 0}, {3, 1});
    EXPECT_EQ(ToRows(*bitmap), CRows({"gbwbw"}));
}

TEST(DrawSurface, DrawsOnEveryDepth) {
    const auto image = MakeImage({"w."});
    for (const int bits : {8, 16, 24, 32}) {
        SCOPED_TRACE(bits);
        const CDIBBitmap bitmap({3, 2}, bits);
        const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
        // The low three bits of 248 are clear, so it survives the rounding of 16-bit pixels and
        // can be compared exactly at each depth. White may come back as 248 there, so it is tested
        // with a lower limit.
        surface->SetFillColor({248, 248, 248});
        surface->FillRect({0, 0, 1, 2});
        surface->SetColor({248, 248, 248});
        surface->DrawPoint(C2DPoint(2, 1));
        surface->BlendImagePart(*image, {0, 0}, {1, 0}, {2, 1}, 255);
        EXPECT_EQ(GetBitmapPixel(bitmap, {0, 1}), CRGBColor(248, 248, 248));
        EXPECT_EQ(GetBitmapPixel(bitmap, {2, 1}), CRGBColor(248, 248, 248));
        EXPECT_GE(GetBitmapPixel(bitmap, {1, 0}).green, 248);
        // Greys may be rounded by the system.
        EXPECT_LT(GetBitmapPixel(bitmap, {2, 0}).green, 8);
        EXPECT_EQ(GetBitmapPixel(bitmap, {1, 1}), CRGBColor());
    }
}

TEST(DrawSurface, DrawsNothingOnceReleased) {
    const CDIBBitmap bitmap({4, 4});
    const std::unique_ptr<IDrawSurface> maker(bitmap.CreateDrawSurface());
    const auto surface = dynamic_cast<IAdaptedDrawSurface*>(maker.get());
    // From here on the surface has no context and its drawing calls must do nothing, while maker
    // still owns the object.
    const NativeHandle context = surface->ReleaseSystemContext();
    ASSERT_TRUE(context);
    surface->SetColor(GetPaint('r'));
    surface->DrawLine(C2DPoint(0, 0), C2DPoint(3, 3));
    surface->DrawPoint(C2DFloatPoint(1, 1));
    surface->SetFillColor(GetPaint('r'));
    surface->FillRect({0, 0, 4, 4});
    surface->DrawText("x", {0, 0});
    EXPECT_EQ(ToRows(bitmap), CRows(4, "...."));
    // The context still works.
    const std::unique_ptr<IDrawSurface> next(CreateDrawSurfaceForContext(context));
    next->SetFillColor(GetPaint('g'));
    next->FillRect({0, 0, 4, 4});
    EXPECT_EQ(ToRows(bitmap), CRows(4, "gggg"));
    EXPECT_EQ(CreateDrawSurfaceForContext(nullptr), nullptr);
}

// Holds a bitmap with a surface that writes white text in a font 16 high. Tests change the font
// and the background as they need, since each test gets a fixture of its own.
class TextOnSurface : public testing::Test {
protected:
    TextOnSurface() {
        font_.SetFaceName("DejaVu Sans");
        font_.SetHeight(16);
        surface_->SetColor(GetPaint('w'));
        surface_->SetFont(font_);
    }

    // Clears the bitmap first, so the count covers this text alone. The area is in bitmap
    // coordinates and may differ from the rectangle the text is laid out in.
    CInk DrawIn(const char* text, const C2DRectangle& rectangle, const CTextFormat& format,
                const C2DRectangle& area) {
        bitmap_.Clear();
        surface_->DrawTextInRect(text, rectangle, format);
        return CountInk(bitmap_, area);
    }

    const CDIBBitmap bitmapForSurface_{{200, 100}};
    CDIBBitmap& bitmap_ = const_cast<CDIBBitmap&>(bitmapForSurface_);
    // Comes after the bitmap because members are built in this order and destroyed in reverse: the
    // surface needs the bitmap to exist for as long as it does.
    const std::unique_ptr<IDrawSurface> surface_{bitmap_.CreateDrawSurface()};
    CSharedFont font_{GetFontManager()};
};

TEST_F(TextOnSurface, CoversWhatItMeasures) {
    const C2DSize size = surface_->GetTextSize("Gain");
    EXPECT_GT(size.width, 15);
    EXPECT_GT(size.height, 8);
    surface_->DrawText("Gain", {20, 30});
    // One pixel more on the left and on the right, as glyphs may reach slightly beyond the
    // measured width.
    const CInk ink = CountInk(bitmap_, {{19, 30}, {size.width + 2, size.height}});
    EXPECT_GT(ink.inside, 40);
    EXPECT_EQ(ink.outside, 0);

    // The background fills the same size.
    surface_->SetTransparentTextBackground(false);
    surface_->SetFillColor(GetPaint('b'));
    surface_->DrawText("Gain", {20, 30});
    const CInk filled = CountInk(bitmap_, {{20, 30}, size});
    // Letters and background together must cover each pixel of the measured size.
    EXPECT_EQ(filled.inside, size.width * size.height);
    EXPECT_EQ(surface_->GetTextSize(nullptr), C2DSize());
    surface_->DrawText(nullptr, {0, 0});
    // The text stops after the first byte of a two-byte UTF-8 character.
    surface_->DrawText("half a character \xC3", {0, 0});
}

TEST_F(TextOnSurface, IsAlignedInItsRectangle) {
    using namespace Core::Align;
    const C2DRectangle rectangle(10, 10, 180, 80);
    // The rectangle spans columns 10 to 189 and rows 10 to 89, with its centre at {100, 50}. The
    // middle area, from 70 to 129 and 36 to 63, lies around that point. The others start or end at
    // a corner, with one pixel to spare for glyphs that reach over.
    const struct {
        EHAlign h;
        EVAlign v;
        C2DRectangle area;
    } cases[] = {
        {EHAlign::Left, EVAlign::Top, {9, 9, 60, 27}},
        {EHAlign::Center, EVAlign::Center, {70, 36, 60, 28}},
        {EHAlign::Right, EVAlign::Bottom, {131, 64, 60, 27}},
    };
    for (const auto& c : cases) {
        const CInk ink = DrawIn("Gain", rectangle, {CTextFormat::SingleLine, c.v, c.h}, c.area);
        EXPECT_GT(ink.inside, 40);
        EXPECT_EQ(ink.outside, 0);
    }
}

TEST_F(TextOnSurface, BreaksBetweenWords) {
    const CTextFormat lines{0, Core::Align::EVAlign::Top, Core::Align::EHAlign::Left};
    const CTextFormat broken{CTextFormat::WordBreak, Core::Align::EVAlign::Top, Core::Align::EHAlign::Left};
    const C2DSize word = surface_->GetTextSize("word");
    const C2DSize two = surface_->GetTextSize("word word");
    // Without WordBreak the width of 1 has no effect, and "\r\n" counts as one break: two lines,
    // as wide as the longer one.
    EXPECT_EQ(surface_->GetTextSizeInRect("word\r\nword word", lines, 1),
              C2DSize(two.width, 2 * word.height));
    // Two words fit exactly into the first line and the third moves to the second.
    EXPECT_EQ(surface_->GetTextSizeInRect("word word word", broken, two.width),
              C2DSize(two.width, 2 * word.height));
    EXPECT_EQ(surface_->GetTextSizeInRect("word word", broken, word.width),
              C2DSize(word.width, 2 * word.height));
    // A width of 0 means no limit, so even breaking text stays on one line.
    EXPECT_EQ(surface_->GetTextSizeInRect("word word", broken, 0), two);
    EXPECT_EQ(surface_->GetTextSizeInRect("word word", CTextFormat(), 1), two);
    const CInk ink =
        DrawIn("word word", {0, 0, word.width, 90}, broken, {-1, word.height, word.width + 2, word.height});
    // The area covers the second line. Each line holds the same word, so about half of the ink
    // lies inside.
    EXPECT_NEAR(ink.inside, ink.outside, 2);
    EXPECT_GT(ink.inside, 40);
}

TEST_F(TextOnSurface, TurnsByTheEscapement) {
    const C2DSize flat = surface_->GetTextSize("Gain");
    font_.SetEscapement(90);
    surface_->SetFont(font_);
    // A quarter turn swaps width and height.
    EXPECT_EQ(surface_->GetTextSize("Gain"), C2DSize(flat.height, flat.width));
    // Angles are in degrees and may be negative or exceed a full turn: 725 is two turns and 5
    // degrees. The measured box must hold the turned text, give or take 2 pixels on each side.
    for (const float angle : {30.f, 45.f, 90.f, 180.f, 200.f, 300.f, -60.f, 725.f}) {
        SCOPED_TRACE(angle);
        font_.SetEscapement(angle);
        surface_->SetFont(font_);
        const C2DRectangle box({50, 20}, surface_->GetTextSize("Gain"));
        const CInk ink = DrawIn(
            "Gain", box, {}, {box.origin.x - 2, box.origin.y - 2, box.size.width + 4, box.size.height + 4});
        EXPECT_GT(ink.inside, 40);
        EXPECT_EQ(ink.outside, 0);
    }
}

// Skins give any size.
TEST_F(TextOnSurface, OutlivesFontsOfEverySize) {
    constexpr int Max = std::numeric_limits<int>::max();
    // The first value is the smallest int, which has no positive counterpart, so negating it would
    // overflow.
    for (const int height : {-Max - 1, -20, 0, 1, 100000, Max}) {
        SCOPED_TRACE(height);
        font_.SetHeight(height);
        surface_->SetFont(font_);
        // Three lines make the total height three times that of one, which could overflow with the
        // largest fonts. Whatever the font system gives, the size must not become negative.
        const C2DSize size = surface_->GetTextSizeInRect("Gain\nGain\nGain", {0}, 0);
        EXPECT_TRUE(size.width >= 0 && size.height >= 0);
        surface_->DrawTextInRect("Gain", {0, 0, 200, 100}, {});
    }
    font_.SetHeight(16);
    surface_->SetFont(font_);
    // After all those fonts the surface must still draw with an ordinary one.
    EXPECT_GT(DrawIn("Gain", {0, 0, 200, 100}, {}, {0, 0, 200, 100}).inside, 40);
}

TEST_F(TextOnSurface, IsMeasuredWithoutASurface) {
    // With a null surface the font comes as an argument, and the result must match what a surface
    // with that font measures.
    EXPECT_EQ(MeasureTextOnSurface("Gain", {}, 0, &font_, nullptr), surface_->GetTextSize("Gain"));
}

} // namespace
} // namespace Brisk::Graphics
