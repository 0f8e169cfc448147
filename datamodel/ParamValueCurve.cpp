/*
 * Looks up response curves, by enumeration value or skin keyword, in one constant table of names
 * and functions. The table holds just the direction from position to value; the opposite direction
 * is the function of the mirrored row.
 */
#include "datamodel/ParamValueCurve.h"

#include "math/FunctionsLibrary.h"

#include <cstring>
#include <iterator>

namespace Brisk::DataModel::Objects {

namespace {

using namespace Math::FunctionsLibrary;

struct SCurve {
    SParamValueCurveNames names;
    const Math::IFunction& (*positionToValue)();
};

// The row number is the enumeration value, and row i is undone by row 12 - i: Square Root is row 4
// and Square row 8. A new curve therefore needs its inverse at the mirrored place, and the
// enumeration the same order.
constexpr SCurve Curves[] = {
    {{"Log3", "Fast 5", "log3"}, GetNormLog3},
    {{"Log2", "Fast 4", "log2"}, GetNormLog2},
    {{"Log1", "Fast 3", "log1"}, GetNormLog1},
    {{"Log0", "Fast 2", nullptr}, GetIdentity},
    {{"Square Root", "Fast 1", "square_root"}, GetSquareRoot},
    {{"Log", "Fast", "log"}, GetNormLog},
    {{"Linear", "Linear", nullptr}, GetIdentity},
    {{"Exp", "Slow", "exp"}, GetNormExp},
    {{"Square", "Slow 1", "square"}, GetSquare},
    {{"Exp0", "Slow 2", nullptr}, GetIdentity},
    {{"Exp1", "Slow 3", "exp1"}, GetNormExp1},
    {{"Exp2", "Slow 4", "exp2"}, GetNormExp2},
    {{"Exp3", "Slow 5", "exp3"}, GetNormExp3},
};
// Catches a missing or extra row, but not two rows in the wrong order.
static_assert(std::size(Curves) == ParamValueCurveCount);

// The functions are made when first used, which takes a lock. That happens here, as the module loads, and not
// on the audio thread.
[[maybe_unused]] const bool areMade = [] {
    for (const SCurve& curve : Curves)
        curve.positionToValue();
    return true;
}();

const SCurve* Find(EParamValueCurve curve) {
    // The value may be a cast number outside of the enumeration, so it is checked before it
    // becomes an index.
    const int index = static_cast<int>(curve);
    return index >= 0 && index < ParamValueCurveCount ? &Curves[index] : nullptr;
}

} // namespace

const SParamValueCurveNames* GetParamValueCurveNames(EParamValueCurve curve) {
    const SCurve* found = Find(curve);
    return found ? &found->names : nullptr;
}

EParamValueCurve GetParamValueCurveByKeyword(const char* skinKeyword) {
    for (int i = 0; skinKeyword && i < ParamValueCurveCount; ++i) {
        const char* keyword = Curves[i].names.skinKeyword;
        // Rows that skins cannot name have a null keyword, which strcmp must not get. Case counts:
        // "Log" does not find "log".
        if (keyword && std::strcmp(keyword, skinKeyword) == 0) return static_cast<EParamValueCurve>(i);
    }
    return EParamValueCurve::Linear;
}

void GetParamValueCurveFunctions(EParamValueCurve curve, const Math::IFunction*& positionToValue,
                                 const Math::IFunction*& valueToPosition) {
    const SCurve* found = Find(curve);
    // An unknown value uses the Linear row both ways, so the two functions still undo each other.
    const SCurve& there = found ? *found : Curves[static_cast<int>(EParamValueCurve::Linear)];
    const SCurve& back = found ? Curves[ParamValueCurveCount - 1 - static_cast<int>(curve)] : there;
    positionToValue = &there.positionToValue();
    valueToPosition = &back.positionToValue();
}

} // namespace Brisk::DataModel::Objects
