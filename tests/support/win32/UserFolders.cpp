/*
 * Gives a test process a registry and user folders of its own. Redirect puts a key named after the
 * process in place of HKEY_CURRENT_USER and points the shell folders into path. SetSetting and
 * TakeAway write through the same HKEY_CURRENT_USER, so they reach the user's real registry unless
 * Redirect came first. Restore ends this and deletes the key.
 */
#include "tests/support/UserFolders.h"

#include <windows.h>

#include <stdexcept>

namespace {

constexpr const char* Folders = "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders";

// This process's own registry, in the user's one.
std::string GetOwnKey() { return "Software\\Tests " + std::to_string(GetCurrentProcessId()); }

struct ShellFolder {
    const char* name;
    const char* folder;
};
constexpr ShellFolder ShellFolders[] = {{"AppData", "config"}, {"Personal", "data"}};

void Check(LSTATUS result, const char* what) {
    if (result != ERROR_SUCCESS) throw std::runtime_error(what + (": " + std::to_string(result)));
}

void SetText(const std::string& key, const char* name, const std::string& text) {
    // The size of a REG_SZ value includes the closing null, hence one more than the text.
    Check(RegSetKeyValueA(HKEY_CURRENT_USER, key.c_str(), name, REG_SZ, text.c_str(),
                          static_cast<DWORD>(text.size() + 1)),
          name);
}

} // namespace

void CUserFolders::Redirect() {
    HKEY own;
    Check(RegCreateKeyExA(HKEY_CURRENT_USER, GetOwnKey().c_str(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr,
                          &own, nullptr),
          "no registry key");
    Check(RegOverridePredefKey(HKEY_CURRENT_USER, own), "no registry of one's own");
    // The system holds its own reference to the key after the override.
    RegCloseKey(own);
    for (const auto& [name, folder] : ShellFolders) {
        // Wine would make a missing one as a link to the user's own folder.
        std::filesystem::create_directories(path / folder);
        SetText(Folders, name, (path / folder).string());
    }
}

void CUserFolders::SetSetting(const std::string& maker, const std::string& product, const char* name,
                              const std::string& value) const {
    SetText("SOFTWARE\\" + maker + "\\" + product, name, value);
}

void CUserFolders::TakeAway() {
    // No folder can be made inside of a file.
    Write(path / "file", "");
    for (const auto& [name, folder] : ShellFolders)
        SetText(Folders, name, (path / "file" / folder).string());
}

void CUserFolders::Restore() {
    // The override has to end first, since GetOwnKey is a path in the user's real registry and
    // would otherwise be looked up inside the key itself.
    RegOverridePredefKey(HKEY_CURRENT_USER, nullptr);
    RegDeleteTreeA(HKEY_CURRENT_USER, GetOwnKey().c_str());
}
