#pragma once

#include "core/serialization/ObjectClipboard.h"
#include "hosting/AudioPluginPropertyValue.h"

#include <list>
#include <memory>
#include <string>

namespace Brisk::Audio::PluginHost {

// A slot on the clipboard of the system: the plug-in with its state, the user's name for it, and which of its
// parameters were on controls. Other programs write there, too. GUI thread.
class CSlotClipboard {
public:
    // The name may be null, for a slot that has none. True when at least the plug-in is there.
    bool Copy(const IAudioPluginPropertyValue& value, const char* name, const std::list<int32_t>& params);

    bool HasPlugin() const { return objects_.CanPasteAs(IAudioPluginPropertyValue::InterfaceId, ""); }
    // A new value to be read with the next operation, which loads the plug-in; null without one.
    std::unique_ptr<IAudioPluginPropertyValue> CreateValue() const;
    bool Paste(IAudioPluginPropertyValue& value) const;
    // Empty without one.
    std::string GetName() const;

    bool HasParams() const;
    std::list<int32_t> GetParams() const;

private:
    System::IClipboard& system_ = *System::CClipboard::GetSystemClipboard();
    Serialization::CObjectClipboard objects_{&system_};
};

} // namespace Brisk::Audio::PluginHost
