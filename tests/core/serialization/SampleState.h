#pragma once

#include "core/DynamicVector.h"
#include "core/containers/NamedAttributes.h"
#include "core/serialization/ContainerSerializer.h"

#include <list>
#include <memory>
#include <string>
#include <vector>

// Objects as the system saves them, small enough for tests: polymorphic functions that may hold one another,
// and a state with every kind of stored value.
namespace Brisk::Sample {

class IShape : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* InterfaceId = "{5B9E8A64-2C7D-4F0B-9E53-1A2B3C4D5E6F}";
    virtual IShape* Clone() const = 0;
};

// A curve through points.
class CCurve : public virtual IShape {
public:
    static constexpr const char* ClassId = "{0C3F1D52-8E47-4B6A-A1D0-77C2E9B4F315}";
    CCurve() = default;
    explicit CCurve(const std::vector<double>& values);

    const char* GetTypeId() const override { return ClassId; }
    IShape* Clone() const override { return new CCurve(*this); }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    Core::TDynamicVector<double> points;
};

// A factor applied to another shape.
class CScaled : public virtual IShape {
public:
    static constexpr const char* ClassId = "{D2A97B10-64F5-4C1E-8B3F-05E6A8C71D29}";
    CScaled() = default;
    CScaled(double initialFactor, IShape* owned) : factor(initialFactor), inner(owned) {}
    CScaled(const CScaled& other)
        : factor(other.factor), inner(other.inner ? other.inner->Clone() : nullptr) {}

    const char* GetTypeId() const override { return ClassId; }
    IShape* Clone() const override { return new CScaled(*this); }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    double factor = 1;
    std::unique_ptr<IShape> inner;
};

class CState : public virtual Serialization::ISerializable {
public:
    using Param = Serialization::TSerializableNamedValue<double>;
    using Shape = Serialization::TSerializableNamedTypedPointer<IShape>;

    CState() = default;
    CState(const CState&) = delete;
    CState& operator=(const CState&) = delete;
    ~CState() override;

    // A state with a value in every member, among them numbers that are hard to keep.
    void Fill();

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // Reads all it can.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    Core::CCharString title;
    int64_t position = 0;
    float gain = 0;
    std::string samples;
    std::list<Param> params;
    std::list<Shape> shapes;
    Containers::CNamedAttributes attributes;
};

} // namespace Brisk::Sample
