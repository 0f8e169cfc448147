#include "tests/separation/action/Skin.h"
#include "tests/support/Gui.h"
#include "tests/support/Song.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <thread>

namespace {

// The finished module with its files beside it, on the screen of a host. A click on the skin starts a
// separation, and the state that this is in is saved.
class VSTModuleEditor : public testing::Test {
protected:
    static std::filesystem::path Install(const std::filesystem::path& folder) {
        const std::filesystem::path module = folder / "quell.module";
        std::filesystem::copy_file(VST_MODULE, module);
        std::string content = Morra::CTestSkin::Content;
        const std::string state = "<PARAM id=\"plugin_state\"";
        content.insert(content.find(state) + state.size(), " persistent=\"true\"");
        TemporaryFolder::Write(folder / "quell data/Skins/default.xml",
                               "<SKIN><INVISIBLE_ACTION_BUTTON action_id='run' width='90' height='40'/>" +
                                   content + "</SKIN>");
        return module;
    }

    bool Open() const { return host_.Send(effEditOpen, 0, 0, gui_.GetHostView()) != 0; }
    void Click() { gui_.Click(gui_.GetParent(), {10, 10}); }
    bool WaitForState(int state) {
        const std::string text = "name=\"plugin_state\" value=\"" + std::to_string(state) + "\"";
        return gui_.RunUntil([&] {
            Render({std::vector<float>(512), std::vector<float>(512)}, false);
            return host_.GetChunk().find(text) != std::string::npos;
        });
    }
    static VstHost::Audio MakeSong() {
        const std::vector<float> samples = Song(11025).mix();
        VstHost::Audio song(2);
        for (size_t i = 0; i < samples.size(); ++i)
            song[i % 2].push_back(samples[i]);
        return song;
    }
    void Render(const VstHost::Audio& song, bool isPlaying) {
        time_.flags = kVstTransportChanged | (isPlaying ? kVstTransportPlaying : 0);
        host_.Render(song, 512);
    }

    const CUserFolders user_;
    CGui gui_;
    const PracticeService service_{"--mask full --warp none --polls 1"};
    const VstModule module_{Install(user_.path).string()};
    VstTimeInfo time_{};
    VstHost host_{module_.FindEntryPoint(), [this] {
                      user_.SetSetting("stellwerk", "quell", "ServerURL", service_.getAddress());
                      time_.sampleRate = 44100;
                      VstHost::Settings settings;
                      settings.time = &time_;
                      return settings;
                  }()};
};

TEST_F(VSTModuleEditor, SeparatesTheVocalOfASong) {
    ERect* size = nullptr;
    ASSERT_TRUE(host_.Send(effEditGetRect, 0, 0, &size));
    EXPECT_EQ(size->right, 90);
    EXPECT_EQ(size->bottom, 40);
    ASSERT_TRUE(Open());
    host_.Start(44100);
    Render(MakeSong(), true);
    ASSERT_TRUE(WaitForState(1));

    service_.setTroubles(R"([{"request": "GET separation", "delay": -1}])");
    // The host saves on whatever thread it likes, and the user closes the editor in the middle.
    Click();
    ASSERT_TRUE(WaitForState(2));
    std::string saved;
    std::thread([&] { saved = host_.GetChunk(); }).join();
    EXPECT_NE(saved.find("plugin_state"), std::string::npos);
    host_.Send(effEditClose);
    service_.setTroubles("[]");
    // The separation goes on where it was.
    ASSERT_TRUE(Open());
    EXPECT_TRUE(host_.TakeRequests(audioMasterUpdateDisplay).empty());
    EXPECT_TRUE(WaitForState(4));
    EXPECT_EQ(host_.TakeRequests(audioMasterUpdateDisplay).size(), 1u) << "there is a vocal to save";
    const std::vector<std::string> log = service_.getLog();
    EXPECT_EQ(
        std::count_if(log.begin(), log.end(),
                      [](const std::string& line) { return line.rfind("GET separation file_id", 0) == 0; }),
        1);
    EXPECT_TRUE(host_.SetChunk(saved));
    gui_.Run();
    host_.Send(effEditClose);
}

} // namespace
