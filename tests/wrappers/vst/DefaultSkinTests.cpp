/*
 * Leads the built VST module with its own skin through one long session of a new user: recording,
 * account, a refused upload, a separation and a turn of the gain knob. Clicks go to fixed pixels,
 * and progress is read from parameters, from pixels and from the requests that a practice service
 * has logged. The steps build on each other, so their order matters.
 */
#include "tests/support/Gui.h"
#include "tests/support/Song.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

constexpr int32_t Mode = 1;
constexpr int32_t Gain = 2;
// Pixels in the editor's window. A skin with another layout needs new ones.
constexpr CGui::Point GainKnob{261, 104};
constexpr CGui::Point SeparateButton{60, 306};
constexpr CGui::Point AccountButton{245, 28};
constexpr CGui::Point AccountName{300, 223};
constexpr CGui::Point ProgressBar{450, 312};

// The module as it was built, with the files that come with it, in the hands of a new user. For a look at
// each step name a folder for the pictures:
//
//   QUELL_PICTURES=/tmp scripts/with-display build/debug/wrappers/vst/wrappers_vst_tests
//   --gtest_filter=VSTDefault*
class VSTDefaultSkin : public testing::Test {
protected:
    VSTDefaultSkin() {
        // The members are built before this body runs, so the address is set when the plug-in
        // already exists but before its editor opens.
        user_.SetSetting("stellwerk", "quell", "ServerURL", service_.getAddress());
        // The mix is interleaved: samples 0, 2, 4 go to the left channel and 1, 3, 5 to the right.
        const std::vector<float> samples = Song(11025).mix();
        for (size_t i = 0; i < samples.size(); ++i)
            song_[i % 2].push_back(samples[i]);
    }

    void Click(CGui::Point point) { gui_.Click(gui_.GetParent(), point); }
    void Play(bool isPlaying) {
        // Stopping also renders: 512 silent frames carry the changed transport to the plug-in.
        time_.flags = kVstTransportChanged | (isPlaying ? kVstTransportPlaying : 0);
        host_.Render(isPlaying ? song_ : VstHost::Audio(2, std::vector<float>(512)), 512);
    }
    void TakePicture(const std::string& name) {
        // Runs even when no folder is named, so the steps take the same course with and without
        // pictures.
        gui_.Run();
        const char* const folder = std::getenv("QUELL_PICTURES");
        if (folder) gui_.SavePicture(gui_.GetParent(), folder + ("/" + name + ".png"));
    }
    bool WaitForRequest(const std::string& start) {
        // Counts from the start of the log, so a request made before this call ends the wait at
        // once.
        return gui_.RunUntil([&] { return service_.countRequests(start) > 0; });
    }

    // The bar shows while the service works.
    bool WaitForBar(bool isShown) {
        // The red of the pixel while there is no bar. Any other red counts as a bar.
        constexpr int background = 0x24;
        return gui_.RunUntil(
            [&] { return (gui_.GetPixel(gui_.GetParent(), ProgressBar).red != background) == isShown; });
    }

    // Destroyed from the bottom up: the host goes before the time it points to, the module and the
    // window.
    const CUserFolders user_;
    const PracticeService service_{"--mask full --warp none --polls 1"};
    CGui gui_{{472, 362}};
    const VstModule module_{VST_MODULE};
    VstTimeInfo time_{};
    VstHost host_{module_.FindEntryPoint(), [this] {
                      time_.sampleRate = 44100;
                      VstHost::Settings settings;
                      settings.time = &time_;
                      return settings;
                  }()};
    VstHost::Audio song_ = VstHost::Audio(2);
};

TEST_F(VSTDefaultSkin, LeadsThroughASeparation) {
    // Whatever the skin's parser has to say comes as a dialog.
    bool hasReport = false;
    // Set before the editor opens, so that a dialog during opening is noted and closed with
    // Return.
    gui_.WhenDialogOpens([&] {
        hasReport = true;
        gui_.PressKey(Brisk::GUI::EKeyCode::Return);
    });
    ASSERT_TRUE(host_.Send(effEditOpen, 0, 0, gui_.GetHostView()));
    gui_.Run();
    ASSERT_FALSE(hasReport);
    TakePicture("1-first-start");

    // Without a recording there is nothing to separate.
    Click(SeparateButton);
    host_.Start(44100);
    Play(true);
    TakePicture("2-recording");
    // Each try renders one more stopped block before it reads Mode.
    EXPECT_TRUE(gui_.RunUntil([&] {
        Play(false);
        return host_.GetParameter(Mode) == 0;
    })) << "the recording has ended";
    // Also shows that the click before the recording sent nothing.
    EXPECT_TRUE(service_.getLog().empty());
    TakePicture("3-recorded");

    // The service does not know the user, so the skin asks for the account.
    Click(SeparateButton);
    // The log was empty until now, so a single request proves that this click reached the service.
    EXPECT_TRUE(WaitForRequest(""));
    // A dark pixel at the name field tells that the form is there. The result is not checked, so a
    // missing form shows only in later steps.
    gui_.RunUntil([&] { return gui_.GetPixel(gui_.GetParent(), AccountName).red < 0x20; });
    TakePicture("4-account-wanted");
    Click(AccountName);
    gui_.Type("me");
    gui_.PressKey(Brisk::GUI::EKeyCode::Tab);
    gui_.Type(PracticeService::Key);
    TakePicture("5-account-typed");
    gui_.PressKey(Brisk::GUI::EKeyCode::Return);
    TakePicture("6-account-after");

    // The upload is refused with a status of 402, after which the bar must be gone.
    service_.setTroubles(R"([{"request": "POST inputencodedaudiofile file", "status": 402}])");
    Click(AccountButton);
    Click(SeparateButton);
    EXPECT_TRUE(WaitForRequest("POST inputencodedaudiofile")) << "the upload";
    EXPECT_TRUE(WaitForBar(false));
    TakePicture("7-service-error");

    // This trouble stays until it is cleared below, which leaves time to see the bar before the
    // vocal arrives.
    service_.setTroubles(R"([{"request": "GET separation", "delay": -1}])");
    Click(SeparateButton);
    EXPECT_TRUE(WaitForRequest("GET separation"));
    EXPECT_TRUE(WaitForBar(true));
    TakePicture("8-separating");
    service_.setTroubles("[]");
    EXPECT_TRUE(WaitForBar(false)) << "the vocal is there";
    Play(true);
    ASSERT_EQ(host_.GetText(effGetParamName, Gain), "Gain");
    EXPECT_EQ(host_.GetParameter(Gain), 0.5f);
    gui_.Press(gui_.GetParent(), GainKnob);
    // Fifty pixels up, from y 104 to 54, take the gain from 0.5 to 0.75, or 0.005 for each pixel.
    gui_.Drag(gui_.GetParent(), {GainKnob.x, GainKnob.y - 50});
    gui_.Release(gui_.GetParent(), {GainKnob.x, GainKnob.y - 50});
    EXPECT_TRUE(gui_.RunUntil([&] { return host_.GetParameter(Gain) == 0.75f; })) << host_.GetParameter(Gain);
    TakePicture("9-playing");

    // A host stores the chunk in its song, and songs are passed on, so the typed key must not be
    // in it.
    EXPECT_EQ(host_.GetChunk().find(PracticeService::Key), std::string::npos) << "the key is the user's";
    host_.Send(effEditClose);
}

} // namespace
