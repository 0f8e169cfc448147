/*
 * Describes VST plug-ins for the loading code, which works with any format that fills the same
 * fields. A file is turned into a list of choices, each with a name and a function that loads it
 * into a value.
 */
#include "hosting/slot/PluginFormat.h"
#include "hosting/vst/VSTPluginPropertyValue.h"

namespace Brisk::Audio::PluginHost {

using VSTHost::CVSTPluginAdapter;
using VSTHost::CVSTPluginPropertyValue;

namespace {

std::vector<CPluginFormat::CChoice> ListPlugins(const std::string& path) {
    std::vector<CVSTPluginAdapter::CPluginEntry> entries = CVSTPluginAdapter::ListModulePlugins(path.c_str());
    // Only those of a shell have to be named.
    if (entries.size() < 2) entries.assign(1, {0, ""});
    // With fewer than two entries there is exactly one choice, with id 0 and no name. The list is
    // therefore not empty even when nothing was found, and a bad file shows up as a failed load.
    std::vector<CPluginFormat::CChoice> choices;
    // Path and id are copied into the function, since it runs after the entries are gone.
    for (const auto& entry : entries)
        choices.push_back({entry.name, [path, id = entry.uniqueID](IAudioPluginPropertyValue& value) {
                               return GetValueAs<CVSTPluginPropertyValue>(value)->LoadPlugin(path.c_str(),
                                                                                             id);
                           }});
    return choices;
}

} // namespace

const CPluginFormat& GetVSTFormat() {
    // Made at the first call and kept until the program ends, so menu items can hold a pointer to
    // it.
    static const CPluginFormat format = [] {
        CPluginFormat result{};
        result.name = "VST";
        result.fileType = "VST Plug-In";
        result.pluginType = "VST plug-in";
        result.fileExtension = CVSTPluginPropertyValue::GetVSTPluginExtension();
        result.defaultFolder = CVSTPluginPropertyValue::GetDefaultVSTPluginsPath();
        // Lets the file dialog start in the slot's vstFolder_.
        result.hasUserFolder = true;
        result.valueClassId = CVSTPluginPropertyValue::ClassId;
        result.list = ListPlugins;
        return result;
    }();
    return format;
}

} // namespace Brisk::Audio::PluginHost
