/*
 * Blends pairs of colours at given positions and compares the results, once as bytes and once as
 * fractions from 0 to 1.
 */
#include "gui/graphics/HSVGradient.h"

#include <gtest/gtest.h>

namespace Brisk::Graphics {
namespace {

TEST(HSVGradient, BlendsByHueSaturationAndValue) {
    // Red has hue 0 and blue 240, so the middle is 120, green, and a quarter is 60, yellow. Grey
    // to red halves the saturation: value 191 with the other two at 95.
    const struct {
        CRGBColor start, end;
        double position;
        CRGBColor expected;
    } cases[] = {
        {{0, 0, 0}, {255, 255, 255}, 0, {0, 0, 0}},
        {{0, 0, 0}, {255, 255, 255}, 0.5, {127, 127, 127}},
        {{0, 0, 0}, {255, 255, 255}, 1, {255, 255, 255}},
        {{255, 0, 0}, {0, 0, 255}, 0.5, {0, 255, 0}},
        {{255, 0, 0}, {0, 0, 255}, 0.25, {255, 255, 0}},
        {{128, 128, 128}, {255, 0, 0}, 0.5, {191, 95, 95}},
        {{255, 255, 0}, {0, 200, 200}, 0, {255, 255, 0}},
        {{255, 255, 0}, {0, 200, 200}, 1, {0, 200, 200}},
        // Magenta to yellow leads through blue and green, not through red.
        {{255, 0, 255}, {255, 255, 0}, 0.5, {0, 255, 255}},
        {{255, 0, 64}, {0, 0, 0}, 0, {255, 0, 64}},
    };
    for (const auto& c : cases) {
        CHSVGradient gradient;
        gradient.SetStartColor(c.start);
        gradient.SetEndColor(c.end);
        // No case expects this colour, so a call that leaves it untouched fails.
        CRGBColor color(1, 2, 3);
        gradient.GetColor(color, c.position);
        EXPECT_EQ(color, c.expected) << int(color.red) << " " << int(color.green) << " " << int(color.blue);

        double red, green, blue;
        gradient.GetNormalizedColor(red, green, blue, c.position);
        // The fraction is not cut to a whole byte: 0.5 gives 127.5 where the byte is 127.
        EXPECT_NEAR(red * 255, c.expected.red, 1);
        EXPECT_NEAR(green * 255, c.expected.green, 1);
        EXPECT_NEAR(blue * 255, c.expected.blue, 1);
    }
}

} // namespace
} // namespace Brisk::Graphics
