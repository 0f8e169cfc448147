#include "tests/hosting/vst/TestModule.h"
#include "tests/plugin-gui/EditorFixture.h"

namespace Brisk::Audio::Plugin {
namespace {

using DataModel::Objects::ICaptureCustomProperty;

// Skins host other plug-ins, and show those without an editor with a skin, too.
TEST_F(EditorTest, ASkinIsTheEditorOfAHostedPlugin) {
    const std::string generic = (folder.path / "generic.xml").string();
    TemporaryFolder::Write(generic, "<SKIN><INVISIBLE_PARAM_BUTTON positions_count='2' param_id='dsp.input0' "
                                    "width='177' height='133'/></SKIN>");
    TemporaryFolder::Write(folder.path / "Skins/default.xml",
                           "<SKIN><PROPERTY id='slot' persistent='true'/><PARAM id='show' type='boolean'/>"
                           "<ROW><INVISIBLE_ACTION_BUTTON action_id='host' width='20' height='20'/>"
                           "<INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/></ROW>"
                           "<ACTION id='host' type='load_plugin_action' plugin_property_id='slot' "
                           "plugin_show_editor_param_id='show' generic_editor_skin_path='" +
                               generic + "'/><ACTION id='probe' type='probe' ids='slot show'/></SKIN>");
    ASSERT_TRUE(Open());
    const auto find = [&] { return probe.Find<ICaptureCustomProperty>("slot"); };
    ASSERT_TRUE(find());
    const VSTHost::CTestModule module("Chunk");
    VSTHost::CVSTPluginPropertyValue value;
    value.SetAudioInitConfig({44100, 512});
    ASSERT_TRUE(value.LoadPlugin(module.GetPath(), 0));
    find()->SetValue(value);

    const auto show = [&] {
        // "Center Editor".
        gui.ChooseFromMenu(5);
        Click(10, 10);
        return gui.GetActiveWindow();
    };
    GUI::IWindow* const editor = show();
    ASSERT_TRUE(editor);
    EXPECT_EQ(editor->GetClientSize(), Core::C2DSize(177, 133));
    // What the user changes there is a change of this plug-in.
    int changes = 0;
    System::CCall changed([&] { ++changes; });
    plugin->editor->GetStateChangedEvent().Connect(changed);
    gui.Click(*editor->GetContentWidget(), {10, 10});
    EXPECT_TRUE(gui.RunUntil([&] { return changes > 0; }));
    plugin->editor->GetStateChangedEvent().DisconnectAll(&changed);

    // The plug-in comes back with the skin, and both go together.
    plugin->editor->Close();
    EXPECT_FALSE(gui.GetActiveWindow());
    ASSERT_TRUE(Open());
    EXPECT_TRUE(show());
    plugin.reset();
}

} // namespace
} // namespace Brisk::Audio::Plugin
