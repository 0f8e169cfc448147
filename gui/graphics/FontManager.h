#pragma once

#include "gui/graphics/Font.h"

#include <memory>
#include <unordered_map>

namespace Brisk::Graphics {

// Makes one font of the system for each description in use and counts its users.
class CFontManager {
public:
    CFontManager() = default;
    virtual ~CFontManager() = default;
    CFontManager(const CFontManager&) = delete;
    CFontManager& operator=(const CFontManager&) = delete;

    // Each font acquired is released under the same description.
    virtual NativeHandle AcquireFont(const IFontDescription& description);
    virtual void ReleaseFont(const IFontDescription& description);

    // Makes the fonts of a file available to this process, and takes them back. False when that fails, as it
    // always does on macOS.
    bool AddFontFile(const char* path);
    void RemoveFontFile(const char* path);

private:
    struct CHash {
        size_t operator()(const CFontDescription& description) const;
    };
    struct CEntry {
        std::shared_ptr<void> font;
        int users = 0;
    };

    std::unordered_map<CFontDescription, CEntry, CHash> fonts_{16};
};

// The process's one manager.
CFontManager& GetFontManager();

} // namespace Brisk::Graphics
