/*
 * Holds the texts that describe a product, in two classes that copy from an object with the
 * matching interface and announce changes. Assignment goes field by field and the helpers notify
 * at once, so a listener may be told while later fields are still old. The notification after the
 * last field is the one that finds them all new.
 */
#include "audio/ProductInfo.h"

namespace Brisk::DataModel::Objects {

CProductInfo::CProductInfo(const char* manufacturer, const char* name, const char* version,
                           const char* copyright, const char* comment)
    : manufacturer_(manufacturer), name_(name), version_(version), copyright_(copyright), comment_(comment) {}

CProductInfo::CProductInfo(const IConstProductInfo& other)
    : CProductInfo(other.GetManufacturer(), other.GetName(), other.GetVersion(), other.GetCopyright(),
                   other.GetComment()) {
    // The constructor above takes no full name. A source that has none answers with its name,
    // which is then stored here as a full name and no longer follows the name.
    fullName_ = other.GetFullName();
}

CProductInfo& CProductInfo::operator=(const IConstProductInfo& other) {
    // Replace notifies even for an equal text, so one assignment notifies 5 to 7 times: 4 for the
    // replaced fields, up to 2 for the compared ones and 1 at the end.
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

namespace Brisk::Audio::DSP {

CFilterProductInfo::CFilterProductInfo(const char* manufacturer, const char* name, const char* version,
                                       const char* copyright, const char* comment, uint32_t category,
                                       const char* fullName)
    : manufacturer_(manufacturer),
      name_(name),
      fullName_(fullName),
      version_(version),
      copyright_(copyright),
      comment_(comment),
      category_(category) {}

CFilterProductInfo& CFilterProductInfo::operator=(const IConstFilterProductInfo& other) {
    Set(comment_, other.GetComment());
    Set(copyright_, other.GetCopyright());
    Set(manufacturer_, other.GetManufacturer());
    Set(name_, other.GetName());
    Set(fullName_, other.GetFullName());
    Set(version_, other.GetVersion());
    SetCategory(other.GetCategory());
    // Comes even when nothing differed, so an assignment notifies at least once and at most 8
    // times.
    changeEvent_.Notify();
    return *this;
}

void CFilterProductInfo::SetCategory(uint32_t category) {
    if (category_ == category) return;
    category_ = category;
    changeEvent_.Notify();
}

void CFilterProductInfo::Set(Core::CCharString& field, const char* text) {
    const Core::CCharString given(text);
    if (field == given) return;
    field = given;
    changeEvent_.Notify();
}

} // namespace Brisk::Audio::DSP
