#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Brisk::System {

// Decides which files a skin may name, for whatever use. Skins come from anywhere, and what they read they
// can send away. They get the folder that they lie in, the one around it, which they may share with other
// skins, and what is installed along with this module; not what links lead to. One thread at a time.
class CSkinFolders {
public:
    // The skin's own; without one it has none.
    explicit CSkinFolders(std::string folder = "") : folder_(std::move(folder)) {}

    const std::string& GetFolder() const { return folder_; }
    // Also for a file that is missing.
    bool MayRead(const char* path) const;
    // Whether it is the skin's alone, to change as well.
    bool IsOwn(const char* path) const;

private:
    struct CPlaces {
        // Behind all links.
        std::string own;
        // All programs keep the user's settings in there.
        bool isOwnShared;
        std::vector<std::string> others;
    };

    const CPlaces& GetPlaces() const;
    bool IsOwnFile(const std::string& file) const;

    std::string folder_;
    // Looked up when first needed.
    mutable std::optional<CPlaces> places_;
};

// The folder "<module> data" with what is installed along with a module: beside the module, or in the
// resources of the bundle whose program it is. No separator at the end.
std::string GetDataFolder(const std::string& modulePath);

} // namespace Brisk::System
