/*
 * Keeps font descriptions in step with the system fonts made from them. A changed attribute fires
 * changedEvent_, which merely marks a CFont or CSharedFont as outdated; the system font is made
 * anew at the next GetNativeFont, so several changes in a row cost one creation. CFont owns its
 * font alone, while CSharedFont borrows one from a manager and has to return it under the
 * description it was borrowed with.
 */
#include "gui/graphics/Font.h"

#include "gui/graphics/FontManager.h"
#include "gui/graphics/SystemGraphics.h"

#include <cmath>

namespace Brisk::Graphics {

bool operator==(const IFontDescription& a, const IFontDescription& b) {
    return Core::CCharString::SafeEquals(a.GetFaceName(), b.GetFaceName()) && a.GetWidth() == b.GetWidth() &&
           a.GetHeight() == b.GetHeight() && a.GetQuality() == b.GetQuality() &&
           a.GetWeight() == b.GetWeight() && a.GetItalic() == b.GetItalic() &&
           a.GetUnderline() == b.GetUnderline() && a.GetStrikeOut() == b.GetStrikeOut() &&
           a.GetEscapement() == b.GetEscapement();
}

void CFontDescription::SetFaceName(const char* name) {
    if (faceName_ == name) return;
    faceName_ = name;
    changedEvent_.Notify();
}

void CFontDescription::SetEscapement(float degrees) {
    // A NaN differs from itself: stored, it would notify at each set and make the description
    // unequal to its own copy.
    Set(escapement_, std::isfinite(degrees) ? degrees : 0);
}

void CFontDescription::Assign(const IFontDescription& source) {
    if (source == *this) return;
    Copy(source);
    changedEvent_.Notify();
}

// Writes the fields without the setters, so listeners never see a half-copied description.
void CFontDescription::Copy(const IFontDescription& source) {
    faceName_ = source.GetFaceName();
    width_ = source.GetWidth();
    height_ = source.GetHeight();
    quality_ = source.GetQuality();
    weight_ = source.GetWeight();
    italic_ = source.GetItalic();
    underline_ = source.GetUnderline();
    strikeOut_ = source.GetStrikeOut();
    escapement_ = source.GetEscapement();
}

CFont::CFont(const IFontDescription& description)
    : CFontDescription(description), font_(nullptr, SystemFont::Release) {
    changedEvent_.Connect(changed_);
}

CFont::CFont(NativeHandle font) : font_(nullptr, SystemFont::Release) {
    changedEvent_.Connect(changed_);
    SetNativeFont(font);
}

CFont::~CFont() = default;

NativeHandle CFont::GetNativeFont() const {
    if (outdated_) font_.reset(SystemFont::Create(*this));
    outdated_ = false;
    return font_.get();
}

void CFont::SetNativeFont(NativeHandle font) {
    font_.reset(font);
    CFontDescription description;
    SystemFont::GetDescription(font, description);
    Assign(description);
    // Assign may have set the flag through changedEvent_, but the font just taken over is the one
    // described.
    outdated_ = false;
}

NativeHandle CFont::DetachNativeFont() {
    GetNativeFont();
    // After the release font_ is null, so the next GetNativeFont has to make a new one.
    outdated_ = true;
    return font_.release();
}

CSharedFont::CSharedFont(CFontManager& manager) : CSharedFont(manager, CFontDescription()) {}

CSharedFont::CSharedFont(CFontManager& manager, const IFontDescription& description)
    : CFontDescription(description), manager_(manager) {
    changedEvent_.Connect(changed_);
}

CSharedFont::~CSharedFont() { GiveBack(); }

void CSharedFont::GiveBack() const {
    if (borrowed_) manager_.ReleaseFont(*borrowed_);
    borrowed_.reset();
}

NativeHandle CSharedFont::GetNativeFont() const {
    if (!outdated_) return font_;
    GiveBack();
    font_ = manager_.AcquireFont(*this);
    // Setters may alter this description later, and the manager finds its entry by the old one.
    borrowed_ = std::make_unique<CFontDescription>(*this);
    outdated_ = false;
    return font_;
}

CSharedFont& GetDefaultFont() {
    // The temporary CFont takes over the system's handle, reads its description and releases it.
    // The manager is constructed first and so destroyed last, which lets the font's destructor
    // still give back what it borrowed.
    static CSharedFont font(GetFontManager(), CFont(GetSystemUIFontHandle()));
    return font;
}

IFont& GetDefaultFontInterface() { return GetDefaultFont(); }

NativeHandle GetSystemUIFontHandle() { return SystemFont::CreateUIFont(); }

} // namespace Brisk::Graphics
