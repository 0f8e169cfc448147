/*
 * Loads the built Audio Unit module through its entry point and checks it the way a host meets it:
 * parameter names, the place of the editor bundle, bypass, and state across a reload. Each host is
 * made from a module's entry point, so it is declared after the module and goes before it. The
 * fixture loads the module once for each test, while the reload test loads and unloads it in a
 * loop.
 */
#include "tests/support/UserFolders.h"
#include "tests/support/auhost/AuHost.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>

namespace {

constexpr UInt32 Bypass = 0;
constexpr UInt32 Gain = 2;

// The finished module as a host finds it.
class AUModule : public testing::Test {
protected:
    CUserFolders user_;
    AuModule module_{AU_MODULE};
};

// The channels differ in frequency and start (0 on the left, 1 on the right at frame 0), so
// swapped or mixed channels fail a comparison.
AuHost::Audio MakeSong(int frames) {
    AuHost::Audio song(2);
    for (int n = 0; n < frames; ++n) {
        song[0].push_back(std::sin(static_cast<float>(n) * 0.05f));
        song[1].push_back(std::cos(static_cast<float>(n) * 0.03f));
    }
    return song;
}

TEST_F(AUModule, IsTheProduct) {
    const AuHost host(module_.GetEntryPoint());
    ASSERT_TRUE(host.Get());
    std::vector<std::string> names;
    // The size is in bytes: four parameters give 16 / 4 = 4 turns. The index itself serves as the
    // parameter's ID.
    for (UInt32 i = 0; i < host.GetPropertySize(kAudioUnitProperty_ParameterList) / sizeof(UInt32); ++i)
        names.push_back(host.GetParameterName(i));
    EXPECT_THAT(names, testing::ElementsAre("Bypass", "Mode", "Gain", "Pan"));
    ComponentParameters version{};
    version.what = kComponentVersionSelect;
    EXPECT_EQ(module_.GetEntryPoint()(&version, nullptr), paramErr);
}

TEST_F(AUModule, NamesTheEditorInItsBundle) {
    // As the bundle of a plug-in is laid out.
    const std::filesystem::path contents = user_.path / "Quell.component" / "Contents";
    std::filesystem::create_directories(contents / "MacOS");
    std::filesystem::copy_file(AU_MODULE, contents / "MacOS" / "Quell");
    // The copy is loaded, not AU_MODULE, because the expected bundle path follows from where the
    // binary lies.
    const AuModule module((contents / "MacOS" / "Quell").string());
    const AuHost host(module.GetEntryPoint());
    AudioUnitCocoaViewInfo info{};
    ASSERT_EQ(host.GetProperty(kAudioUnitProperty_CocoaUI, info), 0);
    char text[1000] = "";
    CFURLGetFileSystemRepresentation(info.mCocoaAUViewBundleLocation, true, reinterpret_cast<UInt8*>(text),
                                     sizeof text);
    EXPECT_EQ(text, contents / "Resources" / "OrbitQuell3CocoaUI.bundle");
    CFStringGetCString(info.mCocoaAUViewClass[0], text, sizeof text, kCFStringEncodingUTF8);
    EXPECT_STREQ(text, "OrbitQuell3CocoaUI_ViewFactory");
    // The host owns the references it gets with this property, so it releases them.
    CFRelease(info.mCocoaAUViewBundleLocation);
    CFRelease(info.mCocoaAUViewClass[0]);
}

TEST_F(AUModule, BypassChangesNoSample) {
    AuHost host(module_.GetEntryPoint());
    host.SetParameter(Bypass, 1);
    ASSERT_EQ(host.Start(), 0);
    const AuHost::Audio song = MakeSong(5000);
    // The comparison is exact. 5000 frames are nine blocks of 512 and 392 more, so the song does
    // not end on a block boundary.
    EXPECT_EQ(host.Render(song, 512), song);
}

// As when a host opens a song again, and with two instances in it.
TEST(AUModuleReload, KeepsTheState) {
    const CUserFolders user;
    // Lives outside the loop, so the state outlasts the module that wrote it.
    AuHost::PropertyList state;
    for (int load = 0; load < 2; ++load) {
        const AuModule module(AU_MODULE);
        const AuHost first(module.GetEntryPoint());
        const AuHost second(module.GetEntryPoint());
        // Empty in the first turn, which only saves. In the second turn one instance takes the
        // state and the other must keep its own gain.
        if (state) {
            EXPECT_EQ(second.SetState(state), 0);
            EXPECT_EQ(second.GetParameter(Gain), 0.3f);
            EXPECT_NE(first.GetParameter(Gain), 0.3f);
        }
        first.SetParameter(Gain, 0.3f);
        state = first.GetState();
    }
}

} // namespace
