/*
 * Holds a default text beside the name and comment of an object's description.
 */
#include "datamodel/StringInfo.h"

namespace Brisk::DataModel::Objects {

CStringInfo::CStringInfo(const IConstStringInfo& other)
    : CObjectInfo(other.GetName(), other.GetComment()), defaultValue_(other.GetDefaultValue()) {}

void CStringInfo::SetDefaultValue(const char* text) {
    defaultValue_ = Core::CCharString(text);
    changeEvent_.Notify();
}

void CStringInfo::CopyFrom(const IConstStringInfo& other) {
    // Leaves the notifying to SetDefaultValue, so the default goes last.
    CopyTexts(other);
    SetDefaultValue(other.GetDefaultValue());
}

} // namespace Brisk::DataModel::Objects
