#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

// An empty home for one test. A test that starts itself again as a second process (a "threadsafe" death test)
// finds the same one there.
class CUserFolders {
public:
    CUserFolders() {
        const char* const inherited = std::getenv(Variable);
        ownsFolder_ = !inherited;
        std::string folder = (std::filesystem::temp_directory_path() / "user-XXXXXX").string();
        if (ownsFolder_ && !mkdtemp(folder.data())) throw std::runtime_error("no temporary folder");
        path = inherited ? inherited : folder;
        setenv(Variable, path.string().c_str(), 1);
        Redirect();
    }
    CUserFolders(const CUserFolders&) = delete;
    CUserFolders& operator=(const CUserFolders&) = delete;
    ~CUserFolders() {
        Restore();
        if (!ownsFolder_) return;
        unsetenv(Variable);
        std::filesystem::remove_all(path);
    }

    static std::string Read(const std::filesystem::path& file) {
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    // Makes the folders, too.
    static void Write(const std::filesystem::path& file, const std::string& text) {
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file, std::ios::binary) << text;
    }

    std::filesystem::path path;

private:
    // What programs remember goes to "config" in it, what the user made to "data".
    void Redirect();
    void Restore();

    static constexpr const char* Variable = "TEST_USER_FOLDER";

    bool ownsFolder_;
};
