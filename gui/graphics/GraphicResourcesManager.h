#pragma once

#include "core/CharString.h"
#include "core/StringHash.h"

#include <memory>
#include <unordered_map>

namespace Brisk::Graphics {

class ISharedBitmap;
class ISharedImage;

// Decodes each image file of a skin once and hands out shares of it. Names are taken as they are written. The
// caller owns what the getters give; null means that there is no such picture. GUI thread only.
class CGraphicResourcesManager {
public:
    CGraphicResourcesManager();
    ~CGraphicResourcesManager();
    CGraphicResourcesManager(const CGraphicResourcesManager&) = delete;
    CGraphicResourcesManager& operator=(const CGraphicResourcesManager&) = delete;

    // A file that could not be read is not tried again before everything is cleared. `hasAlpha` may be null
    // here and below; it tells whether some pixel is not opaque.
    ISharedImage* GetImage(const char* path, bool* hasAlpha);
    // The grey levels of a second file become the image's alpha. Without a readable mask the image is as it
    // is.
    ISharedImage* GetImageWithMask(const char* path, const char* maskPath, bool* hasAlpha);
    // The grey levels of an image.
    ISharedBitmap* GetMaskBitmap(const char* path);
    // The alpha of an image as grey levels; null when it has none.
    ISharedBitmap* GetAlphaMaskBitmap(const char* path);

    // Drops what nobody else holds, or everything with all remembered failures.
    void Clear(bool all);

private:
    struct CImageEntry {
        std::unique_ptr<ISharedImage> image;
        bool hasAlpha = false;
    };
    template <class T>
    using TMap = std::unordered_map<Core::CCharString, T, CoreUtilities::CCharStringHash,
                                    CoreUtilities::CCharStringEquals>;

    static ISharedImage* ShareImage(const CImageEntry& entry, bool* hasAlpha);
    ISharedBitmap* GetMask(const char* path, const char* suffix,
                           ISharedBitmap* (*create)(const ISharedImage&, bool hasAlpha));

    TMap<std::unique_ptr<ISharedBitmap>> bitmaps_;
    TMap<CImageEntry> images_;
};

} // namespace Brisk::Graphics
