/*
 * Blends two colours by hue, saturation and value and turns the result back into RGB. Hue counts
 * sixths of the colour circle from 0 up to 6, saturation runs from 0 to 1, and value keeps the
 * scale of the components. GetColor and GetNormalizedColor both pass through Blend and Convert,
 * and leave the caller's colour untouched when Convert refuses the hue.
 */
#include "gui/graphics/HSVGradient.h"

#include <algorithm>

namespace Brisk::Graphics {

CHSVGradient::CHSVColor CHSVGradient::FromRGB(CRGBColor color) {
    const double r = color.red, g = color.green, b = color.blue;
    const double max = std::max({r, g, b});
    const double range = max - std::min({r, g, b});
    // A grey has no hue, and for black max would be a zero divisor too.
    if (range == 0) return {0, 0, max};
    double hue = 0;
    if (r == max)
        hue = (g - b) / range;
    else if (g == max)
        hue = 2 + (b - r) / range;
    else
        hue = 4 + (r - g) / range;
    // With red as the maximum the hue can be negative: (255, 0, 128) gives -0.5, which becomes
    // 5.5.
    return {hue < 0 ? hue + 6 : hue, range / max, max};
}

CHSVGradient::CHSVColor CHSVGradient::Blend(double position) const {
    // Linear for hue as well, not the shorter way round: halfway between 5.5 and 0.5 lies 3.
    const auto blend = [=](double start, double end) { return start + (end - start) * position; };
    return {blend(start_.hue, end_.hue), blend(start_.saturation, end_.saturation),
            blend(start_.value, end_.value)};
}

bool CHSVGradient::Convert(const CHSVColor& color, double (&rgb)[3]) {
    // Not as a structured binding, which lambdas cannot capture yet.
    const double hue = color.hue, saturation = color.saturation, value = color.value;
    if (saturation == 0) {
        std::fill_n(rgb, 3, value);
        return true;
    }
    // Put as a negation so that NaN is refused too; it must not reach the cast to int below.
    if (!(hue > -1 && hue < 6)) return false;
    const double low = (1 - saturation) * value;
    const double range = value - low;
    const auto rise = [=](double from) { return range * (hue - from) + low; };
    const auto fall = [=](double to) { return range * (to - hue) + low; };
    const auto set = [&](double red, double green, double blue) {
        rgb[0] = red;
        rgb[1] = green;
        rgb[2] = blue;
        return true;
    };
    // Each sixth has one component at value, one at low and one moving between them. Hue 1.25,
    // saturation 0.5 and value 200 give low 100 and fall(2) = 175, so (175, 200, 100).
    switch (static_cast<int>(hue)) {
    case 0:
        return set(value, rise(0), low);
    case 1:
        return set(fall(2), value, low);
    case 2:
        return set(low, value, rise(2));
    case 3:
        return set(low, fall(4), value);
    case 4:
        return set(rise(4), low, value);
    default:
        return set(value, low, fall(6));
    }
}

void CHSVGradient::HSVToRGB(CRGBColor& color, double hue, double saturation, double value) {
    double rgb[3];
    if (!Convert({hue, saturation, value}, rgb)) return;
    // A level that is no number is dark.
    const auto toByte = [](double level) {
        // Fractions are cut off, so 127.9 becomes 127.
        return static_cast<uint8_t>(level > 0 ? std::min(level, 255.0) : 0);
    };
    color = {toByte(rgb[0]), toByte(rgb[1]), toByte(rgb[2])};
}

void CHSVGradient::GetColor(CRGBColor& color, double position) const {
    const CHSVColor blend = Blend(position);
    HSVToRGB(color, blend.hue, blend.saturation, blend.value);
}

void CHSVGradient::GetNormalizedColor(double& red, double& green, double& blue, double position) const {
    CHSVColor blend = Blend(position);
    // All components scale with value, so this brings them from 0..255 to 0..1.
    blend.value /= 255;
    double rgb[3];
    if (!Convert(blend, rgb)) return;
    red = rgb[0];
    green = rgb[1];
    blue = rgb[2];
}

} // namespace Brisk::Graphics
