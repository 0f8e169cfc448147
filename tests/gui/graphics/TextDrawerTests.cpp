/*
 * Checks how a text is shortened and how a drawer sizes, fits and paints it. The fixture binds a
 * text value to the drawer, so the tests change the text through the value and then look at the
 * drawer's size or draw it. Since glyphs differ between systems, expected widths are measured with
 * the drawer's own font, and pictures are judged by counting lit pixels inside and outside its
 * area.
 */
#include "gui/graphics/TextDrawer.h"

#include "Picture.h"
#include "gui/graphics/AbbreviateText.h"
#include "gui/graphics/Font.h"

#include <gtest/gtest.h>

namespace Brisk::Graphics {
namespace {

// The cases show an order: spaces go first, the last one before the others, then punctuation if
// allowed, though brackets stay. Small vowels follow, also from the end: "Volume" loses e, then u,
// then o. After that other letters go, so "Attack" ends as "Atck".
TEST(AbbreviateText, StaysReadable) {
    const struct {
        const char* text;
        int length;
        bool punctuation;
        const char* expected;
    } cases[] = {
        {"Hello World", 11, true, "Hello World"},
        {"Hello World", 10, true, "HelloWorld"},
        {"one two three", 12, true, "one twothree"},
        {"Volume", 5, true, "Volum"},
        {"Volum", 4, true, "Volm"},
        {"Volm", 3, true, "Vlm"},
        {"Vlm", 2, true, "Vm"},
        {"Gain (dB)", 8, true, "Gain(dB)"},
        {"Gain(dB)", 7, true, "Gan(dB)"},
        {"Hi-Lo", 4, true, "HiLo"},
        {"Hi-Lo", 4, false, "Hi-L"},
        {"Attack", 4, true, "Atck"},
        {"EQ 1234", 3, true, "EQ1"},
        {"Volume", 0, true, ""},
        {"", 3, true, ""},
        {nullptr, 3, true, ""},
        // Characters of two bytes go whole.
        {"\xC3\x84\xC3\x96\xC3\x9C", 5, true, "\xC3\x84\xC3\x96"},
        {"\xC3\x84\xC3\x96\xC3\x9C", 1, true, ""},
    };
    for (const auto& c : cases)
        EXPECT_STREQ(AbbreviateText(c.text, c.length, c.punctuation).GetString(), c.expected) << c.text;
}

class TextDrawer : public testing::Test {
protected:
    TextDrawer() {
        CFont font;
        font.SetFaceName("DejaVu Sans");
        font.SetHeight(16);
        drawer_.SetFont(font);
        drawer_.SetTextColor({255, 255, 255});
    }

    // The bitmap is larger than the sizes tested, so that text running over the edge lands
    // somewhere and counts as outside.
    CInk Draw() {
        const CDIBBitmap bitmap({200, 40});
        const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
        drawer_.Draw(*surface, nullptr);
        return CountInk(bitmap, {{0, 0}, drawer_.GetSize()});
    }

    int Measure(const char* text) {
        return MeasureTextOnSurface(text, {}, 0, &drawer_.GetFont(), nullptr).width;
    }

    // Must stand before drawer_, which is built from it and is destroyed first.
    Core::TValue<const char*> text_{"Volume"};
    CTextDrawer drawer_{text_};
};

TEST_F(TextDrawer, TakesTheSizeOfItsText) {
    const Core::C2DSize size = drawer_.GetSize();
    EXPECT_EQ(size.width, Measure("Volume"));
    text_.SetValue("Volume Volume");
    // No call to the drawer is needed: the new value alone changes the size.
    EXPECT_EQ(drawer_.GetSize(), Core::C2DSize(Measure("Volume Volume"), size.height));

    CTextFormat format;
    format.flags = CTextFormat::WordBreak;
    drawer_.SetTextFormat(format);
    // The width stays fixed and the height follows the text.
    drawer_.SetAutoSizeXY(false, true);
    drawer_.SetSize({size.width, 1});
    drawer_.UpdateAutoSize();
    // The width has room for one "Volume", so the text breaks into two lines, and the height of 1
    // set above is replaced.
    EXPECT_EQ(drawer_.GetSize(), Core::C2DSize(size.width, 2 * size.height));
    drawer_.SetAutoSize(false);
    text_.SetValue("V");
    EXPECT_EQ(drawer_.GetSize(), Core::C2DSize(size.width, 2 * size.height));
}

TEST_F(TextDrawer, MakesALongTextFit) {
    text_.SetValue("Volume of the vocal \xC3\x84\xC3\x96");
    drawer_.SetTransparentBackground(true);
    drawer_.SetAutoSize(false);
    // From no room at all, through less than a letter, to part of the text.
    for (const int width : {0, 5, 30, 80, 100}) {
        drawer_.SetSize({width, 20});
        for (const int mode : {CTextDrawer::Truncate, CTextDrawer::Abbreviate}) {
            SCOPED_TRACE(testing::Message() << width << " " << mode);
            drawer_.SetFittingMode(mode);
            const CInk ink = Draw();
            EXPECT_EQ(ink.outside, 0);
            // Drawing nothing would also leave no ink outside, so from width 30 on some must be
            // visible.
            EXPECT_GE(ink.inside, width >= 30 ? 20 : 0);
        }
    }
    // Where not even the dots have room, they stand alone.
    drawer_.SetFittingMode(CTextDrawer::Ellipsis);
    drawer_.SetSize({1, 20});
    EXPECT_GT(Draw().outside, 0);
    drawer_.SetSize({Measure("Volume..."), 20});
    EXPECT_EQ(Draw().outside, 0);
    // Without fitting the whole text is drawn, past the edge.
    drawer_.SetFittingMode(CTextDrawer::None);
    EXPECT_GT(Draw().outside, 0);

    // An empty text stays empty, even turned, when its height takes the width.
    CFont turned(drawer_.GetFont());
    turned.SetEscapement(90);
    drawer_.SetFont(turned);
    drawer_.SetFittingMode(CTextDrawer::Ellipsis);
    drawer_.SetSize({10, 40});
    text_.SetValue("");
    const CInk ink = Draw();
    EXPECT_EQ(ink.inside + ink.outside, 0);
}

TEST_F(TextDrawer, FillsItsBackground) {
    drawer_.SetBackgroundColor({0, 0, 255});
    EXPECT_FALSE(drawer_.IsTransparent());
    const Core::C2DSize size = drawer_.GetSize();
    // Blue ground and white letters both differ from black, so each pixel of the area counts as
    // ink.
    EXPECT_EQ(Draw().inside, size.width * size.height);
}

} // namespace
} // namespace Brisk::Graphics
