/*
 * Keeps an object's name and comment as copies of the given texts. Listeners are notified after
 * the new texts are in place, and Assign replaces both before its single notification, so a
 * listener reads a matching pair.
 */
#include "datamodel/ObjectInfo.h"

namespace Brisk::DataModel {

// Through a copy: the text may be the info's own.
void CObjectInfo::SetName(const char* name) {
    name_ = Core::CCharString(name);
    changeEvent_.Notify();
}

void CObjectInfo::SetComment(const char* comment) {
    comment_ = Core::CCharString(comment);
    changeEvent_.Notify();
}

void CObjectInfo::Assign(const IConstObjectInfo& other) {
    CopyTexts(other);
    changeEvent_.Notify();
}

CObjectInfo& CObjectInfo::operator=(const IObjectInfo& other) {
    Assign(other);
    return *this;
}

void CObjectInfo::CopyTexts(const IConstObjectInfo& other) {
    name_ = Core::CCharString(other.GetName());
    comment_ = Core::CCharString(other.GetComment());
}

} // namespace Brisk::DataModel
