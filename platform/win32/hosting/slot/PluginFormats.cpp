/*
 * Puts the VST format alone in the list of plug-in formats; opening an AU unit yields null.
 */
#include "hosting/slot/PluginFormat.h"

#include "hosting/au/AUPluginPropertyValue.h"

namespace Brisk::Audio {

std::vector<const PluginHost::CPluginFormat*> PluginHost::GetPluginFormats() { return {&GetVSTFormat()}; }

std::unique_ptr<Plugin::IAudioPlugin> AUHost::OpenUnit(const CAUIdentity&) { return nullptr; }

} // namespace Brisk::Audio
