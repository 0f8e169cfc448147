/*
 * Points the variables for user folders into the test's folder, writes settings there and brings
 * HOME back.
 */
#include "tests/support/UserFolders.h"

void CUserFolders::Redirect() {
    const struct {
        const char* name;
        const char* folder;
    } folders[] = {{"XDG_CONFIG_HOME", "config"}, {"XDG_DATA_HOME", "data"}};
    for (const auto& [name, folder] : folders) {
        std::filesystem::create_directories(path / folder);
        setenv(name, (path / folder).c_str(), 1);
    }
}

void CUserFolders::SetSetting(const std::string& maker, const std::string& product, const char* name,
                              const std::string& value) const {
    // Replaces the file: name "x" and value "1" leave just "x=1".
    Write(path / "config" / maker / (product + ".conf"), name + ("=" + value));
}

void CUserFolders::TakeAway() {
    for (const char* const name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        unsetenv(name);
}

// The XDG variables stay unset, and so does HOME if home_ is empty.
void CUserFolders::Restore() {
    TakeAway();
    if (!home_.empty()) setenv("HOME", home_.c_str(), 1);
}
