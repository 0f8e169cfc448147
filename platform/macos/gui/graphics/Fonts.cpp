/*
 * Translates font descriptions into CoreText fonts and back, and offers this to the framework as
 * the functions of SystemFont. A NativeHandle here is the CTFontRef itself, without a wrapper.
 * Whoever creates one owns a reference and gives it back through Release. Heights are multiplied
 * by PointsPerPixel on the way in and divided by it on the way out.
 */
#include "platform/macos/gui/graphics/Fonts.h"

#include "gui/graphics/SystemGraphics.h"
#include "platform/macos/Released.h"

#include <algorithm>
#include <vector>

namespace Brisk::Graphics {

namespace {

// Descriptions count pixels at 96 an inch, the system's fonts points.
constexpr double PointsPerPixel = 0.75;
// Larger than any screen. Skins can ask for sizes at which rasterizers fail.
constexpr double MaxPoints = 10000;

NativeHandle ToHandle(CTFontRef font) { return const_cast<void*>(static_cast<const void*>(font)); }

} // namespace

// A height of 16 pixels becomes 12 points, and -16 becomes -12, since the limits keep the sign.
// CoreText takes a size of 0 as its default size.
double GetNativeFontSize(const IFontDescription& description) {
    return std::clamp(description.GetHeight() * PointsPerPixel, -MaxPoints, MaxPoints);
}

CTFontRef CreateNativeFont(const IFontDescription& description) {
    const TReleased<CFStringRef> name(
        CFStringCreateWithCString(nullptr, description.GetFaceName(), kCFStringEncodingUTF8));
    if (!name) return nullptr;
    TReleased<CTFontRef> font(CTFontCreateWithName(name.get(), GetNativeFontSize(description), nullptr));
    // Only a weight of exactly 700 asks for bold; 600 or 800 stays regular. Reading a font back
    // gives 700 or 400, so a bold font survives the round trip.
    const CTFontSymbolicTraits traits = (description.GetItalic() ? kCTFontTraitItalic : 0u) |
                                        (description.GetWeight() == 700 ? kCTFontTraitBold : 0u);
    if (font && traits) {
        // The size 0 keeps that of the first font. Passing the traits as the mask too leaves the
        // others alone. A family without such a face gives null, and then the plain font is used.
        TReleased<CTFontRef> styled(
            CTFontCreateCopyWithSymbolicTraits(font.get(), 0, nullptr, traits, traits));
        if (styled) font = std::move(styled);
    }
    return font.release();
}

void ReadNativeFontDescription(CTFontRef font, IFontDescription& description) {
    const TReleased<CFStringRef> family(CTFontCopyFamilyName(font));
    // One zero character, so that a font without a family name yields an empty string.
    std::vector<char> name(1);
    if (family) {
        // The worst case in bytes without the final zero: 5 UTF-16 units can need 15 bytes, so the
        // buffer gets 16.
        const CFIndex size =
            CFStringGetMaximumSizeForEncoding(CFStringGetLength(family.get()), kCFStringEncodingUTF8);
        name.resize(static_cast<size_t>(size) + 1);
        CFStringGetCString(family.get(), name.data(), size + 1, kCFStringEncodingUTF8);
    }
    const CTFontSymbolicTraits traits = CTFontGetSymbolicTraits(font);
    description.SetFaceName(name.data());
    description.SetWidth(0);
    // Truncates: 12 points give 16 pixels, but 13 points give 17.33 and so 17.
    description.SetHeight(static_cast<int>(CTFontGetSize(font) / PointsPerPixel));
    description.SetQuality(2);
    description.SetWeight(traits & kCTFontTraitBold ? 700 : 400);
    description.SetItalic(traits & kCTFontTraitItalic);
    description.SetUnderline(false);
    description.SetStrikeOut(false);
    description.SetEscapement(0);
}

namespace SystemFont {

NativeHandle Create(const IFontDescription& description) { return ToHandle(CreateNativeFont(description)); }

void Release(NativeHandle font) {
    if (font) CFRelease(font);
}

void GetDescription(NativeHandle font, IFontDescription& description) {
    if (font) ReadNativeFontDescription(ToFont(font), description);
}

NativeHandle CreateUIFont() {
    // With size 0 the system picks its usual size for this kind of font.
    return ToHandle(CTFontCreateUIFontForLanguage(kCTFontUIFontSystem, 0, nullptr));
}

bool AddFile(const char*) { return false; }
void RemoveFile(const char*) {}

} // namespace SystemFont

} // namespace Brisk::Graphics
