#pragma once

#include "core/system/DynamicLibrary.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "tests/hosting/vst/plugins/TestPlugin.h"

#include <filesystem>
#include <memory>
#include <string>

namespace Brisk::Audio::VSTHost {

// A module of the test plug-ins, which stays loaded as long as the test looks at it.
class CTestModule {
public:
    explicit CTestModule(const char* name)
        : path_(GetFolder() + "/" + name + "." + CVSTPluginPropertyValue::GetVSTPluginExtension()),
          module_(System::LoadDynamicLibrary(path_.c_str())) {}

    // With the drive, if the system has any.
    static std::string GetFolder() { return std::filesystem::absolute(TEST_PLUGINS).string(); }
    const char* GetPath() const { return path_.c_str(); }
    CTestPluginState& GetState() const {
        void* const function = System::GetDynamicLibrarySymbol(module_.get(), "GetTestPlugin");
        return *reinterpret_cast<CTestPluginState* (*)()>(function)();
    }
    std::unique_ptr<CVSTPluginAdapter> Load(int32_t pluginID = 0) const {
        return CVSTPluginAdapter::LoadPlugin(GetPath(), pluginID);
    }

    // What the plug-in was asked since the last call: opcode, and index or value if not 0.
    std::string TakeRequests(std::initializer_list<int32_t> opcodes) const {
        std::string text;
        for (const CTestPluginState::CRequest& request : std::exchange(GetState().requests, {})) {
            if (std::find(opcodes.begin(), opcodes.end(), request.opcode) == opcodes.end()) continue;
            text += std::to_string(request.opcode);
            if (request.index != 0) text += " #" + std::to_string(request.index);
            if (request.value != 0) text += " " + std::to_string(request.value);
            if (request.opt != 0) text += " " + std::to_string(static_cast<int>(request.opt));
            text += ";";
        }
        return text;
    }
    // As the plug-in.
    intptr_t AskHost(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* ptr = nullptr) const {
        return GetState().host(GetState().effect, opcode, index, value, ptr, 0);
    }

private:
    std::string path_;
    CVSTPluginAdapter::CModule module_;
};

} // namespace Brisk::Audio::VSTHost
