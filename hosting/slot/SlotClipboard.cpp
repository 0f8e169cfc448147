/*
 * Puts a slot on the clipboard as up to three entries and reads them back: the value as a
 * serialized object, the name as plain bytes in a format of its own, the parameter indices as a
 * serialized list. Reading the value takes two steps, CreateValue and then Paste, so that the
 * caller can prepare the object in between.
 */
#include "hosting/slot/SlotClipboard.h"

#include "core/serialization/ContainerSerializer.h"

#include <cstring>

namespace Brisk::Audio::PluginHost {

namespace {

constexpr const char* ValueType = IAudioPluginPropertyValue::InterfaceId;
constexpr const char* ParamsKind = "PluginParamsMap";
constexpr const char* ParamName = "item";

Core::CCharString GetNameFormat() {
    Core::CCharString format;
    System::MakeClipboardFormatName("{A4DF3AE3-ED5B-4804-9290-FDBC9350A708}", "PluginName", format);
    return format;
}

} // namespace

bool CSlotClipboard::Copy(const IAudioPluginPropertyValue& value, const char* name,
                          const std::list<int32_t>& params) {
    // Name and parameters are written only if there are any, so those of an earlier slot must not
    // stay behind.
    objects_.Clear();
    const bool isCopied =
        objects_.Copy(static_cast<const Serialization::ITypeSerializable&>(value), ValueType, "");
    // The length includes the NUL: "Bass" takes 5 bytes.
    if (name) system_.SetData(name, static_cast<int32_t>(std::strlen(name)) + 1, GetNameFormat());
    if (!params.empty())
        objects_.Copy(Serialization::TStdContainerSerializer(params, ParamName), nullptr, ParamsKind);
    return isCopied;
}

std::unique_ptr<IAudioPluginPropertyValue> CSlotClipboard::CreateValue() const {
    return std::unique_ptr<IAudioPluginPropertyValue>(
        static_cast<IAudioPluginPropertyValue*>(objects_.CreatePastedObject(ValueType, "")));
}

bool CSlotClipboard::Paste(IAudioPluginPropertyValue& value) const {
    return objects_.Paste(value, ValueType, "");
}

std::string CSlotClipboard::GetName() const {
    const std::unique_ptr<Core::IConstBuffer> buffer(system_.GetData(GetNameFormat()));
    const auto* const text = buffer ? static_cast<const char*>(buffer->GetData()) : nullptr;
    // It may lack its NUL.
    return text ? std::string(text, strnlen(text, buffer->GetSize())) : "";
}

bool CSlotClipboard::HasParams() const { return objects_.CanPaste(nullptr, ParamsKind); }

std::list<int32_t> CSlotClipboard::GetParams() const {
    std::list<int32_t> params;
    Serialization::TStdContainerDeSerializer<int32_t, std::list<int32_t>> reader(params, ParamName);
    // A failed read may have added some items already; callers get the whole list or an empty one.
    if (!objects_.Paste(reader, nullptr, ParamsKind)) params.clear();
    return params;
}

} // namespace Brisk::Audio::PluginHost
