#pragma once

#include "datamodel/ParamInfo.h"
#include "math/Function.h"

#include <array>
#include <memory>

// Curves and surfaces are described by one parameter info for each axis; the last axis is the value.
namespace Brisk::DataModel::Objects {

class IConstCurveInfo : public virtual IConstObjectInfo {
public:
    using Function = Math::IFunction;
    static constexpr size_t AxisCount = 2;

    virtual const IConstParamInfo& GetXInfo() const = 0;
    virtual const IConstParamInfo& GetYInfo() const = 0;
    // Stays the info's own, and valid until the info changes.
    virtual const Math::IFunction& GetDefaultFunction() const = 0;
};

class IConstSurfaceInfo : public virtual IConstObjectInfo {
public:
    using Function = Math::IBinaryFunction;
    static constexpr size_t AxisCount = 3;

    virtual const IConstParamInfo& GetXInfo() const = 0;
    virtual const IConstParamInfo& GetYInfo() const = 0;
    virtual const IConstParamInfo& GetZInfo() const = 0;
    virtual const Math::IBinaryFunction& GetDefaultFunction() const = 0;
};

// What both infos share. Every change of an axis info is announced as the info's own.
template <class InfoI>
class TFunctionInfo : public virtual InfoI {
public:
    using Function = typename InfoI::Function;

    ~TFunctionInfo() override;

    const char* GetName() const override { return name_.Get(); }
    const char* GetComment() const override { return comment_.Get(); }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }
    const IConstParamInfo& GetXInfo() const override { return axes_[0]; }
    const IConstParamInfo& GetYInfo() const override { return axes_[1]; }
    // The function that came with CopyFrom, else a constant that follows the default of the value axis.
    const Function& GetDefaultFunction() const override;

    void SetName(const char* name) { SetText(name_, name); }
    void SetComment(const char* comment) { SetText(comment_, comment); }
    // The axes themselves, to be described in place.
    CParamInfo& GetXInfo() { return axes_[0]; }
    CParamInfo& GetYInfo() { return axes_[1]; }
    void SetXInfo(const IConstParamInfo& info) { axes_[0].CopyFrom(info); }
    void SetYInfo(const IConstParamInfo& info) { axes_[1].CopyFrom(info); }

    // Everything, with a clone of the other's default function; notifies once.
    void CopyFrom(const InfoI& other);

protected:
    TFunctionInfo(const char* name, const char* comment);
    explicit TFunctionInfo(const InfoI& other);

    std::array<CParamInfo, InfoI::AxisCount> axes_;

private:
    void SetText(CNullableText& field, const char* text);
    void Copy(const InfoI& other);
    void ConnectAxes();
    void DisconnectAxes();
    void OnAxisInfoChanged();

    CNullableText name_;
    CNullableText comment_;
    mutable Core::CEventProvider changeEvent_;
    Core::TCommand<TFunctionInfo> axisListener_{this, &TFunctionInfo::OnAxisInfoChanged};
    std::unique_ptr<const Function> copiedDefault_;
    mutable std::unique_ptr<const Function> constantDefault_;
};

extern template class TFunctionInfo<IConstCurveInfo>;
extern template class TFunctionInfo<IConstSurfaceInfo>;

class CCurveInfo : public TFunctionInfo<IConstCurveInfo> {
public:
    explicit CCurveInfo(const char* name = "", const char* comment = "") : TFunctionInfo(name, comment) {}
    explicit CCurveInfo(const IConstCurveInfo& other) : TFunctionInfo(other) {}
    CCurveInfo(const CCurveInfo& other) : TFunctionInfo(static_cast<const IConstCurveInfo&>(other)) {}
    CCurveInfo& operator=(const IConstCurveInfo& other) { return CopyFrom(other), *this; }
    CCurveInfo& operator=(const CCurveInfo& other) { return CopyFrom(other), *this; }
};

class CSurfaceInfo : public TFunctionInfo<IConstSurfaceInfo> {
public:
    explicit CSurfaceInfo(const char* name = "", const char* comment = "") : TFunctionInfo(name, comment) {}
    explicit CSurfaceInfo(const IConstSurfaceInfo& other) : TFunctionInfo(other) {}
    CSurfaceInfo(const CSurfaceInfo& other) : TFunctionInfo(static_cast<const IConstSurfaceInfo&>(other)) {}
    CSurfaceInfo& operator=(const IConstSurfaceInfo& other) { return CopyFrom(other), *this; }
    CSurfaceInfo& operator=(const CSurfaceInfo& other) { return CopyFrom(other), *this; }

    const IConstParamInfo& GetZInfo() const override { return axes_[2]; }
    CParamInfo& GetZInfo() { return axes_[2]; }
    void SetZInfo(const IConstParamInfo& info) { axes_[2].CopyFrom(info); }
};

} // namespace Brisk::DataModel::Objects
