#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "gui/graphics/GraphicsHandle.h"

#include <memory>

namespace Brisk::Graphics {

class CFontManager;

// What a font is asked to look like. Setters notify a change only.
class IFontDescription {
public:
    virtual ~IFontDescription() = default;
    virtual void SetFaceName(const char* name) = 0;
    virtual const char* GetFaceName() const = 0;
    // Average width of a character in pixels; 0 keeps the proportions of the face.
    virtual void SetWidth(int width) = 0;
    virtual int GetWidth() const = 0;
    // Height of a character in pixels.
    virtual void SetHeight(int height) = 0;
    virtual int GetHeight() const = 0;
    // 0 default, 1 anti-aliased, 2 sub-pixel, 3 not anti-aliased.
    virtual void SetQuality(int quality) = 0;
    virtual int GetQuality() const = 0;
    // 400 normal, 700 bold.
    virtual void SetWeight(int weight) = 0;
    virtual int GetWeight() const = 0;
    virtual void SetItalic(bool italic) = 0;
    virtual bool GetItalic() const = 0;
    virtual void SetUnderline(bool underline) = 0;
    virtual bool GetUnderline() const = 0;
    virtual void SetStrikeOut(bool strikeOut) = 0;
    virtual bool GetStrikeOut() const = 0;
    // The angle of the text in degrees, counter-clockwise. One that is no finite number counts as 0.
    virtual void SetEscapement(float degrees) = 0;
    virtual float GetEscapement() const = 0;
};

// A description with the system's font made from it.
class IFont : public virtual IFontDescription {
public:
    // A new font with a copy of the description; the caller owns it.
    virtual IFont* Clone() const = 0;
    // Made or renewed when the description changed since; it stays the font's own. Null when the system has
    // none to offer.
    virtual NativeHandle GetNativeFont() const = 0;
};

class CFontDescription : public virtual IFontDescription {
public:
    CFontDescription() = default;
    explicit CFontDescription(const IFontDescription& source) { Copy(source); }
    // Listeners stay with the original.
    CFontDescription(const CFontDescription& source) : CFontDescription(AsInterface(source)) {}
    CFontDescription& operator=(const CFontDescription&) = delete;

    void SetFaceName(const char* name) override;
    const char* GetFaceName() const override { return faceName_; }
    void SetWidth(int width) override { Set(width_, width); }
    int GetWidth() const override { return width_; }
    void SetHeight(int height) override { Set(height_, height); }
    int GetHeight() const override { return height_; }
    void SetQuality(int quality) override { Set(quality_, quality); }
    int GetQuality() const override { return quality_; }
    void SetWeight(int weight) override { Set(weight_, weight); }
    int GetWeight() const override { return weight_; }
    void SetItalic(bool italic) override { Set(italic_, italic); }
    bool GetItalic() const override { return italic_; }
    void SetUnderline(bool underline) override { Set(underline_, underline); }
    bool GetUnderline() const override { return underline_; }
    void SetStrikeOut(bool strikeOut) override { Set(strikeOut_, strikeOut); }
    bool GetStrikeOut() const override { return strikeOut_; }
    void SetEscapement(float degrees) override;
    float GetEscapement() const override { return escapement_; }

    // Copies all attributes and notifies once, when any differs.
    virtual void Assign(const IFontDescription& source);

protected:
    mutable Core::CEventProvider changedEvent_;

private:
    static const IFontDescription& AsInterface(const CFontDescription& source) { return source; }
    void Copy(const IFontDescription& source);

    template <class T>
    void Set(T& attribute, T value) {
        if (attribute == value) return;
        attribute = value;
        changedEvent_.Notify();
    }

    Core::CCharString faceName_;
    int width_ = 0;
    int height_ = 0;
    int quality_ = 1;
    int weight_ = 400;
    bool italic_ = false;
    bool underline_ = false;
    bool strikeOut_ = false;
    float escapement_ = 0;
};

bool operator==(const IFontDescription& a, const IFontDescription& b);

// Has a font of the system for itself.
class CFont : public CFontDescription, public virtual IFont {
public:
    CFont() : CFont(NativeHandle()) {}
    explicit CFont(const IFontDescription& description);
    CFont(const CFont& source) : CFont(static_cast<const IFontDescription&>(source)) {}
    // Takes over the system's font and describes it; null gives the default description.
    explicit CFont(NativeHandle font);
    ~CFont() override;

    IFont* Clone() const override { return new CFont(*this); }
    NativeHandle GetNativeFont() const override;
    // As the constructor.
    void SetNativeFont(NativeHandle font);
    // Hands the font of the system, up to date, to the caller.
    NativeHandle DetachNativeFont();

private:
    void OnChanged() { outdated_ = true; }

    mutable std::unique_ptr<void, void (*)(NativeHandle)> font_;
    mutable bool outdated_ = true;
    Core::TCommand<CFont> changed_{this, &CFont::OnChanged};
};

// Borrows its font from a manager, so that equal descriptions share one font of the system. What skins and
// widgets use.
class CSharedFont : public CFontDescription, public virtual IFont {
public:
    explicit CSharedFont(CFontManager& manager);
    CSharedFont(CFontManager& manager, const IFontDescription& description);
    CSharedFont(const CSharedFont& source) : CSharedFont(source.manager_, source) {}
    ~CSharedFont() override;

    IFont* Clone() const override { return new CSharedFont(*this); }
    NativeHandle GetNativeFont() const override;

private:
    void OnChanged() { outdated_ = true; }
    void GiveBack() const;

    CFontManager& manager_;
    // Under which description the font was borrowed.
    mutable std::unique_ptr<CFontDescription> borrowed_;
    mutable NativeHandle font_ = nullptr;
    mutable bool outdated_ = true;
    Core::TCommand<CSharedFont> changed_{this, &CSharedFont::OnChanged};
};

// The process's default font: what the system writes its own controls in.
CSharedFont& GetDefaultFont();
IFont& GetDefaultFontInterface();

// The caller releases the font (SystemFont::Release).
NativeHandle GetSystemUIFontHandle();

} // namespace Brisk::Graphics
