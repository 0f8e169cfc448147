/*
 * Loads the finished AAX module from disk as a host would and checks it from outside: what its
 * collection declares, how an instance treats sound and state, and how its GUI opens. An AaxModule
 * gives an AaxEffect, whose Create makes the parameters object; that object and one of the
 * effect's components make an AaxHost, through which the tests play, set parameters and exchange
 * chunks. The fixture holds one loaded module for its tests, while the GUI and reload tests load
 * their own, since they need a copied file or a second load.
 */
#include "tests/support/Gui.h"
#include "tests/support/UserFolders.h"
#include "tests/support/aaxhost/AaxHost.h"
#include "wrappers/aax/AAXPluginGUI.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>

namespace {

// Both the manufacturer ID expected of each component and the ID under which the state is fetched.
constexpr uint32_t StateChunk = AAX_FourCC("ORB!");

// The finished module as a host finds it.
class AAXModule : public testing::Test {
protected:
    // The channels differ in shape and pitch, so swapped or mixed channels would not compare
    // equal.
    AaxHost::Audio MakeSong(int frames) const {
        AaxHost::Audio song(2);
        for (int n = 0; n < frames; ++n) {
            song[0].push_back(std::sin(static_cast<float>(n) * 0.05f));
            song[1].push_back(std::cos(static_cast<float>(n) * 0.03f));
        }
        return song;
    }
    // An instance with stereo on both sides.
    static AaxHost MakeHost(const AaxModule& module, AaxHost::Time* time = nullptr) {
        const AaxEffect& effect = module.GetEffect();
        return {effect.Create<AAX_IEffectParameters>(AAX_CreateParameters), *effect.FindComponent(2, 2),
                time};
    }

    // Stands before module_, so the user folders are there before the module loads and go only
    // after it is unloaded.
    CUserFolders user_;
    AaxModule module_{AAX_MODULE};
};

TEST_F(AAXModule, IsTheProduct) {
    ASSERT_THAT(module_.collection.effects, testing::SizeIs(1));
    const AaxEffect& effect = module_.GetEffect();
    EXPECT_EQ(effect.identifier, "com.stellwerk." + std::filesystem::path(AAX_MODULE).filename().string());
    // The names get shorter, from 13 characters down to 12, 8 and 4.
    EXPECT_THAT(effect.names,
                testing::ElementsAre("Orbit Quell 3", "Orbit Quell 3", "Orbit Quell3", "OrbtQll3", "OtQ3"));
    EXPECT_EQ(effect.category, 0u);
    EXPECT_THAT(effect.properties, testing::IsEmpty());
    EXPECT_EQ(module_.collection.manufacturer, "Stellwerk");
    EXPECT_EQ(module_.collection.packageNames, effect.names);
    EXPECT_EQ(module_.collection.packageVersion, 1u);

    std::vector<AaxProperties> components;
    for (const AaxComponent* component : effect.components)
        components.push_back(component->properties);
    // The two components differ only in native ID and input format, and ElementsAre fixes their
    // order too.
    const auto expected = [](int32_t id, AAX_StemFormat input) {
        return AaxProperties{
            {AAX_ManufacturerID, StateChunk}, {AAX_ProductID, AAX_FourCC("QUL3")}, {AAX_NativeID, id},
            {AAX_InputStemFormat, input},     {AAX_OutputStemFormat, 0x00010002},  {AAX_Switch60, 1}};
    };
    EXPECT_THAT(components, testing::ElementsAre(expected(AAX_FourCC("0000"), 0x00000001),
                                                 expected(AAX_FourCC("0010"), 0x00010002)));

    const AaxHost host = MakeHost(module_);
    std::vector<std::string> parameters;
    for (int32_t i = 0; i < host.GetEffect().GetParameterCount(); ++i)
        parameters.emplace_back(host.GetEffect().GetParameter(i)->GetIdentifier());
    EXPECT_THAT(parameters, testing::ElementsAre("MasterBypassID", "Mode", "Gain", "Pan"));
}

TEST_F(AAXModule, BypassChangesNoSample) {
    AaxHost host = MakeHost(module_);
    host.SetParameter("MasterBypassID", 1);
    // 5000 is no multiple of 512: 392 frames remain after nine times 512. The comparison is exact,
    // so bypass may not even round a sample.
    const AaxHost::Audio song = MakeSong(5000);
    EXPECT_EQ(host.Render(song, 512), song);
}

// Installed beside its skin.
TEST(AAXModuleGUI, OpensInTheHostsView) {
    CGui screen;
    const CUserFolders user;
    const std::filesystem::path skins = user.path / "quell data" / "Skins";
    std::filesystem::create_directories(skins);
    // The button's 120 by 80 is the size the view must report below, which shows that this skin
    // was found.
    TemporaryFolder::Write(
        skins / "default.xml",
        "<SKIN><INVISIBLE_PARAM_BUTTON param_id='dsp.input1' width='120' height='80'/></SKIN>");
    const std::filesystem::path path = user.path / "quell.module";
    std::filesystem::copy_file(AAX_MODULE, path);

    const AaxModule module(path.string());
    const AaxEffect& effect = module.GetEffect();
    AaxHost host(effect.Create<AAX_IEffectParameters>(AAX_CreateParameters), *effect.FindComponent(2, 2));
    // The second round shows that closing leaves the same instance fit for another GUI.
    for (int opening = 0; opening < 2; ++opening) {
        host.OpenGUI(effect.Create<AAX_IEffectGUI>(AAX_CreateGUI), screen.GetHostView(),
                     BriskExt::AAXPlugin::NativeViewType);
        EXPECT_EQ(host.viewSize.vertical, 80);
        EXPECT_EQ(host.viewSize.horizontal, 120);
        screen.Run();
        host.CloseGUI();
        screen.Run();
    }
}

// As when a host opens a song again, and with two instances in it.
TEST(AAXModuleReload, KeepsTheState) {
    const CUserFolders user;
    std::vector<char> state;
    for (int load = 0; load < 2; ++load) {
        const AaxModule module(AAX_MODULE);
        const AaxEffect& effect = module.GetEffect();
        const auto make = [&] { return effect.Create<AAX_IEffectParameters>(AAX_CreateParameters); };
        const AaxHost first(make(), *effect.FindComponent(2, 2));
        const AaxHost second(make(), *effect.FindComponent(1, 2));
        // The first load has no state yet and only saves one. In the second, the state of a stereo
        // instance goes to one with a single input, and its neighbour must keep its own gain.
        if (!state.empty()) {
            second.SetChunk(state);
            EXPECT_NEAR(second.GetParameter("Gain"), 0.3, 1e-9);
            EXPECT_GT(std::abs(first.GetParameter("Gain") - 0.3), 0.01);
            EXPECT_TRUE(second.IsActive(state));
            EXPECT_FALSE(first.IsActive(state));
        }
        first.SetParameter("Gain", 0.3);
        state = first.GetChunk(StateChunk);
    }
}

} // namespace
