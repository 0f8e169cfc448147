/*
 * Checks which files a skin may reach, given the folder it lies in. GetReach folds the two
 * questions IsOwn and MayRead into one answer, and a table pairs skin folders with files to
 * compare against it. The folders are real, so that dots and links can be followed, but the files
 * need not exist.
 */
#include "core/system/ModuleLocation.h"
#include "core/system/SkinFolders.h"
#include "core/system/SpecialFolders.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

using std::filesystem::path;

enum EReach { Nothing, Read, Own };

EReach GetReach(const path& skinFolder, const path& file) {
    const CSkinFolders folders(skinFolder.string());
    const std::string text = file.string();
    // An own file must be readable too; if it is not, Nothing comes back and the case fails.
    if (folders.IsOwn(text.c_str())) return folders.MayRead(text.c_str()) ? Own : Nothing;
    return folders.MayRead(text.c_str()) ? Read : Nothing;
}

TEST(SkinFolders, HoldWhatASkinMayRead) {
    const CUserFolders user;
    const TemporaryFolder temporary;
    const path skins = temporary.path / "skins", skin = skins / "mine";
    const path settings = GetUserAppDataFolder(), documents = GetUserDocumentsFolder();
    const path home = user.path;
    const path installed = GetDataFolder(CModuleLocation(nullptr).GetPath());
    for (const path& folder : {skin / "images", skins / "common", home / "desk",
                               documents / "Maker/Skins/mine", settings / "Maker/Skin"})
        std::filesystem::create_directories(folder);
    // What lies beside a skin can be read, but nothing higher up: from "skins/mine", "../common"
    // is Read and "../../other" is Nothing. Where the folder around the skin is the home, the
    // settings or a folder straight in them, the neighbours are closed as well.
    std::vector<std::tuple<path, path, EReach>> cases = {
        {skin, "images/knob.png", Own},
        {skin, "missing", Own},
        {skin, "../common/knob.png", Read},
        {skin, "../../other", Nothing},
        {skin, "../mine/../../other", Nothing},
        {skin, "/etc/fonts/fonts.conf", Nothing},
        {skin, installed / "Skins/knob.png", Read},
        {skin, settings / "accounts", Nothing},
        {skin, "", Own},
        {"", skin / "a", Nothing},
        {documents / "Maker/Skins/mine", "../common", Read},
        {documents / "Maker/Skins/mine", "../../../recent", Nothing},
        // Plug-ins may lie among the settings, but the folder around them is no longer theirs.
        {settings / "Maker/Skin", "part", Own},
        {settings / "Maker/Skin", "../accounts", Nothing},
        // Around these lies all that the user has.
        {home / "desk", "part", Own},
        {home / "desk", "../part", Nothing},
        {home, "part", Own},
        {home, ".login", Nothing},
        {home, settings / "Maker/accounts", Nothing},
        {home, documents / "recent", Nothing},
    };
    std::error_code error;
    std::filesystem::create_directory_symlink(settings, skin / "link", error);
    // Windows does not let everybody make links.
    if (!error) {
        // A skin opened through a link is judged by where it really lies, so its true neighbours
        // stay readable.
        std::filesystem::create_directory_symlink(skin, temporary.path / "away");
        // A link inside the skin does not make its target the skin's own.
        cases.push_back({skin, "link/accounts", Nothing});
        cases.push_back({temporary.path / "away", "part", Own});
        cases.push_back({temporary.path / "away", skins / "common", Read});
    }
    // Joining with an absolute file gives just that file, so such cases ignore the skin's folder.
    for (const auto& [folder, file, reach] : cases)
        EXPECT_EQ(GetReach(folder, folder / file), reach) << folder << " " << file;
}

} // namespace
} // namespace Brisk::System
