/*
 * Passes formula texts to the builders and hands ownership of the results to the caller as raw
 * pointers. Each call makes its own temporary builder, so calls share no builder state. A failed
 * build arrives as an empty unique_ptr, whose release() gives null.
 */
#include "math/formula/FormulaFactory.h"

#include "math/formula/ParametrizedFormulaBuilder.h"

namespace Brisk::Math {

IConstant* CFormulaFactory::CreateConstant(const char* formula) const {
    return CConstantFormulaBuilder().BuildFromFormula(formula).release();
}

IFunction* CFormulaFactory::CreateFunction(const char* formula, const char* variableName) const {
    return CFunctionFormulaBuilder(variableName).BuildFromFormula(formula).release();
}

// For "gain * 2" CreateConstant gives null, while this gives a formula with the parameter gain,
// which is 0 until set.
TIParametrizedFunction<IConstant>* CFormulaFactory::CreateParametrizedConstant(const char* formula) const {
    return TParametrizedFunctionFormulaBuilder<IConstant>().BuildParametrizedFunction(formula).release();
}

TIParametrizedFunction<IFunction>*
CFormulaFactory::CreateParametrizedFunction(const char* formula, const char* variableName) const {
    return CParametrizedFunctionFormulaBuilder(variableName).BuildParametrizedFunction(formula).release();
}

TIParametrizedFunction<IBinaryFunction>*
CFormulaFactory::CreateParametrizedBinaryFunction(const char* formula, const char* xName,
                                                  const char* yName) const {
    return CParametrizedBinaryFunctionFormulaBuilder(xName, yName)
        .BuildParametrizedFunction(formula)
        .release();
}

} // namespace Brisk::Math
