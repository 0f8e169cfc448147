/*
 * Keeps the texts that describe a product and takes them over from another source, telling
 * listeners along the way. Texts that may be null go through a helper that notifies
 * unconditionally, the manufacturer and the full name through one that compares first.
 */
#include "datamodel/ProductInfo.h"

namespace Brisk::DataModel::Objects {

CProductInfo::CProductInfo(const char* manufacturer, const char* name, const char* version,
                           const char* copyright, const char* comment)
    : manufacturer_(manufacturer), name_(name), version_(version), copyright_(copyright), comment_(comment) {}

CProductInfo::CProductInfo(const IConstProductInfo& other)
    : CProductInfo(other.GetManufacturer(), other.GetName(), other.GetVersion(), other.GetCopyright(),
                   other.GetComment()) {
    fullName_ = other.GetFullName();
}

// Listeners run between the replacements and may see old and new texts mixed; the last
// notification comes when all are in place. Even with equal texts they hear five: four from
// Replace and that one.
CProductInfo& CProductInfo::operator=(const IConstProductInfo& other) {
    Replace(comment_, other.GetComment());
    Replace(copyright_, other.GetCopyright());
    Replace(name_, other.GetName());
    ReplaceIfDifferent(fullName_, other.GetFullName());
    Replace(version_, other.GetVersion());
    ReplaceIfDifferent(manufacturer_, other.GetManufacturer());
    changeEvent_.Notify();
    return *this;
}

const char* CProductInfo::GetFullName() const {
    return fullName_.IsEmpty() ? name_.Get() : fullName_.GetString();
}

void CProductInfo::Replace(CNullableText& field, const char* text) {
    field.Set(text);
    changeEvent_.Notify();
}

void CProductInfo::ReplaceIfDifferent(Core::CCharString& field, const char* text) {
    if (field == Core::CCharString(text)) return;
    field = Core::CCharString(text);
    changeEvent_.Notify();
}

} // namespace Brisk::DataModel::Objects
