#pragma once

#include "datamodel/EnumToText.h"

#include <optional>
#include <string>

namespace Brisk::AppEngine {

// Describes a property of something in a skin that the skin can reach as a parameter.
struct CSkinProperty {
    DataModel::Objects::CParamInfo MakeInfo(double value) const;

    // With what stands before it in the attributes, such as "x_zoom".
    std::string name;
    DataModel::Objects::EParamType type;
    double min;
    double max;
    // What the values from `min` on are called, separated by ';', or a printf format. Null for the format of
    // the type.
    const char* texts = nullptr;
    // Null for the name that it gets in the model.
    const char* title = nullptr;
    // What the default is when it is not the value at the beginning.
    std::optional<double> defaultValue = {};
};

// The end of the range of pixels and counts.
constexpr double Unlimited = 2147483647;

} // namespace Brisk::AppEngine
