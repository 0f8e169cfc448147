#include "core/containers/NamedAttributes.h"

#include "core/containers/StdIterator.h"
#include "core/system/FilePath.h"

#include <cstring>
#include <string>
#include <utility>
#include <vector>

namespace Brisk::Containers {
namespace {

using Values = TStringMap<Core::CCharString>;

// Values that refer to themselves would soon fill the memory.
constexpr size_t MaxReplacedSize = 1 << 20;

struct CKeyText {
    const char* operator()(const Values::value_type& entry) const { return entry.first.GetString(); }
};
struct CValueText {
    const char* operator()(const Values::value_type& entry) const { return entry.second.GetString(); }
};

} // namespace

CNamedAttributes::CNamedAttributes(const IConstNamedAttributes& other) {
    ForEachAttribute(other, [this](const char* name, const char* value) { SetValue(name, value); });
}

const char* CNamedAttributes::GetValue(const char* name) const {
    const auto found = values_.Find(name);
    return found == values_.end() ? nullptr : found->second.GetString();
}

IConstValueIterator<const char*>* CNamedAttributes::CreateNamesIterator() const {
    return new TStdConstValueIterator<const char*, Values, CKeyText>(values_);
}

IConstValueIterator<const char*>* CNamedAttributes::CreateValuesIterator() const {
    return new TStdConstValueIterator<const char*, Values, CValueText>(values_);
}

void CNamedAttributes::SetValue(const char* name, const char* value) {
    if (name && *name) values_[name] = value;
}

void CNamedAttributes::RemoveValue(const char* name) {
    const auto found = values_.Find(name);
    if (found != values_.end()) values_.erase(found);
}

namespace {

bool Report(const IConstNamedAttributes& attributes, const char* name, bool isRead) {
    attributes.OnRead(name, nullptr, isRead);
    return isRead;
}

} // namespace

bool AttributeEquals(const IConstNamedAttributes& attributes, const char* name, const char* text) {
    const char* const value = attributes.GetValue(name);
    if (!value || !text) return false;
    const bool isEqual = std::strcmp(value, text) == 0;
    attributes.OnRead(name, text, isEqual);
    return isEqual;
}

double GetDoubleAttribute(const IConstNamedAttributes& attributes, const char* name, double defaultValue) {
    double value;
    const char* const text = attributes.GetValue(name);
    return text && Report(attributes, name, Core::CCharString::ParseDouble(text, &value) > 0) ? value
                                                                                              : defaultValue;
}

float GetFloatAttribute(const IConstNamedAttributes& attributes, const char* name, float defaultValue) {
    return static_cast<float>(GetDoubleAttribute(attributes, name, defaultValue));
}

int GetIntAttribute(const IConstNamedAttributes& attributes, const char* name, int defaultValue) {
    int value;
    const char* const text = attributes.GetValue(name);
    return text && Report(attributes, name, Core::CCharString::ParseInt(text, &value) > 0) ? value
                                                                                           : defaultValue;
}

uint32_t GetColorAttribute(const IConstNamedAttributes& attributes, const char* name, uint8_t defaultRed,
                           uint8_t defaultGreen, uint8_t defaultBlue) {
    int color = 0;
    const char* const text = attributes.GetValue(name);
    if (!text || !Report(attributes, name,
                         std::strchr(text, '#') && Core::CCharString::ParseInt(text + 1, &color, 16) > 0))
        color = defaultRed << 16 | defaultGreen << 8 | defaultBlue;
    const auto rgb = static_cast<uint32_t>(color);
    return (rgb >> 16 & 0xff) | (rgb & 0xff00) | (rgb & 0xff) << 16;
}

char* GetPathAttribute(const IConstNamedAttributes& attributes, const char* name, const char* baseFolder) {
    const char* const text = attributes.GetValue(name);
    if (!text) return nullptr;
    System::CFilePath path(text);
    path.Normalize();
    if (path.IsAbsolute()) return path.Detach();
    System::CFilePath full(baseFolder);
    full.Append(path.GetString());
    full.Normalize();
    return full.Detach();
}

bool ReplaceAttributeReferences(const IConstNamedAttributes& variables, Core::CCharString& text,
                                char delimiter) {
    const char* copied = text.GetString();
    const char* open = delimiter ? std::strchr(copied, delimiter) : nullptr;
    if (!open) return false;

    std::string result;
    bool replaced = false;
    while (const char* const close = std::strchr(open + 1, delimiter)) {
        if (const char* const value = variables.GetValue(std::string(open + 1, close).c_str())) {
            // A closing delimiter also opens the next name; then nothing lies between the two values.
            if (copied < open) result.append(copied, open);
            result += value;
            if (result.size() > MaxReplacedSize) return false;
            copied = close + 1;
            replaced = true;
        }
        open = close;
    }
    if (replaced) text = result.append(copied).c_str();
    return replaced;
}

bool ReplaceAttributeReferencesInAll(const IConstNamedAttributes& variables, INamedAttributes& target,
                                     char delimiter) {
    std::vector<std::pair<Core::CCharString, Core::CCharString>> changes;
    ForEachAttribute(target, [&](const char* name, const char* value) {
        Core::CCharString text(value);
        if (ReplaceAttributeReferences(variables, text, delimiter)) changes.emplace_back(name, text);
    });
    for (const auto& [name, value] : changes)
        target.SetValue(name, value);
    return !changes.empty();
}

} // namespace Brisk::Containers
