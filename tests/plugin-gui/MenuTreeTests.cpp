/*
 * Checks how skin files and presets on disk become the trees behind the menus. The List helpers
 * flatten a tree into path strings, so a test can compare names without walking folders itself.
 * For presets the numbers in those strings are parsed again and selected in the presets manager,
 * which ties the menu text to the program that is really reached.
 */
#include "plugin-gui/PresetTree.h"
#include "plugin-gui/SkinFiles.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <cstdio>

namespace Brisk::Audio::Plugin {
namespace {

using testing::UnorderedElementsAre;

// "folder:", and what is in it as "folder:item".
template <class Item>
void List(const Containers::IFolder<Item>& folder, const std::string& path, std::vector<std::string>& names) {
    // Folders come before the items beside them, at each level. The check of the last name below
    // relies on this.
    for (int i = 0; i < folder.GetFolders().GetCount(); ++i) {
        const std::string subPath = path + folder.GetFolders().GetAt(i).GetName() + ":";
        names.push_back(subPath);
        List(folder.GetFolders().GetAt(i), subPath, names);
    }
    for (int i = 0; i < folder.GetItems().GetCount(); ++i)
        names.push_back(path + folder.GetItems().GetAt(i).name);
}

template <class Item>
std::vector<std::string> List(const Containers::IFolder<Item>& folder) {
    std::vector<std::string> names;
    List(folder, "", names);
    return names;
}

TEST(SkinFiles, AFolderWithOneSkinStandsForIt) {
    const TemporaryFolder folder;
    for (const char* const file : {"green.xml", "CAPITALS.XML", "readme.txt", "one/main.xml", "one/knob.png",
                                   "two/a.xml", "two/b.xml", "two/deeper/c.xml", "none/deeper/d.xml"})
        TemporaryFolder::Write(folder.path / file, "");
    CSkinFolder all(""), top("");
    // The four are green.xml, one/main.xml, two/a.xml and two/b.xml. The upper-case extension, the
    // other file types and everything two folders down are left out, and a folder without a direct
    // skin does not appear.
    EXPECT_EQ(ScanSkinFolder(folder.path.string(), all, true), 4);
    EXPECT_THAT(List(all), UnorderedElementsAre("Green", "One", "Two:", "Two:A", "Two:B"));
    // "One" bears the name of its folder, but its path must still lead to the file inside.
    for (int i = 0; i < all.GetItems().GetCount(); ++i)
        EXPECT_TRUE(std::filesystem::exists(all.GetItems().GetAt(i).path));
    EXPECT_EQ(ScanSkinFolder(folder.path.string(), top, false), 1);
    EXPECT_THAT(List(top), UnorderedElementsAre("Green"));
    // The tree already holds "Green" here, so the result counts what this call finds, not what the
    // tree contains.
    EXPECT_EQ(ScanSkinFolder((folder.path / "missing").string(), top, true), 0);
}

// What a menu shows as bank and program is what a controller sends to get the preset.
TEST(PresetTree, NumbersArePrograms) {
    const TemporaryFolder folder;
    const auto write = [&](const std::string& name) {
        const std::string text = "<Preset version='4' progName='" +
                                 std::filesystem::path(name).stem().string() +
                                 "'><inputParams count='1' p0='0'/></Preset>";
        TemporaryFolder::Write(folder.path / name, text);
    };
    for (const char* const name :
         {"factory/f/1.preset", "factory/2.preset", "user/A/B/x.preset", "user/A/C/v.preset",
          "user/A/y.preset", "user/D/z.preset", "user/free.preset"})
        write(name);
    // 130 presets are two more than the 128 programs of a bank. Starting at 1000 gives all names
    // the same length, so they sort by text as by number.
    for (int i = 0; i < 130; ++i)
        write("user/E/" + std::to_string(1000 + i) + ".preset");
    std::filesystem::create_directories(folder.path / "user/Empty");
    CTestSettings settings((folder.path / "factory/").string(), (folder.path / "user/").string());
    CTestWrapper host(new DSP::CMeterFilter, settings);
    CPresetsManager& presets = host.plugin.GetPresetsManager();

    CPresetTree tree("");
    AddFactoryPresets(presets.GetFactoryPresetsFolder(), presets.GetFactoryPresets(), CProgramNumbers(0),
                      tree);
    AddUserPresets(presets.GetUserPresetsFolder(), presets.GetUserPresets(), CProgramNumbers(1), tree);
    const std::vector<std::string> names = List(tree);
    // Folder B shares bank 1 with its parent A. Its x and the v of C take programs 0 and 1, so y
    // in A itself becomes 2. D, E and Empty use banks 2 to 4, which leaves 5 for the loose preset.
    EXPECT_THAT(names, testing::IsSupersetOf({"000 - Factory Presets:", "001 - A:001 - B:",
                                              "001 - A:001/002 - y", "004 - Empty:", "005/000 - free"}));
    int numbered = 0;
    for (const std::string& name : names) {
        int bank = 0, program = 0;
        char preset[50];
        const std::string item = name.substr(name.rfind(':') + 1);
        // A folder ends in a colon and leaves nothing to parse, and presets without a number fail
        // the pattern too. %d reads "010" as ten, and the width of 49 leaves room for the
        // terminating null.
        if (std::sscanf(item.c_str(), "%d/%d - %49s", &bank, &program, preset) != 3) continue;
        ++numbered;
        presets.SelectProgram(bank, program);
        EXPECT_STREQ(std::unique_ptr<char[]>(presets.GetCurrentPresetName()).get(), preset) << name;
    }
    // Seven are the two factory presets, three below A, one in D and the loose one. E adds 128, as
    // its last two get no number.
    EXPECT_EQ(numbered, 7 + 128);
    EXPECT_EQ(names.back(), "005/000 - free");

    CPresetTree plain("");
    AddUserPresets(presets.GetUserPresetsFolder(), presets.GetUserPresets(), CProgramNumbers(), plain);
    // Without numbers the presets past the 128th are still listed: 1129 is the last of the 130.
    EXPECT_THAT(List(plain), testing::IsSupersetOf({"A:", "A:B:x", "A:y", "free", "E:1129"}));
}

} // namespace
} // namespace Brisk::Audio::Plugin
