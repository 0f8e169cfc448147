#include "gui/graphics/TextDrawer.h"

#include "gui/graphics/AbbreviateText.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Utf8.h"

#include <string>

namespace Brisk::Graphics {

CTextDrawer::CTextDrawer(const Core::TIConstValue<const char*>& text)
    : text_(text), font_(GetDefaultFontInterface().Clone()) {
    UpdateAutoSize();
}

void CTextDrawer::SetFont(const IFont& font) {
    font_.reset(font.Clone());
    Invalidate();
    UpdateAutoSize();
}

void CTextDrawer::SetTextFormat(const CTextFormat& format) {
    format_ = format;
    Invalidate();
    UpdateAutoSize();
}

void CTextDrawer::SetAutoSizeXY(bool width, bool height) {
    if (width == autoWidth_ && height == autoHeight_) return;
    autoWidth_ = width;
    autoHeight_ = height;
    UpdateAutoSize();
}

void CTextDrawer::OnTextChanged() {
    Invalidate();
    UpdateAutoSize();
}

Core::C2DSize CTextDrawer::MeasureText(int width, IDrawSurface* surface) const {
    return MeasureTextOnSurface(text_.GetValue(), format_, width, font_.get(), surface);
}

void CTextDrawer::UpdateAutoSize() {
    if (!autoWidth_ && !autoHeight_) return;
    const Core::C2DSize current = GetSize();
    const Core::C2DSize measured = MeasureText(autoWidth_ ? 0 : current.width, nullptr);
    SetSize({autoWidth_ ? measured.width : current.width, autoHeight_ ? measured.height : current.height});
}

void CTextDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    surface.SaveState();
    surface.SetColor(textColor_);
    surface.SetTransparentTextBackground(transparent_);
    surface.SetFont(*font_);
    if (!transparent_) {
        surface.SetFillColor(backgroundColor_);
        surface.FillRect(GetArea());
    }
    surface.DrawTextInRect(GetFittingText(surface), GetArea(), format_);
    surface.RestoreState();
}

Core::CCharString CTextDrawer::GetFittingText(const IDrawSurface& surface) const {
    const Core::CCharString text(text_.GetValue());
    const auto fits = [&](const std::string& t) {
        return surface.GetTextSize(t.c_str()).width <= GetSize().width;
    };
    std::string shortened = text.GetString();
    if (fittingMode_ == None || shortened.empty() || fits(shortened)) return text;
    const char* const end = fittingMode_ == Ellipsis ? "..." : "";
    do {
        if (fittingMode_ == Abbreviate)
            shortened =
                AbbreviateText(shortened.c_str(), static_cast<int>(shortened.size()) - 1, true).GetString();
        else
            shortened.resize(GetWholeCharacters(shortened, shortened.size() - 1));
    } while (!shortened.empty() && !fits(shortened + end));
    return (shortened + end).c_str();
}

} // namespace Brisk::Graphics
