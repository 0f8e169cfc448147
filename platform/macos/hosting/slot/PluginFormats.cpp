/*
 * Supplies the plug-in formats the host can offer: VST, described elsewhere, followed by Audio
 * Units, described here. The function ListUnits turns the path of a bundle into choices, each with
 * a name and a function that loads that component into a property value once it is picked.
 */
#include "hosting/slot/PluginFormat.h"

#include "core/system/FilePath.h"
#include "hosting/au/AUPluginAdapter.h"
#include "hosting/au/AUPluginPropertyValue.h"

#include <memory>

namespace Brisk::Audio::PluginHost {

using AUHost::CAUPluginAdapter;
using AUHost::CAUPluginPropertyValue;

namespace {

std::vector<CPluginFormat::CChoice> ListUnits(const std::string& path) {
    std::vector<CAUPluginAdapter::CBundleEntry> entries =
        CAUPluginAdapter::ListBundleComponents(path.c_str());
    // A bundle that lists no components still gets one choice, with an empty identity and the
    // file's name: Synth.component is offered as Synth.
    if (entries.empty()) {
        const std::unique_ptr<char[]> name(System::CFilePath(path.c_str()).GetFileNameWithoutExtension());
        entries.push_back({{}, name.get()});
    }
    std::vector<CPluginFormat::CChoice> choices;
    // Each function captures its entry by value, because the vector is gone when a choice is made.
    for (const auto& entry : entries)
        choices.push_back({entry.name, [entry](IAudioPluginPropertyValue& value) {
                               // The value has to be of the class given as valueClassId below.
                               return GetValueAs<CAUPluginPropertyValue>(value)->LoadPlugin(
                                   entry.identity, entry.name.c_str());
                           }});
    return choices;
}

} // namespace

std::vector<const CPluginFormat*> GetPluginFormats() {
    // Built once, at the first call, and kept until the program ends, so the pointers returned
    // stay valid.
    static const CPluginFormat audioUnits = [] {
        CPluginFormat result{};
        result.name = "AU";
        result.fileType = "Audio Unit";
        result.pluginType = "Audio Unit plug-in";
        result.fileExtension = "component";
        result.defaultFolder = CAUPluginAdapter::GetDefaultFolder();
        result.hasUserFolder = false;
        result.valueClassId = CAUPluginPropertyValue::ClassId;
        result.list = ListUnits;
        return result;
    }();
    return {&GetVSTFormat(), &audioUnits};
}

} // namespace Brisk::Audio::PluginHost
