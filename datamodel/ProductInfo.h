#pragma once

#include "datamodel/ObjectInfo.h"

namespace Brisk::DataModel::Objects {

class IConstProductInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetManufacturer() const = 0;
    // The name when there is no full name.
    virtual const char* GetFullName() const = 0;
    virtual const char* GetVersion() const = 0;
    virtual const char* GetCopyright() const = 0;
};

// The product as the About window shows it. A name, version, copyright or comment that was given as null
// stays null.
class CProductInfo : public virtual IConstProductInfo {
public:
    explicit CProductInfo(const char* manufacturer = "", const char* name = "", const char* version = "",
                          const char* copyright = "", const char* comment = "");
    explicit CProductInfo(const IConstProductInfo& other);
    CProductInfo(const CProductInfo& other) : CProductInfo(static_cast<const IConstProductInfo&>(other)) {}

    // Notifies for each text that it replaces, and once at the end.
    CProductInfo& operator=(const IConstProductInfo& other);
    CProductInfo& operator=(const CProductInfo& other) {
        return *this = static_cast<const IConstProductInfo&>(other);
    }

    const char* GetName() const override { return name_.Get(); }
    const char* GetComment() const override { return comment_.Get(); }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }
    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetFullName() const override;
    const char* GetVersion() const override { return version_.Get(); }
    const char* GetCopyright() const override { return copyright_.Get(); }

private:
    void Replace(CNullableText& field, const char* text);
    void ReplaceIfDifferent(Core::CCharString& field, const char* text);

    Core::CCharString manufacturer_;
    CNullableText name_;
    CNullableText version_;
    CNullableText copyright_;
    CNullableText comment_;
    Core::CCharString fullName_;
    mutable Core::CEventProvider changeEvent_;
};

} // namespace Brisk::DataModel::Objects
