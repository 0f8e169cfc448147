#pragma once

#include "core/Ownership.h"
#include "datamodel/ObjectInfo.h"
#include "datamodel/ParamPositionMapper.h"

namespace Brisk::DataModel::Objects {

class IConstParamInfo : public virtual IConstObjectInfo {
public:
    static constexpr const char* InterfaceId = "{DFBF1DCC-A091-49ea-A2A0-6A347FDEB201}";

    virtual EParamType GetType() const = 0;
    // May be null.
    virtual const char* GetUnit() const = 0;
    virtual const IParamValueToText& GetValueToText() const = 0;
    virtual const IParamPositionMapper& GetPositionMapper() const = 0;
    virtual double GetMin() const = 0;
    virtual double GetDefault() const = 0;
    virtual double GetMax() const = 0;
};

class IParamInfo : public virtual IConstParamInfo, public virtual IObjectInfo {
public:
    virtual void SetType(EParamType type) = 0;
    virtual void SetUnit(const char* unit) = 0;
    virtual void SetMin(double min) = 0;
    // Not clamped into the range.
    virtual void SetDefault(double value) = 0;
    virtual void SetMax(double max) = 0;
    // Never null. An owned converter dies with the info or when another replaces it.
    virtual void SetValueToText(IParamValueToText* converter, bool owned) = 0;
};

// Describes a parameter or an axis.
class CParamInfo : public virtual IParamInfo {
public:
    // A real parameter with empty texts and the range 0..0, as every object that describes itself starts.
    CParamInfo() : CParamInfo(EParamType::Real, "", "", "", nullptr, nullptr, 0, 0, 0) {}
    // Takes over the converter and the mapper. Without them it prints whole numbers or two decimals, by type,
    // and maps along a straight line that follows type and range.
    CParamInfo(EParamType type, const char* name, const char* unit, const char* comment,
               IParamValueToText* converter, IParamPositionMapper* mapper, double min, double max,
               double defaultValue);
    // Owns clones of the other's converter and mapper; the cloned mapper no longer follows SetMin and SetMax.
    explicit CParamInfo(const IConstParamInfo& other);
    CParamInfo(const CParamInfo& other) : CParamInfo(static_cast<const IConstParamInfo&>(other)) {}

    const char* GetName() const override { return name_.Get(); }
    const char* GetComment() const override { return comment_.Get(); }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }
    EParamType GetType() const override { return type_; }
    const char* GetUnit() const override { return unit_.Get(); }
    const IParamValueToText& GetValueToText() const override { return *converter_.Get(); }
    const IParamPositionMapper& GetPositionMapper() const override { return *mapper_.Get(); }
    double GetMin() const override { return min_; }
    double GetDefault() const override { return default_; }
    double GetMax() const override { return max_; }

    void SetType(EParamType type) override;
    void SetName(const char* name) override { SetText(name_, name); }
    void SetUnit(const char* unit) override { SetText(unit_, unit); }
    void SetComment(const char* comment) override { SetText(comment_, comment); }
    void SetMin(double min) override;
    void SetDefault(double value) override;
    void SetMax(double max) override;
    void SetValueToText(IParamValueToText* converter, bool owned) override;

    // Everything, with clones of the converter and the mapper; notifies once.
    virtual void CopyFrom(const IConstParamInfo& other);
    // Null brings back the straight line.
    virtual void SetPositionMapper(IParamPositionMapper* mapper, bool owned);
    CParamInfo& operator=(const IConstParamInfo& other) { return CopyFrom(other), *this; }
    CParamInfo& operator=(const CParamInfo& other) { return CopyFrom(other), *this; }

private:
    void SetText(CNullableText& field, const char* text);
    bool SetNumber(double& field, double value);

    EParamType type_;
    CNullableText name_;
    CNullableText unit_;
    CNullableText comment_;
    double min_;
    double max_;
    double default_;
    CLinearPositionMapper linearMapper_;
    Core::TOwnership<IParamValueToText> converter_;
    Core::TOwnership<IParamPositionMapper> mapper_;
    mutable Core::CEventProvider changeEvent_;
};

} // namespace Brisk::DataModel::Objects
