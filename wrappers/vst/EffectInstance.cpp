/*
 * Gives the host a new VST2 effect built from the product's creation record, or null when
 * CanCreatePlugin refuses.
 */
#include "separation/plugin/ProductDefinition.h"
#include "wrappers/vst/VSTPlug.h"

AudioEffect* createEffectInstance(audioMasterCallback host) {
    using namespace Brisk::Audio::Plugin;
    if (!CanCreatePlugin()) return nullptr;
    return BriskExt::VSTPlugin::CreateVSTPlugin(host, static_cast<int32_t>(GetPluginUniqueId()),
                                                GetPluginCreationInfo());
}
