#pragma once

#include "datamodel/CustomProperty.h"

#include <cstring>

namespace Brisk::Audio::PluginHost {

// The value of a custom property that is known by its class alone. Class names it in its ClassId, copies
// itself and compares with ==.
template <class Class>
class TPropertyValue : public virtual DataModel::Objects::IDynamicPropertyValue {
public:
    void* GetInterface(const char* id) override { return const_cast<void*>(GetConstInterface(id)); }
    const void* GetConstInterface(const char* id) const override {
        return id && std::strcmp(id, Class::ClassId) == 0 ? &GetValue() : nullptr;
    }
    IDynamicPropertyValue* Clone() const override { return new Class(GetValue()); }
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        const auto* const value = static_cast<const Class*>(other.GetConstInterface(Class::ClassId));
        return value && GetValue() == *value;
    }
    const char* GetTypeId() const override { return Class::ClassId; }

private:
    const Class& GetValue() const { return static_cast<const Class&>(*this); }
};

} // namespace Brisk::Audio::PluginHost
