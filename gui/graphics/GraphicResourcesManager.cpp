/*
 * Caches decoded images and the masks derived from them, under keys built from the paths. GetImage
 * is the one place that loads a file; masked images and mask bitmaps start from what it returns
 * and are stored in turn, so a repeated request finds them ready. The maps keep one share of each
 * picture and callers get further ones, which is how Clear can tell what is still in use.
 */
#include "gui/graphics/GraphicResourcesManager.h"

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/Image.h"
#include "gui/graphics/ImageFile.h"
#include "gui/graphics/ImageMask.h"

namespace Brisk::Graphics {

namespace {

bool IsEmpty(const char* text) { return !text || !*text; }

template <class Map, class GetShare>
void DropUnused(Map& map, GetShare getShare) {
    for (auto entry = map.begin(); entry != map.end();) {
        const auto& share = getShare(entry->second);
        // A count of 1 is the map's own share. Entries without a picture are remembered failures
        // and stay.
        if (share && share->GetReferenceCount() == 1)
            entry = map.erase(entry);
        else
            ++entry;
    }
}

} // namespace

CGraphicResourcesManager::CGraphicResourcesManager() = default;
CGraphicResourcesManager::~CGraphicResourcesManager() = default;

ISharedImage* CGraphicResourcesManager::ShareImage(const CImageEntry& entry, bool* hasAlpha) {
    if (hasAlpha) *hasAlpha = entry.hasAlpha;
    return entry.image ? entry.image->Share() : nullptr;
}

ISharedImage* CGraphicResourcesManager::GetImage(const char* path, bool* hasAlpha) {
    if (hasAlpha) *hasAlpha = false;
    if (IsEmpty(path)) return nullptr;
    const auto [position, isNew] = images_.try_emplace(path);
    CImageEntry& entry = position->second;
    // A failed load leaves an entry with a null image; since it is no longer new next time, the
    // file is not read again.
    if (isNew) {
        const NativeHandle image = LoadImageFromFile(path, &entry.hasAlpha);
        if (image) entry.image = std::make_unique<CSharedImage>(image);
    }
    return ShareImage(entry, hasAlpha);
}

ISharedImage* CGraphicResourcesManager::GetImageWithMask(const char* path, const char* maskPath,
                                                         bool* hasAlpha) {
    // An empty path ends as null there, an empty mask path as the plain image.
    if (IsEmpty(path) || IsEmpty(maskPath)) return GetImage(path, hasAlpha);
    // For a.png and m.png the key is a.png<+>m.png, apart from the entry of the plain a.png.
    Core::CCharString key(path);
    key.Append("<+>");
    key.Append(maskPath);
    const auto known = images_.find(key);
    if (known != images_.end()) return ShareImage(known->second, hasAlpha);

    std::unique_ptr<ISharedImage> image(GetImage(path, hasAlpha));
    CImageEntry entry;
    // If the image itself is unreadable, the empty entry is stored under the combined key as a
    // failure.
    if (image) {
        const std::unique_ptr<const ISharedImage> mask(GetImage(maskPath, nullptr));
        // The mask may still come.
        if (!mask) return image.release();
        entry.image.reset(CombineImageWithMask(*image, *mask));
        // ShareImage reports this in place of the value GetImage gave for the plain image.
        entry.hasAlpha = true;
    }
    return ShareImage(images_.emplace(key, std::move(entry)).first->second, hasAlpha);
}

// The suffix keeps both kinds of mask apart in one map: a.png for grey levels, a.png:alpha for
// alpha. A null result is not stored, so create runs again at the next request if the image is
// there.
ISharedBitmap* CGraphicResourcesManager::GetMask(const char* path, const char* suffix,
                                                 ISharedBitmap* (*create)(const ISharedImage&,
                                                                          bool hasAlpha)) {
    if (IsEmpty(path)) return nullptr;
    Core::CCharString key(path);
    key.Append(suffix);
    const auto known = bitmaps_.find(key);
    if (known != bitmaps_.end()) return known->second->Share();

    bool hasAlpha;
    const std::unique_ptr<const ISharedImage> image(GetImage(path, &hasAlpha));
    std::unique_ptr<ISharedBitmap> bitmap(image ? create(*image, hasAlpha) : nullptr);
    return bitmap ? bitmaps_.emplace(key, std::move(bitmap)).first->second->Share() : nullptr;
}

ISharedBitmap* CGraphicResourcesManager::GetMaskBitmap(const char* path) {
    return GetMask(path, "", [](const ISharedImage& image, bool) { return CreateGreyBitmap(image); });
}

ISharedBitmap* CGraphicResourcesManager::GetAlphaMaskBitmap(const char* path) {
    return GetMask(path, ":alpha", [](const ISharedImage& image, bool hasAlpha) {
        // An opaque image has no mask, and the null goes through GetMask to the caller.
        return hasAlpha ? CreateAlphaMaskBitmap(image) : nullptr;
    });
}

void CGraphicResourcesManager::Clear(bool all) {
    if (all) {
        bitmaps_.clear();
        images_.clear();
        return;
    }
    DropUnused(
        bitmaps_, [](const auto& bitmap) -> const auto& { return bitmap; });
    DropUnused(
        images_, [](const CImageEntry& entry) -> const auto& { return entry.image; });
}

} // namespace Brisk::Graphics
