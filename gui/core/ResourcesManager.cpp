/*
 * Gives access to the shared resources and wraps cursor handles of the system in objects that the
 * caller owns.
 */
#include "gui/core/ResourcesManager.h"

#include "gui/core/Cursor.h"
#include "gui/core/GUIUtils.h"
#include "gui/graphics/FontManager.h"

namespace Brisk::GUI {

namespace {

// A null handle gives no object, so callers need to test just the pointer.
CCursor* WrapCursor(NativeHandle cursor) { return cursor ? new CCursor(cursor) : nullptr; }

} // namespace

CResourcesManager& CResourcesManager::GetInstance() {
    // Made at the first call and kept until the process ends its statics.
    static CResourcesManager instance;
    return instance;
}

Graphics::CFontManager& CResourcesManager::GetFontManager() { return Graphics::GetFontManager(); }

CCursor* CResourcesManager::CreateCursorFromFile(const char* fileName) {
    return WrapCursor(GUIUtils::LoadCursorFromFile(fileName));
}

CCursor* CResourcesManager::CreateSystemCursor(int kind) { return WrapCursor(GUIUtils::GetSystemCursor(kind)); }

} // namespace Brisk::GUI
