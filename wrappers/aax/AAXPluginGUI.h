#pragma once

#include "core/Command.h"
#include "gui/core/Window.h"
#include "sdk/aax/EffectGUI.h"

namespace Brisk::Audio::Plugin {
class IPluginGUI;
}

namespace BriskExt::AAXPlugin {

// What a view of the system is for the host.
extern const AAX_EViewType NativeViewType;

// Shows the plug-in's GUI, which belongs to the instance, in the host's view. Hosts want to know its size
// before they have a view, so it may first open in a window that nobody sees.
class CAAXPluginGUI : public AAX_CEffectGUI {
public:
    static ACF_IObject* Create();

    CAAXPluginGUI() { frame_.SetVisible(false); }
    ~CAAXPluginGUI() override;

    // 0 by 0 without a GUI.
    AAX_Result GetViewSize(AAX_Point* size) override;

protected:
    void AttachToViewContainer() override;
    void DetachFromViewContainer() override;

private:
    // Null when the plug-in has none.
    Brisk::Audio::Plugin::IPluginGUI* GetPluginGUI() const;
    void Close();
    void OnSizeChanged();

    Brisk::GUI::CFrameWindow frame_;
    // Whether it was opened here.
    bool isOpen_ = false;
    Brisk::Core::TCommand<CAAXPluginGUI> sizeChanged_{this, &CAAXPluginGUI::OnSizeChanged};
};

} // namespace BriskExt::AAXPlugin
