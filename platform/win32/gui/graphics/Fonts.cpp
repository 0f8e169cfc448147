/*
 * Turns font descriptions into GDI fonts and back, makes a font like that of the system's message
 * boxes, and registers private font files. Create and CreateUIFont hand out a handle that goes
 * back through Release. Create looks up a quality in the Qualities table and GetDescription
 * searches the same table backwards, so the order of its entries must match the numbers of the
 * descriptions.
 */
#include "gui/graphics/Font.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/PrivateFonts.h"
#include "platform/win32/Text.h"
#include "platform/win32/WindowsApi.h"

#include <algorithm>
#include <iterator>

namespace Brisk::Graphics::SystemFont {

namespace {

// By the quality of a description.
constexpr BYTE Qualities[] = {DEFAULT_QUALITY, ANTIALIASED_QUALITY, CLEARTYPE_QUALITY,
                              NONANTIALIASED_QUALITY};

} // namespace

NativeHandle Create(const IFontDescription& description) {
    const int quality = description.GetQuality();
    // In tenths of a degree.
    const auto angle = static_cast<LONG>(description.GetEscapement() * 10 + 0.5f);
    // Zeroed, since name.copy below writes no terminator: at most 31 of the 32 characters are
    // filled and the last stays zero.
    LOGFONTW font{};
    font.lfHeight = description.GetHeight();
    font.lfWidth = description.GetWidth();
    // Both angles are equal, as GDI wants in its compatible graphics mode; 45 degrees gives 450.
    font.lfEscapement = angle;
    font.lfOrientation = angle;
    font.lfWeight = description.GetWeight();
    font.lfItalic = description.GetItalic();
    font.lfUnderline = description.GetUnderline();
    font.lfStrikeOut = description.GetStrikeOut();
    font.lfOutPrecision = OUT_STRING_PRECIS;
    font.lfClipPrecision = CLIP_STROKE_PRECIS;
    font.lfQuality = quality >= 0 && quality < 4 ? Qualities[quality] : Qualities[0];
    const std::wstring name = System::GetWideText(description.GetFaceName());
    name.copy(font.lfFaceName, LF_FACESIZE - 1);
    return CreateFontIndirectW(&font);
}

void Release(NativeHandle font) {
    if (font) DeleteObject(font);
}

void GetDescription(NativeHandle font, IFontDescription& description) {
    LOGFONTW attributes{};
    // A null or unreadable font leaves the description as it was.
    if (!font || !GetObjectW(font, sizeof attributes, &attributes)) return;
    const auto* const quality = std::find(std::begin(Qualities), std::end(Qualities), attributes.lfQuality);
    description.SetFaceName(System::GetNarrowText(attributes.lfFaceName).c_str());
    description.SetWidth(attributes.lfWidth);
    description.SetHeight(attributes.lfHeight);
    // The place in the table is the quality, so ANTIALIASED_QUALITY gives 1; a value that is not
    // listed gives 0.
    description.SetQuality(quality == std::end(Qualities) ? 0 : static_cast<int>(quality - Qualities));
    description.SetWeight(attributes.lfWeight);
    description.SetItalic(attributes.lfItalic);
    description.SetUnderline(attributes.lfUnderline);
    description.SetStrikeOut(attributes.lfStrikeOut);
    description.SetEscapement(static_cast<float>(attributes.lfEscapement) * 0.1f);
}

NativeHandle CreateUIFont() {
    NONCLIENTMETRICSW metrics{};
    metrics.cbSize = sizeof metrics;
    if (!SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0)) return nullptr;
    LOGFONTW& font = metrics.lfMessageFont;
    // Descriptions count the whole height of a line, the system here that of its letters.
    const HDC screen = GetDC(nullptr);
    const HFONT natural = CreateFontIndirectW(&font);
    const HGDIOBJ former = SelectObject(screen, natural);
    TEXTMETRICW text{};
    // For GDI a negative height means the letters, a positive one the whole line: -12 with a
    // measured 15 becomes 15.
    if (GetTextMetricsW(screen, &text)) font.lfHeight = text.tmHeight;
    // A font still selected in a context cannot be deleted, so the former one goes back first.
    SelectObject(screen, former);
    DeleteObject(natural);
    ReleaseDC(nullptr, screen);
    return CreateFontIndirectW(&font);
}

bool AddFile(const char* path) { return System::RegisterPrivateFont(path); }
void RemoveFile(const char* path) { System::UnregisterPrivateFont(path); }

} // namespace Brisk::Graphics::SystemFont
