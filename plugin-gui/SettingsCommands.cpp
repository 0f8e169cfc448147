/*
 * Runs the two modal settings dialogs on copies of the settings and writes the copies back only
 * when the user accepts. Both commands go through RunDialog, which also keeps the look of each
 * dialog for the next time. Dialogs and skin loads run messages in which the plug-in may be
 * deleted, so a watch on its life is asked before members are used again. The flags for using the
 * global MIDI settings are kept in step with the values: accepting or resetting sets them, and a
 * change by a skin may clear them.
 */
#include "plugin-gui/SettingsCommands.h"

#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/MIDIController.h"
#include "gui/dialogs/MenuItems.h"
#include "plugin-gui/EditorDialogs.h"
#include "plugin-gui/PluginSettingsDialog.h"
#include "plugin-gui/PresetChanges.h"
#include "plugin-gui/SkinFiles.h"
#include "plugin-gui/SkinLoader.h"

#include <functional>
#include <tuple>

namespace Brisk::Audio::Plugin {

using Core::CLifetime;

namespace {

class CSettingsCopy : public CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting> {
public:
    // The size is set before anything is copied in, so that there is an element for each setting
    // that the copy receives.
    explicit CSettingsCopy(int32_t count) { SetSize(count); }
};

using CInputParams = Containers::TConstVectorAdapter<DataModel::Objects::IConstCaptureParam, IInputParams>;

// What the user edits for the inputs or the outputs of the preset.
struct CPresetSide {
    // A missing flag counts as not using the defaults. The values are copied at once, so what is
    // edited in the dialog does not reach the preset before it is accepted.
    CPresetSide(const IMIDICCSettings& preset, Core::TIValue<bool>* usesDefaultsNow)
        : settings(preset.GetCount()), usesDefaults(usesDefaultsNow && usesDefaultsNow->GetValue()) {
        CopyMIDICCSettings(preset, settings);
    }

    CSettingsCopy settings;
    Core::TValue<bool> usesDefaults;
};

using GetDefaults = void (IAudioPluginDefaultSettings::*)(IMIDICCSettings&) const;

// Puts the eight fields in a tuple so that one == compares them all. A field added to the settings
// must be added here too, or StopUsingDefaults will not see a difference in it.
auto GetFields(const IMIDICCSetting& setting) {
    return std::make_tuple(setting.GetType(), setting.GetChannel(), setting.GetNumber(),
                           setting.IsMIDIEnabled(), setting.IsAutomationEnabled(), setting.GetCurve(),
                           setting.GetMin(), setting.GetMax());
}

// Skins hear of every change of the preset's settings, also when it is the global ones that changed and were
// copied: then the preset goes on using those.
void StopUsingDefaults(Core::TIValue<bool>* usesDefaults, const IMIDICCSettings& preset,
                       const IAudioPluginDefaultSettings* defaults, GetDefaults getDefaults) {
    // This only ever clears the flag. Values that happen to equal the global ones do not turn it
    // on again.
    if (!usesDefaults || !usesDefaults->GetValue()) return;
    CSettingsCopy global(preset.GetCount());
    // Starting from the preset's own values means that whatever the getter leaves unwritten
    // compares as equal.
    CopyMIDICCSettings(preset, global);
    if (defaults) (defaults->*getDefaults)(global);
    // Without global settings there is nothing to be equal to, so the flag is cleared whatever the
    // values are.
    bool isSame = defaults != nullptr;
    // One different field is enough: if setting 3 has channel 2 here and 1 globally, isSame turns
    // false there and stays false for the rest.
    for (int32_t i = 0; i < preset.GetCount(); ++i)
        isSame = isSame && GetFields(preset.GetAt(i)) == GetFields(global.GetAt(i));
    if (!isSame) usesDefaults->SetValue(false);
}

} // namespace

void CSettingsCommands::AddItems(GUI::IMenu& menu) {
    AddMenuItem(menu, "Preset Settings...", [this] { ShowPresetSettings(); });
    AddMenuItem(menu, "Global Settings...", [this] { ShowGlobalSettings(); });
}

void CSettingsCommands::ResetPresetMIDI() {
    IMIDIController* const midi = connections_.midiController;
    const IAudioPluginDefaultSettings* const defaults = connections_.defaultSettings;
    // Both are needed. Without one of them neither values nor flags change, and no step is stored.
    if (!midi || !defaults) return;
    defaults->GetInputCCSettings(midi->GetInputCCSettings());
    defaults->GetOutputCCSettings(midi->GetOutputCCSettings());
    // The flags come after the values: should a listener run during the copying and clear one, it
    // is set again here.
    for (Core::TIValue<bool>* const usesDefaults :
         {connections_.midiInputDefault, connections_.midiOutputDefault})
        if (usesDefaults) usesDefaults->SetValue(true);
    changes_.StoreStep();
}

// The getter passed along must be the one for the same side as the settings and the flag, since
// StopUsingDefaults compares whatever it is given.
void CSettingsCommands::StopUsingGlobalMIDIInput() {
    if (connections_.midiController)
        StopUsingDefaults(connections_.midiInputDefault, connections_.midiController->GetInputCCSettings(),
                          connections_.defaultSettings, &IAudioPluginDefaultSettings::GetInputCCSettings);
}

void CSettingsCommands::StopUsingGlobalMIDIOutput() {
    if (connections_.midiController)
        StopUsingDefaults(connections_.midiOutputDefault, connections_.midiController->GetOutputCCSettings(),
                          connections_.defaultSettings, &IAudioPluginDefaultSettings::GetOutputCCSettings);
}

bool CSettingsCommands::RunDialog(CPluginSettingsDialog& dialog, const char* text,
                                  Serialization::CMemDataObject& state) {
    const char* const name = connections_.productInfo ? connections_.productInfo->GetName() : nullptr;
    // With a product named "Foo" and the text "Global Settings" the title is "Foo Global
    // Settings"; without product information it is the text alone.
    const std::string title = name ? std::string(name) + " " + text : text;
    // Made before the dialog runs, as only a watch from before can tell afterwards that the
    // plug-in went meanwhile.
    const CLifetime::CWatch watch(dialogs_.GetPluginLife());
    bool isAccepted = false;
    const bool isShown = dialogs_.Run(dialog, [&] {
        dialog.SetTitle(title.c_str());
        // Restored before the dialog becomes visible, so that it appears the way it was left.
        dialog.DeSerialize(state);
        dialog.SetVisible(true);
        isAccepted = dialog.ShowModal();
    });
    // Must come before `state` is touched, because that is a member of this object and may be gone
    // with it.
    if (!isShown || watch.IsOver()) return false;
    // Emptied first so that the new look replaces the old one. This happens also when the user
    // cancelled.
    state.Clear();
    dialog.Serialize(state);
    // The plug-in may have gone after the click.
    return isAccepted && connections_.inputParams;
}

void CSettingsCommands::ShowPresetSettings() {
    if (!connections_.midiController || !connections_.inputParams || !connections_.outputParams) return;
    const CInputParams inputParams(*connections_.inputParams);
    CPresetSide inputs(connections_.midiController->GetInputCCSettings(), connections_.midiInputDefault);
    CPresetSide outputs(connections_.midiController->GetOutputCCSettings(), connections_.midiOutputDefault);
    DataModel::CCaptureText skinFile(stored_.GetSkinFile().c_str());
    Core::TValue<bool> usesGlobalSkin(stored_.IsUsingGlobalSkin());
    // The null stands where the global dialog passes its refresh rate: a preset has none of its
    // own.
    CPluginSettingsDialog dialog(*lastMessage_, skinFile, inputParams, inputs.settings,
                                 *connections_.outputParams, outputs.settings, nullptr, &usesGlobalSkin,
                                 &inputs.usesDefaults, &outputs.usesDefaults);
    // The watch in RunDialog ends with that call. This one lasts until after the skin is loaded
    // below.
    const CLifetime::CWatch watch(dialogs_.GetPluginLife());
    if (!RunDialog(dialog, "Current Preset Settings", presetDialogState_)) return;

    const IAudioPluginDefaultSettings* const defaults = connections_.defaultSettings;
    const auto apply = [&](const CPresetSide& edited, IMIDICCSettings& preset, Core::TIValue<bool>* flag,
                           GetDefaults getDefaults) {
        // With the flag off the edited values go to the preset. With it on they are dropped and
        // the global values are fetched instead; if there are no global settings, the preset keeps
        // its values and only the flag changes.
        if (!edited.usesDefaults.GetValue())
            CopyMIDICCSettings(edited.settings, preset);
        else if (defaults)
            (defaults->*getDefaults)(preset);
        if (flag) flag->SetValue(edited.usesDefaults.GetValue());
    };
    apply(inputs, connections_.midiController->GetInputCCSettings(), connections_.midiInputDefault,
          &IAudioPluginDefaultSettings::GetInputCCSettings);
    apply(outputs, connections_.midiController->GetOutputCCSettings(), connections_.midiOutputDefault,
          &IAudioPluginDefaultSettings::GetOutputCCSettings);

    const bool usesGlobal = usesGlobalSkin.GetValue();
    // The file typed in the dialog counts only when the preset does not use the global skin, or
    // when no global settings can name one.
    const bool loads = loader_.ChooseEditedSkin(
        usesGlobal, usesGlobal && defaults ? GetGlobalSkinFile(defaults) : skinFile.GetValue());
    // The result is not needed: the MIDI settings are already applied, so the change is stored
    // even if the skin fails, unless the plug-in has gone.
    if (loads) loader_.Load();
    if (watch.IsOver()) return;
    changes_.StoreChange();
    stateChangedEvent_.Notify();
}

void CSettingsCommands::ShowGlobalSettings() {
    IAudioPluginDefaultSettings* const defaults = connections_.defaultSettings;
    if (!defaults || !lastMessage_ || !connections_.inputParams || !connections_.outputParams) return;
    const CInputParams inputParams(*connections_.inputParams);
    // One setting for each parameter; the getters below then fill in the global values.
    CSettingsCopy inputs(connections_.inputParams->GetCount());
    CSettingsCopy outputs(connections_.outputParams->GetCount());
    defaults->GetInputCCSettings(inputs);
    defaults->GetOutputCCSettings(outputs);
    DataModel::CCaptureText skinFile(GetGlobalSkinFile(defaults).c_str());
    Core::TValue<double> refreshRate(defaults->GetOutputRefreshRate());
    // The last three are null because the choice between own and global settings exists only for a
    // preset.
    CPluginSettingsDialog dialog(*lastMessage_, skinFile, inputParams, inputs, *connections_.outputParams,
                                 outputs, &refreshRate, nullptr, nullptr, nullptr);
    const CLifetime::CWatch watch(dialogs_.GetPluginLife());
    if (!RunDialog(dialog, "Global Settings", globalDialogState_)) return;

    defaults->SetInputCCSettings(inputs);
    defaults->SetOutputCCSettings(outputs);
    defaults->SetSkinFile(skinFile.GetValue());
    defaults->SetOutputRefreshRate(refreshRate.GetValue());
    // Saved once, after all four values are set, so that they are written together.
    SaveGlobalSettings(*defaults, dialogs_);
    if (watch.IsOver()) return;
    // The order matters: ChooseEditedSkin changes the stored choice, so it must not be reached
    // when the preset has a skin of its own, which would otherwise become the global one.
    if (!stored_.IsUsingGlobalSkin() || !loader_.ChooseEditedSkin(true, skinFile.GetValue())) return;
    loader_.Load();
    if (watch.IsOver()) return;
    changes_.StoreChange();
}

} // namespace Brisk::Audio::Plugin
