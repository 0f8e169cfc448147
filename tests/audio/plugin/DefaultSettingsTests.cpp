/*
 * Tests where a plug-in keeps its files and how its default settings live on in the preferences
 * file. A CModule plays one process or loaded module: the setters and Bind change its settings in
 * memory, Save puts them into the file, and a CModule built later starts from what it finds there.
 * The tests pass nothing from one module to another except through the files under user_, so a
 * value seen in a new module must have been stored.
 */
#include "audio/plugin/AudioPluginConfig.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/PackageInfo.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

namespace fs = std::filesystem;
using DataModel::Objects::CParamInfo;
using Params = CoreUtilities::TDynamicCollection<CParamInfo, DataModel::Objects::IConstParamInfo,
                                                 IStaticSettings::IParamsInfo>;

// The settings as one process or plug-in module has them.
struct CModule {
    explicit CModule(int32_t inputs = 4, int32_t outputs = 2) : config(&package) {
        Params infos[2];
        infos[0].SetSize(inputs);
        infos[1].SetSize(outputs);
        for (Params& side : infos)
            for (CParamInfo& info : side.GetItems()) {
                // The range -1 to 2 differs from a plain 0 to 1, so a test can see that default
                // bindings take their limits from the parameter.
                info.SetMin(-1);
                info.SetMax(2);
            }
        config.Init(infos[0], infos[1]);
    }

    // Changes the binding of one input.
    void Bind(int32_t input, int32_t controller) {
        // The bindings are copied out, one is changed, and all are set again. A size of input + 1
        // is the least that has this index.
        CMIDIController midi(input + 1, 0);
        settings.GetInputCCSettings(midi.GetInputCCSettings());
        midi.GetInputCCSettings().GetAt(input).SetNumber(controller);
        settings.SetInputCCSettings(midi.GetInputCCSettings());
    }
    int32_t GetController(int32_t input) const {
        CMIDIController midi(input + 1, 0);
        settings.GetInputCCSettings(midi.GetInputCCSettings());
        return midi.GetInputCCSettings().GetAt(input).GetNumber();
    }
    std::string GetSkin() const {
        char* skin = nullptr;
        settings.GetSkinFile(skin);
        // GetSkinFile hands over an array that the caller must free. The unique_ptr lives until
        // the returned string has been built from it.
        return std::unique_ptr<char[]>(skin).get();
    }

    // The order of these members matters: config gets the address of package when it is built, and
    // settings refers to an object obtained from config.
    CPackageInfo package{"Stellwerk", "Orbit Quell 3"};
    TAudioPluginConfig<CAudioPluginDllFilePaths> config;
    IAudioPluginDefaultSettings& settings = config.GetDefaultSettings();
};

// With the separator of the system.
std::string Native(fs::path path) { return path.make_preferred().string(); }

class DefaultSettings : public testing::Test {
protected:
    // Made before the body of each test and destroyed after it, so it outlasts every module there.
    CUserFolders user_;
};
using DefaultSettingsThreads = DefaultSettings;

TEST(AudioPluginFilePaths, TheDataFolderLiesBesideTheModuleOrInItsBundle) {
    // The folder is named after the module without its extension. It moves to Resources only when
    // the module lies in Contents/MacOS, spelled exactly so: a MacOS folder elsewhere or a
    // lower-case macos counts as an ordinary place. An empty path stays empty.
    const struct {
        const char* module;
        const char* dataFolder;
    } cases[] = {{"/lib/Quell.so", "/lib/Quell data"},
                 {"/p/X.component/Contents/MacOS/Quell", "/p/X.component/Contents/Resources/Quell data"},
                 {"/p/Other/MacOS/Quell", "/p/Other/MacOS/Quell data"},
                 {"/p/Contents/macos/Quell", "/p/Contents/macos/Quell data"},
                 {"", ""}};
    for (const auto& [module, dataFolder] : cases)
        EXPECT_EQ(GetPluginDataFolderPath(Native(module)), Native(dataFolder));
}

TEST_F(DefaultSettings, FoldersAreMadeForTheCompanyAndTheProduct) {
    // Each part of the package's name makes one level of folders, and an empty company makes none.
    const std::string data = Native(user_.path / "data/");
    const struct {
        CPackageInfo package;
        std::string userData;
    } cases[] = {{CPackageInfo("Stellwerk", "Orbit Quell 3"), data + "Stellwerk/Orbit Quell 3/"},
                 {CPackageInfo("Stellwerk", "Orbit", "Demo"), data + "Stellwerk/Orbit/Demo/"},
                 {CPackageInfo("", "Orbit"), data + "Orbit/"}};
    for (const auto& [package, userData] : cases) {
        const CAudioPluginDllFilePaths paths(&package);
        EXPECT_EQ(paths.GetUserDataFolderPath(), Native(userData));
        EXPECT_EQ(paths.GetUserPresetsFolderPath(), Native(userData + "Presets/"));
        // The test creates none of these folders itself; using the paths object is enough to make
        // them exist.
        EXPECT_TRUE(fs::is_directory(paths.GetUserPresetsFolderPath()));
        EXPECT_TRUE(fs::is_directory(paths.GetUserSkinsFolderPath()));
        EXPECT_TRUE(fs::is_directory(paths.GetPrefsFolderPath()));
    }
    const fs::path preferences = user_.path / "config/Plover Audio/audio_plugin_tests/global.pref";
    // Preferences have a place even without a package.
    EXPECT_EQ(CAudioPluginDllFilePaths(nullptr).GetGlobalPrefsFilePath(), Native(preferences));
}

TEST_F(DefaultSettings, WithoutAPlaceThereAreNoPathsAndNothingIsMade) {
    const CPackageInfo nameless("Stellwerk", "");
    // A missing product name gives an empty string, not a null pointer.
    EXPECT_STREQ(CAudioPluginDllFilePaths(&nameless).GetUserPresetsFolderPath(), "");

    // Has to come before the module is built, which then finds no user folders.
    user_.TakeAway();
    CModule module;
    EXPECT_STREQ(module.config.GetDataPath().GetGlobalPrefsFilePath(), "");
    EXPECT_STREQ(module.config.GetDataPath().GetUserPresetsFolderPath(), "");
    module.settings.Save();
    // An empty folder joined with the file name would put the file into the working directory, so
    // that is where the test looks.
    EXPECT_FALSE(fs::exists("global.pref"));
}

TEST_F(DefaultSettings, EveryParameterStartsWithAControllerOfItsOwn) {
    // Up to 128 inputs share channel 0, with the index as number. With more, the channels count
    // from 1 and take 128 inputs each: of 129 inputs, index 128 gets channel 2, number 0. After
    // sixteen channels they start again, so index 2048 is back at channel 1.
    const struct {
        int32_t inputs, input, channel, number;
    } inputs[] = {
        {128, 0, 0, 0}, {128, 127, 0, 127}, {129, 127, 1, 127}, {129, 128, 2, 0}, {2049, 2048, 1, 0}};
    for (const auto& [count, index, channel, number] : inputs) {
        CModule module(count, 0);
        CMIDIController midi(count, 0);
        module.settings.ResetInputCCSettings(midi.GetInputCCSettings());
        const IMIDICCSetting& setting = midi.GetInputCCSettings().GetAt(index);
        EXPECT_EQ(setting.GetChannel(), channel) << count;
        EXPECT_EQ(setting.GetNumber(), number) << count;
        EXPECT_FALSE(setting.IsMIDIEnabled());
        EXPECT_TRUE(setting.IsAutomationEnabled());
        EXPECT_EQ(setting.GetMin(), -1);
        EXPECT_EQ(setting.GetMax(), 2);
    }

    CModule module(1, 128);
    CMIDIController midi(0, 128);
    module.settings.GetOutputCCSettings(midi.GetOutputCCSettings());
    // Outputs begin with number 1, so index + 1 is what gets divided by 128: index 126 gives 127
    // on channel 1, and index 127 gives 128, which is number 0 on channel 2. Channels count from 1
    // here even with 128 outputs.
    const int32_t outputs[][3] = {{0, 1, 1}, {126, 1, 127}, {127, 2, 0}};
    for (const auto& [index, channel, number] : outputs) {
        EXPECT_EQ(midi.GetOutputCCSettings().GetAt(index).GetChannel(), channel);
        EXPECT_EQ(midi.GetOutputCCSettings().GetAt(index).GetNumber(), number);
    }
}

TEST_F(DefaultSettings, OldAndDamagedFilesLeaveDefaults) {
    // The refresh rate is taken from version 3 on and the channel from version 4 on; otherwise 50
    // and -1 remain. The last text breaks off after a complete refresh rate, and even that is not
    // used.
    const struct {
        const char* text;
        double rate;
        int32_t channel;
    } cases[] = {{R"(<GlobalSettings version="4" outputRefreshRate="20" programChangeChannel="7"/>)", 20, 7},
                 {R"(<GlobalSettings version="3" outputRefreshRate="20" programChangeChannel="7"/>)", 20, -1},
                 {R"(<GlobalSettings version="2" outputRefreshRate="20" programChangeChannel="7"/>)", 50, -1},
                 {R"(<GlobalSettings version="4"/>)", 50, -1},
                 {R"(<GlobalSettings version="4" outputRefreshRate="20" progr)", 50, -1}};
    for (const auto& [text, rate, channel] : cases) {
        // A temporary module lends its package, so that paths names the same file as the module
        // built below.
        const CPackageInfo package = CModule().package;
        const CAudioPluginDllFilePaths paths(&package);
        CUserFolders::Write(paths.GetGlobalPrefsFilePath(), text);
        CModule module;
        EXPECT_EQ(module.settings.GetOutputRefreshRate(), rate) << text;
        EXPECT_EQ(module.settings.GetProgramChangeChannel(), channel) << text;
        // None of the texts has bindings or a skin, so these are defaults too: with four inputs,
        // input 3 has controller 3.
        EXPECT_EQ(module.GetController(3), 3);
        EXPECT_EQ(module.GetSkin(), paths.GetDefaultSkinFilePath());
    }
}

TEST_F(DefaultSettings, SkinsOfTheProductAreStoredByTheirPlaceInIt) {
    CModule module;
    const std::string file = module.config.GetDataPath().GetGlobalPrefsFilePath();
    const std::string own =
        Native(module.config.GetDataPath().GetSkinsFolderPath() + std::string("Dark/dark.xml"));
    // Made absolute because a system with drive letters adds one to such a path.
    const std::string other = Native(fs::absolute("/else/s.xml"));
    for (const auto& [skin, stored] :
         {std::pair(own, Native("Skins/Dark/dark.xml")), std::pair(other, other)}) {
        module.settings.SetSkinFile(skin.c_str());
        module.settings.Save();
        // A skin in the product's own folder is stored relative to it, any other with its full
        // path. The check below shows that a new module turns both back into full paths.
        EXPECT_NE(CUserFolders::Read(file).find("skinFile=\"" + stored + "\""), std::string::npos);
        EXPECT_EQ(CModule().GetSkin(), skin);
    }
}

TEST_F(DefaultSettings, OnlyANewRefreshRateIsAnnounced) {
    CModule module;
    int calls = 0;
    struct CCount : Core::ICommand {
        explicit CCount(int& target) : calls(target) {}
        void Execute() override { ++calls; }
        int& calls;
    } listener(calls);
    module.settings.GetOutputRefreshRateChangedEvent().Connect(&listener);
    // 50 is the default, the second 25 repeats the first, and NaN is refused although it compares
    // unequal to everything. That leaves one call.
    for (const double rate : {50.0, 25.0, 25.0, std::nan("")})
        module.settings.SetOutputRefreshRate(rate);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(module.settings.GetOutputRefreshRate(), 25);
}

TEST_F(DefaultSettings, TwoProcessesKeepEachOthersChanges) {
    // In this style the child process runs the test program anew up to the statement below,
    // instead of going on from a copy of this process.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    CModule first;
    // The child leaves by std::_Exit, which runs no destructors, so what it stores is stored by
    // Save.
    EXPECT_EXIT(
        {
            CModule second;
            second.Bind(1, 101);
            second.settings.SetOutputRefreshRate(20);
            second.settings.SetProgramChangeChannel(5);
            second.settings.Save();
            std::_Exit(0);
        },
        testing::ExitedWithCode(0), "");
    // This module was built before the child saved and knows none of its values. Its Save may
    // therefore write only its own changes, input 2 and channel 6, over what the file holds by
    // now. Both have set the channel, and the later save wins.
    first.Bind(2, 102);
    first.settings.SetProgramChangeChannel(6);
    first.settings.Save();

    const CModule third;
    EXPECT_EQ(third.GetController(1), 101);
    EXPECT_EQ(third.GetController(2), 102);
    EXPECT_EQ(third.settings.GetOutputRefreshRate(), 20);
    EXPECT_EQ(third.settings.GetProgramChangeChannel(), 6);
}

TEST_F(DefaultSettings, ALostFileIsWrittenWhole) {
    CModule module;
    module.Bind(1, 101);
    module.settings.Save();
    CUserFolders::Write(module.config.GetDataPath().GetGlobalPrefsFilePath(), "<Glob");
    // Input 1 was saved before and has not changed since. With the file unreadable, writing
    // changes alone would lose it, so Save has to write all that the module knows.
    module.Bind(2, 102);
    module.settings.Save();
    EXPECT_EQ(CModule().GetController(1), 101);
    EXPECT_EQ(CModule().GetController(2), 102);
}

TEST_F(DefaultSettings, AFailedSaveIsToldAndTriedAgain) {
    CModule module;
    const fs::path file = module.config.GetDataPath().GetGlobalPrefsFilePath();
    // A folder in the place of the file makes writing fail.
    fs::create_directory(file);
    module.Bind(1, 101);
    EXPECT_FALSE(module.settings.Save());
    fs::remove(file);
    // Nothing was set in between, so the failed Save must have kept its change as still to be
    // written.
    EXPECT_TRUE(module.settings.Save());
    EXPECT_EQ(CModule().GetController(1), 101);
}

TEST_F(DefaultSettingsThreads, SavesAtTheSameTimeLoseNothing) {
    constexpr int32_t Count = 8;
    std::vector<std::thread> threads;
    for (int32_t i = 0; i < Count; ++i)
        threads.emplace_back([i] {
            // Each thread has its own module and changes one binding. Others may save between its
            // start and its Save, so reading the file, merging and writing must exclude each other
            // across modules. Count is passed because the usual four inputs would not reach index
            // 7.
            CModule module(Count);
            module.Bind(i, 100 + i);
            module.settings.Save();
        });
    for (std::thread& thread : threads)
        thread.join();
    const CModule module(Count);
    for (int32_t i = 0; i < Count; ++i)
        EXPECT_EQ(module.GetController(i), 100 + i);
}

} // namespace
} // namespace Brisk::Audio::Plugin
