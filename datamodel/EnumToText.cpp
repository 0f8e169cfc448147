/*
 * Translates between the values of a parameter and a list of item texts separated by semicolons,
 * where item i stands for the first value plus i. The builder string takes its own text as that
 * list: each new text refills the enumeration and installs it, or the fallback, on the info. When
 * the info changes, the items are renumbered if its rounded minimum has moved. The info must stay
 * alive until DetachInfo or the destructor has run.
 */
#include "datamodel/EnumToText.h"

#include "core/CharStringTokenizer.h"

#include <cmath>
#include <limits>

namespace Brisk::DataModel::Objects {

namespace {

// Halves go away from zero: 2.5 becomes 3 and -2.5 becomes -3.
double RoundAway(double value) { return std::trunc(value >= 0 ? value + 0.5 : value - 0.5); }

int32_t GetFirstValue(const IConstParamInfo& info) {
    const double min = RoundAway(info.GetMin());
    using Limits = std::numeric_limits<int32_t>;
    // Converting a double outside the range of int32_t is undefined, so such a minimum, or NaN,
    // counts as 0.
    return min >= Limits::min() && min <= Limits::max() ? static_cast<int32_t>(min) : 0;
}

char ToUpper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

bool AreEqual(const char* a, const char* b, bool caseSensitive) {
    while (*a && (caseSensitive ? *a == *b : ToUpper(*a) == ToUpper(*b)))
        ++a, ++b;
    // The loop stops at a difference or at the end of a, so the characters are equal here only if
    // both texts have ended.
    return *a == *b;
}

} // namespace

void CEnumToText::SetItems(const char* items, int32_t firstValue) {
    items_.clear();
    firstValue_ = firstValue;
    const Core::CCharString text(items);
    Core::CCharStringTokenizer fields(&text, ';');
    for (fields.First(); !fields.IsDone(); fields.Next())
        items_.push_back(fields.GetToken());
}

void CEnumToText::ValueToText(char*& text, double value) const {
    // The range is checked before the conversion: the value may be anything.
    const double index = RoundAway(value) - firstValue_;
    // With the items Off, On, Auto and first value 1, 2.4 rounds to 2 and gives index 1, On; 4
    // gives index 3 and is out of bounds. NaN fails both comparisons.
    const bool found = index >= 0 && index < static_cast<double>(items_.size());
    text = (found ? items_[static_cast<size_t>(index)] : Core::CCharString("Out Of Bounds")).CreateCopy();
}

bool CEnumToText::TextToValue(const char* text, double& value) const {
    if (!text) return false;
    for (size_t i = 0; i < items_.size(); ++i) {
        // Of items with equal text the first wins.
        if (!AreEqual(text, items_[i].GetString(), caseSensitive_)) continue;
        value = firstValue_ + static_cast<double>(i);
        return true;
    }
    return ParseParamValue(text, value, EParamType::Integer);
}

IParamValueToText* CEnumToText::Clone() const { return new CEnumToText(*this); }

CParamTextEnumValueBuilderString::CParamTextEnumValueBuilderString(IParamInfo* info,
                                                                   IParamValueToText* fallback)
    : fallback_(fallback), info_(info) {
    if (fallback) info->SetValueToText(fallback, false);
    info->GetChangeEvent().Connect(infoListener_);
}

CParamTextEnumValueBuilderString::~CParamTextEnumValueBuilderString() {
    CParamTextEnumValueBuilderString::DetachInfo();
}

void CParamTextEnumValueBuilderString::DetachInfo() {
    if (!info_) return;
    info_->GetChangeEvent().DisconnectAll(&infoListener_);
    // Makes a second call do nothing; a later StoreValue then just keeps the text.
    info_ = nullptr;
}

void CParamTextEnumValueBuilderString::StoreValue(const char* text) {
    // Must come first, because GetValue below has to return the new text.
    CCaptureString::StoreValue(text);
    if (!info_) return;
    enumeration_.SetItems(GetValue(), GetFirstValue(*info_));
    const bool useFallback = !*GetValue() && fallback_;
    info_->SetValueToText(useFallback ? fallback_.get() : &enumeration_, false);
}

void CParamTextEnumValueBuilderString::OnInfoChanged() {
    const int32_t firstValue = GetFirstValue(*info_);
    // If the minimum goes from 0 to 1, the first item now stands for 1.
    if (firstValue != enumeration_.GetFirstValue()) enumeration_.SetItems(GetValue(), firstValue);
}

} // namespace Brisk::DataModel::Objects
