/*
 * Describes a text value by its name, comment and default, readable through an interface and
 * changeable in the class behind it.
 */
#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/ObjectInfo.h"

namespace Brisk::DataModel::Objects {

class IConstStringInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetDefaultValue() const = 0;
};

class CStringInfo : public CObjectInfo, public virtual IConstStringInfo {
public:
    CStringInfo() = default;
    explicit CStringInfo(const IConstStringInfo& other);
    // Goes through the interface, so the texts are copied but no listeners.
    CStringInfo(const CStringInfo& other) : CStringInfo(static_cast<const IConstStringInfo&>(other)) {}

    const char* GetDefaultValue() const override { return defaultValue_.GetString(); }
    void SetDefaultValue(const char* text);

    // Copies all texts and notifies once.
    void CopyFrom(const IConstStringInfo& other);
    // Takes the description of the object, not its present value.
    void CopyFrom(const IConstCaptureString& object) { CopyFrom(object.GetInfo()); }
    void CopyFrom(const CStringInfo& other) { CopyFrom(static_cast<const IConstStringInfo&>(other)); }
    // The target keeps its own listeners and notifies them.
    CStringInfo& operator=(const CStringInfo& other) { return CopyFrom(other), *this; }

private:
    Core::CCharString defaultValue_;
};

} // namespace Brisk::DataModel::Objects
