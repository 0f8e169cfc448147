#pragma once

#include "core/containers/NamedAttributes.h"
#include "datamodel/ParamValueCurve.h"
#include "datamodel/ParamValueToText.h"

namespace Brisk::AppEngine {

// "boolean", "integer" or "enumeration", which is an integer too; anything else is a real parameter.
DataModel::Objects::EParamType ReadParamType(const Containers::IConstNamedAttributes& attributes,
                                             const char* name);

// Linear for a missing or unknown text.
DataModel::Objects::EParamValueCurve ReadResponseCurve(const Containers::IConstNamedAttributes& attributes,
                                                       const char* name);

} // namespace Brisk::AppEngine
