#include "separation/vocal/ProductDefinition.h"
#include "wrappers/vst/VSTPlug.h"

AudioEffect* createEffectInstance(audioMasterCallback host) {
    using namespace Brisk::Audio::Plugin;
    if (!CanCreatePlugin()) return nullptr;

    CAudioPluginCreationInfo info;
    info.filter = CreatePluginFilter();
    info.gui = CreatePluginGUI();
    info.defaultOutputRefreshRate = GetDefaultOutputRefreshRate();
    info.productInfo = &GetPluginPackageInfo();
    info.packageInfo = &GetPluginFormatPackageInfo();
    info.options = GetPluginOptions();
    return BriskExt::VSTPlugin::CreateVSTPlugin(host, static_cast<int32_t>(GetPluginUniqueId()), info);
}
