#pragma once

#include "core/EventListener.h"
#include "core/Value.h"
#include "gui/graphics/2DGraphics.h"
#include "gui/graphics/Font.h"
#include "gui/graphics/RGBColor.h"
#include "gui/graphics/TextFormat.h"

#include <memory>

namespace Brisk::Graphics {

// Shows a text and follows its changes, which must arrive on the GUI thread. At first it has the default
// font, is black on black, and takes the size of its text.
class CTextDrawer : public C2DGraphicsBase {
public:
    // What happens to a line that is too long: it is cut, ends in "...", or is abbreviated.
    enum EFittingMode { None, Truncate, Ellipsis, Abbreviate };

    // The text must outlive the drawer.
    explicit CTextDrawer(const Core::TIConstValue<const char*>& text);

    // The drawer keeps a clone.
    void SetFont(const IFont& font);
    const IFont& GetFont() const { return *font_; }
    void SetTextFormat(const CTextFormat& format);
    const CTextFormat& GetTextFormat() const { return format_; }
    void SetTextColor(CRGBColor color) { SetAndInvalidate(textColor_, color); }
    CRGBColor GetTextColor() const { return textColor_; }
    void SetBackgroundColor(CRGBColor color) { SetAndInvalidate(backgroundColor_, color); }
    void SetTransparentBackground(bool transparent) { SetAndInvalidate(transparent_, transparent); }
    void SetFittingMode(int mode) { SetAndInvalidate(fittingMode_, mode); }
    // Whether width and height follow the text.
    void SetAutoSize(bool autoSize) { SetAutoSizeXY(autoSize, autoSize); }
    void SetAutoSizeXY(bool width, bool height);
    void UpdateAutoSize();

    // The size of the text laid out in a width, with 0 for no limit. The surface may be null.
    Core::C2DSize MeasureText(int width, IDrawSurface* surface) const;

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return transparent_; }

private:
    void OnTextChanged();
    Core::CCharString GetFittingText(const IDrawSurface& surface) const;

    const Core::TIConstValue<const char*>& text_;
    std::unique_ptr<IFont> font_;
    CTextFormat format_;
    CRGBColor textColor_;
    CRGBColor backgroundColor_;
    bool transparent_ = false;
    bool autoWidth_ = true;
    bool autoHeight_ = true;
    int fittingMode_ = None;
    Core::TEventListener<CTextDrawer> textListener_{this, &CTextDrawer::OnTextChanged,
                                                    &text_.GetValueChangedEvent()};
};

} // namespace Brisk::Graphics
