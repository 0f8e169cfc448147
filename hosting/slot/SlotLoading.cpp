/*
 * Lets the user pick a plug-in file and puts a plug-in from it into the slot's property, or finds
 * a new file for a value whose plug-in is not there. Both ways prepare a separate value first and
 * hand it to the property only after loading has worked, so a failure or a cancelled dialog leaves
 * the slot as it was. Dialogs can stay open for long while the host or the skin changes the slot.
 * Members such as property_ and skinWindow_ are therefore tested again after them.
 */
#include "core/runtime/ObjectFactory.h"
#include "datamodel/Edit.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "gui/dialogs/DropDownDialog.h"
#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/slot/PluginFormat.h"
#include "hosting/vst/VSTPluginPropertyValue.h"

// Plug-ins from files that the user chooses.
namespace Brisk::Audio::PluginHost {

using VSTHost::CVSTPluginPropertyValue;

namespace {

constexpr const char* Architecture = " (64-bit)";

} // namespace

// Empty when the user has not chosen, or when the skin ended meanwhile.
std::string CLoadAudioPluginAction::AskForFile(const CPluginFormat& format, const std::string& title) {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle(title.c_str());
    dialog.SetTreatBundlesAsFolders(false);
    dialog.SetFileMustExist(true);
    // The user's own folder is used only if the format has one and it may be visited; otherwise
    // the dialog starts in the format's default folder.
    const char* const userFolder = format.hasUserFolder && vstFolder_ ? vstFolder_->GetValue() : nullptr;
    dialog.SetDefaultFolder(userFolder && System::MayVisit(userFolder) ? userFolder : format.defaultFolder);
    dialog.AddFileType((std::string(format.fileType) + Architecture).c_str(),
                       (std::string("*.") + format.fileExtension).c_str());
    Core::CCharString path;
    const bool isChosen = dialog.Show(skinWindow_ ? &*skinWindow_ : nullptr, path);
    // The property can go while the dialog is open. The empty path then makes both callers stop
    // before they touch it.
    return isChosen && property_ ? path.GetString() : "";
}

void CLoadAudioPluginAction::LoadPlugin(const CPluginFormat& format) {
    const std::string path = AskForFile(format, "Open " + (format.fileType + std::string(Architecture)));
    if (path.empty()) return;

    const std::vector<CPluginFormat::CChoice> choices = format.list(path);
    // Stays 0 when there is nothing to ask, or no window to ask in: the first choice is then
    // loaded.
    int chosen = 0;
    if (choices.size() > 1 && skinWindow_) {
        GUI::Dialogs::CDropDownDialog dialog;
        dialog.SetTitle((std::string(format.name) + " Plug-In Shell - Select").c_str());
        dialog.SetText("Please select the plug-in to insert:");
        for (const CPluginFormat::CChoice& choice : choices)
            dialog.AddItem(choice.name.c_str());
        if (!dialog.CreateOnParent(*skinWindow_)) return;
        if (!RunDialog(dialog, [&] { return dialog.ShowModal(chosen); }) || chosen < 0 || !property_) return;
    }

    const std::unique_ptr<IAudioPluginPropertyValue> value(
        Runtime::CreateObject<IAudioPluginPropertyValue>(format.valueClassId));
    if (!value) return;
    ConnectValue(*value);
    // The index is not checked here for a list of fewer than two, so a format's list has to hold
    // at least one choice, even for a file in which it finds nothing.
    if (!choices[static_cast<size_t>(chosen)].load(*value)) {
        const std::string text = "Could not load \"" + std::string(value->GetPluginName().GetString()) +
                                 "\"\n\nPlease check that this is a compatible 64-bit " + format.pluginType +
                                 ".";
        if (skinWindow_)
            GUI::GUIUtils::ShowErrorMessage(GetSkinWindow(), text.c_str(), "Error Loading the Plug-In");
        return;
    }
    surroundings_.chosenFiles->Add(path.c_str());
    // Reached only after a successful load, so a failed one keeps the assignments.
    ForgetAssignments();
    DataModel::Edit(property_, *value);
    if (!IsEditorOpen()) ShowEditor(true, true);
}

void CLoadAudioPluginAction::Relocate() {
    // The one that is missing, or null.
    const auto find = [this] {
        const IAudioPluginPropertyValue* const value = plugin_ ? nullptr : GetSlotValue();
        return value ? static_cast<const CVSTPluginPropertyValue*>(
                           value->GetConstInterface(CVSTPluginPropertyValue::ClassId))
                     : nullptr;
    };
    if (!find()) return;
    // Attempts work on a clone, which owns what value and plugin refer to below.
    const std::unique_ptr<IValue> copy(find()->Clone());
    auto& value = *Runtime::GetInterface<IAudioPluginPropertyValue>(*copy);
    auto* const plugin = GetValueAs<CVSTPluginPropertyValue>(value);
    // Taken before any attempt, since it has to tell at the end whether the slot still holds the
    // same missing plug-in.
    const Core::CCharString oldPath = plugin->GetPath();
    ConnectValue(value);
    const std::string name = value.GetPluginName().GetString() + std::string(Architecture);
    // A file that does not fit leads to a message and a new question. The loop ends with a fitting
    // file, a cancelled dialog or the loss of the property.
    while (true) {
        const std::string path = AskForFile(GetVSTFormat(), "Locate " + name);
        if (path.empty()) return;
        if (plugin->Relocate(path.c_str())) {
            surroundings_.chosenFiles->Add(path.c_str());
            break;
        }
        const std::string text =
            "Could not reload \"" + name + "\" from this file.\n\nPlease select a compatible plug-in.";
        GUI::GUIUtils::ShowErrorMessage(GetSkinWindow(), text.c_str(), "Error Relocating the Plug-In");
        if (!property_) return;
    }
    // The host may have given the slot another plug-in meanwhile, or none.
    if (find() && find()->GetPath() == oldPath) DataModel::Edit(property_, *copy);
}

} // namespace Brisk::Audio::PluginHost
