/*
 * Keeps attribute sets by element name and merges them into the elements that use the name. Define
 * replaces an entry, whereas AddDefinition and DeSerialize leave an existing one alone. Both ways
 * in demand a "base_type", so a null from GetBaseType or Expand means that the name is unknown.
 */
#include "skin/parser/DefineParser.h"

#include "core/serialization/NamedAttributesSerializer.h"
#include "core/serialization/NamedValue.h"

#include <string>

namespace Brisk::AppEngine {
namespace {

std::string GetItemName(int32_t index) { return "item" + std::to_string(index); }

using Item = Serialization::TSerializableNamedPointer<Serialization::CSerializableNamedAttributes>;

} // namespace

void CDefineParser::Define(const char* name, const Containers::IConstNamedAttributes& attributes) {
    // Asked before Undefine, after which every name would look new.
    const bool isKnown = GetBaseType(name) != nullptr;
    // emplace keeps an entry that is already there, so the old one has to go first.
    Undefine(name);
    AddDefinition(name, attributes);
    if (isKnown && log_) {
        const std::string message = std::string(name) + ": this element has already been defined. The new "
                                                        "definition overrides the previous one.";
        log_->AddMessage(1, message.c_str());
    }
}

void CDefineParser::AddDefinition(const char* name, const Containers::IConstNamedAttributes& attributes) {
    const char* fault = nullptr;
    if (!attributes.GetValue("base_type"))
        fault = ": invalid definition, the mandatory 'base_type' attribute is not defined";
    else if (Containers::AttributeEquals(attributes, "base_type", name))
        fault = ": base_type cannot be the same as the defined element name.";
    if (!fault)
        definitions_.emplace(name, Containers::CNamedAttributes(attributes));
    else if (log_)
        log_->AddMessage(0, (std::string(name) + fault).c_str());
}

void CDefineParser::Undefine(const char* name) {
    const auto found = definitions_.Find(name);
    if (found != definitions_.end()) definitions_.erase(found);
}

// What the use sets wins. With a definition of base_type=KNOB and size=10, a use with size=20
// keeps 20, gains the base_type and gets "KNOB" back. Goes one step only: a base that is itself
// defined takes another call.
const char* CDefineParser::Expand(const char* name, Containers::INamedAttributes& attributes) const {
    const auto found = definitions_.Find(name);
    if (found == definitions_.end()) return nullptr;
    Containers::ForEachAttribute(found->second, [&](const char* attribute, const char* value) {
        if (!attributes.GetValue(attribute)) attributes.SetValue(attribute, value);
    });
    return found->second.GetValue("base_type");
}

const char* CDefineParser::GetBaseType(const char* name) const {
    const auto found = definitions_.Find(name);
    return found == definitions_.end() ? nullptr : found->second.GetValue("base_type");
}

bool CDefineParser::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("itemsCount", static_cast<int32_t>(definitions_.size()));
    int32_t index = 0;
    for (const auto& [name, attributes] : definitions_) {
        Containers::CNamedAttributes copy(attributes);
        Serialization::CSerializableNamedAttributes value(&copy);
        // The write stands before "&& ok", so one failure does not keep the later items from being
        // written.
        ok = stream.WriteObject(GetItemName(index++).c_str(), Item(name.GetString(), &value)) && ok;
    }
    return ok;
}

// Items read before a failure stay. One without "base_type" is skipped and does not count as a
// failure.
bool CDefineParser::DeSerialize(const Serialization::IReadDataStream& stream) {
    int32_t count = 0;
    if (!stream.ReadInt("itemsCount", count)) return false;
    for (int32_t i = 0; i < count; ++i) {
        Containers::CNamedAttributes attributes;
        Serialization::CSerializableNamedAttributes value(&attributes);
        Item item(nullptr, &value);
        if (!stream.ReadObject(GetItemName(i).c_str(), item)) return false;
        if (attributes.GetValue("base_type")) definitions_.emplace(item.name.GetString(), attributes);
    }
    return true;
}

} // namespace Brisk::AppEngine
