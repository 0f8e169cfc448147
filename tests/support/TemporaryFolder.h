#pragma once

#include <filesystem>
#include <string>

// A folder of a test's own, which goes with all that is in it, but never with what a link in it leads to.
class TemporaryFolder {
public:
    // Throws when there is no place for one. With `shared` it is that folder of another process, which also
    // removes it.
    explicit TemporaryFolder(const std::string& name = "test", const char* shared = nullptr);
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        if (isOwner_) Remove(path);
    }

    // Empty when there is no such file.
    static std::string Read(const std::filesystem::path& file);
    // Makes the folders, too.
    static void Write(const std::filesystem::path& file, const std::string& text);

    const std::filesystem::path path;

protected:
    const bool isOwner_;

private:
    static void Remove(const std::filesystem::path& folder);
};
