/*
 * Gives a skin the constants, actions and values that it can refer to, and takes the control
 * setups away again. The constants go into the model factory; the rest goes into the skin model,
 * once an ISkinModelExposure can say which names the skin uses. The control setup commands belong
 * to controlSetups_ while the model holds plain pointers to them, so they are disconnected first
 * and destroyed later.
 */
#include "audio/plugin/AudioPluginModel.h"
#include "audio/plugin/MIDIController.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "plugin-gui/ControlSetupCommand.h"
#include "skin/model/ModelMerging.h"
#include "skin/model/PluginExposure.h"
#include "skin/model/PluginModel.h"

namespace Brisk::Audio::Plugin {

using AppEngine::ISkinModelExposure;
using DataModel::Objects::IConstAction;

void CAudioPluginSkinGUI::AddSkinVariables() {
    Containers::INamedAttributes& variables = skinWindow_.GetModelFactory().GetNamedConstants();
    AppEngine::DefinePluginConstants(connections_, variables);
    // These count more.
    Containers::ForEachAttribute(
        skinVariables_, [&](const char* name, const char* value) { variables.SetValue(name, value); });
}

// Only what the skin refers to. All that is not handed over outlives the skin.
void CAudioPluginSkinGUI::AddSkinObjects(ISkinModelExposure& exposure) {
    AppEngine::ISkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    const CSkinActions own = {{"OpenMenu", &openMenu_}};
    for (const CSkinActions& actions :
         {own, help_.GetActions(), changes_.GetActions(), presets_.GetActions(), settings_.GetActions()})
        for (const auto& [id, action] : actions)
            if (exposure.IsExposed(id)) model.AddAction(id, action, 0);
    if (connections_.midiController) {
        AddControlSetups(exposure);
        AddPresetValues(exposure);
    }

    const AppEngine::CPluginListeners listeners{
        &skinWindow_.GetModelChangedCommand(), &skinWindow_.GetMarkChangedCommand(),
        &settings_.GetMIDIInputListener(), &settings_.GetMIDIOutputListener()};
    AppEngine::ExposePluginModel(connections_, model, &exposure, listeners, pollValues_);
    if (!connections_.model) return;
    // Each of the three documents may be null. Those that exist are wrapped into the same model.
    for (AppEngine::ISkinModel* const document :
         {connections_.model->GetLocalModel(), connections_.model->GetSharedModel(),
          connections_.model->GetGlobalModel()})
        if (document) AppEngine::WrapModelInMTProxies(model, *document, &exposure);
}

// The menu of one may be open.
void CAudioPluginSkinGUI::EndSkinObjects() {
    // All commands are disconnected right away, since DestroyLater can leave them alive for a
    // while.
    for (const auto& setup : controlSetups_)
        setup->Disconnect();
    // The exchange empties the list at once, so the next skin can fill it while the old commands
    // wait for their end.
    Core::DestroyLater(std::exchange(controlSetups_, {}));
}

// Makes a command for each pair of CC setting and parameter whose name the skin refers to. It
// dereferences the MIDI controller, so the caller has to check that there is one.
void CAudioPluginSkinGUI::AddControlSetups(ISkinModelExposure& exposure) {
    const auto add = [&](const char* name, IMIDICCSettings& settings, const auto* params,
                         Core::TIValue<bool>* usesDefaults, bool areOutputs) {
        // Settings and parameters are paired by index, so the shorter list decides: 8 settings and
        // 5 parameters give 5 rounds. Null parameters give none.
        const int count = params ? std::min(settings.GetCount(), params->GetCount()) : 0;
        for (int i = 0; i < count; ++i) {
            // With the name dsp.input and i = 0 this is Show_dsp.input0_ControlSetup.
            const std::string id = "Show_" + (name + std::to_string(i)) + "_ControlSetup";
            if (!exposure.IsExposed(id.c_str())) continue;
            controlSetups_.push_back(std::make_unique<CMIDIAutomSetupCommand>(
                skinWindow_, settings.GetAt(i), *lastCCMessage_, params->GetAt(i).GetInfo(),
                skinWindow_.GetSkinUI(), usesDefaults, areOutputs, pluginValueChanged_));
            // The vector may move its unique_ptrs as it grows, but the commands stay where they
            // are, so the pointer holds until the list is given up.
            skinWindow_.GetSkinUI().GetSkinModel().AddAction(
                id.c_str(), static_cast<IConstAction*>(controlSetups_.back().get()), 0);
        }
    };
    IMIDIController& midi = *connections_.midiController;
    add("dsp.input", midi.GetInputCCSettings(), connections_.inputParams, connections_.midiInputDefault,
        false);
    add("dsp.output", midi.GetOutputCCSettings(), connections_.outputParams, connections_.midiOutputDefault,
        true);
}

void CAudioPluginSkinGUI::AddPresetValues(ISkinModelExposure& exposure) {
    using DataModel::TConstCaptureValueWrapper;
    AppEngine::ISkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    constexpr const char* NameId = "current_preset.name";
    // Flags of 0 mean that the skin does not use the name, and then no wrapper is made.
    if (const uint32_t flags = exposure.GetStringFlags(NameId)) {
        // The wrapper asks presets_ for the name and gets the event for its changes, so no copy of
        // the name has to be kept up to date here.
        auto* const name = new TConstCaptureValueWrapper(&presets_, &CPresetCommands::GetName,
                                                         &presets_.GetNameChangedEvent());
        name->GetInfo().SetName("Preset Name");
        name->GetInfo().SetDefaultValue("No Name");
        model.AddConstString(NameId, name, flags, 1);
    }
    constexpr const char* ModifiedId = "current_preset.modified";
    if (const uint32_t flags = exposure.GetParamFlags(ModifiedId)) {
        auto* const modified = new TConstCaptureValueWrapper(&changes_, &CPresetChanges::IsModified,
                                                             &changes_.GetModifiedEvent());
        modified->GetInfo().CopyFrom(DataModel::Objects::CParamInfo(
            DataModel::Objects::EParamType::Boolean, "Preset Modified", "", "", nullptr, nullptr, 0, 0, 0));
        model.AddConstParam(ModifiedId, modified, flags, 1);
    }
}

} // namespace Brisk::Audio::Plugin
