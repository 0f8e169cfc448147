#pragma once

#include "gui/graphics/RGBColor.h"

namespace Brisk::Graphics {

// Blends two colours by hue, saturation and value, so that the way from blue to red leads through green. The
// hue never wraps: it passes through all hues between its ends. From black to white at first.
class CHSVGradient {
public:
    void SetStartColor(CRGBColor color) { start_ = FromRGB(color); }
    void SetEndColor(CRGBColor color) { end_ = FromRGB(color); }

    // Positions run from 0 to 1.
    void GetColor(CRGBColor& color, double position) const;
    // The same in intensities from 0 to 1.
    void GetNormalizedColor(double& red, double& green, double& blue, double position) const;

    // Hue in sixths of the circle from 0 (red) up to 6, saturation from 0 to 1, value from 0 to 255. A hue of
    // 6 or more leaves the colour as it is.
    static void HSVToRGB(CRGBColor& color, double hue, double saturation, double value);

private:
    struct CHSVColor {
        double hue = 0;
        double saturation = 0;
        double value = 0;
    };

    static CHSVColor FromRGB(CRGBColor color);
    static bool Convert(const CHSVColor& color, double (&rgb)[3]);
    CHSVColor Blend(double position) const;

    CHSVColor start_;
    CHSVColor end_{0, 0, 255};
};

} // namespace Brisk::Graphics
