#include "tests/support/UserFolders.h"

#include <windows.h>

namespace {

constexpr const char* Folders = "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders";

// This process's own registry, in the user's one.
std::string GetOwnKey() { return "Software\\Tests " + std::to_string(GetCurrentProcessId()); }

void Check(LSTATUS result, const char* what) {
    if (result != ERROR_SUCCESS) throw std::runtime_error(what + (": " + std::to_string(result)));
}

} // namespace

void CUserFolders::Redirect() {
    HKEY own;
    Check(RegCreateKeyExA(HKEY_CURRENT_USER, GetOwnKey().c_str(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr,
                          &own, nullptr),
          "no registry key");
    Check(RegOverridePredefKey(HKEY_CURRENT_USER, own), "no registry of one's own");
    RegCloseKey(own);
    const struct {
        const char* name;
        const char* folder;
    } folders[] = {{"AppData", "config"}, {"Personal", "data"}};
    for (const auto& [name, folder] : folders) {
        const std::string place = (path / folder).string();
        // Wine would make a missing one as a link to the user's own folder, which we then clear.
        std::filesystem::create_directories(place);
        Check(RegSetKeyValueA(HKEY_CURRENT_USER, Folders, name, REG_SZ, place.c_str(),
                              static_cast<DWORD>(place.size() + 1)),
              name);
    }
}

void CUserFolders::Restore() {
    RegOverridePredefKey(HKEY_CURRENT_USER, nullptr);
    RegDeleteTreeA(HKEY_CURRENT_USER, GetOwnKey().c_str());
}
