#pragma once

#include "gui/graphics/GraphicResourcesManager.h"

namespace Brisk::Graphics {
class CFontManager;
}

namespace Brisk::GUI {

class CCursor;

// What all skins of the process share: pictures, fonts, cursors. GUI thread only.
class CResourcesManager {
public:
    static CResourcesManager& GetInstance();

    Graphics::CGraphicResourcesManager& GetGraphicResourcesManager() { return graphics_; }
    Graphics::CFontManager& GetFontManager();

    // Drops what nobody else holds, as after a skin came or went, or everything.
    void Clear(bool all) { graphics_.Clear(all); }

    // The caller owns the cursor; null when the system has none.
    CCursor* CreateCursorFromFile(const char* fileName);
    // The kinds of GUIUtils::GetSystemCursor.
    CCursor* CreateSystemCursor(int kind);

private:
    CResourcesManager() = default;

    Graphics::CGraphicResourcesManager graphics_;
};

} // namespace Brisk::GUI
