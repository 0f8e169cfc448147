/*
 * Sends view changes to a VST effect and names where macOS keeps such plug-ins.
 */
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "platform/macos/gui/core/ObjectiveC.h"

namespace Brisk::Audio::VSTHost {

void CVSTEditorAdapter::ChangeViews(int32_t opcode, void* parent) const {
    // Objects that the effect autoreleases during the call go when it returns.
    const GUI::Private::CAutoreleasePool pool;
    effect_->Send(opcode, 0, 0, parent);
}

const char* CVSTPluginPropertyValue::GetDefaultVSTPluginsPath() { return "/Library/Audio/Plug-ins/VST"; }

const char* CVSTPluginPropertyValue::GetVSTPluginExtension() { return "vst"; }

} // namespace Brisk::Audio::VSTHost
