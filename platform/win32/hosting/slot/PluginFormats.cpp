#include "hosting/slot/PluginFormat.h"

std::vector<const Brisk::Audio::PluginHost::CPluginFormat*> Brisk::Audio::PluginHost::GetPluginFormats() {
    return {&GetVSTFormat()};
}
