/*
 * Installs a copy of the VST module beside a small test skin and drives its editor while a song is
 * recorded and separated by a practice service. The skin keeps its state in the saved chunk, and
 * the tests read their progress from there. They hold a chosen request at the service and use that
 * moment to save or end the plug-in from another thread or to close the editor. Others end it
 * inside a host callback or open the editor while a loading thread is still alive.
 */
#include "tests/separation/action/Skin.h"
#include "tests/support/Gui.h"
#include "tests/support/Song.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <future>
#include <thread>

namespace {

// The finished module with its files beside it, on the screen of a host. A click on the skin starts a
// separation, and the state that this is in is saved. One beside that changes the mode.
class VSTModuleEditor : public testing::Test {
protected:
    // Called while module_ is initialized, so the user folders must be declared before it.
    static std::filesystem::path Install(const std::filesystem::path& folder) {
        const std::filesystem::path module = folder / "quell.module";
        std::filesystem::copy_file(VST_MODULE, module);
        std::string content = Morra::CTestSkin::Content;
        const std::string state = "<PARAM id=\"plugin_state\"";
        // Makes the skin's state part of the chunk, where WaitForState looks for it. The parameter
        // must occur in the content, or the position is meaningless.
        content.insert(content.find(state) + state.size(), " persistent=\"true\"");
        // The row is 45 + 25 + 20 = 90 wide and 40 high, the size the tests expect. A click at x
        // 10 hits the action button, one at x 60 the parameter button, which reaches from 45 to
        // 70.
        TemporaryFolder::Write(folder / "quell data/Skins/default.xml",
                               "<SKIN><ROW><INVISIBLE_ACTION_BUTTON action_id='run' width='45' height='40'/>"
                               "<INVISIBLE_PARAM_BUTTON param_id='dsp.input1' width='25' height='40'/>"
                               "<TEXT_EDIT_BOX string_id='global.userName' width='20' height='20'/></ROW>" +
                                   content + "</SKIN>");
        return module;
    }

    bool Open() const { return host_.Send(effEditOpen, 0, 0, gui_.GetHostView()) != 0; }
    void Click() { gui_.Click(gui_.GetParent(), {10, 10}); }
    bool WaitForState(int state) {
        // The closing quote belongs to the search, so that 1 does not match 10. The tests meet 1
        // after recording, 2 while separating and 4 once there is a vocal.
        const std::string text = "name=\"plugin_state\" value=\"" + std::to_string(state) + "\"";
        return gui_.RunUntil([&] {
            // Silent, stopped blocks keep the plug-in processing while the editor's events run.
            Render({std::vector<float>(512), std::vector<float>(512)}, false);
            return host_.GetChunk().find(text) != std::string::npos;
        });
    }
    void Record() {
        host_.Start(44100);
        Render(MakeSong(), true);
        // A failed ASSERT leaves only this helper. A caller that must not go on wraps it in
        // ASSERT_NO_FATAL_FAILURE.
        ASSERT_TRUE(WaitForState(1));
    }
    // From here on the thread of the editor is busy.
    void EndElsewhereDuring(const std::string& request) {
        ASSERT_TRUE(Open());
        Record();
        service_.setTroubles(R"([{"request": ")" + request + R"(", "delay": -1}])");
        Click();
        ASSERT_TRUE(gui_.RunUntil([&] { return service_.countRequests(request) > 0; }));
        // The thread that runs the editor's events waits in join, so the end must come about
        // without its help.
        std::thread([&] { host_.End(); }).join();
        // Cleared only after the end, so the held request is answered when the plug-in is already
        // gone.
        service_.setTroubles("[]");
    }
    // Sleeps between looks and runs no editor events, so the request has to come from elsewhere.
    // It returns at the first match, but a false answer takes the full time.
    bool IsAskedWithin(std::chrono::seconds time, const std::string& start) const {
        for (const auto end = std::chrono::steady_clock::now() + time; service_.countRequests(start) == 0;
             std::this_thread::sleep_for(std::chrono::milliseconds(10)))
            if (std::chrono::steady_clock::now() > end) return false;
        return true;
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
                      // Written before the host is built, so the plug-in finds the address from
                      // its start. The service is declared above and already has one.
                      user_.SetSetting("stellwerk", "quell", "ServerURL", service_.getAddress());
                      time_.sampleRate = 44100;
                      VstHost::Settings settings;
                      settings.time = &time_;
                      return settings;
                  }()};
};

TEST_F(VSTModuleEditor, SeparatesTheVocalOfASong) {
    ERect* size = nullptr;
    // Asked before the editor opens, so the size must be known without a window. The rectangle
    // stays the plug-in's.
    ASSERT_TRUE(host_.Send(effEditGetRect, 0, 0, &size));
    EXPECT_EQ(size->right, 90);
    EXPECT_EQ(size->bottom, 40);
    ASSERT_TRUE(Open());
    ASSERT_NO_FATAL_FAILURE(Record());

    // Holds the separation in state 2 for the save and the closing below.
    service_.setTroubles(R"([{"request": "GET separation", "delay": -1}])");
    // The host saves on whatever thread it likes, and the user closes the editor in the middle.
    Click();
    ASSERT_TRUE(WaitForState(2));
    std::string saved;
    // The editor's thread waits in join here as well, so saving must not depend on it.
    std::thread([&] { saved = host_.GetChunk(); }).join();
    EXPECT_NE(saved.find("plugin_state"), std::string::npos);
    host_.Send(effEditClose);
    service_.setTroubles("[]");
    // The separation goes on where it was.
    ASSERT_TRUE(Open());
    // Nothing to report yet, so the one request counted after state 4 belongs to the new vocal.
    EXPECT_TRUE(host_.TakeRequests(audioMasterUpdateDisplay).empty());
    EXPECT_TRUE(WaitForState(4));
    EXPECT_EQ(host_.TakeRequests(audioMasterUpdateDisplay).size(), 1u) << "there is a vocal to save";
    // Opening the editor again must not begin a second separation.
    EXPECT_EQ(service_.getSeparations().size(), 1u);
    // A state from the middle of a separation is loaded over a finished one.
    EXPECT_TRUE(host_.SetChunk(saved));
    gui_.Run();
    host_.Send(effEditClose);
}

TEST_F(VSTModuleEditor, AnEndedPlugInBeginsNoSeparation) {
    // The end comes while the plug-in still asks for parameters, before a separation exists.
    EndElsewhereDuring("GET inputencodedaudiofile/parameters");
    EXPECT_FALSE(IsAskedWithin(std::chrono::seconds(2), "GET separation"));
    // Lets events that were left waiting run now that the plug-in has ended.
    gui_.Run();
}

TEST_F(VSTModuleEditor, AnEndedPlugInHasTheServiceStop) {
    // Here the separation has already begun, so it takes a request to the service to stop it.
    EndElsewhereDuring("GET separation/#");
    EXPECT_TRUE(IsAskedWithin(std::chrono::seconds(30), "PUT separation"));
    gui_.Run();
}

TEST_F(VSTModuleEditor, TheHostMayEndThePlugInWhileItIsCalled) {
    for (const int32_t opcode : {audioMasterBeginEdit, audioMasterAutomate, audioMasterEndEdit})
        for (const bool isClosedBefore : {false, true}) {
            SCOPED_TRACE(testing::Message() << opcode << " " << isClosedBefore);
            // Each of the six cases needs its own host, since End leaves it without an effect.
            VstHost host(module_.FindEntryPoint());
            host.whenAsked = [&](int32_t asked) {
                // Catches a callback that comes after End, such as the end of an edit whose
                // beginning ended the plug-in.
                EXPECT_TRUE(host.GetEffect()) << "called after the end: " << asked;
                if (asked != opcode) return;
                if (isClosedBefore) host.Send(effEditClose);
                host.End();
            };
            ASSERT_TRUE(host.Send(effEditOpen, 0, 0, gui_.GetHostView()));
            gui_.Run();
            gui_.Click(gui_.GetParent(), {60, 10});
            gui_.Run();
            // Also shows that the awaited callback came, since nothing else ends this host.
            EXPECT_FALSE(host.GetEffect());
        }
}

TEST_F(VSTModuleEditor, ALoadingThreadMayAskForTheSize) {
    ERect* size = nullptr;
    std::promise<bool> hasSize;
    std::promise<void> end;
    // The thread asks once and then stays alive until the separation is over.
    std::thread loader([&] {
        hasSize.set_value(host_.Send(effEditGetRect, 0, 0, &size) != 0);
        end.get_future().wait();
    });
    // EXPECT rather than ASSERT: returning early would destroy a thread that can still be joined,
    // which terminates the process.
    EXPECT_TRUE(hasSize.get_future().get());
    EXPECT_TRUE(Open());
    Record();
    Click();
    EXPECT_TRUE(WaitForState(4));
    host_.Send(effEditClose);
    end.set_value();
    loader.join();
}

} // namespace
