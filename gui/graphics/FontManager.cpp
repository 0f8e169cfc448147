/*
 * Shares system fonts between users with equal descriptions: the first AcquireFont makes the font,
 * further ones count up, and the last ReleaseFont erases the entry and with it the font.
 */
#include "gui/graphics/FontManager.h"

#include "core/StringHash.h"
#include "core/system/FilePath.h"
#include "gui/graphics/SystemGraphics.h"

namespace Brisk::Graphics {

size_t CFontManager::CHash::operator()(const CFontDescription& description) const {
    // Descriptions that differ in other attributes get the same hash and are told apart by
    // operator==.
    return CoreUtilities::HashText(description.GetFaceName());
}

NativeHandle CFontManager::AcquireFont(const IFontDescription& description) {
    const auto [position, isNew] = fonts_.try_emplace(CFontDescription(description));
    CEntry& entry = position->second;
    if (isNew) entry.font = {SystemFont::Create(description), SystemFont::Release};
    ++entry.users;
    return entry.font.get();
}

void CFontManager::ReleaseFont(const IFontDescription& description) {
    const auto position = fonts_.find(CFontDescription(description));
    // A description that is not in the map is ignored.
    if (position != fonts_.end() && --position->second.users == 0) fonts_.erase(position);
}

bool CFontManager::AddFontFile(const char* path) {
    return System::CFilePath::IsFile(path) && SystemFont::AddFile(path);
}

void CFontManager::RemoveFontFile(const char* path) {
    if (path) SystemFont::RemoveFile(path);
}

CFontManager& GetFontManager() {
    static CFontManager manager;
    return manager;
}

} // namespace Brisk::Graphics
