#pragma once

#include "datamodel/CaptureValues.h"
#include "datamodel/ParamInfo.h"

#include <memory>
#include <vector>

namespace Brisk::DataModel::Objects {

// Shows one of a list of texts for each whole value.
class CEnumToText : public virtual IParamValueToText {
public:
    // The texts are separated by ';'. The first stands for `firstValue`, and so on.
    explicit CEnumToText(const char* items = nullptr, int32_t firstValue = 0) { SetItems(items, firstValue); }

    void SetItems(const char* items, int32_t firstValue);
    int32_t GetFirstValue() const { return firstValue_; }
    // Whether typed text must match an item exactly.
    void SetCaseSensitive(bool caseSensitive) { caseSensitive_ = caseSensitive; }

    // The item of the nearest whole value, or "Out Of Bounds".
    void ValueToText(char*& text, double value) const override;
    // An item's text, else a whole number.
    bool TextToValue(const char* text, double& value) const override;
    IParamValueToText* Clone() const override;

private:
    std::vector<Core::CCharString> items_;
    int32_t firstValue_ = 0;
    bool caseSensitive_ = false;
};

// The list of texts of a parameter as an editable string. While the list is empty, the parameter shows its
// value through the fallback converter, else through the list; the first text stands for the parameter's
// minimum.
//
// The info borrows its converter from this object: once this object is gone, nothing may show, read or copy
// values through the info.
class CParamTextEnumValueBuilderString
    : public CCaptureString,
      public virtual TICaptureObjectWrapper<const char*, IConstStringInfo> {
public:
    // Takes over the fallback, which may be null. The info is the parameter's, not owned.
    CParamTextEnumValueBuilderString(IParamInfo* info, IParamValueToText* fallback);
    ~CParamTextEnumValueBuilderString() override;

    void SetCaseSensitive(bool caseSensitive) { enumeration_.SetCaseSensitive(caseSensitive); }
    // Leaves the info, which keeps its converter.
    virtual void DetachInfo();
    void Disconnect() override { DetachInfo(); }

protected:
    void StoreValue(const char* text) override;

private:
    void OnInfoChanged();

    CEnumToText enumeration_;
    std::unique_ptr<IParamValueToText> fallback_;
    IParamInfo* info_;
    Core::TCommand<CParamTextEnumValueBuilderString> infoListener_{
        this, &CParamTextEnumValueBuilderString::OnInfoChanged};
};

} // namespace Brisk::DataModel::Objects
