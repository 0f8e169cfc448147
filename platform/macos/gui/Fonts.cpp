#include "platform/macos/gui/Fonts.h"

#include "gui/graphics/Font.h"
#include "platform/macos/gui/Text.h"

namespace Brisk::GUI::Private {

CRetained MakeNSFont(const Graphics::IFontDescription& description) {
    constexpr int italic = 1, bold = 2, normalWeight = 5, boldWeight = 9;
    const CAutoreleasePool pool;
    const bool isBold = description.GetWeight() >= 700;
    // From pixels to points.
    const double size = description.GetHeight() * 0.75;
    const id font =
        Send<id>(SendClass("NSFontManager", "sharedFontManager"),
                 "fontWithFamily:traits:weight:size:", MakeNSString(description.GetFaceName()).Get(),
                 (description.GetItalic() ? italic : 0) | (isBold ? bold : 0),
                 isBold ? boldWeight : normalWeight, size);
    return CRetained::Share(
        font ? font : SendClass("NSFont", isBold ? "boldSystemFontOfSize:" : "systemFontOfSize:", size));
}

} // namespace Brisk::GUI::Private
