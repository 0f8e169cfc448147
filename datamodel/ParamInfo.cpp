/*
 * Holds the description of a parameter and notifies listeners once a change is stored. Type and
 * range exist twice, in the info's own fields and in linearMapper_, so their setters update both
 * before they notify. The mapper in use is either that member or a separate object, and the
 * ownership flag must tell the two apart.
 */
#include "datamodel/ParamInfo.h"

namespace Brisk::DataModel::Objects {

// Without a given mapper, mapper_ points at the member linearMapper_ and must not own it, hence
// the 0: deleting a member would be an error.
CParamInfo::CParamInfo(EParamType type, const char* name, const char* unit, const char* comment,
                       IParamValueToText* converter, IParamPositionMapper* mapper, double min, double max,
                       double defaultValue)
    : type_(type),
      name_(name),
      unit_(unit),
      comment_(comment),
      min_(min),
      max_(max),
      default_(defaultValue),
      linearMapper_(type, min, max),
      converter_(converter ? converter
                           : new CParamValueToText(GetDefaultValueFormat(type), false, "{value}")),
      mapper_(mapper ? mapper : &linearMapper_, mapper ? 1 : 0) {}

CParamInfo::CParamInfo(const IConstParamInfo& other)
    : CParamInfo(other.GetType(), other.GetName(), other.GetUnit(), other.GetComment(),
                 other.GetValueToText().Clone(), other.GetPositionMapper().Clone(), other.GetMin(),
                 other.GetMax(), other.GetDefault()) {}

void CParamInfo::SetText(CNullableText& field, const char* text) {
    field.Set(text);
    changeEvent_.Notify();
}

// A NaN on either side is no change.
bool CParamInfo::SetNumber(double& field, double value) {
    if (!(value < field || value > field)) return false;
    field = value;
    return true;
}

void CParamInfo::SetType(EParamType type) {
    if (type_ == type) return;
    type_ = type;
    linearMapper_.SetType(type);
    changeEvent_.Notify();
}

void CParamInfo::SetMin(double min) {
    if (!SetNumber(min_, min)) return;
    linearMapper_.SetMin(min);
    changeEvent_.Notify();
}

void CParamInfo::SetDefault(double value) {
    if (SetNumber(default_, value)) changeEvent_.Notify();
}

void CParamInfo::SetMax(double max) {
    if (!SetNumber(max_, max)) return;
    linearMapper_.SetMax(max);
    changeEvent_.Notify();
}

void CParamInfo::SetValueToText(IParamValueToText* converter, bool owned) {
    converter_.Set(converter, owned);
    changeEvent_.Notify();
}

void CParamInfo::SetPositionMapper(IParamPositionMapper* mapper, bool owned) {
    // A null mapper turns ownership off whatever the caller passed, since the fallback is a
    // member.
    mapper_.Set(mapper ? mapper : &linearMapper_, mapper && owned);
    changeEvent_.Notify();
}

void CParamInfo::CopyFrom(const IConstParamInfo& other) {
    // Copying onto itself would swap a linearMapper_ that follows the range for a clone that does
    // not.
    if (&other == this) return;
    comment_.Set(other.GetComment());
    default_ = other.GetDefault();
    max_ = other.GetMax();
    min_ = other.GetMin();
    name_.Set(other.GetName());
    type_ = other.GetType();
    unit_.Set(other.GetUnit());
    // Rebuilt although mapper_ gets a clone below, so that a later SetPositionMapper with null
    // finds a line with the current type and range.
    linearMapper_ = CLinearPositionMapper(type_, min_, max_);
    converter_.Set(other.GetValueToText().Clone(), 1);
    mapper_.Set(other.GetPositionMapper().Clone(), 1);
    changeEvent_.Notify();
}

} // namespace Brisk::DataModel::Objects
