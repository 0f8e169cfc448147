#pragma once

#include "audio/plugin/PluginGUI.h"
#include "core/EventListener.h"
#include "sdk/vst2/AudioEffect.h"

#include <atomic>
#include <memory>

namespace BriskExt::VSTPlugin {

// Shows the plug-in's GUI in the host's window, and has the host resize that window as the skin wants. Hosts
// may ask for the size before they open the editor: it is then built out of sight first.
//
// Each system derives its own editor; see CreateEditor.
class VSTPlugEditor : public AEffEditor {
public:
    // The GUI and the plug-in outlive the editor.
    VSTPlugEditor(AudioEffectX& plugin, Brisk::Audio::Plugin::IPluginGUI& gui);

    // False while there is no size.
    bool getRect(ERect** rect) override;
    // False when there is no editor, as in a host without the interface library of its system.
    bool open(void* parent) override;
    void close() override;

protected:
    // Opens the GUI where nobody sees it.
    virtual void OpenHidden() = 0;
    // While the size counts.
    virtual void OnSkinSizeChanged();

    Brisk::Audio::Plugin::IPluginGUI& gui_;
    // Whether the GUI is built, so that its size counts. What ends that is up to the system.
    std::atomic<bool> isOpen_{false};

private:
    void FollowSkinSize() {
        if (isOpen_) OnSkinSizeChanged();
    }

    AudioEffectX& plugin_;
    ERect rect_{};
    Brisk::Core::TEventListener<VSTPlugEditor> sizeListener_{this, &VSTPlugEditor::FollowSkinSize,
                                                             &gui_.GetSizeChangedEvent()};
};

// These two lie in platform/<system>/wrappers/vst.

// Null when the host has no views of the kind that the editor lives in.
std::unique_ptr<VSTPlugEditor> CreateEditor(AudioEffectX& plugin, Brisk::Audio::Plugin::IPluginGUI& gui);
// Whether editors live in a view of the system, which some hosts want to know, or in a window.
extern const bool EditorIsView;

} // namespace BriskExt::VSTPlugin
