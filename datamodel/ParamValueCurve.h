#pragma once

#include "math/Function.h"

#include <cstdint>

namespace Brisk::DataModel::Objects {

// Response curves bend the normalised position of a parameter. They are symmetric around Linear: each undoes
// the one on the other side.
enum class EParamValueCurve : int32_t {
    Log3,
    Log2,
    Log1,
    Log0,
    SquareRoot,
    Log,
    Linear,
    Exp,
    Square,
    Exp0,
    Exp1,
    Exp2,
    Exp3,
};

constexpr int ParamValueCurveCount = 13;

struct SParamValueCurveNames {
    const char* storedName;
    const char* displayName;
    // The text of "response_curve" in skins; null when skins cannot name the curve.
    const char* skinKeyword;
};

// Null outside of the enumeration.
const SParamValueCurveNames* GetParamValueCurveNames(EParamValueCurve curve);
// Linear for a missing or unknown text.
EParamValueCurve GetParamValueCurveByKeyword(const char* skinKeyword);

// The pair of shared functions on 0..1, which the library owns. Values outside of the enumeration give the
// identity.
void GetParamValueCurveFunctions(EParamValueCurve curve, const Math::IFunction*& positionToValue,
                                 const Math::IFunction*& valueToPosition);

} // namespace Brisk::DataModel::Objects
