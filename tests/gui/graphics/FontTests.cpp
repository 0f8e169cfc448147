/*
 * Checks how font descriptions and the fonts built from them react to being changed, copied,
 * handed over or emptied. A description compares by its values and notifies its changes, while
 * CSharedFont and CFont turn one into a native handle on request. The tests set the values first,
 * then ask for handles and compare them to see whether a font was shared or made anew.
 */
#include "gui/graphics/Font.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/FontManager.h"
#include "gui/graphics/SystemGraphics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

namespace Brisk::Graphics {
namespace {

// Counts the changes that a description notifies.
class CWatchedDescription : public CFontDescription {
public:
    CWatchedDescription() { changedEvent_.Connect(command_); }
    int changes = 0;

private:
    void Count() { ++changes; }
    Core::TCommand<CWatchedDescription> command_{this, &CWatchedDescription::Count};
};

TEST(FontDescription, NotifiesEachChangeOnce) {
    CWatchedDescription font;
    font.SetFaceName("Arial");
    font.SetFaceName("Arial");
    font.SetHeight(12);
    font.SetHeight(12);
    // One for the name and one for the height: setting an equal value again notifies nothing.
    EXPECT_EQ(font.changes, 2);
    CFontDescription other(font);
    font.Assign(other);
    EXPECT_EQ(font.changes, 2);
    other.SetUnderline(true);
    other.SetEscapement(45);
    font.Assign(other);
    // Two fields differ, yet a single Assign notifies once: 2 + 1 = 3.
    EXPECT_EQ(font.changes, 3);
    EXPECT_TRUE(font == other);
    EXPECT_STREQ(font.GetFaceName(), "Arial");
    // Else the font would never equal itself.
    font.SetEscapement(std::nanf(""));
    // It was 45 after the Assign, so NaN is replaced by 0 and not just ignored.
    EXPECT_EQ(font.GetEscapement(), 0);
}

TEST(SharedFont, SharesTheFontOfEqualDescriptions) {
    CFontManager manager;
    CSharedFont first(manager);
    first.SetFaceName("DejaVu Sans");
    first.SetHeight(12);
    const NativeHandle font = first.GetNativeFont();
    // Two null handles would pass as a shared font below.
    ASSERT_TRUE(font);
    const std::unique_ptr<IFont> second(first.Clone());
    EXPECT_EQ(second->GetNativeFont(), font);

    // The old font stays with the other user, also when a third one joins again.
    first.SetHeight(20);
    EXPECT_NE(first.GetNativeFont(), font);
    CSharedFont third(manager, *second);
    EXPECT_EQ(third.GetNativeFont(), font);
    first.SetHeight(12);
    // Back at 12, first gets the handle that second and third still use.
    EXPECT_EQ(first.GetNativeFont(), font);
}

TEST(Font, DescribesTheFontItTakesOver) {
    CFontDescription description;
    description.SetFaceName("DejaVu Sans");
    description.SetHeight(16);
    description.SetWeight(700);
    CFont source(description);
    // Only the handle passes over, so the name, height and weight have to be read back from it.
    CFont font(source.DetachNativeFont());
    EXPECT_STREQ(font.GetFaceName(), "DejaVu Sans");
    EXPECT_EQ(font.GetHeight(), 16);
    EXPECT_EQ(font.GetWeight(), 700);
    EXPECT_FALSE(font.GetItalic());
    // The first one makes itself another.
    EXPECT_NE(source.GetNativeFont(), font.GetNativeFont());
    font.SetNativeFont(nullptr);
    EXPECT_TRUE(font == CFontDescription());
    // After null the getter returns null, whereas the detached source above made itself a new
    // font.
    EXPECT_EQ(font.GetNativeFont(), nullptr);
}

TEST(Font, IsFoundForEveryName) {
    const auto measure = [](const char* face, int weight) {
        CFont font;
        font.SetFaceName(face);
        font.SetHeight(40);
        font.SetWeight(weight);
        return MeasureTextOnSurface("Volume", {}, 0, &font, nullptr).width;
    };
    for (const char* face : {"Arial", "Lucida Grande", "no such face", ""})
        EXPECT_GT(measure(face, 400), 40) << face;
    // A wider text shows that the weight reaches the native font.
    EXPECT_GT(measure("DejaVu Sans", 700), measure("DejaVu Sans", 400));
}

TEST(Font, DefaultIsWhatTheSystemUses) {
    IFont& font = GetDefaultFontInterface();
    EXPECT_STRNE(font.GetFaceName(), "");
    EXPECT_GT(font.GetHeight(), 8);
    EXPECT_TRUE(font.GetNativeFont());
}

} // namespace
} // namespace Brisk::Graphics
