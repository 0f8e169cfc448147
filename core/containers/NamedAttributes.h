#pragma once

#include "core/CharString.h"
#include "core/Iterator.h"
#include "core/containers/Count.h"
#include "core/containers/StringMap.h"

#include <cstdint>
#include <memory>

namespace Brisk::Containers {

// A map from names to texts, such as the attributes of a skin element or the variables of a skin.
class IConstNamedAttributes : public virtual IConstCount {
public:
    // Null when the name is absent. The text belongs to the map and stays until the attribute changes.
    virtual const char* GetValue(const char* name) const = 0;
    // New iterators that the caller destroys. Both walk in the same order, which has no meaning.
    virtual IConstValueIterator<const char*>* CreateNamesIterator() const = 0;
    virtual IConstValueIterator<const char*>* CreateValuesIterator() const = 0;
    // The readers below tell here whether a value that is there was the keyword that they asked for or, with
    // null, whether it could be read as a number or colour.
    virtual void OnRead(const char* /*name*/, const char* /*keyword*/, bool /*fits*/) const {}
};

class INamedAttributes : public virtual IConstNamedAttributes {
public:
    // Copies both texts. An empty name is ignored, a null value is stored as an empty one.
    virtual void SetValue(const char* name, const char* value) = 0;
    virtual void RemoveValue(const char* name) = 0;
    virtual void Clear() = 0;
};

class CNamedAttributes : public virtual INamedAttributes {
public:
    CNamedAttributes() = default;
    CNamedAttributes(const IConstNamedAttributes& other);
    CNamedAttributes(const CNamedAttributes&) = default;
    CNamedAttributes& operator=(const CNamedAttributes&) = default;

    int32_t GetCount() const override { return static_cast<int32_t>(values_.size()); }
    const char* GetValue(const char* name) const override;
    IConstValueIterator<const char*>* CreateNamesIterator() const override;
    IConstValueIterator<const char*>* CreateValuesIterator() const override;

    void SetValue(const char* name, const char* value) override;
    void RemoveValue(const char* name) override;
    void Clear() override { values_.clear(); }

private:
    TStringMap<Core::CCharString> values_;
};

// Calls function(name, value) for every attribute.
template <class Function>
void ForEachAttribute(const IConstNamedAttributes& attributes, Function function) {
    const std::unique_ptr<IConstValueIterator<const char*>> name(attributes.CreateNamesIterator());
    const std::unique_ptr<IConstValueIterator<const char*>> value(attributes.CreateValuesIterator());
    value->First();
    for (name->First(); !name->IsEnd() && !value->IsEnd(); name->Next(), value->Next())
        function(name->GetCurrent(), value->GetCurrent());
}

// Readers of typed attributes. An absent or unreadable one gives the default; numbers may have text behind
// them.
bool AttributeEquals(const IConstNamedAttributes& attributes, const char* name, const char* text);
double GetDoubleAttribute(const IConstNamedAttributes& attributes, const char* name, double defaultValue);
float GetFloatAttribute(const IConstNamedAttributes& attributes, const char* name, float defaultValue);
int GetIntAttribute(const IConstNamedAttributes& attributes, const char* name, int defaultValue);
// Reads "#RRGGBB". Red lies in bits 0 to 7 of the result, green in 8 to 15, blue in 16 to 23.
uint32_t GetColorAttribute(const IConstNamedAttributes& attributes, const char* name, uint8_t defaultRed,
                           uint8_t defaultGreen, uint8_t defaultBlue);
// A new normalized path that the caller frees with delete[], null when the attribute is absent. Relative
// paths start at the base folder.
char* GetPathAttribute(const IConstNamedAttributes& attributes, const char* name, const char* baseFolder);

// Puts the values of variables in the place of their names between delimiters: "size=$w$" becomes "size=10".
// Names that are no variables stay, and so does a text that would grow beyond a megabyte. True when something
// was replaced.
bool ReplaceAttributeReferences(const IConstNamedAttributes& variables, Core::CCharString& text,
                                char delimiter);
bool ReplaceAttributeReferencesInAll(const IConstNamedAttributes& variables, INamedAttributes& target,
                                     char delimiter);

} // namespace Brisk::Containers
