#pragma once

#include "core/runtime/DynamicObject.h"
#include "core/serialization/DataStream.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ObjectInfo.h"

#include <memory>

namespace Brisk::DataModel::Objects {

// The value of a custom property: an object of any class that copies, compares and stores itself, such as
// recorded audio.
class IDynamicPropertyValue : public virtual Runtime::IDynamicObject,
                              public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* InterfaceId = "{DED55871-A4C3-4ccf-856E-9EBFB0637FD9}";

    // A new copy that the caller owns.
    virtual IDynamicPropertyValue* Clone() const = 0;
    virtual bool IsEqual(const IDynamicPropertyValue& other) const = 0;
};

// What a custom property holds as long as nothing else is set.
class CEmptyDynamicPropertyValue : public virtual IDynamicPropertyValue {
public:
    static constexpr const char* ClassId = "{161949FE-1A10-44e5-80F6-0B946CA65F5B}";

    // The object itself under its class id.
    void* GetInterface(const char* id) override;
    const void* GetConstInterface(const char* id) const override;
    IDynamicPropertyValue* Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;
    const char* GetTypeId() const override { return ClassId; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }
};

class IConstCustomPropertyInfo : public virtual IConstObjectInfo {
public:
    // Stands for the type of the property's values. An empty one leaves it open.
    virtual const IDynamicPropertyValue& GetValueFactory() const = 0;
    // May be null.
    virtual const IDynamicPropertyValue* GetDefaultValue() const = 0;
};

// Whether the property is made for the value. The empty value suits all.
bool IsValueOf(const IConstCustomPropertyInfo& info, const IDynamicPropertyValue& value);

class CCustomPropertyInfo : public CObjectInfo, public virtual IConstCustomPropertyInfo {
public:
    // Keeps clones of the default value, which may be null, and of the value factory, by default an empty
    // value.
    explicit CCustomPropertyInfo(const char* name = nullptr, const char* comment = nullptr,
                                 const IDynamicPropertyValue* defaultValue = nullptr,
                                 const IDynamicPropertyValue& valueFactory = CEmptyDynamicPropertyValue());
    explicit CCustomPropertyInfo(const IConstCustomPropertyInfo& other);
    CCustomPropertyInfo(const CCustomPropertyInfo& other)
        : CCustomPropertyInfo(static_cast<const IConstCustomPropertyInfo&>(other)) {}

    const IDynamicPropertyValue& GetValueFactory() const override { return *valueFactory_; }
    const IDynamicPropertyValue* GetDefaultValue() const override { return defaultValue_.get(); }

    // Everything, with clones of both values; notifies once.
    void CopyFrom(const IConstCustomPropertyInfo& other);
    CCustomPropertyInfo& operator=(const CCustomPropertyInfo& other) { return CopyFrom(other), *this; }

private:
    std::unique_ptr<const IDynamicPropertyValue> valueFactory_;
    std::unique_ptr<const IDynamicPropertyValue> defaultValue_;
};

} // namespace Brisk::DataModel::Objects
