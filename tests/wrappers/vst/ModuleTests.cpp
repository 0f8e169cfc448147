#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

constexpr int32_t Bypass = 0;
constexpr int32_t Gain = 2;

// The finished module as a host finds it.
class VSTModule : public testing::Test {
protected:
    VstEntryPoint GetEntryPoint() const { return module_.FindEntryPoint(); }

    CUserFolders user_;
    VstModule module_{VST_MODULE};
};

VstHost::Audio MakeSong(int32_t frames) {
    VstHost::Audio song(2);
    for (int32_t n = 0; n < frames; ++n) {
        song[0].push_back(std::sin(static_cast<float>(n) * 0.05f));
        song[1].push_back(std::cos(static_cast<float>(n) * 0.03f));
    }
    return song;
}

TEST_F(VSTModule, IsTheProduct) {
    VstHost host(GetEntryPoint());
    ASSERT_TRUE(host.GetEffect());
    EXPECT_EQ(host.GetEffect()->uniqueID, VstFourCC("QUL3"));
    EXPECT_EQ(host.Send(effGetVendorVersion), 3001);
    EXPECT_EQ(host.Send(effGetPlugCategory), kPlugCategUnknown);
    EXPECT_EQ(host.GetText(effGetEffectName), "Orbit Quell 3");
    EXPECT_EQ(host.GetText(effGetProductString), "Orbit Quell 3");
    EXPECT_EQ(host.GetText(effGetVendorString), "Stellwerk");
    std::vector<std::string> names;
    for (int32_t i = 0; i < host.GetEffect()->numParams; ++i)
        names.push_back(host.GetText(effGetParamName, i));
    EXPECT_THAT(names, testing::ElementsAre("Bypass", "Mode", "Gain", "Pan"));
}

TEST_F(VSTModule, HasASecondEntryPointForOldHosts) {
    EXPECT_TRUE(VstHost(module_.FindEntryPoint("main")).GetEffect());
}

TEST_F(VSTModule, BypassChangesNoSample) {
    const VstHost host(GetEntryPoint());
    host.SetParameter(Bypass, 1);
    host.Start();
    const VstHost::Audio song = MakeSong(5000);
    EXPECT_EQ(host.Render(song, 512), song);
}

TEST_F(VSTModule, TheStateMovesBetweenInstances) {
    const VstHost first(GetEntryPoint());
    const VstHost second(GetEntryPoint());
    for (int32_t i = 0; i < first.GetEffect()->numParams; ++i)
        first.SetParameter(i, 0.3f);
    const std::string chunk = first.GetChunk();
    EXPECT_NE(second.GetChunk(), chunk);
    EXPECT_TRUE(second.SetChunk(chunk));
    EXPECT_EQ(second.GetChunk(), chunk);

    second.SetParameter(Gain, 0.8f);
    const std::string before = second.GetChunk();
    for (const size_t length : {size_t{0}, size_t{1}, chunk.size() / 3, chunk.size() - 4})
        EXPECT_FALSE(second.SetChunk(chunk.substr(0, length))) << length;
    EXPECT_EQ(second.GetChunk(), before);
}

} // namespace
