/*
 * Carries out the menu commands that concern a whole slot, from the clipboard to renaming, bypass
 * and the audio I/O map. Paste and EditAudioIO build a new value on the side: they connect it
 * through ConnectValue, fill it, and only then hand it to property_. Members are tested again
 * after steps in which the slot may change, such as loading a plug-in or running a dialog.
 */
#include "audio/plugin/AudioInit.h"
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/MemDataObject.h"
#include "datamodel/Edit.h"
#include "gui/widgets/FineEditDialogs.h"
#include "hosting/slot/AudioPluginIOWindow.h"
#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/slot/SlotClipboard.h"

#include <algorithm>

// What the menu does with a slot as a whole.
namespace Brisk::Audio::PluginHost {

using DataModel::Edit;
using Serialization::CObjectClipboard;

// Gives a new value what it may ask for, so that it can load its plug-in.
void CLoadAudioPluginAction::ConnectValue(Runtime::IDynamicObject& value) const {
    const DSP::CAudioInitConfig config = GetAudioInitConfig();
    Plugin::InitCaptureObject(value, &property_->GetInfo(), surroundings_.preferences.get(), &config);
}

bool CLoadAudioPluginAction::Copy() {
    const IAudioPluginPropertyValue* const value = GetSlotValue();
    if (!value) return false;
    std::list<int32_t> params;
    const CParamsMappingTable table = GetMappingTable();
    // Collects the parameters that this slot has on controls. For slot 2, an entry with
    // pluginPropIndex 2 and paramIndex 7 adds 7; free entries and those of other slots are
    // skipped.
    for (int32_t i = 0; i < table.GetCount(); ++i)
        if (table[i].pluginPropIndex == slotIndex_ && !table[i].IsFree())
            params.push_back(table[i].paramIndex);
    return CSlotClipboard().Copy(*value, customName_ ? customName_->GetValue() : nullptr, params);
}

void CLoadAudioPluginAction::Cut() {
    // A failed copy leaves the plug-in in the slot, as it would otherwise be lost.
    if (Copy()) RemovePlugin();
}

bool CLoadAudioPluginAction::Paste() {
    if (!property_) return false;
    const CSlotClipboard clipboard;
    const std::unique_ptr<IAudioPluginPropertyValue> value = clipboard.CreateValue();
    if (!value) return false;
    // Has to come before Paste, which loads the plug-in.
    ConnectValue(*value);
    // The slot is untouched up to here, so a failure keeps the old plug-in with its name and
    // assignments.
    if (!clipboard.Paste(*value) || !property_) return false;
    MapParameter(-1);
    // Without a name on the clipboard this sets an empty one, so that the old plug-in's name does
    // not pass to the new one.
    if (customName_) customName_->SetValue(clipboard.GetName().c_str());
    if (property_) property_->SetValue(*value);
    if (!IsEditorOpen()) ShowEditor(true, true);
    return true;
}

void CLoadAudioPluginAction::RemovePlugin() {
    if (!property_) return;
    ForgetAssignments();
    Edit(property_, DataModel::Objects::CEmptyDynamicPropertyValue());
}

void CLoadAudioPluginAction::ForgetAssignments() {
    MapParameter(-1);
    if (customName_) customName_->SetValue("");
}

void CLoadAudioPluginAction::Rename() {
    using DataModel::GUIWidgets::CGUISysStringFineEditDialog;
    constexpr int32_t width = 120;
    if (!customName_ || !skinWindow_) return;
    // What was typed into the old one must be in the string before the new one reads it.
    renameDialog_.reset();
    auto dialog = std::make_unique<CGUISysStringFineEditDialog>(*customName_);
    dialog->SetEditWidth(width);
    // Stays hidden until it is at the menu's position, so that it does not show up elsewhere
    // first.
    dialog->SetVisible(false);
    GUI::CWindow& window = *dialog;
    renameDialog_ = std::move(dialog);
    if (!window.CreateOnParent(*skinWindow_)) return;
    window.SetPosition(menuPosition_);
    window.SetFocus(true);
    window.SetVisible(true);
    window.RunModal();
}

void CLoadAudioPluginAction::ToggleBypass() {
    if (!plugin_) return;
    // The processor's state is what gets reversed, not the parameter's; bypass_ then receives the
    // same value, so that both agree.
    const bool isBypassed = !GetProcessor().IsBypassed();
    GetProcessor().SetBypass(isBypassed);
    Edit(bypass_, isBypassed);
}

void CLoadAudioPluginAction::ToggleTrackUndo() {
    trackUndo_ = !trackUndo_;
    Edit(undoSwitch_, trackUndo_.load());
}

void CLoadAudioPluginAction::EditAudioIO() {
    const IAudioPluginPropertyValue* const value = GetSlotValue();
    if (!value || !plugin_) return;
    // Keeps the map as it was before the dialog, for the comparison afterwards; the slot's own
    // value may be gone by then.
    const std::unique_ptr<IValue> copy(value->Clone());
    DSP::CProcessorIOMap map = Runtime::GetInterface<IAudioPluginPropertyValue>(*copy)->GetIOMap();
    // Rounds to the nearest whole number, so 1.9999 gives 2. A missing parameter counts as 0.
    const auto round = [](const CConstParam& count) {
        return count ? static_cast<int32_t>(count->GetValue() + 0.5) : 0;
    };
    // Both sides get the larger count: 2 inputs and 6 outputs give 6 and 6.
    const int32_t channels = std::max(round(connectedInputs_), round(connectedOutputs_));

    // The slot may lose it while the window is open.
    const CHandle plugin = plugin_;
    CAudioPluginIOWindow window(map, GetProcessor(), channels, channels);
    std::string name = GetCustomName();
    if (name.empty()) name = value->GetPluginName().GetString();
    window.SetTitle((name + " Audio I/O").c_str());
    const bool isAccepted = RunDialog(window, [&] { return window.ShowModal(GetSkinWindow()); });
    const IAudioPluginPropertyValue* const current = GetSlotValue();
    // The value is fetched anew, and its plug-in must still be the one the dialog was about; a map
    // made for one plug-in must not reach another.
    if (!isAccepted || !current || current->GetPlugin() != plugin) return;
    // An accepted but unchanged map is no reason to load the plug-in again.
    if (map == Runtime::GetInterface<IAudioPluginPropertyValue>(*copy)->GetIOMap()) return;

    // The old plug-in may be processing, so the new map goes to a new one.
    Serialization::CMemDataObject state;
    if (!current->Serialize(state)) return;
    const std::unique_ptr<IValue> changed(Runtime::CreateObject<IValue>(current->GetTypeId()));
    if (!changed) return;
    ConnectValue(*changed);
    if (!changed->DeSerialize(state) || !property_) return;
    auto& changedValue = *Runtime::GetInterface<IAudioPluginPropertyValue>(*changed);
    // Comes after the state, which may bring the old map with it, and before loading, so that the
    // new plug-in starts with the new map.
    changedValue.SetIOMap(map);
    // From where the present one came.
    changedValue.LoadStoredPlugin(nullptr);
    if (!property_) return;
    Edit(property_, *changed);
}

} // namespace Brisk::Audio::PluginHost
