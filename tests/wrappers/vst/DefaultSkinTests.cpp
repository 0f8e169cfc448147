#include "tests/support/Gui.h"
#include "tests/support/Song.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr int32_t Gain = 2;
constexpr CGui::Point GainKnob{261, 104};
constexpr CGui::Point SeparateButton{60, 306};
constexpr CGui::Point AccountName{300, 210};
constexpr CGui::Point AccountKey{300, 242};

// The module as it was built, with the files that come with it.
TEST(VSTDefaultSkin, IsReadyToUse) {
    const CUserFolders user;
    const PracticeService service;
    user.SetSetting("stellwerk", "quell", "ServerURL", service.getAddress());
    CGui gui({480, 480});
    const VstModule module(VST_MODULE);
    VstTimeInfo time{};
    time.sampleRate = 44100;
    time.flags = kVstTransportChanged | kVstTransportPlaying;
    VstHost::Settings settings;
    settings.time = &time;
    VstHost host(module.FindEntryPoint(), settings);

    // Whatever the skin's parser has to say comes as a dialog.
    bool hasReport = false;
    gui.WhenDialogOpens([&] {
        hasReport = true;
        gui.PressKey(Brisk::GUI::EKeyCode::Return);
    });
    ASSERT_TRUE(host.Send(effEditOpen, 0, 0, gui.GetHostView()));
    gui.Run();
    ASSERT_FALSE(hasReport);

    ASSERT_EQ(host.GetText(effGetParamName, Gain), "Gain");
    EXPECT_EQ(host.GetParameter(Gain), 0.5f);
    gui.Press(gui.GetParent(), GainKnob);
    gui.Drag(gui.GetParent(), {GainKnob.x, GainKnob.y - 50});
    gui.Release(gui.GetParent(), {GainKnob.x, GainKnob.y - 50});
    EXPECT_TRUE(gui.RunUntil([&] { return host.GetParameter(Gain) == 0.75f; })) << host.GetParameter(Gain);

    // Without a recording there is nothing to separate.
    gui.Click(gui.GetParent(), SeparateButton);
    host.Start(44100);
    const std::vector<float> song = Song(11025).mix();
    VstHost::Audio audio(2);
    for (size_t i = 0; i < song.size(); ++i)
        audio[i % 2].push_back(song[i]);
    host.Render(audio, 512);
    time.flags = kVstTransportChanged;
    const VstHost::Audio silence(2, std::vector<float>(512));
    EXPECT_TRUE(gui.RunUntil([&] {
        host.Render(silence, 512);
        return host.GetParameter(1) == 0;
    })) << "the recording has ended";
    EXPECT_TRUE(service.getLog().empty());
    gui.Click(gui.GetParent(), SeparateButton);
    // The service does not know the user, so the skin asks for the account.
    EXPECT_TRUE(gui.RunUntil([&] { return !service.getLog().empty(); }));
    gui.RunUntil([&] { return gui.GetPixel(gui.GetParent(), AccountName).red < 0x20; });
    for (const auto& [place, text] : {std::pair(AccountName, "me"), {AccountKey, PracticeService::Key}}) {
        gui.Click(gui.GetParent(), place);
        gui.Type(text);
        gui.PressKey(Brisk::GUI::EKeyCode::Return);
    }
    gui.Click(gui.GetParent(), SeparateButton);
    EXPECT_TRUE(gui.RunUntil([&] {
        const std::vector<std::string> log = service.getLog();
        return std::any_of(log.begin(), log.end(), [](const std::string& request) {
            return request.rfind("POST audiofile", 0) == 0;
        });
    })) << "the upload";
    EXPECT_EQ(host.GetChunk().find(PracticeService::Key), std::string::npos) << "the key is the user's";
    host.Send(effEditClose);
}

} // namespace
