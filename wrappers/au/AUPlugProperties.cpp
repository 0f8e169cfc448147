/*
 * Answers the host's questions about the Audio Unit's properties, and handles its state and
 * factory presets. A host asks GetPropertyInfo for size and access, then goes through GetProperty
 * and SetProperty; global ids known here are handled here, and the rest go to AUMIDIEffectBase.
 * The state is the base class's dictionary with one more entry, the text of a state document,
 * which SaveState adds and RestoreState looks for. Preset numbers are positions in the manager's
 * factory list, so GetPresets and NewFactoryPresetSet must see the same order.
 */
#include "audio/plugin/PresetsManager.h"
#include "audio/plugin/StateDocument.h"
#include "core/system/FilePath.h"
#include "core/system/ModuleLocation.h"
#include "platform/macos/CFText.h"
#include "separation/plugin/ProductDefinition.h"
#include "wrappers/au/AUPlug.h"

#include <algorithm>
#include <cstring>

// Properties, the state and presets.
namespace BriskExt::AUPlugin {

using namespace Brisk;

namespace {

// Announced for the editor's bundle, but never answered.
constexpr AudioUnitPropertyID ReservedProperty = 1000;

// What GetPropertyInfo reports for one id. The writable rows are the two that SetProperty handles
// itself, so a new writable row needs a branch there too.
struct CProperty {
    AudioUnitPropertyID id;
    UInt32 size;
    bool writable;
};
// All of them are global.
constexpr CProperty Properties[] = {
    {kAudioUnitProperty_CocoaUI, sizeof(AudioUnitCocoaViewInfo), false},
    {kAudioUnitProperty_ParameterStringFromValue, sizeof(AudioUnitParameterStringFromValue), false},
    {kAudioUnitProperty_ParameterValueFromString, sizeof(AudioUnitParameterValueFromString), false},
    {kAudioUnitProperty_MIDIOutputCallbackInfo, sizeof(CFArrayRef), false},
    {kAudioUnitProperty_MIDIOutputCallback, sizeof(AUMIDIOutputCallbackStruct), true},
    {kAudioUnitProperty_OfflineRender, sizeof(UInt32), true},
    {ReservedProperty, sizeof(UInt32), false},
    {CAUPlug::GUIProperty, sizeof(void*), false},
};

// SaveState and RestoreState share this key. With another one, existing projects would still
// restore the base class's part, but the plug-in's own document would be skipped without an error.
CFStringRef GetStateKey() { return CFSTR("PLV_PluginState"); }

// Beside the folder of the module's file.
OSStatus GetCocoaView(AudioUnitCocoaViewInfo& info) {
    const System::CModuleLocation module(nullptr);
    System::CFilePath path;
    // For a module at P.component/Contents/MacOS/P this is the MacOS folder. A trailing separator
    // has to go before the second GetFolder, which then yields Contents, and the result is
    // Contents/Resources plus the bundle's name.
    path.Adopt(System::CFilePath(module.GetPath()).GetFolder());
    path.RemoveTrailingSeparators();
    path.Adopt(path.GetFolder());
    path.Append("Resources");
    path.Append(Audio::Plugin::GetCocoaViewBundleName());
    const char* const text = path.GetString();
    info.mCocoaAUViewBundleLocation = CFURLCreateFromFileSystemRepresentation(
        nullptr, reinterpret_cast<const uint8_t*>(text), static_cast<CFIndex>(std::strlen(text)), false);
    // The URL is built from the text alone, so a bundle missing on disk does not end here. URL and
    // class name are both created for the caller, who has to release them.
    if (!info.mCocoaAUViewBundleLocation) return fnfErr;
    info.mCocoaAUViewClass[0] = MakeText(Audio::Plugin::GetCocoaViewFactoryClassName());
    return noErr;
}

} // namespace

OSStatus CAUPlug::GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                  UInt32& size, bool& writable) {
    const auto* const property = std::find_if(std::begin(Properties), std::end(Properties),
                                              [=](const CProperty& p) { return p.id == id; });
    if (scope != kAudioUnitScope_Global || property == std::end(Properties))
        return AUMIDIEffectBase::GetPropertyInfo(id, scope, element, size, writable);
    const bool isForParam = id == kAudioUnitProperty_ParameterStringFromValue ||
                            id == kAudioUnitProperty_ParameterValueFromString;
    if (isForParam && !FindParam(element)) return kAudioUnitErr_InvalidElement;
    size = property->size;
    writable = property->writable;
    return noErr;
}

OSStatus CAUPlug::GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                              void* data) {
    if (scope != kAudioUnitScope_Global) return AUMIDIEffectBase::GetProperty(id, scope, element, data);
    switch (id) {
    case kAudioUnitProperty_CocoaUI:
        return GetCocoaView(*static_cast<AudioUnitCocoaViewInfo*>(data));
    case kAudioUnitProperty_ParameterStringFromValue: {
        auto& question = *static_cast<AudioUnitParameterStringFromValue*>(data);
        if (!FindParam(question.inParamID)) return kAudioUnitErr_InvalidElement;
        question.outString = CopyStringFromValue(question.inParamID, question.inValue);
        return noErr;
    }
    case kAudioUnitProperty_ParameterValueFromString: {
        auto& question = *static_cast<AudioUnitParameterValueFromString*>(data);
        if (!FindParam(question.inParamID)) return kAudioUnitErr_InvalidElement;
        return ValueFromString(question.inParamID, question.inString, question.outValue)
                   ? OSStatus{noErr}
                   : OSStatus{kAudioUnitErr_InvalidPropertyValue};
    }
    case kAudioUnitProperty_MIDIOutputCallbackInfo: {
        // With null callbacks the array neither retains nor releases its items, which suits a
        // constant string that lives as long as the program. The array itself goes to the caller
        // with its reference.
        const CFMutableArrayRef names = CFArrayCreateMutable(nullptr, 1, nullptr);
        CFArrayAppendValue(names, CFSTR("MIDI Out"));
        *static_cast<CFArrayRef*>(data) = names;
        return noErr;
    }
    case kAudioUnitProperty_OfflineRender:
        *static_cast<UInt32*>(data) = isOffline_;
        return noErr;
    case GUIProperty:
        *static_cast<Audio::Plugin::IPluginGUI**>(data) = internals_.GetGUI();
        return noErr;
    default:
        return AUMIDIEffectBase::GetProperty(id, scope, element, data);
    }
}

OSStatus CAUPlug::SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                              const void* data, UInt32 size) {
    // The size must match exactly: for a UInt32, 4 bytes pass, while 8 bytes or null data give
    // kAudioUnitErr_InvalidParameter and leave the target as it was. memcpy makes no demand on the
    // alignment of data.
    const auto read = [=](auto& value) {
        if (!data || size != sizeof value) return OSStatus{kAudioUnitErr_InvalidParameter};
        std::memcpy(&value, data, sizeof value);
        return OSStatus{noErr};
    };
    if (scope == kAudioUnitScope_Global && id == kAudioUnitProperty_MIDIOutputCallback)
        return read(midiOutput_);
    if (scope != kAudioUnitScope_Global || id != kAudioUnitProperty_OfflineRender)
        return AUMIDIEffectBase::SetProperty(id, scope, element, data, size);
    UInt32 isOffline = 0;
    const OSStatus result = read(isOffline);
    if (result == noErr) isOffline_ = isOffline != 0;
    return result;
}

OSStatus CAUPlug::SaveState(CFPropertyListRef* state) {
    const OSStatus result = AUMIDIEffectBase::SaveState(state);
    if (result != noErr) return result;
    Audio::Plugin::CStateDocument document;
    Core::CCharString text;
    if (!internals_.SaveState(document) || !document.SaveToText(text)) return noErr;
    // The closing zero is stored as well: 500 characters make 501 bytes.
    const TReleased<CFDataRef> data(
        CFDataCreate(nullptr, reinterpret_cast<const uint8_t*>(text.GetString()), text.GetLength() + 1));
    // The dictionary is new and ours until we give it away.
    CFDictionarySetValue(static_cast<CFMutableDictionaryRef>(const_cast<void*>(*state)), GetStateKey(),
                         data.get());
    return noErr;
}

OSStatus CAUPlug::RestoreState(CFPropertyListRef state) {
    const OSStatus result = AUMIDIEffectBase::RestoreState(state);
    if (result != noErr) return result;
    const CFTypeRef value = CFDictionaryGetValue(static_cast<CFDictionaryRef>(state), GetStateKey());
    // A state without the entry, or with one of another type, still counts as restored: the base
    // class has taken its part, and no document is loaded.
    if (!value || CFGetTypeID(value) != CFDataGetTypeID()) return noErr;
    const auto data = static_cast<CFDataRef>(value);
    if (CFDataGetLength(data) == 0) return noErr;
    const auto* const text = reinterpret_cast<const char*>(CFDataGetBytePtr(data));
    Audio::Plugin::CStateDocument document;
    // strnlen stops at the stored zero or at the end of the data, so text without a closing zero
    // is not read past its end. The history takes an entry only when the document was both parsed
    // and loaded.
    if (document.LoadInPlace({text, strnlen(text, static_cast<size_t>(CFDataGetLength(data)))}) &&
        internals_.LoadState(document))
        internals_.GetHistory().StoreState();
    return noErr;
}

OSStatus CAUPlug::GetPresets(CFArrayRef* presets) {
    if (!presets) return noErr;
    auto& list = internals_.GetPresetsManager().GetFactoryPresets();
    presets_.clear();
    presetNames_.clear();
    for (int32_t i = 0; i < list.GetCount(); ++i) {
        presetNames_.emplace_back(MakeText(list.GetAt(i).GetName()));
        presets_.push_back({i, presetNames_.back().get()});
    }
    // Filled in a second loop, since the array keeps bare pointers into presets_, and push_back
    // could still have moved the records. They hold until the next call clears both lists, which
    // also own the names.
    const CFMutableArrayRef array = CFArrayCreateMutable(nullptr, list.GetCount(), nullptr);
    for (const AUPreset& preset : presets_)
        CFArrayAppendValue(array, &preset);
    *presets = array;
    return noErr;
}

OSStatus CAUPlug::NewFactoryPresetSet(const AUPreset& preset) {
    auto& list = internals_.GetPresetsManager().GetFactoryPresets();
    if (preset.presetNumber < 0 || preset.presetNumber >= list.GetCount())
        return kAudioUnitErr_InvalidProperty;
    Audio::Plugin::IPreset& chosen = list.GetAt(preset.presetNumber);
    if (!chosen.Load()) return kAudioUnitErr_InvalidPropertyValue;
    // Comes after a successful Load, so a preset that fails to load changes neither the history
    // nor the current preset.
    internals_.GetHistory().StoreState();
    const TReleased<CFStringRef> name(MakeText(chosen.GetName()));
    SetAFactoryPresetAsCurrent({preset.presetNumber, name.get()});
    return noErr;
}

} // namespace BriskExt::AUPlugin
