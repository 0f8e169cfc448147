/*
 * Supplies the Windows side of VST hosting: where plug-ins lie by default, their file extension,
 * and how an editor's parent reaches the effect.
 */
#include "core/system/SpecialFolders.h"
#include "hosting/vst/VSTPluginPropertyValue.h"

namespace Brisk::Audio::VSTHost {

void CVSTEditorAdapter::ChangeViews(int32_t opcode, void* parent) const {
    effect_->Send(opcode, 0, 0, parent);
}

const char* CVSTPluginPropertyValue::GetDefaultVSTPluginsPath() {
    // Static, so that the returned pointer stays valid after the call.
    static const std::string folder = System::GetProgramFilesFolder();
    return folder.c_str();
}

const char* CVSTPluginPropertyValue::GetVSTPluginExtension() { return "dll"; }

} // namespace Brisk::Audio::VSTHost
