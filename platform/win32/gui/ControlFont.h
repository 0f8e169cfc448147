#pragma once

#include "gui/graphics/Font.h"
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

private:
    std::unique_ptr<Graphics::IFont> font_;
};

} // namespace Brisk::GUI::Private
