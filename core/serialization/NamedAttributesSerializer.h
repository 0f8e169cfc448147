#pragma once

#include "core/containers/NamedAttributes.h"
#include "core/serialization/DataStream.h"

namespace Brisk::Serialization {

// A set of attributes in a stream: "namedValues" holds the list "item" of names and values, sorted by name so
// that equal sets give equal texts. The serializers refer to the set.

class CNamedAttributesSerializer : public virtual ISerialize {
public:
    explicit CNamedAttributesSerializer(const Containers::IConstNamedAttributes* source) : source_(source) {}
    bool Serialize(IWriteDataStream& stream) const override;

private:
    const Containers::IConstNamedAttributes* source_;
};

// Replaces the whole set. After a failure it is empty.
class CNamedAttributesDeSerializer : public virtual IDeSerialize {
public:
    explicit CNamedAttributesDeSerializer(Containers::INamedAttributes* target) : target_(target) {}
    bool DeSerialize(const IReadDataStream& stream) override;

private:
    Containers::INamedAttributes* target_;
};

// Both directions in one, for TSerializableNamedPointer.
class CSerializableNamedAttributes : public virtual ISerializable {
public:
    explicit CSerializableNamedAttributes(Containers::INamedAttributes* attributes)
        : serializer_(attributes), deserializer_(attributes) {}
    bool Serialize(IWriteDataStream& stream) const override { return serializer_.Serialize(stream); }
    bool DeSerialize(const IReadDataStream& stream) override { return deserializer_.DeSerialize(stream); }

private:
    CNamedAttributesSerializer serializer_;
    CNamedAttributesDeSerializer deserializer_;
};

} // namespace Brisk::Serialization
