/*
 * Keeps the texts and the category that describe a product and tells listeners about changes. The
 * setters and the assignment compare before they write, so an equal value raises no event of its
 * own.
 */
#include "audio/FilterProductInfo.h"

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
    // Comes even when no field differs. A listener that acts on an earlier event may find old and
    // new fields mixed; by this one all are copied.
    changeEvent_.Notify();
    return *this;
}

void CFilterProductInfo::SetCategory(uint32_t category) {
    if (category_ == category) return;
    category_ = category;
    changeEvent_.Notify();
}

// The shared path of all text fields: compare, store, then notify, so that listeners find the new
// text.
void CFilterProductInfo::Set(Core::CCharString& field, const char* text) {
    const Core::CCharString given(text);
    if (field == given) return;
    field = given;
    changeEvent_.Notify();
}

} // namespace Brisk::Audio::DSP
