#pragma once

#include "gui/graphics/Font.h"
#include "platform/macos/gui/core/Fonts.h"

#include <memory>

namespace Brisk::GUI::Private {

// A font that somebody chose for a control of the system.
class CControlFont {
public:
    void Set(const Graphics::IFont& font, id control) {
        font_.reset(font.Clone());
        Apply(control);
    }
    // To a control that was just made. Without a choice it keeps the system's.
    void Apply(id control) const {
        if (font_ && control) Send(control, "setFont:", MakeNSFont(*font_).Get());
    }
    const Graphics::IFont& Get() const { return font_ ? *font_ : Graphics::GetDefaultFontInterface(); }

private:
    std::unique_ptr<Graphics::IFont> font_;
};

} // namespace Brisk::GUI::Private
