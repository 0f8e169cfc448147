#pragma once

#include "audio/plugin/PluginGUI.h"

namespace Brisk::AppEngine {
class ICustomActionFactory;
class ICustomWidgetFactory;
} // namespace Brisk::AppEngine

namespace Brisk::Audio::Plugin {

// A plug-in GUI that shows skins, to which a product adds what only it has. All of it before the first Open,
// and for every skin from then on.
class ICustomPluginGUI : public virtual IPluginGUI {
public:
    // ACTION elements of that type, and elements of that name, are then made by the factory. False when the
    // name is taken; an owned factory is destroyed then, else with the GUI.
    virtual bool RegisterCustomActionFactory(const char* type, AppEngine::ICustomActionFactory* factory,
                                             bool owned) = 0;
    virtual bool RegisterCustomWidgetFactory(const char* element, AppEngine::ICustomWidgetFactory* factory,
                                             bool owned) = 0;
    // Skins read it as a variable.
    virtual void SetSkinVariable(const char* name, const char* value) = 0;
};

// A new GUI, which the caller owns.
ICustomPluginGUI* CreateAudioPluginSkinGUI();

} // namespace Brisk::Audio::Plugin
