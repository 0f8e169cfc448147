/*
 * Checks how nine images fill a group box of a given size, how a region clips them and where the
 * box can be hit. The fixture gives each part its image once, and Draw sets the size before it
 * renders, so a test can change single parts or the fill mode in between. Pictures are compared as
 * rows of letters, with a dot where nothing was drawn.
 */
#include "gui/widgets/ImageGroupBox.h"

#include "gui/graphics/Region.h"
#include "tests/gui/Geometry.h"
#include "tests/gui/graphics/Picture.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::DataModel::GUIWidgets;
using Graphics::CRows;

struct GroupBox : testing::Test {
    GroupBox() {
        // The corners differ in size, the edges have a pattern.
        const CRows parts[] = {{"rr", "rr"}, {"gw"}, {"r"},  {"g", "w"}, {"b"},
                               {"g", "w"},   {"r"},  {"gw"}, {"r"}};
        // The parts count row by row from the top left: 0 to 2 are the top, 4 is the centre, 8 the
        // bottom right corner.
        for (int i = 0; i < CImageGroupBoxGraphics::PartCount; ++i)
            graphics.SetPartImage(i, *Graphics::MakeImage(parts[i]), nullptr);
    }
    CRows Draw(Core::C2DSize size, const Graphics::ISimple2DRegion* region = nullptr) {
        graphics.SetSize(size);
        return Graphics::Draw(size, [&](auto& surface) { graphics.Draw(surface, region); });
    }

    CGUIImageGroupBox box;
    // Refers into box, which must therefore be declared before it.
    CImageGroupBoxGraphics& graphics = box.GetGraphics();
};

TEST_F(GroupBox, FillsAnySize) {
    // The top edge repeats gw over 7 - 2 - 1 = 4 pixels. The centre starts at {1, 1}, inside the
    // one pixel edges, and so covers the inner pixel of the 2x2 corner.
    EXPECT_EQ(Draw({7, 5}), CRows({"rrgwgwr", "rbbbbbg", "gbbbbbw", "wbbbbbg", "rgwgwgr"}));
    EXPECT_EQ(Draw({3, 2}), CRows({"rrr", "rgr"})) << "no room for some parts";
    const Graphics::CSimple2DRegion region(Core::C2DRectangle(1, 1, 4, 3));
    EXPECT_EQ(Draw({7, 5}, &region), CRows({".......", ".bbbb..", ".bbbb..", ".bbbb..", "......."}));
    EXPECT_FALSE(graphics.IsTransparent());
    EXPECT_FALSE(box.IsMouseSensitive());
}

TEST_F(GroupBox, StretchesWhenAskedTo) {
    graphics.SetPartImage(4, *Graphics::MakeImage({"by"}), nullptr);
    graphics.SetFillMode(Graphics::CImageGraphics::Stretch);
    const CRows rows = Draw({7, 5});
    EXPECT_EQ(rows[0].substr(0, 2) + rows[0].back(), "rrr");
    EXPECT_EQ(rows[2][1], 'b');
    // Tiles would give bybyb over these five pixels and end with b; one stretched image ends with
    // y.
    EXPECT_EQ(rows[2][5], 'y');
}

TEST_F(GroupBox, IsHitWhereItsImagesAre) {
    const auto mask = Graphics::MakeBitmap({"."});
    const std::unique_ptr<Graphics::ISharedBitmap> shared(mask->Share());
    graphics.SetPartImage(8, *Graphics::MakeImage({"r"}), shared.get());
    graphics.SetSize({7, 5});
    EXPECT_TRUE(graphics.HitTest({0, 0}));
    EXPECT_TRUE(graphics.HitTest({3, 3}));
    // The empty mask belongs to the bottom right corner, which is the single pixel {6, 4}. The
    // next point fails because x = 7 is already outside.
    EXPECT_FALSE(graphics.HitTest({6, 4}));
    EXPECT_FALSE(graphics.HitTest({7, 3}));
}

TEST(EmptyGroupBox, IsTransparent) {
    CImageGroupBoxGraphics graphics;
    EXPECT_TRUE(graphics.IsTransparent());
    graphics.SetPartImage(4, *Graphics::MakeImage({"b"}), nullptr);
    EXPECT_TRUE(graphics.IsTransparent());
}

} // namespace
