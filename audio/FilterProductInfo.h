#pragma once

#include "datamodel/ProductInfo.h"

#include <cstdint>

namespace Brisk::Audio::DSP {

class IConstFilterProductInfo : public virtual DataModel::Objects::IConstProductInfo {
public:
    // What kind of plug-in hosts list it as: 0 analysis, 1 and 3 mastering, 2, 4 and 5 effect, 7 synth,
    // 8 generator, any other unknown.
    virtual uint32_t GetCategory() const = 0;
};

// What a filter says about its product. Texts are never null.
class CFilterProductInfo : public virtual IConstFilterProductInfo {
public:
    CFilterProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright,
                       const char* comment, uint32_t category, const char* fullName);
    explicit CFilterProductInfo(const IConstFilterProductInfo& other) { *this = other; }
    CFilterProductInfo(const CFilterProductInfo& other)
        : CFilterProductInfo(static_cast<const IConstFilterProductInfo&>(other)) {}

    // Notifies for each field that differs, and once at the end.
    CFilterProductInfo& operator=(const IConstFilterProductInfo& other);
    CFilterProductInfo& operator=(const CFilterProductInfo& other) {
        return *this = static_cast<const IConstFilterProductInfo&>(other);
    }

    const char* GetName() const override { return name_.GetString(); }
    const char* GetComment() const override { return comment_.GetString(); }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }
    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetFullName() const override { return (fullName_.IsEmpty() ? name_ : fullName_).GetString(); }
    const char* GetVersion() const override { return version_.GetString(); }
    const char* GetCopyright() const override { return copyright_.GetString(); }
    uint32_t GetCategory() const override { return category_; }

    // Each notifies a change only.
    void SetManufacturer(const char* text) { Set(manufacturer_, text); }
    void SetName(const char* text) { Set(name_, text); }
    void SetComment(const char* text) { Set(comment_, text); }
    void SetCopyright(const char* text) { Set(copyright_, text); }
    void SetCategory(uint32_t category);

private:
    void Set(Core::CCharString& field, const char* text);

    Core::CCharString manufacturer_;
    Core::CCharString name_;
    Core::CCharString fullName_;
    Core::CCharString version_;
    Core::CCharString copyright_;
    Core::CCharString comment_;
    uint32_t category_ = 0;
    mutable Core::CEventProvider changeEvent_;
};

} // namespace Brisk::Audio::DSP
