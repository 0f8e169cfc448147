#pragma once

#include "gui/graphics/Font.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/WindowsApi.h"

#include <memory>
#include <utility>

namespace Brisk::GUI::Private {

// A font that somebody chose for a control of the system. Kept here, for the control only borrows it.
class CControlFont {
public:
    void Set(const Graphics::IFont& font, HWND control) {
        // The old one goes when the control has the new one.
        const auto old = std::exchange(font_, std::unique_ptr<Graphics::IFont>(font.Clone()));
        Apply(control);
    }
    // To a control that was just made. Without a choice it keeps the system's.
    void Apply(HWND control) const {
        if (font_ && control)
            SendMessageA(control, WM_SETFONT, reinterpret_cast<WPARAM>(font_->GetNativeFont()), 0);
    }
    // Without a choice it describes what the control has from the system.
    const Graphics::IFont& Get(HWND control) {
        if (font_) return *font_;
        const LRESULT font = control ? SendMessageA(control, WM_GETFONT, 0, 0) : 0;
        if (!font) return Graphics::GetDefaultFontInterface();
        Graphics::SystemFont::GetDescription(reinterpret_cast<Graphics::NativeHandle>(font), systemFont_);
        return systemFont_;
    }

private:
    std::unique_ptr<Graphics::IFont> font_;
    Graphics::CFont systemFont_;
};

} // namespace Brisk::GUI::Private
