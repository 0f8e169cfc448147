#pragma once

#include "core/MessageLog.h"
#include "core/containers/NamedAttributes.h"
#include "core/serialization/DataStream.h"

namespace Brisk::AppEngine {

// New names for elements, with attributes that a use need not repeat.
class CDefineParser : public virtual Serialization::ISerializable {
public:
    // The log may be null.
    explicit CDefineParser(Core::IMessageLog* log) : log_(log) {}

    // The attribute "base_type" names the element that the new one stands for. Replaces an older definition.
    void Define(const char* name, const Containers::IConstNamedAttributes& attributes);
    void AddDefinition(const char* name, const Containers::IConstNamedAttributes& attributes);
    void Undefine(const char* name);
    void Clear() { definitions_.clear(); }

    // Adds the attributes that a use lacks and gives the base type; null for a name without definition.
    const char* Expand(const char* name, Containers::INamedAttributes& attributes) const;
    const char* GetBaseType(const char* name) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // Adds to what is there, which wins.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    Core::IMessageLog* log_;
    Containers::TStringMap<Containers::CNamedAttributes> definitions_;
};

} // namespace Brisk::AppEngine
