#pragma once

#include "core/Lifetime.h"
#include "core/system/ChosenFiles.h"
#include "gui/core/Widget.h"
#include "plugin-gui/StoredState.h"
#include "skin/ui/GUISkinWindow.h"

#include <memory>
#include <string>

namespace Brisk::Audio::Plugin {

// What a skin finds in the editor besides its own objects.
class ISkinSurroundings {
public:
    virtual ~ISkinSurroundings() = default;
    virtual void AddSkinVariables() = 0;
    // Only what the skin refers to.
    virtual void AddSkinObjects(AppEngine::ISkinModelExposure& exposure) = 0;
    // The skin has gone, and with it the use of what was made for it.
    virtual void EndSkinObjects() = 0;
};

// Brings the skin that the stored state names into the skin window. When it cannot be loaded the user is told
// and may choose another; then come the global one and the one of the product.
//
// The boxes and dialogs run messages, in which another skin may be loaded, the editor closed or the plug-in
// deleted: then a load is superseded and does nothing more. Who asked for it may be gone, too.
//
// GUI thread.
class CSkinLoader {
public:
    enum class EResult { Loaded, Failed, Superseded };

    // All outlive it. The skin window opens in the view of the editor.
    CSkinLoader(CStoredState& stored, AppEngine::CGUISkinWindow& skinWindow, GUI::IWidget& editorView,
                ISkinSurroundings& surroundings)
        : stored_(stored), skinWindow_(skinWindow), editorView_(editorView), surroundings_(surroundings) {}
    CSkinLoader(const CSkinLoader&) = delete;
    CSkinLoader& operator=(const CSkinLoader&) = delete;

    // The settings name the global skin; they may be null.
    void Connect(IAudioPluginDefaultSettings* settings, std::shared_ptr<System::CChosenFiles> chosenFiles);

    // Tries one skin after the other. True when one is loaded and nothing else happened meanwhile.
    bool Load();
    // Asks for a skin file until one can be loaded, for all presets or this one. Failed when the user gave
    // up: then the choice is the old one, though its skin may have gone.
    EResult LoadFromDialog(bool isGlobal);
    // What the next load takes, for a file that the user named: from now on it may come with any state.
    void ChooseUsersSkin(bool useGlobal, const std::string& file);
    // The same for a file from a dialog with settings. True when the editor is open and shows another skin,
    // so that this one has to be loaded.
    bool ChooseEditedSkin(bool useGlobal, const std::string& file);
    // Hands the skin the state that a stream brought, if there is one.
    void GiveStateToSkin();
    // A load that waits for the user is over.
    void Supersede() { loading_.Renew(); }

private:
    EResult LoadFirst();
    // Only the one that is chosen now.
    EResult LoadChosen();
    EResult LoadOther(const std::string& file, const char* failure);
    // True when the box is closed and nothing else happened.
    bool Tell(void (*show)(GUI::NativeHandle, const char*, const char*), const char* text, const char* title);

    CStoredState& stored_;
    AppEngine::CGUISkinWindow& skinWindow_;
    GUI::IWidget& editorView_;
    ISkinSurroundings& surroundings_;
    IAudioPluginDefaultSettings* settings_ = nullptr;
    std::shared_ptr<System::CChosenFiles> chosenFiles_;
    // Renewed with each load, too.
    Core::CLifetime loading_;
};

} // namespace Brisk::Audio::Plugin
