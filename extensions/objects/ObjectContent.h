#pragma once

#include "core/serialization/DataStream.h"
#include "skin/model/ObjectsGroup.h"

// The value of any model object in a stream: of a group, those of its members.
namespace Brisk::AppEngine {

// Whether there is a value of that name, readable or not.
bool HasValue(const Serialization::IReadDataStream& stream, const char* name);

// False for an object that has no value, or when the stream refuses it.
bool WriteObjectValue(Serialization::IWriteDataStream& stream, const char* name,
                      const Runtime::IDynamicObject& object);
// An object whose value is missing gets its default, unless the stream holds only what changed. False for an
// object that takes no value, and for a value that cannot be read, which changes nothing. Of a group the rest
// is read all the same.
bool ReadObjectValue(const Serialization::IReadDataStream& stream, const char* name,
                     Runtime::IDynamicObject& object);

class CObjectsGroupContentSerializer : public virtual Serialization::ISerialize {
public:
    explicit CObjectsGroupContentSerializer(const DataModel::IConstObjectsGroup* group) : group_(group) {}
    bool Serialize(Serialization::IWriteDataStream& stream) const override;

private:
    const DataModel::IConstObjectsGroup* group_;
};

class CObjectsGroupContentDeSerializer : public virtual Serialization::IDeSerialize {
public:
    explicit CObjectsGroupContentDeSerializer(DataModel::IObjectsGroup* group) : group_(group) {}
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    DataModel::IObjectsGroup* group_;
};

} // namespace Brisk::AppEngine
