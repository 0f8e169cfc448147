/*
 * Makes the skins of one window able to host other plug-ins. Registration gathers what a slot
 * needs from its surroundings, among it the command, the preferences and a maker of editors, and
 * moves it into a factory that takes the place of the one registered before. When an editor is
 * asked for, the maker first checks the skin file against the folders that the window's own skin
 * may read, then builds an editor around the hosted plug-in.
 */
#include "plugin-gui/PluginSlots.h"

#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/system/FilePath.h"
#include "core/system/SkinFolders.h"
#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/slot/SlotPreferences.h"
#include "plugin-gui/AudioPluginSkinGUI.h"

namespace Brisk::Audio::Plugin {

using PluginHost::CLoadAudioPluginActionFactory;

namespace {

// An editor in the manner of ours for a hosted plug-in that has none: a skin with all its parameters.
class CGenericEditor : public virtual IPluginEditor {
public:
    // Connects the product, the process info and the input parameters of the plug-in. Everything
    // else, such as a presets manager or a state, stays as CGUIConnections initializes it.
    CGenericEditor(IAudioPlugin& plugin, const char* skinFile) {
        CGUIConnections connections;
        connections.productInfo = &plugin.GetProductInfo();
        connections.processInfo = &plugin.GetProcessor().GetProcessInfo();
        connections.inputParams = &plugin.GetProcessor().GetParameters();
        gui_->SetConnections(&connections);
        gui_->SetSkinFile(skinFile);
    }
    // The plug-in goes next, perhaps while the editor asks the user.
    ~CGenericEditor() override { gui_->SetConnections(nullptr); }

    Core::C2DSize GetSize() const override { return editor_.GetSize(); }
    Core::IEventProvider& GetSizeChangedEvent() const override { return editor_.GetSizeChangedEvent(); }
    bool Open(void* parent) override { return editor_.Open(parent); }
    void Close() override { editor_.Close(); }
    void Idle() override { editor_.Idle(); }

private:
    // Declared before editor_, which is built from it and so has to be destroyed first.
    const Core::TLateOwner<CAudioPluginSkinGUI> gui_{new CAudioPluginSkinGUI};
    CPluginEditor editor_{*gui_};
};

// The other skin has a folder of its own to read from.
bool MayUseSkin(const AppEngine::CGUISkinWindow& window, const char* skinFile) {
    const Core::CCharString folder(System::CFilePath(window.GetSkinFile()).GetFolder(), true);
    // A relative path counts from the plug-in data folder, not from the working directory.
    System::CFilePath file(skinFile);
    file.MakeAbsolute(GetPluginDataFolderPath().c_str());
    return System::CSkinFolders(folder.GetString()).MayRead(file.GetString());
}

} // namespace

void RegisterPluginSlots(AppEngine::CGUISkinWindow& window, Core::ICommand& changed,
                         AppEngine::ISkinModel* preferences,
                         const std::shared_ptr<System::CChosenFiles>& chosenFiles) {
    constexpr const char* type = CLoadAudioPluginActionFactory::ActionType;
    PluginHost::CSlotSurroundings surroundings;
    surroundings.editCapture = &window.GetSkinUI();
    surroundings.stateChangedCommand = &changed;
    if (preferences) surroundings.preferences = std::make_shared<PluginHost::CSlotPreferences>(*preferences);
    surroundings.chosenFiles = chosenFiles;
    // The window is held by reference and asked for its skin file on each call, so the check
    // follows a skin loaded later. A refused skin file gives a null editor.
    surroundings.makeEditor = [&window](IAudioPlugin& plugin, const char* skinFile) {
        return MayUseSkin(window, skinFile) ? std::make_unique<CGenericEditor>(plugin, skinFile) : nullptr;
    };
    AppEngine::CSkinModelFactory& factory = window.GetModelFactory();
    // Without this step a second call would meet the factory of the first one, with its old
    // command and preferences.
    factory.UnregisterCustomActionFactory(type);
    factory.RegisterCustomActionFactory(type, new CLoadAudioPluginActionFactory(std::move(surroundings)),
                                        true);
}

} // namespace Brisk::Audio::Plugin
