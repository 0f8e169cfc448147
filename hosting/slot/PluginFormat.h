#pragma once

#include "hosting/AudioPluginPropertyValue.h"

#include <functional>
#include <string>
#include <vector>

namespace Brisk::Audio::PluginHost {

// A slot value as its own class; null when it is of another.
template <class Value>
Value* GetValueAs(IAudioPluginPropertyValue& value) {
    return static_cast<Value*>(value.GetInterface(Value::ClassId));
}

// A kind of plug-ins that the user can load into a slot from their files.
struct CPluginFormat {
    struct CChoice {
        std::string name;
        // Into a value of the format. False when there is no such plug-in.
        std::function<bool(IAudioPluginPropertyValue&)> load;
    };

    // How menus, file dialogs and messages call it.
    const char* name;
    const char* fileType;
    const char* pluginType;
    // Without the dot.
    const char* fileExtension;
    const char* defaultFolder;
    // Whether the skin may name another folder.
    bool hasUserFolder;
    // Of the slot values.
    const char* valueClassId;
    // What a file holds; never empty, so that there is always something to try.
    std::vector<CChoice> (*list)(const std::string& path);
};

const CPluginFormat& GetVSTFormat();
// Those of this system, in the order of menus.
std::vector<const CPluginFormat*> GetPluginFormats();

} // namespace Brisk::Audio::PluginHost
