/*
 * Puts a skin with two plug-in slots, 3 and 4, on the screen and gives tests short ways to drive
 * and read it. LoadSlots hands the surroundings to a new factory and then loads generated XML, and
 * the factory notes each slot that it makes under its action's id. The helpers then reach slots
 * through that map and other objects through their ids. A test that changes the surroundings
 * themselves does so before LoadSlots, because the factory gets a copy.
 */
#pragma once

#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/slot/PluginFormat.h"
#include "skin/model/ObjectLookup.h"
#include "tests/core/system/Fakes.h"
#include "tests/hosting/vst/TestModule.h"
#include "tests/skin/ui/SkinFixture.h"

#include <map>

namespace Brisk::Audio::PluginHost {

using DataModel::Objects::ICaptureCustomProperty;
using DataModel::Objects::ICaptureParam;
using DataModel::Objects::ICaptureString;

// A skin on the screen with slots 3 and 4, whose objects end in their number, and what they share.
class SlotTest : public AppEngine::SkinTest {
protected:
    // Keeps an eye on the slots that it makes.
    class CFactory : public CLoadAudioPluginActionFactory {
    public:
        // The surroundings come by value, so a later change in the fixture reaches the slots only
        // through what the members point to, such as chosenFiles.
        CFactory(CSlotSurroundings surroundings,
                 std::map<std::string, std::weak_ptr<CLoadAudioPluginAction>>& slots)
            : CLoadAudioPluginActionFactory(std::move(surroundings)), slots_(slots) {}
        CLoadAudioPluginActionHolder*
        CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
            CLoadAudioPluginActionHolder* const action =
                CLoadAudioPluginActionFactory::CreateAction(attributes);
            // Loading the skin again makes a slot with the same id, which replaces the old entry.
            slots_[attributes.GetValue("id")] = action->GetSlot();
            return action;
        }

    private:
        std::map<std::string, std::weak_ptr<CLoadAudioPluginAction>>& slots_;
    };

    SlotTest() {
        // Both members are declared further down, but exist before this body runs.
        surroundings.editCapture = &edits;
        surroundings.stateChangedCommand = &report;
    }

    // What belongs to one slot has its number in the id; undo, folder, message, map and midi have
    // none, so both slots use the same ones. The middle entry of mapping_enabled_param_ids is
    // empty, so control b has no parameter that tells whether it is mapped, although LoadSlots
    // declares b_on.
    static std::string MakeSlot(const std::string& number) {
        return "<PROPERTY id='dsp.input_property" + number + "' persistent='true'/><STRING id='name" +
               number + "'/><STRING id='custom" + number + "' persistent='true'/><PARAM id='error" + number +
               "' type='boolean'/><PARAM id='loaded" + number + "' type='boolean'/><PARAM id='bypass" +
               number + "' type='boolean'/><PARAM id='show" + number + "' type='boolean'/><PARAM id='x" +
               number + "' min='-99999' max='9999999' default='9999999'/><PARAM id='y" + number +
               "' min='-99999' max='9999999' default='9999999'/>"
               "<ACTION id='slot" +
               number + "' type='load_plugin_action' plugin_property_id='dsp.input_property" + number +
               "' plugin_name_string_id='name" + number + "' plugin_custom_name_string_id='custom" + number +
               "' plugin_error_param_id='error" + number + "' plugin_loaded_param_id='loaded" + number +
               "' plugin_bypass_param_id='bypass" + number + "' plugin_show_editor_param_id='show" + number +
               "' plugin_editor_h_position_param_id='x" + number + "' plugin_editor_v_position_param_id='y" +
               number +
               "' track_plugin_undo_param_id='undo' vst_path_string_id='folder' message_string_id='message' "
               "param_mapping_property_id='map' midi_routing_property_id='midi' display_prefix='Host: ' "
               "generic_editor_skin_path='generic.xml' mapping_parameters_ids='a;b;c' "
               "mapping_parameters_names_strings_ids='a_name;b_name;c_name' "
               "mapping_enabled_param_ids='a_on;;c_on' midi_input_ports='In 1;In 2' "
               "midi_output_ports='Out'/>";
    }

    // May run more than once in a test: the old skin goes first, and a fresh factory takes the
    // place of the previous one, so that the present surroundings count.
    bool LoadSlots(const std::string& more = "") {
        window->Destroy();
        AppEngine::CSkinModelFactory& factory = window->GetModelFactory();
        factory.UnregisterCustomActionFactory(CFactory::ActionType);
        factory.RegisterCustomActionFactory(CFactory::ActionType, new CFactory(surroundings, slots), true);
        std::string content = "<PARAM id='dsp.sample_rate' max='99999' default='48000'/>"
                              "<PARAM id='dsp.max_block_size' max='9999' default='512'/>"
                              "<PARAM id='dsp.connected_inputs_count' max='9' default='2'/>"
                              "<PARAM id='dsp.connected_outputs_count' max='9' default='6'/>"
                              "<PARAM id='dsp.input_busses_count' max='9' default='1'/>"
                              "<PARAM id='dsp.output_busses_count' max='9' default='1'/>"
                              "<PARAM id='undo' type='boolean' default='1'/><STRING id='message'/>"
                              "<STRING id='folder' default='" +
                              plugins + "'/><PROPERTY id='map' persistent='true'/><PROPERTY id='midi'/>";
        // The range from -1 to 1 differs from that of the plug-ins' parameters, so a mapped value
        // has to be converted: 0.25 there is -0.5 here.
        for (const std::string control : {"a", "b", "c"})
            content += "<PARAM id='" + control + "' name='Control " + control +
                       "' min='-1' max='1'/><STRING id='" + control + "_name' default='free'/><PARAM id='" +
                       control + "_on' type='boolean'/>";
        // Slot 3 has the first button, 100 by 50, so a click at {50, 25} hits its middle.
        return Load(content + MakeSlot("3") + MakeSlot("4") + more +
                    "<ROW><INVISIBLE_ACTION_BUTTON action_id='slot3' width='100' height='50'/>"
                    "<INVISIBLE_ACTION_BUTTON action_id='slot4' width='100' height='50'/></ROW>");
    }

    // The temporary shared pointer ends with this line, so the reference is good only while
    // something else owns the slot. An id that was never loaded throws.
    CLoadAudioPluginAction& GetSlot(const std::string& number) const {
        return *slots.at("slot" + number).lock();
    }
    // A missing string gives "(none)", which a test can tell from an empty one.
    std::string GetText(const std::string& id) {
        auto* const string = Find<ICaptureString>(id.c_str());
        return string ? string->GetValue() : "(none)";
    }
    void SetText(const std::string& id, const char* text) {
        Find<ICaptureString>(id.c_str())->SetValue(text);
    }
    ICaptureCustomProperty& GetProperty(const std::string& id) {
        return *Find<ICaptureCustomProperty>(id.c_str());
    }
    // Null for an empty slot. A plug-in that could not be loaded still leaves a value.
    const IAudioPluginPropertyValue* GetValue(const std::string& number) {
        return Runtime::GetInterface<IAudioPluginPropertyValue>(
            GetProperty("dsp.input_property" + number).GetValue());
    }
    // Null without one.
    Plugin::IAudioPlugin* GetPlugin(const std::string& number) {
        const IAudioPluginPropertyValue* const value = GetValue(number);
        return value && value->GetPlugin() ? value->GetPlugin()->Get() : nullptr;
    }
    // Only for a slot whose plug-in is loaded, since nothing is checked here.
    ICaptureParam& GetPluginParam(const std::string& number, int32_t index) {
        return GetPlugin(number)->GetProcessor().GetParameters().GetAt(index);
    }
    // What the user does in the next file dialog, and in the one that follows it.
    void ChooseFile(const std::string& plugin, const std::function<void()>& next = nullptr) {
        // The arguments are captured by value, because the dialog opens after this function has
        // returned. The folder is read only when it opens, so a test can still change it until
        // then.
        gui.WhenDialogOpens([=] {
            gui.TypeFileName(GetText("folder"), plugin + "." + GetVSTFormat().fileExtension);
            gui.PressKey(GUI::EKeyCode::Return);
            if (next) gui.WhenDialogOpens(next);
        });
    }
    // As if the user had chosen it some time ago.
    void SetPlugin(const std::string& number, const char* plugin) {
        // The audio settings go in before the plug-in loads, and the file counts as chosen before
        // the property changes, because the slot reacts to that at once. The result of loading is
        // ignored, so that "Missing" yields a value without a plug-in.
        VSTHost::CVSTPluginPropertyValue value;
        const DSP::CAudioInitConfig config = GetSlot(number).GetAudioInitConfig();
        value.SetAudioInitConfig(config);
        const VSTHost::CTestModule module(plugin);
        value.LoadPlugin(module.GetPath(), 0);
        surroundings.chosenFiles->Add(module.GetPath());
        GetProperty("dsp.input_property" + number).SetValue(value);
    }
    // Entry 0 belongs to control a, entry 1 to b and so on: {{3, 0}, {4, 1}} puts parameter 0 of
    // slot 3 on a, and parameter 1 of slot 4 on b.
    static CParamsMappingTable MakeMap(const std::vector<CParamsMappingTable::PluginParamIndex>& entries) {
        CParamsMappingTable table;
        table.SetCount(static_cast<int32_t>(entries.size()));
        for (size_t i = 0; i < entries.size(); ++i)
            table[static_cast<int32_t>(i)] = entries[i];
        return table;
    }
    // The table of the controls, such as "3:0 - 4:1".
    std::string GetMap() {
        // Null while the property has no table; the loop then ends at once and the text stays
        // empty.
        const auto* const table = static_cast<const CParamsMappingTable*>(
            GetProperty("map").GetValue().GetConstInterface(CParamsMappingTable::ClassId));
        std::string text;
        for (int32_t i = 0; table && i < table->GetCount(); ++i)
            text +=
                (i ? " " : "") + ((*table)[i].IsFree() ? "-"
                                                       : std::to_string((*table)[i].pluginPropIndex) + ":" +
                                                             std::to_string((*table)[i].paramIndex));
        return text;
    }

    const std::string plugins = VSTHost::CTestModule::GetFolder();
    // What the slots told of their plug-ins.
    std::string changes;
    Core::CCapture edits;
    // Looks at the capture at the moment of the call, so "step;" means that the slot reports while
    // it holds it, and "change;" that it does not.
    System::CCall report{[this] { changes += edits.IsCaptured() ? "step;" : "change;"; }};
    CSlotSurroundings surroundings;
    // Weak, so that the fixture does not prolong the life of a slot whose skin is gone.
    std::map<std::string, std::weak_ptr<CLoadAudioPluginAction>> slots;
};

} // namespace Brisk::Audio::PluginHost
