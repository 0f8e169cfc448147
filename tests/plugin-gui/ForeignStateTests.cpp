/*
 * Loads a state that names a skin file and a plug-in library lying beside it, and checks that each
 * is used only once it has been added to the list of chosen files. The fixture writes two skins
 * that differ in height and a copy of a test module, and MakeState turns a saved state into one
 * that points at them. The test hands this state to a new plug-in directly, as a preset file and
 * through the clipboard, each time with the editor closed and open. The chosen list grows from
 * round to round, so the order of the rounds matters.
 */
#include "audio/plugin/PresetsManager.h"
#include "core/serialization/ObjectClipboard.h"
#include "core/serialization/XmlDataObject.h"
#include "core/system/Clipboard.h"
#include "tests/hosting/vst/TestModule.h"
#include "tests/plugin-gui/EditorFixture.h"

namespace Brisk::Audio::Plugin {
namespace {

using Core::C2DSize;
using DataModel::Objects::ICaptureCustomProperty;
using PluginHost::IAudioPluginPropertyValue;

// Songs and presets go from hand to hand. One of these names a plug-in and a skin that lie beside it.
class ForeignState : public EditorTest {
protected:
    // Members are initialized before this body runs, so library_ already holds the target of the
    // copy.
    ForeignState() {
        // The height of the host button tells later which of the two skins is showing.
        WriteSlotSkin("Skins/default.xml", 20);
        WriteSlotSkin("planted.xml", 60);
        std::filesystem::copy_file(VSTHost::CTestModule("Chunk").GetPath(), library_);
    }

    void WriteSlotSkin(const std::string& file, int height) const {
        TemporaryFolder::Write(
            folder.path / file,
            "<SKIN><PROPERTY id='slot' persistent='true'/><STRING id='name'/>"
            "<ROW><INVISIBLE_ACTION_BUTTON action_id='host' width='50' height='" +
                std::to_string(height) +
                "'/><INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/></ROW>"
                "<ACTION id='host' type='load_plugin_action' plugin_property_id='slot' "
                "plugin_name_string_id='name'/>"
                "<ACTION id='probe' type='probe' ids='slot name'/></SKIN>");
    }

    // The state as the sender's machine saves it.
    std::string MakeState() {
        // The probe finds the slot through the skin, so the editor has to be open before the slot
        // is filled.
        EXPECT_TRUE(Open());
        Serialization::CMemDataObject slot;
        // Everything from the last dot on is cut off, so the stored path ends in "Planted" without
        // an extension.
        slot.WriteString("path", library_.substr(0, library_.rfind('.')).c_str());
        VSTHost::CVSTPluginPropertyValue value;
        EXPECT_TRUE(value.DeSerialize(slot));
        probe.Find<ICaptureCustomProperty>("slot")->SetValue(value);
        gui.Run();
        plugin->editor->Close();
        Serialization::CXmlDataObject state("Preset", 0);
        EXPECT_TRUE(plugin->host.plugin.SaveState(state));
        char* printed = nullptr;
        EXPECT_TRUE(state.SaveToText(printed));
        // The unique_ptr takes over the printed buffer and frees it at the end of this statement,
        // after the string has copied it.
        std::string text = std::unique_ptr<char[]>(printed).get();
        const std::string global = R"(useDefault="1")";
        // This check does not stop the function. If the marker were absent, replace would throw
        // std::out_of_range, as npos lies past the end of the text.
        EXPECT_NE(text.find(global), std::string::npos);
        return text.replace(text.find(global), global.size(),
                            R"(useDefault="0" skinFile=")" + (folder.path / "planted.xml").string() + '"');
    }
    bool HasHostedPlugin() const {
        const auto* const slot = probe.Find<ICaptureCustomProperty>("slot");
        const auto* const value =
            slot ? Runtime::GetInterface<IAudioPluginPropertyValue>(slot->GetValue()) : nullptr;
        return value && value->GetPlugin();
    }
    void Renew() {
        // The old plug-in goes first. Assigning alone would build the new one while the old one
        // still used the same settings and probe.
        plugin.reset();
        plugin = std::make_unique<CPlugin>(settings, probe);
    }

    const std::string library_ =
        (folder.path / "Planted.").string() + VSTHost::CVSTPluginPropertyValue::GetVSTPluginExtension();
};

TEST_F(ForeignState, BringsNoLibraryAndNoSkin) {
    const std::string text = MakeState();
    const std::string preset = (folder.path / "planted.preset").string();
    TemporaryFolder::Write(preset, text);
    Serialization::CXmlDataObject state("Preset", 0);
    ASSERT_TRUE(state.LoadFromText(text.c_str()));
    const std::function<void()> ways[] = {
        [&] { plugin->host.plugin.LoadState(state); },
        [&] { plugin->host.plugin.GetPresetsManager().LoadPreset(preset.c_str()); },
        [&] {
            // 7 is the length of "<Preset", so the attributes of the root element are copied along
            // with its children and end up on the Data element.
            const size_t start = text.find("<Preset") + 7, end = text.rfind("</Preset>");
            const std::string copied =
                "<ClipboardData><Data" + text.substr(start, end - start) + "</Data></ClipboardData>";
            Core::CCharString format;
            System::MakeClipboardFormatName(nullptr, "Preset", format);
            System::IClipboard* const clipboard = System::CClipboard::GetSystemClipboard();
            clipboard->Clear();
            // The size includes the terminating null.
            clipboard->SetData(copied.c_str(), static_cast<int32_t>(copied.size()) + 1, format);
            EXPECT_TRUE(
                Serialization::CObjectClipboard(clipboard).Paste(plugin->host.plugin, nullptr, "Preset"));
        }};
    // Then the user chooses one after the other himself, and they come back in every later process.
    for (const std::string& chosen : {std::string(), (folder.path / "planted.xml").string(), library_}) {
        System::CChosenFiles((folder.path / "chosen.files").string()).Add(chosen.c_str());
        const bool hasSkin = !chosen.empty();
        // The library comes third, when the skin of the second round is already in the list. So
        // the last round expects both.
        const bool hasPlugin = chosen == library_;
        for (const auto& load : ways) {
            for (const bool isOpen : {false, true}) {
                SCOPED_TRACE(&load - ways);
                Renew();
                // Open is called only for the open case. For the closed one both sides are false
                // and the check passes.
                EXPECT_EQ(isOpen && Open(), isOpen);
                load();
                gui.Run();
                ASSERT_TRUE(Open());
                // The row is 50 + 1 wide, and its height is that of the host button: 60 in the
                // named skin, 20 in the default one.
                EXPECT_EQ(plugin->editor->GetSize(), C2DSize(51, hasSkin ? 60 : 20));
                EXPECT_EQ(HasHostedPlugin(), hasPlugin);
                EXPECT_EQ(GetText("name") == "Plug-In Missing!", hasSkin && !hasPlugin);
                // Nothing is lost for whoever has both.
                Serialization::CMemDataObject saved;
                // The skin file must be saved even in the round that refused to load it.
                plugin->editor->Serialize(saved);
                char* file = nullptr;
                ASSERT_TRUE(saved.ReadString("skinFile", file));
                EXPECT_EQ(std::filesystem::path(std::unique_ptr<char[]>(file).get()),
                          folder.path / "planted.xml");
            }
        }
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
