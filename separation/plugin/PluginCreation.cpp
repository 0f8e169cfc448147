/*
 * Assembles one plug-in instance: a new filter, an editor on which the separate action is
 * registered, and the descriptions and options that the product's functions return.
 */
#include "separation/plugin/PluginCreation.h"

#include "plugin-gui/CustomPluginGUI.h"
#include "separation/action/SeparateAction.h"
#include "separation/vocal/ProductDefinition.h"

#include <memory>

namespace Brisk::Audio::Plugin {

IPluginGUI* CreatePluginGUI() {
    std::unique_ptr<ICustomPluginGUI> gui(CreateAudioPluginSkinGUI());
    Morra::RegisterSeparateAction(*gui);
    return gui.release();
}

CAudioPluginCreationInfo GetPluginCreationInfo() {
    CAudioPluginCreationInfo info;
    info.defaultOutputRefreshRate = GetDefaultOutputRefreshRate();
    info.productInfo = &GetPluginPackageInfo();
    info.packageInfo = &GetPluginFormatPackageInfo();
    info.options = GetPluginOptions();
    // Owned here until the editor exists, so that an exception from CreatePluginGUI does not leak
    // the filter.
    std::unique_ptr<DSP::IFilter> filter(CreatePluginFilter());
    info.gui = CreatePluginGUI();
    info.filter = filter.release();
    return info;
}

} // namespace Brisk::Audio::Plugin
