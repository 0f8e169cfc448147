#pragma once

#include "datamodel/CustomProperty.h"

namespace Brisk::DataModel::Objects {

// Differs from the value that properties have at first.
struct CMarkedValue : CEmptyDynamicPropertyValue {
    IDynamicPropertyValue* Clone() const override { return new CMarkedValue; }
    const char* GetTypeId() const override { return "marked"; }
};

} // namespace Brisk::DataModel::Objects
