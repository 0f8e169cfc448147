/*
 * Saves and loads presets in songs that share a temporary folder, and checks which parts of a
 * song's state may change. CSong puts a filter into a test wrapper; the vocal goes through the
 * GUI's connections and the parameters through the host. In these tests a preset brings its gain,
 * brings a vocal only if it holds samples, and leaves the mode alone, while a state loaded by the
 * host replaces vocal and mode.
 */
#include "audio/plugin/PresetsManager.h"
#include "audio/plugin/StateDocument.h"
#include "separation/vocal/MorraFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::Plugin {
namespace {

// The host's parameters stand one above the filter's inputs, hence the 1. The handwritten preset
// below depends on this numbering, as its p2 has to arrive as the gain.
constexpr int32_t ModeParam = 1 + Morra::CMorraFilter::InputMode;
constexpr int32_t GainParam = 1 + Morra::CMorraFilter::InputGain;

// A song in a host. Its vocal has one sample; 0 stands for no vocal.
class CSong {
public:
    // Appending an empty path makes the folder end in a separator.
    explicit CSong(const std::filesystem::path& folder, float vocal = 0, double gain = 0)
        : settings_("", (folder / "").string()), host(MakeInfo(), new Morra::CMorraFilter, settings_) {
        if (vocal != 0) SetVocal({vocal});
        host.params.GetAt(GainParam).SetValue(gain);
    }

    // With one channel each sample is a frame. An empty list still sets an audio value, just one
    // without frames.
    void SetVocal(const Morra::CAudioDataPropertyValue::Samples& samples) {
        Morra::CAudioDataPropertyValue value;
        value.channelCount = 1;
        value.EditSamples() = samples;
        gui_->connections.inputCustomProperties->GetAt(0).SetValue(value);
    }
    // Gives 0 for a value that is not audio and for any frame count but one, so the vocals in
    // these tests are never 0 themselves.
    float GetVocal() const {
        const std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> value(
            gui_->connections.inputCustomProperties->GetAt(0).CreateValue());
        const auto* const audio = Morra::CAudioDataPropertyValue::Find(*value);
        return audio && audio->GetFrameCount() == 1 ? audio->GetSamples()->front() : 0;
    }
    double GetGain() const { return host.params.GetAt(GainParam).GetValue(); }
    void SetMode(Morra::CMorraFilter::EMode mode) { host.params.GetAt(ModeParam).SetValue(mode); }
    double GetMode() const { return host.params.GetAt(ModeParam).GetValue(); }

private:
    CAudioPluginCreationInfo MakeInfo() const {
        CAudioPluginCreationInfo info;
        info.gui = gui_;
        return info;
    }

    // Members are initialised in the order they are declared here. MakeInfo reads gui_ while the
    // host is being made, and presets refers into the host, so this order has to stay.
    CTestGUI* const gui_ = new CTestGUI;
    CTestSettings settings_;

public:
    CTestWrapper host;
    CPresetsManager& presets = host.plugin.GetPresetsManager();
};

// All of these are saved in the mode Record.
TEST(SongPresets, BringAVocalButTakeNoneAway) {
    const TemporaryFolder folder;
    const auto getPath = [&](const std::string& name) { return (folder.path / (name + ".preset")).string(); };
    // The leading digit is the preset's index in the loops below and its gain is that index plus
    // one, so the gain tells which preset was loaded.
    EXPECT_TRUE(CSong(folder.path, 0, 1).presets.SavePreset(getPath("0 none").c_str()));
    CSong emptied(folder.path, 0.5f, 2);
    emptied.SetVocal({});
    EXPECT_TRUE(emptied.presets.SavePreset(getPath("1 empty").c_str()));
    TemporaryFolder::Write(getPath("2 old"), "<Preset version='2'><inputParams count='4' p2='3'/></Preset>");
    EXPECT_TRUE(CSong(folder.path, 0.5f, 4).presets.SavePreset(getPath("3 other").c_str()));

    CSong song(folder.path);
    song.SetMode(Morra::CMorraFilter::ModePlay);
    ASSERT_EQ(song.presets.GetUserPresets().GetCount(), 4);
    // The first two ways go by the index in the list, the other two by the path of the file.
    const std::function<void(int)> ways[] = {
        [&](int i) { song.presets.GetUserPresets().GetAt(i).Load(); },
        [&](int i) { song.presets.SelectProgram(1, i); },
        [&](int i) {
            song.presets.LoadPreset(getPath(song.presets.GetUserPresets().GetAt(i).GetName()).c_str());
        },
        [&](int i) {
            CStateDocument copied;
            copied.LoadFile(getPath(song.presets.GetUserPresets().GetAt(i).GetName()).c_str());
            song.host.plugin.DeSerialize(copied);
        }};
    for (const auto& load : ways) {
        for (int i = 0; i < 4; ++i) {
            SCOPED_TRACE(testing::Message() << &load - ways << " " << i);
            // The preset at 3 leaves 0.5 behind, so the vocal is put back before each load.
            song.SetVocal({0.25f});
            load(i);
            EXPECT_EQ(song.GetGain(), i + 1);
            EXPECT_EQ(song.GetVocal(), i == 3 ? 0.5f : 0.25f);
            EXPECT_EQ(song.GetMode(), Morra::CMorraFilter::ModePlay);
        }
    }

    // What the host brings is another song.
    CStateDocument other;
    // The 0.5 from the last load and the mode Play both have to give way to a song without a vocal
    // in the mode Record.
    EXPECT_TRUE(CSong(folder.path).host.plugin.SaveState(other));
    song.host.plugin.LoadState(other);
    EXPECT_EQ(song.GetVocal(), 0);
    EXPECT_EQ(song.GetMode(), Morra::CMorraFilter::ModeRecord);
}

TEST(SongPresets, TheDefaultHasNeitherVocalNorMode) {
    const TemporaryFolder folder;
    const std::string file = (folder.path / "Default.preset").string();
    const std::function<void(CSong&)> ways[] = {[](CSong& song) { song.presets.SaveDefaultPreset(); },
                                                [&](CSong& song) { song.presets.SavePreset(file.c_str()); },
                                                // As it was saved before.
                                                [&](CSong& song) {
                                                    // A whole state contains the audio too. It is
                                                    // written without the presets manager, so the list
                                                    // is refreshed afterwards.
                                                    CStateDocument whole;
                                                    EXPECT_TRUE(song.host.plugin.SaveState(whole) &&
                                                                whole.SaveFile(file.c_str()));
                                                    song.presets.RefreshPresets();
                                                },
                                                [](CSong& song) { song.presets.DeleteDefaultPreset(); }};
    for (const auto& save : ways) {
        SCOPED_TRACE(&save - ways);
        // The loop variable refers into the array, so its address tells which way is running.
        const bool isWhole = &save == &ways[2];
        const bool isThere = &save != &ways[3];
        CSong song(folder.path, 0.25f, 3);
        song.SetMode(Morra::CMorraFilter::ModePlay);
        save(song);
        EXPECT_EQ(TemporaryFolder::Read(file).find("audioData") != std::string::npos, isWhole);
        // A new song in the same folder starts with the default preset: gain 3 where one exists, 0
        // after it was deleted. Even a file with a whole state must not bring its vocal or mode.
        CSong next(folder.path);
        next.host.Initialize(48000, 64, true);
        EXPECT_EQ(next.GetGain(), isThere ? 3 : 0);
        EXPECT_EQ(next.GetVocal(), 0);
        EXPECT_EQ(next.GetMode(), Morra::CMorraFilter::ModeRecord);
        // Loaded into the song that saved it, the default leaves vocal and mode as they are.
        song.presets.LoadDefaultPreset();
        EXPECT_EQ(song.GetVocal(), 0.25f);
        EXPECT_EQ(song.GetMode(), Morra::CMorraFilter::ModePlay);
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
